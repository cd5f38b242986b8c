import type { BranchRecord } from '../../../core/records'
import { writtenDay } from '../../../core/rules/dueTime'
import { spansOn, type TimeSpan, timeOfDay } from '../../../core/rules/hours'
import { nowAt } from '../../../core/time/timeZones'
import { modeOf } from '../../branchs/fcts'
import type { OrderRecord } from '../protocol'

// When an order is due, as the clocks of its branch show it. The page says it, and the ordering server in its e-mails.

type Due = Pick<OrderRecord, 'duedate' | 'duedatetime' | 'duetime' | 'orderdate'>
type Place = Pick<BranchRecord, 'timezone'> | undefined

/** A moment as the clocks of a branch show it: "2027-01-02 18:00". */
export function writtenAt(branch: Place, moment: string): string {
  // Without a time zone the time is the branch's already.
  if (!/\d(Z|[+-]\d\d:?\d\d)$/.test(moment.slice(10))) return moment.slice(0, 16).replace('T', ' ')
  return writtenDay(nowAt(branch, Date.parse(moment)))
}

/** The day and time at which an order is due: "2027-01-06 12:30". Nothing for one that is wanted as soon as possible. */
export function dueMoment({ duedate, duedatetime, duetime, orderdate }: Due, branch: Place): string | undefined {
  const due = duedatetime || duedate
  if (!due || due === 'asap' || duedate === 'asap') return undefined
  // The time that was chosen stays, though server and device may disagree on the time zones of the world.
  if (/^\d+$/.test(duetime ?? '')) return `${writtenAt(branch, orderdate).slice(0, 10)} ${timeOfDay(Number(duetime))}`
  return writtenAt(branch, due)
}

/** The same in few words: on the day of the order its time says enough, "12:30". */
export function dueText(order: Due, branch: Place): string | undefined {
  const due = dueMoment(order, branch)
  return due?.startsWith(writtenAt(branch, order.orderdate).slice(0, 10)) ? due.slice(11) || due : due
}

/** The order was for a day that is over, or its branch has closed since. */
export function isTooLate(
  order: Due & Pick<OrderRecord, 'mode'>,
  branch: BranchRecord | undefined,
  now: Date,
): boolean {
  const clock = nowAt(branch, now)
  const present = writtenDay(clock)
  const due = dueMoment(order, branch) ?? present
  if (due > present) return false
  // Its guests were there at that hour.
  if (order.mode === 'Catering' && due < present) return true
  const hours = modeOf(branch, order.mode)?.hours
  // What was ordered before an opening waits for it, on the same day.
  const isOfToday = writtenAt(branch, order.orderdate).slice(0, 10) === present.slice(0, 10)
  const isOpen = (span?: TimeSpan): boolean =>
    !!span && clock.minutes <= span.end && (isOfToday || span.start <= clock.minutes)
  return (!!hours && !spansOn(hours, clock).some(isOpen)) || due.slice(0, 10) < present.slice(0, 10)
}
