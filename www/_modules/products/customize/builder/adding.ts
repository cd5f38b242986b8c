import { atHand } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { unitsLeft } from '../../../cart/rules/stock'
import { sayAdded } from '../../added'
import { products } from '../../view'
import { choicesIn, pageOf, stepsIn } from './elements'

/** Buttons that wait for the cart are free again after so many milliseconds. */
const patience = 15_000

/** How many of the product a customer wants, as far as there are so many beside those in his cart. */
export function unitsWanted(product: ProductRecord, field: JQuery): number {
  const { branchs, cart, options } = vimo.datas
  const left = unitsLeft({ cart, options, branch: branchs[cart.branch ?? ''] }, product) ?? Number.POSITIVE_INFINITY
  return Math.max(1, Math.min(Math.trunc(Number(field.val())) || 1, left))
}

/** Puts the product into the cart as it is chosen. The choices stay, for another one like it. */
export function putIntoCart(product: ProductRecord, button: JQuery): void {
  const { calculate, validate } = atHand(vimo.modules.productBuilder)
  const page = pageOf(product)
  const steps = stepsIn(page)
    .toArray()
    .map((_, step) => validate(product, step))
  if (button.is('.disabled, :disabled') || steps.includes(false)) return
  const { addToCart } = products
  if (!addToCart.handleMaxQty(product.id)) return
  const fields = page.find('.builderQty')
  const buttons = page.find('.addToCart').prop('disabled', true)
  const release = (): void => {
    clearTimeout(timer)
    buttons.prop('disabled', false)
    // A button that can't be pressed loses the keyboard.
    if (document.activeElement === document.body) button[0]?.focus({ preventScroll: true })
  }
  const timer = setTimeout(release, patience)
  addToCart.build.item({
    id: product.id,
    builder: choicesIn(page),
    qty: unitsWanted(product, button.closest('.builderAdd').find('.builderQty')),
    cback(item) {
      addToCart.animation.moveInto(product.id, page.find('.builderHeader'))
      sayAdded(button)
      // A tap on the same button orders the same once more, and it says so until something else is chosen.
      page.addClass('isInCart')
      addToCart.isListed(item, () => {
        release()
        vimo.scrollTo(page, 300, { isUnasked: true })
      })
    },
  })
  fields.val(1)
  calculate(product)
}
