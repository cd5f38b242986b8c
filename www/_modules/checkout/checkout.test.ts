import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { joinLocales } from '../../../scripts/locales'
import { forgetCustomer } from '../../core/customer'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import { keepGuestSession } from '../../core/guestSession'
import { textOf } from '../../core/markup'
import { leaveScreen } from '../../core/page/screen'
import type { EventMessage } from '../../core/protocol'
import type { Cart } from '../../core/records'
import { toNumber } from '../../core/rules/money'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { pause } from '../../core/wait'
import { unitsLeft } from '../cart/rules/stock'
import { isChangedHere } from '../cart/storing'
import { followed, isInDoubt, travel } from './modules/journey/journey'
import { storedTrace } from './modules/journey/store'
import { sentTip, untipped } from './modules/payment/form'
import { drawTimeline } from './modules/results/timeline'
import type { OrderForm, OrderSubmission } from './protocol'
import { readOrder } from './rules/order'

vi.mock('../../core/start', () => ({}))
vi.mock('../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../core/main')
await import('./page')
await import('./modules/submission/submission')
const { fillMemos } = await import('./controls')
const { viewOf } = await import('./view')
const { latestOrders } = await import('./modules/submission/fate')
const { isWorkedOut } = await import('../cart/modules/update/refresh')
const { takeBack } = await import('./modules/results/payment')

const { results } = vimo.modules.checkout
const toastr = vi.fn()

beforeEach(() => {
  vi.clearAllMocks()
  document.body.innerHTML = '<main id="Pane-Content"><div class="colwrapper"></div></main>'
  location.hash = '#!/menu'
  openSite({ toastr, vars: { modes: [] }, datas: { states: {}, products: { pizza: { id: 'pizza' } } } })
  travel({ type: 'forget' })
})
// The page of a test that is over would go on looking for what its customer changes.
afterEach(leaveScreen)

function send(form: OrderForm = {}, cart: Partial<Cart> = {}, id?: string): void {
  const order = { form, cart: { customers: [], ...cart }, id } as unknown as OrderSubmission
  const trace = {
    sent: new Date().toISOString(),
    time: Date.now(),
    customer: '',
    branch: 'b',
    mode: 'Carryout',
    contents: '',
    wishes: '',
    known: [],
    id,
  }
  travel({ type: 'confirm', order })
  travel({ type: 'send', trace, request: order })
}

test.each(['branch_disabled', 'branch_unavailable_at_time', 'invalidProducts', 'cvv'])(
  'who has gone on from the checkout hears that his order was refused: %s',
  (code) => {
    send()
    results.submitOrder({
      module: 'checkout',
      action: 'submitOrder',
      datas: { result: 'error', code, products: ['pizza'] },
    })
    expect(toastr).toHaveBeenCalledWith('error', expect.stringContaining('errorTypes'))
  },
)

test('whom the server doesn’t know signs in as anybody else, and keeps what he orders', () => {
  vimo.datas.user = { id: 'u', type: 'user', firstname: 'Zoé' }
  vimo.datas.cart.customers = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
  send()
  const datas = { result: 'error', code: 'must_sign_in' }
  results.submitOrder({ module: 'checkout', action: 'submitOrder', datas })
  expect([location.hash, vimo.datas.pageAfterSignin, vimo.datas.user]).toEqual(['#!/signin', '#!/checkout', {}])
  expect(vimo.modules.cart.isEmpty()).toBe(false)
})

/** The server is there, and has these orders. */
function haveOrders(orders: object[]): void {
  const answer = ({ cback }: { cback?: (orders: object[]) => void }): void => cback?.(orders)
  Object.assign(vimo, { socket: { connected: true, id: '1' }, _emit: vi.fn(answer) })
}

test('a server that has no orders of a customer has answered where it says nothing of them', async () => {
  vimo.datas.user = { id: 'u' }
  const answer = ({ action, cback }: EventMessage): void =>
    (cback as unknown as (datas: unknown) => void)(action === 'listOrders' ? null : [])
  Object.assign(vimo, { socket: { connected: true, id: '1' }, _emit: answer })
  expect(await latestOrders()).toEqual([])
})

const tell = (newStatus: string): void =>
  results.statusUpdate({ module: 'checkout', action: 'orderStatusUpdate', datas: { id: 'o', newStatus } })

test('an order that goes on leaves its customer alone at the checkout of the next one', () => {
  const [goHome, scroll] = [
    vi.spyOn(vimo.modules.system.deferedHashChange, 'set'),
    vi.spyOn(vimo.parentFrame, 'scroll'),
  ]
  vimo.datas.options = { menu: { checkout: { completed: { returnHomeOnCompleted: '1' } } } }
  vimo.datas.cart.stripePayment = { id: 'token' }
  send()
  travel({ type: 'take', order: readOrder({ id: 'o' }) })
  location.hash = '#!/checkout'
  document.body.innerHTML = '<div id="checkoutPage"><p class="minimalAmountNotMet"></p><form></form></div>'
  for (const status of ['paymentPreAuthFailed', 'sendingOrder', 'Completed']) tell(status)
  expect($('.minimalAmountNotMet').css('display')).not.toBe('none')
  expect(vimo.datas.cart.stripePayment).toBeDefined()
  for (const call of [goHome, scroll]) expect(call).not.toHaveBeenCalled()
})

test('a stored card that can’t be read is forgotten, and not the one that is tried next', () => {
  const form = (select: string): OrderForm => ({ checkout: { cc: { select } } })
  vimo.datas.user = { cards: { old: {}, good: {} } } as never
  send(form('old'))
  travel({ type: 'take', order: readOrder({ id: 'o' }) })
  tell('paymentDataDecryptionFailed')
  const cards = (): string[] => Object.keys(vimo.datas.user!.cards!)
  expect(cards()).toEqual(['good'])
  travel({ type: 'ask', asked: 'retryPayment', form: form('good') })
  const drawAnew = (): void => {
    for (const { event } of followed()!.told)
      results.handle({ module: 'checkout', action: 'orderStatusUpdate', datas: event })
  }
  drawAnew()
  tell('paymentPreAuthProcessed')
  drawAnew()
  expect(cards()).toEqual(['good'])
})

test('another try to pay begins with the tip that the order has left with, though the server doesn’t repeat it', () => {
  send({}, { tip: 3 })
  travel({ type: 'take', order: readOrder({ id: 'o', total: 20 }) })
  expect([sentTip(), untipped()]).toEqual([3, 17])
})

test.each(['internalError', 'posFailed'])(
  'a branch without a connected point of sale tells a failure, too: %s',
  (status) => {
    document.body.innerHTML = '<div id="orderProcessingStatus"></div>'
    send()
    travel({ type: 'take', order: readOrder({ id: 'o', branchid: 'b' }) })
    drawTimeline(followed()!.order)
    tell(status)
    expect($('#timeline .panel-danger:not(.hidden)').length).toBe(1)
  },
)

test('the remarks of an order come along when its customer changes it', () => {
  send({ checkout: { memos: ['No onions', '', ''] } })
  const order = { id: 'o', mode: 'Carryout', payment_media: 'creditcard' }
  results.submitOrder({ module: 'checkout', action: 'submitOrder', datas: { result: 'success', order } })
  tell('paymentPreAuthFailed')
  travel({ type: 'replace' })
  const remarksOnPage = (): unknown[] => {
    document.body.innerHTML = `<form>${'<input name="checkout.memos[]">'.repeat(3)}</form>`
    fillMemos($('form'))
    return $('input')
      .map((_, field) => $(field).val())
      .get()
  }
  expect(remarksOnPage()).toEqual(['No onions', '', ''])

  // Whoever goes back to his cart once more needn't write them again.
  $('input').first().val('').trigger('input')
  $('input').last().val('Ring twice').trigger('input')
  expect(remarksOnPage()).toEqual(['', '', 'Ring twice'])
  vimo.modules.cart.empty()
  expect(remarksOnPage()).not.toContain('Ring twice')

  // He orders an older one again instead.
  vimo.datas.userOrders = { old: readOrder({ id: 'old', memos: ['Extra napkins'] }) }
  vimo.datas.cart.oldID = 'old'
  expect(remarksOnPage()).toEqual(['Extra napkins', '', ''])
})

test('an order that the server has, but doesn’t name, isn’t told as refused', () => {
  send()
  results.submitOrder({ module: 'checkout', action: 'submitOrder', datas: { result: 'success', order: null } })
  expect([toastr.mock.calls, isInDoubt()]).toEqual([[], true])
})

test('who tries to pay for an order that is paid already sees how it is', async () => {
  haveOrders([{ id: 'o', orderstatus: 'Completed' }])
  send()
  travel({ type: 'take', order: readOrder({ id: 'o', orderstatus: 'paymentPreAuthFailed' }) })
  results.retryPayment({
    module: 'checkout',
    action: 'retryPayment',
    datas: { id: 'o', result: 'order_already_completed' },
  })
  await vi.waitFor(() => expect(followed()?.state).toBe('ended'))
})

test('an order that still has to be paid is told of after a reload, wherever its customer is', async () => {
  const products = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
  const texts = { orderName: 'Soir&#233;e', memos: ['Sonnez &#224; gauche'] }
  haveOrders([{ id: 'o', orderstatus: 'paymentPreAuthFailed', products, ...texts }])
  vimo.datas.cart.unCompletedOrder = 'o'
  const trace = { sent: new Date().toISOString(), id: 'o', customer: '', reached: 'taken' }
  vimo.storage.setItem('vimo.demo.sentOrder', JSON.stringify(trace))
  // The answer to another tab makes its order none of this one's: the same cart would pass for a new order here.
  results.submitOrder({ module: 'checkout', action: 'submitOrder', datas: { result: 'success', order: { id: 'o' } } })
  await pause(50)
  expect(followed()).toBeUndefined()
  results.recall()
  await vi.waitFor(() => expect($('.orderNews').attr('data-news')).toBe('unpaid'))
  expect([location.hash, vimo.datas.cart.unCompletedOrder]).toEqual(['#!/menu', 'o'])
  // What its customer changes is the order as the server knows it, with nothing of the next one that he had begun.
  Object.assign(vimo.datas.cart, { fav: true, memos: ['No onions'], oldID: 'saved' } satisfies Partial<Cart>)
  takeBack()
  expect(vimo.datas.cart).toMatchObject({ orderName: 'Soirée', customers: [{ items: [{ id: 'pizza' }] }] })
  expect([vimo.datas.cart.fav, vimo.datas.cart.oldID]).toEqual([undefined, undefined])
  vimo.datas.cart.unCompletedOrder = 'o'
  document.body.innerHTML = '<form><input name="checkout.memos[]"></form>'
  fillMemos($('form'))
  expect($('input').val()).toBe('Sonnez à gauche')
})

test('a guest who comes back in another tab reads there, once, whom to call about his order, which his own tab keeps', async () => {
  haveOrders([])
  vimo.datas.user = { id: 'visitor' }
  const trace = { sent: new Date().toISOString(), id: 'o', customer: 'guest', isGuest: true, reached: 'taken' }
  vimo.storage.setItem('vimo.demo.sentOrder', JSON.stringify(trace))
  results.recall()
  await vi.waitFor(() => expect(toastr).toHaveBeenCalledWith('info', expect.stringContaining('goesOn.guest')))
  expect(storedTrace()).toBeUndefined()
  // A sign-out there takes nothing from him either.
  forgetCustomer()
  keepGuestSession('demo', 'his', Date.now() + 60_000)
  expect(storedTrace()).toMatchObject(trace)
  keepGuestSession('demo')
})

test('an order that fails while the page is loaded anew is told of, though a later one has left since', async () => {
  haveOrders([
    { id: 'second', orderstatus: 'Completed' },
    { id: 'first', orderstatus: 'posFailed' },
  ])
  const trace = { sent: new Date().toISOString(), id: 'second', customer: '', reached: 'ended', others: ['first'] }
  vimo.storage.setItem('vimo.demo.sentOrder', JSON.stringify(trace))
  results.recall()
  await vi.waitFor(() => expect($('.orderNews').data()).toMatchObject({ news: 'otherFailed', id: 'first' }))
})

test.each([
  ['the loyalty card that can pay for it', 20, 'loyalty:club'],
  ['a new one, if that can’t', 19.99, 'new'],
])('who has no credit card yet begins with %s', (_case, balance, expected) => {
  const enabled = '1'
  vimo.datas.options = { loyalty: { enabled } }
  vimo.datas.branchs = { b: { id: 'b', configs: { pos: { invoice: { options: { loyaltyCards: { enabled } } } } } } }
  vimo.datas.user = { loyaltyCards: { club: { id: 'club', type: 'loyalty', balance } } } as never
  Object.assign(vimo.datas.cart, { branch: 'b', total: 20 })
  document.body.innerHTML = `
<div id="checkoutPage"><form>
  <select name="checkout.cc.select">${['', 'new', 'loyalty:club'].map((way) => `<option value="${way}"></option>`).join('')}</select>
  <div class="userCards"><button class="cardElement" data-id="club" data-type="loyalty"></button></div>
</form></div>`
  vimo.modules.checkout.manageCCFields($('form'))
  expect($('select').val()).toBe(expected)
})

test('whoever orders without an account reads his name at the checkout, also the one that he has typed at a kiosk', () => {
  const cart = { ...vimo.datas.cart, branch: 'b', customers: [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }] }
  const shown = (more: object): unknown[] => {
    vimo.datas.cart = { ...structuredClone(cart), ...more } as Cart
    const { cart: people, firstname } = viewOf()
    return [firstname, people[0]!.name]
  }
  expect(shown({ anonymous: { firstname: 'Zo&eacute;' } })).toEqual(['Zoé', 'Zoé'])
  expect(shown({ guestInfos: { signup: { firstname: 'Max' } } })).toEqual(['Max', 'Max'])
})

test('the thanks for an order name whoever has ordered at a kiosk', () => {
  document.body.innerHTML = '<div id="orderProcessingStatus"></div>'
  vimo.datas.cart.anonymous = { firstname: 'Zo&eacute;' }
  vimo.datas.branchs = { b: { id: 'b', configs: { pos: { integrated: 'true' } } } } as never
  send()
  travel({ type: 'take', order: readOrder({ id: 'o', branchid: 'b' }) })
  drawTimeline(followed()!.order)
  tell('orderConfirmed')
  expect($('#timeline .thanks').attr('data-name')).toBe('Zoé')
})

test('who has ordered just before reads nothing odd where the merchant has no telephone, nor his order a number', async () => {
  vimo.functions.language.loadLanguages(joinLocales().table)
  location.hash = '#!/checkout'
  document.body.innerHTML = `<p class="recentOrderExists">${textOf('checkout.footer.alerts.recentOrderExists.text', '', 'recentOrderExistsText')}</p>`
  haveOrders([{ id: 'o', branchid: 'b' }])
  vimo.modules.checkout.checkLastOrder.check()
  await vi.waitFor(() => expect($('p').text()).toMatch(/completed recently.*please call\s+\.$/))
})

test('who has ordered just before is asked once whether he wants another order, however often the page is drawn', async () => {
  const { checkLastOrder } = vimo.modules.checkout
  const isAsked = (): boolean => $('.recentOrderExists').css('display') !== 'none'
  const draw = (): void => {
    document.body.innerHTML = `<p class="recentOrderExists" style="display: none"><button class="continueAnyway"></button></p>`
    checkLastOrder.check()
    checkLastOrder.display()
  }
  location.hash = '#!/checkout'
  haveOrders([{ id: 'o', branchid: 'b' }])
  checkLastOrder.clear()
  draw()
  await vi.waitFor(() => expect(isAsked()).toBe(true))
  draw()
  // The server hasn't answered anew yet.
  expect(isAsked()).toBe(true)
  await pause(0)
  $('.continueAnyway').trigger('click')
  draw()
  await pause(0)
  expect(isAsked()).toBe(false)
})

/** Shows the way of an order for a pizza, whose card has been refused. */
function showUnpaid(more: object = {}): void {
  document.body.innerHTML = '<div id="orderProcessingStatus"></div>'
  send({}, { branch: 'b', customers: [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }] })
  travel({ type: 'take', order: readOrder({ id: 'o', branchid: 'b', ...more }) })
  drawTimeline(followed()!.order)
  tell('paymentPreAuthFailed')
}

test('once the server has an order, no other tab finds it in the store any more, nor loses what it begins then', () => {
  const items = () => JSON.parse(vimo.storage.getItem('vimo.demo.cart')!).customers[0].items
  vimo.datas.cart.customers = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
  vimo.modules.cart.saveNow()
  send()
  expect(items()).toHaveLength(1)
  const empty = vi.spyOn(vimo.modules.cart, 'empty')
  results.take(readOrder({ id: 'taken', branchid: 'b' }))
  expect(items()).toEqual([])
  // The empty cart gets the name of its customer a moment later.
  vimo.datas.cart.customers[0]!.name = 'Camille'
  empty.mock.lastCall![0]!.cback?.()
  expect(isChangedHere()).toBe(false)
  empty.mockRestore()
})

test('an order that its customer changes stays the same one, whatever he does meanwhile', async () => {
  const stored = () => JSON.parse(vimo.storage.getItem('vimo.demo.cart') ?? '{}').unCompletedOrder
  const { cart } = vimo.modules
  const change = async (): Promise<void> => {
    $('.editCartBtn').trigger('click')
    await pause(0)
  }
  showUnpaid()
  await change()
  vimo.datas.cart.customers[0]!.items[0]!.qty = 2
  // He comes back to his order, and changes it once more: first with his changes, then from the beginning.
  await change()
  expect(vimo.datas.cart).toMatchObject({ unCompletedOrder: 'o', customers: [{ items: [{ qty: 2 }] }] })
  cart.empty()
  await change()
  expect(vimo.datas.cart).toMatchObject({ unCompletedOrder: 'o', customers: [{ items: [{ qty: 1 }] }] })

  // The server refuses it, and he comes back after a reload.
  send({}, {}, 'o')
  cart.saveNow()
  expect(stored()).toBeUndefined()
  results.submitOrder({ module: 'checkout', action: 'submitOrder', datas: { result: 'error', code: 'cvv' } })
  expect(stored()).toBe('o')
})

test.each([
  ['is paid for as it was', [], 'paymentPreAuthProcessed', 0],
  ['is paid for as it was, while he wants more', [{ id: 'salad', qty: 1 }], 'paymentPreAuthProcessed', 2],
  ['is given up', [], 'userCanceled', 1],
])(
  'who was about to change an order that %s finds in his cart what he may still want',
  async (_, more, status, count) => {
    showUnpaid()
    $('.editCartBtn').trigger('click')
    await pause(0)
    vimo.datas.cart.customers[0]!.items.push(...(more as never[]))
    tell('paymentPreAuthProcessing')
    tell(status)
    expect(vimo.datas.cart.customers[0]!.items).toHaveLength(count)
  },
)

test('who changes his order can still have all that the server holds for it', async () => {
  await Promise.all([import('../products/menu'), import('../products/modules/stock/stock')])
  const enabled = '1'
  const branch = { id: 'b', configs: { pos: { stockunits: { enabled } } } }
  const options = { stocks: { enabled } }
  const pizza = { id: 'pizza', stock: { action: 'notify', units: 0 } }
  Object.assign(vimo.datas, { options, branchs: { b: branch }, products: { pizza } })
  showUnpaid()
  $('.editCartBtn').trigger('click')
  const left = (): unknown => unitsLeft({ cart: vimo.datas.cart, branch, options }, pizza)
  await vi.waitFor(() => expect(vimo.datas.cart.unCompletedOrder).toBe('o'))
  await pause(0)
  expect(left()).toBe(0)
  // The server counts anew.
  vimo.modules.products.stock.update({ datas: { id: 'pizza', units: 0 } })
  expect(left()).toBe(0)
})

test('who has let a night pass pays for no order of the day before: he finds it in his cart', async () => {
  showUnpaid({ orderdate: '2020-01-02T17:00:00Z', duedatetime: '2020-01-02T23:00:00Z' })
  vimo.datas.cart.duetime = '1080'
  tell('balanceCheckFailed')
  $('.balanceCheckFailed .retryNow').trigger('click')
  await vi.waitFor(() => expect(vimo.datas.cart).toMatchObject({ unCompletedOrder: 'o', duetime: 'asap' }))
  expect(followed()?.asked).toBeUndefined()
})

test('an order that is about to leave keeps its tip when its customer comes back to the page', () => {
  document.body.innerHTML = `
<div id="checkoutPage"><form>
  <select name="checkout.cc.select"><option value="cash"></option></select><input name="checkout.amount.tip">
</form></div>`
  vimo.datas.cart.tip = 3
  travel({ type: 'confirm', order: { form: {}, cart: { customers: [] } } as unknown as OrderSubmission })
  vimo.modules.checkout.manageCCFields($('form'))
  expect(vimo.datas.cart.tip).toBe(3)
  travel({ type: 'stay' })
  vimo.modules.checkout.manageCCFields($('form'))
  expect(vimo.datas.cart.tip).toBe(0)
})

test('another try to pay that is refused can be made anew, and an order that the server has forgotten is a new one', async () => {
  const refuse = (result: string): void =>
    results.retryPayment({ module: 'checkout', action: 'retryPayment', datas: { id: 'o', result } })
  vimo.datas.options = { payment: { stripe: { enabled: '1' } } }
  showUnpaid()
  const method = $('#reProcessPayment select[name="checkout.cc.select"]').val('stripe')
  refuse('invalid_form_data')
  expect(method.val()).toBe('')
  tell('balanceCheckFailed')
  refuse('payment_mode_required')
  expect($('.balanceCheckFailed .paErrorDetails').text()).toContain('payment')
  tell('paymentPreAuthFailed')
  refuse('invalid_order_id')
  $('.editCartBtn').trigger('click')
  await pause(0)
  expect([location.hash, vimo.datas.cart.unCompletedOrder]).toEqual(['#!/cart', undefined])
})

test.each(['0', '1'] as const)('a guest is offered an account unless the kiosk takes nobody on: %s', (disabled) => {
  vimo.cfg.kiosk = { login: { signup: { disabled } } }
  vimo.datas.cart.guestInfos = { signup: { firstname: 'Guy' } } as Cart['guestInfos']
  showUnpaid()
  tell('Completed')
  expect($('.guestCheckout_suggestSignUp').is('.hidden')).toBe(disabled === '1')
})

test('a card that a kiosk’s terminal has refused can be tried there again, though the host fails at its instructions', () => {
  const prepareCard = vi.fn(() => {
    throw new Error('no bridge')
  })
  vi.stubGlobal('_kiosk', { payment: { cfg: { enabled: true }, messages: { prepareCard } } })
  showUnpaid()
  $('#reProcessPayment .reProcessPayment').trigger('click')
  expect([prepareCard.mock.calls.length, followed()!.asked]).toEqual([1, 'retryPayment'])
  vi.unstubAllGlobals()
})

test('whoever waits at a kiosk’s terminal in vain can let his order go after half a minute, but no longer once it has answered', () => {
  vi.useFakeTimers()
  vi.stubGlobal('_kiosk', { payment: { cfg: { enabled: true } } })
  document.body.innerHTML = '<div id="orderProcessingStatus"></div>'
  send({}, { branch: 'b', customers: [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }] })
  travel({ type: 'take', order: readOrder({ id: 'o', branchid: 'b', payment_media: 'TPV' }) })
  drawTimeline(followed()!.order)
  const isOffered = (): boolean => $('.paymentPreAuthProcessing .cancelBtn').length > 0
  const offers = ['paymentSelectedMedia', 'paymentPreAuthProcessing', 'paymentPreAuthProcessed'].map((step) => {
    tell(step)
    vi.advanceTimersByTime(29_000)
    const before = isOffered()
    vi.advanceTimersByTime(1000)
    const after = isOffered()
    $('.paymentPreAuthProcessing .panel-body').empty()
    return [before, after]
  })
  expect(offers).toEqual([
    [false, true],
    [false, true],
    [false, false],
  ])
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('whoever has filled his cart for the next order is asked before the unpaid one takes its place', async () => {
  showUnpaid()
  vimo.datas.cart.customers = [{ crow: 0, items: [{ id: 'salad', qty: 1 }] }]
  $('.editCartBtn').trigger('click')
  expect([$('#questionModal').length, vimo.datas.cart.customers[0]!.items[0]!.id]).toEqual([1, 'salad'])
})

test.each([
  ['stays away while a wallet takes the payment', '', false],
  ['comes back where none does', 'display: none', true],
])('after the look for recent orders the button that sends this one %s', async (_, style, isShown) => {
  location.hash = '#!/checkout'
  document.body.innerHTML = `<p class="recentOrderExists"></p><div class="paypalArea" style="${style}"></div>
    <button class="checkoutPageSubmit" style="display: none"></button>`
  haveOrders([])
  vimo.modules.checkout.checkLastOrder.clear()
  vimo.modules.checkout.checkLastOrder.check()
  await vi.waitFor(() => expect($('p').css('display')).toBe('none'))
  expect($('button').css('display') !== 'none').toBe(isShown)
})

/** Opens the checkout for somebody who has an account, and gives what sends his order. */
async function openCheckout(cart: Partial<Cart>): Promise<() => void> {
  const user = { id: 'u', type: 'user', firstname: 'Zoe', phone: '4185551234', cards: {}, loyaltyCards: {} }
  location.hash = '#!/checkout'
  vimo.cfg.site.mode = 'retail'
  Object.assign(vimo.datas, {
    branchs: { b: { id: 'b' } },
    countries: { CA: { name: 'Canada' } },
    user: { ...user, addresses: { home: { id: 'home' } } },
  })
  const customers = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
  Object.assign(vimo.datas.cart, { branch: 'b', mode: 'Carryout', customers, ...cart })
  vimo.modules.checkout._init()
  // Who takes the form comes a moment after it.
  await vi.waitFor(() => expect($('#checkoutPage form').prop('noValidate')).toBe(true))
  // He pays in a way that asks for nothing more.
  $('[required]').prop('required', false)
  return () => void $('#checkoutPage form').trigger('submit')
}

test.each<[string, Partial<Cart>, () => void, string]>([
  [
    'an address that its customer has removed',
    { mode: 'Delivery', userAddress: 'home' },
    () => (vimo.datas.cart.userAddress = null),
    '#!/cart/selectAddress',
  ],
  [
    'the guest who has got an account meanwhile',
    { guestInfos: { signup: { firstname: 'Zoe' } } },
    () => delete vimo.datas.cart.guestInfos,
    '#!/checkout',
  ],
])('no order leaves for %s', async (_case, cart, change, hash) => {
  const { checkout } = vimo.modules
  const order = await openCheckout(cart)
  const judge = vi.spyOn(checkout.validate, 'prePostValidation')
  change()
  order()
  await vi.waitFor(() => expect([location.hash, checkout._vars!.isGuest]).toEqual([hash, false]))
  expect(judge).not.toHaveBeenCalled()
})

test('an order leaves with the number that its customer has just given in his account', async () => {
  await openCheckout({})
  const number = (): unknown => (vimo.modules.checkout._vars!.userPhone || undefined)?.number
  expect(number()).toBe('4185551234')
  vimo.datas.user!.phone = '5145550188'
  await vi.waitFor(() => expect(number()).toBe('5145550188'), 3000)
})

test('an amount is only asked for once it has been worked out, and is the one that its button shows', async () => {
  const { cart, checkout } = vimo.modules
  const pricing = vi.spyOn(cart.updateParts, 'itemsCount').mockImplementation((_count, done) => {
    vimo.datas.cart.total = 20 + toNumber(vimo.datas.cart.tip)
    checkout.follow()
    done(1)
    return undefined
  })
  const order = await openCheckout({})
  await vi.waitFor(() => expect(isWorkedOut()).toBe(true))
  const judge = vi.spyOn(checkout.validate, 'prePostValidation')
  const open = vi.fn()
  Object.assign(globalThis, { StripeCheckout: { configure: () => ({ open }) } })
  cart.update()
  vimo.datas.cart.total = 0
  order()
  checkout.hostedCard.open($('#checkoutPage form'))
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(expect.objectContaining({ amount: 2000 })))
  expect(judge).toHaveBeenCalledOnce()
  // A tip that comes with the tap has to be seen first.
  vimo.datas.cart.tip = 3
  cart.update()
  order()
  await vi.waitFor(() => expect(isWorkedOut()).toBe(true))
  await vi.waitFor(() => expect($('.hasNewTotal')).toHaveLength(1))
  expect(judge).toHaveBeenCalledOnce()
  pricing.mockRestore()
})

/** The part of the checkout in which the customer says how he pays. */
function drawPayment(view: object): void {
  const form = render(JSON.stringify(view), () => template.checkout.panels.paymentsForm.base(), view)
  document.body.innerHTML = `<div id="checkoutPage"><form>${form}</form></div>`
}

test('a credit card that the customer adds is offered at the checkout, until he deletes it in another tab', () => {
  const card = { id: 'c0ffee00-0000-4000-8000-000000000001', label: 'New', issuer: 'Visa', last4: '4242', status: '' }
  vimo.datas.user = { id: 'u', cards: { [card.id]: card }, loyaltyCards: {} }
  drawPayment({ payments_cards: true })
  const offered = (): string[] => {
    vimo.modules.checkout.manageLoyaltyCards.bind()
    const entries = $<HTMLOptionElement>('.paymentMethod option').get()
    return entries.map(({ value }) => value)
  }
  expect(offered()).toEqual(['', card.id, 'new'])
  vimo.datas.user.cards = {}
  expect(offered()).toEqual(['', 'new'])
})

test('points that the customer buys at the checkout show there at once', async () => {
  vimo.datas.user = { id: 'u' }
  vimo.datas.options.loyalty = { usePoints: { enabled: '1' } }
  drawPayment({ payments_points: true, currentBalance: { amount: 120 } })
  vimo.modules.account.routeEvent({ module: 'account', action: 'setPOSAccount', datas: { demo: { points: 340 } } })
  await vi.waitFor(() => expect($('.currentBalance').text()).toContain('340'))
})
