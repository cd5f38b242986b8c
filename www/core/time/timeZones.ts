/** What the clocks and calendars of a time zone show. */
export interface ZoneTime {
  year: number
  /** 1 to 12. */
  month: number
  day: number
  /** 0 (Sunday) to 6. */
  weekday: number
  /** Whole minutes since midnight, by the clock on the wall. */
  minutes: number
  seconds: number
}

const formats = new Map<string, Intl.DateTimeFormat>()

function formatOf(zone: string): Intl.DateTimeFormat {
  let format = formats.get(zone)
  if (!format) {
    // Without a zone the platform would silently take the device's own.
    if (!zone) throw new RangeError('No time zone')
    format = new Intl.DateTimeFormat('en-US-u-ca-gregory-nu-latn', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    })
    formats.set(zone, format)
  }
  return format
}

/** Clocks only change on a quarter of an hour: up to the next one they stay as far from UTC. */
const quarter = 900_000
/** How far the clocks of each zone were at the quarter that was asked for last. */
const latest = new Map<string, { quarter: number; offset: number }>()

/** The wall clock of the zone at an instant, written as if it were UTC. */
function wallClock(zone: string, instant: number): number {
  const second = Math.floor(instant / 1000) * 1000
  const at = Math.floor(instant / quarter)
  const known = latest.get(zone)
  if (known?.quarter === at) return second + known.offset
  const fields: Record<string, number> = {}
  for (const { type, value } of formatOf(zone).formatToParts(second)) fields[type] = Number(value)
  const { year, month, day, hour, minute, second: seconds } = fields
  const clock = Date.UTC(year!, month! - 1, day, hour, minute, seconds)
  latest.set(zone, { quarter: at, offset: clock - second })
  return clock
}

/** What the clocks of a time zone show at an instant. Fails for a zone that doesn't exist. */
export function partsIn(zone: string, instant: Date | number): ZoneTime {
  const clock = new Date(wallClock(zone, Number(instant)))
  return {
    year: clock.getUTCFullYear(),
    month: clock.getUTCMonth() + 1,
    day: clock.getUTCDate(),
    weekday: clock.getUTCDay(),
    minutes: clock.getUTCHours() * 60 + clock.getUTCMinutes(),
    seconds: clock.getUTCSeconds(),
  }
}

/** The names of zones that this device doesn't know. */
const unknown = new Set<string>()
function isKnown(zone: string): boolean {
  if (unknown.has(zone)) return false
  try {
    return !!formatOf(zone)
  } catch {
    unknown.add(zone)
    return false
  }
}

/** The time zone of a branch. An older device doesn't know the newest names: it mostly stands in the same zone itself. */
export function zoneOf(branch: { timezone?: string } | null | undefined): string {
  const zone = branch?.timezone || 'America/New_York'
  return isKnown(zone) ? zone : new Intl.DateTimeFormat().resolvedOptions().timeZone
}

/** What the clocks of a branch show: now by the device's clock, or at the instant that the caller judges by. */
export const nowAt = (
  branch: { timezone?: string } | null | undefined,
  instant: Date | number = Date.now(),
): ZoneTime => partsIn(zoneOf(branch), instant)

const DAY = 86_400_000

/**
 * The instant at which the clocks of a time zone show a date and so many minutes since midnight (more than a day's
 * lead into the next days). A time that comes twice, when clocks go back, is the first of the two; one that is left
 * out, when they go forward, lies as long after the change as it was meant after the left-out hour's beginning.
 */
export function instantIn(zone: string, time: Pick<ZoneTime, 'year' | 'month' | 'day' | 'minutes'>): Date {
  const wanted = Date.UTC(time.year, time.month - 1, time.day, 0, time.minutes)
  const offsetAt = (instant: number): number => wallClock(zone, instant) - instant
  const before = wanted - offsetAt(wanted - DAY)
  const after = wanted - offsetAt(wanted + DAY)
  const shows = (instant: number): boolean => wallClock(zone, instant) === wanted
  return new Date(!shows(before) && shows(after) ? after : before)
}
