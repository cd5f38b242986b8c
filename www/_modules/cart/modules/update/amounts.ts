import { $ } from '../../../../core/dom'
import type { CartCustomer, CartItem } from '../../../../core/records'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { type TaxLine, toFixed, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { calculatorButton } from '../../../shipping/calculatorButton'
import { byId, marks, within } from '../../marks'
import { enabledCarriers } from '../../rules/carriers'
import type { CustomerView, ItemView } from '../../rules/display'
import { groupsOf } from '../../rules/parts'
import { markCheckout } from './badges'
import { showAmount } from './money'
import { toggle } from './visible'

/** Finds the rows of the items inside a container, by the rows of customer and item. */
function rowsIn(container: string): (crow: number | undefined, irow: number | undefined) => JQuery {
  const rows = new Map<string, Element[]>()
  for (const row of $(container).find(`[${marks.itemRow}]`).toArray()) {
    const key = `${row.closest(`[${marks.customer}]`)?.getAttribute(marks.customer)}|${row.getAttribute(marks.itemRow)}`
    rows.set(key, [...(rows.get(key) ?? []), row])
  }
  return (crow, irow) => $((rows.get(`${crow}|${irow}`) ?? []) as HTMLElement[])
}

/** Fills the lines of the taxes. One that no longer applies shows nothing to pay. */
function showTaxes(block: JQuery, taxes: TaxLine[] = []): void {
  for (const line of block.find(`[${marks.taxCode}]`).toArray()) {
    const tax = taxes.find(({ code }) => code === line.getAttribute(marks.taxCode))
    showAmount($(line).find(within('amount')), tax?.amount)
  }
}

/** A shop whose parcels a carrier takes: the customer works out himself what that costs. */
function hasCalculator(): boolean {
  const { cart, options } = vimo.datas
  const isShop = vimo.cfg.site.mode === 'retail' && isOn(options.shipping?.enabled)
  return isShop && enabledCarriers(options).length > 0 && !!cart.shipping
}

/** Fills every block with the amounts of the whole order. */
export function common(): void {
  const { cart, options } = vimo.datas
  const totals = $(within('totals'))
  const show = (line: keyof typeof marks, amount: unknown, sign?: string): void =>
    showAmount(totals.find(within(line, 'amount')), amount, sign)

  const fees = toNumber(cart.deliveryFees)
  const isFree = !!cart.freeDelivery || !!cart.deliveryFeesExempt
  const isShown = cart.mode === 'Delivery' && (hasCalculator() || fees !== 0 || isFree)
  toggle(totals.find(within('delivery')), isShown).toggleClass(marks.reduced, isShown && isFree)
  if (isShown) offerCalculator()
  show('delivery', fees)

  const discount = toNumber(cart.discount)
  const isReduced = discount > 0
  toggle(totals.find(`${within('discount')}, ${within('afterPromotions')}`), isReduced)
  show('discount', discount, '-')
  show('afterPromotions', toNumber(cart.subtotal) + fees - discount)

  toggle(totals.find(`[${marks.taxCode}]`), !isOn(options.loyalty?.usePoints?.enabled))
  showTaxes(totals, cart.taxlist)
  show('subtotal', cart.subtotal)
  show('total', cart.total)
  if (cart.useDeposit) show('deposit', cart.depositamt)
}

function offerCalculator(): void {
  const page = $(byId('fullCart'))
  if (!hasCalculator() || page.find('.deliveryCalculator').length) return
  const heading = page.find(`${within('totals', 'amounts')} .vimoPanelTitle`)
  if (!heading.length) return
  vimo.layout.outContent(heading, calculatorButton('btn-default btn-sm'), true)
  vimo.modules.cart.bind.calculateDelivery()
}

/** Fills the small carts beside the page and above it. */
export function side(): void {
  const { cart } = vimo.datas
  const rowOf = rowsIn(within('sideBody'))
  for (const { crow, items } of cart.customers)
    for (const item of items) {
      if (!item) continue
      const row = rowOf(crow, item.irow)
      row.find(within('sideQuantity')).text(`${item.qty}x`)
      showAmount(row.find(within('price')), item.total)
    }
  // A row that was drawn before its product was there has kept the name that the customer once added.
  vimo.functions.language.parseLocales($(within('sideBody', 'item', 'name')))
  showSideSubtotal()
  const mode = $(`${byId('sideCart')} .currentMode span`)
  if (mode.length) vimo.functions.language.parseLocales(mode.attr('vimo-lang', `system.fields.mode.${cart.mode}`))
}

/** What the figure runs in. Each new run takes over from the one before. */
const runner = document.createElement('i')

function showSideSubtotal(): void {
  const { cart, options } = vimo.datas
  const places = (): JQuery => $(`${within('sideTotals', 'sideSubtotal')} span:not([vimo-lang])`)
  const show = (amount: unknown): void => {
    vimo.datas.animatedCartAmount = toNumber(amount)
    showAmount(places(), amount)
  }
  if (!places().length) return
  if (isTurnedOff(options.design?.effects?.cartTotalSpin?.enabled)) return show(cart.subtotal)
  vimo.spinAmount(runner, vimo.datas.animatedCartAmount, cart.subtotal, 1000, (_, figure) => show(figure))
}

/** Fills the page of the cart. */
export function main(customers: (CartCustomer | CustomerView)[] = vimo.datas.cart.customers): void {
  const { display } = vimo.modules.cart.updateParts
  const rowOf = rowsIn(byId('fullCart'))
  const page = $(byId('fullCart'))
  for (const [row, customer] of customers.entries()) {
    for (const item of customer.items) {
      if (!item) continue
      item.crow ??= row
      const line = rowOf(customer.crow, item.irow)
      const field = line.find(`${within('quantity')} input`).val(String(item.qty))
      field.attr('data-value', String(item.qty))
      showAmount(line.find(within('unit', 'amount')), item.price)
      showAmount(line.find(within('price', 'amount')), item.total)
      display.item(item, line)
      display.mainPromo(item)
    }
    showCustomer(page.find(`${within('customerPanel')}[${marks.customer}="${customer.crow}"]`), customer)
  }
  // One customer has one summary.
  const isAlone = vimo.datas.cart.customers.length === 1
  if (isAlone) toggle(page.find(`[${marks.customer}="0"] ${within('amounts')}`), false)
  toggle(page.find(within('footer')), isAlone)
}

function showCustomer(panel: JQuery, customer: CartCustomer | CustomerView): void {
  const { custDelFees } = vimo.datas.cart
  const block = panel.find(within('amounts'))
  const show = (line: keyof typeof marks, amount: unknown, sign?: string): void =>
    showAmount(block.find(within(line, 'amount')), amount, sign)
  toggle(block.find(within('discount')), toNumber(customer.discount) > 0)
  show('discount', customer.discount, '-')
  toggle(block.find(within('delivery')), toNumber(custDelFees) !== 0)
  show('delivery', custDelFees)
  show('subtotal', customer.subtotal)
  show('total', customer.total)
  showTaxes(block, customer.taxlist)
}

/** Fills the order on the checkout page. */
export function checkout(customers: CustomerView[]): void {
  const { cart } = vimo.datas
  const { display } = vimo.modules.cart.updateParts
  const rowOf = rowsIn(byId('checkoutPage'))
  for (const [row, customer] of customers.entries()) {
    for (const item of customer.items) {
      const line = rowOf(item.crow ?? row, item.irow)
      display.item(item, line)
      markCheckout(item, line)
    }
    const block = $(`.orderContent .cartPanel[${marks.customer}="${row}"] ${within('amounts')}`)
    const { discount, subtotal, taxlist, total } = customer
    showAmount(block.find(within('discount', 'amount')), discount, '-')
    showAmount(block.find(within('subtotal', 'amount')), toNumber(subtotal) - toNumber(discount))
    showAmount(block.find(within('delivery', 'amount')), cart.custDelFees)
    showAmount(block.find(within('total', 'amount')), total)
    showTaxes(block, taxlist)
  }
  showAmount($(`.checkoutAmounts .deliveryfees ${within('amount')}`), cart.deliveryFees)
}

/** Fills the prices inside a row: those of the extras, and what a second half adds. */
export function item(shown: CartItem | ItemView | undefined, row: JQuery): void {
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
  row.find(within('halfSurcharge')).text(`+${toFixed(Math.max(0, surcharge), 2)}`)
}

const idAround = (element: Element): string | null | undefined =>
  element.closest(`[${marks.product}]`)?.getAttribute(marks.product)
