import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import type { PendingQuote, QuoteAnswer, QuoteRequest } from '../../www/_modules/cart/modules/catering/protocol'
import type { Cart } from '../../www/core/records'
import type { Answers, Context } from '../link'
import type { Merchant } from '../merchant'

interface Quote extends PendingQuote {
  customer?: string
  cart: Cart
}

/** Quotations for catering: the merchant answers each within some seconds, and asks for a quarter in advance. */
export function cateringAnswers(merchant: Merchant, now: () => number): Answers {
  const quotes = new Map<string, Quote>()
  const fees = { deposit: { amount: 25 } }

  const tell = ({ push }: Context, action: string, datas: unknown): void =>
    push('cart/event', { module: 'catering', action, datas })
  const tellPending = (context: Context): void => {
    const mine = [...quotes.values()].filter(({ customer }) => customer === context.session.customer)
    tell(
      context,
      'getPendingQuotes',
      mine.map(({ cart, customer, ...pending }) => pending),
    )
  }
  const keep =
    (status: string) =>
    ({ id = randomUUID(), cart, remark }: QuoteRequest, context: Context): QuoteAnswer => {
      const date = new Date(now()).toISOString()
      const { duedate = '' } = (cart.catering ?? {}) as { duedate?: string }
      const branchid = cart.branch ?? ''
      quotes.set(id, { id, date, duedate, status, remark, branchid, cart, customer: context.session.customer })
      context.afterwards(() => tellPending(context))
      return { id, status, version: String(now()) }
    }
  const review = async (id: string, context: Context): Promise<void> => {
    await pause(merchant.pace * 6, undefined, { ref: false })
    const change = { status: 'pendingClientInput', remark: 'Avec plaisir! Pains et couverts compris.' }
    Object.assign(quotes.get(id)!, change)
    tell(context, 'quoteStatusUpdate', { id, fees, ...change })
  }

  return {
    'cart/catering.save': keep('Saved'),
    'cart/catering.submit': (datas, context) => {
      const answer = keep('pendingApproval')(datas, context)
      context.afterwards(() => void review(answer.id, context))
      return answer
    },
    'cart/catering.order': keep('processing'),
    'cart/event/catering/getQuoteDatas': ({ id }) => {
      const quote = quotes.get(String(id))
      return quote && { id, status: quote.status, products: quote.cart, remarks: [], fees, updated: quote.date }
    },
  }
}
