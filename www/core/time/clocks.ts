import { vimo } from '../vimo'
import type { ZoneTime } from './timeZones'

/**
 * The clocks by which the customer's page reads a branch's hours, in the device's own time zone (`localTime`): customers
 * order where they are. Everything else asks what the branch's own clocks show, with `nowAt`.
 */
export const clocks = {
  /** Decides whether a branch is online and within its hours: the device's clock as it stands. */
  judging: (): Date => new Date(),
  /** Marks the current window where hours are shown, and starts the list of due times: the server's clock. */
  showing: (): Date => vimo.Date.get(),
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
