import type { Cart } from '../../../../core/records'
import { toNumber } from '../../../../core/rules/money'
import { itemsOf } from '../../rules/contents'
import type { CateringQuote, SavedQuote } from './protocol'

/** Statuses in which the quotation is with the customer; one without a status is new. */
const withCustomer = ['Saved', 'pendingClientInput', 'preAuthFailed']

/** He may still change it: it is new, or back from the merchant. */
export const isWithCustomer = ({ status }: CateringQuote): boolean => !status || withCustomer.includes(status)

const isChosen = (address?: string): boolean => !!address && address !== 'SELECT'

/** What a customer may do with a quotation at a moment, which is written like its due date. */
export function permissions(quote: CateringQuote, now: string): { edit: boolean; send: boolean; order: boolean } {
  const edit = isWithCustomer(quote)
  const isDue = !!quote.duedate && quote.duedate >= now
  const send = edit && isDue && isChosen(quote.billingAddress) && isChosen(quote.deliveryAddress)
  return { edit, send, order: send && quote.status === 'pendingClientInput' }
}

/** The merchant has agreed to the quotation, and the customer orders it or is just doing so. */
export const canOrderQuote = (quote?: CateringQuote): boolean =>
  ['pendingClientInput', 'processing'].includes(quote?.status ?? '')

/** The cart of a saved quotation, with the quantities that the merchant has changed. */
export function cartOf({ products, ...saved }: SavedQuote, empty: Cart): Cart {
  const cart: Cart = { ...empty, ...structuredClone(products), mode: 'Catering' }
  const { id, status, remarks, fees, updated } = saved
  const version = cart.lastChanged?.time === undefined ? undefined : String(cart.lastChanged.time)
  cart.catering = { ...cart.catering, id, status, remarks, fees, updated, version, hasOffer: true }
  for (const item of itemsOf(cart.customers)) if (toNumber(item.quotedqty)) item.qty = item.quotedqty
  return cart
}
