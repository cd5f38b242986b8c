import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import { branchRules } from '../../www/_modules/branchs/fcts'
import { unitsLeft } from '../../www/_modules/cart/rules/stock'
import type { OrderForm, OrderRecord, OrderStatusEvent, OrderSubmission } from '../../www/_modules/checkout/protocol'
import type { BranchRecord, Cart } from '../../www/core/records'
import { isOn } from '../../www/core/rules/flags'
import { instantIn, nowAt, partsIn, zoneOf } from '../../www/core/time/timeZones'
import { priceOrder } from '../amounts'
import type { Answers, Context } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'

type Step = Omit<OrderStatusEvent, 'id'>

/** Why an order is refused, or nothing. The branch is judged by the rules that the client judges it by. */
function refusal(
  merchant: Merchant,
  { cart, form, isAnonymous }: OrderSubmission,
  priced: Cart,
  now: number,
  customer?: string,
): { code: string; products?: string[] } | undefined {
  if (!customer && !isAnonymous) return { code: 'must_sign_in' }
  if (!form.checkout?.cc?.select) return { code: 'payment_mode_required' }
  const { branches: branchs, options } = merchant
  const rules = branchRules({
    datas: { branchs, options },
    now: (branch) => ({ now: new Date(now), clock: nowAt(branch, now) }),
    log: () => {},
  })
  const status = rules.checkStatus._init({ cart }) || undefined
  if (!status?.isEnabled || !status.isOn) return { code: 'branch_disabled' }
  if (!status.isInHours) return { code: 'branch_unavailable_at_time' }
  const branch = branchs[cart.branch ?? '']
  const ids = cart.customers.flatMap(({ items }) => items.map(({ id }) => id))
  const soldOut = ids.filter((id) => (unitsLeft({ cart, branch, options }, merchant.products[id]) ?? 0) < 0)
  const missing = priced.unavailableItems?.map(({ id }) => id) ?? []
  const products = [...new Set([...missing, ...soldOut])]
  return products.length ? { code: 'invalidProducts', products } : undefined
}

/** "creditcard" for every stored or typed card, "loyalty" for the merchant's own cards, else the method itself. */
function mediumOf({ checkout }: OrderForm): string {
  const method = checkout?.cc?.select ?? ''
  if (/^(loyalty|giftcard):/.test(method)) return 'loyalty'
  return method === 'new' || /^[\da-f-]{36}$/.test(method) ? 'creditcard' : method
}

/** "asap", or the day and the moment that the customer wants. */
function dueOf({ catering, duetime }: Cart, zone: string, now: number): { duedate: string; duedatetime: string } {
  const { duedate } = (catering ?? {}) as { duedate?: string }
  if (duedate) return { duedate: duedate.slice(0, 10), duedatetime: duedate }
  const minutes = Number.parseInt(String(duetime), 10)
  const due = Number.isNaN(minutes) ? new Date(now) : instantIn(zone, { ...partsIn(zone, now), minutes })
  const duedatetime = due.toISOString()
  return { duedate: Number.isNaN(minutes) ? 'asap' : duedatetime.slice(0, 10), duedatetime }
}

function orderOf({ cart, form, id }: OrderSubmission, now: number, zone: string, account?: Account): OrderRecord {
  const total = Number(cart.total ?? 0)
  const date = new Date(now).toISOString()
  const address =
    cart.mode === 'Delivery' ? (account?.addresses[cart.userAddress ?? ''] ?? cart.guestAddress) : undefined
  return {
    id: id ?? randomUUID(),
    orderdate: date,
    orderstatus: 'received',
    pos_orderid: '',
    branchid: cart.branch ?? '',
    mode: cart.mode ?? '',
    ...dueOf(cart, zone, now),
    amounts: {
      subTotal: Number(cart.subtotal ?? 0),
      discounts: Number(cart.discount ?? 0),
      fees: { Delivery: Number(cart.deliveryFees ?? 0) },
      taxes: cart.taxlist ?? [],
      tip: Number(cart.tip ?? 0),
      total,
    },
    total,
    payment_media: mediumOf(form),
    memos: form.checkout?.memos ?? [],
    products: cart.customers,
    statuses: [{ date, status: 'received' }],
    ...(cart.orderName && { orderName: cart.orderName }),
    ...(cart.userPhone && { phone: cart.userPhone }),
    ...(address && { addressid: address.id, address_infos: { ...address } as Record<string, string> }),
    time: now,
  }
}

/** The way of an order from the payment to the kitchen. The security code 000 is refused. */
function stepsOf({ payment_media }: OrderRecord, branch: BranchRecord | undefined, form: OrderForm): Step[] {
  const invoice = String(10_000 + Math.floor(Math.random() * 9000))
  const { newcc, existcc } = form.checkout?.cc ?? {}
  if (payment_media === 'creditcard' && [newcc?.cvv, existcc?.cvv].includes('000'))
    return [{ newStatus: 'paymentPreAuthProcessing' }, { newStatus: 'paymentPreAuthFailed', message: 'Declined (05)' }]
  const card = ['creditcard', 'loyalty', 'TPV'].includes(payment_media)
  const balance = payment_media === 'balance'
  const reserve: Step[] = card
    ? [
        { newStatus: 'paymentPreAuthProcessing' },
        { newStatus: 'paymentPreAuthProcessed', data: { txnid: `T${invoice}` } },
      ]
    : balance
      ? [{ newStatus: 'balanceCheckProcessing' }, { newStatus: 'balanceCheckCleared' }]
      : []
  const kitchen: Step[] = isOn(branch?.configs?.pos?.integrated)
    ? [
        { newStatus: 'sendingOrder' },
        { newStatus: 'xmlFileWritten' },
        { newStatus: 'xmlFileProcessed' },
        { newStatus: 'orderConfirmed', answer: { invoice, result: 'success' } },
      ]
    : [{ newStatus: 'pendingApproval' }, { newStatus: 'orderApproved', data: { eta: '35 min' } }]
  const authCode = `A${invoice}`
  const capture: Step[] = card
    ? [{ newStatus: 'paymentCaptureProcessing' }, { newStatus: 'paymentCaptureProcessed', data: { authCode } }]
    : balance
      ? [{ newStatus: 'balanceCaptureProcessing' }, { newStatus: 'balanceCaptureCleared', data: { authCode } }]
      : []
  return [...reserve, ...kitchen, ...capture, { newStatus: 'Completed', answer: { invoice, result: 'success' } }]
}

export function orderAnswers(merchant: Merchant, now: () => number): Answers {
  const orders = new Map<string, OrderRecord>()

  /** Moves an order on, step by step, until somebody cancels it. */
  const process = async (order: OrderRecord, form: OrderForm, { push }: Context): Promise<void> => {
    for (const step of stepsOf(order, merchant.branches[order.branchid], form)) {
      await pause(merchant.pace, undefined, { ref: false })
      if (order.orderstatus === 'userCanceled') return
      order.orderstatus = step.newStatus
      order.pos_orderid = step.answer?.invoice ?? order.pos_orderid
      order.statuses.push({ date: new Date(now()).toISOString(), status: step.newStatus })
      push('checkout/orderStatusUpdate', { id: order.id, ...step })
    }
    if (order.orderstatus === 'Completed') await deliver(order, push)
  }
  /** What becomes of an order once it has been accepted. */
  const deliver = async (order: OrderRecord, push: Context['push']): Promise<void> => {
    order.extendedStatuses = []
    const stages = order.mode === 'Delivery' ? ['processing', 'outForDelivery', 'delivered'] : ['processing', 'ready']
    for (const status of stages) {
      await pause(merchant.pace * 6, undefined, { ref: false })
      const stage = { status, date: new Date(now()).toISOString() }
      order.extendedStatuses.unshift(stage)
      push('orders/extendedStatusUpdate', { orderid: order.id, ...stage })
    }
  }
  /** Takes what is counted out of stock, and tells everybody who may be looking at it. */
  const take = (cart: Cart, { announce }: Context): void => {
    for (const { id = '', qty } of cart.customers.flatMap(({ items }) => items)) {
      const stock = merchant.products[id]?.stock
      if (stock?.units === undefined) continue
      stock.units -= Number(qty ?? 1)
      announce('products/stockUpdate', { id, units: stock.units })
    }
  }

  return {
    'checkout/submitOrder': (datas, context) => {
      const { session, afterwards, push } = context
      const account = merchant.accounts[session.customer ?? '']
      const cart = priceOrder(merchant, datas.cart, now(), account)
      const refused = refusal(merchant, datas, cart, now(), session.customer)
      if (refused) return { sessid: session.id, result: 'error', ...refused }
      const zone = zoneOf(merchant.branches[datas.cart.branch ?? ''])
      const order = orderOf({ ...datas, cart }, now(), zone, account)
      orders.set(order.id, order)
      if (account) account.orders[order.id] = order
      const { id: quote = '' } = datas.cart.catering ?? {}
      if (account?.quotes[quote]) {
        delete account.quotes[quote]
        push('cart/catering/quoteClosed', { id: quote })
      }
      take(datas.cart, context)
      afterwards(() => void process(order, datas.form, context))
      return { sessid: session.id, result: 'success', order: structuredClone(order) }
    },
    'checkout/retryPayment': ({ id, form, method }, context) => {
      const order = orders.get(id)
      if (!order) return { result: 'error', id }
      order.payment_media = method ?? mediumOf(form ?? {})
      context.afterwards(() => void process(order, form ?? {}, context))
      return { result: 'success', id }
    },
    'checkout/cancelOrder': ({ id }, { push }) => {
      const order = orders.get(id)
      if (!order) return undefined
      order.orderstatus = 'userCanceled'
      push('checkout/orderStatusUpdate', { id, newStatus: 'userCanceled' })
      return undefined
    },
    // Orders of the last half hour, the latest first.
    'checkout/checkLastOrder': (_datas, { session }) =>
      Object.values(merchant.accounts[session.customer ?? '']?.orders ?? {})
        .filter(({ time, orderstatus }) => orderstatus === 'Completed' && now() - time < 30 * 60_000)
        .sort((a, b) => b.time - a.time),
  }
}
