import type { Cart, CartCustomer, CartItem, CategoryRecord, ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { canOrder } from '../../products/fcts'
import type { Pricing } from './pricing'
import { stockLimit, unitsOf } from './stock'

type Products = Pick<Pricing, 'product'>

/** The ordering mode; none counts for the text that older versions wrote in place of it. */
export const modeOf = ({ mode }: Pick<Cart, 'mode'>): string | null => (mode && mode !== 'null' ? mode : null)

export const itemsOf = (customers: CartCustomer[]): CartItem[] =>
  customers.flatMap((customer) => customer?.items ?? []).filter(Boolean)

export function isMeal(product: ProductRecord | undefined): boolean {
  // A product that is still on its way may be a meal: nobody is told yet that one is missing.
  if (product?.isAwaited) return true
  const meal = product?.isMeal
  return typeof meal === 'object' ? isOn(meal.enabled) && meal.mealCount !== '0' : isOn(meal)
}

/** Whether the order has a meal, and something for each of its customers. A menu that marks no meals has nothing else. */
export function hasMeal({ customers }: Pick<Cart, 'customers'>, { product }: Products, marksMeals = true): boolean {
  return (
    customers.every(({ items }) => items?.length) &&
    itemsOf(customers).some(({ id }) => !marksMeals || isMeal(product(id)))
  )
}

/** Something is sold only to those who can prove their age. */
export function needsIdCard(
  { customers }: Pick<Cart, 'customers'>,
  { product }: Products,
  categories: Record<string, CategoryRecord>,
): boolean {
  return itemsOf(customers).some(({ id }) =>
    isOn(categories[product(id)?.divisionid ?? '']?.options?.restricted?.needidcard?.enabled),
  )
}

/** How many units can be ordered, with those that there is no stock of left out. */
export function countUnits(records: Pick<Pricing, 'cart' | 'branch' | 'options' | 'product'>): number {
  return itemsOf(records.cart.customers).reduce((count, { id, qty }) => {
    const product = records.product(id)
    return product && canOrder(product)
      ? count + Math.min(unitsOf(qty), stockLimit(records, product) ?? Infinity)
      : count
  }, 0)
}
