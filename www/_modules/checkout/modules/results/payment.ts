import { $ } from '../../../../core/dom'
import { fillFromObj } from '../../../../core/forms/record'
import { textOf } from '../../../../core/markup'
import type { MessageOf } from '../../../../core/protocol'
import { request } from '../../../../core/request'
import { toFixed } from '../../../../core/rules/money'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { mediumOf } from '../../fcts'
import { hasTerminal, kioskHost } from '../../kioskHost'
import type { OrderForm, Proofs } from '../../protocol'
import { dropProofs, keepSent, proofs, startSending, stopSending } from '../../sending'
import { amountDue, sentTip, tipField, tipIn, untipped } from '../payment/form'
import { all } from '../payment/ready'
import { cartToEdit } from '../submission/fcts'
import { label, lock, unlock } from '../submission/lock'
import { withPosition } from '../submission/position'
import { followed } from './followed'
import './paymentTemplate'
import type { StatusMessage } from './statuses'
import { card, open, payWith, restyle, scrollTo, show, writeDetails } from './timeline'

/** Where the customer tries again to pay. */
const place = (): JQuery => $('#reProcessPayment')
/** The form that the order, or the last try to pay it, was sent with. */
const sentForm = (): OrderForm | undefined => vimo.datas.myorder?.datas.form

/** The card was refused: the customer tries again, changes his order or lets it go. */
export function paymentPreAuthFailed({ datas: { id, message, newStatus } }: StatusMessage): void {
  stopSending()
  if (hasTerminal()) return askAtTerminal(id, message)
  explain(card('paymentPreAuthFailed'), message ?? '', `errorTypes.${newStatus}`)
  const form = sentForm()
  const chosen = form?.checkout?.cc?.select ?? ''
  if (newStatus === 'paymentDataDecryptionFailed') {
    delete vimo.datas.user?.cards?.[chosen]
    delete form?.checkout?.cc?.select
  }
  drawForm(id, form)
}

/** Says why the payment has failed: in the words of whoever refused it, unless there are better ones. */
function explain(failed: JQuery, message: string, text: string): void {
  const path = `checkout.process.alerts.${text}`
  const details = show(failed.find('.paErrorDetails'))
  if (vimo.functions.language.getLocale(path)) vimo.layout.outContent(details, textOf(path))
  else writeDetails(details, message)
}

function drawForm(id: string, sent: OrderForm | undefined): void {
  const { checkout } = vimo.modules
  const amounts = { due: followed.order?.total, untipped: untipped(), tip: toFixed(sentTip(), 2) }
  const view = { ...ownerKnown(), ...checkout._vars?.fields, ...sent?.checkout?.cc?.newcc, id, ...amounts }
  checkout.generatePaymentFields(view)
  vimo.layout.outContent(
    place(),
    render('paymentInfos', () => template.checkout.paymentInfos(), view),
  )
  const form = place().find('form')
  const select = form.find<HTMLSelectElement>('select[name="checkout.cc.select"]')
  const chosen = sent?.checkout?.cc?.select
  checkout.manageCCFields(form)
  // The window of a payment service opens for whoever asks for it.
  if (
    chosen &&
    chosen !== 'stripe' &&
    select.find('option').is((_, option) => (option as HTMLOptionElement).value === chosen)
  )
    select.val(chosen).trigger('change')
  const { exp } = sent?.checkout?.cc?.newcc ?? {}
  if (exp) fillFromObj(exp, 'checkout.cc.newcc.exp')
  vimo.forms.onSubmit(form, { submit: (_form, values) => tryAgain(id, values as OrderForm) })
  place()
    .off('.retry')
    .on('click.retry', '.editCartBtn', () => editOrder(id))
    .on('click.retry', '.cancelBtn', ({ currentTarget }) => {
      label($(currentTarget).prop('disabled', true), true)
      cancelMyOrder(id)
    })
}

/** What is known of whoever pays when the page has been loaded anew since. */
function ownerKnown(): object {
  const { firstname, lastname } = vimo.datas.user ?? {}
  const { stnumber, street, ...address } = followed.order?.address_infos ?? {}
  return { ...address, firstname, lastname, ...(street && { address: `${stnumber}, ${street}` }) }
}

/** The order goes on: there is nothing left to try. */
export function endTry(): void {
  if (!place().children().length) return
  place().empty()
  show(card('paymentPreAuthFailed'), false)
}

/** Sends another try to pay, which may charge the customer: now or never. */
function pay(datas: {
  id: string
  form?: OrderForm
  cart?: Proofs
  method?: string
  isAnonymous?: boolean
  deviceposition?: unknown
}): boolean {
  const isSent = request('checkout/retryPayment', datas, undefined, 'once')
  if (!isSent) {
    vimo.toastr('error', textOf('checkout.process.alerts.errorTypes.offline'))
    return false
  }
  followed.currentStatus = 'retryPayment'
  startSending()
  return true
}

function tryAgain(id: string, values: OrderForm): void {
  if (vimo.datas.sendingOrder || !all()) return
  const cart = proofs()
  if (!pay({ id, form: values, ...(isFilled(cart) && { cart }) })) return
  dropProofs()
  keepSent({ module: 'checkout', action: 'retryPayment', datas: { id, form: values } })
  const { order } = followed
  if (order) {
    if (tipField(place()).length)
      Object.assign(order, { total: amountDue(), amounts: { ...order.amounts, tip: tipIn(place()) } })
    payWith(order, mediumOf(values.checkout?.cc?.select))
  }
  lock(place())
}

/** The customer pays without a form: from his balance, or at the terminal. Meanwhile he can do nothing else. */
function payBy(method: 'balance' | 'TPV', id: string, choices: JQuery): void {
  if (vimo.datas.sendingOrder) return
  startSending()
  lock(choices)
  withPosition((deviceposition) => {
    if (pay({ id, isAnonymous: vimo.modules.checkout.isAnonymous(), method, deviceposition })) return
    stopSending()
    unlock()
  })
}

/** The customer changes what he has ordered: the next order replaces this one. */
function editOrder(id: string): void {
  const { datas, modules } = vimo
  const { cart, order } = followed
  const sent = cart ?? (order && { ...datas.cart, customers: order.products, mode: order.mode, branch: order.branchid })
  if (!sent) return
  datas.cart = cartToEdit(sent, datas.cart, id)
  modules.cart.save()
  modules.cart.update()
  location.hash = '#!/cart'
}

export function cancelMyOrder(id: string): void {
  const { checkout } = vimo.modules
  const isSent = request('checkout/cancelOrder', { isAnonymous: checkout.isAnonymous(), id }, undefined, 'once')
  if (!isSent) {
    vimo.toastr('error', textOf('checkout.process.alerts.errorTypes.offline'))
    return label(place().find('.cancelBtn').prop('disabled', false), false)
  }
  followed.currentStatus = 'cancelOrder'
  showCanceling()
}

function showCanceling(): void {
  place().empty()
  card('paymentPreAuthFailed').add(card('balanceCheckFailed')).children('.panel-body').hide()
  show($('#timeline > .panel-default'), false)
  open('pendingCancelation')
  scrollTo(card('pendingCancelation'), 100)
}

/** The page is drawn anew while the server hasn't answered yet: nobody asks for the same thing twice. */
export function holdAsked(asked: string): void {
  if (asked === 'cancelOrder') showCanceling()
  else if (asked === 'retryPayment') {
    startSending()
    lock(place().add(card('balanceCheckFailed')))
  } else return
  followed.currentStatus = asked
}

/** The card terminal of a kiosk covers the page while it works. */
function askAtTerminal(id: string, message: string | undefined): void {
  const heading = $('.blockUI.blockPage .blockMsg')
  const around = heading.length ? heading : place()
  vimo.layout.outContent(around, template.checkout.terminalFailed())
  writeDetails(around.find('.paErrorDetails'), message)
  around
    .off('.retry')
    .on('click.retry', '.reProcessPayment', () => {
      kioskHost()?.payment?.messages?.prepareCard?.()
      payBy('TPV', id, around)
    })
    .on('click.retry', '.cancelBtn', () => {
      cancelMyOrder(id)
      vimo.unblockUI()
    })
}

const refusals = ['invalid_form_data', 'payment_mode_required', 'invalid_order_id', 'order_already_completed']

/** The other try was refused, or the order's steps tell how it goes on. */
export function retryPayment({ datas }: Extract<MessageOf<'checkout'>, { action: 'retryPayment' }>): void {
  const { result, id } = datas
  if (!refusals.includes(result) || (id && id !== followed.orderid)) return
  stopSending()
  unlock()
  explain(card('paymentPreAuthFailed'), result, `errorTypes.${result}`)
  // Somebody has paid for it: there is nothing left to try.
  if (result === 'order_already_completed') place().empty()
  scrollTo(card('paymentPreAuthFailed'), 100)
}

/** The balance doesn't pay the order: the customer fills it up, tries again or lets the order go. */
export function balanceCheckFailed({ datas: { id, code, message } }: StatusMessage): void {
  stopSending()
  unlock()
  const { prepaid } = vimo.modules.account
  prepaid?.balance?.show()
  const failed = card('balanceCheckFailed')
  explain(failed, message ?? code ?? '', `balanceCheckFailed.errors.${code}`)
  failed
    .off('.retry')
    .on('click.retry', '.retryNow', () => payBy('balance', id, failed))
    .on('click.retry', '.cancelBtn', () => {
      cancelMyOrder(id)
      vimo.unblockUI()
    })
    .on('click.retry', '.refillBalanceBtn, [href="#refillBalance"]', (event) => {
      event.preventDefault()
      prepaid?.refill?.modal()
    })
}

/** The branch takes no cards just now: the customer pays on reception. */
export function paymentNotProcessed({ datas }: StatusMessage): void {
  if (datas.code !== 'processing_not_enabled') return
  const fallback = restyle(open('paymentPreAuthFailed'), 'warning')
  const { order } = followed
  if (order) payWith(order, 'card')
  const branch = vimo.datas.branchs[order?.branchid ?? '']
  const phone = branch && vimo.modules.branchs.functions.branchPhone(branch)
  vimo.functions.language.parseLocales(
    fallback.find('.failedText > [vimo-lang]').attr({
      'vimo-lang': 'checkout.process.alerts.paymentPreAuthFailed.processing_not_enabled.text',
      'data-phone': phone ? vimo.i18n.phones.format('CA', phone) : ' ',
    }),
  )
  scrollTo(fallback, 100)
}
