// @vitest-environment node
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cron } from './cron'

beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 0, 1, 9, 0, 30) }))
afterEach(() => vi.useRealTimers())

const HOUR = 3_600_000

test.each([
  ['* * * * *', 60],
  ['*/15 * * * *', 4],
  ['5,10-12 9 * * *', 4],
  ['0 10 * * *', 1],
  ['0 10 2 * *', 0],
  ['0 10 2 * 4', 1],
  ['0 10 * * 5-7', 0],
])('"%s" comes %i times in the hour after nine of a Thursday', (schedule, times) => {
  const callback = vi.fn()
  cron.set('job', schedule, callback)
  vi.advanceTimersByTime(HOUR)
  expect(callback).toHaveBeenCalledTimes(times)
  cron.stop('job')
  expect(cron.exists('job')).toBeUndefined()
  expect(vi.getTimerCount()).toBe(0)
})

test.each(['', '* * * *', '60 * * * *', '5-1 * * * *', 'x * * * *', '*/0 * * * *'])(
  '"%s" is no schedule',
  (schedule) => {
    expect(() => cron.set('job', schedule, () => {})).toThrow(SyntaxError)
  },
)
