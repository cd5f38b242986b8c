import type { CartCustomer } from '../../../core/records'
import { toCents, toNumber } from '../../../core/rules/money'
import { listOf, maybe, text, texts, whole } from '../../../core/rules/whole'
import type { Sums } from '../../cart/rules/amountLines'
import type { OrderRecord, OrderStatusEvent } from '../protocol'

const customersOf = listOf(
  whole<CartCustomer>({
    crow: toNumber,
    // What has no product can't be shown, counted or ordered again.
    items: (items) => listOf(whole<CartCustomer['items'][number]>({ id: text }))(items).filter(({ id }) => id),
  }),
)

/** What there is to say of a step. */
const details = {
  code: maybe(text),
  message: maybe(text),
  data: maybe(whole({ txnid: maybe(text), authCode: maybe(text), eta: maybe(text), message: maybe(text) })),
  answer: maybe(whole({ invoice: maybe(text), result: maybe(text), message: maybe(text) })),
}

/** An order as it comes from the server: only its number, its mode and the means of payment are sure to be there. */
export const readOrder = whole<OrderRecord>({
  id: text,
  orderdate: text,
  sent: maybe(text),
  orderstatus: text,
  pos_orderid: maybe(text),
  branchid: text,
  mode: text,
  duedate: maybe(text),
  duedatetime: maybe(text),
  duetime: maybe(text),
  amounts: whole<OrderRecord['amounts']>({ taxes: listOf(whole({ code: text, ratetext: text, amount: toNumber })) }),
  payment_media: text,
  memos: maybe(texts),
  remark: maybe(text),
  products: customersOf,
  statuses: listOf(whole({ date: text, status: text, ...details })),
  extendedStatuses: maybe(listOf(whole({ status: text, date: text }))),
  orderName: maybe(text),
  addressid: maybe(text),
  time: toNumber,
  attachments: maybe(listOf(whole({ id: text, serial: text, name: text }))),
})

/** The orders of a list, or by their ids. One without an id can't be told from the others. */
export const readOrders = (orders: unknown): OrderRecord[] => listOf(readOrder)(orders).filter(({ id }) => id)

/** What an order comes to, line by line in `amountLines`. Its tip is a part of its total. */
export function sumsOf({ amounts, total }: Pick<OrderRecord, 'amounts' | 'total'>): Sums {
  const { subTotal: subtotal, fees, discounts: discount, taxes: taxlist, tip, amntPaid: paid } = amounts
  const isTold = total !== undefined || amounts.total !== undefined
  const whole = isTold ? toCents(total ?? toNumber(amounts.total) + toNumber(tip)) : undefined
  const due = toNumber(paid) > 0 ? toCents(toNumber(whole) - toNumber(paid)) : undefined
  return { ...amounts, subtotal, deliveryFees: fees?.Delivery, discount, taxlist, tip, total: whole, paid, due }
}

/** A step of an order. */
export const readStep = whole<OrderStatusEvent>({
  id: text,
  newStatus: text,
  ...details,
})
