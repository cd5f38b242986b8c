import { vimo } from '../vimo'
import type { ZoneTime } from './timeZones'

/** The clocks by which a branch's hours are read. Change one here and it changes everywhere. */
export const clocks = {
  /** Decides whether a branch is online and within its hours: the device's clock as it stands. */
  judging: (): Date => new Date(),
  /** Marks the current window where hours are shown, and starts the list of due times: the server's clock. */
  showing: (): Date => vimo.Date.get(),
}

/** A moment in the device's own time zone, with the seconds as a fraction of the minutes. */
export function localTime(at: Date): ZoneTime {
  return {
    year: at.getFullYear(),
    month: at.getMonth() + 1,
    day: at.getDate(),
    weekday: at.getDay(),
    minutes: at.getHours() * 60 + at.getMinutes() + at.getSeconds() / 60,
  }
}
