import type { SiteOptions } from '../records'
import type { ZoneTime } from '../time/timeZones'
import { isTurnedOff, type Switch } from './flags'

/** Minutes since midnight, or minutes of waiting: a whole number or its digits as text. */
export type Minutes = number | string

/** One window of a weekday's schedule. An end of 0 is midnight. */
interface HoursRow {
  enabled?: Switch
  start?: Minutes
  end?: Minutes
}
/** One window of the schedule of a single date. */
export interface SpecialHours {
  status?: 'open' | 'closed'
  time_open?: Minutes
  time_close?: Minutes
}
/** A window of either kind. */
export type HoursWindow = HoursRow & SpecialHours

export interface DayHours {
  status?: 'open' | 'closed'
  rows?: (HoursRow | null)[] | null
  /** By date ("YYYY-MM-DD"); a date stands in the entry of its own weekday and replaces the rows there. */
  special?: Record<string, SpecialHours[] | null>
}

/** Minutes since midnight from opening to closing; midnight as an end is 1440. */
export interface TimeSpan {
  start: number
  end: number
}

const midnight = 1440

export const wholeMinutes = (value: unknown): number => Number.parseInt(String(value), 10)

/** The date as special schedules name it: "YYYY-MM-DD". */
export const dateOf = ({ year, month, day }: Pick<ZoneTime, 'year' | 'month' | 'day'>): string =>
  [year, month, day].map((part) => String(part).padStart(2, '0')).join('-')
/** Minutes since midnight as a time of day: "09:05". */
export const timeOfDay = (minutes: number): string =>
  [Math.trunc(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':')

/** The minute of the day that is nearest to what a clock shows. */
export const nearestMinute = ({ minutes, seconds }: ZoneTime): number => minutes + Math.round(seconds / 60)

export const spanOf = (window: HoursWindow): TimeSpan => ({
  start: wholeMinutes(window.time_open ?? window.start) || 0,
  end: wholeMinutes(window.time_close ?? window.end) || midnight,
})

export const isAllDay = ({ start, end }: TimeSpan): boolean => start === 0 && end === midnight

/** A row that is turned off takes no orders. */
export const counts = (row: HoursWindow | null): row is HoursWindow => !!row && !isTurnedOff(row.enabled)

/** The rows of a weekday. Once a single one has been set, they may come as a record with numbers for keys. */
export const rowsOf = ({ rows }: DayHours): (HoursRow | null)[] => Object.values(rows ?? [])

/** The schedule that a date has of its own, which may come in the same way. */
export function specialOf(day: DayHours | null | undefined, date: string): SpecialHours[] | undefined {
  const special = day?.special?.[date]
  return special ? Object.values(special) : undefined
}

/**
 * When orders are taken on a date: by the schedule that the date has of its own, else by that of its weekday. Each span
 * keeps its position in the schedule; a row that is turned off leaves a gap.
 */
export function openSpans(day: DayHours, date: string): (TimeSpan | undefined)[] {
  const windows: (HoursWindow | null)[] = specialOf(day, date) ?? (day.status === 'open' ? rowsOf(day) : [])
  const counted = windows.map((window) => (counts(window) ? window : undefined))
  // A closed window ends the day, whatever follows it.
  const closing = counted.findIndex((window) => window?.status === 'closed')
  return counted.slice(0, closing < 0 ? undefined : closing).map((window) => window && spanOf(window))
}

/**
 * When orders are taken on the day of a clock, in minutes from its midnight. Who is open past midnight has a window on either side
 * of it: both are one.
 */
export function spansOn(hours: (DayHours | null)[], clock: ZoneTime): (TimeSpan | undefined)[] {
  const spansAfter = (days: number): TimeSpan[] => {
    const date = new Date(Date.UTC(clock.year, clock.month - 1, clock.day + days))
    const [year, month, day] = [date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate()]
    const entry = hours[date.getUTCDay()]
    return entry ? openSpans(entry, dateOf({ year, month, day })).filter((span) => !!span) : []
  }
  const today = hours[clock.weekday]
  if (!today) return []
  return openSpans(today, dateOf(clock)).map((span) => {
    if (!span || isAllDay(span)) return span
    const evening = span.start === 0 && spansAfter(-1).find(({ end }) => end === midnight)
    const night = span.end === midnight && spansAfter(1).find(({ start }) => start === 0)
    return { start: evening ? evening.start - midnight : span.start, end: night ? midnight + night.end : span.end }
  })
}

/** Minutes from one due time on a list to the next. */
export const timeStep = ({ delays }: SiteOptions, usual = 15): number =>
  Number(delays?.timespan) > 0 ? Number(delays!.timespan) : usual

/** The next time of day on a whole step; never the same. */
export const stepAfter = (minutes: number, step: number): number => minutes + step - (minutes % step)

/** Whether there is time to prepare an order between opening and its due time, and between its due time and closing. */
export function isDueWithin(span: TimeSpan, due: number, lead: number, availableAtOpen: boolean): boolean {
  if (isAllDay(span)) return true
  const isTooEarly = availableAtOpen ? due < span.start : due - lead <= span.start
  const isTooLate = due + lead >= span.end
  return !isTooEarly && !isTooLate
}

/** The first due time on the list of a span that hasn't begun yet. */
export function firstDue(span: TimeSpan, now: number, lead: number, availableAtOpen: boolean, step: number): number {
  const earliest = stepAfter(now, step) + lead
  let due = availableAtOpen ? span.start : span.start + lead
  while (due < span.end && (due <= earliest || !isDueWithin(span, due, lead, availableAtOpen))) due += step
  return due
}

/**
 * Minutes before the start of a span from which orders for it are taken, by a setting in hours. Without one, or with a word such
 * as "none", they are taken at any time.
 */
export function orderedAhead(hours: Minutes | null | undefined): number {
  const isSet = hours !== undefined && hours !== null && hours !== '' && !Number.isNaN(Number(hours))
  return isSet ? Number(hours) * 60 : Number.POSITIVE_INFINITY
}
