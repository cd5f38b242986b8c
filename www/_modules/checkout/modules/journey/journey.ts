import { changed } from '../../../../core/changed'
import { firstName, onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { usePart } from '../../../../core/parts'
import { isOn } from '../../../../core/rules/flags'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { heirs } from '../../../sessions/start'
import type { OrderRecord } from '../../protocol'
import type { Taken } from '../../rules/record'
import type { Trace } from '../submission/fcts'
import {
  followedIn,
  isAnswered,
  isAwaited,
  isBusy,
  isUnderWay,
  type Journey,
  type JourneyEvent,
  nextOf,
  type Orders,
  replacedBy,
  requestOf,
  traceOf,
} from './fcts'
import { countAnew } from './held'
import { sayWhere, showNews } from './notice'
import { customerHasLeft, dropStored, isStored, storedTrace, storeTrace } from './store'
import { noteUnsent } from './unsent'

/** An order that nobody answers is given up after so many milliseconds: the customer may try again. */
const patience = 182_000

/** The order that this page answers for. */
let journey: Journey = { state: 'none' }
export const journeyNow = (): Journey => journey
/** The orders before it of which its customer still has to hear. */
let others: Taken[] = []
export const otherOrders = (): Taken[] => others

/** Takes the order on to its next state, and lets others know. */
export function travel(event: JourneyEvent): Journey {
  const { cart } = vimo.datas
  // The cart may have been loaded since, or come from another tab in which its customer changes this very order.
  if (journey.state === 'none') journey = { ...journey, replaces: cart.unCompletedOrder }
  else if (isAnswered(journey) && !journey.isReplaced && cart.unCompletedOrder === journey.order.id)
    journey = { ...journey, isReplaced: true }
  const before = journey
  const orders: Orders = nextOf({ own: journey, others }, event)
  const isSame = orders.own === before && orders.others === others
  others = orders.others
  journey = orders.own
  if (isSame) return journey
  tell(before, event)
  // After a reload it takes several steps at once.
  queueMicrotask(countAnew)
  keep(before, event)
  showNews(journey, others)
  return journey
}

/** Other modules, merchants' scripts and host pages read these. */
function tell(before: Journey, { type }: JourneyEvent): void {
  const { datas } = vimo
  const [wasSending, isSending] = [isBusy(before), isBusy(journey)]
  if (!isSending || type === 'send' || type === 'ask') {
    if (datas.sendingOrderClearTimer) clearTimeout(datas.sendingOrderClearTimer)
    datas.sendingOrderClearTimer = isSending ? setTimeout(() => travel({ type: 'tire' }), patience) : null
  }
  datas.sendingOrder = isSending
  if (isSending !== wasSending) changed()
  const request = requestOf(journey)
  if (request) datas.myorder = request
  else delete datas.myorder
  const replaced = replacedBy(journey)
  // Whoever changes his order once more begins with another copy of it.
  if (replaced === replacedBy(before) && type !== 'replace') return
  if (replaced) datas.cart.unCompletedOrder = replaced
  else delete datas.cart.unCompletedOrder
}

/** Neither a lost answer nor a reload makes a customer order twice. */
function keep(before: Journey, { type }: JourneyEvent): void {
  const [former, trace] = [traceOf(before), traceOf(journey)]
  // The next customer of a kiosk is somebody else.
  if (!trace || (trace.reached === 'ended' && isKiosk())) {
    if (former) dropStored(former)
  }
  // Another page may have sent an order since: the store is its own.
  else if (type === 'send' || type === 'recall' || isStored(trace) || !storedTrace())
    storeTrace({ ...trace, others: others.map(({ order }) => order.id) })
}

/** Its customer reads that his order hasn't left: he may not have got to the end. */
const isToldUnsent = (): boolean =>
  ['offline', 'lost', 'too_late'].some((code) => $(`#orderProcessingStatus > [data-code="${code}"]`).length)
addEventListener('pagehide', () => (journey.state === 'leaving' || isToldUnsent()) && noteUnsent(true))
// The browser may bring the page back as it was, and the order goes on.
addEventListener('pageshow', ({ persisted }) => persisted && noteUnsent(false))

onCustomerLeaves(() => {
  sayWhere(journey)
  travel({ type: 'forget' })
  customerHasLeft()
})

// The next customer of a kiosk may come before the ticket of the last one is printed.
heirs.push((session) => {
  if (!isKiosk() || !isOn(vimo.cfg.kiosk?.modules?.checkout?.printTicket?.enabled)) return false
  const own = journey.state === 'leaving' ? journey.former : journey
  const traces = [own, ...others].filter(isUnderWay).flatMap((one) => traceOf(one) ?? [])
  if (!traces.length) return false
  const firstname = firstName('cart' in own ? own.cart : undefined)
  usePart(
    () => import('./leftBehind'),
    ({ follow }) => follow(session, traces, firstname),
  )
  return true
})

/** The order that the server has and the page follows. */
export const followed = (): Taken | undefined => followedIn(journey)
export const followedOrder = (): OrderRecord | undefined => followed()?.order

/** Nobody knows yet whether the server has the order. */
export const isInDoubt = (): boolean => isAwaited(journey)

/** What there is to know the page's own order by. */
export const ownTrace = (): Trace | undefined => traceOf(journey)
