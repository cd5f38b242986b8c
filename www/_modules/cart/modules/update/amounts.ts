import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { type TaxLine, toFixed, toNumber } from '../../../../core/rules/money'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { hasZones } from '../../../branchs/zones'
import { calculatorButton } from '../../../shipping/calculatorButton'
import { byId, names, within } from '../../names'
import { chosenService, enabledCarriers } from '../../rules/carriers'
import { pricing } from '../calculate/calculate'
import { showAmount } from './money'

/** Finds the rows of the items inside a container, by the rows of customer and item. */
export function rowsIn(container: string): (crow: number | undefined, irow: number | undefined) => JQuery {
  const rows = new Map<string, Element[]>()
  for (const row of $(container).find(`[${names.itemRow}]`).toArray()) {
    const key = `${row.closest(`[${names.customer}]`)?.getAttribute(names.customer)}|${row.getAttribute(names.itemRow)}`
    rows.set(key, [...(rows.get(key) ?? []), row])
  }
  return (crow, irow) => $((rows.get(`${crow}|${irow}`) ?? []) as HTMLElement[])
}

/** Fills the lines of the taxes. One that no longer applies shows nothing to pay. */
export function showTaxes(block: JQuery, taxes: TaxLine[] = []): void {
  for (const line of block.find(`[${names.taxCode}]`).toArray()) {
    const tax = taxes.find(({ code }) => code === line.getAttribute(names.taxCode))
    showAmount($(line).find(within('amount')), tax?.amount)
  }
}

/** A shop whose parcels a carrier takes: the customer works out himself what that costs. */
function hasCalculator(): boolean {
  const { cart, options } = vimo.datas
  return !hasZones() && isOn(options.shipping?.enabled) && enabledCarriers(options).length > 0 && !!cart.shipping
}

/** Fills every block with the amounts of the whole order. */
export function common(): void {
  const { cart, options } = vimo.datas
  const totals = $(within('totals'))
  const show = (line: keyof typeof names, amount: unknown, sign?: string): void =>
    showAmount(totals.find(within(line, 'amount')), amount, sign)

  const fees = toNumber(cart.deliveryFees)
  const isFree = !!cart.freeDelivery || !!cart.deliveryFeesExempt
  const isShown = cart.mode === 'Delivery' && (hasCalculator() || fees !== 0 || isFree)
  // No promotion takes anything off what a carrier asks.
  const isReduced = isShown && isFree && !fees && !hasCalculator()
  toggle(totals.find(within('delivery')), isShown).toggleClass(names.reduced, isReduced)
  if (isShown) offerCalculator()
  // Nothing says yet what the carrier asks: no amount would promise that he asks nothing.
  if (hasCalculator() && !chosenService(cart)) sayOpen(totals.find(within('delivery', 'amount')))
  else show('delivery', fees)

  const discount = toNumber(cart.discount)
  toggle(totals.find(`${within('discount')}, ${within('afterPromotions')}`), discount > 0)
  show('discount', discount, '-')
  show('afterPromotions', toNumber(cart.subtotal) + fees - discount)

  toggle(totals.find(`[${names.taxCode}]`), !isOn(options.loyalty?.usePoints?.enabled))
  showTaxes(totals, cart.taxlist)
  show('subtotal', cart.subtotal)
  show('tip', cart.tip)
  show('total', cart.total)
  if (cart.useDeposit) show('deposit', cart.depositamt)
}

function sayOpen(places: JQuery): void {
  const shown = places.not(':has([vimo-lang="shipping.open"])')
  if (!shown.length) return
  vimo.functions.language.parseLocales(shown.removeAttr('vimo-lang-price').html(textOf('shipping.open')))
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
      const { isAvailable, isAwaited, isOffMenu } = pricing.product(item.id) ?? {}
      row.find(within('sideQuantity')).text(`${item.qty}x`)
      // Struck out: its price isn't part of the sum.
      row.find(within('name')).toggleClass('striked', (isAvailable === false && !isAwaited) || !!isOffMenu)
      showAmount(row.find(within('price')), item.total)
    }
  // A row that was drawn before its product was there has kept the name that the customer once added.
  const products = $(within('sideBody', 'item', 'name'))
  // With nothing to render, the whole page would be rendered anew.
  if (products.length) vimo.functions.language.parseLocales(products)
  showSideSubtotal()
  const mode = $(`${byId('sideCart')} .currentMode span`)
  if (mode.length) vimo.functions.language.parseLocales(mode.attr('vimo-lang', `system.fields.mode.${cart.mode}`))
}

/** The subtotal runs to its new figure on this element, so that each run takes over from the one before. */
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
  // The number 0 would be no amount to run to.
  const end = toFixed(toNumber(cart.subtotal), 2)
  vimo.spinAmount(runner, vimo.datas.animatedCartAmount, end, 1000, (_, figure) => show(figure))
}
