import { clocks, localTime } from '../../core/clocks'
import { dateLocale, dayjs } from '../../core/dates'
import { $ } from '../../core/dom'
import type { BranchRecord } from '../../core/records'
import { isTurnedOff } from '../../core/rules/flags'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { dateOf, readWindow } from './fcts'
import type { BranchMode, DayHours, HoursRow, SpecialHours } from './protocol'
import { _branchsFCTS } from './status'

/** What the customer reads of a branch's hours. Markup carries locale attributes; whoever inserts it renders them. */
export interface HoursOfDay {
  time: { h: string; isIn: boolean }[]
  cls: 'success' | 'danger' | ''
  /** All the entries in one text. */
  today: string
}
export interface HoursLabel {
  cls: 'success' | 'danger'
  /** Locale path, when there is no label. */
  lang: string
  label: string
  status: boolean
}

type Window = HoursRow & SpecialHours

const isRetail = (): boolean => vimo.cfg.site.mode === 'retail'
const text = (path: string): string => `<span vimo-lang="${path}"></span>`
const warning = '<i class="fa fa-warning" aria-hidden="true"></i>'

const isAllDay = ({ start, end }: { start: number; end: number }): boolean => start === 0 && end === 1440

/** A time of day as the customer's language writes it. The day has no change of clocks. */
const clockText = (minutes: number): string =>
  dayjs(new Date(2000, 0, 1, 0, minutes))
    .locale(dateLocale(vimo.cfg.language))
    .format('LT')

const modeOf = (branch: BranchRecord | undefined, mode: string | null | undefined): BranchMode | undefined =>
  branch?.configs?.modes?.[mode ?? '']

const weeklyWindows = ({ rows = [] }: DayHours): Window[] => rows.filter(({ enabled }) => !isTurnedOff(enabled))
const openWindows = (special: SpecialHours[]): Window[] => special.filter(({ status }) => status === 'open')

/** The hours of one day, today's unless another weekday is asked for, with the current window marked. */
export function branchOpenHoursForDay(
  vars: { branch?: BranchRecord; mode?: string | null; day?: number | string } = {},
): HoursOfDay {
  const { branchs, cart } = vimo.datas
  const mode = vars.mode ?? cart.mode
  const now = clocks.showing()
  const today = localTime(now)
  const ahead = (Number(vars.day ?? today.weekday) - today.weekday + 7) % 7
  const wanted = localTime(new Date(today.year, today.month - 1, today.day + ahead))
  const day = modeOf(vars.branch ?? branchs[cart.branch ?? ''], mode)?.hours?.[wanted.weekday]
  const special = day?.special?.[dateOf(wanted)]

  if (!special && day?.status !== 'open') {
    const h = `<span class="text-danger">${warning} ${text('promos.info.availability.na')} ${text(`system.fields.mode.${mode}`)}</span>`
    return { time: [{ h, isIn: false }], cls: 'danger', today: h }
  }
  const windows = (special ? openWindows(special) : weeklyWindows(day!)).map(readWindow)
  const allDay = windows.findIndex(isAllDay)
  const time = (allDay < 0 ? windows : windows.slice(0, allDay + 1)).map((window) =>
    describeWindow(window, Math.round(today.minutes), ahead === 0),
  )
  return { time, cls: special ? '' : 'success', today: time.map(({ h }) => h).join(', ') }
}

function describeWindow(window: { start: number; end: number }, now: number, isToday: boolean): HoursOfDay['time'][0] {
  if (isAllDay(window)) return { h: text('promos.info.availability.days.allDay'), isIn: true }
  const { start, end } = window
  const isIn = start <= now && now <= end
  const state = !isToday ? '' : now > end ? 'striked diag' : isIn ? 'text-success' : ''
  const until = end === 1440 ? text('promos.info.availability.minuit') : clockText(end)
  return { h: `<span class="${state}">${clockText(start)} - ${until}</span>`, isIn }
}

/** The short hours of a row in a list of branches. */
export function branchOpenHours({ b, mode }: { b: BranchRecord; mode?: string | null }): HoursLabel {
  const status = _branchsFCTS.checkStatus.checks.hoursAvailable({ branch: b.id, mode })
  const label: HoursLabel = { cls: 'danger', lang: 'branchs.hours.labels.closed', label: '', status }
  const today = localTime(clocks.showing())
  const day = modeOf(b, mode ?? vimo.datas.cart.mode)?.hours?.[today.weekday]
  if (!day) return label
  const special = day.special?.[dateOf(today)]
  const windows = special ? openWindows(special) : weeklyWindows(day)
  const [first] = special ?? day.rows ?? []
  if (first && first === windows[0] && isAllDay(readWindow(first))) label.label = text('branchs.hours.labels.allday')
  else label.label = windows.map((window) => timeRange(readWindow(window))).join('<br>')
  label.lang = label.label || status ? '' : 'branchs.hours.labels.unavailable'
  if (status) label.cls = 'success'
  return label
}

function timeRange({ start, end }: { start: number; end: number }): string {
  const { ConvertMinutesInTime } = vimo.functions.time
  return `${ConvertMinutesInTime(start)} / ${ConvertMinutesInTime(end)}`
}

/** Whether the cart's order can go to the branch now; colours the hours label of the side cart. */
export function branchIsAvailableForOrdering(id: string): boolean {
  const isOpen = isRetail() || _branchsFCTS.checkStatus.checks.hoursAvailable({ branch: id })
  $('.businessHoursSidebar .label').toggleClass('label-success', isOpen).toggleClass('label-danger', !isOpen)
  return isOpen
}

/** The telephone number to show for a branch. */
export function branchPhone(b: BranchRecord): string {
  const { tollfree, phone, address } = b
  return address?.tollfree || address?.phone || tollfree || phone || vimo.datas.siteInfos?.phone || ''
}

/** The shortest and the longest preparation time among branches; 0 when none counts. */
export function getLeadTimes(vars: { branchs?: BranchRecord[]; mode?: string | null } = {}): {
  min: number
  max: number
} {
  const { branchs, cart } = vimo.datas
  const mode = vars.mode ?? cart.mode
  const times = (vars.branchs ?? Object.values(branchs))
    .filter((branch) => !branch.stealth && modeOf(branch.configs ? branch : branchs[branch.id], mode))
    .map((branch) => vimo.modules.branchs.functions.getLeadTime({ branch: branch.id, mode }))
    .filter((minutes) => minutes > 0)
  return times.length ? { min: Math.min(...times), max: Math.max(...times) } : { min: 0, max: 0 }
}

/** The dialog of a branch's hours in a mode: the week, and the dates with hours of their own. */
export function businessHoursModal(vars: { branch?: string | null; mode?: string | null } = {}): void {
  if (isRetail()) return
  const { branchs, cart } = vimo.datas
  const mode = vars.mode ?? cart.mode
  const branch = branchs[vars.branch ?? cart.branch ?? '']
  const settings = modeOf(branch, mode)
  if (settings && !settings.hours) {
    vimo.log('W', `Mode has no hours; set to empty array; ${JSON.stringify(settings)} ${JSON.stringify(branch)}`)
    settings.hours = []
  }
  const view = { mode, ...weekView(settings?.hours ?? []) }
  $('#openHours').remove()
  const dialog = $(render('openHours', () => template.cart.main.openHours(), view)).appendTo('body')
  vimo.functions.language.parseLocales(dialog)
  dialog.modal('show')
}

interface DayView {
  day: number
  allDay?: boolean
  open: TimeRange[] | false
  today: boolean
  /** Windows of the schedule that today's date has of its own. */
  special?: number
}
interface TimeRange {
  start: string
  end: string
}
interface SpecialView {
  date: string
  today: boolean
  allDay: boolean
  open: TimeRange[] | false
}

const rangeText = ({ start, end }: { start: number; end: number }): TimeRange => ({
  start: clockText(start),
  end: clockText(end),
})

function weekView(hours: DayHours[]): { openHours: DayView[]; specialHours: SpecialView[] } {
  const now = localTime(clocks.judging())
  const date = dateOf(now)
  return {
    openHours: hours.map((entry, day): DayView => {
      const today = day === now.weekday
      if (entry.status !== 'open') return { day, open: false, today }
      const windows = weeklyWindows(entry).map(readWindow)
      const allDay = windows.some(isAllDay)
      const open = (allDay ? windows.filter(isAllDay).slice(0, 1) : windows).map(rangeText)
      return { day, allDay, open: open.length > 0 && open, today, special: entry.special?.[date]?.length ?? 0 }
    }),
    specialHours: hours
      .flatMap(({ special = {} }) => Object.entries(special))
      .sort(([one], [other]) => one.localeCompare(other))
      .flatMap(([day, windows]) =>
        windows.map((window): SpecialView => {
          const span = readWindow(window)
          return {
            date: day,
            today: day === date,
            allDay: isAllDay(span),
            open: window.status === 'open' && [rangeText(span)],
          }
        }),
      ),
  }
}
