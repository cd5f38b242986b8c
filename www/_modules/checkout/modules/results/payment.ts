import { $ } from '../../../../core/dom'
import { fillFromObj } from '../../../../core/forms/record'
import { dialled } from '../../../../core/functions/phones'
import { asTyped } from '../../../../core/functions/strings'
import { textOf } from '../../../../core/markup'
import { question } from '../../../../core/page/dialog'
import type { MessageOf } from '../../../../core/protocol'
import type { Cart } from '../../../../core/records'
import { request } from '../../../../core/request'
import { toFixed } from '../../../../core/rules/money'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { compositionOf } from '../../../cart/fcts'
import { mediumOf } from '../../fcts'
import { hasTerminal, tellTerminal } from '../../kioskHost'
import { dropProofs, proofs } from '../../proofs'
import type { OrderForm, OrderRecord, Proofs } from '../../protocol'
import { isTooLate } from '../../rules/due'
import type { Asked } from '../../rules/record'
import { followed, followedOrder, travel } from '../journey/journey'
import { amountDue, sentTip, tipField, tipIn, untipped } from '../payment/form'
import { all } from '../payment/ready'
import { cartToEdit, isUnpaid } from '../submission/fcts'
import { label, lock, unlock } from '../submission/lock'
import { withPosition } from '../submission/position'
import { chooseAgain } from '../windows/windows'
import './paymentTemplate'
import type { StatusMessage } from './statuses'
import { card, open, payWith, renewChoices, restyle, scrollTo, show, writeDetails } from './timeline'

/** Where the customer tries again to pay. */
const place = (): JQuery => $('#reProcessPayment')
/** The form that the order, or the last try to pay it, was sent with. */
const sentForm = (): OrderForm | undefined => vimo.datas.myorder?.datas.form

/** The card was refused: the customer tries again, changes his order or lets it go. */
export function paymentPreAuthFailed({ datas: { id, message, newStatus } }: StatusMessage): void {
  if (hasTerminal()) return askAtTerminal(id, message)
  explain(card('paymentPreAuthFailed'), message ?? '', `errorTypes.${newStatus}`)
  const form = sentForm()
  const chosen = form?.checkout?.cc?.select ?? ''
  const { asked, order } = followed() ?? {}
  // When the order is drawn anew, its customer may have sent another card since.
  if (newStatus === 'paymentDataDecryptionFailed' && !asked && order?.orderstatus === newStatus) {
    delete vimo.datas.user?.cards?.[chosen]
    delete form?.checkout?.cc?.select
  }
  // He may be paying for the next order: that form is none of this one's business.
  if (place().length) drawForm(id, form)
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
  const amounts = { due: followedOrder()?.total, untipped: untipped(), tip: toFixed(sentTip(), 2) }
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
  // Choosing the card window would open it, unasked.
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
    .on('click.retry', '.editCartBtn', editOrder)
    .on('click.retry', '.cancelBtn', ({ currentTarget }) => {
      label($(currentTarget).prop('disabled', true), true)
      cancelMyOrder(id)
    })
}

/** What is known of whoever pays when the page has been loaded anew since. */
function ownerKnown(): object {
  const { firstname, lastname } = vimo.datas.user ?? {}
  const { stnumber, street, ...address } = followedOrder()?.address_infos ?? {}
  return { ...address, firstname, lastname, ...(street && { address: [stnumber, street].filter(Boolean).join(', ') }) }
}

/** The order goes on: there is nothing left to try. */
export function endTry(): void {
  if (!place().children().length) return
  place().empty()
  show(card('paymentPreAuthFailed'), false)
}

const isPast = (order: OrderRecord): boolean =>
  vimo.cfg.site.mode !== 'retail' && isTooLate(order, vimo.datas.branchs[order.branchid], vimo.Date.get())

/** Sends another try to pay, which may charge the customer: now or never. */
function pay(datas: {
  id: string
  form?: OrderForm
  cart?: Proofs
  method?: string
  isAnonymous?: boolean
  deviceposition?: unknown
}): boolean {
  const own = followedOrder()
  // Nobody would make it, though it was paid: its customer chooses another time.
  if (own && isPast(own)) {
    void editOrder()
    return false
  }
  const isSent = request('checkout/retryPayment', datas, undefined, 'once')
  if (!isSent) {
    vimo.toastr('error', textOf('checkout.process.alerts.errorTypes.offline'))
    return false
  }
  const medium = datas.method ?? mediumOf(datas.form?.checkout?.cc?.select)
  const former = own?.payment_media
  if (former !== undefined) payWith(former, medium)
  // Another try may have another tip.
  const amounts = tipField(place()).length ? { total: amountDue(), tip: tipIn(place()) ?? 0 } : undefined
  travel({ type: 'ask', asked: 'retryPayment', form: datas.form, medium, amounts })
  if (amounts) renewChoices(followedOrder()!)
  return true
}

function tryAgain(id: string, values: OrderForm): void {
  if (vimo.datas.sendingOrder || !all()) return
  const cart = proofs()
  if (!pay({ id, form: values, ...(isFilled(cart) && { cart }) })) return
  dropProofs()
  lock(place())
}

/** The customer pays without a form: from his balance, or at the terminal. Meanwhile he can do nothing else. */
function payBy(method: 'balance' | 'TPV', id: string, choices: JQuery): void {
  if (vimo.datas.sendingOrder) return
  travel({ type: 'ask', asked: 'retryPayment' })
  lock(choices)
  withPosition((deviceposition) => {
    if (pay({ id, isAnonymous: vimo.modules.checkout.isAnonymous(), method, deviceposition })) return
    travel({ type: 'unask' })
    unlock()
  })
}

/** The customer changes what he has ordered: the next order replaces this one. What he has changed already stays. */
async function editOrder(): Promise<void> {
  const { datas, modules } = vimo
  if (datas.cart.unCompletedOrder === followedOrder()?.id && !modules.cart.isEmpty()) {
    location.hash = '#!/cart'
    return
  }
  if (!(await mayReplaceCart())) return
  const { isForgotten, order } = followed() ?? {}
  // Meanwhile it may have been paid from another page.
  if (!order || !isUnpaid(order) || !takeBack() || isForgotten) return
  const { cart } = datas
  // Its lines would come down to what else there is.
  const units = Object.fromEntries(compositionOf(cart.customers).map(({ id, qty }) => [id, qty]))
  cart.held = { branch: cart.branch, units }
  travel({ type: 'replace' })
}

/** Whoever has filled his cart for the next order is asked before a former one takes its place. */
export async function mayReplaceCart(): Promise<boolean> {
  if (vimo.modules.cart.isEmpty()) return true
  const texts = 'account.orders.history.reorder.replace'
  return question({ title: textOf(`${texts}.title`), text: textOf(`${texts}.text`), isDangerous: true })
}

/** The cart of an order of which only the server's record is left, as after a reload. */
const cartOf = ({ branchid: branch, mode, orderName, products: customers }: OrderRecord): Cart => ({
  ...vimo.datas.cart,
  branch,
  customers,
  mode,
  orderName: asTyped(orderName),
  // These were for what the cart has held since.
  fav: undefined,
  memos: undefined,
  oldID: undefined,
})

/** Puts what was ordered back into the cart, and leads there; false when nobody knows it any more. */
export function takeBack(): boolean {
  const { datas, modules } = vimo
  const { cart, order } = followed() ?? {}
  const sent = cart ?? (order && cartOf(order))
  if (!sent) return false
  datas.cart = cartToEdit(sent, datas.cart)
  // A catering has a day of its own, which its page asks for.
  if (order && order.mode !== 'Catering' && isPast(order)) {
    datas.cart.duetime = 'asap'
    vimo.toastr('info', textOf('cart.passed.duetime'))
  }
  modules.cart.save()
  modules.cart.update()
  location.hash = '#!/cart'
  return true
}

export function cancelMyOrder(id: string): void {
  const { checkout } = vimo.modules
  const isSent = request('checkout/cancelOrder', { isAnonymous: checkout.isAnonymous(), id }, undefined, 'once')
  if (!isSent) {
    vimo.toastr('error', textOf('checkout.process.alerts.errorTypes.offline'))
    return label(place().find('.cancelBtn').prop('disabled', false), false)
  }
  travel({ type: 'ask', asked: 'cancelOrder' })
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
export function holdAsked(asked: Asked | undefined): void {
  if (asked === 'cancelOrder') showCanceling()
  else if (asked === 'retryPayment') lock(place().add(card('balanceCheckFailed')))
}

/** The card terminal of a kiosk covers the page while it works: what there is to say of it, and the way out, stand there. */
function sayAtTerminal(markup: string, id: string, step: JQuery): JQuery {
  const heading = $('.blockUI.blockPage .blockMsg')
  const around = heading.length ? heading : step
  vimo.layout.outContent(around, markup)
  return around.off('.retry').on('click.retry', '.cancelBtn', () => {
    cancelMyOrder(id)
    vimo.unblockUI()
  })
}

function askAtTerminal(id: string, message: string | undefined): void {
  const around = sayAtTerminal(template.checkout.terminalFailed(), id, place())
  writeDetails(around.find('.paErrorDetails'), message)
  around.on('click.retry', '.reProcessPayment', () => {
    tellTerminal('prepareCard')
    payBy('TPV', id, around)
  })
}

/** Milliseconds after which a customer whom the terminal doesn't answer may give up. */
const terminalPatience = 30_000
let terminalLimit: ReturnType<typeof setTimeout> | undefined

/** The terminal reads the card of the order, or should. */
export function awaitTerminal(id: string): void {
  clearTimeout(terminalLimit)
  if (!hasTerminal()) return
  terminalLimit = setTimeout(() => {
    const { asked, order } = followed() ?? {}
    const isAwaited = ['received', 'paymentSelectedMedia', 'paymentPreAuthProcessing'].includes(
      order?.orderstatus ?? '',
    )
    if (order?.id === id && order.payment_media === 'TPV' && isAwaited && !asked)
      sayAtTerminal(template.checkout.terminalSilent(), id, open('paymentPreAuthProcessing').children('.panel-body'))
  }, terminalPatience)
}

const refusals = ['invalid_form_data', 'payment_mode_required', 'invalid_order_id', 'order_already_completed']

/** The other try was refused, or the order's steps tell how it goes on. */
export function retryPayment({ datas }: Extract<MessageOf<'checkout'>, { action: 'retryPayment' }>): void {
  const { result, id } = datas
  if (!refusals.includes(result) || (id && id !== followedOrder()?.id)) return
  travel({ type: 'unask', isForgotten: result === 'invalid_order_id' })
  unlock()
  // Whoever has paid in a window pays there anew.
  chooseAgain(place().find('form'))
  const failed = ['balanceCheckFailed', 'paymentPreAuthFailed'].map(card).find((one) => one.is(':not(.hidden)'))
  if (failed) explain(failed, result, `errorTypes.${result}`)
  // Somebody has paid for it: there is nothing left to try.
  if (result === 'order_already_completed') place().empty()
  if (failed) scrollTo(failed, 100)
}

/** The balance doesn't pay the order: the customer fills it up, tries again or lets the order go. */
export function balanceCheckFailed({ datas: { id, code, message } }: StatusMessage): void {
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
  const order = followedOrder()
  const branch = vimo.datas.branchs[order?.branchid ?? '']
  const phone = branch && vimo.modules.branchs.functions.branchPhone(branch)
  vimo.functions.language.parseLocales(
    fallback.find('.failedText > [vimo-lang]').attr({
      'vimo-lang': 'checkout.process.alerts.paymentPreAuthFailed.processing_not_enabled.text',
      'data-phone': phone ? vimo.i18n.phones.format('CA', phone) : ' ',
      'data-dial': dialled(phone || '') || ' ',
    }),
  )
  scrollTo(fallback, 100)
}
