import type { Cart, CartCustomer } from '../../core/records'
import { isMarked, notChosen } from '../../core/rules/ownership'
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

/** What is worked out from the items, or only shown of them. */
const workedOut = new Set(
  `basePrice customizable divisionid free imageid imgloaded irow isMeal multiple noTax price promo shipping taxable
  unitprice`.split(/\s+/),
)

/** What was chosen, as a text by which carts are compared. An empty field is the same as a missing one. */
export const choicesOf = ({ products: _tally, shipping, ...cart }: Partial<Cart>): string =>
  // Of a parcel, its service is chosen among the rates. The rest is what its items weigh.
  JSON.stringify({ ...cart, service: shipping?.selection, rates: shipping?.result }, (field, value) =>
    isMarked(field, notChosen) || workedOut.has(field) || !value
      ? undefined
      : typeof value === 'number'
        ? String(value)
        : value,
  )

const nutrients = `Calcium Calories Cholesterol FatCalories Fibers Iron Proteins SatFat Sodium Sugars TotalCarb TotalFat
  TransFat VitaminA VitaminB VitaminB6 VitaminB12 VitaminC VitaminD VitaminE Zinc`

/** Where the nutrition totals of a customer start. */
export const noNutrition: Record<string, { value: number }> = Object.fromEntries(
  nutrients.split(/\s+/).map((name) => [name, { value: 0 }]),
)
