import { $ } from '../../../../core/dom'
import { read } from '../../../../core/forms/record'
import { join } from '../../../../core/late'
import { attributes } from '../../../../core/markup'
import { request } from '../../../../core/request'
import { isOn } from '../../../../core/rules/flags'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { knownOrders } from '../../../account/modules/orders/known'
import '../../../btnsCheck/btnsCheck'
import { lastRefusal } from '../../keeping'
import { hasTerminal, kioskHost, tellTerminal } from '../../kioskHost'
import { dropProofs } from '../../proofs'
import type { OrderForm, OrderSubmission } from '../../protocol'
import { followedOrder, isInDoubt, journeyNow, otherOrders, ownTrace, travel } from '../journey/journey'
import { storedTrace } from '../journey/store'
import { chooseAgain } from '../windows/windows'
import '../registration/registration'
import '../results/results'
import { payForm } from '../payment/form'
import { all, missing } from '../payment/ready'
import { whenWorkedOut } from '../payment/workedOut'
import { recentOrders, wasAskedSince } from '../recent/recent'
import { line, watchOver } from './fate'
import {
  changeSince,
  contentsOf,
  isLost,
  isOpen,
  isSameOrder,
  orderToSend,
  sentAgain,
  type Trace,
  wishesOf,
} from './fcts'
import { lock, unlock } from './lock'
import { withPosition } from './position'
import { askSeat } from './seat'

/**
 * Looks at everything once more before the order leaves. What stands in its way is told on the page. A wallet asks before
 * its customer pays: the payment is then the one thing that may be missing.
 */
function prePostValidation(isBeforePayment = false): boolean {
  const { cfg, datas, functions, modules } = vimo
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
  const other = orderElsewhere()
  if (datas.sendingOrder || journeyNow().state === 'leaving' || isInDoubt() || other) {
    if (other) tellOf(other)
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
  modules.cart.calculate.calculateParts.clock()
  return true
}

/** The order of another page that the customer has been asked about. */
let asked: string | undefined

/** The order of another page of this browser, which may have sent the same cart: first its customer hears of that. */
function orderElsewhere(): Trace | undefined {
  const other = storedTrace()
  if (!other || isLost(other) || other.sent === ownTrace()?.sent) return undefined
  if (!isOpen(other) && (isKiosk() || asked === other.sent || wasAskedSince(other.sent))) return undefined
  return other
}

function tellOf(other: Trace): void {
  const { checkLastOrder, results } = checkout
  // The page that sent the order may be gone.
  if (isOpen(other)) results.recall()
  asked = other.sent
  checkLastOrder.clear()
  checkLastOrder.check()
}

const submission = {
  /** Sends the order that the page has judged ready: at once when the device's position is known, else a moment later. */
  send(): void {
    const { cfg, datas, modules } = vimo
    const page = checkout._vars
    if (!page?.postFields || datas.sendingOrder) return
    const seatings = cfg.kiosk?.modules?.seatings
    const needsSeat =
      isKiosk() && datas.cart.mode === 'Inhouse' && isOn(seatings?.enabled) && seatings?.method === 'input'
    if (needsSeat && !datas.cart.seatingNumber) {
      const { total } = datas.cart
      const goOn = (): void => (datas.cart.total === total ? submission.send() : stay('amount_changed'))
      return askSeat(goOn)
    }
    const { stripePayment, paypalPayment } = datas.cart
    const method = page.postFields.checkout?.cc?.select
    const proof = method === 'stripe' ? stripePayment : method === 'paypal' ? paypalPayment : true
    if (!proof) return checkout.results.alert('unpaid')
    if (!page.loyaltyMandatory && !method) return checkout.results.alert('payment_mode_required')

    // What leaves is what the customer has confirmed here, whatever becomes of the page until then.
    const order = orderOfPage()
    travel({ type: 'confirm', order })
    if (!isLeaving(order)) return
    // The number of a card and its code are with the order now.
    page.postFields = null
    lock(page.form)
    withPosition((coords) => {
      if (!isLeaving(order)) return
      modules.cart.update({ isQuiet: true })
      whenWorkedOut(() => {
        if (isLeaving(order)) leave(order, coords)
      })
    })
    tellTerminal('prepareCard')
  },
}

const isLeaving = (order: OrderSubmission): boolean => {
  const journey = journeyNow()
  return journey.state === 'leaving' && journey.order === order
}

/** The order doesn't leave: its customer reads why, and can send it again. */
function stay(code?: string, more?: string): void {
  travel({ type: 'stay' })
  unlock()
  if (hasTerminal()) vimo.unblockUI()
  if (code) checkout.results.alert(code, more)
}

/** Sends an order that still is what its customer has seen. */
function leave(order: OrderSubmission, deviceposition: object | ''): void {
  // While this one waited for the device's position, another page may have sent its own.
  const other = orderElsewhere()
  if (other) {
    stay()
    tellOf(other)
    return void $('.anOrderIsAlreadyInProcess').show()
  }
  const { cart, user } = vimo.datas
  const change = changeSince(order.cart, cart, user)
  if (!change) return sendOrder(order, deviceposition)
  // Nobody has been charged for the former amount.
  dropProofs()
  chooseAgain(payForm())
  stay(change, change === 'amount_changed' ? amountsMarkup(order.cart.total, cart.total) : undefined)
}

const amountsMarkup = (...amounts: unknown[]): string =>
  amounts.map((amount) => `<b${attributes({ 'vimo-lang-price': toFixed(toNumber(amount), 2) })}></b>`).join(' → ')

function orderOfPage(): OrderSubmission {
  const { cfg, datas, vars } = vimo
  const { fields, isGuest, postFields } = checkout._vars!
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

function sendOrder(order: OrderSubmission, deviceposition: object | ''): void {
  const { datas, modules } = vimo
  const trace = traceOf(order)
  order.sent = trace.sent
  // By this time the server sees whether the order is still expected.
  modules.cart.calculate.calculateParts.clock()
  order.cart.clock = datas.cart.clock
  Object.assign(order, { deviceposition, logHistory: vimo._logHistory.slice() })
  const sentOver = line()
  if (!request('checkout/submitOrder', order, undefined, 'once')) {
    return stay('offline')
  }
  // Why the last try came to nothing would be taken for what becomes of this one.
  lastRefusal().remove()
  // What still happens to an earlier order is told in the list of orders.
  travel({ type: 'send', trace, request: order })
  checkout.progress.set('process')
  void watchOver(sentOver)
}

function traceOf({ cart, form, id, isGuest, sent }: OrderSubmission): Trace {
  const orders = [...Object.values(knownOrders()), ...recentOrders(), ...otherOrders().map(({ order }) => order)]
  const followed = followedOrder()
  const former = ownTrace() ?? storedTrace()
  const trace: Trace = {
    sent: sent!,
    time: vimo.Date.get().getTime(),
    customer: vimo.datas.user?.id ?? '',
    branch: cart.branch ?? '',
    mode: cart.mode ?? '',
    contents: contentsOf(cart.customers),
    wishes: wishesOf({ cart, form }),
    // Their answers may come once more.
    known: [...new Set([...(former?.known ?? []), ...orders.map(({ id }) => id), ...(followed ? [followed.id] : [])])],
    ...(id && { id }),
    ...(isGuest ? { isGuest: true } : {}),
  }
  return isLost(former) && isSameOrder(former, trace) ? sentAgain(trace, former, orders) : trace
}

const checkout: typeof vimo.modules.checkout = join(vimo.modules.checkout, {
  submission,
  validate: { all, missing, prePostValidation },
})

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    submission: typeof submission
  }
  interface CheckoutValidation {
    prePostValidation: typeof prePostValidation
  }
}
