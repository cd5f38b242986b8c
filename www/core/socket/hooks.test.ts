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
