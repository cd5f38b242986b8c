import { $ } from '../../core/dom'
import { isFilled } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { modeOf } from '../cart/rules/contents'
import { emailLimit } from '../checkout/fcts'
import { productAt } from '../products/status'
import { misfits } from '../promos/mustUse'
import { telling } from './btnsCheck'
import { causesOf } from './causes'
import { meals } from './meals'
import './template'

/** Why a branch takes no orders, the widest reason first: the others follow from it. */
const ofBranch = [
  'branch_is_offline',
  'gateway_override_offline',
  'branch_is_down',
  'branch_disabled',
  'branch_unavailable_at_time',
]

/** A reason as the customer reads it: list entries, one for each thing that is behind it. */
export function reasonMarkup(code: string): string {
  const { cart, branchs, options } = vimo.datas
  const records = {
    cart,
    branch: branchs[cart.branch ?? ''],
    options,
    product: productAt,
    meals,
  }
  return render('btnsCheckReason', () => template.btnsCheck.reason(), {
    code,
    site: vimo.cfg.site.id,
    causes: causesOf(code, records, misfits),
    email: code === 'validEmailRequired',
    limit: emailLimit(options),
    isOfBranch: ofBranch.includes(code),
  })
}

function showReasons(codes: string[]): void {
  const list = $('.whyCartBlocked ul')
  if (!list.length) return
  // Without a branch, or a way to order there, all other reasons follow from that.
  const { branchs, cart } = vimo.datas
  if (codes.includes('no_branch_selected'))
    codes = [cart.branch && !isFilled(branchs) ? 'products_awaited' : 'no_branch_selected']
  else if (!modeOf(cart)) codes = ['no_mode_selected']
  const [widest] = ofBranch.filter((code) => codes.includes(code))
  codes = codes.filter((code) => code === widest || !ofBranch.includes(code))
  const html = codes.map(reasonMarkup).join('')
  // The gate runs while a finger is on one of them: what says the same stays.
  if (shown.get(list[0]!) !== html) vimo.layout.outContent(list, html)
  shown.set(list[0]!, html)
  $('.whyCartBlocked').add(list).show()
  $('#fullCart a[href="#!/cart"]:not(.toCause)')
    .off('click.btnsCheck')
    .on('click.btnsCheck', (event) => {
      event.preventDefault()
      vimo.scrollTop(600)
    })
}
/** What the list of reasons says. */
const shown = new WeakMap<Element, string>()

telling.reasons = showReasons
