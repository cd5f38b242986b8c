import type { BranchRecord, Cart, ProductRecord, SiteOptions } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { isOutOfStock } from '../../products/fcts'

/** How many units a line or a part stands for: a whole number, at least one. */
export function unitsOf(qty: unknown): number {
  return Math.abs(Number.parseInt(String(qty), 10)) || 1
}

/** Whose stock is looked at. */
export interface StockRecords {
  cart: Pick<Cart, 'customers'>
  branch?: BranchRecord
  options: SiteOptions
}

type CountRecords = Pick<StockRecords, 'branch' | 'options'>
/** Whether a branch counts what it has. */
export const isCounted = ({ branch, options }: CountRecords): boolean =>
  isOn(options.stocks?.enabled) && isOn(branch?.configs?.pos?.stockunits?.enabled)

/** Whether a product can be had as a part of another one. */
export const canHavePart = (records: CountRecords, product: ProductRecord | undefined): boolean =>
  !!product?.isAvailable && !(isCounted(records) && isOutOfStock(product.stock))

/** The units that there are of a product; nothing where stock isn't counted. */
function unitsInStock(records: CountRecords, product: ProductRecord | undefined): number | undefined {
  const units: unknown = product?.stock?.units
  return isCounted(records) && units !== undefined && units !== null ? Number(units) || 0 : undefined
}

/** The most that one line may hold of a product. One that is sold out has no such limit: it blocks the order instead. */
export function stockLimit(records: StockRecords, product: ProductRecord | undefined): number | undefined {
  const units = unitsInStock(records, product)
  return units && units > 0 ? units : undefined
}

/** How many units the cart holds of each product. */
export function tallyOf(
  { customers }: Pick<Cart, 'customers'>,
  product: (id: string) => ProductRecord | undefined,
): Cart['products'] {
  const tally: Cart['products'] = {}
  for (const item of customers.flatMap((customer) => customer?.items ?? [])) {
    if (!item) continue
    const entry = (tally[item.id] ??= { id: item.id, hname: product(item.id)?.defaultname, qty: 0 })
    entry.qty += unitsOf(item.qty)
  }
  return tally
}

/**
 * How many more units of a product may go into the cart; nothing where stock isn't counted. Below 0, the cart holds what
 * there no longer is.
 */
export function unitsLeft(records: StockRecords, product: ProductRecord | undefined): number | undefined {
  const units = unitsInStock(records, product)
  if (units === undefined) return undefined
  const lines = records.cart.customers.flatMap((customer) => customer?.items ?? [])
  const taken = lines.filter((item) => item?.id === product?.id).reduce((sum, { qty }) => sum + unitsOf(qty), 0)
  return units - taken
}
