import { $ } from '../../../../core/dom'
import { atHand } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import { type Flag, isOn } from '../../../../core/rules/flags'
import { toFixed } from '../../../../core/rules/money'
import { template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { orderAt } from '../../../account/modules/orders/known'
import { takeOrder } from '../../../account/modules/orders/records'
import type { OrderRecord, OrderStatusEvent } from '../../protocol'
import { statusBefore } from '../journey/fcts'
import { followed, followedOrder } from '../journey/journey'
import { clearsSession } from '../registration/registration'
import { countOrder } from './counting'
import { mayReplaceCart, takeBack } from './payment'
import { reportOrder } from './reporting'
import type { StatusMessage } from './statuses'
import { card, place, scrollTo, show, writeNumber } from './timeline'

export const isShop = (): boolean => vimo.cfg.site.mode === 'retail'

/** Asks for the balance again when the order was paid from it. */
export function renewBalance(): void {
  if (followedOrder()?.payment_media === 'balance') void vimo.modules.account.prepaid.balance.getFromDB()
}

/** The number that the point of sale has given to the order. */
export function takeInvoice(id: string, { invoice }: NonNullable<OrderStatusEvent['answer']>): void {
  const order = orderAt(id)
  if (order && invoice) order.pos_orderid = invoice
}

/** The point of sale has taken the order, but something is wrong there. What it says of that is in the log. */
export function warnOf(place: JQuery, { result, message }: { result?: string; message?: string } = {}): void {
  if (result === 'warning' && message) show(place.find('.posWarning'))
}

/** The order has gone through: what the customer has to know of it stays before his eyes. */
export function completed({ datas: { id, answer } }: StatusMessage): void {
  const summary = card('orderCompleted')
  const order = followedOrder()
  const invoice = answer?.invoice
  if (answer) takeInvoice(id, answer)
  writeNumber(show(summary.find(invoice ? '.invoice_Number' : '.order_Number')).find('td > *'), id, invoice)
  warnOf(summary, answer)
  // Where and when it comes is what he needs first.
  place().find('.orderChoices').insertBefore(summary.find('.resume'))
  const { paid, ready } = followed() ?? {}
  if (ready) show(summary.find('.eta')).find('.time').text(ready)
  if (paid) {
    const { isPaid, amount, rest } = paid
    for (const [row, sum] of [
      ['.amount_paid', isPaid ? amount : undefined],
      ['.amount_due', isPaid ? rest : amount],
    ] as const) {
      if (sum === undefined) continue
      const shown = show(summary.find(row)).find('.amount')
      vimo.functions.language.parseLocales(shown.attr('vimo-lang-price', toFixed(sum, 2)))
    }
    const row = emailRow()
    if (row) show(summary.find(row))
    else summary.find('.email').remove()
  }
  const { checkout } = vimo.modules
  if (followed()?.isPast) return void checkout.suggestSignup()
  if (order) printTicket(order)
  reportOrder(id)
  countOrder()
  renewBalance()
  if (isOn(vimo.datas.options.menu?.checkout?.completed?.confirmationModal?.enabled) || clearsSession())
    return openConfirmation(id, invoice)
  scrollTo(summary, 100)
  if (atHand(checkout.suggestSignup)()) return
  checkout.logout(false)
  if (isOn(vimo.datas.options.menu?.checkout?.completed?.returnHomeOnCompleted)) returnHome(30_000)
}

/** Leaves the order after a while. Whoever has gone on meanwhile, be it to the checkout of the next one, isn't called back. */
function returnHome(delay: number): boolean {
  const isHere = $('#timeline').length > 0
  if (isHere) vimo.modules.system.deferedHashChange.set('home', delay)
  return isHere
}

/** Nothing where nobody knows whether a registered customer gets one. */
function emailRow(): string {
  const { email, sendconfmail, type } = vimo.datas.user ?? {}
  if (!email) return '.no_email'
  if (isOn(sendconfmail) || type === 'guest') return '.email_enabled'
  return sendconfmail === undefined ? '' : '.email_disabled'
}

function printTicket(order: OrderRecord): void {
  try {
    vimo.modules.orders.printTicket(order)
  } catch (error) {
    vimo.log('E', `The ticket could not be printed: ${(error as Error).message}`)
  }
}

/** Ends the dialog, once. */
let finish = (): void => {}

/** Shows the number of the order over everything else, for some seconds. */
const openConfirmation = dialog({
  markup: (_id: string, _invoice?: string) => template.checkout.results.orderConfirmationModal(),
  bind(element, id, invoice) {
    writeNumber(element.find('.orderNumber'), id, invoice)
    const modal = vimo.datas.options.menu?.checkout?.completed?.confirmationModal
    const seconds = (isOn(modal?.enabled) && Number(modal?.autoHide)) || 10
    const timer = setTimeout(() => finish(), seconds * 1000)
    finish = () => {
      finish = () => {}
      clearTimeout(timer)
      // The next order is under way already.
      if (followedOrder()?.id !== id) return
      element.modal('hide')
      vimo.modules.checkout.logout(returnHome(10_000) || clearsSession() ? undefined : false)
    }
  },
  /** The next customer of a kiosk may begin at once, and isn't to be signed out in the middle of it. */
  closed: () => clearsSession() && finish(),
})

/** No kitchen has the order: what was reserved for it won't be charged. */
export const tellReserve = (failed: JQuery): JQuery =>
  show(failed.find('.onlyReserved'), card('paymentPreAuthProcessed').is(':not(.hidden)'))

/** No kitchen has the order: its customer changes it, or sends it elsewhere. */
export const offerBack = (failed: JQuery): JQuery =>
  failed.off('.back').on('click.back', '.giveBack', () => void giveBack())

async function giveBack(): Promise<void> {
  if (!(await mayReplaceCart()) || !takeBack()) return
  // It will be an order of its own. Its remarks come along, as with any order that is ordered again.
  vimo.datas.cart.oldID = followedOrder()?.id
  delete vimo.datas.cart.orderName
}

/** The branch has turned the order down, and says why. Whoever can do something about it needn't choose everything anew. */
export function rejected({
  datas: { id, newStatus, code = newStatus === 'orderRejected' ? '' : newStatus },
}: StatusMessage): void {
  const path = `checkout.process.alerts.orderRejected.reasons.${code}.text`
  const hasText = vimo.functions.language.getLocale(path)
  const refused = card('orderRejected')
  const reason = refused.find('.reason')
  tellReserve(refused)
  vimo.layout.outContent(reason, textOf(hasText ? path : 'checkout.process.alerts.orderRejected.reasons.other'))
  offerBack(refused)
  refused.off('.reorder').on('click.reorder', '.reorderAddChange', () => {
    const order = followedOrder()
    if (order?.id === id) takeOrder(order)
    void vimo.modules.account.orders.reorderAddChange(id)
  })
}

/** The point of sale has failed: on the way there, or with the order in its hands. */
export function posFailed(message: StatusMessage): void {
  const { checkout, sessions } = vimo.modules
  const { _statuses } = checkout.results
  const own = followed()
  if (own && statusBefore(own, message.datas) === 'sendingOrder') _statuses.sendingOrderFailed?.(message)
  else _statuses.orderConfirmationFailed?.(message)
  if (own?.isPast) return
  // No account is offered: nobody wants one with a shop that has just failed him.
  if (clearsSession())
    setTimeout(() => {
      if (followedOrder()?.id !== message.datas.id) return
      vimo.log('L', 'Order posFailed, clearSessionOnCompleted : signing out')
      sessions.inactivityTimer._do(true)
    }, 5000)
  checkout.logout(false)
}

/** The order is gone, as its customer wanted. */
export function userCanceled(): void {
  const { checkout, sessions } = vimo.modules
  scrollTo(card('orderCanceled'))
  if (followed()?.isPast) return
  if (clearsSession()) {
    vimo.log('L', 'Order userCanceled, clearSessionOnCompleted : signing out')
    sessions.inactivityTimer._do(true)
  }
  checkout.logout(false)
  $('#reProcessPayment').empty()
  returnHome(30_000)
}

declare module '../../../../core/records' {
  interface MenuOptions {
    /** What happens when an order has gone through. */
    checkout?: {
      completed?: {
        /** Shows its number in a dialog, for so many seconds. */
        confirmationModal?: { enabled?: Flag; autoHide?: number | string }
        returnToHome?: { enabled?: Flag }
        /** Leads home half a minute later, unless an account is offered. */
        returnHomeOnCompleted?: Flag
      }
    }
  }
}
