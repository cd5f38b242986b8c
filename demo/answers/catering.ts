import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import type { QuoteAnswer, QuoteRequest } from '../../www/_modules/cart/modules/catering/protocol'
import type { Answers, Context } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'

/** Tells a customer of his open quotations; a client never asks for them. */
export const tellQuotes = ({ quotes }: Account, tell: Context['tell']): void =>
  tell(
    'cart/catering/getPendingQuotes',
    Object.values(quotes).map(({ cart, ...pending }) => pending),
  )

/** Quotations for catering: the merchant answers each within some seconds, and asks for a quarter in advance. */
export function cateringAnswers(merchant: Merchant, now: () => number): Answers {
  const fees = { deposit: { amount: 25 } }
  const quotesOf = ({ session }: Context): Account['quotes'] => merchant.accounts[session.customer ?? '']?.quotes ?? {}

  const keep =
    (status: string) =>
    ({ id = randomUUID(), cart, remark }: QuoteRequest, context: Context): QuoteAnswer => {
      const date = new Date(now()).toISOString()
      const { duedate = '' } = cart.catering ?? {}
      quotesOf(context)[id] = { id, date, duedate, status, remark, branchid: cart.branch ?? '', cart }
      context.afterwards(() => {
        const account = merchant.accounts[context.session.customer ?? '']
        if (account) tellQuotes(account, context.push)
      })
      return { id, status, version: String(now()) }
    }
  const review = async (id: string, context: Context): Promise<void> => {
    await pause(merchant.pace * 6, undefined, { ref: false })
    const change = { status: 'pendingClientInput', remark: 'Avec plaisir! Pains et couverts compris.' }
    Object.assign(quotesOf(context)[id] ?? {}, change)
    context.push('cart/catering/quoteStatusUpdate', { id, fees, ...change })
  }

  return {
    'cart/catering.save': keep('Saved'),
    'cart/catering.submit': (datas, context) => {
      const answer = keep('pendingApproval')(datas, context)
      context.afterwards(() => void review(answer.id, context))
      return answer
    },
    'cart/catering.order': keep('processing'),
    'cart/catering/getQuoteDatas': ({ id }, context) => {
      const quote = quotesOf(context)[id]
      if (!quote) return undefined
      const { status, cart, remark, date } = quote
      return { id, status, products: cart, remarks: remark ? [{ remarks: remark }] : [], fees, updated: date }
    },
  }
}
