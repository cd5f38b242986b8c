import type {
  OrderForm,
  OrderRecord,
  OrderStatusEvent,
  OrderSubmission,
  SentOrder,
  SubmittedCart,
} from '../../protocol'
import { isFinal, type ToldStep, toldSteps } from '../results/fcts'
import { isUnpaid, type Trace } from '../submission/fcts'

// An order on its way is one record, which says how far it has come and holds what belongs to that. It changes in `next`
// and nowhere else; what other modules may read of it follows from it.

/** What the customer has asked for once the server had his order. */
export type Asked = 'retryPayment' | 'cancelOrder'

/** No order is on its way. */
interface None {
  state: 'none'
  /** The latest order, when the server didn't have it or nobody could tell. */
  lost?: Trace
  /** Id of the unpaid order that the cart is to replace. */
  replaces?: string
}

/** The customer has confirmed the order. It still waits for the device's position. */
export interface Leaving {
  state: 'leaving'
  /** The order as he confirmed it. */
  order: OrderSubmission
  /** The state of the order before it, which still follows its own events. */
  former: Journey
}

/** It has left, and nobody has answered for it: "inDoubt" when that takes long, or since the page was loaded anew. */
export interface Sent {
  state: 'sent' | 'inDoubt'
  trace: Trace
  request?: SentOrder
  cart?: SubmittedCart
  isBusy: boolean
  /** Steps of orders whose id isn't known here: those of this order may come before the answer that tells its id. */
  early: ToldStep[]
}

/** The server has it. "ended": nothing more becomes of it. */
export interface Taken {
  state: 'taken' | 'ended'
  trace?: Trace
  order: OrderRecord
  /** The steps that it has taken so far. */
  told: ToldStep[]
  /** The last request that carried it or a try to pay it. After a reload nobody knows it any more. */
  request?: SentOrder
  /** What was ordered, for a customer who wants to change it. */
  cart?: SubmittedCart
  /** The server works at it or at a try to pay: no page loads anew, and no other order leaves. */
  isBusy: boolean
  asked?: Asked
  /** Its customer is changing it. */
  isReplaced?: boolean
  /** What its end sets off has been done: when the order is drawn again, that isn't repeated. */
  isPast?: boolean
  /** Its customer has seen it as it stands. */
  isSeen?: boolean
}

export type Journey = None | Leaving | Sent | Taken

export type JourneyEvent =
  | { type: 'confirm'; order: OrderSubmission }
  /** The confirmed order isn't sent after all. */
  | { type: 'stay' }
  | { type: 'send'; trace: Trace; request: OrderSubmission }
  /** The answer is late. */
  | { type: 'doubt' }
  /** The page has found the trace of an order that another one has sent. */
  | { type: 'recall'; trace: Trace }
  | { type: 'take'; order: OrderRecord }
  | { type: 'refuse' }
  | { type: 'lose'; fate: 'lost' | 'unknown' }
  | { type: 'step'; told: ToldStep }
  /** The server has told the whole order anew. */
  | { type: 'renew'; order: OrderRecord }
  | { type: 'ask'; asked: Asked; form?: OrderForm; medium?: string; amounts?: { total: number; tip: number } }
  /** The request of `ask` wasn't sent, or was refused. */
  | { type: 'unask' }
  /** The customer changes an unpaid order. */
  | { type: 'replace' }
  /** The cart no longer replaces an unpaid order: it is a new one. */
  | { type: 'detach' }
  /** The customer has been told of the order that was lost, and wants another one. */
  | { type: 'forgetLost' }
  /** The form of the next order shows. */
  | { type: 'begin' }
  /** What its steps set off has been done; `isSeen` when the customer was looking at the order. */
  | { type: 'done'; isSeen: boolean }
  /** It takes too long: the customer may order again before there is an answer. */
  | { type: 'tire' }
  /** All that there was to do for it is done. */
  | { type: 'release' }
  | { type: 'forget' }

const nothing: Journey = { state: 'none' }

export const isAnswered = (journey: Journey): journey is Taken => journey.state === 'taken' || journey.state === 'ended'
export const isAwaited = (journey: Journey): journey is Sent => journey.state === 'sent' || journey.state === 'inDoubt'

/** Leads from one state of an order to the next. An event that means nothing in a state leaves it as it is. */
export function next(journey: Journey, event: JourneyEvent): Journey {
  if (event.type === 'forget') return nothing
  if (journey.state === 'leaving') return nextOfLeaving(journey, event)
  if (event.type === 'confirm')
    return isAwaited(journey) || isBusy(journey) ? journey : { state: 'leaving', order: event.order, former: journey }
  if (event.type === 'recall')
    return isAwaited(journey) ? journey : { state: 'inDoubt', trace: event.trace, isBusy: false, early: [] }
  if (event.type === 'take') return taken(journey, event.order)
  if (isAwaited(journey)) return nextOfSent(journey, event)
  if (isAnswered(journey)) return nextOfTaken(journey, event)
  if (event.type === 'forgetLost') return { ...journey, lost: undefined }
  return event.type === 'detach' ? { ...journey, replaces: undefined } : journey
}

function nextOfLeaving(journey: Leaving, event: JourneyEvent): Journey {
  if (event.type === 'stay') return journey.former
  if (event.type === 'confirm' || event.type === 'recall') return journey
  if (event.type !== 'send') return { ...journey, former: next(journey.former, event) }
  const { trace, request } = event
  const { cart } = request
  return { state: 'sent', trace, request: sentOrder(request), cart, isBusy: true, early: [] }
}

function nextOfSent(journey: Sent, event: JourneyEvent): Journey {
  const { id, reached } = journey.trace
  switch (event.type) {
    case 'doubt':
      return { ...journey, state: 'inDoubt' }
    case 'tire':
      return { ...journey, isBusy: false }
    case 'step':
      return { ...journey, early: [...journey.early, event.told] }
    // The next try is still for the order that is being changed.
    case 'refuse':
      return { state: 'none', replaces: id }
    case 'lose':
      // The server had this order before: it has only left the list of the latest ones.
      return reached ? nothing : { state: 'none', replaces: id, lost: { ...journey.trace, reached: event.fate } }
    case 'release':
      return nothing
    default:
      return journey
  }
}

function taken(journey: Journey, order: OrderRecord): Taken {
  const known = isAwaited(journey) ? journey : undefined
  const trace = known?.trace ?? (journey.state === 'none' ? journey.lost : undefined)
  const { early = [], request, cart } = known ?? {}
  const told = withEarly(toldSteps(order), order, early)
  const hasEnded = trace?.reached === 'ended' || told.some(({ event }) => isFinal(event.newStatus))
  return {
    state: hasEnded ? 'ended' : 'taken',
    trace: trace && { ...trace, id: order.id },
    order: { ...order, orderstatus: told.at(-1)?.event.newStatus ?? order.orderstatus },
    told,
    request,
    cart,
    isBusy: !hasEnded && !isUnpaid(order) && !!known?.isBusy,
    isPast: trace?.reached === 'ended',
    isSeen: trace?.reached === 'ended',
  }
}

/** Steps may have come before the order that they belong to. */
function withEarly(told: ToldStep[], { id }: OrderRecord, early: ToldStep[]): ToldStep[] {
  const known = new Set(told.map(({ event }) => event.newStatus))
  return [...told, ...early.filter(({ event }) => event.id === id && !known.has(event.newStatus))]
}

function nextOfTaken(journey: Taken, event: JourneyEvent): Journey {
  switch (event.type) {
    case 'step':
      return stepped(journey, event.told)
    case 'renew': {
      // A record without a status has nothing to tell.
      const isTold = !!event.order.orderstatus
      const order = isTold ? event.order : journey.order
      const told = isTold ? toldSteps(order) : journey.told
      const hasEnded = journey.state === 'ended' || told.some(({ event: step }) => isFinal(step.newStatus))
      const state = hasEnded ? 'ended' : 'taken'
      return {
        ...journey,
        state,
        order,
        told,
        asked: undefined,
        isBusy: journey.isBusy && !hasEnded && !isUnpaid(order),
        isReplaced: journey.isReplaced && canChange(order),
      }
    }
    case 'ask': {
      const { asked, form, medium, amounts } = event
      const { id } = journey.order
      const request = form && sentOrder({ id, form })
      const order = { ...journey.order, ...(medium && { payment_media: medium }) }
      if (amounts) {
        const { total, tip } = amounts
        Object.assign(order, { total, amounts: { ...order.amounts, tip } })
      }
      return { ...journey, order, asked, request: request ?? journey.request, isBusy: asked === 'retryPayment' }
    }
    case 'unask':
      return { ...journey, asked: undefined, isBusy: false }
    case 'replace':
      return { ...journey, isReplaced: true }
    case 'detach':
      return { ...journey, isReplaced: false }
    case 'begin':
      return { ...journey, request: undefined }
    case 'done': {
      const [isPast, isSeen] = [journey.state === 'ended', journey.isSeen || event.isSeen]
      return isPast === journey.isPast && isSeen === journey.isSeen ? journey : { ...journey, isPast, isSeen }
    }
    case 'tire':
      return { ...journey, isBusy: false }
    case 'release':
      return { ...journey, state: 'ended', request: undefined, asked: undefined, isReplaced: false, isBusy: false }
    default:
      return journey
  }
}

/** Once somebody has paid for an order, it can't be changed any more. A payment that is being tried may still fail. */
const canChange = (order: OrderRecord): boolean =>
  isUnpaid(order) ||
  ['received', 'paymentSelectedMedia', 'paymentPreAuthProcessing', 'balanceCheckProcessing'].includes(order.orderstatus)

function stepped(journey: Taken, told: ToldStep): Taken {
  const { event } = told
  // The end of an order is told once, however often it is heard of.
  if (journey.state === 'ended' && event.newStatus === journey.order.orderstatus) return journey
  const order = { ...journey.order, orderstatus: event.newStatus }
  if (event.answer?.invoice) order.pos_orderid = event.answer.invoice
  // The branch takes no cards just now: the customer pays on reception.
  if (event.newStatus === 'paymentNotProcessed' && event.code === 'processing_not_enabled') order.payment_media = 'card'
  const hasEnded = journey.state === 'ended' || isFinal(event.newStatus)
  const isOpen = !hasEnded && !isUnpaid(order)
  return {
    ...journey,
    state: hasEnded ? 'ended' : 'taken',
    order,
    told: [...journey.told, told],
    asked: undefined,
    isBusy: journey.isBusy && isOpen,
    isReplaced: journey.isReplaced && canChange(order),
    isPast: false,
    isSeen: false,
  }
}

// ---- what others may read

/** The order that the page follows: meanwhile another one may be about to leave. */
export function followedIn(journey: Journey): Taken | undefined {
  if (journey.state === 'leaving') return followedIn(journey.former)
  return isAnswered(journey) ? journey : undefined
}

/** An order, or a try to pay it, is with the server. */
export const isBusy = (journey: Journey): boolean =>
  journey.state === 'leaving' ? isBusy(journey.former) : journey.state !== 'none' && journey.isBusy

/** The last request that carried an order. */
export function requestOf(journey: Journey): SentOrder | undefined {
  if (journey.state === 'none') return undefined
  return journey.state === 'leaving' ? sentOrder(journey.order) : journey.request
}

/** The id of the order that the cart is to replace. */
export function replacedBy(journey: Journey): string | undefined {
  if (journey.state === 'none') return journey.replaces
  if (journey.state === 'leaving') return journey.order.id
  return isAnswered(journey) && journey.isReplaced ? journey.order.id : undefined
}

/** The request that is under way for the order, else its latest status. */
export function statusOf(journey: Journey): string {
  if (journey.state === 'none') return ''
  return isAnswered(journey) ? (journey.asked ?? journey.order.orderstatus) : 'submitOrder'
}

/** What its customer has to know of an order while he is elsewhere. */
export function newsOf(journey: Journey): 'sent' | 'taken' | 'unpaid' | 'completed' | 'failed' | undefined {
  if (journey.state === 'none') return undefined
  if (!isAnswered(journey)) return 'sent'
  const { order, isSeen, state, told } = journey
  if (state === 'taken') return isUnpaid(order) ? 'unpaid' : 'taken'
  if (isSeen || told.some(({ event }) => event.newStatus === 'userCanceled')) return undefined
  const { orderstatus } = order
  // What was paid may be given back afterwards. A shop's order has gone through once it is paid for.
  const hasFailed = /void/i.test(orderstatus) || (isFinal(orderstatus) && orderstatus !== 'Completed')
  return hasFailed ? 'failed' : 'completed'
}

/** What the store keeps of an order as long as its customer can't be sure of it. */
export function traceOf(journey: Journey): Trace | undefined {
  if (journey.state === 'none') return journey.lost
  if (journey.state === 'leaving') return traceOf(journey.former)
  if (isAwaited(journey)) return journey.trace
  return journey.trace && { ...journey.trace, reached: journey.isPast ? 'ended' : 'taken' }
}

/** The status before a step: what a failure means depends on it. */
export function statusBefore({ told }: Taken, event: OrderStatusEvent): string | undefined {
  const place = told.findIndex((step) => step.event === event)
  return told.at(place > 0 ? place - 1 : -1)?.event.newStatus
}

/** What was sent, for another try. Of the card only its owner and its expiry stay. */
function sentOrder(datas: OrderSubmission | { id: string; form: OrderForm }): SentOrder {
  const kept = { ...datas, form: withoutSecrets(datas.form) }
  return 'cart' in kept
    ? { module: 'checkout', action: 'submitOrder', datas: kept }
    : { module: 'checkout', action: 'retryPayment', datas: kept }
}

function withoutSecrets({ checkout, ...rest }: OrderForm): OrderForm {
  const { existcc: _code, newcc, ...cc } = checkout?.cc ?? {}
  const { ccnumber: _number, cvv: _cvv, ...card } = newcc ?? {}
  return { ...rest, checkout: { ...checkout, cc: { ...cc, ...(newcc && { newcc: card }) } } }
}
