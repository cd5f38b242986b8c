import { cleanMarkup } from '../../core/clean'
import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import type { CartItem } from '../../core/records'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { CartPart } from '../cart/protocol'

/** The customer's last products, as the cart's rows show them. */
export interface OrderedProduct extends CartItem {
  showimage?: boolean
}

export function regroupExtras(product: OrderedProduct): void {
  const { customized, extras } = product
  if (!customized || !Array.isArray(extras)) return
  // The parts of a group, or a list whose first element holds them.
  const groups = extras as unknown as (CartPart[] | [CartPart[]])[]
  if (groups.length === 1) product.extras = { items: groups[0] as CartPart[] }
  else
    product.extras = {
      groups: groups.map((group) => ({ items: Array.isArray(group[0]) ? group[0] : (group as CartPart[]) })),
    }
}

/** Makes the names of a product, and of all that was chosen for it, safe to insert: they may hold markup. */
function cleanNames(record: object): void {
  for (const [key, value] of Object.entries(record))
    if (typeof value === 'object' && value) cleanNames(value)
    else if (typeof value === 'string' && /^(default)?name$/.test(key))
      Object.assign(record, { [key]: cleanMarkup(value) })
}

onCustomerLeaves(() => {
  vimo.datas.lastOrderedProducts = {}
  $('#customContentWrapper .lastOrderedProducts').empty()
})

/** Shows the last ordered products where the merchant's own templates have a place for them. */
export function showLastOrdered(products: OrderedProduct[]): void {
  const target = $('#customContentWrapper .lastOrderedProducts').empty()
  vimo.datas.lastOrderedProducts = {}
  for (const [row, product] of products.entries()) {
    Object.assign(product, { showimage: true, qty: 1 })
    regroupExtras(product)
    cleanNames(product)
    vimo.datas.lastOrderedProducts[row] = product
  }
  target.append(render('recentOrders', () => template.system.base.recentOrders.base(), { products }))
  vimo.functions.language.parseLocales(target)
  target.find('button').on('click', (event) => {
    const product = vimo.datas.lastOrderedProducts?.[$(event.currentTarget).closest('tr').index()]
    if (product) vimo.modules.products.addToCart?.isListed(structuredClone(product))
  })
}
