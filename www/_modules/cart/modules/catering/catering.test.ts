/*
 * Plays the server to the catering part of the cart. Messages go in through `push`, requests are
 * caught in a mocked `_emit`, and a test answers them by calling the callback found in the last
 * request, or lets the time run out. What counts is then read from the cart, the list of open
 * quotations, the page and the messages shown to the customer. Before each test the page is built
 * anew, with quotation `a` in the cart waiting for approval. The last tests call the rules
 * directly, without any messages.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/forms'
import '../../../../core/functions/language'
import type { Cart, CartItem } from '../../../../core/records'
import { emptyCart } from '../../../../core/state'
import '../../../../core/time/serverClock'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import '../../cart'
import { fileLine } from '../../rules/lines'
import './catering'
import { cartOf, contentsKey, judgeQuote, termsOf } from './fcts'
import type { CateringQuote, PendingQuote, SavedQuote } from './protocol'
import { send } from './sending'

/**
 * Hoisted, because `vi.mock` is moved above the imports and its factory needs this function by
 * then. It answers false: a customer who is asked declines.
 */
const confirm = vi.hoisted(() => vi.fn(async () => false))
vi.mock('../../../../core/page/dialog', async (original) => ({ ...(await original<object>()), question: confirm }))

/**
 * An event is wrapped twice: the cart's router gets an `event`, and inside it are the module and
 * action that it is meant for.
 */
const push = (action: string, datas: unknown): void =>
  vimo.modules.cart.routeEvent({
    module: 'cart',
    action: 'event',
    datas: { module: 'catering', action, datas },
  } as never)
/**
 * Looked up on each call, since the notice comes and goes during a test.
 */
const notice = (): HTMLElement | null => document.querySelector('.pendingQuotes')
const pending = (id: string): PendingQuote => ({
  id,
  date: '2027-01-04T12:00:00Z',
  duedate: '2027-01-09 12:00',
  status: 'pendingApproval',
  remark: '',
  branchid: 'plateau',
})

beforeEach(() => {
  // The list has a row for quotation `b` only, while the cart holds `a`. So a change to either can
  // be told from a change to the other.
  document.body.innerHTML = `
    <div id="systemMessages"><div class="dynamicSystemMessages"></div></div>
    <form id="cateringInfos"><select name="catering.billingAddress"><option>7</option><option>8</option></select>
      <textarea name="catering.remark">No nuts</textarea></form>
    <div class="cateringListPanel"><table><tr data-id="b" data-status="x"><td class="duedate"></td><td class="status"></td></tr></table></div>`
  vimo.log = vi.fn() as never
  // Forgets the calls of the former test but keeps the answer false.
  confirm.mockClear()
  vimo.toastr = vi.fn() as never
  // Really puts the markup into the page, so that `notice` can find it.
  vimo.layout.outContent = ((place: string, html: string) => $(place).append(html)) as never
  openSite()
  vimo.datas.cart = { mode: 'Catering', customers: [], catering: { id: 'a', status: 'pendingApproval' } } as never
})

// On a busy machine the cart would be written once its page has gone.
afterAll(() => clearTimeout(vimo.modules.cart._vars.saveTimeout))

// The count is lowered by each closing, and at none the notice goes altogether. Forgetting the
// customer takes away both the notice and the list behind it.
test('the notice of open quotations follows their number', () => {
  push('getPendingQuotes', [pending('a'), pending('b')])
  expect(notice()!.querySelector('a')!.dataset.count).toBe('2')
  push('quoteClosed', { id: 'a' })
  expect(notice()!.querySelector('a')!.dataset.count).toBe('1')
  push('quoteClosed', { id: 'b' })
  expect(notice()).toBeNull()
  push('getPendingQuotes', [pending('c')])
  forgetCustomer()
  expect(notice()).toBeNull()
  expect(vimo.modules.cart.catering._datas.pendingQuotes).toBeUndefined()
})

test('a change reaches the quotation that it names, in the cart and in the list, and keeps what it does not speak of', () => {
  push('getPendingQuotes', [pending('a'), pending('b')])
  const fees = { deposit: { amount: 25 } }
  push('quoteStatusUpdate', { id: 'a', status: 'pendingClientInput', fees })
  // An exact comparison: the fees are added, the id stays, and nothing else of the message gets
  // into the cart.
  expect(vimo.datas.cart.catering).toEqual({ id: 'a', status: 'pendingClientInput', fees })
  expect(vimo.toastr).toHaveBeenLastCalledWith('info', expect.any(String))

  // This one names `b`, so its deposit of 50 must not replace the 25 of the quotation in the cart.
  push('quoteStatusUpdate', { id: 'b', status: 'preAuthFailed', result: 'error', fees: { deposit: { amount: 50 } } })
  expect(vimo.datas.cart.catering).toMatchObject({ status: 'pendingClientInput', fees })
  const statuses = vimo.modules.cart.catering._datas.pendingQuotes!.map(({ status }) => status)
  // Both changes are in the list as well, each at its own entry and in the former order.
  expect(statuses).toEqual(['pendingClientInput', 'preAuthFailed'])
  expect(document.querySelector<HTMLElement>('[data-id="b"]')!.dataset.status).toBe('preAuthFailed')
  expect(vimo.toastr).toHaveBeenLastCalledWith('error', expect.any(String))
})

test('what the merchant says stands beside the customer’s own remark, and goes with the status that it was for', () => {
  Object.assign(vimo.datas.cart.catering!, { remark: 'Allergie aux noix' })
  push('quoteStatusUpdate', { id: 'a', status: 'pendingClientInput', remark: 'Avec plaisir!' })
  // The customer's `remark` keeps its place, and the merchant's goes into the list `remarks`,
  // although both arrive under the same name.
  const said = { remark: 'Allergie aux noix', remarks: [{ remarks: 'Avec plaisir!' }] }
  expect(vimo.datas.cart.catering).toMatchObject(said)
  // A message without a status isn't a new answer, so what the merchant said still holds.
  push('quoteStatusUpdate', { id: 'a', fees: {} })
  expect(vimo.datas.cart.catering).toMatchObject(said)
  // With a new status his remarks go. The customer's own remark and the fees stay.
  push('quoteStatusUpdate', { id: 'a', status: 'preAuthFailed' })
  expect(vimo.datas.cart.catering).toEqual({ id: 'a', status: 'preAuthFailed', remark: 'Allergie aux noix', fees: {} })
})

// In the answer below the merchant was asked for 40 and quotes 50. The cart holds 40, 30 or
// nothing by then, and only the line that still has the 40 takes the quoted quantity.
test.each([
  ['stands in the cart at once', [40], [{ qty: 50, quotedprice: '2.00' }]],
  ['leaves alone what the customer has changed since', [30], [{ qty: 30 }]],
  ['brings nothing back that he has taken out', [], []],
])('what the merchant quotes %s', async (_case, quantities, expected) => {
  const ask = vi.fn()
  Object.assign(vimo, { _emit: ask })
  vimo.modules.cart.update = vi.fn()
  vimo.datas.cart.customers = [{ crow: 0, items: quantities.map((qty) => ({ id: 'cake', qty })) }]
  // The status alone carries no prices. It makes the page ask for the whole quotation, and that
  // request is what the test answers.
  push('quoteStatusUpdate', { id: 'a', status: 'pendingClientInput' })
  const cake = { id: 'cake', qty: 40, quotedqty: 50, quotedprice: '2.00' }
  const products = { customers: [{ crow: 0, items: [cake] }], catering: { duedate: '2027-01-09 13:00' } }
  // The merchant may have gone on meanwhile.
  ask.mock.lastCall![0].datas.cback({ id: 'a', status: 'pendingApproval', products })
  // Lets the code that waits for the answer go on before the cart is looked at.
  await pause(0)
  expect(vimo.datas.cart.customers[0]!.items).toMatchObject(expected)
  // Spreading false adds nothing, so the merchant's day is expected only where the cart was still
  // as sent.
  const due = quantities[0] === 40 && { duedate: '2027-01-09 13:00' }
  // The status of the event stands, even though the answer to the request says `pendingApproval`.
  expect(vimo.datas.cart.catering).toMatchObject({ status: 'pendingClientInput', ...due })
})

test('the merchant’s own day, dishes and deposit take the place of what he was asked for', async () => {
  const ask = vi.fn()
  Object.assign(vimo, { _emit: ask })
  vimo.modules.cart.update = vi.fn()
  const sent = [{ id: 'cake', qty: 40 }]
  // `sent` is the key of the contents that left. As the cart still has the same contents, nothing
  // of the customer's is lost when other dishes replace them.
  const catering = { id: 'a', status: 'pendingApproval', sent: contentsKey([{ crow: 0, items: sent }]) }
  const said = { duedate: '2027-01-09 12:30', billingAddress: '7', deliveryAddress: 'takeout' }
  Object.assign(vimo.datas.cart, { customers: [{ crow: 0, items: sent }], catering: { ...catering, ...said } })
  // The new day comes with the event, while the answer below repeats the old 12:30. The cart has
  // to end at 14:00.
  push('quoteStatusUpdate', { id: 'a', status: 'pendingClientInput', duedate: '2027-01-09 14:00' })
  // A dish that wasn't asked for at all: the lines are replaced as a whole, not matched one by
  // one.
  const items = [{ id: 'pie', qty: 20, quotedprice: '3.00' }]
  const fees = { deposit: { amount: 50 } }
  ask.mock.lastCall![0].datas.cback({ id: 'a', fees, products: { customers: [{ crow: 0, items }], catering: said } })
  await pause(0)
  expect(vimo.datas.cart).toMatchObject({ customers: [{ items }], catering: { duedate: '2027-01-09 14:00', fees } })
  // With an unchanged cart there is nothing to decide, so no question is put.
  expect(confirm).not.toHaveBeenCalled()
})

test('who was away when the merchant answered finds his quotation answered', async () => {
  const ask = vi.fn()
  Object.assign(vimo, { _emit: ask })
  // No event came for the change. The list alone shows that `a` has gone on, as its status differs
  // from the one in the cart.
  push('getPendingQuotes', [pending('b'), { ...pending('a'), status: 'pendingClientInput' }])
  expect(vimo.toastr).toHaveBeenLastCalledWith('info', expect.any(String))
  // The answer needs no status and may have no dishes. The remarks in it still reach the cart.
  ask.mock.lastCall![0].datas.cback({ id: 'a', products: {}, remarks: [{ remarks: 'Avec plaisir!' }] })
  await pause(0)
  const answered = { status: 'pendingClientInput', remarks: [{ remarks: 'Avec plaisir!' }] }
  expect(vimo.datas.cart.catering).toMatchObject(answered)
})

test('who waits for a quotation that is closed can change his cart and ask anew; an order goes on', () => {
  vimo.modules.cart.update = vi.fn()
  const remark = document.querySelector('textarea')!
  const close = (status: string): unknown => {
    vimo.datas.cart.catering = { id: 'a', status, remark: 'No nuts' }
    // Run before the closing, so that the form follows the status of the quotation first.
    // Otherwise an enabled field would say nothing about being freed.
    vimo.modules.cart.catering.checkBtns()
    push('quoteClosed', { id: 'a' })
    return vimo.datas.cart.catering
  }
  // Id and status are gone, so the next request is for a new quotation, and the remark is there to
  // be sent again.
  expect([close('pendingApproval'), remark.disabled]).toEqual([{ remark: 'No nuts' }, false])
  expect(vimo.toastr).toHaveBeenCalledOnce()
  // What was ordered on another device isn't ordered here once more.
  expect(close('pendingClientInput')).toMatchObject({ id: 'a', status: 'closed' })
  // Being listed again opens a quotation that was marked as closed, and being absent from the list
  // closes it once more.
  push('getPendingQuotes', [{ ...pending('a'), status: 'pendingClientInput' }])
  expect(vimo.datas.cart.catering).toMatchObject({ id: 'a', status: 'pendingClientInput' })
  push('getPendingQuotes', [])
  expect(vimo.datas.cart.catering).toMatchObject({ id: 'a', status: 'closed' })
  // With an order of his own under way the closing is expected, and the quotation keeps its
  // status.
  vimo.datas.cart.unCompletedOrder = 'own'
  expect(close('processing')).toMatchObject({ id: 'a', status: 'processing' })
})

test('an order whose answer got lost with the page has closed its own quotation: nobody is told of that', () => {
  vi.useFakeTimers()
  const sent: { reached?: string; sent: string } = { sent: new Date().toISOString() }
  // Reads `sent` anew on each call, so the field added further down is seen by whoever looks
  // again.
  vimo.storage.getItem = () => JSON.stringify(sent)
  vimo.datas.cart.catering = { id: 'a', status: 'pendingClientInput' }
  push('quoteClosed', { id: 'a' })
  // For five seconds the order's fate is open, and nothing may be said yet.
  vi.advanceTimersByTime(5000)
  // Now the order is known to have arrived, and its quotation leaves the cart. A message that was
  // only put off would come in the second that follows.
  sent.reached = 'taken'
  delete vimo.datas.cart.catering
  vi.advanceTimersByTime(1000)
  expect(vimo.toastr).not.toHaveBeenCalled()
  vi.useRealTimers()
})

test('what the merchant has quoted is asked for again, once, when the answer got lost', async () => {
  const ask = vi.fn()
  Object.assign(vimo, { _emit: ask })
  vimo.modules.cart.update = vi.fn()
  vimo.datas.cart.customers = [{ crow: 0, items: [{ id: 'cake', qty: 40 }] }]
  const answered = { ...pending('a'), status: 'pendingClientInput' }
  // The first request goes out here and is never answered.
  push('quoteStatusUpdate', answered)
  // The list shows the same status as the cart, yet the prices are still missing, so a second
  // request follows.
  push('getPendingQuotes', [answered])
  expect(ask).toHaveBeenCalledTimes(2)
  const products = { customers: [{ crow: 0, items: [{ id: 'cake', qty: 40, quotedprice: '2.00' }] }] }
  ask.mock.lastCall![0].datas.cback({ id: 'a', status: 'pendingClientInput', products })
  await pause(0)
  expect(vimo.datas.cart.customers[0]!.items).toMatchObject([{ quotedprice: '2.00' }])
  // The prices have come, so the same list leads to no third request.
  push('getPendingQuotes', [answered])
  expect(ask).toHaveBeenCalledTimes(2)
})

test('what the customer changes becomes another, and all else of the quotation stays', () => {
  // All that isn't typed by the customer. The comparison at the end is exact, so a field lost
  // while writing the others would show.
  const kept = { id: 'a', status: 'Saved', version: '3', fees: {}, remarks: [{ remarks: 'Hello' }], updated: 'today' }
  vimo.datas.cart.catering = { ...kept, remark: 'No nuts' }
  vimo.modules.cart.setLastChanged = vi.fn()
  vimo.modules.cart.save = vi.fn()
  vimo.modules.cart.catering.bindInputs()
  const change = (name: string, value: string): void => {
    const field = document.querySelector<HTMLSelectElement>(`[name="catering.${name}"]`)!
    field.value = value
    // Bubbles as a real change does, so that a listener on an element around the field hears it
    // too.
    field.dispatchEvent(new Event('change', { bubbles: true }))
  }
  change('remark', 'No nuts, no fish')
  change('billingAddress', '8')
  expect(vimo.datas.cart.catering).toEqual({ ...kept, remark: 'No nuts, no fish', billingAddress: '8' })
})

test('a quotation leaves once, without what was entered to pay with, and a lost answer frees it again', async () => {
  vi.useFakeTimers()
  const emit = vi.fn()
  Object.assign(vimo, { _emit: emit, blockUI: vi.fn(), unblockUI: vi.fn(), socketStatus: 'Connected' })
  Object.assign(vimo.cfg, { site: { id: 'demo' } })
  // A payment token and the number of the current customer are put in so that their absence from
  // the request can be checked.
  Object.assign(vimo.datas.cart, { stripePayment: 'tok_1', currentClient: 0, catering: { id: 'a', status: 'Saved' } })
  const leave = send('save')
  // The first request is still out, so this one must not reach the server.
  void send('submit')
  expect(emit).toHaveBeenCalledOnce()
  const { action, datas } = emit.mock.lastCall![0]
  // The cart has no remark yet. It is taken from the form at the moment of sending.
  expect([action, datas.id, datas.remark]).toEqual(['catering.save', 'a', 'No nuts'])
  expect(JSON.stringify(datas.cart)).not.toMatch(/tok_1|currentClient/)
  const field = document.querySelector<HTMLTextAreaElement>('textarea')!
  expect(field.disabled).toBe(true)
  // After 20 seconds without an answer the request is given up. The promise is fulfilled all the
  // same, and the customer gets a warning and his form back.
  await vi.advanceTimersByTimeAsync(20_000)
  await leave
  expect(field.disabled).toBe(false)
  expect(vimo.toastr).toHaveBeenCalledWith('warning', expect.any(String))

  // It may have reached the merchant all the same.
  const renew = (): void => push('getPendingQuotes', [pending('a')])
  // With a connection the list can be fetched after the second loss. It shows `a` as waiting, so
  // the quotation did arrive and the form stays locked.
  Object.assign(vimo, { socket: { connected: true }, _socket: { renew } })
  const again = send('submit')
  await vi.advanceTimersByTimeAsync(20_000)
  await again
  expect([vimo.datas.cart.catering!.status, field.disabled]).toEqual(['pendingApproval', true])
  // `vimo` is shared by the tests, so the connection must not stay.
  Object.assign(vimo, { socket: undefined })
  vi.useRealTimers()
})

test('another branch is asked with what the customer himself has said, and not at the prices of the former one', () => {
  const said = { duedate: '2027-01-09 12:00', remark: 'No nuts' }
  const items = [{ id: 'cake', qty: 50, quotedprice: '2.00' }]
  const catering = { ...said, id: 'a', status: 'pendingClientInput', fees: {} }
  Object.assign(vimo.datas.cart, { catering, customers: [{ crow: 0, items }] })
  vimo.modules.cart.catering.beginAnew()
  // Id, status and fees belong to the former branch and go, as does the quoted price. Day, remark
  // and the 50 cakes are the customer's own. The same array is looked at again, so the lines are
  // changed in place.
  expect([vimo.datas.cart.catering, items]).toEqual([said, [{ id: 'cake', qty: 50 }]])
})

test('the answer of one branch says nothing of the quotation that another one is asked for meanwhile', async () => {
  const emit = vi.fn()
  Object.assign(vimo, { _emit: emit, blockUI: vi.fn(), unblockUI: vi.fn(), socketStatus: 'Connected' })
  // In the first round the branch stays the same, in the second it is changed between the request
  // and its answer.
  for (const branch of ['plateau', 'kitsilano']) {
    Object.assign(vimo.datas.cart, { branch: 'plateau', catering: {} })
    const leave = send('save')
    // What the merchant has said to the former status isn't his answer to the new one.
    const said = { remarks: [{ remarks: 'Only at 14:00' }] }
    Object.assign(vimo.datas.cart, { branch, catering: { ...said } })
    // Here the callback stands beside the data of the message, not inside them as with the
    // requests for a saved quotation.
    emit.mock.lastCall![0].cback({ id: 'new', status: 'Saved' })
    await leave
    // For the same branch the answer gives id and status, and the remarks to the former status go.
    // For another branch nothing is taken over.
    expect(vimo.datas.cart.catering).toEqual(branch === 'plateau' ? { id: 'new', status: 'Saved' } : said)
  }
})

test('a new quotation whose answer got lost is looked for before it leaves again', async () => {
  vi.useFakeTimers({ now: Date.parse('2027-01-04T12:00:00Z') })
  const emit = vi.fn(() => true)
  // The list comes with each connection, and hadn't come before the quotation left.
  const renew = vi.fn(() => push('getPendingQuotes', [{ ...pending('old'), date: '2027-01-02' }, pending('lost')]))
  const site = { _emit: emit, _socket: { renew }, blockUI: vi.fn(), unblockUI: vi.fn(), socketStatus: 'Connected' }
  Object.assign(vimo, site)
  // No list is known, so the page can't tell by comparison which quotations are new.
  vimo.modules.cart.catering._datas.pendingQuotes = undefined
  Object.assign(vimo.datas.cart, { branch: 'plateau', catering: { duedate: '2027-01-09 12:00' } })
  void send('submit')
  // Just past the 20 seconds after which the request is given up.
  await vi.advanceTimersByTimeAsync(21_000)
  await send('submit')
  // One request and one fetching of the list: the second `submit` finds the quotation there and
  // sends nothing.
  expect([emit, renew].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
  // `old` is dated two days before the request left and can't be the one. `lost` has the very time
  // of sending.
  expect(vimo.datas.cart.catering).toMatchObject({ id: 'lost', status: 'pendingApproval' })
  vi.useRealTimers()
})

test('a new quotation whose answer got lost stays one: it keeps its time, and is found in the list', async () => {
  vi.useFakeTimers({ now: Date.parse('2027-01-04T12:00:00Z') })
  // Fetching brings nothing here, so the answer stays unknown until the test itself pushes a list.
  Object.assign(vimo, { _socket: { renew: vi.fn() } })
  const sent: { id?: string; sent: string; cart: Cart }[] = []
  // `push` returns the new length, which is at least 1, so each request is noted and reported as
  // sent.
  const emit = ({ datas }: { datas: (typeof sent)[0] }): boolean => !!sent.push(datas)
  Object.assign(vimo, { _emit: emit, blockUI: vi.fn(), unblockUI: vi.fn(), socketStatus: 'Connected' })
  Object.assign(vimo.datas.cart, { branch: 'plateau', catering: { duedate: '2027-01-09 12:00' } })
  // `other` is listed before anything is sent, so it can't be taken for the lost quotation later.
  push('getPendingQuotes', [pending('other')])
  for (const step of ['submit', 'save']) {
    void send(step)
    await vi.advanceTimersByTimeAsync(30_000)
  }
  // The second request leaves 30 seconds later but bears the time of the first, and neither has an
  // id. So the two can be known as one.
  expect(sent.map((request) => [request.id, request.sent])).toEqual(
    Array(2).fill([undefined, '2027-01-04T12:00:00.000Z']),
  )
  // What the page remembers about the lost request stays out of the cart that it sends.
  expect(sent[1]!.cart.catering).toEqual({ duedate: '2027-01-09 12:00' })

  // `elsewhere` is new in the list but belongs to another branch, so the cart still gets no id.
  push('getPendingQuotes', [pending('other'), { ...pending('elsewhere'), branchid: 'kitsilano' }])
  expect(vimo.datas.cart.catering!.id).toBeUndefined()
  // `lost` is new and of the same branch: its id and status are taken over, and the customer's day
  // stays.
  push('getPendingQuotes', [pending('other'), pending('lost')])
  expect(vimo.datas.cart.catering).toEqual({ id: 'lost', duedate: '2027-01-09 12:00', status: 'pendingApproval' })
  vi.useRealTimers()
})

test('who has added something to his quotation is asked before the saved one takes its place', async () => {
  const ask = vi.fn()
  Object.assign(vimo, { _emit: ask, blockUI: vi.fn(), unblockUI: vi.fn() })
  vimo.modules.branchs = { updateSelectedBranchInfos: vi.fn() } as never
  Object.assign(vimo.modules.cart, { update: vi.fn(), side: { display: vi.fn() } })
  // Fills the cart with the given lines, loads quotation `a`, answers the request and returns what
  // the cart then holds, such as `50 cake`.
  const open = async (...items: CartItem[]): Promise<string[]> => {
    Object.assign(vimo.datas.cart, { customers: [{ crow: 0, items }], catering: { id: 'a' } })
    const loading = vimo.modules.cart.catering.loadSaved('a', 'plateau')
    const products = { customers: [{ crow: 0, items: [{ id: 'cake', qty: 40, quotedqty: 50 }] }] }
    ask.mock.lastCall![0].datas.cback({ id: 'a', status: 'Saved', products })
    await loading
    return vimo.datas.cart.customers[0]!.items.map(({ id, qty }) => `${qty} ${id}`)
  }
  const layoutopts = { products: 'list' }
  vimo.datas.cart.layoutopts = layoutopts
  // The cart has the quoted 50 already, so loading loses nothing.
  expect(await open({ id: 'cake', qty: 50 })).toEqual(['50 cake'])
  expect(vimo.datas.cart).toMatchObject({ layoutopts })
  // The cart has the 40 that were asked for, and the quoted 50 replace them without a question.
  expect(await open({ id: 'cake', qty: 40 })).toEqual(['50 cake'])
  expect(confirm).not.toHaveBeenCalled()
  // The tea is in no saved version. The customer is asked, the mock declines, and the cart stays
  // as it was, with 40 cakes too.
  expect(await open({ id: 'cake', qty: 40 }, { id: 'tea', qty: 9 })).toEqual(['40 cake', '9 tea'])
  expect(confirm).toHaveBeenCalledOnce()
})

test('a saved quotation comes back with the quantities that the merchant has quoted', () => {
  const item = (id: string, qty: number, quotedqty?: number): object => ({ id, qty, quotedqty })
  const products = {
    customers: [{ crow: 0, items: [item('more', 2, 3), item('none', 2, 0), item('same', 2)] }],
    branch: 'plateau',
    lastChanged: { time: 17 },
    catering: { duedate: '2027-01-09 12:00', remark: 'No nuts', status: 'Saved' },
  }
  const saved = { id: 'a', status: 'pendingClientInput', products, remarks: [], updated: 'today' }
  const cart = cartOf(saved as unknown as SavedQuote, emptyCart())
  // A quoted 3 replaces the 2, while a quoted 0 or none at all leaves the customer's own quantity.
  expect(cart.customers[0]!.items.map(({ qty }) => qty)).toEqual([3, 2, 2])
  expect(cart).toMatchObject({ mode: 'Catering', currentClient: 0, promos: {} })
  // The outer status wins over the `Saved` inside the products, and the version is the time of the
  // last change, 17, as a text.
  expect(cart.catering).toMatchObject({ ...products.catering, id: 'a', status: 'pendingClientInput', version: '17' })

  // What the customer has changed since comes back as he has left it.
  const { items } = cart.customers[0]!
  // Adds 2 to the 3 that are there. Read in once more, the line has to stay at 5 and not fall back
  // to the quoted 3.
  fileLine(items, { id: 'more', qty: 2 })
  const again = cartOf({ ...saved, products: cart } as unknown as SavedQuote, emptyCart())
  expect(again.customers[0]!.items.map(({ qty }) => qty)).toEqual([5, 2, 2])
})

const line = (id: string, qty: number, quotedprice = '13.95'): CartItem => ({ id, qty, quotedprice })
const offered = {
  branch: 'plateau',
  customers: [{ crow: 0, items: [line('pizza', 60), line('salad', 4)] }],
  catering: { duedate: '2027-01-09 14:00', billingAddress: '7', deliveryAddress: 'takeout' },
}
/**
 * The offer is kept as the terms worked out from the agreed cart, so a later cart can be compared
 * with it.
 */
const agreed = { ...offered.catering, status: 'pendingClientInput', offer: termsOf(offered) }
// Each row changes some fields or the lines of the agreed quotation, and names the steps still
// allowed and the reason for the verdict. The time is 12:00 on 4 January throughout, so a
// quotation due at 12:00 may still be sent and one due at 11:59 may not. Pizzas in rows of 20 and
// 40 equal the offered 60, whereas 2 at the same price are another order.
test.each<[string, CateringQuote, CartItem[] | undefined, string, string | undefined]>([
  ['is new and complete', { status: undefined, offer: undefined }, undefined, 'edit send', 'new'],
  ['is saved without an address', { status: 'Saved', billingAddress: 'SELECT' }, undefined, 'edit', 'incomplete'],
  ['is due this minute', { status: '', offer: undefined, duedate: '2027-01-04 12:00' }, undefined, 'edit send', 'new'],
  ['was due a minute ago', { status: '', duedate: '2027-01-04 11:59' }, undefined, 'edit', 'passed'],
  ['is with the merchant', { status: 'pendingApproval' }, undefined, '', 'waiting'],
  ['is answered, but its offer hasn’t come', { offer: undefined }, undefined, 'edit', 'unseen'],
  ['is as it was offered', {}, undefined, 'edit order confirm', undefined],
  [
    'has its dishes in other rows',
    {},
    [line('salad', 4), line('pizza', 20), line('pizza', 40)],
    'edit order confirm',
    undefined,
  ],
  ['has a remark of its customer', { remark: 'No nuts' }, undefined, 'edit order confirm', undefined],
  ['is being ordered', { status: 'processing' }, undefined, 'confirm', undefined],
  ['may be paid for otherwise', { status: 'preAuthFailed' }, undefined, 'edit order confirm', undefined],
  ['has fewer dishes at the price of many', {}, [line('pizza', 2), line('salad', 4)], 'edit send', 'other.dishes'],
  ['has a dish at a price of its own', {}, [line('pizza', 60, '0.01'), line('salad', 4)], 'edit send', 'other.dishes'],
  ['is wanted in ten minutes', { duedate: '2027-01-04 12:10' }, undefined, 'edit send', 'other.duedate'],
  ['goes elsewhere', { deliveryAddress: '8' }, undefined, 'edit send', 'other.place'],
  ['was refused', { status: 'Refused' }, undefined, '', 'over'],
  ['has a status that nobody knows', { status: 'onHold' }, undefined, '', 'over'],
])('a quotation that %s', (_case, fields, items, allowed, reason) => {
  const customers = items ? [{ crow: 0, items }] : offered.customers
  const verdict = judgeQuote({ ...offered, customers, catering: { ...agreed, ...fields } }, '2027-01-04 12:00')
  // The steps are filtered from a fixed list, so their order in the expected text is always the
  // same.
  const may = (['edit', 'send', 'order', 'confirm'] as const).filter((step) => verdict[step])
  expect([may.join(' '), verdict.reason]).toEqual([allowed, reason])
})

// The page that was asked for is remembered before the guest is sent on, which is how he can get
// there after signing in.
test('who comes for his quotations in the browser of a guest gets to where he can sign in, and then to them', () => {
  vimo.datas.user = { id: 'g', type: 'guest' }
  location.hash = '#!/catering/list'
  vimo.modules.cart.catering.show(['catering', 'list'])
  expect([location.hash, vimo.datas.pageAfterSignin]).toEqual(['#!/guestSignup', '#!/catering/list'])
})

test('a day that has passed leaves the quotation, unless the merchant has it by now', () => {
  Object.assign(vimo.modules.cart, { save: () => {} })
  // The same day long past, with three statuses: not sent, saved and waiting for the merchant.
  // Only the last keeps it.
  const left = [undefined, 'Saved', 'pendingApproval'].map((status) => {
    vimo.datas.cart.catering = { duedate: '2020-01-09 12:00', status }
    vimo.modules.cart.catering.dropPassed()
    return vimo.datas.cart.catering.duedate
  })
  expect(left).toEqual([undefined, undefined, '2020-01-09 12:00'])
  // A day still to come stays, even though the quotation was never sent.
  vimo.datas.cart.catering = { duedate: '2099-01-09 12:00' }
  vimo.modules.cart.catering.dropPassed()
  expect(vimo.datas.cart.catering.duedate).toBe('2099-01-09 12:00')
  // Counts the messages about a dropped day: one for each of the two that lost it, none for the
  // other two.
  const told = vi.mocked(vimo.toastr).mock.calls.filter(([, text]) => text.includes('passed.duedate'))
  expect(told).toHaveLength(2)
})
