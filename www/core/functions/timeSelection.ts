import { clocks, localTime } from '../clocks'
import { $ } from '../dom'
import type { BranchRecord } from '../records'
import { isOn, isTurnedOff } from '../rules/flags'
import type { Target } from '../ui/motion'
import { vimo } from '../vimo'

/** What the branches that are asked offer today, in minutes since midnight. */
export interface DayOffer {
  windows: { start: number; end: number }[]
  leadtime: number
  /** An order may be due at the very opening. */
  availableAtOpen: boolean
  /** There are hours today, and "as soon as possible" is all that is offered in them. */
  asapOnly: boolean
}

/** The due times that can still be chosen: whether "as soon as possible" is one, and the times of day. */
export function listDueTimes(offer: DayOffer, next: number, step: number): { asap: boolean; slots: number[] } {
  const { leadtime, availableAtOpen } = offer
  const windows = offer.windows.filter(({ end }) => next + leadtime <= end)
  const slots = new Set<number>()
  for (const { start, end } of windows) {
    const last = Math.min(end - step, end - leadtime + 1)
    for (let slot = availableAtOpen ? start : start + leadtime; slot <= last; slot += step)
      if (next < slot + step) slots.add(slot)
  }
  return {
    asap: windows.some(({ start }) => next >= start) || (offer.asapOnly && !slots.size),
    slots: [...slots].sort((one, other) => one - other),
  }
}

/** Puts the hours of today of every branch that is asked on top of each other, row by row. */
function offerOfToday(mode: string | null): DayOffer {
  const { branchs, cart } = vimo.datas
  const today = localTime(clocks.showing()).weekday
  const windows: DayOffer['windows'] = []
  const offer = { leadtime: timeSelection._vars.leadtime, availableAtOpen: false, asapOnly: false }
  for (const branch of Object.values(branchs)) {
    const settings = isAsked(branch, cart.branch) && branch.configs?.modes?.[mode ?? '']
    if (!settings) continue
    offer.leadtime =
      vimo.modules.branchs.functions.getLeadTime({ branch: branch.id, mode }) || timeSelection._vars.leadtime
    offer.availableAtOpen ||= isOn(settings.availableAtOpen?.enabled)
    const day = settings.hours?.[today]
    if (!isOn(settings.enabled) || day?.status !== 'open') continue
    for (const [position, row] of (day.rows ?? []).entries()) {
      if (!row || isTurnedOff(row.enabled)) continue
      if (isOn(settings.asapOnly?.enabled)) {
        offer.asapOnly = true
        continue
      }
      const start = Number(row.start) || 0
      // Midnight is the latest end of all, so it has to be 1440 before it is compared.
      const end = Number(row.end) || 1440
      const widest = windows[position]
      windows[position] = widest
        ? { start: Math.min(widest.start, start), end: Math.max(widest.end, end) }
        : { start, end }
    }
  }
  return { ...offer, windows: windows.filter(Boolean) }
}

const isAsked = (branch: BranchRecord | null, chosen: string | null): branch is BranchRecord =>
  !!branch && (!chosen || String(branch.id) === String(chosen)) && !isTurnedOff(branch.enabled)

const stepOf = (): number => {
  const step = Number(vimo.datas.options.delays?.timespan)
  return step > 0 ? step : timeSelection._vars.timespan
}

/** The next time of day on a whole step; never now. */
function nextStep(step: number): number {
  const now = Math.floor(localTime(clocks.showing()).minutes)
  return now + step - (now % step)
}

function entry(value: string, locale?: string): HTMLOptionElement {
  const option = document.createElement('option')
  option.value = value
  option.disabled = !value
  if (locale) option.setAttribute('vimo-lang', locale)
  else option.textContent = vimo.functions.time.ConvertMinutesInTime(value)
  return option
}
const unavailable = (): HTMLOptionElement => entry('', 'branchs.hours.labels.unavailable')

/** Arms the one pending look at a list, in place of an earlier one. */
function lookAgain(list: Target, delay: number): void {
  const { checkValidity } = timeSelection
  clearTimeout(checkValidity._timer)
  checkValidity._timer = setTimeout(() => checkValidity.run(list), delay)
}

const leadTimeOfCart = (): number =>
  vimo.datas.cart.branch ? vimo.modules.branchs.functions.getLeadTime() : timeSelection._vars.leadtime

function fill(select: HTMLSelectElement, options: HTMLOptionElement[]): void {
  select.replaceChildren(...options)
  vimo.functions.language.parseLocales(select)
}

/** The lists of due times. */
export const timeSelection = {
  /** Minutes, where branch and site say nothing. */
  _vars: { leadtime: 45, timespan: 15 },

  /** Fills a list with the due times of today for a mode, the cart's unless another is named, and keeps it valid. */
  generate(list: Target, options: { mode?: string | null } = {}): void {
    const step = stepOf()
    const { asap, slots } = listDueTimes(offerOfToday(options.mode ?? vimo.datas.cart.mode), nextStep(step), step)
    const lists = $(list as JQuery<HTMLSelectElement>)
    for (const select of lists.toArray()) {
      const entries = slots.map((slot) => entry(String(slot)))
      if (asap) entries.unshift(entry('asap', 'system.fields.timeSelection.asap'))
      fill(select, entries.length ? entries : [unavailable()])
    }
    lists.off('change.timeSelection').on('change.timeSelection', () => timeSelection.checkValidity.run(list))
    lookAgain(list, 1000)
  },

  checkValidity: {
    _timer: undefined as ReturnType<typeof setTimeout> | undefined,

    /** Replaces a chosen time that has come too close. */
    run(list: Target): void {
      const earliest = nextStep(stepOf()) + leadTimeOfCart()
      for (const select of $(list as JQuery<HTMLSelectElement>).toArray()) {
        const chosen = select.selectedOptions[0]
        if (chosen?.value && chosen.value !== 'asap' && Number(chosen.value) <= earliest) {
          chosen.remove()
          const left = [...select.options].map(({ value }) => value)
          select.value = left.includes('asap') ? 'asap' : (left[0] ?? '')
        }
        if (!select.options.length) fill(select, [unavailable()])
      }
      lookAgain(list, 60_000)
    },
  },
}

vimo.functions.forms = { ...vimo.functions.forms, timeSelection }

declare module '../vimo' {
  interface Functions {
    forms: FormFunctions
  }
  interface FormFunctions {
    timeSelection: typeof timeSelection
  }
}
