import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { toCents, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { products } from '../../view'
import { choicesIn, pageOf } from './elements'

export const priceOf = (id: string): number => toCents(products.getProductPrice(id))

/** What the cart will charge for a product that is chosen in a group. */
export function chargeOf({ builder }: ProductRecord, step: number, group: number, id: string): number {
  return isOn(builder?.steps[step]?.groups[group]?.forcePriceZero) ? 0 : priceOf(id)
}

/** Shows what the product comes to as it is chosen now: what the cart will charge for it. */
export function calculate(product: ProductRecord): void {
  const { cart } = vimo.modules
  const page = pageOf(product)
  products.addToCart.build.item({
    id: product.id,
    builder: choicesIn(page),
    qty: String(page.find('.builderQty').val() ?? 1),
    cback(line) {
      const regular = toNumber(line.price) * toNumber(line.qty)
      cart.calculate.quote(line)
      // A product that can't be had now has no price in the cart.
      const total = toNumber(line.total) || regular
      for (const element of page.find('.itemTotalPrice').toArray()) {
        element.setAttribute('vimo-lang-price', String(toCents(total)))
        vimo.functions.language.parseLocales(element)
      }
    },
  })
}
