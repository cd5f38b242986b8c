import { expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import '../time/serverClock'
import '../functions/time'
import './hooks'
import { vimo } from '../vimo'

test('after a server update the customer may reload the page; in the end it reloads, but never under an order', () => {
  vi.useFakeTimers()
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  document.body.innerHTML = '<p class="systemUpdateCompleted" style="display: none"><b class="countDown"></b></p>'
  const banner = document.querySelector<HTMLElement>('p')!
  openSite({ datas: { sendingOrder: true } })
  vimo.system.socket.systemevent({ action: 'restart' })
  expect(banner.style.display).toBe('none')

  vimo.system.socket.systemevent({ action: 'systemUpdateCompleted' })
  vimo.system.socket.systemevent({ action: 'systemUpdateCompleted' })
  expect(banner.style.display).not.toBe('none')
  banner.click()
  expect(reload).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(60_000)
  expect(banner.textContent).toBe('00:29:00')

  vi.advanceTimersByTime(40 * 60_000)
  expect(reload).toHaveBeenCalledTimes(1)
  vimo.datas.sendingOrder = false
  vi.advanceTimersByTime(1000)
  expect(reload.mock.calls.length).toBeGreaterThan(1)
  vi.useRealTimers()
})

test('nobody loses the order that he is making at a kiosk; one that is left there holds nothing up', () => {
  vi.useFakeTimers()
  const reload = vi
    .spyOn(location, 'reload')
    .mockClear()
    .mockImplementation(() => {})
  const isEmpty = vi.fn(() => false)
  openSite({ cfg: { app: { type: 'kiosk' } }, modules: { cart: { isEmpty } } })
  const reloadsWithin = (minutes: number): boolean => {
    reload.mockClear()
    vi.advanceTimersByTime(minutes * 60_000)
    return reload.mock.calls.length > 0
  }
  const update = (): void => vimo.system.systemUpdateCompleted()
  document.body.innerHTML = '<p class="systemUpdateCompleted"></p>'
  update()
  document.querySelector('p')!.click()
  expect(reload).not.toHaveBeenCalled()
  expect(reloadsWithin(40)).toBe(false)
  isEmpty.mockReturnValue(true)
  location.hash = '#!/checkout'
  expect(reloadsWithin(1)).toBe(false)
  location.hash = '#!/home'
  expect(reloadsWithin(1)).toBe(true)
  isEmpty.mockReturnValue(false)
  update()
  expect(reloadsWithin(46)).toBe(true)
  vi.useRealTimers()
})
