import type { Cart, CartItem } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { PromoDispatch, PromoSite, WorkingPromo } from '../protocol'
import { enteredCode, giverOf, isSameCode, round } from './apply'
import { decimal, rowsOf } from './items'
import { isCompatible } from './restrictions'

/** An amount off one item of the order, or a percentage off every item. */
export function discount({ promo, order }: PromoDispatch, site: PromoSite): void {
  const { type, discountApplyOn } = promo.data.options ?? {}
  if (type !== 'amnt' && type !== 'pct') return
  const give = giverOf(promo, order, `discount.${type}`, site)
  const staysFree = discountApplyOn === 'cart'
  const items = rowsOf(promo.infos).flatMap(([, entries]) => entries)
  const value = worthOf(promo, order)
  let total = 0
  if (type === 'amnt') {
    total = round(value)
    // Nobody gets more off than he pays.
    const savingFor = ({ crow = 0 }: CartItem): number => Math.min(total, toNumber(order.customers[crow]?.subtotal))
    const takes = (item: CartItem, saving = savingFor(item)): boolean =>
      saving > 0 && (staysFree || give.item(item, total, { saving }))
    const taker = items.find((item) => takes(item))
    if (!taker) return
    give.client(taker.crow ?? 0, savingFor(taker))
  } else {
    const rate = round(value / 100, 4)
    for (const item of items) {
      const amount = toNumber(item.total) * rate
      if (isCompatible({ promo, order, item }, site) && (staysFree || give.item(item, amount))) give.add(item, amount)
    }
    total = give.settle()
  }
  if (give.cart(Math.min(round(total), toNumber(order.subtotal)))) order.discount = toNumber(order.discount) + total
}

/** What the customer's code is worth where it has a value of its own, else the promotion's value. */
function worthOf({ id, data }: WorkingPromo, order: Cart): number {
  const entered = enteredCode(order, id) || undefined
  const codes = [
    ...(order._codes?.[id] ?? []).filter(({ validated }) => validated),
    ...(data.restrictions?.promo_code?.codes ?? []).filter(({ enabled }) => enabled === 'true'),
  ]
  const own = codes.findLast(
    (code) =>
      isSameCode(code.value, entered) &&
      toNumber(code.discount) > 0 &&
      toNumber(code.minamnt) <= toNumber(order.subtotal),
  )
  return decimal(own?.discount ?? data.options?.value)
}

/** The delivery costs nothing. */
export function freeDeliv({ promo, order }: PromoDispatch, site: PromoSite): void {
  if (site.sendsParcels || !site.apply._checkCode(promo.id, order)) return
  order.freeDelivery = true
  // A percentage that the last pass took off the fee is no matter of this one.
  giverOf(promo, order, 'freeDeliv', site).cart(toNumber(order.deliveryFeesRegular ?? order.deliveryFees))
}
