import type { BranchRecord, Cart, CustomerRecord, SiteOptions } from '../../core/records'
import { dayOf, dueOf } from '../../core/rules/dueTime'
import { isOn, overrideOf } from '../../core/rules/flags'
import {
  dateOf,
  isDueWithin,
  type Minutes,
  nearestMinute,
  openSpans,
  orderedAhead,
  spansOn,
  type TimeSpan,
  wholeMinutes,
} from '../../core/rules/hours'
import { isDayAgreed } from '../../core/rules/quotes'
import type { ZoneTime } from '../../core/time/timeZones'
import type { BranchMode, PosOverrides } from './protocol'

/** An order that a branch is asked to take. */
export interface OrderQuestion {
  branch: BranchRecord
  mode: string | null | undefined
  duetime?: Cart['duetime']
  /** The merchant has said yes to the due time. */
  isAgreed?: boolean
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
  /** All three hold: the branch takes orders now. */
  global: boolean
}

/** The branch can be reached, be it open or not. */
export const isReached = (status?: BranchStatus | false): boolean => !status || (status.isOn && status.isEnabled)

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

/** Takes over what somebody tells of a branch's state. */
export function takeState(branch: BranchRecord, { enabled, health, online }: Partial<BranchRecord>): void {
  if (health !== undefined) branch.health = health
  if (enabled !== undefined) branch.enabled = enabled
  if (online === undefined) return
  branch.online = online
  // The older name would turn a branch on again that has just been turned off.
  delete branch.online_status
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

/** The day of a catering is still to be chosen: the hours of today say nothing about it. */
const isUndated = ({ mode, duetime }: Pick<OrderQuestion, 'duetime' | 'mode'>): boolean =>
  mode === 'Catering' && !dayOf(duetime)

/** Whether an order can be due at its due time, judged by the windows of the day of the clock, or of its own day. */
export function judgeHours(question: Omit<OrderQuestion, 'now'>): HoursVerdict {
  const { branch, mode, duetime, siteMode, clock, isAgreed } = question
  if (siteMode === 'retail') return { isInHours: true }
  if (isUndated(question)) return { isInHours: isOn(modeOf(branch, mode)?.enabled) }
  const wantedDay = dayOf(duetime)
  if (wantedDay) return { isInHours: isAgreed || isOpenOn(question, wantedDay) }
  if (!isOfferedToday(question)) return { isInHours: false }
  const settings = modeOf(branch, mode)!
  const lead = leadTime(branch, mode)
  const now = nearestMinute(clock)
  const asap = duetime === 'asap'
  const wanted = asap ? now : wholeMinutes(duetime)
  // A due time that has passed counts as now. None at all stays "not a number", which fails no comparison below.
  const due = Math.max(now, wanted)

  for (const span of spansOn(settings.hours!, clock)) {
    if (!span) continue
    const decide = (isInHours: boolean): HoursVerdict => ({ isInHours, lead, decision: { ...span, due } })
    if (now < span.start - orderedAhead(settings.preOrder?.delay)) return decide(false)
    if (asap && due + lead < span.end) return decide(true)
    if (isDueWithin(span, due, lead, isOn(settings.availableAtOpen?.enabled))) return decide(true)
  }
  return { isInHours: false, lead }
}

/** Whether a branch is open at a moment that lies ahead. There is time enough to prepare. */
function isOpenOn(question: Omit<OrderQuestion, 'now'>, day: ZoneTime): boolean {
  if (!isOfferedToday({ ...question, clock: day })) return false
  const hours = modeOf(question.branch, question.mode)!.hours![day.weekday]!
  return openSpans(hours, dateOf(day)).some((span) => span && span.start <= day.minutes && day.minutes <= span.end)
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

/** What a check is asked about. Each check fills in what is missing, in place. */
export interface BranchCheckVars {
  /** Branch id; the cart's branch when missing. */
  branch?: string | null
  branchData?: BranchRecord
  /** Where branch, mode and due time are read from. */
  cart?: Pick<Cart, 'branch' | 'mode' | 'duetime' | 'catering'>
  mode?: string | null
  options?: SiteOptions
  siteMode?: string
  /** Turns on the marks on the page. */
  isCartBranch?: boolean
  /** Ask only whether the mode is offered today, and change nothing on the page. */
  modeOnly?: boolean
}
/** The same with everything that the checks need. */
type Completed = BranchCheckVars & Required<Pick<BranchCheckVars, 'branchData' | 'cart' | 'isCartBranch'>>

/** What the page and the ordering server each give to the rules. */
export interface BranchRulesHost {
  /** Where the rules find what their caller leaves out. */
  datas: {
    branchs: Record<string, BranchRecord>
    options: SiteOptions
    cart?: BranchCheckVars['cart']
    user?: CustomerRecord | null
  }
  /** The moment by which a branch is judged. */
  now(branch: BranchRecord): Pick<OrderQuestion, 'now' | 'clock'>
  log(entry: unknown): void
  /** What the page shows of the cart's branch. */
  marks?: {
    clear(): void
    failure(): void
    /** It can't be reached: its point of sale has failed, or its merchant has turned it off. */
    offline(reason: 'health' | 'offline'): void
    hours(verdict: HoursVerdict, mode: string | null | undefined): void
    judged(status: BranchStatus): void
  }
}

/** The branch rules, `_branchsFCTS`, asked about the records of a page or of the ordering server. */
export function branchRules(host: BranchRulesHost) {
  /** Fills in what the caller left out; false for a branch that nobody knows. */
  function complete(vars: BranchCheckVars = {}): Completed | false {
    const { branchs, options, cart } = host.datas
    const context = (vars.cart ??= cart ?? { branch: null, mode: null, duetime: null })
    const branchData = (vars.branchData ??= branchs[vars.branch ?? context.branch ?? ''])
    if (!branchData?.id) return false
    if (!isOn(branchData.online) && takesOnlineOrders(branchData)) branchData.online = branchData.online_status
    vars.branch ??= branchData.id
    vars.mode ??= context.mode
    vars.siteMode ??= (vars.options ?? options).mode
    const isCartBranch = (vars.isCartBranch ??= branchData.id === cart?.branch)
    return Object.assign(vars, { cart: context, branchData, isCartBranch })
  }
  const questionOf = ({ branchData: branch, mode, siteMode, cart }: Completed): OrderQuestion => ({
    branch,
    mode,
    siteMode,
    duetime: dueOf({ ...cart, mode: mode ?? null }),
    isAgreed: isDayAgreed(cart),
    ...host.now(branch),
  })
  const marksFor = ({ isCartBranch }: Completed): BranchRulesHost['marks'] => (isCartBranch ? host.marks : undefined)
  const menuBranch = <Id extends string | null | undefined>(id: Id): Id | string =>
    centralMenuBranch(id, host.datas.branchs[id ?? ''], host.datas.options)

  const checks = {
    isEnabled(vars?: BranchCheckVars): boolean {
      const asked = complete(vars)
      if (!asked) return false
      const answer = isEnabled(asked.branchData)
      if (!answer) marksFor(asked)?.failure()
      return answer
    },

    isOnline(vars?: BranchCheckVars): boolean {
      const asked = complete(vars)
      if (!asked) return false
      const verdict = judgeOnline(questionOf(asked))
      if (!verdict.isOn) marksFor(asked)?.offline(verdict.hasFailed ? 'health' : 'offline')
      return verdict.isOn
    },

    /** Whether an order can be due at the cart's due time. */
    hoursAvailable(vars?: BranchCheckVars): boolean {
      const asked = complete(vars)
      if (!asked) return false
      const question = questionOf(asked)
      if (asked.modeOnly) return isUndated(question) ? judgeHours(question).isInHours : isOfferedToday(question)
      const verdict = judgeHours(question)
      if (verdict.decision) host.log(['branchs.hoursAvailable', asked.branch, verdict])
      marksFor(asked)?.hours(verdict, asked.mode)
      return verdict.isInHours
    },
  }

  const checkStatus = {
    _checkVars: complete,
    checks,

    /** Takes the marks of earlier answers off the page. */
    clear(vars?: BranchCheckVars): false | undefined {
      const asked = complete(vars)
      if (!asked) return false
      marksFor(asked)?.clear()
      return undefined
    },

    /** All three answers for a branch; false for one that nobody knows. */
    _init(vars: BranchCheckVars = {}): BranchStatus | false {
      const asked = complete(vars)
      if (!asked) return false
      checkStatus.clear(asked)
      const answers = {
        isEnabled: checks.isEnabled(asked),
        isOn: checks.isOnline(asked),
        isInHours: checks.hoursAvailable(asked),
      }
      const global = answers.isEnabled && answers.isOn && answers.isInHours
      const status = { branch: asked.branchData.id, ...answers, global }
      if (!status.global) marksFor(asked)?.failure()
      marksFor(asked)?.judged(status)
      return status
    },
  }

  return {
    checkStatus,

    /** Minutes that a branch needs for an order of a mode. */
    getLeadTime({ branch, mode }: { branch?: string | null; mode?: string | null }): number {
      return leadTime(host.datas.branchs[branch ?? ''], mode)
    },

    /** The branch whose menu a branch uses; the key of everything that belongs to a menu. */
    getCentralMenuBranch<Id extends string | null | undefined>(
      branch: Id,
      options?: { debug?: { getCentralMenuBranch?: boolean } },
    ): Id | string {
      const menu = menuBranch(branch)
      if (options?.debug?.getCentralMenuBranch) host.log(`The menu of branch ${branch} is that of ${menu}`)
      return menu
    },

    /** Every branch that uses the same menu. */
    getSameGroupBranchs(branch: string): string[] {
      const menu = menuBranch(branch)
      return Object.keys(host.datas.branchs).filter((id) => menuBranch(id) === menu)
    },

    /** The branches that the customer's account allows. */
    userAvailableBranchs(user: CustomerRecord | null | undefined): string[] {
      return availableBranchs(user, Object.keys(host.datas.branchs))
    },

    /** Whether the customer may see a branch and order from it. */
    userCanView(branch: string | null | undefined): boolean {
      const { branchs, user, options } = host.datas
      return canView(branch, branchs[branch ?? ''], user, options)
    },
  }
}
