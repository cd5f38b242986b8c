/*
 * Gathers the products of the whole menu in one array, then changes a few of them for special
 * cases. The changes run while the module loads, after the array is built, and alter the very
 * records that the other files export.
 */
import type { ProductRecord } from '../../../www/core/records'
import { branchId } from '../branches'
import { productId } from './card'
import { counter } from './counter'
import { pantry } from './pantry'
import { pizzas } from './pizzas'
import { lunches, salads, starters } from './salads'
import { desserts, drinks, gelati, trays, wines } from './sweets'
import { toppingProducts } from './toppings'

export { categories } from './categories'
export { saladBuilder } from './salads'

const products: ProductRecord[] = [
  ...lunches,
  ...pizzas,
  ...salads,
  ...starters,
  ...desserts,
  ...gelati,
  ...drinks,
  ...wines,
  ...trays,
  ...pantry,
  ...counter,
  ...toppingProducts,
]
/**
 * Replaces top-level fields whole: the forestiere-md price repeats all four modes for that reason,
 * and hides the medium price in its recipe. An unknown key finds nothing, and Object.assign then
 * throws as the module loads.
 */
const change = (key: string, record: Partial<ProductRecord>): void =>
  void Object.assign(products.find(({ id }) => id === productId(key))!, record)

// The pizza of the month costs less, everywhere.
change('forestiere-md', {
  price: {
    Delivery: '19.00',
    Carryout: '19.00',
    Inhouse: '19.00',
    Catering: '19.00',
    special: [{ startDate: '2020-01-01T00:00:00Z', endDate: '2099-12-31T00:00:00Z', unitPrice: '16.00' }],
  },
})
// Vancouver has prices of its own, and Québec bakes no bread.
change('margherita-md', {
  priceOverride: { [branchId('kitsilano')]: { webprice: { Delivery: '17,50', Carryout: '16,50' } } },
})
// Switches the loaf off for this one branch; the record's other fields stay as they are.
change('sourdough', { statusOverride: { [branchId('saint-roch')]: { enabled: { enabled: '0' } } } })
// Water is free with a meal at the table.
change('sparkling-water', { webprice: { free_Inhouse: '1' } })

export { products }
