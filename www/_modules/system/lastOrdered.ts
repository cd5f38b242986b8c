import { cleanNames } from '../../core/clean'
import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import type { CartItem } from '../../core/records'
import { dropQuotes } from '../../core/rules/quotes'
import { hasOptions } from '../../core/state'
import { render, template } from '../../core/templates'
import '../../core/templates/recentOrders'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import type { CartPart, PartGroup } from '../cart/protocol'
import '../cart/template'

/** The customer's last products, as the cart's rows show them. */
export interface OrderedProduct extends CartItem {
  showimage?: boolean
}

/** The parts of a group. Some groups come with their parts in a list of its own. */
function partsOf(group: PartGroup): CartPart[] {
  if (!Array.isArray(group)) return group.items
  const [first] = group
  return Array.isArray(first) ? first : group
}

function regroupExtras(product: OrderedProduct): void {
  const { customized, extras } = product
  if (!customized || !Array.isArray(extras)) return
  const groups = extras.map((group) => ({ items: partsOf(group) }))
  product.extras = groups.length === 1 ? groups[0] : { groups }
}

let stopWaiting = (): void => {}

onCustomerLeaves(() => {
  stopWaiting()
  vimo.datas.lastOrderedProducts = {}
  $('#customContentWrapper .lastOrderedProducts').empty()
})

/** Shows the last ordered products where the merchant's own templates have a place for them. */
export function showLastOrdered(products: OrderedProduct[]): void {
  stopWaiting()
  // That place comes with the site options, for which a theme may still be loading.
  stopWaiting = until(hasOptions, { every: 100 }, () => draw(products))
}

function draw(products: OrderedProduct[]): void {
  const target = $('#customContentWrapper .lastOrderedProducts').empty()
  vimo.datas.lastOrderedProducts = {}
  dropQuotes([{ items: products }])
  for (const [row, product] of products.entries()) {
    product.showimage = true
    // A box of six has its six flavours. Of all else the row offers one, whatever was ordered.
    const isCombo = !!product.customizable && !!product.customizable.partyCombo
    if (!isCombo) Object.assign(product, { qty: 1, total: Number(product.total) / (Number(product.qty) || 1) || 0 })
    regroupExtras(product)
    cleanNames(product)
    vimo.datas.lastOrderedProducts[row] = product
  }
  target.append(render('recentOrders', () => template.system.base.recentOrders.base(), { products }))
  vimo.functions.language.parseLocales(target)
  vimo.modules.products.loadImages(target)
  const buttons = target.find('button').not('[data-bs-dismiss]')
  buttons.on('click', (event) => {
    const product = vimo.datas.lastOrderedProducts?.[$(event.currentTarget).closest('tr').index()]
    if (product) vimo.modules.products.addToCart.isListed(structuredClone(product))
  })
}
