import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { read } from '../../../../core/forms/record'
import { join } from '../../../../core/late'
import { request } from '../../../../core/request'
import { isOn } from '../../../../core/rules/flags'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { knownOrders } from '../../../account/modules/orders/known'
import '../../../btnsCheck/btnsCheck'
import { hasTerminal, kioskHost } from '../../kioskHost'
import type { OrderForm, OrderSubmission } from '../../protocol'
import { keepSent, startSending } from '../../sending'
import { followed, forgetFollowed } from '../results/followed'
import '../windows/windows'
import '../registration/registration'
import '../results/results'
import { all, missing } from '../payment/ready'
import { recentOrders, wasAskedSince } from '../recent/recent'
import { line } from './fate'
import { contentsOf, isSameOrder, orderToSend, sentAgain, type Trace } from './fcts'
import { lock, unlock } from './lock'
import { withPosition } from './position'
import { askSeat } from './seat'
import { followTrace, ownTrace, storedTrace } from './trace'
import { isInDoubt, watchOver } from './watch'

/**
 * Looks at everything once more before the order leaves. What stands in its way is told on the page. A wallet asks before
 * its customer pays: the payment is then the one thing that may be missing.
 */
function prePostValidation(isBeforePayment = false): boolean {
  const { cfg, datas, functions, modules } = vimo
  const { checkout } = modules
  const page = checkout._vars
  const button = $('.checkoutPageSubmit')
  const inProcess = $('.anOrderIsAlreadyInProcess')
  $('.unavailableItemsInCart, .lastMinuteCheckoutErrors').add(inProcess).hide()
  if (!page) return false
  if (!line()) {
    checkout.results.alert('offline')
    return false
  }
  if ((!isBeforePayment && button.is('[disabled]')) || !checkout.checkEmailForAmount()) return false
  if (datas.sendingOrder || isInDoubt() || isOrderedElsewhere()) {
    inProcess.show()
    return false
  }
  const codes = functions
    .btnsCheck(false, true)
    .filter((code) => !isBeforePayment || code !== 'checkout_validation_failed')
  if (codes.length) {
    checkout.stopCheckout?.(codes)
    return false
  }
  const { cart } = datas
  const form = read(page.form) as OrderForm
  page.postFields = form
  const phone = cart.guestInfos?.signup?.phone
  if (phone) page.userPhone = { number: phone }
  const needsNobody = isOn(cfg.kiosk?.login?.anonymous?.enabled) && !datas.user?.id && !page.isGuest
  if (!needsNobody && !(page.userPhone || undefined)?.number) {
    vimo.scrollTo('.customerInfos', 300)
    return false
  }
  if (!form.checkout) {
    checkout.results.alert('error_occured')
    return false
  }
  if (form.checkout.cc?.select === 'TPV' && !hasTerminal()) {
    checkout.results.alert('payment_mode_not_enabled')
    return false
  }
  form.checkout.timezoneOffset = vimo.Date.get().getTimezoneOffset()
  delete cart.orderName
  if (form.favoriteOrderName) cart.orderName = form.favoriteOrderName
  modules.cart.calculate.calculateParts.clock()
  return true
}

/** The order of another page that the customer has been asked about. */
let asked: string | undefined

/** Another page of this browser may have sent the same cart: first its customer hears of that. */
function isOrderedElsewhere(): boolean {
  const { checkLastOrder, results } = vimo.modules.checkout
  const other = storedTrace()
  if (!other || other.isLost || other.sent === ownTrace()?.sent) return false
  // The page that sent the order may be gone.
  if (!other.isTaken) results.recall()
  else if (isKiosk() || asked === other.sent || wasAskedSince(other.sent)) return false
  asked = other.sent
  checkLastOrder.clear()
  checkLastOrder.check()
  return true
}

/** An order that waits for the device's position. */
let leaving: object | undefined
onCustomerLeaves(() => {
  leaving = undefined
})

const submission = {
  /** Sends the order that the page has judged ready: at once when the device's position is known, else a moment later. */
  send(): void {
    const { cfg, datas, modules } = vimo
    const page = modules.checkout._vars
    if (!page?.postFields || leaving || datas.sendingOrder) return
    const seatings = cfg.kiosk?.modules?.seatings
    const needsSeat =
      isKiosk() && datas.cart.mode === 'Inhouse' && isOn(seatings?.enabled) && seatings?.method === 'input'
    if (needsSeat && !datas.cart.seatingNumber) return askSeat(submission.send)
    const { stripePayment, paypalPayment } = datas.cart
    const method = page.postFields.checkout?.cc?.select
    const proof = method === 'stripe' ? stripePayment : method === 'paypal' ? paypalPayment : true
    if (!proof) return modules.checkout.results.alert('unpaid')
    if (!page.loyaltyMandatory && !method) return modules.checkout.results.alert('payment_mode_required')

    const own = (leaving = {})
    lock(page.form)
    followed.currentStatus = 'submitOrder'
    withPosition((coords) => {
      if (leaving !== own) return
      leaving = undefined
      sendOrder(coords)
    })
    if (hasTerminal()) kioskHost()?.payment?.messages?.prepareCard?.()
  },
}

function orderOfPage(): OrderSubmission {
  const { cfg, datas, modules, vars } = vimo
  const { fields, isGuest, postFields } = modules.checkout._vars!
  const host = kioskHost()
  const isNamed = host && !isOn(cfg.kiosk?.login?.anonymous?.enabled)
  return orderToSend({
    cart: datas.cart,
    user: datas.user,
    branch: datas.branchs[datas.cart.branch ?? ''],
    form: postFields!,
    isGuest,
    isAnonymous: fields.isAnonymous,
    siteID: cfg.site.id,
    mobileApp: cfg.mobile,
    version: cfg.version,
    kiosk: isNamed ? { type: host.kioskType, id: host.kioskID } : undefined,
    now: Date.now(),
    since: vars.sessionStarted,
  })
}

function sendOrder(deviceposition: object | ''): void {
  const { datas, modules } = vimo
  const { cart } = datas
  const order = orderOfPage()
  // The number of a card and its code have no business here once they have left.
  modules.checkout._vars!.postFields = null
  const trace = traceOf(order)
  order.sent = trace.sent
  Object.assign(order, { deviceposition, logHistory: vimo._logHistory.slice() })
  const sentOver = line()
  if (!request('checkout/submitOrder', order, undefined, 'once')) {
    followed.currentStatus = ''
    unlock()
    return modules.checkout.results.alert('offline')
  }
  followTrace(trace)
  delete cart.unCompletedOrder
  keepSent({ module: 'checkout', action: 'submitOrder', datas: order })
  // What still happens to an earlier order is told in the list of orders.
  forgetFollowed()
  Object.assign(followed, { currentStatus: 'submitOrder', cart: order.cart })
  startSending()
  modules.checkout.progress.set('process')
  void watchOver(trace, sentOver)
}

function traceOf({ cart, id, sent }: OrderSubmission): Trace {
  const orders = [...Object.values(knownOrders()), ...recentOrders()]
  const trace: Trace = {
    sent: sent!,
    time: vimo.Date.get().getTime(),
    customer: vimo.datas.user?.id ?? '',
    branch: cart.branch ?? '',
    mode: cart.mode ?? '',
    contents: contentsOf(cart.customers),
    known: [...orders.map((order) => order.id), ...(followed.orderid ? [followed.orderid] : [])],
    ...(id && { id }),
  }
  const former = ownTrace() ?? storedTrace()
  return former?.isLost && isSameOrder(former, trace) ? sentAgain(trace, former, orders) : trace
}

join(vimo.modules.checkout, { submission, validate: { all, missing, prePostValidation } })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    submission: typeof submission
  }
  interface CheckoutValidation {
    prePostValidation: typeof prePostValidation
  }
}
