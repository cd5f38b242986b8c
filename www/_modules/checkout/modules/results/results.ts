import { onPageClick } from '../../../../core/clicks'
import { signinPage } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { closeButton } from '../../../../core/layout'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import type { MessageOf } from '../../../../core/protocol'
import { isFilled, isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { keepSent, orderAt } from '../../../account/modules/orders/known'
import { agree } from '../../../cart/storing'
import { hasTerminal, tellTerminal } from '../../kioskHost'
import { dropProofs } from '../../proofs'
import type { OrderRecord, OrderStatusEvent } from '../../protocol'
import { readOrder, readStep } from '../../rules/order'
import { isAnswered, isAwaited, type JourneyEvent, statusOf } from '../journey/fcts'
import { followed, followedOrder, isInDoubt, journeyNow, ownTrace, travel } from '../journey/journey'
import { isStored, storedTrace, storeTrace } from '../journey/store'
import { ageOf, latestOrders, line, watchOver } from '../submission/fate'
import { contentsOf, expected, isLost, isOpen, isUnpaid, orderOf, type Trace } from '../submission/fcts'
import { unlock } from '../submission/lock'
import { chooseAgain } from '../windows/windows'
import { handledAs, isFinal, isReported } from './fcts'
import { cancelMyOrder, endTry, holdAsked, retryPayment } from './payment'
import { _statuses } from './statuses'
import { at, drawTimeline, fitLine, place, show } from './timeline'
import { endWait } from './waitCheck'

type Answer<Action extends string> = Extract<MessageOf<'checkout'>, { action: Action }>
type StepMessage = Answer<'orderStatusUpdate'>

/** Ids of the orders whose answer has come: it may come once more when the customer has begun another order. */
const answered = new Set<string>()

/** The way of an order that has been sent, in place of the page that it was sent from. */
const orderPage = screen({
  title: () => textOf('checkout.orderPage.title'),
  // Somebody else may stand before the page by now.
  elsewhere: () => !followed() && !isInDoubt() && '#!/home',
  isReady: () => isFilled(vimo.datas.branchs) && vimo.datas.user !== null,
  markup: () =>
    `<div id="checkoutPage" class="orderPage"><h1>${textOf('checkout.orderPage.title')}</h1><div id="orderProcessingStatus" aria-live="polite"></div></div>`,
  bind() {
    if (isInDoubt()) results.sayInDoubt()
    else draw()
  },
})

/** Draws the steps that the order has taken, and does what belongs to those that the page hasn't heard of yet. */
function draw(): void {
  const { order, told, asked } = followed()!
  stopSaying()
  drawTimeline(order)
  for (const { date, event } of told) at(date, () => results.handle(messageOf(event)))
  travel({ type: 'done', isSeen: orderPage.isOpen() })
  holdAsked(asked)
}

const messageOf = (datas: OrderStatusEvent): StepMessage => ({
  module: 'checkout',
  action: 'orderStatusUpdate',
  datas,
})

/** Milliseconds between two checks of the connection, and for which the server may leave a request unanswered. */
const [every, calm] = [2000, 10_000]
/** The latest loss of the connection when the order was last up to date. */
let seen: number | null = null
let following: ReturnType<typeof setInterval> | undefined

/** While nobody was connected, the order went on; and what the customer asked for may never have arrived. */
function keepUp(): void {
  seen = vimo.vars._lastSocketLoss
  let [looks, silence] = [0, 0]
  let isAsking = false
  const look = async (): Promise<void> => {
    const [loss, former] = [vimo.vars._lastSocketLoss, line()]
    const orders = await latestOrders()
    const own = followed()
    // A connection over which nothing comes back is dead, whatever the browser thinks of it.
    if (!orders && own?.asked && former && former === line()) vimo._socket.renew()
    const order = orders?.find(({ id }) => id === own?.order.id)
    if (!own || !order || own.state === 'ended') return
    const isNew = order.orderstatus !== own.order.orderstatus
    if (!isNew && own.asked && ++looks < 4) return
    looks = 0
    seen = loss
    // The customer has cancelled the order already, and the server hasn't heard it.
    if (!isNew && own.asked === 'cancelOrder') return cancelMyOrder(order.id)
    if (isNew || own.asked) catchUp(order)
  }
  clearInterval(following)
  following = setInterval(() => {
    const own = followed()
    if (own?.state !== 'taken') return clearInterval(following)
    silence = own.asked ? silence + every : 0
    const isBehind = vimo.vars._lastSocketLoss !== seen || silence > calm
    if (isAsking || !isBehind || !line() || !vimo.datas.user) return
    isAsking = true
    void look().finally(() => {
      isAsking = false
    })
  }, every)
}

/** Another page of the browser has gone on with the payment: only the server knows how the order is and was paid now. */
async function renewPayment(): Promise<void> {
  const order = (await latestOrders())?.find(({ id }) => id === followedOrder()?.id)
  const isNew = (['payment_media', 'orderstatus'] as const).some((field) => order?.[field] !== followedOrder()?.[field])
  if (order && isNew) catchUp(order)
}

/** Takes the followed order on. What its customer was about to change, and has now been paid for, isn't ordered once more. */
function goOn(event: JourneyEvent): void {
  const { unCompletedOrder } = vimo.datas.cart
  travel(event)
  const own = followed()
  const { cart } = vimo.datas
  if (!own || unCompletedOrder !== own.order.id || cart.unCompletedOrder) return
  const { order } = own
  const isPaid = order.orderstatus === 'Completed' || !isFinal(order.orderstatus)
  if (isPaid && contentsOf(cart.customers) === contentsOf(own.cart?.customers ?? order.products)) clearCart()
}

function catchUp(order: OrderRecord): void {
  goOn({ type: 'renew', order })
  if (orderPage.isOpen()) return draw()
  const last = followed()?.told.at(-1)
  if (last) results.handle(messageOf(last.event))
  travel({ type: 'done', isSeen: orderPage.isOpen() })
}

/** The customer has asked for the way of his order, and whether it stays although his cart holds the next one. */
let [isWanted, isKept] = [false, false]

const results = {
  /** What merchants' scripts may read of the order that the page follows. */
  get _vars() {
    const journey = journeyNow()
    const order = followedOrder()
    return { currentStatus: statusOf(journey), orderid: order?.id ?? '', order }
  },
  _statuses,
  cancelMyOrder,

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
    const order = sent && completed(readOrder(sent))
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
  },

  /** Follows an order that the server has: there is no doubt any more. */
  take(order: OrderRecord): void {
    const trace = ownTrace()
    answered.add(order.id)
    travel({ type: 'take', order })
    keepSent(order)
    // After a reload the cart may hold what the customer has begun since.
    if (trace && (isOpen(trace) || isLost(trace))) clearCart()
    keepUp()
    if (location.hash === '#!/checkout') orderPage()
    else location.hash = '#!/checkout'
  },

  /** Shows an order that is still under way in place of the checkout page; false when there is none. */
  resume(): boolean {
    const journey = journeyNow()
    isKept = isWanted
    isWanted = false
    // Whoever has filled the cart again wants another order.
    const isEmpty = isKept || vimo.modules.cart.isEmpty()
    if (isAnswered(journey)) {
      // The next customer of a kiosk is somebody else.
      if (!isEmpty || (journey.state === 'ended' && isKiosk())) return false
    } else if (!isAwaited(journey)) {
      const trace = ownTrace() ?? storedTrace()
      if (journey.state === 'leaving' || !trace || isLost(trace) || !(isOpen(trace) || isEmpty)) return false
      findOut(trace)
    }
    orderPage()
    return true
  },

  /** The page belongs to an order that has left: it stays as it is. */
  holdsPage: (): boolean => isInDoubt() || (orderPage.isOpen() && (isKept || vimo.modules.cart.isEmpty())),

  /** Finds out about an order whose answer may have been lost with its page, and follows one that the server has. */
  recall(): void {
    const trace = storedTrace()
    if (trace?.reached === 'taken') followAgain(trace)
    else findLost()
  },

  /** What has become of an order that nobody had answered for. */
  settle(fate: OrderRecord | 'lost' | 'unknown'): void {
    if (typeof fate === 'object') return results.take(fate)
    travel({ type: 'lose', fate })
    release()
    if (orderPage.isOpen()) checkout._init()
    if (ownTrace()) results.alert(fate)
  },

  /** Says that the order's answer is still awaited. */
  sayInDoubt(): void {
    if (isOpen(ownTrace())) say('info', `${icon('refresh', 'fa-spin')} ${textOf('checkout.process.inDoubt')}`)
    // An order that has arrived only has to be found again.
    else vimo.spin(place())
  },

  /** Says why there is no order, with markup that tells more. */
  alert(code: string, more = ''): void {
    say('danger', `${alertMarkup(code)} ${more}`, code)
  },

  /**
   * An order that nobody could tell the fate of is spoken of until somebody can, or its customer has asked the branch: he is about
   * to order again.
   */
  remind(): void {
    const trace = ownTrace() ?? storedTrace()
    place().children('[data-code="unknown"]').remove()
    if (trace?.reached === 'unknown' && !trace.isSettled)
      vimo.layout.outContent(place(), noticeMarkup('danger', alertMarkup('unknown'), 'unknown'))
  },

  /** Leads to the order that is on its way, also when the customer has filled his cart for the next one. */
  open(): void {
    isWanted = true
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
  statusUpdate(message: StepMessage): void {
    const { id, newStatus } = readStep(message.datas)
    const listed = orderAt(id)
    if (listed) {
      listed.orderstatus = newStatus
      if ($('.ordersPage').length) vimo.modules.account.orders.list.row(id, 1)
    }
    const former = followed()
    const isOwn = id === former?.order.id
    const isPaidElsewhere = isOwn && isUnpaid(former.order) && !former.asked && !isUnpaid({ orderstatus: newStatus })
    if (isOwn || isInDoubt()) {
      const date = vimo.Date.get().toISOString()
      goOn({ type: 'step', told: { date, event: message.datas } })
    }
    if (!isOwn) return followUnknown()
    vimo.log('I', [`Order status has changed to ${newStatus}.`, message.datas])
    if (followed() !== former) {
      results.handle(message)
      travel({ type: 'done', isSeen: orderPage.isOpen() })
    }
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

  /** Shows a step, and does what belongs to it. */
  handle(message: StepMessage): void {
    const { newStatus } = message.datas
    const handler = handledAs(newStatus)
    if (!/^payment\w*(Failed|NotProcessed)$/.test(handler)) endTry()
    if (Object.hasOwn(_statuses, handler)) _statuses[handler]!(message)
    if (!isFinal(newStatus)) return
    endWait()
    // Nothing is awaited or under way any more.
    show($('#timeline > .panel-default, #timeline > .panel-info'), false)
  },
}

/** Adds what the answer may leave out, from what the page has sent. */
function completed(order: OrderRecord): OrderRecord {
  const journey = journeyNow()
  const { cart = vimo.datas.cart, request } = isAwaited(journey) ? journey : {}
  const { branch, customers, total } = cart
  order.memos ??= request?.datas.form?.checkout?.memos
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

function findLost(): void {
  const trace = storedTrace()
  if (isOpen(trace)) findOut(trace)
}

function findOut(trace: Trace): void {
  if (isInDoubt()) return
  travel({ type: 'recall', trace })
  void watchOver()
}

/** After a reload: the order may still have to be paid, and its customer is anywhere. */
function followAgain(trace: Trace): void {
  const isNobodys = (): boolean => journeyNow().state === 'none' && isStored(trace)
  const look = async (): Promise<void> => {
    const order = orderOf(trace, (await latestOrders()) ?? [])
    const { unCompletedOrder } = vimo.datas.cart
    // Long since, he may have had what he has ordered.
    if (!order || order.orderstatus === 'Completed') return
    // He may have opened it meanwhile, sent another one, or be changing an older one.
    if (!isNobodys() || (unCompletedOrder && unCompletedOrder !== order.id)) return
    travel({ type: 'recall', trace })
    travel({ type: 'take', order })
    if (unCompletedOrder && isUnpaid(order)) travel({ type: 'replace' })
    keepUp()
    catchUp(order)
  }
  if (!isKiosk() && isNobodys())
    until(
      () => line() && vimo.datas.user,
      { every: 500, limit: 60_000 },
      () => void look(),
    )
}

function clearCart(): void {
  const { cart } = vimo.datas
  // The name that the empty cart gets then is no change: what another tab has begun meanwhile counts.
  vimo.modules.cart.empty({ noRedirect: true, isOrdered: true, cback: agree })
  for (const customer of cart.customers) delete customer.discount
  for (const field of ['fav', 'guest', 'held', 'unCompletedOrder'] as const) delete cart[field]
  // A tab that is loaded in the next moments would find what has been ordered, and hand it back to all others.
  vimo.modules.cart.saveNow()
  vimo.log('I', 'Sending order successfull, cart cleared.')
}

/** There is no order. The page is as it was before it was sent. */
function release(): void {
  dropProofs()
  // Meanwhile the cart may have been stored without the order that it replaces.
  vimo.modules.cart.saveNow()
  unlock()
  chooseAgain($('#checkoutPage form'))
}

function refuse({ code = '', products = [] }: Answer<'submitOrder'>['datas']): void {
  travel({ type: 'refuse' })
  if (hasTerminal()) vimo.unblockUI()
  release()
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
/** The form that the order has left shows: its customer may have gone on meanwhile. */
const isAtForm = (): boolean => $('.checkoutPageSubmit').length > 0
const stop = (code: string) => (): void => {
  if (isAtForm()) return checkout.stopCheckout?.([code])
  say('danger', `${alertMarkup('other')} ${textOf(`cart.failed.reasons.${code}`)}`, code)
}

/** What a refusal asks for beside its text. */
const refusals: Record<string, (products: string[]) => void> = {
  must_sign_in() {
    vimo.datas.pageAfterSignin = '#!/checkout'
    mendAt(signinPage(), 'must_sign_in')()
  },
  // For the page nothing is missing: unforced, it would send him on.
  invalid_address: mendAt('#!/cart/selectAddress/force', 'invalid_address'),
  missing_guest_infos: mendAt('#!/cart/selectAddress/force', 'missing_guest_infos'),
  /** The page has missed something that the amount depends on. */
  amount_changed() {
    results.alert('amount_changed')
    vimo._socket.renew()
  },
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
    // Where the page can't point at anything, its own notice would go at once.
    if (known.length && isAtForm()) vimo.scrollTo($('.unavailableItemsInCart').show(), 300)
    else results.alert('invalidProducts')
    if (!known.length) return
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
    travel({ type: 'detach' })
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

function alertMarkup(code: string): string {
  const path = `checkout.process.alerts.errorTypes.${code}`
  const hasText = vimo.functions.language.getLocale(path)
  const shown = hasText ? textOf(path) : textOf('checkout.process.alerts.errorTypes.other')
  return `${icon('warning')} ${shown}${hasText ? '' : ` (${escapeMarkup(code)})`}`
}

const noticeMarkup = (kind: 'info' | 'danger', markup: string, code: string): string =>
  `<div class="alert alert-${kind}" role="${kind === 'info' ? 'status' : 'alert'}" data-code="${escapeMarkup(code)}">${code === 'unknown' ? closeButton('alert') : ''}${markup}</div>`

// The trace stays: the same order, sent once more, is still one order.
onPageClick('[data-code="unknown"] > .close', () => {
  const trace = ownTrace() ?? storedTrace()
  if (!trace) return
  trace.isSettled = true
  if (isStored(trace)) storeTrace(trace)
})

/** Ends the wait for the page on which `say` puts its notice. */
let stopSaying = (): void => {}

function say(kind: 'info' | 'danger', markup: string, code = ''): void {
  stopSaying()
  const show = (): void => {
    vimo.layout.outContent(place(), noticeMarkup(kind, markup, code))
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
