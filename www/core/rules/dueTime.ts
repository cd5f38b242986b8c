import type { ZoneTime } from '../time/timeZones'

/** "asap", or minutes since midnight: the due times that somebody outside may choose for the customer. */
export function isDueTime(value: unknown): value is string | number {
  return value === 'asap' || (/^\d{1,4}$/.test(String(value)) && Number(value) <= 1440)
}

/** The weekday and minute at which an order is due by the clock of its branch: now, unless a time was chosen for today. */
export function dueAt(clock: ZoneTime, duetime?: string | number | null): Pick<ZoneTime, 'weekday' | 'minutes'> {
  const chosen = duetime === null || duetime === '' ? Number.NaN : Number(duetime)
  const minutes = Number.isFinite(chosen) ? chosen : clock.minutes
  // The end of the day is the start of the next.
  return { weekday: (clock.weekday + Math.floor(minutes / 1440)) % 7, minutes }
}
