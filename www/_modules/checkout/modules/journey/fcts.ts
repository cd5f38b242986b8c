import type {
  OrderForm,
  OrderRecord,
  OrderStatusEvent,
  OrderSubmission,
  SentOrder,
  SubmittedCart,
} from '../../protocol'
import { type Asked, joinSteps, notedSteps, type Payment, recordOf, type Taken, withoutLate } from '../../rules/record'
import type { ToldStep } from '../results/fcts'
import { isUnpaid, type Trace } from '../submission/fcts'

// An order on its way is one record, which says how far it has come and holds what belongs to that. It changes in `next`
// and nowhere else; what other modules may read of it follows from it.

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

export type Journey = None | Leaving | Sent | Taken

export type JourneyEvent =
  | { type: 'confirm'; order: OrderSubmission }
  /** The confirmed order isn't sent after all. */
  | { type: 'stay' }
  | { type: 'send'; trace: Trace; request: OrderSubmission }
  /** The answer is late. */
  | { type: 'doubt' }
  /** The page has found the trace of an order that another one has sent. */
  | { type: 'recall'; trace: Trace; cart?: SubmittedCart }
  | { type: 'take'; order: OrderRecord }
  | { type: 'refuse' }
  | { type: 'lose'; fate: 'lost' | 'unknown' }
  | { type: 'step'; told: ToldStep }
  /** After a reload: an order before this one is still on its way. */
  | { type: 'rejoin'; order: OrderRecord }
  /** The server has told the whole order anew. */
  | { type: 'renew'; order: OrderRecord }
  | ({ type: 'ask'; asked: Asked; form?: OrderForm } & Payment)
  /** The request of `ask` wasn't sent, or was refused; `isForgotten` when the server doesn't know the order any more. */
  | { type: 'unask'; isForgotten?: boolean }
  /** The customer changes an unpaid order. */
  | { type: 'replace' }
  /** The cart no longer replaces an unpaid order: it is a new one. */
  | { type: 'detach' }
  /** The customer has been told of the order that was lost, and wants another one. */
  | { type: 'forgetLost' }
  /** The customer wants to see the way of his order, also when his cart holds the next one. */
  | { type: 'open'; id?: string }
  /** The checkout opens: with the way of the order where that was asked for, the next time with the next one. */
  | { type: 'show' }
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
  if (event.type === 'recall') {
    const { trace, cart } = event
    return isAwaited(journey) ? journey : { state: 'inDoubt', trace, cart, isBusy: false, early: [] }
  }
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

function taken(journey: Journey, record: OrderRecord): Taken {
  const known = isAwaited(journey) ? journey : undefined
  const trace = known?.trace ?? (journey.state === 'none' ? journey.lost : undefined)
  const { early = [], request, cart } = known ?? {}
  const noted = notedSteps(record)
  // Steps may have come before the order that they belong to.
  const isNew = ({ event }: ToldStep): boolean =>
    event.id === record.id && !noted.some((step) => step.event.newStatus === event.newStatus)
  const isPast = trace?.reached === 'ended'
  const order = recordOf({
    trace,
    cart,
    memos: request?.datas.form?.checkout?.memos,
    request,
    record,
    told: [...noted, ...early.filter(isNew)],
    isBusy: !!known?.isBusy,
    isReleased: isPast,
    opened: 'asked',
  })
  return isPast ? nextOfTaken(order, { type: 'done', isSeen: true }) : order
}

function nextOfTaken(journey: Taken, event: JourneyEvent): Taken {
  // Its customer may have others, which he has sent from another device.
  if ((idIn(event) ?? journey.order.id) !== journey.order.id) return journey
  switch (event.type) {
    case 'step': {
      const told = withoutLate([...journey.told, event.told])
      return told.length > journey.told.length ? recordOf({ ...journey, told, asked: undefined }) : journey
    }
    case 'renew': {
      const rest = { ...journey, asked: undefined }
      // A record without a status has nothing to tell.
      if (!event.order.orderstatus) return recordOf(rest)
      const told = withoutLate(joinSteps(journey.told, notedSteps(event.order)))
      return recordOf({ ...rest, record: event.order, told, payment: undefined })
    }
    case 'ask': {
      const { asked, form, medium, amounts } = event
      const request = form ? sentOrder({ id: journey.order.id, form }) : journey.request
      const payment = { ...journey.payment, ...(medium && { medium }), ...(amounts && { amounts }) }
      return recordOf({ ...journey, asked, payment, request, isBusy: asked === 'retryPayment' })
    }
    case 'unask': {
      const isForgotten = journey.isForgotten || event.isForgotten
      return recordOf({ ...journey, asked: undefined, isBusy: false, isForgotten })
    }
    case 'replace':
      return recordOf({ ...journey, isReplaced: !journey.isForgotten })
    case 'detach':
      return recordOf({ ...journey, isReplaced: false })
    case 'open':
      return { ...journey, opened: 'asked' }
    case 'show':
      return { ...journey, opened: journey.opened === 'asked' ? 'shown' : undefined }
    case 'begin':
      return { ...journey, request: undefined, opened: undefined }
    case 'done': {
      const { end: past, outcome } = journey
      const seen = event.isSeen ? outcome : journey.seen
      return past === journey.past && seen === journey.seen ? journey : recordOf({ ...journey, past, seen })
    }
    case 'tire':
      return { ...journey, isBusy: false }
    case 'release':
      return recordOf({ ...journey, isReleased: true, request: undefined, asked: undefined, isReplaced: false })
    default:
      return journey
  }
}

/** The order that the page follows, and those before it that are still on their way. */
export interface Orders {
  own: Journey
  others: Taken[]
}

/** Takes on the order that an event is about. One that the next order leaves behind is still told to its end. */
export function nextOf({ own, others }: Orders, event: JourneyEvent): Orders {
  if (event.type === 'forget') return { own: nothing, others: [] }
  if (event.type === 'rejoin') {
    const order = taken(nothing, event.order)
    return { own, others: isOfNote(order) ? [...others, order] : others }
  }
  const id = idIn(event)
  const other = others.find(({ order }) => order.id === id)
  const former = followedIn(own)
  if (!other) {
    const isLeft = event.type === 'send' && former && former.order.id !== event.trace.id && isOfNote(former)
    return { own: next(own, event), others: isLeft ? [...others, former] : others }
  }
  const rest = others.filter((one) => one !== other)
  // Nobody may lose sight of an order that hasn't been answered for yet.
  if (event.type === 'open')
    return own === former || own.state === 'none'
      ? { own: next(other, event), others: former && isOfNote(former) ? [...rest, former] : rest }
      : { own, others }
  const present = nextOfTaken(other, event)
  return { own, others: isOfNote(present) ? others.map((one) => (one === other ? present : one)) : rest }
}

/** The order that an event names, where it may be another one. */
function idIn(event: JourneyEvent): string | undefined {
  if (event.type === 'step') return event.told.event.id
  if (event.type === 'renew') return event.order.id
  return event.type === 'open' ? event.id : undefined
}

/** Its customer still has to hear how it ends. What he hasn't paid for, and leaves behind, nobody prepares. */
const isOfNote = ({ isSeen, order, outcome, state }: Taken): boolean =>
  state === 'taken' ? !isUnpaid(order) : outcome === 'failed' && !isSeen

// ---- what others may read

/** The order that the page follows: meanwhile another one may be about to leave. */
export function followedIn(journey: Journey): Taken | undefined {
  if (journey.state === 'leaving') return followedIn(journey.former)
  return isAnswered(journey) ? journey : undefined
}

/** An order, or a try to pay it, is with the server. */
export const isBusy = (journey: Journey): boolean =>
  journey.state === 'leaving' ? isBusy(journey.former) : journey.state !== 'none' && journey.isBusy

/** The server or the branch is at it: nobody has to do anything. */
export const isUnderWay = (journey: Journey): boolean =>
  isAwaited(journey) || (journey.state === 'taken' && !isUnpaid(journey.order))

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
  const { isSeen, order, outcome, state } = journey
  if (state === 'taken') return isUnpaid(order) ? 'unpaid' : 'taken'
  return isSeen || outcome === 'canceled' ? undefined : outcome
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
