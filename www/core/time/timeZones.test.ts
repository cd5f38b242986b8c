// @vitest-environment node
import { expect, test, vi } from 'vitest'
import { instantIn, nowAt, partsIn } from './timeZones'

test('a zone has its own day and minute', () => {
  expect(partsIn('America/Toronto', new Date('2026-01-01T03:30:15Z'))).toEqual({
    year: 2025,
    month: 12,
    day: 31,
    weekday: 3,
    minutes: 22 * 60 + 30,
    seconds: 15,
  })
  expect(partsIn('Asia/Kathmandu', Date.UTC(2026, 0, 1, 18, 15))).toMatchObject({ day: 2, weekday: 5, minutes: 0 })
  expect(() => partsIn('', 0)).toThrow(RangeError)
  expect(() => partsIn('Mars/Base', 0)).toThrow(RangeError)
})

test('a branch has the time of its own zone, New York where it names none', () => {
  const now = Date.UTC(2026, 6, 1, 16, 0, 59)
  expect(nowAt({ timezone: 'America/Vancouver' }, now)).toMatchObject({ minutes: 9 * 60, seconds: 59 })
  for (const branch of [{}, { timezone: '' }, undefined])
    expect(nowAt(branch, now)).toMatchObject({ minutes: 12 * 60, seconds: 59 })
})

test('a branch whose zone an older device doesn’t know has the time of that device', () => {
  vi.stubEnv('TZ', 'Europe/Helsinki')
  expect(nowAt({ timezone: 'Europe/Newtown' }, Date.UTC(2026, 6, 1, 16))).toMatchObject({ minutes: 19 * 60 })
  vi.unstubAllEnvs()
})

test.each([
  ['an ordinary day', { month: 7, day: 1, minutes: 600 }, '2026-07-01T14:00:00.000Z'],
  ['past midnight', { month: 7, day: 1, minutes: 1470 }, '2026-07-02T04:30:00.000Z'],
  ['the morning before clocks go forward', { month: 3, day: 8, minutes: 90 }, '2026-03-08T06:30:00.000Z'],
  ['a time that is left out', { month: 3, day: 8, minutes: 150 }, '2026-03-08T07:30:00.000Z'],
  ['noon of that day', { month: 3, day: 8, minutes: 720 }, '2026-03-08T16:00:00.000Z'],
  ['a time that comes twice', { month: 11, day: 1, minutes: 90 }, '2026-11-01T05:30:00.000Z'],
  ['noon of that day', { month: 11, day: 1, minutes: 720 }, '2026-11-01T17:00:00.000Z'],
])('finds the instant of %s', (_name, time, instant) => {
  expect(instantIn('America/Toronto', { year: 2026, ...time }).toISOString()).toBe(instant)
})
