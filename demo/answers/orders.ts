import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import { branchRules } from '../../www/_modules/branchs/fcts'
import { unitsLeft } from '../../www/_modules/cart/rules/stock'
import { takesTips } from '../../www/_modules/cart/rules/tip'
import { mediumOf } from '../../www/_modules/checkout/fcts'
import { misses } from '../../www/_modules/checkout/modules/submission/fcts'
import type { OrderForm, OrderRecord, OrderSubmission, TypedCard } from '../../www/_modules/checkout/protocol'
import { isTaken, isTipped, paymentModel, typedTip } from '../../www/_modules/checkout/rules/payment'
import type { Cart } from '../../www/core/records'
import { destinationOf, isServed } from '../../www/core/rules/delivery'
import { isOn } from '../../www/core/rules/flags'
import { toCents, toNumber } from '../../www/core/rules/money'
import { instantIn, nowAt, partsIn, zoneOf } from '../../www/core/time/timeZones'
import { priceOrder } from '../amounts'
import type { Answers, Context } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'
import type { BookedOrder } from '../merchant/orders'
import { quotedCart, recallQuote, tellQuotes } from './catering'
import { ownAccount } from './mine'
import { keepCard } from './wallet'
import { type Step, stepsOf, ways } from './ways'

/** Where an order has ended, or waits for its customer. */
const hasEnded = ({ orderstatus }: OrderRecord): boolean => /Completed|anceled|Rejected|Failed/.test(orderstatus)
/** Its customer may pay otherwise, change it or let it go. */
const isUnpaid = ({ orderstatus }: OrderRecord): boolean =>
  ['paymentPreAuthFailed', 'paymentDataDecryptionFailed', 'balanceCheckFailed'].includes(orderstatus)

/** The new card that an order is paid with, where its customer wants to keep it. */
const cardToKeep = ({ checkout: { cc } = {} }: OrderForm = {}): TypedCard | undefined =>
  cc?.select === 'new' && isOn(cc.newcc?.save) ? cc.newcc : undefined

/** What pays: a payment service has to have answered for it. */
const paidBy = (method: string | undefined, cart: Partial<Cart> = {}): unknown =>
  method === 'stripe' ? cart.stripePayment : method === 'paypal' ? cart.paypalPayment : method

/** Why an order is refused, or nothing. The branch is judged by the rules that the client judges it by. */
function refusal(
  merchant: Merchant,
  { cart, form, isAnonymous }: OrderSubmission,
  priced: Cart,
  now: number,
  customer?: string,
): { code: string; products?: string[] } | undefined {
  if (!customer && !isAnonymous) return { code: 'must_sign_in' }
  if (!paidBy(form.checkout?.cc?.select, cart)) return { code: 'payment_mode_required' }
  const { branches: branchs, options } = merchant
  const rules = branchRules({
    datas: { branchs, options },
    now: (branch) => ({ now: new Date(now), clock: nowAt(branch, now) }),
    log: () => {},
  })
  const status = rules.checkStatus._init({ cart }) || undefined
  if (!status?.isEnabled || !status.isOn) return { code: 'branch_disabled' }
  if (!status.isInHours) return { code: 'branch_unavailable_at_time' }
  const address = destinationOf(cart, { addresses: merchant.accounts[customer ?? '']?.addresses })
  const branch = branchs[cart.branch ?? '']
  const isShop = options.mode === 'retail'
  if (cart.mode === 'Delivery' && !(address && isServed({ cart, branch, address, options, isShop })))
    return { code: 'invalid_address' }
  const nobodys = { user: null, loyaltyCards: [], points: 0, modes: [], isAnonymous: !!isAnonymous }
  const offer = paymentModel({ ...nobodys, options, branch, cart, isKiosk: !!cart.isKiosk, isRetail: isShop })
  if (!isTaken(form.checkout?.cc?.select ?? '', offer)) return { code: 'payment_mode_not_available' }
  const ids = cart.customers.flatMap(({ items }) => items.map(({ id }) => id))
  const soldOut = ids.filter((id) => (unitsLeft({ cart, branch, options }, merchant.products[id]) ?? 0) < 0)
  const missing = priced.unavailableItems?.map(({ id }) => id) ?? []
  const products = [...new Set([...missing, ...soldOut])]
  if (products.length) return { code: 'invalidProducts', products }
  const code = misses(cart, priced, now)
  return code && { code }
}

/** "asap", or the day and the moment that the customer wants. */
function dueOf(
  { catering, duetime }: Cart,
  zone: string,
  now: number,
): Pick<OrderRecord, 'duedate' | 'duedatetime' | 'duetime'> {
  const { duedate } = (catering ?? {}) as { duedate?: string }
  if (duedate) return { duedate: duedate.slice(0, 10), duedatetime: duedate }
  const minutes = Number.parseInt(String(duetime), 10)
  if (Number.isNaN(minutes)) return { duedate: 'asap', duedatetime: new Date(now).toISOString() }
  const duedatetime = instantIn(zone, { ...partsIn(zone, now), minutes }).toISOString()
  return { duedate: duedatetime.slice(0, 10), duedatetime, duetime: String(minutes) }
}

function orderOf({ cart, form, id, sent }: OrderSubmission, now: number, zone: string, account?: Account): OrderRecord {
  const [total, tip] = [Number(cart.total ?? 0), Number(cart.tip ?? 0)]
  const date = new Date(now).toISOString()
  const address = destinationOf(cart, account ? { addresses: account.addresses } : null)
  return {
    id: id ?? randomUUID(),
    orderdate: date,
    sent,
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
      tip,
      total: toCents(total - tip),
    },
    total,
    payment_media: mediumOf(form.checkout?.cc?.select),
    memos: form.checkout?.memos ?? [],
    products: cart.customers,
    statuses: [{ date, status: 'received' }],
    ...(cart.catering?.remark && { remark: cart.catering.remark }),
    ...(cart.orderName && { orderName: cart.orderName }),
    ...(cart.userPhone && { phone: cart.userPhone }),
    // Where and how it is handed over, for whoever looks it up again.
    ...(cart.mode === 'Inhouse' && {
      inhouse_config: cart.inhouse_config,
      seatingLabel: cart.seatingLabel,
      seatingNumber: cart.seatingNumber,
    }),
    ...(cart.shipping?.selection && { shipping: cart.shipping }),
    ...(address && { addressid: address.id, address_infos: { ...address } as Record<string, string> }),
    time: now,
  }
}

export function orderAnswers(merchant: Merchant, now: () => number): Answers {
  const { book } = merchant
  const isGuests = ({ customer = '' }: BookedOrder): boolean => merchant.accounts[customer]?.record.type === 'guest'
  /**
   * The orders of whoever asks, the latest first. At a kiosk nobody has an account. A guest who signs in still has to pay for what he
   * has ordered.
   */
  const ordersOf = ({ session }: Context): BookedOrder[] =>
    Object.values(book)
      .filter(
        (one) =>
          (session.customer && one.customer === session.customer) ||
          (one.session === session.id && (!session.customer || isGuests(one))),
      )
      .sort((a, b) => b.order.time - a.order.time)

  /** Moves an order on, step by step, until something else happens to it. */
  const process = async (booked: BookedOrder, steps: Step[], context: Context): Promise<void> => {
    const { push } = context
    const { order } = booked
    const run = ++booked.run
    // Its window has taken the payment.
    if (['stripe', 'paypal'].includes(order.payment_media)) order.amounts.amntPaid = toCents(order.total)
    for (const { paces = 1, ...step } of steps) {
      await pause(merchant.pace * paces, undefined, { ref: false })
      if (booked.run !== run) return
      if (['paymentPreAuthProcessed', 'balanceCaptureCleared'].includes(step.newStatus)) charge(booked)
      if (step.newStatus === 'paymentPreAuthProcessed') keep(booked, push)
      order.orderstatus = step.newStatus
      if (hasEnded(order) && order.orderstatus !== 'Completed') giveBack(booked, context)
      if (step.newStatus === 'Completed') useUp(booked)
      order.pos_orderid = step.answer?.invoice ?? order.pos_orderid
      const { newStatus: status, ...details } = step
      order.statuses.push({ date: new Date(now()).toISOString(), status, ...details })
      push('checkout/orderStatusUpdate', { id: order.id, ...step })
    }
    if (order.orderstatus === 'Completed') await deliver(order, push)
  }
  const useUp = ({ customer = '', promos }: BookedOrder): void => {
    for (const id of promos) if (merchant.accounts[customer]) merchant.accounts[customer].usedPromos[id] = true
  }
  const charge = (booked: BookedOrder): void => {
    booked.charges++
    // The rest of a deposit is paid on reception.
    booked.order.amounts.amntPaid = toCents(toNumber(booked.order.total) * booked.part)
    const account = merchant.accounts[booked.customer ?? '']
    if (account && booked.order.payment_media === 'balance')
      account.balance = toCents(account.balance - toCents(booked.order.total))
  }
  /** The steps that an order takes from here on. */
  const wayOf = ({ order, customer }: BookedOrder, form: OrderForm): Step[] => {
    const balance = merchant.accounts[customer ?? '']?.balance ?? 0
    return stepsOf({
      order,
      branch: merchant.branches[order.branchid],
      form,
      balance,
      isShop: merchant.options.mode === 'retail',
    })
  }
  /** A card that is good stays with its customer, if he wants it to. */
  const keep = (booked: BookedOrder, push: Context['push']): void => {
    const account = merchant.accounts[booked.customer ?? '']
    if (!account || !booked.keeps || isGuests(booked)) return
    keepCard(account, booked.keeps)
    delete booked.keeps
    push('account/getCards', account.cards)
  }
  /** Another try to pay brings its own tip. */
  const tipAnew = (order: OrderRecord, method: string | undefined, form?: OrderForm): void => {
    const { amounts, branchid } = order
    const isTaken = isTipped(method) && takesTips(merchant.branches[branchid], merchant.options.mode === 'retail')
    amounts.tip = isTaken ? (typedTip(form?.checkout?.amount?.tip) ?? 0) : 0
    order.total = toCents(toNumber(amounts.total) + amounts.tip)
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
  /** Takes the quotation of an order out of the customer's list: nobody orders it once more. */
  const holdQuote = ({ customer = '', quote }: BookedOrder, { reach }: Context): void => {
    const { quotes } = merchant.accounts[customer] ?? {}
    if (!quote || !quotes?.[quote.id]) return
    delete quotes[quote.id]
    reach('cart/catering/quoteClosed', { id: quote.id })
  }
  /** The order doesn't go on, or not as it was paid: its quotation can be ordered again. */
  const giveBack = ({ customer = '', quote }: BookedOrder, { reach }: Context): void => {
    const account = merchant.accounts[customer]
    if (!quote || !account || account.quotes[quote.id]) return
    account.quotes[quote.id] = quote
    tellQuotes(account, reach)
  }
  const cancel = (booked: BookedOrder, context: Context): void => {
    const { order } = booked
    booked.run++
    order.orderstatus = 'userCanceled'
    order.statuses.push({ date: new Date(now()).toISOString(), status: 'userCanceled' })
    take(order.products, -1, context)
  }
  /** Takes what is counted out of stock, or puts it back, and tells everybody who may be looking at it. */
  const take = (customers: Cart['customers'], sign: 1 | -1, { announce }: Context): void => {
    for (const { id = '', qty } of customers.flatMap(({ items }) => items)) {
      const stock = merchant.products[id]?.stock
      if (stock?.units === undefined) continue
      stock.units -= sign * Number(qty ?? 1)
      announce('products/stockUpdate', { id, units: stock.units })
    }
  }

  return {
    'checkout/submitOrder': (datas, context) => {
      const { session, afterwards } = context
      const own = ordersOf(context)
      // One order for what was built once, however often it comes.
      const repeated = datas.sent && own.find(({ sent }) => sent === datas.sent)
      if (repeated) return { sessid: session.id, result: 'success', order: structuredClone(repeated.order) }
      const edited = own.find(({ order }) => order.id === datas.id)
      if (datas.id && !(edited && isUnpaid(edited.order)))
        return { sessid: session.id, result: 'error', code: edited ? 'order_already_completed' : 'invalid_order_id' }
      const way = ways[merchant.way]
      if (way?.refusal) return { sessid: session.id, result: 'error', code: way.refusal }

      const account = ownAccount(merchant, session)
      if (edited) take(edited.order.products, -1, context)
      const tip = isTipped(datas.form.checkout?.cc?.select) ? datas.cart.tip : 0
      const quoted = quotedCart(merchant, datas.cart, now(), account)
      const submitted = typeof quoted === 'string' ? datas : { ...datas, cart: quoted }
      const cart = priceOrder(merchant, { ...submitted.cart, tip }, now(), account)
      const refused =
        refusal(merchant, submitted, cart, now(), session.customer) ??
        (typeof quoted === 'string' ? { code: quoted } : undefined)
      if (refused) {
        if (edited) take(edited.order.products, 1, context)
        // The customer's page has missed what has become of his quotation.
        if (typeof quoted === 'string') afterwards(() => recallQuote(datas.cart, context, account))
        return { sessid: session.id, result: 'error', ...refused }
      }
      const zone = zoneOf(merchant.branches[datas.cart.branch ?? ''])
      const order = orderOf({ ...datas, cart }, now(), zone, account)
      const { sent } = datas
      const promos = Object.keys(cart.promos ?? {})
      const booked: BookedOrder = {
        order,
        sent,
        session: session.id,
        customer: session.customer,
        run: 0,
        charges: 0,
        part: cart.useDeposit ? toNumber(cart.depositpct) / 100 : 1,
        promos,
        keeps: cardToKeep(datas.form),
        quote: cart.mode === 'Catering' ? account?.quotes[cart.catering?.id ?? ''] : undefined,
      }
      // An unpaid order of the same quotation gives way, wherever its customer has left it.
      const { quote } = booked
      const former = own.filter((one) => quote && one.quote === quote && isUnpaid(one.order) && one !== edited)
      for (const one of former) {
        cancel(one, context)
        context.reach('checkout/orderStatusUpdate', { id: one.order.id, newStatus: 'userCanceled' })
      }
      holdQuote(booked, context)
      book[order.id] = booked
      if (account) account.orders[order.id] = order
      take(datas.cart.customers, 1, context)
      const usual = wayOf(booked, datas.form)
      afterwards(() => void process(booked, way?.turn?.(usual) ?? usual, context))
      return { sessid: session.id, result: 'success', order: structuredClone(order) }
    },
    // What stopped the first try is no longer in the way of the next one, but for a card that is always declined.
    'checkout/retryPayment': ({ id, form, cart, method }, context) => {
      const booked = ordersOf(context).find(({ order }) => order.id === id)
      if (!booked) return { result: 'invalid_order_id', id }
      const { order } = booked
      if (order.orderstatus === 'Completed') return { result: 'order_already_completed', id }
      if (!isUnpaid(order)) return { result: 'success', id }
      const chosen = method ?? form?.checkout?.cc?.select
      if (!paidBy(chosen, cart)) return { result: 'payment_mode_required', id }
      order.payment_media = mediumOf(chosen)
      tipAnew(order, chosen, form)
      booked.keeps = cardToKeep(form)
      order.orderstatus = 'received'
      holdQuote(booked, context)
      context.afterwards(() => void process(booked, wayOf(booked, form ?? {}), context))
      return { result: 'success', id }
    },
    'checkout/cancelOrder': ({ id }, context) => {
      const booked = ordersOf(context).find(({ order }) => order.id === id)
      if (!booked) return undefined
      const { order } = booked
      if (!hasEnded(order) || isUnpaid(order)) {
        cancel(booked, context)
        giveBack(booked, context)
      }
      context.push('checkout/orderStatusUpdate', { id, newStatus: order.orderstatus })
      return undefined
    },
    // What the customer may have forgotten that he has: it is on its way or was completed in the last half hour.
    'checkout/checkLastOrder': (_datas, context) =>
      ordersOf(context).flatMap(({ order }) =>
        now() - order.time < 30 * 60_000 && (order.orderstatus === 'Completed' || !hasEnded(order))
          ? [structuredClone(order)]
          : [],
      ),
  }
}
