import { $ } from '../../core/dom'
import { atHand, join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { redirect } from '../../core/redirect'
import { toCents, toNumber } from '../../core/rules/money'
import { render, template } from '../../core/templates'
import { slideDown } from '../../core/ui/motion'
import { toggle } from '../../core/ui/visible'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import type { AddressRecord } from '../account/protocol'
import '../btnsCheck/btnsCheck'
import { showAmount } from '../cart/modules/update/money'
import type { CustomerView } from '../cart/rules/display'
import '../cart/modules/update/pages'
import { fillMemos, followMode, followTime, holdEnter, leadToMissing } from './controls'
import './designer'
import { elsewhere, isReady } from './guards'
import { keepTyped, lastRefusal } from './keeping'
import { journeyNow, travel } from './modules/journey/journey'
import { methodIn, payForm } from './modules/payment/form'
import { generateDatesFields, manageCCFields, manageLoyaltyCards } from './modules/payment/panel'
import { notTaken } from './modules/payment/ready'
import { showShares, tips } from './modules/payment/tips'
import { noteTotal, shownTotal } from './modules/payment/total'
import { whenWorkedOut } from './modules/payment/workedOut'
import { lock } from './modules/submission/lock'
import './modules/submission/submission'
import { dropOutdated } from './modules/windows/windows'
import './pageTemplate'
import { showChoices } from './choices'
import { isSameOffer, isTaken } from './rules/payment'
import {
  type CheckoutView,
  destination,
  isGuest,
  isOpenNow,
  linesNow,
  paymentNow,
  phoneOf,
  viewOf,
  waysToPay,
} from './view'

/** The page as it was drawn last. */
let view: CheckoutView
/** Gives the next drawing what was typed into the former one. */
let putBack = (): void => {}
const forgetTyped = (): void => void (putBack = () => {})

const open = screen({
  title: () => textOf('checkout.title'),
  elsewhere,
  isReady,
  markup() {
    const { cart, signin } = vimo.modules
    vimo.system.adrift.request()
    checkout.checkLastOrder.check()
    if (isGuest() && !vimo.datas.user?.id) signin.getGuestID._init({ branch: vimo.datas.cart.branch! })
    cart.calculate.calculate()
    view = viewOf()
    noteLines(view.cart)
    return render('checkoutpage', () => template.checkout.layout(), view)
  },
  bind(page) {
    const form = page.find('form')
    keepState(form)
    noteTotal()
    checkout.checkEmailForAmount()
    if (!view.branchIsOpen) return until(isOpenNow, { every: 5000 }, load)
    const { cart } = vimo.datas
    travel({ type: 'begin' })
    if (view.phone) cart.userPhone = view.phone
    else if (!view.isAnonymous) cart.userPhone = { type: vimo.datas.user?.phonetype, number: 'Invalid' }
    toggle(page.find('.needIDAlert'), !!cart.needidcard)
    toggle(page.find('.checkout-mode-wrapper'), view.modes.length > 1 && !view.due)
    followMode(form)
    const stopFollowing = followTime(form, !!view.due)
    const stopWaiting = view.isAnonymous ? undefined : until(hasOtherNumber, { every: 500 }, load)
    holdEnter(form)
    bindForm(form)
    leadToMissing(page)
    offerRemoval()
    manageCCFields(form)
    if (!view.isAnonymous) vimo.modules.account.cards.list()
    bindBalances(form)
    fillMemos(form)
    checkout.favoriteEdit.bindField()
    showChoices()
    putBack()
    forgetTyped()
    if (journeyNow().state === 'leaving') lock(form)
    vimo.modules.cart.update()
    checkout.checkLastOrder.display()
    checkout.results.remind()
    vimo.stats.track.checkout.page()
    return () => {
      stopFollowing()
      stopWaiting?.()
      stopAsking()
    }
  },
})

/** The customer has given another number in his account, or in another tab: about this order he is called there. */
function hasOtherNumber(): boolean {
  const { cart, user } = vimo.datas
  // An address may name its own number, and comes a moment after the customer.
  const isKnown = !cart.userAddress || !!isGuest() || !!user?.addresses
  return isKnown && (phoneOf() || undefined)?.number !== (view.phone || undefined)?.number
}

/** What the submission reads of the page. */
function keepState(form: JQuery): void {
  const { branchs, cart } = vimo.datas
  checkout._vars = {
    isGuest: isGuest(),
    a: view.deliveryAddress ?? false,
    branch: branchs[cart.branch ?? '']!,
    loyaltyMandatory: vimo.modules.loyalty._datas.must,
    fields: view,
    userPhone: view.phone,
    form,
    postFields: null,
  }
}

/** The fields of a card have texts of their own for what is missing. */
const cardFields = ['firstname', 'lastname', 'address', 'city', 'zipcode', 'ccnumber', 'cvv', 'alias']
const messages = Object.fromEntries(
  [...cardFields.map((field) => ['newcc', field]), ['existcc', 'cvv']].map(([card, field]) => [
    `checkout.cc.${card}.${field}`,
    { required: `checkout.cc.newcc.fields.${field}.errormessage` },
  ]),
)

/** Ends the wait of a tap for the amounts that are being worked out. */
let stopAsking = (): void => {}

function bindForm(form: JQuery): void {
  form.on('click', '.changeDelivAddr', (event) => {
    event.preventDefault()
    checkout.editDelivAddr.init()
  })
  // What was said of the last try is settled by what the customer changes.
  const settle = (): void => {
    $('.lastMinuteCheckoutErrors').hide()
    if (lastRefusal().remove().length) checkout.results.remind()
  }
  form
    .on('change', ({ originalEvent }) => originalEvent && settle())
    // The row has been drawn anew by then, and is no longer part of the form.
    .on('click', ({ target }) => target.closest('.payChoice') && settle())
  vimo.forms.onSubmit(form, {
    messages,
    submit() {
      const { results, submission, validate } = checkout
      const seen = shownTotal()
      stopAsking()
      stopAsking = whenWorkedOut(() => {
        if (isOthers()) checkout.load()
        else if (seen !== shownTotal()) results.alert('amount_changed')
        else if (atHand(validate).prePostValidation()) submission.send()
      })
    },
    invalid: ([first]) => $(first!).closest('details').prop('open', true),
  })
}

function bindBalances(form: JQuery): void {
  const { balanceRefill, prepaid } = vimo.modules.account
  if (view.payments_balance) {
    // Another order may have been paid from the balance since. One that isn't known yet is asked for by its links.
    if (atHand(prepaid).balance.get() !== null) void prepaid.balance.show()
    prepaid.bindBalance()
  }
  form.on('click', '.balanceRefillShow', (event) => {
    event.preventDefault()
    balanceRefill.show()
  })
}

/** The lines as they were drawn last, and what they cost: a refresh fills in their amounts, and no more. */
let shown: { lines: string; prices: string; sum?: number } = { lines: '', prices: '' }
/** Says what of them is new. What they come to is sure once they have been worked out anew. */
function noteLines(people: CustomerView[], sum?: number): { isNew: boolean; costsElse: boolean } {
  const items = people.map((person) => person.items)
  const lines = JSON.stringify([
    items.map((list) => list.map(({ id, qty, isAvailable }) => [id, qty, isAvailable])),
    // Parts of a line may be gone too.
    people.map(({ unavailableItems }) => unavailableItems),
  ])
  const prices = JSON.stringify(items.map((list) => list.map(({ unitprice }) => unitprice)))
  const isNew = lines !== shown.lines
  const isSumNew = shown.sum !== undefined && sum !== shown.sum
  const costsElse = !isNew && (prices !== shown.prices || isSumNew)
  shown = { lines, prices, sum }
  return { isNew, costsElse }
}

/** The order is another customer's by now, or goes elsewhere: a guest may have got an account, or an address may be gone. */
function isOthers(): boolean {
  const idOf = (address?: AddressRecord): unknown => address && (address.id ?? true)
  if (!isGuest() !== !view.guestCheckout) return true
  // The addresses come a moment after the customer.
  return !!(isGuest() || vimo.datas.user?.addresses) && idOf(destination()) !== idOf(view.deliveryAddress)
}

/** The cart has been worked out anew: prices, promotions or what can be had may have changed under the customer's hands. */
function follow(): void {
  // The page may still wait for its records, or show the way of an order.
  if (!open.isOpen() || !$('#checkoutPage .orderLines').length) return
  const { cart } = vimo.datas
  noteTotal()
  const codes = (list: { code: string }[] = []): string => list.map(({ code }) => code).join()
  // The branch may have changed its hours.
  if (!view.due) vimo.functions.forms.timeSelection.renew('[name="checkout.duetime"]')
  const ways = waysToPay()
  const chosen = methodIn(payForm())
  if (chosen && !isTaken(chosen, ways)) vimo.toastr('warning', textOf(notTaken))
  const isOtherOffer = !isSameOffer(ways, view) || codes(cart.taxlist) !== codes(view.taxlist)
  if (vimo.modules.cart.isEmpty() || isOtherOffer || isOthers()) return checkout.load()
  dropOutdated()
  showShares()
  showChoices()
  showAmount($('.amountMissing b'), toNumber(cart.orderMinAmount) - toNumber(cart.subtotal))
  const people = { ...view, cart: linesNow() }
  // A promotion may have ended. The tip is the customer's own.
  const { isNew, costsElse } = noteLines(people.cart, toCents(toNumber(cart.total) - toNumber(cart.tip)))
  if (costsElse) vimo.toastr('info', textOf('checkout.newPrices'))
  if (!isNew) return
  vimo.layout.outContent(
    '.orderLines',
    render('checkoutLines', () => template.checkout.panels.lines(), people),
  )
  offerRemoval()
  vimo.modules.cart.updateParts.display.checkout(people.cart)
}

/** What can't be had any more can be taken out here: nobody has to leave what he has typed. */
function offerRemoval(): void {
  const places = $('.orderLines .ItemContainer[data-isavailable="false"] .product_name_and_extras')
  for (const place of places.toArray())
    vimo.layout.outContent(
      place,
      `<button type="button" class="btn btn-default btn-sm removeProduct">${icon('trash-o')} ${textOf('system.remove')}</button>`,
      true,
    )
}

/** Draws the page anew from the cart. What the customer has typed stays. */
function load(): void {
  if (!location.hash.startsWith('#!/checkout')) return
  // An order that has left has the page for itself.
  const results = atHand(checkout.results)
  if (results.holdsPage() || (vimo.modules.cart.isEmpty() && results.resume())) return
  putBack = keepTyped()
  if (!open.isOpen() || !isReady()) return open()
  const next = elsewhere()
  if (!next) return open.redraw()
  forgetTyped()
  redirect(next)
}

function _init(): void {
  forgetTyped()
  if (!atHand(checkout.results).resume()) open()
}

/** Says on the page why the order can't leave at this last moment. */
function stopCheckout(codes: string[]): void {
  const own = vimo.functions.btnsCheck(false, true)
  // What only the server knows stays until the customer changes something.
  const area = $('.lastMinuteCheckoutErrors').attr('data-judged', String(codes.every((code) => own.includes(code))))
  const entries = codes.map((code) => render('btnsCheckReason', () => template.btnsCheck.reason(), { code }))
  vimo.layout.outContent(area, `<ul>${entries.join('')}</ul>`)
  void slideDown(area, 250)
  const button = $('.checkoutPageSubmit').prop('disabled', true).attr('data-held', '')
  setTimeout(() => {
    // An order that has left meanwhile keeps its button blocked.
    button.removeAttr('data-held').not('[data-process="init"]').prop('disabled', false)
    vimo.functions.btnsCheck()
  }, 5000)
  vimo.scrollTo(area, 100)
  vimo.log('W', ['stopped checkout because', codes])
}

const editDelivAddr = {
  /** Lets the customer choose another address. */
  init: (): void => vimo.modules.cart.selectAddress.change(),
  newAddress: (): void => checkout.load(),
}

const members = {
  _init,
  load,
  follow,
  stopCheckout,
  editDelivAddr,
  generateDatesFields,
  /** Adds to a record what the customer may pay with. */
  generatePaymentFields: (fields: object): void => void Object.assign(fields, paymentNow()),
  manageCCFields,
  manageLoyaltyCards,
  tips,
}
export type PageMembers = typeof members
const checkout: typeof vimo.modules.checkout = join(vimo.modules.checkout, members)
