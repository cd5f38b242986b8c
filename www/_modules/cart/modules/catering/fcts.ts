import type { CateringQuote } from './protocol'

/** Statuses in which the quotation is with the customer; one without a status is new. */
const withCustomer = ['Saved', 'pendingClientInput', 'preAuthFailed']

const isChosen = (address?: string): boolean => !!address && address !== 'SELECT'

/** What a customer may do with a quotation at a moment, which is written like its due date. */
export function permissions(quote: CateringQuote, now: string): { edit: boolean; send: boolean; order: boolean } {
  const edit = !quote.status || withCustomer.includes(quote.status)
  const isDue = !!quote.duedate && quote.duedate >= now
  const send = edit && isDue && isChosen(quote.billingAddress) && isChosen(quote.deliveryAddress)
  return { edit, send, order: send && quote.status === 'pendingClientInput' }
}
