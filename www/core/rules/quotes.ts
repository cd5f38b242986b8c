import type { Cart, CartCustomer } from '../records'

/** What the merchant has quoted for some lines was for that order alone. */
export function dropQuotes(customers: Pick<CartCustomer, 'items'>[]): void {
  for (const line of customers.flatMap((customer) => customer?.items ?? [])) {
    delete line?.quotedprice
    delete line?.quotedqty
  }
}

/** The merchant has answered a quotation with what he offers. */
export const isOffered = (status?: string): boolean =>
  ['pendingClientInput', 'preAuthFailed', 'processing'].includes(status ?? '')

/** The merchant has agreed to the day and the hour that the quotation names. */
export const isDayAgreed = ({ catering }: Pick<Cart, 'catering'>): boolean =>
  isOffered(catering?.status) && (!catering?.offer || catering.offer.duedate === catering.duedate)
