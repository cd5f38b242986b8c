import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { productAt } from '../../status'
import { products } from '../../view'
import { addToCart } from '../adding/chosen'
import { formAround } from './rows'

/** Shows what the product costs as it is chosen now: what the cart will charge for it. */
export function updateTotal(e: JQuery): void {
  const form = formAround(e)
  const id = form.attr('data-id')
  const totals = form.find('.priceAndButtons .itemPrice .total').add('#itemSummary .itemPrice .total')
  if (!id || !productAt(id) || !totals.length) return
  const { cart } = vimo.modules
  const line = addToCart.build.preview(id, form)
  const regular = Number(line.price) * Number(line.qty)
  cart.calculate.quote(line)
  // A product that can't be had now has no price in the cart.
  const total = line.total || regular
  for (const element of totals.toArray()) {
    element.setAttribute('vimo-lang-price', String(total))
    vimo.functions.language.parseLocales(element)
  }
}

/** The groups of a form come one after the other. */
const pause = 50
const due = new Set<Element>()
let timer: ReturnType<typeof setTimeout> | undefined

/** As `updateTotal`, once for all that happens to a form in a row. */
export function updateTotalSoon(e: JQuery): void {
  for (const form of formAround(e).toArray()) due.add(form)
  clearTimeout(timer)
  timer = setTimeout(() => {
    const forms = [...due]
    due.clear()
    for (const form of forms) products.customizeModal.updateTotal($(form as HTMLElement))
  }, pause)
}
