import type { Cart } from '../records'
import type { ZoneTime } from '../time/timeZones'
import { dateOf, timeOfDay } from './hours'

/** "asap", or minutes since midnight: the due times that somebody outside may choose for the customer. */
export function isDueTime(value: unknown): value is string | number {
  return value === 'asap' || (/^\d{1,4}$/.test(String(value)) && Number(value) <= 1440)
}

/** When an order is wanted: a catering on the day that its quotation names ("YYYY-MM-DD HH:mm"), all others today. */
export const dueOf = ({ catering, duetime, mode }: Pick<Cart, 'catering' | 'duetime' | 'mode'>): Cart['duetime'] =>
  (mode === 'Catering' && catering?.duedate) || duetime

/** What the clocks show at a due time that names its day. */
export function dayOf(duetime: unknown): ZoneTime | undefined {
  const parts = /^(\d{4})-(\d\d)-(\d\d) (\d\d):(\d\d)$/.exec(String(duetime))
  if (!parts) return undefined
  const [year = 0, month = 0, day = 0, hours = 0, minutes = 0] = parts.slice(1).map(Number)
  const weekday = new Date(Date.UTC(year, month - 1, day)).getUTCDay()
  return { year, month, day, weekday, minutes: hours * 60 + minutes, seconds: 0 }
}

/** What clocks show, written as the day of a quotation is. */
export const writtenDay = ({ minutes, ...date }: ZoneTime): string => `${dateOf(date)} ${timeOfDay(minutes)}`

/** The weekday and minute at which an order is due by the clock of its branch: now, unless a time was chosen. */
export function dueAt(clock: ZoneTime, duetime?: string | number | null): Pick<ZoneTime, 'weekday' | 'minutes'> {
  const day = dayOf(duetime)
  if (day) return day
  const chosen = duetime === null || duetime === '' ? Number.NaN : Number(duetime)
  const minutes = Number.isFinite(chosen) ? chosen : clock.minutes
  // The end of the day is the start of the next.
  return { weekday: (clock.weekday + Math.floor(minutes / 1440)) % 7, minutes }
}
