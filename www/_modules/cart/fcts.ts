import type { Cart, CartCustomer } from '../../core/records'
import type { CompositionEntry } from './protocol'

/** True unless somebody has chosen something. */
export function isEmpty({ customers }: Partial<Cart>): boolean {
  return !customers?.some((customer) => customer?.items?.length)
}

/** The products of all customers, each once, with how many there are. */
export function compositionOf(customers: CartCustomer[]): CompositionEntry[] {
  const counts = new Map<string, number>()
  for (const { id, qty } of customers.flatMap(({ items }) => items ?? []))
    if (id) counts.set(id, (counts.get(id) ?? 0) + Number(qty))
  return [...counts].map(([id, qty]) => ({ qty, id }))
}

/** What serves the checkout of one order stays in memory: proofs of payment, and remarks. */
const neverStored = ['memos', 'stripePayment', 'paypalPayment']

/** The cart as the store keeps it. */
export function storedText(cart: Cart): string {
  return JSON.stringify(cart, (field, value) => (neverStored.includes(field) ? undefined : value))
}

/** Fields that are worked out from an order, or belong to one tab alone: they don't say what was chosen. */
const workedOut = new Set(
  `_codes asGuest basePrice category clock complements composition crow custDelFees customerAddress customizable deliveryFees
  deliveryFeesExempt deliveryFeesRegular depositamt depositpct deviceInfos discount divisionid faultyUsers formerAddress free
  freeDelivery guest guest_clicked guestAddress guestInfos hasMeal hasUnavailableItem held imageid imgloaded irow isLeft isMeal
  lastChanged meal memos multiple nb needidcard noTax NoTaxPromo noTaxST nutrition orderMinAmount paypalPayment prepTime
  price productsList promo promos storedAt stripePayment subtotal Taxable taxable taxAmount taxlist total
  unavailableItems unitprice useDeposit zoneid`.split(/\s+/),
)

/** What was chosen, as a text by which carts are compared. An empty field is the same as a missing one. */
export const choicesOf = ({ products: _tally, ...cart }: Partial<Cart>): string =>
  JSON.stringify(cart, (field, value) =>
    workedOut.has(field) || !value ? undefined : typeof value === 'number' ? String(value) : value,
  )

const nutrients = `Calcium Calories Cholesterol FatCalories Fibers Iron Proteins SatFat Sodium Sugars TotalCarb TotalFat
  TransFat VitaminA VitaminB VitaminB6 VitaminB12 VitaminC VitaminD VitaminE Zinc`

/** Where the nutrition totals of a customer start. */
export const noNutrition: Record<string, { value: number }> = Object.fromEntries(
  nutrients.split(/\s+/).map((name) => [name, { value: 0 }]),
)
