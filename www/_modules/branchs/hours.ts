import { $ } from '../../core/dom'
import { onChange } from '../../core/functions/language/choice'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import type { BranchRecord } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import {
  type DayHours,
  dateOf,
  firstDue,
  type HoursWindow,
  isAllDay,
  nearestMinute,
  rowsOf,
  type SpecialHours,
  spanOf,
  spansOn,
  specialOf,
  type TimeSpan,
  timeStep,
} from '../../core/rules/hours'
import { clocks, localTime, timeAt } from '../../core/time/clocks'
import { vimo } from '../../core/vimo'
import './branchs'
import { leadTime, modeOf } from './fcts'
import type { BranchAddress } from './protocol'

/** What the customer reads of a branch's hours. Markup carries locale attributes; whoever inserts it renders them. */
export interface HoursOfDay {
  time: { h: string; isIn: boolean }[]
  cls: 'success' | 'danger' | ''
  /** All the entries in one text. */
  today: string
}

/** Minutes since midnight as a time of day in the customer's language. A window may end on the next day. */
export function timeOfDay(minutes: number): string {
  const time = vimo.functions.time.ConvertMinutesInTime(minutes % 1440)
  if (vimo.cfg.language.startsWith('fr')) return time
  const hour = Number(time.slice(0, 2))
  return `${hour % 12 || 12}${time.slice(2)} ${hour < 12 ? 'AM' : 'PM'}`
}

/** The same as markup, which follows the language. */
const timeMarkup = (minutes: number): string => `<span data-time-of-day="${minutes}">${timeOfDay(minutes)}</span>`
onChange(() => {
  for (const time of $('[data-time-of-day]').toArray()) time.textContent = timeOfDay(Number(time.dataset.timeOfDay))
})

/** The lines of a branch's address, which stand beside its hours: street, then town. */
export function linesOf(address: BranchAddress | string): string[] {
  if (typeof address === 'string') return [address]
  const { stnumber, street, city, state, zipcode } = address
  return [
    [stnumber, street],
    [city, state, zipcode],
  ].map((parts) => parts.filter(Boolean).join(', '))
}

/** The rows of a weekday that a branch announces: a row without a word about it takes orders, but isn't shown. */
export const announcedRows = (day: DayHours): HoursWindow[] =>
  rowsOf(day).filter((row): row is HoursWindow => isOn(row?.enabled))

/** The windows to show for a date: those of its special schedule if it has one, else the given ones of its weekday. */
export const windowsToShow = (weekly: HoursWindow[], special?: SpecialHours[]): HoursWindow[] =>
  special?.filter(({ status }) => status === 'open') ?? weekly

/** The hours of one day, today's unless another weekday is asked for, with the current window marked. */
function branchOpenHoursForDay(
  vars: { branch?: BranchRecord; mode?: string | null; day?: number | string } = {},
): HoursOfDay {
  const { branchs, cart } = vimo.datas
  const mode = vars.mode ?? cart.mode
  const branch = vars.branch ?? branchs[cart.branch ?? '']
  const today = timeAt(branch, clocks.showing())
  const ahead = (Number(vars.day ?? today.weekday) - today.weekday + 7) % 7
  const wanted = localTime(new Date(today.year, today.month - 1, today.day + ahead))
  const day = modeOf(branch, mode)?.hours?.[wanted.weekday]
  const special = specialOf(day, dateOf(wanted))

  if (!special && day?.status !== 'open') {
    const h = `<span class="text-danger">${icon('warning')} ${textOf('promos.info.availability.na')} ${textOf(`system.fields.mode.${mode}`)}</span>`
    return { time: [{ h, isIn: false }], cls: 'danger', today: h }
  }
  const spans = windowsToShow(announcedRows(day!), special).map(spanOf)
  const allDay = spans.findIndex(isAllDay)
  const time = (allDay < 0 ? spans : spans.slice(0, allDay + 1)).map((span) =>
    describeSpan(span, nearestMinute(today), ahead === 0),
  )
  const spoken = time.map(({ h }) => h).join(', ')
  return { time, cls: special ? '' : 'success', today: spoken || textOf('branchs.hours.labels.closed') }
}

/**
 * What "as soon as possible" means for an order that is made now, or was sent at the moment `at`: how many minutes the branch
 * needs while it is open, or the time from which the next orders of the day can be had. Neither when it is closed for today.
 */
export function soonest(
  branch: BranchRecord | undefined,
  mode: string | null | undefined,
  at?: Date,
): { minutes?: number; text: string } {
  const settings = modeOf(branch, mode)
  const lead = leadTime(branch, mode)
  const clock = timeAt(branch, at ?? clocks.judging())
  const { minutes: now } = clock
  // An order that was sent has been taken, whatever the branch needs by now.
  const ready = now + (at ? 0 : lead)
  const [next] = spansOn(settings?.hours ?? [], clock)
    .filter((span) => !!span && (isAllDay(span) || ready < span.end))
    .sort((one, other) => one!.start - other!.start)
  const text = textOf('system.fields.timeSelection.asap')
  if (!next) return { text }
  if (next.start <= now) return { minutes: lead, text }
  const first = firstDue(next, now, lead, isOn(settings!.availableAtOpen?.enabled), timeStep(vimo.datas.options))
  return { text: `${text} (${textOf('branchs.hours.from')} ${timeMarkup(first)})` }
}

function describeSpan(span: TimeSpan, now: number, isToday: boolean): HoursOfDay['time'][0] {
  if (isAllDay(span)) return { h: textOf('promos.info.availability.days.allDay'), isIn: true }
  const { start, end } = span
  const isIn = start <= now && now <= end
  const state = !isToday ? '' : now > end ? 'striked diag' : isIn ? 'text-success' : ''
  const until = end === 1440 ? textOf('promos.info.availability.minuit') : timeMarkup(end)
  return { h: `<span class="${state}">${timeMarkup(start)} - ${until}</span>`, isIn }
}

export const hours = join(vimo.modules.branchs.functions, { branchOpenHoursForDay })

declare module '../../core/vimo' {
  /** The hours of a branch in words. */
  interface BranchHours {
    branchOpenHoursForDay: typeof branchOpenHoursForDay
  }
}
