import { $ } from '../../core/dom'
import type { BranchRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import { type BranchCheckVars, modeOf } from './fcts'

// What other modules ask about branches.

/** Whether the cart's order can go to the branch now; colours the hours label of the side cart. */
export function branchIsAvailableForOrdering(id: string): boolean {
  const isOpen =
    vimo.cfg.site.mode === 'retail' || vimo.modules.branchs._fcts.checkStatus.checks.hoursAvailable({ branch: id })
  $('.businessHoursSidebar')
    .find('label, .label')
    .toggleClass('label-success', isOpen)
    .toggleClass('label-danger', !isOpen)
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

/** Whether a branch is within its ordering hours, or with `modeOnly` whether it offers the mode today. */
export function branchIsOpen(vars: BranchCheckVars & { b?: BranchRecord | string }): boolean {
  const { b } = vars
  if (b) vars.branch ??= typeof b === 'string' ? b : b.id
  return vimo.modules.branchs._fcts.checkStatus.checks.hoursAvailable(vars)
}

/** Minutes that a branch needs for an order; the cart's branch and mode unless others are named. */
export function getLeadTime(vars: { branch?: string | null; mode?: string | null } = {}): number {
  vars.branch ??= vimo.datas.cart.branch
  vars.mode ??= vimo.datas.cart.mode
  return vimo.modules.branchs._fcts.getLeadTime(vars)
}
