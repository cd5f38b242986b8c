/*
 * Runs `log` and its neighbours with a fixed clock, an emptied store and silenced console
 * channels, then reads the places where a record can end up: the history, the console and a
 * replaced `fetch`. The tests share one root object, so the history and the switch for remote
 * records are reset before each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { _onError, log, logPadding, remoteLogging, setLogLevel } from './logs'
import { openStore } from './storage'
import { vimo } from './vimo'
import './functions/time'
import './basics'

const printed = (): string[] => vimo._logHistory.map(({ level, data }) => `${level} ${data}`)

beforeEach(() => {
  // Months count from zero, so 5 appears as 06 in the printed time.
  vi.useFakeTimers({ now: Date.UTC(2018, 5, 29, 14, 5, 9, 42) })
  // `log` lets a stored level override `cfg.logLevel`, so a level left behind by one test would
  // change the threshold of the next.
  localStorage.clear()
  openSite({ cfg: { logLevel: 3, app: { type: 'kiosk' } } })
  vimo.storage = openStore('vimo-demo')
  vimo.env = 'prod'
  vimo.serverurl = 'http://server'
  vimo.Date = { get: () => new Date() } as typeof vimo.Date
  vimo._logHistory.length = 0
  delete vimo.vars.remoteLogging
  for (const channel of ['log', 'info', 'debug', 'warn', 'error'] as const) vi.spyOn(console, channel).mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('the threshold holds for every level but L, at once and after a restart', () => {
  const all = (): void => {
    for (const level of 'LIDWEC') log(level, 'line')
  }
  all()
  expect(printed()).toEqual(['LOG line', 'WARN line', 'ERROR line', 'CRITICAL line'])
  setLogLevel(5)
  vimo._logHistory.length = 0
  // Imitates a restart with the configured 3. The stored 5 wins at the next `log`, so W (3) and E
  // (4) are dropped.
  vimo.cfg.logLevel = 3
  all()
  expect(printed()).toEqual(['LOG line', 'CRITICAL line'])
  vimo._logHistory.length = 0
  // A single character is taken for a level, which leaves this call without data; empty data is
  // not printed at any level.
  log('x')
  log('W', 0)
  log('W', '')
  expect(printed()).toEqual([])
})

test('a line carries time, level and the function that wrote it or had it sent, and no secret', () => {
  // The name matters: `getStackFile` passes over frames called `_emit`, so the line is put down to
  // `place`.
  const link = { _emit: (message: object) => log('W', message) }
  const orders = {
    place(): void {
      link._emit({ password: 'hunter2', total: '12.50' })
    },
  }
  orders.place()
  // A warning is written at once, while untraced levels up to 2 go through `afterContent`. Outside
  // "dev" no `millis` stands between data and location.
  const [head, data, location] = vi.mocked(console.warn).mock.calls[0]!
  expect(head).toBe('[2018-06-29T14:05:09.042Z] [WARN] -')
  expect(data).toEqual({ password: '***', total: '12.50' })
  expect(location).toMatch(/^ \| place @ logs\.test\.ts:\d+$/)
})

test('the history keeps the last 300 entries', () => {
  for (let line = 0; line < 305; line++) log(`line ${line}`)
  expect([vimo._logHistory.length, vimo._logHistory[0]!.data]).toEqual([300, 'line 5'])
})

test('an order can take the history along, whatever was logged', () => {
  // One form has 18 × 5000 = 90,000 characters. Cut to 1000 each, 300 entries come to some 300,000
  // and a little more for escaped quotes.
  const form = '<div id="a"></div>'.repeat(5000)
  for (let line = 0; line < 150; line++) {
    log('E', form)
    log('W', ['Nobody takes it', { form }])
  }
  // The server takes a million, and the order has something to say itself.
  expect(JSON.stringify(vimo._logHistory).length).toBeLessThan(500_000)
  for (const strange of [() => {}, Symbol('x'), 5n]) expect(() => log(strange)).not.toThrow()
})

test('remote records go one at a time, a refused one again after 7 s, then 9 s', async () => {
  const answers = [false, false, true, true]
  const sent: string[] = []
  const begin = Date.now()
  vi.stubGlobal('fetch', async (_url: string, request: RequestInit) => {
    sent.push(`${(Date.now() - begin) / 1000}s ${JSON.parse(String(request.body)).data.data}`)
    return { ok: answers.shift() }
  })
  log('I', 'unheard')
  vimo.vars.remoteLogging = '1'
  log('I', 'first')
  log('I', 'second')
  // `process` imports the code that posts the queue, so the clock is moved on only after that has
  // arrived.
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(sent).toEqual(['0s first', '7s first', '16s first', '16.5s second'])
  expect(remoteLogging._queue).toEqual([])
  vi.unstubAllGlobals()
})

test('a banner is centred between pad characters', () => {
  // The text with its blanks has 7 characters; 37 rounds of two pads make 81, and the cut to 80
  // takes one from the right.
  expect(logPadding('Start')).toBe(`${'#'.repeat(37)} Start ${'#'.repeat(36)}`)
  expect(logPadding('a text as long as the line', '#', 28)).toBe(' a text as long as the line ')
})

test('an error without a tracker is logged with its stack', () => {
  _onError({ obj: new Error('broken') })
  expect(printed()[0]).toContain('broken')
})
