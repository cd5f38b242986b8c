import { $, type Target } from '../dom'
import { join } from '../late'
import type { BranchRecord } from '../records'
import { isOn, isTurnedOff } from '../rules/flags'
import {
  dateOf,
  isAllDay,
  isDueWithin,
  orderedAhead,
  spansOn,
  stepAfter,
  type TimeSpan,
  timeStep,
} from '../rules/hours'
import { clocks, localTime, timeAt, zoneNote } from '../time/clocks'
import { instantIn, partsIn, type ZoneTime, zoneOf } from '../time/timeZones'
import { vimo } from '../vimo'

/** What the branches that are asked offer today. */
interface DayOffer {
  windows: TimeSpan[]
  leadtime: number
  /** An order may be due at the very opening. */
  availableAtOpen: boolean
  /** Minutes before an opening from which orders for it are taken. */
  ahead: number
  /** There are hours today, and "as soon as possible" is all that is offered in them. */
  asapOnly: boolean
}

/** A time of day that is offered, in minutes since midnight. */
interface Slot {
  minutes: number
  /** No branch takes an order for it: it is too close to opening or closing, or still too far away. */
  isRefused: boolean
}

/** The due times that are still ahead: whether "as soon as possible" is one, and the times of day. */
function listDueTimes(offer: DayOffer, now: number, step: number): { asap: boolean; slots: Slot[] } {
  const next = stepAfter(now, step)
  const { ahead, availableAtOpen, leadtime } = offer
  // Who is open day and night goes on cooking after midnight.
  const windows = offer.windows.filter((window) => isAllDay(window) || next + leadtime <= window.end)
  const times = new Set<number>()
  for (const { start, end } of windows) {
    // What is due after midnight is ordered then.
    const last = Math.min(end - step, end - leadtime + 1, 1439)
    for (let time = availableAtOpen ? start : start + leadtime; time <= last; time += step)
      if (next < time + step) times.add(time)
  }
  const taken = offer.windows.filter(({ start }) => now >= start - ahead)
  const isOpen = (window: TimeSpan): boolean =>
    next >= window.start && (isAllDay(window) || now + leadtime < window.end)
  return {
    asap: taken.some(isOpen) || (offer.asapOnly && !times.size),
    slots: [...times]
      .sort((one, other) => one - other)
      .map((minutes) => ({
        minutes,
        isRefused: !taken.some((window) => isDueWithin(window, minutes, leadtime, availableAtOpen)),
      })),
  }
}

/** The branches whose hours count: the chosen one, or all that there are. */
const askedBranchs = (): BranchRecord[] =>
  Object.values(vimo.datas.branchs).filter((branch) => isAsked(branch, vimo.datas.cart.branch))

/** The branch by whose clocks the times are read; none as long as branches of several time zones may be chosen. */
function clockBranch(): BranchRecord | undefined {
  const [first, ...others] = askedBranchs()
  return others.every(({ timezone }) => timezone === first?.timezone) ? first : undefined
}

const timeNow = (): ZoneTime => timeAt(clockBranch(), clocks.showing())

/** Puts the hours of today of every branch that is asked on top of each other, window by window. */
function offerOfToday(mode: string | null): DayOffer {
  const today = timeNow()
  const windows: TimeSpan[] = []
  const offer = { ahead: 0, leadtime: timeSelection._vars.leadtime, availableAtOpen: false, asapOnly: false }
  for (const branch of askedBranchs()) {
    const settings = branch.configs?.modes?.[mode ?? '']
    if (!settings) continue
    offer.leadtime =
      vimo.modules.branchs.functions.getLeadTime({ branch: branch.id, mode }) || timeSelection._vars.leadtime
    offer.availableAtOpen ||= isOn(settings.availableAtOpen?.enabled)
    offer.ahead = Math.max(offer.ahead, orderedAhead(settings.preOrder?.delay))
    if (!isOn(settings.enabled) || !settings.hours) continue
    for (const [position, span] of spansOn(settings.hours, today).entries()) {
      if (!span) continue
      if (isOn(settings.asapOnly?.enabled)) {
        offer.asapOnly = true
        continue
      }
      const { start, end } = windows[position] ?? span
      windows[position] = { start: Math.min(start, span.start), end: Math.max(end, span.end) }
    }
  }
  return { ...offer, windows: windows.filter(Boolean) }
}

const isAsked = (branch: BranchRecord | null, chosen: string | null): branch is BranchRecord =>
  !!branch && (!chosen || String(branch.id) === String(chosen)) && !isTurnedOff(branch.enabled)

const stepOf = (): number => timeStep(vimo.datas.options, timeSelection._vars.timespan)

/** In the night when clocks go forward, an hour of the day is left out. */
function comesToday(minutes: number): boolean {
  const branch = clockBranch()
  const zone = branch?.timezone && zoneOf(branch)
  const { year, month, day } = timeNow()
  const there = zone
    ? partsIn(zone, instantIn(zone, { year, month, day, minutes }))
    : localTime(new Date(year, month - 1, day, 0, minutes))
  return there.minutes === minutes
}

const entry = (attributes: object): HTMLOptionElement => $<HTMLOptionElement>('<option>', attributes).get(0)!

const today = (): string => dateOf(timeNow())
/** The date whose due times a list has, and the mode for which they were asked. */
const filledFor = new WeakMap<HTMLSelectElement, { date: string; mode?: string | null }>()

/** A page may stay open overnight: its list begins anew, for what was chosen yesterday isn't meant for today. */
function isRefilled(select: HTMLSelectElement): boolean {
  const { date, mode } = filledFor.get(select) ?? {}
  if (date === today()) return false
  timeSelection.generate(select, { mode })
  return true
}

/** The list that is looked at again. */
let latest: Target = $()

/** Arms the one pending look at a list, in place of an earlier one. */
function lookAgain(list: Target, delay: number): void {
  const { checkValidity } = timeSelection
  latest = list
  clearTimeout(checkValidity._timer)
  checkValidity._timer = setTimeout(() => checkValidity.run(list), delay)
}

/** What the chosen branch needs for an order of a mode, the cart's unless another is named. */
const leadTimeFor = (mode?: string | null): number =>
  vimo.datas.cart.branch ? vimo.modules.branchs.functions.getLeadTime({ mode }) : timeSelection._vars.leadtime

/** There is no time left to prepare an order that is due then. */
const isTooClose = (minutes: number, mode?: string | null): boolean =>
  minutes <= stepAfter(timeNow().minutes, stepOf()) + leadTimeFor(mode)

/** Puts entries into a list and chooses the first that can be; where there is none, the list says so. */
function fill(select: HTMLSelectElement, options: HTMLOptionElement[]): void {
  const usable = options.find(({ disabled }) => !disabled)
  if (usable) {
    select.replaceChildren(...options)
    usable.selected = true
  } else {
    select.replaceChildren(
      entry({ value: '', disabled: true, selected: true, 'vimo-lang': 'branchs.hours.labels.unavailable' }),
    )
  }
  vimo.functions.language.parseLocales(select)
}

/** The times in a list that can be chosen. */
const timesIn = (entries: Iterable<HTMLOptionElement>): string[] =>
  [...entries].flatMap(({ value, disabled }) => (disabled ? [] : value))

/** Fills a list anew. A chosen time stays as long as it is offered. */
function refill(select: HTMLSelectElement, entries: HTMLOptionElement[]): void {
  const { value } = select
  fill(select, entries)
  if (timesIn(select.options).includes(value)) select.value = value
}

/** The due times of today for a mode. One that is too close is left out: once chosen, it would turn into "as soon as possible". */
function entriesFor(mode: string | null | undefined): HTMLOptionElement[] {
  const soon = entry({ value: 'asap', 'vimo-lang': 'system.fields.timeSelection.asap' })
  // A shop keeps no hours, and nobody chooses when his parcel leaves.
  if (vimo.cfg.site.mode === 'retail') return [soon]
  const offer = offerOfToday(mode ?? vimo.datas.cart.mode)
  const { asap, slots } = listDueTimes(offer, timeNow().minutes, stepOf())
  const entries = slots
    .filter(({ minutes }) => comesToday(minutes) && !isTooClose(minutes, mode))
    .map(({ minutes, isRefused }) =>
      entry({ value: minutes, text: vimo.functions.time.ConvertMinutesInTime(minutes), disabled: isRefused }),
    )
  return asap ? [soon, ...entries] : entries
}

/** Says whose times a list has, where the customer's clocks show others. */
function nameZone(select: HTMLSelectElement): void {
  const branch = clockBranch()
  const place = $(select).closest('.input-group').add(select).first()
  place.next('.zoneOfTimes').remove()
  const note = branch && zoneNote(branch)
  if (note) vimo.functions.language.parseLocales($(note).insertAfter(place))
}

/** The lists of due times. */
export const timeSelection = {
  /** Minutes, where branch and site say nothing. */
  _vars: { leadtime: 45, timespan: 15 },

  /**
   * Fills a list with the due times of today for a mode, the cart's unless another is named, and keeps it valid. The time that
   * was chosen before is so again if it can be had.
   */
  generate(list: Target, options: { mode?: string | null; chosen?: unknown } = {}): void {
    const lists = $(list as JQuery<HTMLSelectElement>)
    for (const select of lists.toArray()) {
      filledFor.set(select, { date: today(), mode: options.mode })
      fill(select, entriesFor(options.mode))
      const chosen = String(options.chosen)
      if (timesIn(select.options).includes(chosen)) select.value = chosen
      nameZone(select)
    }
    lists.off('change.timeSelection').on('change.timeSelection', () => timeSelection.checkValidity.run(list))
    lookAgain(list, 1000)
  },

  /** Brings the list of an order in line with its branch, whose hours may have changed. A chosen time stays as long as it is offered. */
  renew(list: Target): void {
    for (const select of $(list as JQuery<HTMLSelectElement>).toArray()) {
      if (isRefilled(select)) continue
      const entries = entriesFor(vimo.datas.cart.mode)
      if (timesIn(entries).join() !== timesIn(select.options).join()) refill(select, entries)
    }
  },

  checkValidity: {
    _timer: undefined as ReturnType<typeof setTimeout> | undefined,

    /** Replaces a chosen time that has come too close, in the list and in all others of the page. */
    run(list: Target = latest): void {
      // A dialog with a list of its own may have come and gone over that of the page.
      const others = $<HTMLSelectElement>('.timeselection').filter((_, select) => filledFor.has(select))
      for (const select of others.add(list as JQuery<HTMLSelectElement>).toArray()) {
        if (isRefilled(select)) continue
        const mode = filledFor.get(select)?.mode
        const [chosen] = select.selectedOptions
        const hasPassed = !!chosen?.value && chosen.value !== 'asap' && isTooClose(Number(chosen.value), mode)
        const entries = entriesFor(mode)
        const offered = timesIn(select.options)
        // The branch has opened, or takes orders for its next opening by now.
        if (hasPassed || timesIn(entries).some((time) => !offered.includes(time))) refill(select, entries)
      }
      lookAgain(list, 60_000)
    },
  },
}

join(vimo.functions, { forms: { timeSelection } })

declare module '../vimo' {
  interface Functions {
    forms: FormFunctions
  }
  interface FormFunctions {
    timeSelection: typeof timeSelection
  }
}
