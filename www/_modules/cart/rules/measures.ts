import type { CartCustomer, CartItem, ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toFixed, toNumber } from '../../../core/rules/money'
import type { ProductInfos } from '../../products/protocol'
import { postalCode } from '../../shipping/fcts'
import { noNutrition } from '../fcts'
import type { ChosenParcel } from '../protocol'
import { itemsOf } from './contents'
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
export function emptyParcel({ cart }: Pick<Pricing, 'cart'>): void {
  const { selection, selectedFor } = cart.shipping ?? {}
  cart.shipping = {
    size: { depth: 0, height: 0, width: 0 },
    weight: 0,
    ...(selection && { selection, ...(selectedFor && { selectedFor }) }),
  }
}

/** The parcel by what the cart's lines say of themselves: some of their products may not have come yet. */
function parcelNow({ address, branch, cart }: Pricing): ChosenParcel {
  const items = itemsOf(cart.customers)
  const sum = (read: (item: CartItem) => unknown): string =>
    toFixed(
      items.reduce((total, item) => total + unitsOf(item.qty) * toNumber(read(item)), 0),
      3,
    )
  const sides = (['depth', 'height', 'width'] as const).map((side) =>
    sum(({ shipping }) => shipping?.size?.[side] ?? 1),
  )
  return {
    from: branch?.address?.zipcode,
    to: address?.zipcode && postalCode(address.zipcode),
    measures: [sum(({ shipping }) => shipping?.weight), ...sides].join(),
  }
}

/** A carrier's price holds for one parcel on one way. Once that is another, the customer chooses anew: true tells so. */
export function dropOldRate(pricing: Pricing): boolean {
  const { shipping } = pricing.cart
  if (!shipping?.selection) return false
  const before = shipping.selectedFor ?? {}
  const now = parcelNow(pricing)
  // After a reload the customer's addresses come late.
  const isOther = (['from', 'to', 'measures'] as const).some(
    (one) => before[one] && now[one] && before[one] !== now[one],
  )
  if (isOther) {
    delete shipping.selection
    delete shipping.selectedFor
  } else shipping.selectedFor = { ...now, ...before }
  return isOther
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
