import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import { cartOf, judgeQuote } from '../../www/_modules/cart/modules/catering/fcts'
import type { QuoteAnswer, QuoteChange, QuoteRequest } from '../../www/_modules/cart/modules/catering/protocol'
import { itemsOf } from '../../www/_modules/cart/rules/contents'
import type { Cart } from '../../www/core/records'
import { writtenDay } from '../../www/core/rules/dueTime'
import { toFixed, toNumber } from '../../www/core/rules/money'
import { dropQuotes } from '../../www/core/rules/quotes'
import { nowAt } from '../../www/core/time/timeZones'
import { priceOrder } from '../amounts'
import type { Answers, Context } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'
import type { Demo } from '../server'
import { ownAccount } from './mine'

type Quote = Account['quotes'][string]

/** Tells a customer of his open quotations; a client never asks for them. */
export const tellQuotes = ({ quotes }: Account, tell: Context['tell']): void =>
  tell(
    'cart/catering/getPendingQuotes',
    Object.values(quotes).map(({ cart, sent, answer, fees, ...pending }) => pending),
  )

/** The merchant mostly asks for a quarter in advance. */
const usualFees = { deposit: { amount: 25 } }

/** What the merchant says to a quotation, with his own prices once he agrees to it: a tenth less than on the menu. */
function answerTo(quote: Quote, { remark, result, ...change }: Omit<QuoteChange, 'id'>): QuoteChange {
  Object.assign(quote, { fees: usualFees, ...change, answer: remark })
  if (quote.status === 'pendingClientInput')
    for (const line of itemsOf(quote.cart.customers)) line.quotedprice ??= toFixed(toNumber(line.unitprice) * 0.9, 2)
  return { id: quote.id, fees: quote.fees, ...change, remark, result }
}

/** The merchant turns to every open quotation. He may change what was asked for (`edit`). */
export function answerQuotes(
  { merchant, push }: Pick<Demo, 'merchant' | 'push'>,
  change: Omit<QuoteChange, 'id'>,
  edit = (_cart: Cart): void => {},
): void {
  for (const quote of Object.values(merchant.accounts).flatMap(({ quotes }) => Object.values(quotes))) {
    edit(quote.cart)
    push('cart/catering/quoteStatusUpdate', answerTo(quote, change))
  }
}

/**
 * The cart of a catering that is ordered, with what the merchant has quoted for it: only the quotation that is held here tells that.
 * Or the code of what stands in its way. Whatever else is ordered costs what the menu says.
 */
export function quotedCart(merchant: Merchant, sent: Cart, now: number, account?: Account): Cart | string {
  const cart = structuredClone(sent)
  if (cart.mode !== 'Catering') {
    dropQuotes(cart.customers)
    return cart
  }
  const quote = account?.quotes[cart.catering?.id ?? '']
  if (!quote) return 'quotation_closed'
  const { offer, fees, status } = cartOf({ ...quote, products: quote.cart }, quote.cart, quote.duedate).catering!
  // It goes to the address of the order, whatever its quotation says.
  cart.catering = { ...cart.catering, offer, fees, status, deliveryAddress: cart.userAddress ?? '' }
  const clock = nowAt(merchant.branches[cart.branch ?? ''], now)
  return judgeQuote(cart, writtenDay(clock)).confirm ? cart : 'quotation_changed'
}

/** Tells a customer anew how the quotation stands that he has tried to order. */
export function recallQuote({ catering }: Cart, { push }: Context, account?: Account): void {
  const { id = '' } = catering ?? {}
  const quote = account?.quotes[id]
  if (!quote) return push('cart/catering/quoteClosed', { id })
  const { duedate, fees, status } = quote
  push('cart/catering/quoteStatusUpdate', { id, duedate, fees, status })
}

/** Quotations for catering: the merchant answers each within some seconds. */
export function cateringAnswers(merchant: Merchant, now: () => number): Answers {
  const quotesOf = ({ session }: Context): Account['quotes'] => ownAccount(merchant, session)?.quotes ?? {}

  const keep =
    (status: string) =>
    ({ id: given, cart, remark, sent }: QuoteRequest, context: Context): QuoteAnswer => {
      const quotes = quotesOf(context)
      // It was ordered or withdrawn meanwhile.
      if (given && !quotes[given]) return { id: given, status: 'closed' }
      // One quotation for what was built once, however often it comes.
      const repeated = Object.values(quotes).find((quote) => quote.sent === sent)
      const id = given ?? repeated?.id ?? randomUUID()
      const account = ownAccount(merchant, context.session)
      // What its sender says of the prices counts for nothing.
      dropQuotes(cart.customers)
      const { duedate = '' } = cart.catering ?? {}
      const branchid = cart.branch ?? ''
      const priced = priceOrder(merchant, cart, now(), account)
      const date = new Date(now()).toISOString()
      quotes[id] = { id, date, duedate, status, remark, branchid, cart: priced, sent }
      context.afterwards(() => account && tellQuotes(account, context.reach))
      return { id, status, version: String(now()) }
    }
  const review = async (id: string, context: Context): Promise<void> => {
    await pause(merchant.pace * 6, undefined, { ref: false })
    const quote = quotesOf(context)[id]
    // Somebody at the workbench may have been faster.
    if (quote?.status !== 'pendingApproval') return
    const change = { status: 'pendingClientInput', remark: 'Avec plaisir! Pains et couverts compris.' }
    context.reach('cart/catering/quoteStatusUpdate', answerTo(quote, change))
  }

  return {
    'cart/catering.save': keep('Saved'),
    'cart/catering.submit': (datas, context) => {
      const answer = keep('pendingApproval')(datas, context)
      if (answer.status !== 'closed') context.afterwards(() => void review(answer.id, context))
      return answer
    },
    // The order itself comes from the checkout, to which the customer may go twice.
    'cart/catering.order': ({ id = '' }, context) => ({ id, status: quotesOf(context)[id]?.status ?? 'closed' }),
    'cart/catering/getQuoteDatas': ({ id }, context) => {
      const quote = quotesOf(context)[id]
      if (!quote) return undefined
      const { status, cart, answer, date, fees } = quote
      return { id, status, products: cart, remarks: answer ? [{ remarks: answer }] : [], fees, updated: date }
    },
  }
}
