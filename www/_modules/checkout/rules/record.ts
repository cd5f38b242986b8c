import { toCents, toNumber } from '../../../core/rules/money'
import { amountOf, isFinal, type ToldStep } from '../modules/results/fcts'
import { isUnpaid, type Trace } from '../modules/submission/fcts'
import type { OrderRecord, OrderStatusEvent, SentOrder, SubmittedCart } from '../protocol'

// An order that the server has is built here and nowhere else: from what was confirmed, every step that is known of it and
// what its customer has asked for since. Whoever hears something of it adds that to the facts.

/** What the customer has asked for once the server had his order. */
export type Asked = 'retryPayment' | 'cancelOrder'

/** Another try to pay: how, and what the order comes to with its tip. */
export interface Payment {
  medium?: string
  amounts?: { total: number; tip: number }
}

export interface Facts {
  trace?: Trace
  /** What was ordered, as far as this page knows it. */
  cart?: SubmittedCart
  memos?: string[]
  /** The last request that carried the order or a try to pay it. After a reload nobody knows it any more. */
  request?: SentOrder
  /** The order as the server has told it last. */
  record: OrderRecord
  /** Its steps in their order, whoever has told them. */
  told: ToldStep[]
  asked?: Asked
  /** The latest try to pay, until the server tells of it itself. */
  payment?: Payment
  /** Somebody waits for the server: no page loads anew, and no other order leaves. */
  isBusy: boolean
  /** Its customer is changing it. */
  isReplaced?: boolean
  /** The server no longer knows it: there is nothing to replace. */
  isForgotten?: boolean
  /** All that there was to do for it has been done. */
  isReleased?: boolean
  /** The end for which all has been done that it sets off: when the order is drawn again, that isn't repeated. */
  past?: string
  /** The outcome that its customer has seen. */
  seen?: Outcome
  /** The customer has asked for its way, or has it before him: it shows although his cart holds the next order. */
  opened?: 'asked' | 'shown'
}

type Outcome = 'completed' | 'failed' | 'canceled'

/** An order that the server has, with all that follows from the facts. */
export interface Taken extends Facts {
  /** "ended": nothing more becomes of it. */
  state: 'taken' | 'ended'
  /** As it stands by now. */
  order: OrderRecord
  /** Whether it is paid, and what has been paid or is due. */
  paid: ReturnType<typeof amountOf>
  /** When the branch says that it is ready. */
  ready?: string
  /** What has ended it. */
  end?: string
  outcome?: Outcome
  isPast: boolean
  isSeen: boolean
}

export function recordOf(facts: Facts): Taken {
  const { asked, trace } = facts
  const order = orderBy(facts)
  const last = facts.told.findLast(({ event }) => isFinal(event.newStatus))
  const end = last?.event.newStatus ?? (facts.isReleased ? 'released' : undefined)
  const hasEnded = end !== undefined
  const outcome = hasEnded ? outcomeOf(facts.told, order) : undefined
  const ready = latest(facts.told, ({ data }) => data?.eta) ?? trace?.ready
  return {
    ...facts,
    state: hasEnded ? 'ended' : 'taken',
    order,
    paid: amountOf(order),
    ready,
    end,
    outcome,
    trace: trace && { ...trace, id: order.id, ...(ready && { ready }) },
    isBusy: facts.isBusy && !hasEnded && (asked === 'retryPayment' || !isUnpaid(order)),
    isReplaced: facts.isReplaced && canChange(order),
    isPast: hasEnded && facts.past === end,
    isSeen: hasEnded && facts.seen === outcome,
  }
}

function orderBy({ cart, memos, payment, record, told }: Facts): OrderRecord {
  const { tip = record.amounts.tip, total = record.total ?? cart?.total } = payment?.amounts ?? {}
  // Until the server tells what has been paid, it is what the branch has asked for.
  const deposit = cart?.useDeposit ? toCents((toNumber(total) * toNumber(cart.depositpct)) / 100) : undefined
  return {
    ...record,
    // What the server leaves out is as it was sent.
    memos: record.memos ?? memos,
    branchid: record.branchid || (cart?.branch ?? ''),
    total,
    amounts: { ...record.amounts, tip, amntPaid: record.amounts.amntPaid ?? deposit },
    products: record.products?.length ? record.products : (cart?.customers ?? []),
    orderstatus: told.at(-1)?.event.newStatus ?? record.orderstatus,
    pos_orderid: latest(told, ({ answer }) => answer?.invoice) ?? record.pos_orderid,
    // The branch takes no cards just now: the customer pays on reception.
    payment_media: takesNoCards(told) ? 'card' : (payment?.medium ?? record.payment_media),
  }
}

/** The latest word on something. */
function latest(told: ToldStep[], read: (event: OrderStatusEvent) => string | undefined): string | undefined {
  const step = told.findLast(({ event }) => read(event))
  return step && read(step.event)
}

/** A later try to pay may go another way. */
const takesNoCards = (told: ToldStep[]): boolean =>
  told
    .slice(told.findLastIndex(({ event }) => isUnpaid({ orderstatus: event.newStatus })) + 1)
    .some(({ event }) => event.newStatus === 'paymentNotProcessed' && event.code === 'processing_not_enabled')

function outcomeOf(told: ToldStep[], { orderstatus }: OrderRecord): Outcome {
  if (told.some(({ event }) => event.newStatus === 'userCanceled')) return 'canceled'
  // What was paid may be given back afterwards. A shop's order has gone through once it is paid for.
  const hasFailed = /void/i.test(orderstatus) || (isFinal(orderstatus) && orderstatus !== 'Completed')
  return hasFailed ? 'failed' : 'completed'
}

/** Once somebody has paid for an order, it can't be changed any more. A payment that is being tried may still fail. */
const canChange = (order: OrderRecord): boolean =>
  isUnpaid(order) ||
  ['received', 'paymentSelectedMedia', 'paymentPreAuthProcessing', 'balanceCheckProcessing'].includes(order.orderstatus)

/**
 * The steps that the server has noted, as it would have told them. The present one comes last, also where the list lacks it: an
 * order that was changed after its card had been refused begins anew.
 */
export function notedSteps({ id, orderstatus, statuses, pos_orderid }: OrderRecord): ToldStep[] {
  const isWhole = !orderstatus || statuses.at(-1)?.status === orderstatus
  const noted: OrderRecord['statuses'] = isWhole ? statuses : [...statuses, { date: '', status: orderstatus }]
  return noted.map(({ date, status, runtime: _runtime, ...details }) => {
    const invoice = ['orderConfirmed', 'Completed'].includes(status) && pos_orderid
    const answer = details.answer ?? (invoice ? { invoice } : undefined)
    return { date, event: { ...details, id, newStatus: status, answer } }
  })
}

/** Joins what was heard of an order with what the server has noted. Either may lack steps, and details of them. */
export function joinSteps(heard: ToldStep[], noted: ToldStep[]): ToldStep[] {
  const joined: ToldStep[] = []
  let missing: ToldStep[] = []
  let at = 0
  for (const step of heard) {
    const place = noted.findIndex(({ event }, index) => index >= at && event.newStatus === step.event.newStatus)
    if (place < 0) {
      missing.push(step)
      continue
    }
    joined.push(...missing, ...noted.slice(at, place), { ...noted[place]!, event: fuller(step, noted[place]!) })
    missing = []
    at = place + 1
  }
  return [...joined, ...missing, ...noted.slice(at)]
}

/** An end is told once, and what has gone through can't fail any more: such a word is one of an earlier try. */
export const withoutLate = (told: ToldStep[]): ToldStep[] =>
  told.filter(({ event: { newStatus } }, place) => {
    const before = told.slice(0, place).map(({ event }) => event.newStatus)
    if (isFinal(newStatus) && before.includes(newStatus)) return false
    return !before.includes('Completed') || !/^(?!void).*(Failed|Rejected)$/i.test(newStatus)
  })

const fuller = ({ event: heard }: ToldStep, { event: noted }: ToldStep): OrderStatusEvent => ({
  ...heard,
  code: noted.code ?? heard.code,
  message: noted.message ?? heard.message,
  data: { ...noted.data, ...heard.data },
  answer: heard.answer ?? noted.answer,
})
