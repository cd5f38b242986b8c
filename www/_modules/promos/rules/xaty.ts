import type { CartItem } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { PromoDispatch, PromoRules, PromoSite } from '../protocol'
import { giverOf, round } from './apply'
import { decimal, idTest, note, rowsOf, setsOf, sortByPrice, unitPriceOf, unitsOf } from './items'

/** Who buys as many units as a tier asks for gets some of them cheaper. */
export function xaty({ promo, order }: PromoDispatch, site: PromoSite): void {
  const { data, infos } = promo
  const give = giverOf(promo, order, 'xaty', site)
  const isNamed = idTest(data, site)
  const dearestFirst = data.options?.applyOnHigher === 'true'
  for (const [, items] of rowsOf(infos))
    for (const set of setsOf(data, sortByPrice({ items: items.filter(isNamed) }, dearestFirst))) {
      const tier = tierFor(data, unitsOf(set))
      if (!tier?.units) continue
      note(promo.id, set, site)
      for (const item of set) {
        const units = Math.min(tier.units, toNumber(item.qty))
        if (units) give.share(item, reduction(data, item, units, tier.value))
        tier.units -= units
      }
    }
  give.cart(round(give.settle()))
}

/** The smallest tier that so many units reach: its value, and how many units get it. */
function tierFor({ options, restrictions }: PromoRules, count: number): { units: number; value: number } | undefined {
  const tiers = (options?.values ?? [])
    .map(({ qty, pqty, value }) => ({ qty: decimal(qty), pqty: decimal(pqty), value: decimal(value) }))
    .sort((one, other) => other.qty - one.qty)
  const tier = tiers.findLast(({ qty }) => qty <= count)
  if (!tier) return undefined
  const largest = tiers[0]!.qty
  // Where sizes count apart, the largest tier can be reached several times.
  const times = restrictions?.samesizeonly === 'true' && largest <= count ? Math.floor(count / largest) : 1
  return { units: times * Math.min(tier.qty, tier.pqty), value: tier.value }
}

function reduction({ options }: PromoRules, item: CartItem, units: number, value: number): number {
  const price = unitPriceOf(item)
  let amount = 0
  if (options?.type === 'pct') amount = (units * price * value) / 100
  else if (options?.type === 'amnt') amount = options.applyMethod === 'sub' ? value : units * (price - value)
  return Math.max(toNumber(amount), 0)
}
