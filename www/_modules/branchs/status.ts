import { changed } from '../../core/changed'
import type { BranchRecord, Cart, CustomerRecord, SiteOptions } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { clocks, localTime } from '../../core/time/clocks'
import { vimo } from '../../core/vimo'
import * as rules from './fcts'
import { clearMarks, markFailure, markHealthFailure, markHours } from './marks'

/** What a check is asked about. Each check fills in what is missing, in place. */
export interface BranchCheckVars {
  /** Branch id; the cart's branch when missing. */
  branch?: string | null
  branchData?: BranchRecord
  /** Where branch, mode and due time are read from. */
  cart?: Pick<Cart, 'branch' | 'mode' | 'duetime'>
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

/** Fills in what the caller left out; false for a branch that nobody knows. */
function complete(vars: BranchCheckVars = {}): Completed | false {
  const { datas } = vimo
  vars.cart ??= datas.cart
  vars.branchData ??= datas.branchs[vars.branch ?? vars.cart.branch ?? '']
  const record = vars.branchData
  if (!record?.id) return false
  if (!isOn(record.online) && rules.takesOnlineOrders(record)) record.online = record.online_status
  vars.branch ??= record.id
  vars.mode ??= vars.cart.mode
  vars.siteMode ??= (vars.options ?? datas.options).mode
  vars.isCartBranch ??= record.id === datas.cart.branch
  return vars as Completed
}

function questionOf(vars: Completed): rules.OrderQuestion {
  const now = clocks.judging()
  const { branchData: branch, mode, siteMode, cart } = vars
  return { branch, mode, siteMode, duetime: cart.duetime, now, clock: localTime(now) }
}

let clockTimer: ReturnType<typeof setTimeout> | undefined

/** Looks at the chosen branch again every minute; the order buttons are judged anew once the clock alone has changed an answer. */
function followClock(last: rules.BranchStatus): void {
  clearTimeout(clockTimer)
  clockTimer = setTimeout(
    () => {
      const asked = complete()
      const status = asked && rules.branchStatus(questionOf(asked))
      if (JSON.stringify(status) === JSON.stringify(last)) followClock(last)
      else changed()
    },
    60_000 - (Date.now() % 60_000),
  )
}

const menuBranch = <Id extends string | null | undefined>(id: Id): Id | string =>
  rules.centralMenuBranch(id, vimo.datas.branchs[id ?? ''], vimo.datas.options)

/** The branch rules, asked about the records of the data store; the page shows the answers for the cart's branch. */
export const _branchsFCTS = {
  checkStatus: {
    _checkVars(vars?: BranchCheckVars): Completed | false {
      return complete(vars)
    },

    checks: {
      isEnabled(vars?: BranchCheckVars): boolean {
        const asked = complete(vars)
        if (!asked) return false
        const isEnabled = rules.isEnabled(asked.branchData)
        if (!isEnabled && asked.isCartBranch) markFailure()
        return isEnabled
      },

      isOnline(vars?: BranchCheckVars): boolean {
        const asked = complete(vars)
        if (!asked) return false
        const verdict = rules.judgeOnline(questionOf(asked))
        if (verdict.hasFailed && asked.isCartBranch) markHealthFailure()
        return verdict.isOn
      },

      /** Whether an order can be due at the cart's due time. */
      hoursAvailable(vars?: BranchCheckVars): boolean {
        const asked = complete(vars)
        if (!asked) return false
        const question = questionOf(asked)
        if (asked.modeOnly) return rules.isOfferedToday(question)
        const verdict = rules.judgeHours(question)
        if (verdict.decision) vimo.log('D', ['branchs.hoursAvailable', asked.branch, verdict])
        if (asked.isCartBranch) markHours(verdict, asked.mode)
        return verdict.isInHours
      },
    },

    /** Takes the marks of earlier answers off the page. */
    clear(vars?: BranchCheckVars): false | undefined {
      const asked = complete(vars)
      if (!asked) return false
      if (asked.isCartBranch) clearMarks()
      return undefined
    },

    /** All three answers for a branch; false for one that nobody knows. */
    _init(vars: BranchCheckVars = {}): rules.BranchStatus | false {
      const asked = complete(vars)
      if (!asked) return false
      _branchsFCTS.checkStatus.clear(asked)
      const { checks } = _branchsFCTS.checkStatus
      const status = rules.summarize(asked.branchData.id, {
        isEnabled: checks.isEnabled(asked),
        isOn: checks.isOnline(asked),
        isInHours: checks.hoursAvailable(asked),
      })
      if (!asked.isCartBranch) return status
      if (!status.global) markFailure()
      followClock(status)
      return status
    },
  },

  /** Minutes that a branch needs for an order of a mode. */
  getLeadTime({ branch, mode }: { branch?: string | null; mode?: string | null }): number {
    return rules.leadTime(vimo.datas.branchs[branch ?? ''], mode)
  },

  /** The branch whose menu a branch uses; the key of everything that belongs to a menu. */
  getCentralMenuBranch<Id extends string | null | undefined>(
    branch: Id,
    options?: { debug?: { getCentralMenuBranch?: boolean } },
  ): Id | string {
    const menu = menuBranch(branch)
    if (options?.debug?.getCentralMenuBranch) vimo.log('D', `The menu of branch ${branch} is that of ${menu}`)
    return menu
  },

  /** Every branch that uses the same menu. */
  getSameGroupBranchs(branch: string): string[] {
    const menu = menuBranch(branch)
    return Object.keys(vimo.datas.branchs).filter((id) => menuBranch(id) === menu)
  },

  /** The branches that the customer's account allows. */
  userAvailableBranchs(user: CustomerRecord | null | undefined): string[] {
    return rules.availableBranchs(user, Object.keys(vimo.datas.branchs))
  },

  /** Whether the customer may see a branch and order from it. */
  userCanView(branch: string | null | undefined): boolean {
    const { branchs, user, options } = vimo.datas
    return rules.canView(branch, branchs[branch ?? ''], user, options)
  },
}
Object.assign(globalThis, { _branchsFCTS })
