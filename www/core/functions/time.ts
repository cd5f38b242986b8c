import { timeOfDay } from '../rules/hours'
import { vimo } from '../vimo'

/** A length of time in its parts. */
export interface Duration {
  /** The whole length in milliseconds. */
  t: number
  d: number
  h: number
  m: number
  s: number
}

/** Minutes since midnight as a time of day. */
export const ConvertMinutesInTime = (minutes: number | string): string => timeOfDay(Number(minutes))

/** Splits a length of time in milliseconds into days, hours, minutes and seconds. */
export function getDiff(t: number): Duration {
  const seconds = Math.trunc(t / 1000)
  return {
    t,
    d: Math.trunc(seconds / 86_400),
    h: Math.trunc(seconds / 3600) % 24,
    m: Math.trunc(seconds / 60) % 60,
    s: seconds % 60,
  }
}

/** A length of time as a clock shows it, the days in front when there are any. */
export function clockStr(duration: number | string | Partial<Duration>): string {
  const { d, h, m, s } = typeof duration === 'object' ? duration : getDiff(Number(duration))
  return (d ? `${d}:` : '') + [h, m, s].map((part) => String(part || 0).padStart(2, '0')).join(':')
}

/** The present time of the ordering server. */
const now = (): Date => vimo.Date?.get() ?? new Date()

/** A time stamp as records and logs carry it: YYYY-MM-DDTHH:MM:SS.mmmZ. */
export function zuluTime(date: Date | number = now()): string {
  return new Date(date).toISOString()
}

export interface CountDownOptions {
  /** Names the count-down that an element shows. */
  timerID?: number | string
  /** The pending repetition. */
  timer?: ReturnType<typeof setTimeout>
  /** Milliseconds between two repetitions; none when not given. */
  auto?: number
}

const wholeSeconds = (date: Date): number => Math.floor(date.getTime() / 1000)

/**
 * The time between now and the end, also shown in the element. With `auto` the element is kept up to date until the
 * end has come. Nothing when another count-down has the element.
 */
export function countDownClock(
  end: Date | string,
  element?: Element | ArrayLike<Element> | null,
  options: CountDownOptions = {},
): Duration | undefined {
  const target = element && 'nodeType' in element ? element : element?.[0]
  const ends = wholeSeconds(new Date(end))
  const step = (ahead: boolean): Duration | undefined => {
    const left = ends - wholeSeconds(now())
    // A sleeping device skips repetitions: a count-down that was running ends at 0 all the same.
    const duration = getDiff(ahead && left < 0 ? 0 : Math.abs(left) * 1000)
    options.timerID ??= Date.now()
    clearTimeout(options.timer)
    if (!target) return duration
    const owner = target.getAttribute('data-timerID')
    if (owner !== null && owner !== String(options.timerID)) return undefined
    target.setAttribute('data-timerID', String(options.timerID))
    target.textContent = clockStr(duration)
    if (options.auto && duration.t > 0) options.timer = setTimeout(step, options.auto, left > 0)
    else if (options.auto) target.removeAttribute('data-timerID')
    return duration
  }
  return step(false)
}

/** A length of time under 31 days in words, as markup that the language engine fills in. */
export function diffToStr(duration: number): string {
  const { d, h, m, s } = getDiff(duration)
  const word = (key: string): string => `<span vimo-lang="genericTerms.time.${key}"></span>`
  const part = (count: number, unit: string): string => (count ? `${count} ${word(unit)} ` : '')
  return part(d, 'days') + part(h, 'hours') + part(m, 'minutes') + (s ? `${word('and')} ${part(s, 'seconds')}` : '')
}

/** When the page had finished its DOM-content-loaded handling, in milliseconds since 1970; false when not known. */
export function getDOMLoaded(): number | false {
  const [page] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  return page?.domContentLoadedEventEnd ? Math.round(performance.timeOrigin + page.domContentLoadedEventEnd) : false
}

const time = {
  ConvertMinutesInTime,
  getDiff,
  clockStr,
  countDownClock,
  diffToStr,
  zuluTime,
  getDOMLoaded,
}
vimo.functions.time = time

declare module '../vimo' {
  interface Functions {
    time: typeof time
  }
}
