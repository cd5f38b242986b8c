import { $ } from '../../core/dom'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'

/** What stands between the customer and his order, in the order in which it is told. */
const reasons: [code: string, stands: () => boolean][] = [
  ['socket_offline', () => vimo.socketStatus !== 'Connected'],
  ['no_branch_selected', () => !branch()],
  ['branch_is_offline', () => !isOn(branch()?.online)],
  ['system_is_adrift', () => location.hash === '#!/checkout' && vimo.system.adrift._diff > 5],
]

function branch(): (typeof vimo.datas.branchs)[string] | undefined {
  return vimo.datas.branchs[vimo.datas.cart.branch ?? '']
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
  const block = reasons.filter(([, stands]) => stands()).map(([code]) => code)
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
