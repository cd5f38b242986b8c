import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { isTurnedOff } from '../../../../core/rules/flags'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { calculatorButton } from '../../../shipping/calculatorButton'
import { byId, names, within } from '../../names'
import { type AmountLine, amountLines } from '../../rules/amountLines'
import { hasCalculator, sumsNow } from '../../sums'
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

/** Fills the lines that a summary has. A tax that no longer applies shows nothing to pay. */
export function showLines(summary: JQuery, lines: AmountLine[]): void {
  const codes = new Set(lines.map(({ code }) => code))
  const gone = summary.find(`[${names.taxCode}]`).filter((_, tax) => !codes.has(tax.getAttribute(names.taxCode) ?? ''))
  showAmount(gone.find(within('amount')), 0)
  for (const { name, code, isShown, isReduced, open, amount, sign } of lines) {
    const places = summary.find(code ? `[${names.taxCode}="${code}"]` : `.${name}`)
    const figures = toggle(places, isShown).toggleClass(names.reduced, isReduced).find(within('amount'))
    if (open) sayOpen(figures, open)
    else showAmount(figures, amount, sign)
  }
}

/** Fills every summary of the whole order. */
export function common(): void {
  const sums = sumsNow()
  showLines($(within('totals')), amountLines(sums))
  if (sums.isDelivered) offerCalculator()
}

function sayOpen(places: JQuery, path: string): void {
  const shown = places.not(`:has([vimo-lang="${path}"])`)
  if (!shown.length) return
  vimo.functions.language.parseLocales(shown.removeAttr('vimo-lang-price').html(textOf(path)))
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
