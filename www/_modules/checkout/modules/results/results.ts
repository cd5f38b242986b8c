import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import type { MessageOf } from '../../../../core/protocol'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { keepSent, orderAt } from '../../../account/modules/orders/known'
import { hasTerminal, tellTerminal } from '../../kioskHost'
import { dropProofs } from '../../proofs'
import type { OrderRecord } from '../../protocol'
import { readOrder, readStep } from '../../rules/order'
import { isAnswered, isAwaited, statusOf } from '../journey/fcts'
import { followed, followedOrder, isInDoubt, journeyNow, ownTrace, travel } from '../journey/journey'
import { sayWhom } from '../journey/notice'
import { storedTrace } from '../journey/store'
import { ageOf, latestOrders, watchOver } from '../submission/fate'
import { expected, isLost, isOpen, isUnpaid, orderOf, type Trace } from '../submission/fcts'
import { unlock } from '../submission/lock'
import { chooseAgain } from '../windows/windows'
import { isReported } from './fcts'
import { followAgain, goOn, keepUp, rejoin, renewPayment } from './following'
import { alert, remind, say, sayInDoubt, unknownMarkup } from './notices'
import { orderedIn, takeOut } from './ordered'
import { handle, orderPage } from './orderPage'
import { awaitTerminal, cancelMyOrder, retryPayment } from './payment'
import { explainRefusal } from './refusals'
import { _statuses } from './statuses'
import { drawTimeline, fitLine, place } from './timeline'

type Answer<Action extends string> = Extract<MessageOf<'checkout'>, { action: Action }>

const results = {
  /** What merchants' scripts may read of the order that the page follows. */
  get _vars() {
    const order = followedOrder()
    return { currentStatus: statusOf(journeyNow()), orderid: order?.id ?? '', order }
  },
  _statuses,
  cancelMyOrder,
  handle,
  alert,
  remind,
  sayInDoubt,

  /** The server answers another try to pay. */
  retryPayment(message: Answer<'retryPayment'>): void {
    retryPayment(message)
    if (message.datas.result === 'order_already_completed') void renewPayment()
  },

  /** The server has taken the order, or says why it can't. */
  submitOrder({ datas, time }: Answer<'submitOrder'>): void {
    const { sessionID } = vimo.vars
    if (datas.sessid && sessionID && datas.sessid !== sessionID) return
    // After a reload nobody waits for the answer yet.
    if (!isInDoubt()) return findLost()
    const { code, order: sent, result } = datas
    const order = sent && readOrder(sent)
    // The server has it, and doesn't say which it is: it is looked for like one whose answer was lost.
    if (result === 'success' && !order?.id) return
    if (order && isEarlier(order)) return
    // An earlier try has arrived at last: this one can't be late yet. It can, if the device's clock has been put back.
    if (code === 'too_late' && ageOf(ownTrace()!, time) < expected / 2) return
    vimo.parentFrame.scroll(0)
    vimo.scrollTop(600)
    const { cart } = vimo.datas
    if (cart.paypalPayment || cart.stripePayment) vimo.unblockUI()
    if (result !== 'success' || !order) return refuse(datas)
    results.take(order)
    // Only now there is something to pay for.
    tellTerminal('prepareCard')
    awaitTerminal(order.id)
  },

  /** Draws the way of an order that the server has taken, each time that it shows. */
  success({ datas }: Answer<'submitOrder'>): void {
    if (datas.order) drawTimeline(readOrder(datas.order))
  },

  /** Follows an order that the server has: there is no doubt any more. */
  take(record: OrderRecord): void {
    const trace = ownTrace()
    travel({ type: 'take', order: record })
    keepSent(followedOrder()!)
    // Of an order that the server had before the page was loaded, nothing is in the cart any more.
    if (trace && (isOpen(trace) || isLost(trace))) takeOut(orderedIn(followed()!))
    keepUp()
    if (location.hash === '#!/checkout') results.resume()
    else location.hash = '#!/checkout'
  },

  /** Shows an order that is still under way in place of the checkout page; false when there is none. */
  resume(): boolean {
    const journey = travel({ type: 'show' })
    const isEmpty = vimo.modules.cart.isEmpty()
    if (isAnswered(journey)) {
      // Whoever has filled the cart again wants another order. The next customer of a kiosk is somebody else.
      if (!(isEmpty || journey.opened) || (journey.state === 'ended' && isKiosk())) return false
    } else if (!isAwaited(journey)) {
      const trace = ownTrace() ?? storedTrace()
      if (journey.state === 'leaving' || !trace || isLost(trace) || !(isOpen(trace) || isEmpty)) return false
      findOut(trace)
    }
    orderPage()
    return true
  },

  /** The page belongs to an order that has left: it stays as it is. */
  holdsPage: (): boolean =>
    isInDoubt() || (orderPage.isOpen() && (!!followed()?.opened || vimo.modules.cart.isEmpty())),

  /** Finds out about an order whose answer may have been lost with its page, and follows one that the server has. */
  recall(): void {
    const trace = storedTrace()
    if (trace && !isKiosk()) rejoin(trace)
    if (trace?.reached === 'taken') followAgain(trace)
    else findLost()
  },

  /** What has become of an order that nobody had answered for. */
  settle(fate: OrderRecord | 'lost' | 'unknown'): void {
    if (typeof fate === 'object') return results.take(fate)
    const former = ownTrace()
    travel({ type: 'lose', fate })
    release()
    if (orderPage.isOpen()) checkout._init()
    if (fate === 'unknown' && former?.reached === 'taken' && former.isGuest) sayWhom(former.branch)
    const trace = ownTrace()
    if (trace && fate === 'unknown') say('danger', unknownMarkup(trace), fate)
    else if (trace) alert(fate)
  },

  /** Leads to an order that is on its way, also when the customer has filled his cart for the next one. */
  open(id?: string): void {
    travel({ type: 'open', id })
    if (location.hash === '#!/checkout') checkout._init()
    else location.hash = '#!/checkout'
  },

  /** What the server is doing with an order that it has just got. */
  savingOrderStatus({ datas }: Answer<'savingOrderStatus'>): void {
    const path = `checkout.process.savingOrderStatus.${datas.code}`
    if (!vimo.functions.language.getLocale(path)) return
    vimo.functions.language.parseLocales($('#savingOrderStatus').attr('vimo-lang', path))
  },

  /** A step of an order: the one that the page follows, or another of the customer's. */
  statusUpdate(message: Answer<'orderStatusUpdate'>): void {
    const { id, newStatus } = readStep(message.datas)
    const listed = orderAt(id)
    if (listed) {
      listed.orderstatus = newStatus
      if ($('.ordersPage').length) vimo.modules.account.orders.list.row(id, 1)
    }
    const former = followed()
    const isOwn = id === former?.order.id
    const isPaidElsewhere = isOwn && isUnpaid(former.order) && !former.asked && !isUnpaid({ orderstatus: newStatus })
    const told = { date: vimo.Date.get().toISOString(), event: message.datas }
    if (!isOwn) {
      travel({ type: 'step', told })
      return followUnknown()
    }
    vimo.log('I', [`Order status has changed to ${newStatus}.`, message.datas])
    goOn({ type: 'step', told })
    if (isPaidElsewhere) void renewPayment()
    if (isReported(newStatus)) {
      const entry = { event: `orderstatus.${newStatus}`, id }
      try {
        vimo.stats.track.event(entry)
      } catch {}
    }
    if (!orderPage.isOpen()) return
    vimo.parentFrame.scroll(0)
    fitLine()
  },
}

/** The answer for an earlier order may be the last to come. One that its customer has changed keeps its number. */
function isEarlier({ id }: OrderRecord): boolean {
  const trace = ownTrace()
  return trace?.id !== id && Boolean(trace?.known.includes(id))
}

function findLost(): void {
  const trace = storedTrace()
  if (isOpen(trace)) findOut(trace)
}

function findOut(trace: Trace): void {
  if (isInDoubt()) return
  travel({ type: 'recall', trace })
  void watchOver()
}

/** There is no order. The page is as it was before it was sent. */
function release(): void {
  dropProofs()
  // Meanwhile the cart may have been stored without the order that it replaces.
  vimo.modules.cart.saveNow()
  unlock()
  chooseAgain($('#checkoutPage form'))
}

function refuse({ code, products }: Answer<'submitOrder'>['datas']): void {
  travel({ type: 'refuse' })
  vimo.log('W', `The order was refused: ${code}`)
  if (hasTerminal()) vimo.unblockUI()
  release()
  place().empty()
  if (orderPage.isOpen()) checkout._init()
  explainRefusal(code ?? '', products ?? [])
  checkout.progress.set('checkout')
}

/** Steps of an order that nobody here knows may be those of one that was thought lost. */
function followUnknown(): void {
  const trace = ownTrace()
  if (!isLost(trace)) return
  void latestOrders().then((orders) => {
    // Another order may have left meanwhile: the page answers for that one now.
    if (ownTrace()?.sent !== trace.sent) return
    const order = orders && orderOf(trace, orders)
    if (order) results.take(order)
  })
}

const checkout: typeof vimo.modules.checkout = join(vimo.modules.checkout, { results })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    results: typeof results
  }
}
