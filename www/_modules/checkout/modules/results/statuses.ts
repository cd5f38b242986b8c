import { firstName } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import type { MessageOf } from '../../../../core/protocol'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { hasTerminal, kioskHost, tellTerminal } from '../../kioskHost'
import { followed, followedOrder } from '../journey/journey'
import {
  completed,
  isShop,
  offerBack,
  posFailed,
  rejected,
  renewBalance,
  takeInvoice,
  tellReserve,
  userCanceled,
  warnOf,
} from './ends'
import { type Step, steps } from './fcts'
import { awaitTerminal, balanceCheckFailed, paymentNotProcessed, paymentPreAuthFailed } from './payment'
import { reportOrder } from './reporting'
import { card, drawStep, restyle, show, writeDetails, writeNumber } from './timeline'
import { waitCheck } from './waitCheck'

/** A step of an order as the server tells it. */
export type StatusMessage = Extract<MessageOf<'checkout'>, { action: 'orderStatusUpdate' }>
type Handler = (message: StatusMessage) => void

/** What a step does beside what it shows and hides. */
const effects: Record<string, Handler> = {
  paymentSelectedMedia({ datas }) {
    if (datas.code === 'TPV') tellTerminal('followInstructions')
    awaitTerminal(datas.id)
  },
  paymentPreAuthProcessing({ datas }) {
    clearDetails()
    awaitTerminal(datas.id)
  },
  paymentPreAuthProcessed(message) {
    writeCode('#transactionid', message.datas.data?.txnid)
    paid(message)
    if (hasTerminal()) vimo.unblockUI()
  },
  paymentPreAuthFailed,
  paymentNotProcessed,
  balanceCheckProcessing: clearDetails,
  balanceCheckCleared(message) {
    paid(message)
    if (kioskHost()?.balance?.cfg?.enabled) vimo.unblockUI()
  },
  balanceCheckFailed,
  paymentCaptureProcessed: ({ datas }) => writeCode('#paymentAuthCode', datas.data?.authCode),
  balanceCaptureCleared: ({ datas }) => writeCode('#balanceAuthCode', datas.data?.authCode),

  /** A shop's own system goes on with the order, and nothing more is told of it. */
  retailOrderProcessing({ datas }) {
    const { branchs, cart } = vimo.datas
    const branch = branchs[followedOrder()?.branchid ?? cart.branch ?? '']
    if (!isShop() && !isOn(branch?.configs?.noOrderTimeout)) return
    show(card('retailOrderProcessing')).children('.panel-body').show()
    for (const name of [
      'sendingOrderToPOS',
      'orderConfirmation',
      'paymentCaptureProcessing',
      'balanceCaptureProcessing',
    ])
      show(card(name), false)
    if (!isShop() || followed()?.isPast) return
    reportOrder(datas.id)
    renewBalance()
    vimo.modules.checkout.logout(false)
  },

  orderRejected: rejected,
  Canceled: rejected,
  Incomplete: rejected,
  sendingOrder({ datas }) {
    waitCheck.init(30, card('sendingOrderToPOS'), datas.id)
  },
  xmlFileWritten({ datas }) {
    const waiting = restyle(show(card('orderConfirmation')), 'info')
    waiting.children('.icon').addClass('animated')
    waiting.children('.panel-body').show()
    waitCheck.init(30, waiting, datas.id)
  },
  xmlFileProcessed() {
    const waiting = card('orderConfirmation')
    show(waiting.find('.orderSent_xmlFileWritten'), false)
    show(waiting.find('.orderSent_xmlFileProcessed'))
  },
  orderConfirmed({ datas }) {
    const { id, answer } = datas
    const confirmed = card('orderConfirmed')
    if (answer) {
      writeNumber(confirmed.find('.orderNumber'), '', answer.invoice)
      takeInvoice(id, answer)
      warnOf(confirmed, answer)
    }
    // An empty value would leave its placeholder standing.
    vimo.functions.language.parseLocales(confirmed.find('.thanks').attr('data-name', firstName() || ' '))
  },

  sendingOrderFailed(message) {
    const { datas } = message
    const failed = card('sendingOrderFailed')
    if (!failed.length) return failedElsewhere(message)
    tellReserve(failed)
    offerBack(failed)
    nameError(failed, datas.code)
  },
  orderConfirmationFailed(message) {
    const { datas } = message
    const failed = card('orderConfirmationFailed')
    if (!failed.length) return failedElsewhere(message)
    nameError(failed, datas.code ?? 'posError')
  },
  posFailed,
  Completed: completed,
  userCanceled,
}

/** A branch without a connected point of sale has no cards for its failures: whatever has failed is told all the same. */
const failedElsewhere = (message: StatusMessage): void => _statuses.Incomplete?.(message)

const nameError = (failed: JQuery, code: string | undefined): void => {
  for (const line of failed.find('[data-error-type]').toArray())
    line.classList.toggle('hidden', line.dataset.errorType !== code)
}

/** Writes a code that the server tells only once. Without it, as after a reload, the card shows no text. */
const writeCode = (place: string, code = ''): void =>
  void $(place).text(code).closest('.panel-body').toggle(Boolean(code))

function clearDetails(): void {
  writeDetails($('.paErrorDetails'), undefined)
}

/** A shop hears nothing more of an order that is paid for. */
function paid(message: StatusMessage): void {
  _statuses.retailOrderProcessing?.(message)
}

const handler =
  (status: string, step: Step): Handler =>
  (message) => {
    if (step.isKitchen && isShop()) return
    drawStep(step)
    effects[status]?.(message)
  }

/** What is done at each status. Merchants may put functions of their own here. */
export const _statuses: Record<string, Handler> = Object.fromEntries(
  Object.entries(steps).map(([status, step]) => [status, handler(status, step)]),
)
