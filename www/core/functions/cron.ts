import { join, type Late } from '../late'
import { vimo } from '../vimo'

/** A recurring job. */
interface Job {
  stop(): void
}

/** The least and greatest value of each field: minute, hour, day of the month, month, day of the week (7 is Sunday too). */
const limits = [
  [0, 59],
  [0, 23],
  [1, 31],
  [1, 12],
  [0, 7],
] as const

/** The values that a field names: "*", "5", "1-5", "*\/15", "8-18/2", or several of these joined by commas. */
function valuesOf(field: string, [least, greatest]: readonly [number, number]): Set<number> {
  const values = new Set<number>()
  for (const part of field.split(',')) {
    const found = /^(?:\*|(\d+)(?:-(\d+))?)(?:\/([1-9]\d*))?$/.exec(part)
    const first = Number(found?.[1] ?? least)
    const last = Number(found?.[2] ?? (found?.[1] && !found[3] ? first : greatest))
    if (!found || first < least || last > greatest || first > last) throw new SyntaxError(`Not a schedule: ${field}`)
    for (let value = first; value <= last; value += Number(found[3] ?? 1)) values.add(value)
  }
  return values
}

/** Tells whether a schedule names the minute of a date, in the device's local time. */
function reader(schedule: string): (date: Date) => boolean {
  const fields = schedule.trim().split(/\s+/)
  if (fields.length !== limits.length) throw new SyntaxError(`Not a schedule: ${schedule}`)
  const [minutes, hours, days, months, weekdays] = fields.map((field, place) => valuesOf(field, limits[place]!))
  if (weekdays!.has(7)) weekdays!.add(0)
  // With both kinds of day given, one of them is enough.
  const either = !fields[2]!.startsWith('*') && !fields[4]!.startsWith('*')
  return (date) => {
    const day = days!.has(date.getDate())
    const weekday = weekdays!.has(date.getDay())
    return (
      minutes!.has(date.getMinutes()) &&
      hours!.has(date.getHours()) &&
      months!.has(date.getMonth() + 1) &&
      (either ? day || weekday : day && weekday)
    )
  }
}

const MINUTE = 60_000

export const cron = {
  /** The running jobs by id. */
  _crons: {} as Record<string, Job>,

  /** Calls back at every minute that the schedule ("minute hour day month weekday") names; replaces the job of that id. */
  set(id: string, schedule: string, callback: () => void): Job {
    const isDue = reader(schedule)
    let timer: ReturnType<typeof setTimeout>
    const wait = (): void => {
      timer = setTimeout(
        () => {
          wait()
          if (isDue(new Date())) callback()
        },
        MINUTE - (Date.now() % MINUTE),
      )
    }
    cron.stop(id)
    wait()
    return (cron._crons[id] = { stop: () => clearTimeout(timer) })
  },

  stop(id: string): void {
    cron._crons[id]?.stop()
    delete cron._crons[id]
  },

  exists: (id: string): Job | undefined => cron._crons[id],
}

join(vimo.functions, { cron })

declare module '../vimo' {
  interface Functions {
    cron: Late<typeof cron>
  }
}
