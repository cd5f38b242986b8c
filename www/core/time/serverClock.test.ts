import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Demo, startDemo } from '../../../demo/server'
import { comes, openSite } from '../fixture'
import './serverClock'
import '../functions/time'
import '../socket'
import '../socket/hooks'
import type { EventMessage } from '../protocol'
import { vimo } from '../vimo'

const minute = 60_000
const { adrift } = vimo.system
const alertShown = (): boolean => document.querySelector<HTMLElement>('.adrift_alert')!.style.display !== 'none'

/** The link itself, not a silent one. */
const { _emit } = vimo

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], shouldAdvanceTime: true })
  document.body.innerHTML = '<p class="adrift_alert" style="display: none"><b class="adrift_length"></b></p>'
  Object.assign(adrift, { _diffms: 0, _diff: 0, _isAdrift: false, _lastAlertCheck: 0, _isKnown: false })
  openSite({ socket: null, _emit })
  vimo.functions.language = { parseLocales: vi.fn() } as never
})
afterEach(() => {
  clearTimeout(adrift._requestTmr)
  vi.useRealTimers()
})

test.each([
  [180_000, false, 3],
  [180_001, true, 3],
  [-4 * minute, true, 4],
  [5 * minute + 29_000, true, 5],
  [-5.5 * minute, true, 6],
])('a device clock that is off by %i ms', (offset, alerted, minutes) => {
  adrift.check(new Date(Date.now() - offset).toISOString())
  expect(alertShown()).toBe(alerted)
  expect(adrift._diff).toBe(minutes)
  expect(vimo.Date.get().getTime()).toBeCloseTo(Date.now() - offset, -2)
  expect(vimo.Date.get(1_000_000).getTime()).toBe(1_000_000 - adrift._diffms)
})

test('the alert stays two minutes, and away for two minutes', () => {
  adrift.handle(4 * minute)
  expect(document.querySelector('.adrift_length')!.textContent).toContain('4')
  vi.advanceTimersByTime(minute)
  adrift.handle(0)
  expect(alertShown()).toBe(true)
  vi.advanceTimersByTime(minute + 1000)
  adrift.handle(0)
  expect(alertShown()).toBe(false)
  adrift.handle(4 * minute)
  expect(alertShown()).toBe(false)
})

test('an offset that jumps counts once a question has confirmed it', () => {
  const messages: EventMessage[] = []
  Object.assign(vimo, { socket: { connected: true } })
  const emit = vi.spyOn(vimo, '_emit').mockImplementation((message) => void messages.push(message))
  const answer = (offset: number): void => {
    adrift.check(Date.now() - offset)
    const reply = messages.shift()!.cback as (datas: { time: number }) => void
    reply({ time: Date.now() - offset })
  }
  adrift.check(Date.now())
  // It waited while the phone slept.
  adrift.check(Date.now() - 20 * minute)
  adrift.check(Date.now() - 20 * minute)
  expect([alertShown(), messages.length]).toEqual([false, 1])
  answer(0)
  expect([alertShown(), adrift._diff]).toEqual([false, 0])
  vi.advanceTimersByTime(minute)
  adrift.check(Date.now() - 20 * minute)
  answer(20 * minute)
  expect([alertShown(), adrift._diff]).toEqual([true, 20])
  emit.mockRestore()
})

test('a time is read in every form, and one that can’t be read changes nothing', () => {
  Object.assign(vimo, { socket: { connected: true } })
  const emit = vi.spyOn(vimo, '_emit')
  const answer = (time: unknown): void => {
    emit.mockImplementationOnce(({ cback }) => (cback as (datas: object) => undefined)({ time }))
    adrift.request()
  }
  const now = Date.now()
  adrift.check(String(now - minute))
  expect(adrift._diffms).toBeCloseTo(minute, -2)
  adrift.handle(minute)
  for (const time of [undefined, null, '', 'soon']) {
    adrift.check(time)
    answer(time)
  }
  expect(adrift._diffms).toBe(minute)
  for (const time of [String(now), new Date(now).toISOString()]) {
    adrift.handle(minute)
    answer(time)
    expect(adrift._diffms).toBeCloseTo(0, -2)
  }
  emit.mockRestore()
})

test('the offset is measured on request, but not across an outage', async () => {
  const demo: Demo = await startDemo()
  demo.clock = -2 * minute
  Object.assign(vimo, { serverurl: demo.url, vars: { namespace: 'web', _lastSocketLoss: null } })
  vimo._socket.connect()
  await comes(() => expect(vimo.socketStatus).toBe('Connected'))
  const measured = vi.fn()
  adrift.request(measured)
  await comes(() => expect(measured).toHaveBeenCalledWith({ time: expect.any(Number), ttl: expect.any(Number) }))
  expect(adrift._diffms).toBeCloseTo(2 * minute, -3)

  const log = vi.spyOn(vimo, 'log')
  demo.disturb('core/getTime', { drop: true, times: 1 })
  adrift.request(measured)
  await comes(() => expect(demo.received).toHaveLength(2))
  demo.cut()
  await comes(() => expect(vimo.socketStatus).toBe('disconnect'))
  await vi.waitFor(() => expect(vimo.socketStatus).toBe('Connected'), 3000)
  await vi.advanceTimersByTimeAsync(5000)
  await comes(() => expect(measured).toHaveBeenCalledTimes(2))
  expect(measured.mock.lastCall![0].ttl).toBeGreaterThan(5)
  expect(log).not.toHaveBeenCalledWith(expect.anything(), expect.stringContaining('ttl'))
  expect(adrift._diffms).toBeCloseTo(2 * minute, -3)
  vimo.socket!.disconnect()
  await demo.stop()
})
