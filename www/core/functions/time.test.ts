/*
 * Runs the clock and duration helpers against a faked clock and a single `<b>` element that is
 * made anew for each test. Importing the server clock lets the helpers' present time follow the
 * faked one. Count-downs move only when a test advances the timers, and real timers come back
 * afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../time/serverClock'
import { ConvertMinutesInTime, clockStr, countDownClock, diffToStr, getDiff, zuluTime } from './time'

/**
 * The quarter second shows that count-downs compare whole seconds: 2 seconds ahead gives exactly
 * 2000.
 */
const start = new Date('2026-03-08T12:00:00.250Z')
const inSeconds = (seconds: number): Date => new Date(start.getTime() + seconds * 1000)

beforeEach(() => {
  vi.useFakeTimers({ now: start })
  document.body.innerHTML = '<b></b>'
})
afterEach(() => vi.useRealTimers())

test('minutes and durations read as on a clock', () => {
  expect([705, 5, 1440, '750'].map(ConvertMinutesInTime)).toEqual(['11:45', '00:05', '24:00', '12:30'])
  expect([0, 3723000, '90061000', { h: 7 }].map(clockStr)).toEqual(['00:00:00', '01:02:03', '1:01:01:01', '07:00:00'])
  expect(getDiff(90_061_500)).toEqual({ t: 90_061_500, d: 1, h: 1, m: 1, s: 1 })
  expect(zuluTime()).toBe('2026-03-08T12:00:00.250Z')
})

test('a duration in words leaves out what is 0', () => {
  // Reduces each language span to the last part of its key, as the engine that would fill it isn't
  // running.
  const words = (duration: number): string =>
    diffToStr(duration).replace(/<span vimo-lang="genericTerms\.time\.(\w+)"><\/span>/g, '$1')
  expect(words(3_723_000)).toBe('1 hours 2 minutes and 3 seconds ')
  expect(words(86_400_000)).toBe('1 days ')
  expect(words(0)).toBe('')
})

test('a count-down keeps its element up to date until the end', () => {
  const element = document.querySelector('b')!
  expect(countDownClock(inSeconds(2), element, { auto: 500 })).toMatchObject({ t: 2000, s: 2 })
  vi.advanceTimersByTime(1000)
  expect(element.textContent).toBe('00:00:01')
  // The repetition at 12:00:02.250 finds 0 seconds left, so it releases the element and arms no
  // further timer.
  vi.advanceTimersByTime(1000)
  expect(element.textContent).toBe('00:00:00')
  expect(element.hasAttribute('data-timerID')).toBe(false)
  expect(vi.getTimerCount()).toBe(0)
})

test('a count-down whose end passes while the device sleeps ends at 0', () => {
  const element = document.querySelector('b')!
  countDownClock(inSeconds(60), element, { auto: 500 })
  // Moves the clock without firing timers. The next repetition finds the end 540 seconds past and
  // shows 0, not 00:09:00.
  vi.setSystemTime(inSeconds(600))
  vi.advanceTimersByTime(500)
  expect(element.textContent).toBe('00:00:00')
  expect(vi.getTimerCount()).toBe(0)
})

test("another count-down's element is left alone", () => {
  const element = document.querySelector('b')!
  countDownClock(inSeconds(60), element, { timerID: 'mine' })
  // The element's `data-timerID` is "mine", so this call returns before it writes anything.
  expect(countDownClock(inSeconds(5), element, { timerID: 'other' })).toBeUndefined()
  expect(element.textContent).toBe('00:01:00')
})
