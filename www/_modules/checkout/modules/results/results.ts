import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import type { MessageOf } from '../../../../core/protocol'
import { isFilled } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { orderAt } from '../../../account/modules/orders/known'
import { hasTerminal, kioskHost } from '../../kioskHost'
import type { OrderRecord } from '../../protocol'
import { readOrder, readStep } from '../../rules/order'
import { dropProofs, stopSending } from '../../sending'
import { latestOrders, line } from '../submission/fate'
import { orderOf, type Trace } from '../submission/fcts'
import { unlock } from '../submission/lock'
import { dropTrace, endTrace, followTrace, noteTrace, ownTrace, storedTrace } from '../submission/trace'
import { endWatch, isInDoubt, watchOver } from '../submission/watch'
import { chooseAgain } from '../windows/windows'
import { handledAs, isFinal, isReported, toldSteps } from './fcts'
import { followed } from './followed'
import { cancelMyOrder, endTry, holdAsked, retryPayment } from './payment'
import { _statuses } from './statuses'
import { at, drawTimeline, fitLine, place, show } from './timeline'
import { endWait } from './waitCheck'

type Answer<Action extends string> = Extract<MessageOf<'checkout'>, { action: Action }>

/** The orders that the server has answered for: its answer may come again when the customer has begun another one. */
const answered = new Set<string>()

/** The way of an order that has been sent, in place of the page that it was sent from. */
const orderPage = screen({
  title: () => textOf('checkout.orderPage.title'),
  // Somebody else may stand before the page by now.
  elsewhere: () => !followed.order && !isInDoubt() && '#!/home',
  isReady: () => isFilled(vimo.datas.branchs) && vimo.datas.user !== null,
  markup: () =>
    `<div id="checkoutPage" class="orderPage"><h1>${textOf('checkout.orderPage.title')}</h1><div id="orderProcessingStatus" aria-live="polite"></div></div>`,
  bind() {
    const { currentStatus, hasEnded, order } = followed
    if (!order) return results.sayInDoubt()
    // Its end has been told already.
    followed.isPast ||= hasEnded
    draw(order)
    holdAsked(currentStatus)
  },
})

/** Draws the steps that the order has taken, and tells what the page hasn't heard of yet. */
function draw(order: OrderRecord): void {
  stopSaying()
  drawTimeline(order)
  delete followed.previousStatus
  for (const { date, event } of followed.told)
    at(date, () => results.handle({ module: 'checkout', action: 'orderStatusUpdate', datas: event }))
}

/** Milliseconds between two looks at the connection, and the last loss of it before the order was up to date. */
const every = 2000
let seen: number | null = null
let following: ReturnType<typeof setInterval> | undefined

/** While nobody was connected, the order went on; and what the customer asked for then may never have arrived. */
function keepUp(): void {
  seen = vimo.vars._lastSocketLoss
  let looks = 0
  let isAsking = false
  const look = async (): Promise<void> => {
    const loss = vimo.vars._lastSocketLoss
    const order = (await latestOrders())?.find(({ id }) => id === followed.orderid)
    if (!order || followed.hasEnded) return
    const isNew = order.orderstatus !== followed.previousStatus
    const isOut = ['retryPayment', 'cancelOrder'].includes(followed.currentStatus)
    if (!isNew && isOut && ++looks < 4) return
    looks = 0
    seen = loss
    // The customer has cancelled the order already, and the server hasn't heard it.
    if (!isNew && followed.currentStatus === 'cancelOrder') return cancelMyOrder(order.id)
    if (isNew || isOut) catchUp(order)
  }
  clearInterval(following)
  following = setInterval(() => {
    if (!followed.order || followed.hasEnded) return clearInterval(following)
    if (isAsking || vimo.vars._lastSocketLoss === seen || !line() || !vimo.datas.user) return
    isAsking = true
    void look().finally(() => {
      isAsking = false
    })
  }, every)
}

function catchUp(order: OrderRecord): void {
  Object.assign(followed, { order, told: toldSteps(order) })
  if (orderPage.isOpen()) draw(order)
  else
    for (const { event } of followed.told.slice(-1))
      results.handle({ module: 'checkout', action: 'orderStatusUpdate', datas: event })
}

const results = {
  _vars: followed,
  _statuses,
  cancelMyOrder,
  retryPayment,

  /** The server has taken the order, or says why it can't. */
  submitOrder({ datas }: Answer<'submitOrder'>): void {
    const { sessionID } = vimo.vars
    if (datas.sessid && sessionID && datas.sessid !== sessionID) return
    // After a reload nobody waits for the answer yet.
    if (!isInDoubt()) return results.recall()
    const { order: sent, result } = datas
    const order = sent && completed(readOrder(sent))
    if (order && isEarlier(order)) return
    vimo.parentFrame.scroll(0)
    vimo.scrollTop(600)
    const { cart } = vimo.datas
    if (cart.paypalPayment || cart.stripePayment) vimo.unblockUI()
    if (result !== 'success' || !order) return refuse(datas)
    results.take(order)
    // Only now there is something to pay for.
    if (hasTerminal()) kioskHost()?.payment?.messages?.prepareCard?.()
  },

  /** Follows an order that the server has: there is no doubt any more. */
  take(order: OrderRecord): void {
    const trace = ownTrace()
    answered.add(order.id)
    endWatch()
    Object.assign(followed, {
      orderid: order.id,
      order,
      told: toldSteps(order),
      hasEnded: false,
      isPast: trace?.hasEnded,
      previousStatus: undefined,
    })
    const { userOrders } = vimo.datas
    if (typeof userOrders === 'object' && isFilled(userOrders)) userOrders![order.id] = order
    // After a reload the cart may hold what the customer has begun since.
    if (trace && !trace.isTaken) clearCart()
    noteTrace({ id: order.id, isTaken: true, isLost: false })
    keepUp()
    if (location.hash === '#!/checkout') orderPage()
    else location.hash = '#!/checkout'
  },

  /** Shows an order that is still under way in place of the checkout page; false when there is none. */
  resume(): boolean {
    const trace = ownTrace() ?? storedTrace()
    // Whoever has filled the cart again wants another order.
    if (!isOpen(trace) && !(trace?.isTaken && vimo.modules.cart.isEmpty())) return false
    if (trace && (isOpen(trace) || !followed.order)) findOut(trace)
    orderPage()
    return true
  },

  /** The page belongs to an order that has left: it stays as it is. */
  holdsPage: (): boolean => isInDoubt() || (orderPage.isOpen() && vimo.modules.cart.isEmpty()),

  /** Finds out about an order whose answer may have been lost with its page. */
  recall(): void {
    const trace = storedTrace()
    if (trace && isOpen(trace)) findOut(trace)
  },

  /** What has become of an order that nobody had answered for. */
  settle(fate: OrderRecord | 'lost' | 'unknown'): void {
    if (typeof fate === 'object') return results.take(fate)
    // The server had this order before: it has only left the list of the latest ones.
    const isOld = ownTrace()?.isTaken
    release()
    if (isOld) dropTrace()
    else noteTrace({ isLost: true })
    if (orderPage.isOpen()) vimo.modules.checkout._init()
    if (!isOld) results.alert(fate)
  },

  /** The customer waits, and knows for what. */
  sayInDoubt(): void {
    if (!ownTrace()?.isTaken) say('info', `${icon('refresh', 'fa-spin')} ${textOf('checkout.process.inDoubt')}`)
    // An order that has arrived only has to be found again.
    else if (!followed.order) vimo.spin(place())
  },

  /** Says why there is no order. */
  alert(code: string): void {
    const path = `checkout.process.alerts.errorTypes.${code}`
    const hasText = vimo.functions.language.getLocale(path)
    const shown = hasText ? textOf(path) : textOf('checkout.process.alerts.errorTypes.other')
    say('danger', `${icon('warning')} ${shown}${hasText ? '' : ` (${escapeMarkup(code)})`}`, code)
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
    if (id !== followed.orderid) return followUnknown()
    $('.minimalAmountNotMet').hide()
    vimo.log('I', [`Order status has changed to ${newStatus}.`, message.datas])
    followed.told.push({ date: vimo.Date.get().toISOString(), event: message.datas })
    results.handle(message)
    if (isReported(newStatus)) {
      const entry = { event: `orderstatus.${newStatus}`, id }
      try {
        vimo.stats.track.event(entry)
      } catch {}
    }
    vimo.parentFrame.scroll(0)
    fitLine()
  },

  /** Does what belongs to a step. */
  handle(message: Answer<'orderStatusUpdate'>): void {
    const { newStatus } = message.datas
    const hadEnded = followed.hasEnded
    // The end of an order is told once, however often it is heard of.
    if (hadEnded && newStatus === followed.previousStatus) return
    if (followed.order) followed.order.orderstatus = newStatus
    followed.currentStatus = newStatus
    const handler = handledAs(newStatus)
    if (!/^payment\w*(Failed|NotProcessed)$/.test(handler)) endTry()
    if (Object.hasOwn(_statuses, handler)) _statuses[handler]!(message)
    followed.previousStatus = newStatus
    if (!isFinal(newStatus)) return
    followed.hasEnded = true
    endWait()
    show($('#timeline > .panel-default'), false)
    stopSending()
    endTrace()
  },
}

/** What the answer needn't say of an order: the page has sent it itself. */
function completed(order: OrderRecord): OrderRecord {
  const { branch, customers, total } = followed.cart ?? vimo.datas.cart
  order.branchid ||= branch ?? ''
  order.total ??= total
  if (!order.products.length) order.products = structuredClone(customers)
  return order
}

/** The answer for an earlier order may be the last to come. One that its customer has changed keeps its number. */
function isEarlier({ id }: OrderRecord): boolean {
  const trace = ownTrace()
  return trace?.id !== id && Boolean(answered.has(id) || trace?.known.includes(id))
}

function findOut(trace: Trace): void {
  if (isInDoubt()) return
  followTrace(trace)
  void watchOver(trace)
}

/** Nobody knows yet whether there is an order. */
const isOpen = (trace: Trace | undefined): boolean => isInDoubt() || Boolean(trace && !trace.isTaken && !trace.isLost)

function clearCart(): void {
  const { cart } = vimo.datas
  vimo.modules.cart.empty({ noRedirect: true, isOrdered: true })
  for (const customer of cart.customers) delete customer.discount
  for (const field of ['fav', 'guest', 'unCompletedOrder'] as const) delete cart[field]
  vimo.log('I', 'Sending order successfull, cart cleared.')
}

/** There is no order. The page is as it was before it was sent. */
function release(): void {
  const { datas } = vimo
  const { id } = ownTrace() ?? {}
  // The next try is still for the order that is being changed.
  if (id) datas.cart.unCompletedOrder = id
  followed.currentStatus = ''
  delete datas.myorder
  dropProofs()
  unlock()
  chooseAgain($('#checkoutPage form'))
  stopSending()
}

function refuse({ code = '', products = [] }: Answer<'submitOrder'>['datas']): void {
  endWatch()
  if (hasTerminal()) vimo.unblockUI()
  release()
  dropTrace()
  const { checkout } = vimo.modules
  place().empty()
  if (orderPage.isOpen()) checkout._init()
  if (Object.hasOwn(refusals, code)) refusals[code]!(products)
  else results.alert(code)
  checkout.progress.set('checkout')
}

/** Sends the customer where he can do something about it, with a word on why. */
const mendAt = (hash: string, code: string) => (): void => {
  vimo.toastr('warning', textOf(`checkout.process.alerts.errorTypes.${code}`))
  location.hash = hash
}
const stop = (code: string) => (): void => vimo.modules.checkout.stopCheckout?.([code])

/** What a refusal asks for beside its text. */
const refusals: Record<string, (products: string[]) => void> = {
  must_sign_in() {
    vimo.datas.pageAfterSignin = '#!/checkout'
    mendAt('#!/signin', 'must_sign_in')()
  },
  invalid_address: mendAt('#!/cart/selectAddress', 'invalid_address'),
  missing_guest_infos: mendAt('#!/cart/selectAddress', 'missing_guest_infos'),
  branch_disabled: stop('branch_disabled'),
  branch_unavailable_at_time: stop('branch_unavailable_at_time'),
  payment_mode_not_available() {
    results.alert('payment_mode_not_available')
    const method = $<HTMLSelectElement>('#checkoutPage select').filter((_, { name }) => name === 'checkout.cc.select')
    vimo.forms.status.set(method, 'error')
    $('.checkoutPageSubmit').prop('disabled', true).attr('data-process', 'error')
  },
  invalidProducts(ids) {
    const { datas, modules } = vimo
    const known = ids.filter((id) => typeof datas.products[id] === 'object')
    // The page can't point at anything, and its own notice would go at once.
    if (!known.length) return results.alert('invalidProducts')
    vimo.scrollTo($('.unavailableItemsInCart').show(), 300)
    for (const id of known) {
      const product = datas.products[id]!
      Object.assign(product, { enabled: '0' })
      modules.products._fcts.isAvailable(id)
      modules.products.checkAvailability(id)
    }
    modules.cart.update()
  },
  /** The next try is an order of its own. */
  invalid_order_id() {
    delete vimo.datas.cart.unCompletedOrder
    results.alert('invalid_order_id')
  },
  /** The order has been paid from another page meanwhile: the customer has to see that. */
  order_already_completed() {
    const id = vimo.datas.cart.unCompletedOrder
    void latestOrders().then((orders) => {
      const order = orders?.find((one) => one.id === id)
      if (!order) return results.alert('order_already_completed')
      if (order.orderstatus !== 'Completed' && isFinal(order.orderstatus)) return refusals.invalid_order_id!([])
      clearCart()
      results.take(order)
    })
  },
}

/** Ends the wait for the page on which `say` puts its notice. */
let stopSaying = (): void => {}

function say(kind: 'info' | 'danger', markup: string, code = ''): void {
  stopSaying()
  const show = (): void => {
    vimo.layout.outContent(
      place(),
      `<div class="alert alert-${kind}" role="${kind === 'info' ? 'status' : 'alert'}" data-code="${escapeMarkup(code)}">${markup}</div>`,
    )
    vimo.scrollTo(place(), 100, { ifNotVisible: true })
  }
  const elsewhere = (): void => void (kind === 'danger' && vimo.toastr('error', markup))
  // The way of an order that the server has stays before its customer's eyes.
  if (location.hash === '#!/checkout' && !$('#timeline').length)
    stopSaying = until(() => place().length, { every: 100, limit: 5000 }, show, elsewhere)
  else elsewhere()
}

/** Steps of an order that nobody here knows may be those of one that was thought lost. */
function followUnknown(): void {
  const trace = ownTrace()
  if (!trace?.isLost) return
  void latestOrders().then((orders) => {
    // Another order may have left meanwhile: the page answers for that one now.
    if (ownTrace()?.sent !== trace.sent) return
    const order = orders && orderOf(trace, orders)
    if (order) results.take(order)
  })
}

join(vimo.modules.checkout, { results })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    results: typeof results
  }
}
