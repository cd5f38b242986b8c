import type { CartCustomer, CartItem, ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toNumber } from '../../../core/rules/money'
import type { ProductInfos } from '../../products/protocol'
import { noNutrition } from '../fcts'
import type { Pricing } from './pricing'
import { unitsOf } from './stock'

/** Adds the nutrients of so many units, or of half of them, to those of the customer. */
export function addNutrients(
  customer: CartCustomer,
  facts: ProductInfos['nutritionfacts'],
  quantity: number,
  half = false,
): CartCustomer {
  customer.nutrition ??= structuredClone(noNutrition)
  const units = half ? quantity / 2 : quantity
  for (const name in facts)
    if (Object.hasOwn(noNutrition, name)) customer.nutrition[name]!.value += toNumber(facts[name]?.value) * units
  return customer
}

/** The minutes that one unit takes to prepare. */
export function minutesOf({ preparation }: ProductRecord): number {
  const time = preparation?.time
  return Math.max(0, toNumber(typeof time === 'object' ? time?.unit : time))
}

/** Adds the time of an item to that of the order, where the site tells its customers. */
export function addPreparation({ cart, options, product }: Pricing, item: CartItem, quantity = 1): void {
  const record = product(item.id)
  if (!record || !isOn(options.preparationtime?.enabled)) return
  cart.prepTime = (cart.prepTime ?? 0) + unitsOf(item.qty) * quantity * minutesOf(record)
}

/** A parcel without content. The service that the customer has chosen for it stays. */
export function emptyParcel({ cart }: Pricing): void {
  const selection = cart.shipping?.selection
  cart.shipping = { size: { depth: 0, height: 0, width: 0 }, weight: 0, ...(selection && { selection }) }
}

/** Adds the weight and the size of an item to the parcel, which itself weighs 1. */
export function addToParcel({ cart, options }: Pricing, item: CartItem): void {
  if (!item.shipping || !cart.shipping || isOn(options.shipping?.useDeliveryZones)) return
  const { shipping: parcel } = cart
  const qty = unitsOf(item.qty)
  item.shipping.size ??= { depth: 1, height: 1, width: 1 }
  parcel.weight = (parcel.weight || 1) + qty * toNumber(item.shipping.weight)
  for (const side of ['depth', 'height', 'width'] as const)
    parcel.size[side] += qty * toNumber(item.shipping.size[side])
}
