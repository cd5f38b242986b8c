import type { Cart, CartItem } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { PromoContext, PromoDispatch, PromoRules, PromoSite } from '../protocol'
import { giverOf, round } from './apply'
import { eligibleItems, idTest, rowsOf, setsOf, sortByPrice, unitPriceOf, unitsOf } from './items'

/** One unit of every pair is free. */
export function twoForOne(dispatch: PromoDispatch, site: PromoSite): void {
  const total = freePairs(dispatch, site)
  giverOf(dispatch.promo, dispatch.order, 'twoForOne', site).cart(round(total))
}

/** Frees the cheaper unit of each pair that a customer has, and returns what that saves all customers together. */
export function freePairs({ promo, order }: PromoDispatch | PromoContext, site: PromoSite): number {
  const [data, infos] = 'data' in promo ? [promo.data, promo.infos] : [promo, eligibleItems(promo, promo.infos, site)]
  const give = giverOf(promo, order, 'twoForOne', site)
  const isNamed = idTest(data, site)
  for (const [, items] of rowsOf(infos))
    for (const set of setsOf(data, sortByPrice({ items: items.filter(isNamed) }, true)))
      for (const [item, units] of pairsOf(set)) give.share(item, toNumber(item.unitprice) * units)
  return give.settle()
}

/** Pairs the units of a list from both ends inwards. Gives the later item of each pair, with the number of such pairs. */
function pairsOf(items: CartItem[]): [CartItem, number][] {
  const left = items.map(({ qty }) => toNumber(qty))
  const pairs: [CartItem, number][] = []
  let first = 0
  let last = items.length - 1
  while (first < last) {
    const units = Math.min(left[first]!, left[last]!)
    pairs.push([items[last]!, units])
    left[first]! -= units
    left[last]! -= units
    if (left[first]) last--
    else first++
  }
  // What is left of the item in the middle pairs with itself.
  if (items[last]) pairs.push([items[last], Math.floor(left[last]! / 2)])
  return pairs
}

/** Units by size. */
export type SizeTally = Record<string, { cnt: number }>

/** Claims the free units of each size before other promotions can; the pairs that count are made later. */
export function claimSizes(promo: PromoRules, order: Cart, sizes: SizeTally, site: PromoSite): void {
  if (promo.type !== 'twoForOne') return
  const give = giverOf(promo, order, 'twoForOne', site)
  const rows = rowsOf(eligibleItems(promo, promo.infos, site))
  for (const [size, { cnt }] of Object.entries(sizes)) {
    let free = Math.floor(cnt / 2)
    for (const [, all] of rows) {
      const items = all.filter((item) => item.size === size)
      // Customers never share a pair.
      let own = Math.min(free, Math.floor(unitsOf(items) / 2))
      free -= own
      for (const item of sortByPrice({ items })) {
        const units = Math.min(own, toNumber(item.qty))
        // What another promotion holds stays one of the cheaper units: no dearer one is free in its place.
        if (units) give.item(item, units * unitPriceOf(item))
        own -= units
      }
    }
  }
}
