import type { BranchRecord, Cart, CustomerRecord, SiteOptions } from '../../core/records'
import { isOn, overrideOf } from '../../core/rules/flags'
import {
  dateOf,
  isDueWithin,
  type Minutes,
  nearestMinute,
  openSpans,
  type TimeSpan,
  wholeMinutes,
} from '../../core/rules/hours'
import type { ZoneTime } from '../../core/time/timeZones'
import type { BranchMode, PosOverrides } from './protocol'

/** An order that a branch is asked to take. */
export interface OrderQuestion {
  branch: BranchRecord
  mode: string | null | undefined
  duetime?: Cart['duetime']
  siteMode?: string
  now: Date
  /** The same moment in the time zone in which the hours are to be read. */
  clock: ZoneTime
}

export interface BranchStatus {
  branch: string
  isEnabled: boolean
  isOn: boolean
  isInHours: boolean
  /** All of them. */
  global: boolean
}

export interface HoursVerdict {
  isInHours: boolean
  /** Minutes of preparation; only where the windows of the day were looked at. */
  lead?: number
  /** The window that decided, and the due time that it was asked for. */
  decision?: TimeSpan & { due: number }
}

const defaultLeadTime = 45
/** A point of sale that reports a failure stays online for this long after its last sign of life. */
const healthGrace = 30 * 60_000

/** What a branch has set for a mode. */
export const modeOf = (branch: BranchRecord | undefined, mode: string | null | undefined): BranchMode | undefined =>
  branch?.configs?.modes?.[mode ?? '']
const posOf = (branch: BranchRecord | undefined, mode: string | null | undefined): PosOverrides | undefined =>
  (branch?.configs?.pos as Record<string, PosOverrides | undefined> | undefined)?.[mode ?? '']

/** The branch takes online orders at all, whichever name its record uses for that. */
export function takesOnlineOrders(branch: BranchRecord): boolean {
  return isOn(branch.online) || isOn(branch.online_status)
}

export function isEnabled(branch: BranchRecord): boolean {
  return takesOnlineOrders(branch) && isOn(branch.enabled)
}

/** Whether the branch can be reached, and whether a point of sale that fell silent is the reason if not. */
export function judgeOnline(question: Omit<OrderQuestion, 'clock'>): { isOn: boolean; hasFailed?: boolean } {
  const { branch, mode, siteMode, now } = question
  const pos = branch.configs?.pos
  if (siteMode === 'retail' && !isOn(pos?.integrated)) return { isOn: true }
  const overrides = [pos?.status?.override, posOf(branch, mode)?.status?.override]
  if (!takesOnlineOrders(branch) || overrides.some((override) => overrideOf(override) === 'offline'))
    return { isOn: false }
  const silence = branch.lastActive ? now.getTime() - Date.parse(branch.lastActive) : 0
  const hasFailed = branch.health === 'FAIL' && silence > healthGrace
  return { isOn: !hasFailed, hasFailed }
}

/** Whether the mode is offered on the day of the clock, whatever the time. */
export function isOfferedToday({ branch, mode, siteMode, clock }: Omit<OrderQuestion, 'now'>): boolean {
  if (siteMode === 'retail') return true
  const settings = modeOf(branch, mode)
  const day = settings?.hours?.[clock.weekday]
  return isOn(settings?.enabled) && !!day && (day.status === 'open' || !!day.special?.[dateOf(clock)])
}

/** Whether an order can be due at its due time, judged by the windows of the day of the clock. */
export function judgeHours(question: Omit<OrderQuestion, 'now'>): HoursVerdict {
  const { branch, mode, duetime, siteMode, clock } = question
  if (siteMode === 'retail') return { isInHours: true }
  if (!isOfferedToday(question)) return { isInHours: false }
  const settings = modeOf(branch, mode)!
  const day = settings.hours![clock.weekday]!
  const lead = leadTime(branch, mode)
  const now = nearestMinute(clock)
  const asap = duetime === 'asap'
  const wanted = asap ? now : wholeMinutes(duetime)
  // A due time that has passed counts as now. None at all stays "not a number", which fails no comparison below.
  const due = Math.max(now, wanted)

  for (const span of openSpans(day, dateOf(clock))) {
    if (!span) continue
    const decide = (isInHours: boolean): HoursVerdict => ({ isInHours, lead, decision: { ...span, due } })
    if (now < span.start - preOrderDelay(settings)) return decide(false)
    if (asap && due + lead < span.end) return decide(true)
    if (isDueWithin(span, due, lead, isOn(settings.availableAtOpen?.enabled))) return decide(true)
  }
  return { isInHours: false, lead }
}

/** Minutes before a window's start from which orders for it are taken. */
function preOrderDelay({ preOrder }: BranchMode): number {
  const hours = preOrder?.delay
  const isSet = hours !== undefined && hours !== null && hours !== '' && !Number.isNaN(Number(hours))
  return isSet ? Number(hours) * 60 : Number.POSITIVE_INFINITY
}

/** The three answers that decide whether a branch can take an order now. */
export function branchStatus(question: OrderQuestion): BranchStatus {
  return summarize(question.branch.id, {
    isEnabled: isEnabled(question.branch),
    isOn: judgeOnline(question).isOn,
    isInHours: judgeHours(question).isInHours,
  })
}

export function summarize(
  branch: string,
  answers: Pick<BranchStatus, 'isEnabled' | 'isOn' | 'isInHours'>,
): BranchStatus {
  return { branch, ...answers, global: answers.isEnabled && answers.isOn && answers.isInHours }
}

/** Minutes that a branch needs to prepare an order of a mode. */
export function leadTime(branch: BranchRecord | undefined, mode: string | null | undefined): number {
  const settings = [
    overrideOf(posOf(branch, mode)?.leadtime?.override),
    overrideOf(branch?.configs?.pos?.leadtime?.override),
    modeOf(branch, mode)?.leadtime,
  ]
  return Number(settings.find(isMinutes) ?? defaultLeadTime)
}

const isMinutes = (value: Minutes | null | undefined): boolean =>
  value !== undefined && value !== null && value !== '' && Number.isFinite(Number(value))

/** The branch whose menu a branch uses: its own id where menus aren't shared. */
export function centralMenuBranch<Id extends string | null | undefined>(
  id: Id,
  branch: BranchRecord | undefined,
  { centralmenu }: SiteOptions,
): Id | string {
  if (!isOn(centralmenu?.enabled)) return id
  if (!centralmenu?.groups?.length) return centralmenu?.branch ? String(centralmenu.branch) : id
  const groups = centralmenu.groups.filter((group) => group.branch)
  const master = branch?.configs?.menu?.master
  const group =
    groups.find((one) => [master, id].some((wanted) => !!wanted && String(wanted) === String(one.branch))) ??
    groups.findLast((one) => isOn(one.isDefault))
  return group ? String(group.branch) : id
}

/** What a customer's account allows: branch ids, or "group:" and the id of a menu branch. "all" stands for every id. */
export function availableBranchs(user: CustomerRecord | null | undefined, all: string[]): string[] {
  const allowed = allowedBranchs(user)
  return allowed.includes('all') ? all : allowed
}

const allowedBranchs = (user: CustomerRecord | null | undefined): string[] =>
  Object.values(user?.accountConfig?.allowedBranchs ?? {}).map(String)

/** Whether a customer may see a branch and order from it, on sites that approve accounts per branch. */
export function canView(
  id: string | null | undefined,
  branch: BranchRecord | undefined,
  user: CustomerRecord | null | undefined,
  options: SiteOptions,
): boolean {
  if (!id) return false
  if (!isOn(options.menu?.accountRequired?.enabled) || !isOn(options.menu?.accountsNeedApproval?.enabled)) return true
  const menu = branch?.configs?.menu?.master || centralMenuBranch(id, branch, options)
  return allowedBranchs(user).some((entry) => entry === 'all' || entry === String(id) || entry === `group:${menu}`)
}
