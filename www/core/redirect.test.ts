import { expect, test, vi } from 'vitest'
import { arrive, beginWay, goBack, isFormersPage, redirect, wayBack } from './redirect'
import { vimo } from './vimo'

test('a page that leads on to another one does not lie on the way back', () => {
  const open = (data: string): void => void (vimo._pagesHistory ??= []).push({ time: '', data, millis: false })
  open('/changelog')
  open('/account')
  redirect('#!/signin')
  open('/signin')
  expect(location.hash).toBe('#!/signin')
  expect(wayBack()).toEqual(['/changelog', '/signin'])
})

test('the way back ends at the first page of the site', () => {
  const back = vi.spyOn(history, 'back').mockReturnValue()
  /** A new entry of the browser's history has no state. */
  const open = (hash: string, lead = (): void => void (location.hash = hash)): void => {
    lead()
    history.replaceState(null, '')
    arrive()
  }
  open('#!/home')
  open('#!/category/featured', () => redirect('#!/category/featured'))
  goBack()
  expect([back.mock.calls.length, location.hash]).toEqual([0, '#!/home'])
  open('#!/cart')
  goBack()
  expect(back).toHaveBeenCalledOnce()
  // A reload, or the way back itself, finds the page as it was left.
  arrive()
  goBack()
  expect(back).toHaveBeenCalledTimes(2)
})

test('the way back leads nobody to the pages of whoever was here before', () => {
  const back = vi.spyOn(history, 'back').mockReturnValue()
  const open = (hash: string, state: unknown = null): unknown => {
    location.hash = hash
    history.replaceState(state, '')
    arrive()
    return history.state
  }
  vimo._pagesHistory = [{ time: '', data: '/account/order/o1', millis: false }]
  const formers = open('#!/account/order/o1')
  beginWay()
  expect(vimo._pagesHistory).toEqual([])
  // The session has only expired: the page is drawn anew for whoever is there.
  const own = open('#!/account/order/o1', formers)
  expect(isFormersPage()).toBe(false)
  open('#!/home')
  open('#!/account/order/o1', own)
  expect(isFormersPage()).toBe(false)

  beginWay()
  open('#!/home')
  back.mockClear()
  goBack()
  expect(back).not.toHaveBeenCalled()
  open('#!/account/order/o1', own)
  expect(isFormersPage()).toBe(true)
})
