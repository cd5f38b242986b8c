import { expect, test, vi } from 'vitest'
import { arrive, goBack, redirect, wayBack } from './redirect'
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
