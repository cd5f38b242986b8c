import { $ } from '../../core/dom'
import { isFilled } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { isMeal } from '../cart/rules/contents'
import { categoriesOf, currentMenu } from '../categories/view'
import { emailLimit } from '../checkout/fcts'
import { canOrderNow, productAt } from '../products/status'
import { misfits } from '../promos/mustUse'
import { telling } from './btnsCheck'
import { causesOf } from './causes'
import './template'

/** The first categories of the menu that have meals, as far as their products have come. */
function meals(): { id: string; menu: string }[] {
  const found = new Set<string>()
  for (const product of Object.values(vimo.datas.products))
    if (typeof product === 'object' && product?.divisionid && isMeal(product) && canOrderNow(product.id))
      found.add(product.divisionid)
  if (!found.size) return []
  const menu = currentMenu()
  const categories = categoriesOf(menu)
  // "Medium, 12 inches" says little without the pizzas that it belongs to.
  const above = (id: string): string => {
    const { parent = id } = categories[id]!
    return categories[parent] ? parent : id
  }
  const places = new Set(Object.keys(categories).flatMap((id) => (found.has(id) ? [above(id)] : [])))
  return [...places].slice(0, 3).map((id) => ({ id, menu }))
}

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
  })
}

function showReasons(codes: string[]): void {
  const list = $('.whyCartBlocked ul')
  if (!list.length) return
  // Without a branch, all other reasons follow from that.
  const { branchs, cart } = vimo.datas
  if (codes.includes('no_branch_selected'))
    codes = [cart.branch && !isFilled(branchs) ? 'products_awaited' : 'no_branch_selected']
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
