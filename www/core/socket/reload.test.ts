import { expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import '../socket'
import './hooks'
import { vimo } from '../vimo'

vi.mock('socket.io-client', () => {
  throw new Error('not loaded')
})

test('a page that misses the client of the link says so and reloads, later each time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  document.body.innerHTML = '<p class="socketOffline" style="display: none"></p>'
  openSite({ serverurl: 'http://localhost' })
  const waited: number[] = []
  for (const time of [1, 2, 3, 4, 5, 6, 7]) {
    vimo._socket.connect()
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1))
    waited.push(0)
    while (reload.mock.calls.length < time) {
      vi.advanceTimersByTime(1000)
      waited[time - 1]!++
    }
  }
  expect(waited).toEqual([2, 4, 8, 16, 32, 60, 60])
  expect(document.querySelector<HTMLElement>('.socketOffline')!.style.display).not.toBe('none')
  vi.useRealTimers()
})
