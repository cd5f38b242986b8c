import { escapeMarkup, textOf } from '../markup'
import type { BranchRecord } from '../records'
import { vimo } from '../vimo'
import { nowAt, type ZoneTime } from './timeZones'

/** The clocks by which the customer's page reads a branch's hours, as the clocks of the branch show them (`timeAt`). */
export const clocks = {
  /** Decides whether a branch is online and within its hours: the device's clock as it stands. */
  judging: (): Date => new Date(),
  /** Marks the current window where hours are shown, and starts the list of due times: the server's clock. */
  showing: (): Date => vimo.Date.get(),
}

/** What the clocks of a branch show: those of the device where nobody has said in which time zone it lies. */
export const timeAt = (branch: { timezone?: string } | null | undefined, at: Date): ZoneTime =>
  branch?.timezone ? nowAt(branch, at) : localTime(at)

/** Says whose times the page shows, where the customer's own clocks show others. */
export function zoneNote(branch: BranchRecord): string {
  const now = clocks.showing()
  const [there, here] = [timeAt(branch, now), localTime(now)]
  if (there.minutes === here.minutes && there.day === here.day) return ''
  return `<small class="zoneOfTimes">${textOf('branchs.hours.zone')} ${escapeMarkup(branch.address?.city ?? branch.name ?? '')}</small>`
}

/** A moment in the device's own time zone. */
export function localTime(at: Date): ZoneTime {
  return {
    year: at.getFullYear(),
    month: at.getMonth() + 1,
    day: at.getDate(),
    weekday: at.getDay(),
    minutes: at.getHours() * 60 + at.getMinutes(),
    seconds: at.getSeconds(),
  }
}
