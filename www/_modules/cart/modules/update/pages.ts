import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import type { CartCustomer, CartItem } from '../../../../core/records'
import { toNumber } from '../../../../core/rules/money'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import '../../../btnsCheck/reasons'
import { putInOrder } from '../../../products/customize/rules/builder'
import { productAt } from '../../../products/status'
import { byId, names, within } from '../../names'
import { groupsOf, listOf } from '../../rules/chosenParts'
import { type CustomerView, displayCopy, type ItemView, limitQuantity, shareFee } from '../../rules/display'
import { customerLines } from '../../sums'
import { pricing } from '../calculate/calculate'
import { choicesNow } from '../side/panels'
import { rowsIn, showLines } from './amounts'
import { mainPromo, markCheckout } from './badges'
import { showAmount } from './money'
import './update'

// The order on the pages that show all of it.

/** Fills the page of the cart. */
function main(customers: (CartCustomer | CustomerView)[] = vimo.datas.cart.customers): void {
  const { display } = vimo.modules.cart.updateParts
  const rowOf = rowsIn(byId('fullCart'))
  const page = $(byId('fullCart'))
  for (const [row, customer] of customers.entries()) {
    for (const item of customer.items) {
      if (!item) continue
      item.crow ??= row
      const line = rowOf(customer.crow, item.irow)
      const field = line.find(`${within('quantity')} input`)
      // What somebody is just typing reaches the order when he has left the field.
      const isTyping = field.is(document.activeElement!) && field.val() !== field.attr('data-value')
      field.attr('data-value', String(item.qty))
      if (!isTyping) field.val(String(item.qty))
      showPrices(line, item)
      display.mainPromo(item)
    }
    const panel = page.find(`${within('customerPanel')}[${names.customer}="${customer.crow}"]`)
    showLines(panel.find(within('amounts')), customerLines(customer))
  }
  page.find('.currentPrepTime').text(choicesNow().leadTime)
  // With a single customer, his summary and that of the order would say the same twice.
  const isAlone = vimo.datas.cart.customers.length === 1
  if (isAlone) toggle(page.find(`[${names.customer}="0"] ${within('amounts')}`), false)
  toggle(page.find(within('footer')), isAlone)
}

/** What one of it costs, all of it, and each thing that was chosen for it. */
function showPrices(line: JQuery, item: CartItem | ItemView): void {
  showAmount(line.find(within('unit', 'amount')), item.price)
  showAmount(line.find(within('price', 'amount')), item.total)
  vimo.modules.cart.updateParts.display.item(item, line)
}

/** Fills the order on the checkout page. */
function checkout(customers: CustomerView[]): void {
  const rowOf = rowsIn(byId('checkoutPage'))
  for (const [row, customer] of customers.entries()) {
    for (const item of customer.items) {
      const line = rowOf(item.crow ?? row, item.irow)
      showPrices(line, item)
      markCheckout(item, line)
    }
    showLines($(`.orderContent .cartPanel[${names.customer}="${row}"] ${within('amounts')}`), customerLines(customer))
  }
}

/** Fills the prices inside a row: those of the extras, and what a second half adds. */
function item(shown: CartItem | ItemView | undefined, row: JQuery): void {
  if (!shown) return vimo.log('D', 'Display of item impossible: item not passed as argument in function.')
  // Mode and branch may have changed since the line was built. One that can't be had has no price now.
  if (shown.isAvailable !== false) showAmount(row.find(within('basePrice')), shown.unitprice)
  // Inclusions have extras of their own, and a product may be chosen in two groups.
  const own = row.find(within('partPrice')).filter((_, price) => !price.closest('.inclusions_child'))
  const met = new Map<string, number>()
  for (const { id, price } of groupsOf(shown.extras).flat()) {
    const place = met.get(id) ?? 0
    met.set(id, place + 1)
    showAmount(own.filter((_, element) => idAround(element) === id).eq(place), price)
  }
  if (!shown.halfnhalf) return
  const surcharge = toNumber(vimo.modules.products.getProductPrice(shown.halfnhalf.id)) - toNumber(shown.unitprice)
  showAmount(row.find(within('halfSurcharge')), Math.max(0, surcharge))
}

const idAround = (element: Element): string | null | undefined =>
  element.closest(`[${names.product}]`)?.getAttribute(names.product)

const display = { main, checkout, item, mainPromo }
join(vimo.modules.cart.updateParts.display, display)

const copies = {
  /** Copies of the customers, the cart's unless others are given, as the templates of the cart take them. */
  formatForDisplay(
    people: CartCustomer[] = vimo.datas.cart.customers,
    cback?: (copy: CustomerView[]) => void,
  ): CustomerView[] {
    for (const item of people.flatMap(({ items }) => items ?? [])) {
      const product = item?.builder && productAt(item.id)
      // The templates find the names of its groups by their places.
      const isList = ({ groups }: { groups?: unknown }): boolean => Array.isArray(groups)
      if (product && !listOf(product.builder?.steps).every(isList)) putInOrder(product)
    }
    const copy = displayCopy(people, pricing)
    const { custDelFees, customers, deliveryFees } = vimo.datas.cart
    if (people === customers && toNumber(custDelFees)) shareFee(copy, deliveryFees, vimo.datas.options)
    cback?.(copy)
    return copy
  },

  /** Lowers the quantity of a line to what there is of its product, where the branch counts that. */
  _setMaxQty(line: ItemView): void {
    limitQuantity(line, pricing)
  },
}
export const cart = join(vimo.modules.cart, copies)

export type DisplayMembers = typeof display
type Copies = typeof copies
declare module '../../../../core/vimo' {
  interface CartModules extends Copies {}
}
