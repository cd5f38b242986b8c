import type { CartCustomer } from '../records'

/** What the merchant has quoted for some lines was for that order alone. */
export function dropQuotes(customers: Pick<CartCustomer, 'items'>[]): void {
  for (const line of customers.flatMap((customer) => customer?.items ?? [])) {
    delete line?.quotedprice
    delete line?.quotedqty
  }
}
