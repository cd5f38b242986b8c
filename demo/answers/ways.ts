import type { OrderForm, OrderRecord, OrderStatusEvent } from '../../www/_modules/checkout/protocol'
import type { BranchRecord } from '../../www/core/records'
import { isOn } from '../../www/core/rules/flags'
import { toCents } from '../../www/core/rules/money'

/** A step of an order, with how many times as long as others it takes. */
export type Step = Omit<OrderStatusEvent, 'id'> & { paces?: number }

/** How the next orders go. */
export interface Way {
  /** The code with which they are refused at once. */
  refusal?: string
  /** Takes them off the usual way. */
  turn?: (usual: Step[]) => Step[]
}

/** The steps up to one of them, and others from there on. An order that doesn't take that step keeps to its way. */
const at =
  (step: string, ...then: Step[]) =>
  (usual: Step[]): Step[] => {
    const place = usual.findIndex(({ newStatus }) => newStatus === step)
    return place < 0 ? usual : [...usual.slice(0, place), ...then]
  }
const isCapture = ({ newStatus }: Step): boolean => newStatus.startsWith('paymentCapture')

/** Every way that an order can go, by the words that the workbench has for it. */
export const ways: Record<string, Way> = {
  'go through': {},
  'be refused as too many': { refusal: 'too_much_orders' },
  'be refused for their security code': { refusal: 'cvv' },
  'be refused for a reason that nobody knows': { refusal: 'moon_is_full' },
  'have their card declined': {
    turn: at('paymentPreAuthProcessed', { newStatus: 'paymentPreAuthFailed', message: 'Declined (05)' }),
  },
  'have a stored card that can’t be read': {
    turn: at('paymentPreAuthProcessed', { newStatus: 'paymentDataDecryptionFailed' }),
  },
  'find card payments turned off': {
    turn: (usual) =>
      [
        ...at('paymentPreAuthProcessed', { newStatus: 'paymentNotProcessed', code: 'processing_not_enabled' })(usual),
        ...usual.slice(usual.findIndex(({ newStatus }) => newStatus === 'paymentPreAuthProcessed') + 1),
      ].filter((step) => !isCapture(step)),
  },
  'be turned down by the branch': { turn: at('orderApproved', { newStatus: 'orderRejected', code: 'TOO_BUSY' }) },
  'be cancelled by the branch midway': { turn: at('orderConfirmed', { newStatus: 'Canceled' }) },
  'not reach the kitchen': {
    turn: at('xmlFileWritten', {
      newStatus: 'sendingOrderFailed',
      code: 'unreachable',
      data: { message: 'No route to 10.0.0.7 <kitchen>' },
    }),
  },
  'break down on their way to the kitchen': {
    turn: at('xmlFileWritten', { newStatus: 'posFailed', code: 'posError' }),
  },
  'break down in the kitchen': {
    turn: at('orderConfirmed', { newStatus: 'posFailed', answer: { message: 'Table 0 is unknown' } }),
  },
  'get no invoice number': { turn: at('orderConfirmed', { newStatus: 'orderConfirmationFailed', code: 'timeout' }) },
  'be taken with a warning': {
    turn: (usual) =>
      usual.map((step) =>
        step.answer
          ? { ...step, answer: { ...step.answer, result: 'warning', message: 'Printer low on paper' } }
          : step,
      ),
  },
  'take a minute in the kitchen': {
    turn: (usual) => usual.map((step) => (step.newStatus === 'orderConfirmed' ? { ...step, paces: 60 } : step)),
  },
  'get stuck in the kitchen': { turn: at('orderConfirmed') },
}

interface Paid {
  order: OrderRecord
  branch: BranchRecord | undefined
  form: OrderForm
  /** What is left on the customer's prepaid account. */
  balance: number
  /** A shop's own system goes on with the order, and tells nothing more of it. */
  isShop: boolean
}

/** The usual way of an order, from the payment to the kitchen. The security code 000 is declined. */
export function stepsOf({ order, branch, form, balance, isShop }: Paid): Step[] {
  const { payment_media: medium, total } = order
  const invoice = String(10_000 + Math.floor(Math.random() * 9000))
  const { newcc, existcc } = form.checkout?.cc ?? {}
  if (medium === 'creditcard' && [newcc?.cvv, existcc?.cvv].includes('000'))
    return [{ newStatus: 'paymentPreAuthProcessing' }, { newStatus: 'paymentPreAuthFailed', message: 'Declined (05)' }]
  if (medium === 'balance' && balance < toCents(total))
    return [{ newStatus: 'balanceCheckProcessing' }, { newStatus: 'balanceCheckFailed', code: 'insufficient_funds' }]
  const isCard = ['creditcard', 'loyalty', 'TPV'].includes(medium)
  const reserve: Step[] = isCard
    ? [
        ...(medium === 'TPV' ? [{ newStatus: 'paymentSelectedMedia', code: 'TPV' }] : []),
        { newStatus: 'paymentPreAuthProcessing' },
        { newStatus: 'paymentPreAuthProcessed', data: { txnid: `T${invoice}` } },
      ]
    : medium === 'balance'
      ? [{ newStatus: 'balanceCheckProcessing' }, { newStatus: 'balanceCheckCleared' }]
      : []
  if (isShop) return [...reserve, { newStatus: 'retailOrderProcessing' }]
  const kitchen: Step[] = isOn(branch?.configs?.pos?.integrated)
    ? [
        { newStatus: 'sendingOrder' },
        { newStatus: 'xmlFileWritten' },
        { newStatus: 'xmlFileProcessed' },
        { newStatus: 'orderConfirmed', answer: { invoice, result: 'success' } },
      ]
    : [{ newStatus: 'pendingApproval' }, { newStatus: 'orderApproved', data: { eta: '35 min' } }]
  const authCode = `A${invoice}`
  const capture: Step[] = isCard
    ? [{ newStatus: 'paymentCaptureProcessing' }, { newStatus: 'paymentCaptureProcessed', data: { authCode } }]
    : medium === 'balance'
      ? [{ newStatus: 'balanceCaptureProcessing' }, { newStatus: 'balanceCaptureCleared', data: { authCode } }]
      : []
  return [...reserve, ...kitchen, ...capture, { newStatus: 'Completed', answer: { invoice, result: 'success' } }]
}
