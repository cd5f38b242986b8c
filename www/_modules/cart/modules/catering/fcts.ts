import type { Cart, CartCustomer } from '../../../../core/records'
import { dayOf } from '../../../../core/rules/dueTime'
import { toNumber } from '../../../../core/rules/money'
import { dropQuotes, isOffered } from '../../../../core/rules/quotes'
import { itemsOf } from '../../rules/contents'
import { keyOf } from '../../rules/lines'
import { unitsOf } from '../../rules/stock'
import type { CateringQuote, QuoteTerms, SavedQuote } from './protocol'

/** What a customer may do with his quotation, and what keeps him from ordering it. */
export interface QuoteVerdict {
  /** Its form is his to fill in. */
  edit: boolean
  /** It can be saved, or sent to the merchant for an answer. */
  send: boolean
  /** It can be ordered. */
  order: boolean
  /** Its order can be confirmed: the merchant has offered it as it is. */
  confirm: boolean
  reason?: QuoteReason
}
export type QuoteReason =
  /** The merchant has refused or closed it, or does something with it that nobody here knows. */
  | 'over'
  /** The merchant has it. */
  | 'waiting'
  /** His offer hasn't come into the cart yet. */
  | 'unseen'
  /** Its day has passed. */
  | 'passed'
  /** Its customer hasn't said yet on which day he wants it, who pays or where it goes. */
  | 'incomplete'
  /** Nobody has been asked yet. */
  | 'new'
  /** What is no longer as the merchant has offered it. */
  | `other.${keyof QuoteTerms}`

/** The fields of a line that hold what was chosen. All others follow from its product, and some are filled in late. */
const chosen = ['builder', 'extras', 'id', 'inclusions', 'halfnhalf', 'itemSummary'] as const

/** A text that two orders share when they hold the same dishes, as many of each and at the same quoted prices, for whomever. */
export function contentsKey(customers: CartCustomer[]): string {
  const units = new Map<string, number>()
  for (const line of itemsOf(customers)) {
    const key = `${keyOf(line, chosen)}\n${toNumber(line.quotedprice)}`
    units.set(key, (units.get(key) ?? 0) + unitsOf(line.qty))
  }
  return [...units]
    .map(([key, count]) => `${count}×${key}`)
    .sort()
    .join('\n')
}

/** What the merchant and his customer agree on. */
export const termsOf = ({
  branch,
  catering,
  customers,
}: Pick<Cart, 'branch' | 'catering' | 'customers'>): QuoteTerms => ({
  dishes: contentsKey(customers),
  duedate: catering?.duedate ?? '',
  place: `${branch} ${catering?.deliveryAddress}`,
})

const isChosen = (address?: string): boolean => !!address && address !== 'SELECT'

/** Judges a quotation as it is now, at a moment that is written like its due date: both are those of the branch. */
export function judgeQuote(cart: Pick<Cart, 'branch' | 'catering' | 'customers'>, now: string): QuoteVerdict {
  const { catering: quote = {} } = cart
  const reason = reasonOf(cart, quote, now)
  const isHis = !quote.status || ['Saved', 'pendingClientInput', 'preAuthFailed'].includes(quote.status)
  return {
    edit: isHis,
    send: isHis && (reason === 'new' || !!reason?.startsWith('other')),
    order: isHis && !reason,
    confirm: !reason,
    reason,
  }
}

function reasonOf(
  cart: Parameters<typeof termsOf>[0],
  { billingAddress, deliveryAddress, duedate, offer, status }: CateringQuote,
  now: string,
): QuoteReason | undefined {
  const isOpen = !status || status === 'Saved'
  if (status === 'pendingApproval') return 'waiting'
  if (!isOpen && !isOffered(status)) return 'over'
  if (!isOpen && !offer) return 'unseen'
  if (duedate && duedate < now) return 'passed'
  if (!duedate || !isChosen(billingAddress) || !isChosen(deliveryAddress)) return 'incomplete'
  if (!offer) return 'new'
  const terms = termsOf(cart)
  const other = (['dishes', 'duedate', 'place'] as const).find((term) => terms[term] !== offer[term])
  return other && `other.${other}`
}

/**
 * The cart holds the dishes as the merchant got them, or as he has offered them before: what he answers takes their place. Its
 * customer may have changed them since.
 */
export function isKnown(cart: Pick<Cart, 'catering' | 'customers'>, { products }: SavedQuote, answer: Cart): boolean {
  const { offer, sent } = cart.catering ?? {}
  // Where this device hasn't sent them itself, what the merchant has made of them tells.
  const before = structuredClone(products.customers ?? [])
  dropQuotes(before)
  const [present, former, quoted] = [cart.customers, before, answer.customers].map((one) => contentsKey(one))
  return [offer?.dishes, sent, former, quoted].includes(present)
}

/** The cart of a saved quotation, as the merchant has quoted it. He may have told another day since (`duedate`). */
export function cartOf({ products, ...saved }: SavedQuote, empty: Cart, duedate?: string): Cart {
  const cart: Cart = { ...empty, ...structuredClone(products), mode: 'Catering' }
  const { id, status, remarks, fees, updated } = saved
  const version = cart.lastChanged?.time === undefined ? undefined : String(cart.lastChanged.time)
  cart.catering = { ...cart.catering, id, status, remarks, fees, updated, version }
  if (dayOf(duedate)) cart.catering.duedate = duedate
  for (const item of itemsOf(cart.customers)) if (toNumber(item.quotedqty)) item.qty = item.quotedqty
  cart.catering.sent = termsOf(cart).dishes
  if (isOffered(status)) cart.catering.offer = termsOf(cart)
  else delete cart.catering.offer
  return cart
}
