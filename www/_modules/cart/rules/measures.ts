import type { CartCustomer, CartItem, ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toFixed, toNumber } from '../../../core/rules/money'
import { amountOf } from '../../products/fcts'
import type { ProductInfos } from '../../products/protocol'
import { noNutrition } from '../fcts'
import type { ChosenParcel, ParcelSize } from '../protocol'
import { itemsOf } from './contents'
import type { Pricing } from './pricing'
import { unitsOf } from './stock'

/** A postal code as carriers write it. */
export const postalCode = (text = ''): string => text.toUpperCase().replace(/[^0-9A-Z]/g, '')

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

/** What a product weighs and measures as a part of a parcel. */
export function parcelOf({ infos }: ProductRecord): CartItem['shipping'] {
  if (!infos?.shipping) return undefined
  const { size, weight } = infos.shipping
  const measured = size && { depth: amountOf(size.depth), height: amountOf(size.height), width: amountOf(size.width) }
  return { ...(measured && { size: measured }), weight: amountOf(weight) }
}

/** A parcel without content. The service that the customer has chosen for it stays. */
export function emptyParcel({ cart }: Pick<Pricing, 'cart'>): void {
  const { selection, selectedFor } = cart.shipping ?? {}
  cart.shipping = {
    size: { ...nothing },
    weight: 0,
    ...(selection && { selection, ...(selectedFor && { selectedFor }) }),
  }
}

/** The parcel by what the cart's lines say of themselves: some of their products may not have come yet. */
export function parcelNow({ address, branch, cart }: Pick<Pricing, 'address' | 'branch' | 'cart'>): ChosenParcel {
  const size = { ...nothing }
  let weight = 0
  for (const { qty, shipping } of itemsOf(cart.customers)) {
    if (!shipping) continue
    weight += unitsOf(qty) * toNumber(shipping.weight)
    pile(size, shipping.size, unitsOf(qty))
  }
  return {
    from: branch?.address?.zipcode,
    to: address?.zipcode && postalCode(address.zipcode),
    measures: [weight, size.depth, size.height, size.width].map((measure) => toFixed(measure, 3)).join(),
  }
}

/** Drops the chosen service of a carrier once parcel or addresses differ: its price was for the former ones. */
export function dropOldRate(pricing: Pricing): void {
  const { shipping } = pricing.cart
  if (!shipping?.selection) return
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
}

const nothing: ParcelSize = { depth: 0, height: 0, width: 0 }
/** The size of a product that nobody has measured. */
const unmeasured: ParcelSize = { depth: 1, height: 1, width: 1 }

/** Lays units flat on a pile: it is as long and as wide as the largest of them, and their shortest sides add up. */
function pile(parcel: ParcelSize, size: ParcelSize = unmeasured, qty: number): void {
  const sides = [size.depth, size.height, size.width].map(toNumber)
  const [height = 0, width = 0, depth = 0] = sides.sort((one, other) => one - other)
  parcel.depth = Math.max(parcel.depth, depth)
  parcel.width = Math.max(parcel.width, width)
  parcel.height += qty * height
}

/** Adds the weight and the size of an item to the parcel, which itself weighs 1. */
export function addToParcel({ cart, options }: Pricing, item: CartItem): void {
  if (!item.shipping || !cart.shipping || isOn(options.shipping?.useDeliveryZones)) return
  const { shipping: parcel } = cart
  const qty = unitsOf(item.qty)
  item.shipping.size ??= { ...unmeasured }
  parcel.weight = (parcel.weight || 1) + qty * toNumber(item.shipping.weight)
  pile(parcel.size, item.shipping.size, qty)
}
