import type { BranchRecord, Cart, CartCustomer, CustomerRecord } from '../../../../core/records'
import { copyToSend } from '../../../cart/rules/copy'
import type { KioskGuest, OrderForm, OrderRecord, OrderSubmission, SubmittedCart } from '../../protocol'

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
    const { guestAddress, guestInfos, userAddress } = sender.cart
    const address = guestAddress ?? user?.addresses?.[userAddress ?? '']
    order.guest = cart.guest_data = { address, infos: guestInfos, id: user?.id } satisfies KioskGuest
  }
  return order
}

function cartToSend({ cart, branch, mobileApp, version }: Sender): SubmittedCart {
  const copy: SubmittedCart = copyToSend(cart, { mobileApp, version })
  if (copy.guestInfos && copy.mode === 'Carryout') copy._branchInfos = branch
  return copy
}

/** The cart of an order that its customer wants to change, on the screens of this page. */
export const cartToEdit = (sent: SubmittedCart, present: Cart, id: string): Cart => {
  const { isKiosk, kioskType, kioskID, guest_data, _branchInfos, mobileApp, version, ...cart } = structuredClone(sent)
  const { category, layoutopts } = present
  // Proofs of payment serve one try.
  delete cart.stripePayment
  delete cart.paypalPayment
  return { ...cart, category, layoutopts, currentClient: 0, unCompletedOrder: id }
}

/** What there is to know an order by that nobody has answered for. */
export interface Trace {
  /** When it was built, by the device's clock: the server takes an order that comes again under the same time once. */
  sent: string
  /** The same moment by the server's clock, in milliseconds. */
  time: number
  /** Such moments of its former tries: one of them may have arrived after all. */
  tried?: number[]
  /** Whose order it is; an empty text where nobody has an account. */
  customer: string
  branch: string
  mode: string
  contents: string
  /** The orders that were there before it. */
  known: string[]
  /** Its id, once the server has told it, or when it is sent again after a change. */
  id?: string
  /** The server has taken it. */
  isTaken?: boolean
  /** Nothing more becomes of it: after a reload its customer sees the end again, and nothing else happens again. */
  hasEnded?: boolean
  /** Nobody has found it at the server, or could tell. */
  isLost?: boolean
}

/** What one customer orders at one place in one way. */
export const isSameOrder = (one: Trace, other: Trace): boolean =>
  (['customer', 'branch', 'mode', 'contents', 'id'] as const).every((field) => one[field] === other[field])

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

/** The clocks of device and server are compared now and then only. */
const slack = 120_000

/** The order may be one of these tries. */
const isOneOf = (tried: number[], { orderdate }: OrderRecord): boolean =>
  tried.some((time) => Math.abs(Date.parse(orderdate) - time) <= slack)

/**
 * An order that leaves once more because nobody could tell what had become of it. For the server it is the same one; what has
 * turned up since the first try may be just that.
 */
export function sentAgain(trace: Trace, former: Trace, orders: OrderRecord[]): Trace {
  const tried = [...(former.tried ?? []), former.time]
  const found = orders.filter((order) => !former.known.includes(order.id) && isOneOf(tried, order)).map(({ id }) => id)
  return { ...trace, sent: former.sent, tried, known: trace.known.filter((id) => !found.includes(id)) }
}

/** Finds the order among those that the server knows of. */
export function orderOf(trace: Trace, orders: OrderRecord[]): OrderRecord | undefined {
  const isSince = ({ orderdate }: OrderRecord): boolean => Date.parse(orderdate) >= trace.time - slack
  if (trace.id)
    return orders.find((order) => order.id === trace.id && (trace.isTaken || isSince(order) || !isUnpaid(order)))
  return orders.find(
    (order) =>
      !trace.known.includes(order.id) &&
      (isSince(order) || isOneOf(trace.tried ?? [], order)) &&
      order.branchid === trace.branch &&
      order.mode === trace.mode &&
      contentsOf(order.products) === trace.contents,
  )
}

/** The payment has failed, and the customer may try otherwise, change the order or let it go. */
export const isUnpaid = ({ orderstatus }: Pick<OrderRecord, 'orderstatus'>): boolean =>
  ['paymentPreAuthFailed', 'paymentDataDecryptionFailed', 'balanceCheckFailed'].includes(orderstatus)
