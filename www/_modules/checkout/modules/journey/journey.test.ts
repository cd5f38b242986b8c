/*
 * Checks how an order goes from its confirmation to its end as a chain of events. The events are
 * folded with the pure next() to look at a single record, or sent through travel(), which keeps
 * the orders itself and carries them over to vimo.datas and the page; the first table does both
 * and compares them. Its rows are put together from the shared events below, so a change to one of
 * those shifts many cases. Further tests cover two orders at once, signing out, what is remembered
 * of a card, reloading and the limit on waiting.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../../../core/customer'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import type { OrderForm, OrderRecord, OrderSubmission } from '../../protocol'
import { readOrder } from '../../rules/order'
import type { Trace } from '../submission/fcts'
import { followedIn, type Journey, type JourneyEvent, newsOf, next, replacedBy, statusOf, traceOf } from './fcts'
import { followed, travel } from './journey'
import { tellUnsent } from './unsent'

/**
 * It has neither id nor reached. A refusal therefore leaves no order to replace, and a loss is
 * kept as one, where a trace that was reached before would simply be dropped. Rows that need
 * either add it.
 */
const trace: Trace = {
  sent: '2027-01-01T12:00:00Z',
  time: 0,
  customer: 'c',
  branch: 'b',
  mode: 'Carryout',
  contents: '',
  wishes: '',
  known: [],
}
/**
 * Holds a card number and both security codes, so that the test of what is remembered can show
 * each of them dropped while the memo, the choice and the owner stay.
 */
const form: OrderForm = {
  checkout: {
    memos: ['no onions'],
    cc: {
      select: 'new',
      newcc: { lastname: 'Roy', ccnumber: '4242424242424242', cvv: '123' },
      existcc: { cvv: '456' },
    },
  },
}
/**
 * The id names the unpaid order that this one replaces. It counts while the order is leaving;
 * after a refusal or a loss, the id of the trace counts instead.
 */
const submission = { form, cart: { customers: [] }, id: 'unpaid' } as unknown as OrderSubmission
const orderAt = (orderstatus: string, id = 'o'): OrderRecord =>
  readOrder({ id, orderstatus, statuses: [{ date: '', status: orderstatus }], payment_media: 'creditcard' })
const step = (newStatus: string, id = 'o'): JourneyEvent => ({
  type: 'step',
  told: { date: '', event: { id, newStatus } },
})
const confirm: JourneyEvent = { type: 'confirm', order: submission }
const send: JourneyEvent = { type: 'send', trace, request: submission }
const take: JourneyEvent = { type: 'take', order: orderAt('received') }
/**
 * Stands for a page that finds a stored trace. With 'taken', a later loss leaves nothing behind;
 * with 'ended', take gives an order that is over and seen at once.
 */
const recall = (reached?: Trace['reached']): JourneyEvent => ({ type: 'recall', trace: { ...trace, reached } })
const sent = [confirm, send]
/**
 * The failed payment ends the busy state. Without that, next() would ignore a confirm that
 * follows.
 */
const unpaid = [...sent, take, step('paymentPreAuthFailed')]
const retry: JourneyEvent = { type: 'ask', asked: 'retryPayment', medium: 'cash' }

// What travel() keeps outlives a test, so it is forgotten here. The site is opened first, so that
// the empty state reaches the new one.
beforeEach(() => {
  openSite({ layout: { outContent: vi.fn() }, storage: { getItem: () => null, setItem: vi.fn(), removeItem: vi.fn() } })
  travel({ type: 'forget' })
})

// The state, whether the server is busy with it, its status, the order that the cart replaces and what the store keeps.
test.each<[string, JourneyEvent[], [Journey['state'], boolean, string, string?, Trace['reached']?]]>([
  ['is confirmed', [confirm], ['leaving', false, 'submitOrder', 'unpaid']],
  ['does not leave after all', [confirm, { type: 'stay' }], ['none', false, '']],
  ['has left, and can’t be confirmed twice', [...sent, confirm], ['sent', true, 'submitOrder']],
  ['has had no answer for long', [...sent, { type: 'doubt' }, { type: 'tire' }], ['inDoubt', false, 'submitOrder']],
  ['is refused', [...sent, { type: 'refuse' }], ['none', false, '']],
  [
    'got lost while it replaced another one',
    [confirm, { type: 'send', trace: { ...trace, id: 'unpaid' }, request: submission }, { type: 'lose', fate: 'lost' }],
    ['none', false, '', 'unpaid', 'lost'],
  ],
  ['has arrived', [...sent, take], ['taken', true, 'received', undefined, 'taken']],
  [
    'was late to be found',
    [...sent, { type: 'lose', fate: 'unknown' }, take],
    ['taken', false, 'received', undefined, 'taken'],
  ],
  [
    'was overtaken by its steps',
    [...sent, step('xmlFileWritten'), step('Completed', 'other'), step('Completed'), take],
    ['ended', false, 'Completed', undefined, 'taken'],
  ],
  [
    'was changed after its card had been refused',
    [...sent, { type: 'take', order: { ...orderAt('received'), statuses: orderAt('paymentPreAuthFailed').statuses } }],
    ['taken', true, 'received', undefined, 'taken'],
  ],
  [
    'is looked up where no status is told',
    [...sent, take, step('sendingOrder'), { type: 'renew', order: orderAt('') }],
    ['taken', true, 'sendingOrder', undefined, 'taken'],
  ],
  ['waits for another try to pay', unpaid, ['taken', false, 'paymentPreAuthFailed', undefined, 'taken']],
  ['is paid once more', [...unpaid, retry], ['taken', true, 'retryPayment', undefined, 'taken']],
  ['is being changed', [...unpaid, { type: 'replace' }], ['taken', false, 'paymentPreAuthFailed', 'o', 'taken']],
  [
    'is being changed, and may be once another try to pay has failed',
    [...unpaid, { type: 'replace' }, retry, step('paymentPreAuthProcessing'), step('paymentPreAuthFailed')],
    ['taken', false, 'paymentPreAuthFailed', 'o', 'taken'],
  ],
  [
    'was being changed when another page paid for it',
    [...unpaid, { type: 'replace' }, step('paymentPreAuthProcessed')],
    ['taken', false, 'paymentPreAuthProcessed', undefined, 'taken'],
  ],
  [
    'is on its way while another one of its customer ends',
    [...sent, take, step('Completed', 'other')],
    ['taken', true, 'received', undefined, 'taken'],
  ],
  [
    'has ended and been shown',
    [...sent, take, step('Completed'), { type: 'done', isSeen: true }],
    ['ended', false, 'Completed', undefined, 'ended'],
  ],
  ['is looked up after a reload', [recall('taken')], ['inDoubt', false, 'submitOrder', undefined, 'taken']],
  ['has only left the list since', [recall('taken'), { type: 'lose', fate: 'lost' }], ['none', false, '']],
  ['ended before the reload', [recall('ended'), take], ['ended', false, 'received', undefined, 'ended']],
  [
    'goes on while the next one waits',
    [...unpaid, confirm, step('Completed')],
    ['leaving', false, 'submitOrder', 'unpaid', 'taken'],
  ],
  ['is forgotten with its customer', [...sent, take, { type: 'forget' }], ['none', false, '']],
])('an order that %s', (_case, events, expected) => {
  // The same events run twice, on a lone record and through travel(). In the row of the lost
  // replacement the trace carries the id 'unpaid', so lose gives state 'none', replaces 'unpaid'
  // and a lost trace with reached 'lost'; travel() has to put the same id into the cart.
  const journey = events.reduce(next, { state: 'none' })
  for (const event of events) travel(event)
  const { sendingOrder, cart } = vimo.datas
  // Rows leave out trailing undefined values, but toEqual compares lengths: ['none', false, ''] is
  // filled up to five entries.
  expect([
    journey.state,
    sendingOrder ?? false,
    statusOf(journey),
    replacedBy(journey),
    traceOf(journey)?.reached,
  ]).toEqual(Object.assign(Array(5).fill(undefined), expected))
  expect(cart.unCompletedOrder).toBe(replacedBy(journey))
})

test.each<[string, JourneyEvent[], ReturnType<typeof newsOf>]>([
  ['is a shop’s, which hears nothing more once it is paid for', [step('paymentPreAuthProcessed')], 'completed'],
  ['has its money taken after its end', [step('Completed'), step('paymentCaptureProcessed')], 'completed'],
  ['got its number after all', [step('orderConfirmationFailed'), step('orderConfirmed')], 'completed'],
  ['is paid back after its failure', [step('sendingOrderFailed'), step('paymentPreAuthVoiding')], 'failed'],
  ['was let go, and is paid back', [step('userCanceled'), step('paymentPreAuthVoiding')], undefined],
])('somebody who is elsewhere hears how his order has ended that %s', (_case, steps, news) => {
  // The release at the end closes orders that their steps alone leave open, such as one at
  // paymentPreAuthProcessed. No done event comes, so a completed or failed order is still news,
  // while a cancelled one gives none.
  expect(newsOf([...sent, take, ...steps, { type: 'release' } as const].reduce(next, { state: 'none' }))).toBe(news)
})

const turnedOff: JourneyEvent = {
  type: 'step',
  told: { date: '', event: { id: 'o', newStatus: 'paymentNotProcessed', code: 'processing_not_enabled' } },
}
/**
 * The eta comes with this step alone, as renew() builds records without it. Rows that renew
 * afterwards still expect '35 min', so joining the steps must keep the details already heard.
 */
const approved: JourneyEvent = {
  type: 'step',
  told: { date: '', event: { id: 'o', newStatus: 'orderApproved', data: { eta: '35 min' } } },
}
/** The server tells the whole order anew, without the details of its steps. */
const renew = (...statuses: string[]): JourneyEvent => ({
  type: 'renew',
  order: readOrder({
    id: 'o',
    orderstatus: statuses.at(-1)!,
    payment_media: 'creditcard',
    statuses: statuses.map((status) => ({
      date: '',
      status,
      ...(status === 'paymentNotProcessed' && { code: 'processing_not_enabled' }),
    })),
  }),
})
/**
 * Stores the outcome of that moment. Before the end there is none, so a later failure is still
 * news; after Completed, a late failure of the payment is not.
 */
const seen: JourneyEvent = { type: 'done', isSeen: true }

// What has been heard of an order, and what its customer has to know: the news, whether it is paid and when it is ready.
test.each<[string, JourneyEvent[], [ReturnType<typeof newsOf>, boolean, string?]]>([
  ['that is paid at the door', [turnedOff, step('Completed')], ['completed', false]],
  ['that is looked up after its step', [turnedOff, renew('paymentNotProcessed', 'Completed')], ['completed', false]],
  ['that is looked up whole', [renew('received', 'paymentNotProcessed', 'Completed')], ['completed', false]],
  [
    'whose other card was taken since',
    [turnedOff, step('paymentPreAuthFailed'), retry, { ...retry, medium: 'stripe' }, step('Completed')],
    ['completed', true],
  ],
  ['that the branch has approved', [approved, renew('received', 'orderApproved')], ['taken', true, '35 min']],
  ['that goes on unheard', [approved, renew('Completed')], ['completed', true, '35 min']],
  ['that fails while nobody hears of it', [seen, renew('sendingOrder', 'posFailed')], ['failed', true]],
  [
    'that has gone through before a failure of its payment comes',
    [step('Completed'), seen, step('paymentPreAuthFailed')],
    [undefined, true],
  ],
  [
    'that goes on while an older word of it is on its way',
    [step('sendingOrder'), step('posFailed'), renew('received', 'sendingOrder')],
    ['failed', true],
  ],
])('an order %s is one record, whoever tells of it', (_case, events, expected) => {
  const journey = [...sent, take, ...events].reduce(next, { state: 'none' })
  const { paid, ready } = followedIn(journey)!
  expect([newsOf(journey), paid.isPaid, ready]).toEqual(Object.assign(Array(3).fill(undefined), expected))
})

test('an order that fails while the next one is on its way is told of wherever its customer is, and can be opened', () => {
  // Its trace has no id, so it doesn't replace the first order. On send that one, still under way,
  // moves to the others and is followed there.
  const second: JourneyEvent[] = [
    confirm,
    { ...send, trace: { ...trace, sent: '2' } },
    { type: 'take', order: orderAt('received', 'second') },
  ]
  const news = (): (string | undefined)[][] =>
    vi
      .mocked(vimo.layout.outContent)
      .mock.calls.map(([, markup]) => [...markup.matchAll(/data-(?:news|id)="(\w+)"/g)].map(([, word]) => word))
  // The tire between the two orders is needed: the first is still busy after take, and next()
  // ignores a confirm while it is.
  for (const event of [...sent, take, step('sendingOrder'), { type: 'tire' } as const, ...second]) travel(event)
  travel(step('posFailed'))
  expect(news().at(-1)).toEqual(['otherFailed', 'o'])
  travel({ type: 'open', id: 'o' })
  // This event names no order, so it goes to the one just opened, 'o'. Once seen, a failed order
  // isn't kept among the others, so opening 'second' drops it and the last notice speaks of
  // 'second' alone.
  travel(seen)
  travel({ type: 'open', id: 'second' })
  expect([followed()?.order.id, news().at(-1)]).toEqual(['second', ['taken']])
})

test.each<[string, JourneyEvent[], string[]]>([
  ['has not left yet', [confirm], ['checkout.process.goesOn.unsent']],
  ['is under way', [...sent, take], ['checkout.process.goesOn.account']],
  [
    'is under way, a guest after a reload,',
    [{ type: 'recall', trace: { ...trace, isGuest: true } }, take],
    ['checkout.process.goesOn.guest'],
  ],
  ['still has to be paid', unpaid, ['checkout.process.news.unpaid']],
  ['is being cancelled', [...unpaid, { type: 'ask', asked: 'cancelOrder' }], []],
])('whoever signs out while his order %s hears no more than is true', (_case, events, texts) => {
  for (const event of events) travel(event)
  forgetCustomer()
  expect(vi.mocked(vimo.toastr).mock.calls.map(([, text]) => text)).toEqual(
    texts.map((text) => expect.stringContaining(text)),
  )
})

test('the number that a guest can call stands in the notice as text', () => {
  Object.assign(vimo.datas.branchs, { b: { id: 'b' } })
  Object.assign(vimo.modules, { branchs: { functions: { branchPhone: () => '418 "<b>555' } } })
  travel({ type: 'recall', trace: { ...trace, isGuest: true } })
  travel({ type: 'take', order: { ...orderAt('received'), branchid: 'b' } })
  forgetCustomer()
  expect(vi.mocked(vimo.toastr).mock.lastCall![1]).toContain('>418 &quot;&lt;b&gt;555</a>')
})

test('an order that is changed in another tab stays the same one when it can’t leave at once', () => {
  for (const event of unpaid) travel(event)
  // Written straight into the cart, without a replace event. After stay the record by itself names
  // no replaced order, yet the cart must keep its id.
  vimo.datas.cart.unCompletedOrder = 'o'
  travel({ type: 'confirm', order: { ...submission, id: 'o' } })
  travel({ type: 'stay' })
  expect(vimo.datas.cart.unCompletedOrder).toBe('o')
})

test('steps before the answer are those of the order, and its end is told once', () => {
  // Until the answer tells the order's id, both early steps are kept. Then take drops the one of
  // 'other' and puts 'received', from the record, before sendingOrder.
  const journey = [...sent, step('Completed', 'other'), step('sendingOrder'), take, step('Completed')].reduce(next, {
    state: 'none',
  })
  expect(followedIn(journey)!.told.map(({ event }) => event.newStatus)).toEqual([
    'received',
    'sendingOrder',
    'Completed',
  ])
  // A step that was already told doesn't lengthen the list, and next() then returns the very same
  // object.
  expect(next(journey, step('Completed'))).toBe(journey)
})

test('of a card that has paid, only its owner and its expiry are remembered, until the next order begins', () => {
  const datasNow = () => vimo.datas.myorder?.datas.form
  const kept = { checkout: { memos: ['no onions'], cc: { select: 'new', newcc: { lastname: 'Roy' } } } }
  travel(confirm)
  travel(send)
  expect(datasNow()).toEqual(kept)
  for (const event of [take, step('paymentPreAuthFailed')]) travel(event)
  travel({ type: 'ask', asked: 'retryPayment', form })
  expect([vimo.datas.myorder?.action, datasNow()]).toEqual(['retryPayment', kept])
  // Secrets are left out of a copy. The form itself must keep them, because the payment still has
  // to be sent with it.
  expect(form.checkout?.cc?.newcc?.cvv).toBe('123')
  travel({ type: 'begin' })
  expect(vimo.datas.myorder).toBeUndefined()
})

test('whoever loads the page anew before his order has left hears that nothing was ordered, once', () => {
  // Gives the running total of notices, so the expected numbers go from 1 to 2 to 3. The second
  // tellUnsent() must add nothing.
  const told = (): number => {
    dispatchEvent(new Event('pagehide'))
    tellUnsent()
    tellUnsent()
    return vi.mocked(vimo.toastr).mock.calls.length
  }
  const lastText = (): string => vi.mocked(vimo.toastr).mock.lastCall![1]!
  travel(confirm)
  expect(told()).toBe(1)
  // He has signed out in another tab: his cart is empty.
  expect(lastText()).toContain('goesOn.unsent')
  vimo.datas.cart.customers = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
  expect(told()).toBe(2)
  expect(lastText()).toContain('errorTypes.lost')
  // From now on the server is asked what has become of it.
  travel(send)
  expect(told()).toBe(2)
  // He has read that it got lost, and may not have got to the end.
  travel({ type: 'lose', fate: 'lost' })
  // The loss still stands on the page when he leaves it, so he is told of it again, although no
  // order is on its way any more.
  document.body.innerHTML = '<div id="orderProcessingStatus"><p data-code="lost"></p></div>'
  expect(told()).toBe(3)
})

test('an order that nobody answers leaves room for another one', () => {
  vi.useFakeTimers()
  for (const event of [...sent, take]) travel(event)
  vi.advanceTimersByTime(181_000)
  expect(vimo.datas.sendingOrder).toBe(true)
  travel(step('paymentPreAuthFailed'))
  travel(retry)
  // The wait begins anew with the retry at 181 s. The first one would have run out by 182 s, yet
  // sendingOrder is still true at 362 s and turns false by 363 s: the limit lies between 181 and
  // 182 s.
  vi.advanceTimersByTime(181_000)
  expect(vimo.datas.sendingOrder).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(vimo.datas.sendingOrder).toBe(false)
  vi.useRealTimers()
})
