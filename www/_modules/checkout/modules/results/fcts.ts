import { toNumber } from '../../../../core/rules/money'
import type { OrderRecord, OrderStatusEvent } from '../../protocol'
import { sumsOf } from '../../rules/order'

/** What a step of the order changes on its timeline. Cards go by their class names. */
export interface Step {
  /** Shows with its text and the time. */
  opens?: string
  /** The server or the kitchen is working on this step. */
  isActive?: true
  /** Other cards that show, without their text. */
  shows?: string[]
  hides?: string[]
  /** A shop's orders go through its own system: the step isn't told to its customers. */
  isKitchen?: true
}

/** Of the cards of one step a single one shows: that it is under way, that it failed or that it is done. */
const one = (own: string, state: string, ...others: string[]): Step => ({
  opens: own + state,
  hides: others.map((other) => own + other),
})

/** The shop has given the order up, wherever it was by then. */
const turnedDown: Step = { opens: 'orderRejected' }

/** What each status shows. Those that need more than that are in the handlers too. */
export const steps: Record<string, Step> = {
  paymentSelectedMedia: {},
  paymentPreAuthProcessing: { ...one('paymentPreAuth', 'Processing', 'Failed', 'Processed'), isActive: true },
  paymentPreAuthProcessed: one('paymentPreAuth', 'Processed', 'Failed', 'Processing'),
  paymentPreAuthFailed: one('paymentPreAuth', 'Failed', 'Processed', 'Processing'),
  paymentNotProcessed: { hides: ['paymentPreAuthFailed', 'paymentPreAuthProcessing', 'paymentCaptureProcessing'] },
  balanceCheckProcessing: { ...one('balanceCheck', 'Processing', 'Failed', 'Cleared'), isActive: true },
  balanceCheckCleared: one('balanceCheck', 'Cleared', 'Failed', 'Processing'),
  balanceCheckFailed: one('balanceCheck', 'Failed', 'Cleared', 'Processing'),
  retailOrderProcessing: {},
  pendingApproval: { opens: 'pendingApproval', isActive: true, isKitchen: true },
  orderApproved: { shows: ['orderApproved'], hides: ['pendingApproval'], isKitchen: true },
  orderRejected: { opens: 'orderRejected', hides: ['pendingApproval', 'orderConfirmation'], isKitchen: true },
  Canceled: turnedDown,
  Incomplete: turnedDown,
  sendingOrder: { opens: 'sendingOrderToPOS', isActive: true, isKitchen: true },
  xmlFileWritten: { opens: 'xmlFileWritten', hides: ['sendingOrderToPOS'], isKitchen: true },
  xmlFileProcessed: { isKitchen: true },
  sendingOrderFailed: { opens: 'sendingOrderFailed', hides: ['sendingOrderToPOS', 'xmlFileWritten'], isKitchen: true },
  orderConfirmed: {
    opens: 'orderConfirmed',
    hides: ['orderConfirmation', 'orderConfirmationFailed'],
    isKitchen: true,
  },
  orderConfirmationFailed: { opens: 'orderConfirmationFailed', hides: ['orderConfirmation'], isKitchen: true },
  posFailed: { isKitchen: true },
  paymentCaptureProcessing: { ...one('paymentCapture', 'Processing', 'Processed'), isActive: true, isKitchen: true },
  paymentCaptureProcessed: { ...one('paymentCapture', 'Processed', 'Processing'), isKitchen: true },
  balanceCaptureProcessing: { ...one('balanceCapture', 'Processing', 'Cleared'), isActive: true, isKitchen: true },
  balanceCaptureCleared: { ...one('balanceCapture', 'Cleared', 'Processing'), isKitchen: true },
  Completed: { opens: 'orderCompleted', isKitchen: true },
  userCanceled: { shows: ['orderCanceled'], hides: ['pendingCancelation', 'balanceCheckFailed'] },
}

const aliases: Record<string, string> = {
  paymentDataDecryptionFailed: 'paymentPreAuthFailed',
  orderSent: 'xmlFileWritten',
  xmlFileWriteFailed: 'sendingOrderFailed',
  internalError: 'sendingOrderFailed',
  PosFailed: 'posFailed',
}
/** The name under which a status is handled. */
export const handledAs = (status: string): string => (Object.hasOwn(aliases, status) ? aliases[status]! : status)

/** Nothing more becomes of the order. */
export const isFinal = (status: string): boolean =>
  ['Completed', 'userCanceled', 'posFailed', 'sendingOrderFailed', 'orderRejected', 'orderConfirmationFailed'].includes(
    handledAs(status),
  ) || ['Canceled', 'Incomplete', 'PosFailed'].includes(status)

/** The analytics services hear of this status. */
export const isReported = (status: string): boolean => reported.has(status)
const reported = new Set([
  'paymentPreAuthProcessing',
  'paymentPreAuthProcessed',
  'paymentPreAuthFailed',
  'pendingApproval',
  'orderApproved',
  'orderRejected',
  'sendingOrder',
  'orderSent',
  'xmlFileWritten',
  'xmlFileWriteFailed',
  'sendingOrderFailed',
  'posFailed',
  'userCanceled',
  'Completed',
])

/** The steps of the payment that are still to come, by how the customer pays. */
export function paymentCards(medium: string): string[] {
  if (['creditcard', 'TPV'].includes(medium) || medium.includes('loyalty'))
    return ['paymentPreAuthProcessing', 'paymentCaptureProcessing']
  return medium === 'balance' ? ['balanceCheckProcessing', 'balanceCaptureProcessing'] : []
}

/** The order is paid already. Who pays on reception still owes the amount. */
const isPaid = (medium: string): boolean =>
  ['creditcard', 'TPV', 'balance', 'points', 'stripe', 'paypal'].includes(medium) || medium.includes('loyalty')

/** What the customer has paid or owes, his tip included; nothing where the server hasn't told it. `rest`: what he owes beyond a deposit. */
export function amountOf({ amounts, payment_media, total }: Pick<OrderRecord, 'amounts' | 'payment_media' | 'total'>): {
  isPaid: boolean
  amount?: number
  rest?: number
} {
  const hasPaid = isPaid(payment_media)
  const { due, paid, total: whole } = sumsOf({ amounts, total })
  const amount = (hasPaid && paid) || whole
  const rest = hasPaid ? toNumber(due) : 0
  return { isPaid: hasPaid, ...(amount !== undefined && { amount: toNumber(amount) }), ...(rest > 0 && { rest }) }
}

/** The number of an order as customers see it, in the part before its last characters and those. */
export const numberOf = (id: string, invoice?: string): [start: string, end: string] =>
  invoice ? [invoice.slice(0, -3), invoice.slice(-3)] : [id.slice(0, 13), '']

export interface ToldStep {
  event: OrderStatusEvent
  date: string
}
