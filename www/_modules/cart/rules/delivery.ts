import { countsZones, zoneFor } from '../../../core/rules/delivery'
import { isOn } from '../../../core/rules/flags'
import { toCents, toNumber } from '../../../core/rules/money'
import type { DeliveryZone } from '../../branchs/protocol'
import { chosenService, enabledCarriers } from './carriers'
import { counted } from './counted'
import type { Pricing } from './pricing'

const isGiven = (value: unknown): boolean => value !== undefined && value !== null && value !== ''

/** The zone whose terms a delivery follows. */
export function zoneOf(pricing: Pricing): DeliveryZone | undefined {
  if (pricing.cart.mode !== 'Delivery' || !countsZones(pricing)) return undefined
  return pricing.branch?.configs?.zones?.[zoneFor(pricing) ?? '']
}

/** The fee of a delivery, after what promotions take off it, and the minimum that an order has to reach. */
export function setDeliveryFees(pricing: Pricing): void {
  const { cart, options, isShop } = pricing
  cart.deliveryFeesExempt = false
  cart.orderMinAmount = toNumber(options.order_min_amount)
  cart.zoneid = zoneFor(pricing)
  const zone = zoneOf(pricing)
  if (zone) {
    const free = toNumber(zone.advanced?.free?.minAmnt)
    // The subtotal is still that of the former calculation: promotions are worked out between the two.
    const costsNothing = isGiven(zone.fees) && free > 0 && free < toNumber(cart.subtotal)
    cart.deliveryFeesExempt = !cart.freeDelivery && costsNothing
    // A promotion that pays for nothing isn't used up.
    if (costsNothing)
      for (const [id, { type }] of Object.entries(cart.promos ?? {})) if (type === 'freeDeliv') delete cart.promos![id]
    if (isGiven(zone.min_amount)) cart.orderMinAmount = toNumber(zone.min_amount)
  }
  const isFree = cart.freeDelivery || cart.deliveryFeesExempt
  const fee = zone ? (isFree ? 0 : toNumber(zone.fees)) : isShop ? parcelPrice(pricing) : 0
  cart.deliveryFees = counted(discounted(pricing, fee), options)
  // A parcel is the matter of whoever sends for it, not a part of what each has chosen.
  cart.custDelFees = zone ? cart.deliveryFees / (cart.customers.length || 1) : 0
}

/** What the chosen service costs, never less than the shop's flat rate; the flat rate alone where there are no carriers. */
function parcelPrice({ cart, options }: Pricing): number {
  const { shipping } = options
  if (!isOn(shipping?.enabled) || isOn(shipping?.useDeliveryZones)) return 0
  const flatRate = toNumber(shipping?.flatrate)
  if (!enabledCarriers(options).length) return toCents(flatRate)
  const price = toNumber(chosenService(cart)?.price)
  return price ? toCents(Math.max(price, flatRate)) : 0
}

/** A delivery fee less the percentages that the applied promotions take off it, each of the whole fee. */
function discounted({ cart, promos }: Pricing, regular: number): number {
  delete cart.deliveryFeesRegular
  let fee = regular
  for (const [promo, applied] of Object.entries(cart.promos ?? {})) {
    delete applied.discountDeliveryFees
    const { type, options } = promos?.[promo]?.data ?? {}
    if (type !== 'discount' || options?.type !== 'pct' || !isOn(options.discountDeliveryFees)) continue
    const newFees = Math.max(0, toCents(regular - (regular * toNumber(options.value)) / 100))
    if (newFees >= regular) continue
    cart.deliveryFeesRegular = regular
    applied.discountDeliveryFees = { regular, newFees, promo }
    fee = Math.max(0, toCents(fee - (regular - newFees)))
  }
  return fee
}
