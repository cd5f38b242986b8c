import type { CartItem } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { PromoContext, PromoDispatch, PromoRules, PromoSite } from '../protocol'
import { giverOf, round } from './apply'
import { decimal, eligibleItems, fullPriceOf, idTest, note, rowsOf, setsOf, sortByPrice, unitsOf } from './items'

/** So many units for one price, for each customer. */
export function xfory({ promo, order }: PromoDispatch, site: PromoSite): void {
  const { data, infos } = promo
  // Bundles within a category have been made with the restrictions.
  if (data.restrictions?.samecategoryonly === 'true') return
  const give = giverOf(promo, order, 'xfory', site)
  const isNamed = idTest(data, site)
  for (const [, items] of rowsOf(infos)) {
    for (const set of setsOf(data, items.filter(isNamed))) {
      let saving = savingOf(data, set, fullPriceOf, site)
      for (const item of [...set].sort((one, other) => toNumber(one.unitprice) - toNumber(other.unitprice))) {
        // Extras are never discounted.
        const amount = Math.min(saving, toNumber(item.unitprice) * toNumber(item.qty))
        if (amount) give.share(item, amount)
        saving -= amount
      }
    }
  }
  give.cart(round(give.settle()))
}

/** So many units of one category for one price, whoever in the order has them. */
export function bundleByCategory({ promo, order }: PromoContext, site: PromoSite): void {
  const give = giverOf(promo, order, 'xfory', site)
  const items = rowsOf(eligibleItems(promo, promo.infos, site)).flatMap(([, own]) => own)
  for (const set of setsOf(promo, items)) {
    const count = unitsOf(set)
    let saving = savingOf(promo, set, ({ unitprice }) => toNumber(unitprice), site)
    for (const crow of new Set(set.map((item) => item.crow))) {
      saving = round(saving)
      for (const item of sortByPrice({ items: set.filter((one) => one.crow === crow) })) {
        const units = toNumber(item.qty)
        // The units that fill no bundle keep their price.
        const spare = units === count ? count % decimal(promo.options?.qty) : 0
        const amount = Math.min(saving, fullPriceOf(item) * (units - spare))
        if (amount) give.share(item, round(amount))
        saving -= amount
      }
    }
  }
  give.cart(round(give.settle()))
}

/**
 * What full bundles save against the prices of their units, the first ones in the order of the cart. The dearest of them go
 * together: a bundle that costs more than its units isn't made, and takes nothing off what another one saves.
 */
function savingOf(
  { id, options }: PromoRules,
  items: CartItem[],
  priceOf: (item: CartItem) => number,
  site: PromoSite,
): number {
  const size = decimal(options?.qty)
  const bundles = size > 0 ? Math.floor(unitsOf(items) / size) : 0
  if (!bundles) return 0
  note(id, items, site)
  let left = bundles * size
  const taken = items.map((item) => {
    const units = Math.min(left, toNumber(item.qty))
    left -= units
    return { units, price: priceOf(item) }
  })
  taken.sort((one, other) => other.price - one.price)
  const priceOfFirst = (count: number): number => {
    let [open, sum] = [count, 0]
    for (const { units, price } of taken) {
      const own = Math.min(open, units)
      sum += own * price
      open -= own
    }
    return sum
  }
  let saving = 0
  for (let made = 1; made <= bundles; made++) {
    const more = priceOfFirst(made * size) - made * decimal(options?.value)
    if (!(more > saving)) break
    saving = more
  }
  return saving
}
