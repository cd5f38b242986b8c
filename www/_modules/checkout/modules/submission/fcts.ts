import type { BranchRecord, Cart, CartCustomer, CartItem, CustomerRecord } from '../../../../core/records'
import { addressOf, destinationOf, isBrought } from '../../../../core/rules/delivery'
import { toCents, toNumber } from '../../../../core/rules/money'
import { drop, forAddress, pick, secret } from '../../../../core/rules/ownership'
import { choicesOf } from '../../../cart/fcts'
import { copyToSend } from '../../../cart/rules/copy'
import type { KioskGuest, OrderForm, OrderRecord, OrderSubmission, SubmittedCart } from '../../protocol'
import { isFinal } from '../results/fcts'

/** Where an order is sent from. */
interface Sender {
  cart: Cart
  user: CustomerRecord | null
  branch: BranchRecord | undefined
  form: OrderForm
  isGuest: unknown
  isAnonymous: boolean
  siteID: string
  mobileApp: boolean
  version: string
  /** The kiosk, when one stands here that asks its customers who they are. */
  kiosk?: { type?: string; id?: string }
  /** Milliseconds of the device's clock: now, and when the customer came. */
  now: number
  since: number
}

/** The order as it leaves. The cart stays as it is. */
export function orderToSend(sender: Sender): OrderSubmission {
  const { form, user, kiosk, isGuest, isAnonymous, siteID, now, since } = sender
  const cart = cartToSend(sender)
  const order: OrderSubmission = {
    form,
    cart,
    isGuest,
    isAnonymous,
    siteID,
    logHistory: null,
    sessionLength: Math.floor((now - since) / 1000),
    sent: new Date(now).toISOString(),
    ...(cart.unCompletedOrder && { id: cart.unCompletedOrder }),
  }
  if (!kiosk) return order
  Object.assign(cart, { isKiosk: true, kioskType: kiosk.type, kioskID: kiosk.id })
  if (isGuest) {
    const address = destinationOf(sender.cart, user)
    order.guest = cart.guest_data = { address, infos: sender.cart.guestInfos, id: user?.id } satisfies KioskGuest
  }
  return order
}

function cartToSend({ cart, user, branch, form, mobileApp, version }: Sender): SubmittedCart {
  const copy: SubmittedCart = copyToSend(cart, user, { mobileApp, version })
  // An order that is changed keeps its name. That of a saved order which is ordered again stays with the saved one.
  const name = form.favoriteOrderName || (changedOrder(cart) && cart.orderName)
  if (name) copy.orderName = name
  else delete copy.orderName
  if (copy.guestInfos && copy.mode === 'Carryout') copy._branchInfos = branch
  return copy
}

/** The unpaid order that the cart holds with its changes. Another one that is ordered again may take its place. */
export const changedOrder = ({ oldID, unCompletedOrder: id }: Cart): string | undefined =>
  oldID && oldID !== id ? undefined : id

/** The cart of an order that its customer wants to change, on the screens of this page. */
export const cartToEdit = (sent: SubmittedCart, present: Cart): Cart => {
  const { isKiosk, kioskType, kioskID, guest_data, _branchInfos, mobileApp, version, ...cart } = structuredClone(sent)
  const { category, layoutopts } = present
  // Proofs of payment serve one try.
  drop(cart, secret)
  delete cart.unCompletedOrder
  // It has remarks of its own, whatever it was made from.
  delete cart.oldID
  return { ...pick(present, forAddress), ...cart, category, layoutopts, currentClient: 0 }
}

/** Milliseconds for which an order is expected. The server refuses one that comes later: its customer has heard of that. */
export const expected = 20_000

/**
 * Why the server can't take an order as its customer has confirmed it: it was on its way for too long, or comes to another
 * amount by now.
 */
export function misses(sent: Cart, priced: Cart, now: number): 'too_late' | 'amount_changed' | undefined {
  if (sent.clock && now - Date.parse(sent.clock.date) > expected) return 'too_late'
  return isSameAmount(sent, priced) ? undefined : 'amount_changed'
}

const isSameAmount = (one: Cart, other: Cart): boolean =>
  toCents(toNumber(one.total)) === toCents(toNumber(other.total))

/** The code of what is no longer as the customer has confirmed it. */
export function changeSince(
  confirmed: Cart,
  present: Cart,
  user: CustomerRecord | null,
): 'order_changed' | 'amount_changed' | undefined {
  const contextOf = (cart: Cart): string => {
    const { branch, mode, duetime, userAddress, catering, customers } = cart
    const address = isBrought(cart) && (addressOf(cart, user)?.id ?? userAddress)
    return [branch, mode, duetime, address, catering?.duedate, contentsOf(customers)].join('|')
  }
  if (contextOf(confirmed) !== contextOf(present)) return 'order_changed'
  return isSameAmount(confirmed, present) ? undefined : 'amount_changed'
}

/** By what an order is found among those of the server while its own answer is missing. */
export interface Trace {
  /** When it was built, by the device's clock: the server takes an order that comes again under the same time once. */
  sent: string
  /** The same moment by the server's clock, in milliseconds. */
  time: number
  /** The `time` of each earlier try to send it: one of them may have arrived after all. */
  tried?: number[]
  /** Whose order it is; an empty text where nobody has an account. */
  customer: string
  /** He has no account in which he could look it up. */
  isGuest?: true
  /** Another tab has told him whom to call about it, and has no more to do with it. */
  isLeftToGuest?: true
  branch: string
  mode: string
  contents: string
  /** All else that its customer wants: when and where, and how it is made. */
  wishes: string
  /** Ids of the orders that the customer had before it. */
  known: string[]
  /** Its id, once the server has told it, or when it is sent again after a change. */
  id?: string
  /** When it is ready, as the branch has said. */
  ready?: string
  /** Ids of the orders before it that were still on their way. */
  others?: string[]
  /**
   * How far it has come; nothing while nobody has answered for it. "lost": the server doesn't have it. "unknown": nobody
   * could tell.
   */
  reached?: 'taken' | 'ended' | 'lost' | 'unknown'
  /** The customer has put the warning away that nobody could tell. */
  isSettled?: true
}

/** Nobody knows yet whether there is such an order. */
export const isOpen = (trace: Trace | undefined): trace is Trace & { reached?: undefined } => !!trace && !trace.reached
/** Its customer was told that there is none, or that nobody could tell. */
export const isLost = (trace: Trace | undefined): trace is Trace & { reached: 'lost' | 'unknown' } =>
  trace?.reached === 'lost' || trace?.reached === 'unknown'

/** Both are for the same customer, and he wants the same. */
export const isSameOrder = (one: Trace, other: Trace): boolean =>
  (['customer', 'branch', 'mode', 'contents', 'wishes', 'id'] as const).every((field) => one[field] === other[field])

/** What an order asks for beside its products, in a few characters: remarks are nobody else's business. */
export function wishesOf({ cart, form }: Pick<OrderSubmission, 'cart' | 'form'>): string {
  const { catering, customers, duetime, guestAddress, seatingNumber, userAddress } = cart
  const items = customers.flatMap((customer) => customer.items ?? []).map(optionsOf)
  const address = isBrought(cart) && (catering?.deliveryAddress ?? guestAddress?.id ?? userAddress)
  const remarks = form.checkout?.memos?.filter(Boolean)
  const all = JSON.stringify([duetime, catering?.duedate, address, seatingNumber, remarks, items.sort()])
  let sum = 0
  for (const char of all) sum = (Math.imul(sum, 31) + char.codePointAt(0)!) | 0
  return sum.toString(36)
}

/** How a line is made, as a text by which lines are compared. */
export const optionsOf = ({ id, extras, inclusions, halfnhalf, builder, itemSummary }: CartItem): string =>
  choicesOf({ id, extras, inclusions, halfnhalf, builder, itemSummary } as Partial<Cart>)

/** What is ordered and how many, in whatever order: "id×2 …". */
export function contentsOf(customers: CartCustomer[]): string {
  const counts = new Map<string, number>()
  for (const { id, qty } of customers.flatMap(({ items }) => items ?? []))
    counts.set(id, (counts.get(id) ?? 0) + Number(qty ?? 1))
  return [...counts]
    .map(([id, count]) => `${id}×${count}`)
    .sort()
    .join(' ')
}

/** What a cart has held beyond an order since that was sent. A line that was made otherwise meanwhile is still the one that was ordered. */
export function beyond(customers: CartCustomer[], ordered: CartCustomer[]): CartCustomer[] {
  const lines = ordered.flatMap(({ items }) => items ?? []).map((item) => ({ item, count: Number(item.qty ?? 1) }))
  const rest = structuredClone(customers)
  for (const isSameLine of [(one: CartItem, other: CartItem) => optionsOf(one) === optionsOf(other), () => true])
    for (const item of rest.flatMap(({ items }) => items ?? []))
      for (const line of lines) {
        if (line.item.id !== item.id || !isSameLine(line.item, item)) continue
        const taken = Math.min(line.count, Number(item.qty ?? 1))
        line.count -= taken
        item.qty = Number(item.qty ?? 1) - taken
      }
  return rest.map((customer) => ({ ...customer, items: (customer.items ?? []).filter(({ qty }) => Number(qty) > 0) }))
}

/** Milliseconds by which the clocks of device and server may differ: they are compared only now and then. */
const slack = 120_000
/** Milliseconds by which they differ at most when they were compared just before. */
const drift = 5000

const hasFailed = ({ orderstatus }: OrderRecord): boolean =>
  isUnpaid({ orderstatus }) || (isFinal(orderstatus) && orderstatus !== 'Completed')

/** When the latest step of an order was, in milliseconds. */
const lastStepOf = ({ orderdate, statuses = [] }: OrderRecord): number =>
  Math.max(...[orderdate, ...statuses.map(({ date }) => date)].map((date) => Date.parse(date)).filter(Number.isFinite))

/** The order was placed at about the time of one of these tries. */
const isOneOf = (tried: number[], { orderdate }: OrderRecord): boolean =>
  tried.some((time) => Math.abs(Date.parse(orderdate) - time) <= slack)

/**
 * An order that leaves once more because nobody could tell what had become of it. For the server it is the same one; what has
 * turned up since the first try may be just that.
 */
export function sentAgain(trace: Trace, former: Trace, orders: OrderRecord[]): Trace {
  const tried = [...(former.tried ?? []), former.time]
  const found = orders.filter((order) => !former.known.includes(order.id) && isOneOf(tried, order)).map(({ id }) => id)
  const known = new Set([...former.known, ...trace.known.filter((id) => !found.includes(id))])
  return { ...trace, sent: former.sent, tried, known: [...known] }
}

/** Finds the order among those that the server knows of. */
export function orderOf(trace: Trace, orders: OrderRecord[]): OrderRecord | undefined {
  const { id, reached } = trace
  const own = orders.find(({ sent }) => sent === trace.sent)
  if (own) return own
  if (id) {
    const order = orders.find((one) => one.id === id)
    const isKnown = reached === 'taken' || reached === 'ended'
    // While it is on its way with its changes, the server still has it as it was before, with its former card refused.
    return order && (isKnown || !isUnpaid(order) || isAnswer(trace, order)) ? order : undefined
  }
  const isSince = ({ orderdate }: OrderRecord): boolean => Date.parse(orderdate) >= trace.time - slack
  const [first = trace.time] = trace.tried ?? []
  return orders.find(
    (order) =>
      !order.sent &&
      !trace.known.includes(order.id) &&
      // What had failed by then is another one. What went through is known, or may be this one by a clock that is off.
      (!hasFailed(order) || lastStepOf(order) >= first - drift) &&
      (isSince(order) || isOneOf(trace.tried ?? [], order)) &&
      order.branchid === trace.branch &&
      order.mode === trace.mode &&
      contentsOf(order.products) === trace.contents,
  )
}

/** An unpaid order is the one that has been sent, and not what it was before: where the server doesn't say so, by what happened since. */
const isAnswer = (trace: Trace, order: OrderRecord): boolean =>
  !order.sent && contentsOf(order.products) === trace.contents && lastStepOf(order) > trace.time

/** The payment has failed, and the customer may try otherwise, change the order or let it go. */
export const isUnpaid = ({ orderstatus }: Pick<OrderRecord, 'orderstatus'>): boolean =>
  ['paymentPreAuthFailed', 'paymentDataDecryptionFailed', 'balanceCheckFailed'].includes(orderstatus)
