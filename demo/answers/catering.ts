import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import type { QuoteAnswer, QuoteChange, QuoteRequest } from '../../www/_modules/cart/modules/catering/protocol'
import { itemsOf } from '../../www/_modules/cart/rules/contents'
import { toFixed, toNumber } from '../../www/core/rules/money'
import type { Answers, Context } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'
import type { Demo } from '../server'
import { ownAccount } from './mine'

/** Tells a customer of his open quotations; a client never asks for them. */
export const tellQuotes = ({ quotes }: Account, tell: Context['tell']): void =>
  tell(
    'cart/catering/getPendingQuotes',
    Object.values(quotes).map(({ cart, sent, answer, ...pending }) => pending),
  )

const fees = { deposit: { amount: 25 } }

/** The merchant turns to every open quotation. */
export function answerQuotes(
  { merchant, push }: Pick<Demo, 'merchant' | 'push'>,
  change: Omit<QuoteChange, 'id'>,
): void {
  for (const quote of Object.values(merchant.accounts).flatMap(({ quotes }) => Object.values(quotes))) {
    const { result, remark: answer, ...kept } = change
    Object.assign(quote, { ...kept, answer })
    push('cart/catering/quoteStatusUpdate', { id: quote.id, fees, ...change })
  }
}

/** Quotations for catering: the merchant answers each within some seconds, and asks for a quarter in advance. */
export function cateringAnswers(merchant: Merchant, now: () => number): Answers {
  const quotesOf = ({ session }: Context): Account['quotes'] => ownAccount(merchant, session)?.quotes ?? {}

  const keep =
    (status: string) =>
    ({ id: given, cart, remark, sent }: QuoteRequest, context: Context): QuoteAnswer => {
      // One quotation for what was built once, however often it comes.
      const repeated = Object.values(quotesOf(context)).find((quote) => quote.sent === sent)
      const id = given ?? repeated?.id ?? randomUUID()
      const date = new Date(now()).toISOString()
      const { duedate = '' } = cart.catering ?? {}
      const former = quotesOf(context)[id]
      const answer = former?.status === status ? former.answer : undefined
      quotesOf(context)[id] = { id, date, duedate, status, remark, branchid: cart.branch ?? '', cart, sent, answer }
      context.afterwards(() => {
        const account = ownAccount(merchant, context.session)
        if (account) tellQuotes(account, context.push)
      })
      return { id, status, version: String(now()) }
    }
  const review = async (id: string, context: Context): Promise<void> => {
    await pause(merchant.pace * 6, undefined, { ref: false })
    const change = { status: 'pendingClientInput', remark: 'Avec plaisir! Pains et couverts compris.' }
    const quote = quotesOf(context)[id]
    if (quote) {
      Object.assign(quote, { status: change.status, answer: change.remark })
      // A tenth less than on the menu.
      for (const line of itemsOf(quote.cart.customers)) line.quotedprice = toFixed(toNumber(line.unitprice) * 0.9, 2)
    }
    context.push('cart/catering/quoteStatusUpdate', { id, fees, ...change })
  }

  return {
    'cart/catering.save': keep('Saved'),
    'cart/catering.submit': (datas, context) => {
      const answer = keep('pendingApproval')(datas, context)
      context.afterwards(() => void review(answer.id, context))
      return answer
    },
    // The order itself comes from the checkout, to which the customer may go twice.
    'cart/catering.order': keep('pendingClientInput'),
    'cart/catering/getQuoteDatas': ({ id }, context) => {
      const quote = quotesOf(context)[id]
      if (!quote) return undefined
      const { status, cart, answer, date } = quote
      return { id, status, products: cart, remarks: answer ? [{ remarks: answer }] : [], fees, updated: date }
    },
  }
}
