import { $ } from '../../../../core/dom'
import { escapeMarkup, textOf } from '../../../../core/markup'
import { question } from '../../../../core/page/dialog'
import type { CartItem } from '../../../../core/records'
import { step } from '../../../../core/ui/stepper'
import { vimo } from '../../../../core/vimo'
import { byId, names, within } from '../../names'
import { placeOf, setUnits } from '../../rules/lines'
import { canShrink } from '../../rules/shortage'
import { stockLimit, unitsOf } from '../../rules/stock'
import { report } from '../../statistics'
import { pricing } from '../calculate/calculate'

const fields = (): JQuery<HTMLInputElement> => $(`${byId('fullCart')} ${within('item')} input[type="number"]`)

/** The line of the cart in whose row a control stands. */
export function lineOf(control: Element): CartItem | undefined {
  const rowOf = (mark: string): number => Number(control.closest(`[${mark}]`)?.getAttribute(mark))
  return vimo.datas.cart.customers[rowOf(names.customer)]?.items[rowOf(names.itemRow)]
}

/** Some products are sold by several only. */
const leastOf = ({ id }: CartItem): number => unitsOf(pricing.product(id)?.minQty)

/** Takes the quantity that the customer has entered, as far as it can be had. */
function change(field: HTMLInputElement): void {
  const line = lineOf(field)
  const entered = Number.parseInt(field.value, 10)
  if (!line || Number.isNaN(entered)) {
    field.value = field.dataset.value ?? '1'
    return
  }
  const limit = stockLimit(pricing, pricing.product(line.id)) ?? Number.POSITIVE_INFINITY
  const qty = Math.max(Math.min(entered, limit), leastOf(line))
  const more = qty - unitsOf(line.qty)
  setUnits(line, qty)
  field.value = field.dataset.value = String(qty)
  if (more) report(more > 0 ? 'add' : 'remove', { ...structuredClone(line), qty: Math.abs(more) })
  vimo.modules.cart.update()
}

/** Lets the customer change how many there are of each item. */
export function bindQuantities(): void {
  fields()
    .off('change.quantity')
    .on('change.quantity', ({ currentTarget }) => change(currentTarget))
    // "02" stands for 2.
    .on('blur.quantity', ({ currentTarget: field }) => {
      const { value } = field.dataset
      if (Number.parseInt(field.value, 10) === Number.parseInt(value ?? '', 10)) field.value = value!
    })
  vimo.modules.products.minQtyOne(fields())
  $(byId('fullCart'))
    .off('click.quantity')
    .on('click.quantity', '.stepper [data-step]', ({ currentTarget: button }) => {
      const line = lineOf(button)
      if (line && button.dataset.step === '-1' && unitsOf(line.qty) <= leastOf(line)) void offerRemoval(button, line)
      else step(button)
    })
}

/** Fewer than the least is none: asked, since the last tap may have been one too many. */
async function offerRemoval(button: Element, line: CartItem): Promise<void> {
  const name = textOf(`vimo.datas.products.${line.id}.locales.%LANG%.name`, escapeMarkup(line.name ?? ''))
  const answer = question({
    title: name,
    text: textOf('cart.removeLine'),
    yes: textOf('system.remove'),
    no: textOf('system.cancel'),
    isDangerous: true,
  })
  // The page may have been drawn anew meanwhile, and other lines may have moved up.
  if (!(await answer)) return
  const [crow, irow] = placeOf(vimo.datas.cart.customers, line)
  const row = $(`${byId('fullCart')} [${names.customer}="${crow}"] [${names.itemRow}="${irow}"]`)
  if (irow >= 0) vimo.modules.cart.items.remove(row.length ? row : $(button as HTMLElement))
}

/** Nobody can enter fewer than the product is sold by, or more than there is. */
export function limitQuantities(): void {
  for (const field of fields().toArray()) {
    const line = lineOf(field)
    if (!line) continue
    field.min = String(leastOf(line))
    const product = pricing.product(line.id)
    const limit = stockLimit(pricing, product)
    if (limit === undefined || !canShrink(product, limit)) continue
    field.max = String(limit)
    if (Number(field.value) > limit) field.value = String(limit)
  }
}
