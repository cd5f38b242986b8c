import { $ } from '../../core/dom'
import type { BranchRecord } from '../../core/records'
import { isOn, overrideOf } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'

interface Facts {
  branch: BranchRecord | undefined
  /** The answers of the branch checks; none for a branch that nobody knows. */
  status?: { isOn: boolean; isInHours: boolean; isEnabled: boolean }
  isShop: boolean
}

/** What stands between the customer and his order, in the order in which it is told. */
const reasons: [code: string, stands: (facts: Facts) => boolean][] = [
  ['socket_offline', () => vimo.socketStatus !== 'Connected'],
  ['no_branch_selected', ({ branch }) => !branch],
  ['branch_is_offline', ({ branch }) => !isOn(branch?.online)],
  ['gateway_override_offline', ({ branch, isShop }) => !isShop && isOverridden(branch)],
  ['branch_is_down', ({ status, isShop }) => !isShop && !status?.isOn],
  ['branch_unavailable_at_time', ({ status, isShop }) => !isShop && !status?.isInHours],
  ['branch_disabled', ({ status }) => !status?.isEnabled],
  ['system_is_adrift', () => location.hash === '#!/checkout' && vimo.system.adrift._diff > 5],
]

function isOverridden(branch: BranchRecord | undefined): boolean {
  return (overrideOf(branch?.configs?.pos?.status?.override) || 'default') !== 'default'
}

/**
 * Decides whether the customer may go on towards the checkout and enables or blocks the order buttons. With the second
 * flag it gives the codes of what stands in the way.
 */
function btnsCheck(debug: boolean, returnLength: true): string[]
function btnsCheck(debug?: boolean): void
function btnsCheck(debug = false, returnLength = false): string[] | undefined {
  const { cart } = vimo.datas
  vimo.modules.signin.checkGuestRequirements()
  if (!cart.branch || !cart.mode) {
    vimo.log('I', `btnsCheck branch:${cart.branch}, mode:${cart.mode} hiding categories + burger`)
    vimo.modules.categories.hide()
  }
  vimo.modules.downtime.check()
  const { branchs } = vimo.modules
  const facts: Facts = {
    status: branchs._fcts.checkStatus._init() || undefined,
    branch: vimo.datas.branchs[cart.branch ?? ''],
    isShop: vimo.cfg.site.mode === 'retail',
  }
  branchs.updateSelectedBranchInfos()
  const block = reasons.filter(([, stands]) => stands(facts)).map(([code]) => code)
  if (debug && block.length) vimo.log(['ERRORS SUMMARY:', ...block.map((code) => `---> ${code}`)].join('\n'))
  $('.vimocanblock')
    .toggleClass('disabled', block.length > 0)
    .prop('disabled', block.length > 0)
  return returnLength ? block : undefined
}

vimo.functions.btnsCheck = btnsCheck

declare module '../../core/vimo' {
  interface Functions {
    btnsCheck: typeof btnsCheck
  }
}
