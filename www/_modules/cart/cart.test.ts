import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setContext } from '../../core/context'
import { forgetCustomer } from '../../core/customer'
import { openSite } from '../../core/fixture'
import '../../core/time/serverClock'
import { emptyCart, restoreCart } from '../../core/state'
import { vimo } from '../../core/vimo'
import './cart'
import { emptied } from './modules/update/emptied'

const { cart } = vimo.modules
const store = new Map<string, string>()
const writes = vi.fn((key: string, value: string) => void store.set(key, value))
const sent = vi.fn()
const toParent = vi.fn()
const record = (): typeof vimo.datas.cart => vimo.datas.cart
const stored = (): Record<string, unknown> => JSON.parse(store.get('vimo.demo.cart') ?? 'null')

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime('2027-01-04T12:00:00')
  vi.clearAllMocks()
  store.clear()
  document.body.innerHTML = ''
  openSite({
    vars: { modes: ['Delivery', 'Carryout', 'Inhouse'] },
    storage: { getItem: () => null, setItem: writes, removeItem: (key: string) => store.delete(key) },
    msgApi: { send: toParent },
    scrollTo: vi.fn(),
    _emit: sent,
    datas: { _cartLastSavedHash: null },
  })
  vimo.modules.products = {} as never
  vimo.modules.promos = { _datas: { promos: {}, products: {} } } as never
  cart.setLastChanged()
})
afterEach(() => {
  vi.useRealTimers()
})

test('a burst of changes is written once, two seconds after the last', () => {
  for (const mode of ['Delivery', 'Carryout', 'Delivery']) {
    cart.mode.set(mode)
    vi.advanceTimersByTime(500)
  }
  expect(writes).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1500)
  expect(writes).toHaveBeenCalledOnce()
  expect(stored()).toMatchObject({ mode: 'Delivery', lastChanged: { time: expect.stringMatching(/^\d{10}$/) } })
  vi.advanceTimersByTime(10_000)
  expect(writes).toHaveBeenCalledOnce()

  record().customers[0]!.items.push({ id: 'pizza', qty: 1 })
  cart.save()
  vi.advanceTimersByTime(10_000)
  expect(writes).toHaveBeenCalledTimes(3)
  expect(stored()).toMatchObject({ lastChanged: { time: expect.stringMatching(/^\d{13}$/) } })
})

test('the stored cart comes back, without proofs of payment and without a quotation that has lost its mode', () => {
  Object.assign(record(), {
    mode: 'Carryout',
    branch: 'a',
    stripePayment: { token: 'tok_1' },
    paypalPayment: { id: 'PAY-1' },
    catering: { id: 'q' },
  })
  record().customers[0]!.items.push({ id: 'pizza', qty: 2 })
  cart.saveNow()
  expect(store.get('vimo.demo.cart')).not.toMatch(/tok_1|PAY-1|catering/)
  expect(record().stripePayment).toBeDefined()
  const { cart: restored } = restoreCart(store.get('vimo.demo.cart')!, emptyCart())
  expect(restored).toMatchObject({ mode: 'Carryout', branch: 'a', customers: [{ items: [{ id: 'pizza', qty: 2 }] }] })

  Object.assign(record(), { mode: 'Catering', catering: { id: 'q' } })
  cart.save()
  vi.advanceTimersByTime(2000)
  expect(stored()).toMatchObject({ catering: { id: 'q' } })
})

test('a page that closes within the two seconds loses nothing, before there is a way to order neither', () => {
  record().customers[0]!.items.push({ id: 'pizza', qty: 1 })
  cart.update()
  dispatchEvent(new Event('pagehide'))
  expect(stored()).toMatchObject({ customers: [{ items: [{ id: 'pizza' }] }] })
  vi.advanceTimersByTime(10_000)
  writes.mockClear()
  dispatchEvent(new Event('pagehide'))
  expect(writes).not.toHaveBeenCalled()

  // Another app comes onto the screen of a phone.
  record().customers[0]!.items.push({ id: 'soup', qty: 1 })
  cart.update()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockRestore()
  expect(stored()).toMatchObject({ customers: [{ items: [{ id: 'pizza' }, { id: 'soup' }] }] })
})

test('a kiosk keeps no customer', () => {
  store.set('vimo.demo.cart', '{"guestInfos":{}}')
  vimo.cfg.app.type = 'kiosk'
  cart.save()
  vi.advanceTimersByTime(5000)
  expect(store.size).toBe(0)
  expect(writes).not.toHaveBeenCalled()
})

test('the server hears what is in the cart, and its answer is kept', () => {
  vimo.datas.options = { menu: { smartComplements: { enabled: '1' } } }
  record().customers = [
    { crow: 0, items: [{ id: 'a', qty: '2' }] },
    {
      crow: 1,
      items: [
        { id: 'b', qty: 1 },
        { id: 'a', qty: 2 },
      ],
    },
  ]
  cart.save()
  vi.advanceTimersByTime(2000)
  expect(sent).not.toHaveBeenCalled()

  record().branch = 'plateau'
  cart.save()
  vi.advanceTimersByTime(2000)
  const [message] = sent.mock.calls[0]!
  expect(message).toMatchObject({
    module: 'cart',
    action: 'smartComplements.composition',
    datas: {
      siteid: 'demo',
      branch: 'plateau',
      products: [
        { qty: 4, id: 'a' },
        { qty: 1, id: 'b' },
      ],
    },
  })
  expect(record().productsList).toEqual(['a', 'b'])
  message.cback({ composition: ['c'] })
  expect(stored()).toMatchObject({ complements: ['c'] })
})

test('mode and due time are texts, reach the last search and the parent frame', () => {
  Object.assign(record(), { searchOptions: { duetime: 'asap', mode: 'Delivery' }, catering: { duedate: '2027-01-20' } })
  cart.duetime.set(660)
  cart.duedate.set('2027-01-05')
  cart.mode.set('Carryout')
  cart.mode.set('Carryout')
  expect(record()).toMatchObject({ duetime: '660', duedate: '2027-01-05', mode: 'Carryout' })
  expect(record().searchOptions).toEqual({ duetime: '660', mode: 'Carryout' })
  // Its date would count for what is ordered now.
  expect(record()).not.toHaveProperty('catering')
  expect(toParent.mock.calls.map(([message]) => [message.action, message.datas])).toEqual([
    ['duetime', { duetime: 660 }],
    ['duedate', { duedate: '2027-01-05' }],
    ['mode', { mode: 'Carryout' }],
  ])
  cart.duetime.set(undefined)
  expect(record().duetime).toBeNull()
})

test('what the merchant has quoted for a catering counts for no other order', () => {
  const cake = { id: 'cake', qty: 40, quotedprice: '2.00', quotedqty: 40 }
  Object.assign(record(), { mode: 'Catering', catering: { id: 'q' }, customers: [{ crow: 0, items: [cake] }] })
  cart.mode.set('Catering')
  expect(record()).toMatchObject({ catering: { id: 'q' }, customers: [{ items: [cake] }] })
  // A link or a framing page may say so too.
  setContext({ mode: 'Delivery' })
  expect(record().customers[0]!.items).toEqual([{ id: 'cake', qty: 40 }])
  expect(record()).not.toHaveProperty('catering')
})

test('a host page chooses among what is offered only', () => {
  const say = (action: string, datas: unknown): void => cart.routeMsg({ module: 'cart', action, datas })
  for (const mode of ['Inhouse', 'Catering', '<img>', null, { mode: 'Delivery' }]) say('mode', mode)
  for (const time of ['tomorrow', -1, 1441, null, '']) say('duetime', time)
  say('address', 'Montréal')
  expect(record()).toEqual(emptyCart())

  say('mode', 'Delivery')
  say('duetime', 1440)
  say('address', { city: 'Montréal', lat: 45.5 })
  expect(record()).toMatchObject({
    mode: 'Delivery',
    duetime: '1440',
    searchOptions: { address: { city: 'Montréal' }, lat: 45.5, lng: false, mode: 'Delivery', duetime: '1440' },
  })
  vi.advanceTimersByTime(2000)
  expect(stored()).toMatchObject({ mode: 'Delivery', duetime: '1440' })

  const clicked = vi.fn()
  document.body.innerHTML = '<ul class="modeSelectPage"><li data-mode="Carryout"></li></ul>'
  document.querySelector('li')!.addEventListener('click', clicked)
  say('mode', 'Carryout')
  expect(clicked).toHaveBeenCalledOnce()
  expect(record().mode).toBe('Delivery')
})

test('the checkout follows a host page: a delivery needs an address, and its list of times the one that was chosen', () => {
  const load = vi.fn()
  vimo.modules.checkout = { load } as never
  location.hash = '#!/checkout'
  cart.routeMsg({ module: 'cart', action: 'mode', datas: 'Delivery' })
  cart.routeMsg({ module: 'cart', action: 'duetime', datas: '1080' })
  expect(load).toHaveBeenCalledTimes(2)
  location.hash = ''
})

test('a host page that repeats what it hears of the cart is told nothing new, nor is the page drawn anew for it', () => {
  const load = vi.fn()
  vimo.modules.checkout = { load } as never
  location.hash = '#!/checkout'
  for (const [action, datas] of Object.entries({ mode: 'Delivery', duetime: '1080' })) {
    cart.routeMsg({ module: 'cart', action, datas })
    cart.routeMsg({ module: 'cart', action, datas })
  }
  expect(toParent).toHaveBeenCalledTimes(2)
  expect(load).toHaveBeenCalledTimes(2)
  location.hash = ''
})

test('the people who order together can be chosen on the cart page as soon as the mode allows it', () => {
  const display = vi.spyOn(cart.side, 'display')
  location.hash = '#!/cart'
  cart.routeMsg({ module: 'cart', action: 'mode', datas: 'Delivery' })
  expect(display).toHaveBeenCalledOnce()
  location.hash = ''
})

test('whoever comes after a customer whose session has ended reads nothing of the saved order that he had ordered again', () => {
  const customers = [{ crow: 0, name: 'Zoé', items: [{ id: 'pizza', qty: 1 }] }]
  Object.assign(record(), { customers, fav: true, oldID: 'o', orderName: 'Zoé’s birthday' })
  forgetCustomer()
  expect(JSON.stringify(record())).not.toMatch(/Zoé|oldID|fav/)
  expect(cart.isEmpty()).toBe(false)
})

test('emptying keeps where, how and when', () => {
  Object.assign(record(), {
    mode: 'Delivery',
    branch: 'a',
    duetime: 'asap',
    orderName: 'Friday',
    tip: 5,
    subtotal: 12,
    stripePayment: {},
  })
  record().customers = [
    { crow: 0, items: [{ id: 'a' }] },
    { crow: 1, items: [] },
  ]
  record().currentClient = 1
  // An accepted code would open its promotion for the next order.
  record()._codes = { p: [{ value: 'FIRE', enabled: 'true', validated: true }] }
  expect(cart.isEmpty()).toBe(false)
  // The next order in this browser may be another guest's.
  vimo.datas.user = { id: 'g', type: 'guest', firstname: 'Guy' }
  const done = vi.fn()
  Object.assign(cart, { updateParts: { refresh: (_options: object, then: () => void) => then(), emptied } })
  location.hash = '#!/checkout'
  cart.empty({ cback: done })
  expect(done).toHaveBeenCalledOnce()
  expect(cart.isEmpty()).toBe(true)
  expect(record()).toMatchObject({
    mode: 'Delivery',
    branch: 'a',
    duetime: 'asap',
    currentClient: 0,
    _codes: {},
    subtotal: 0,
  })
  expect(record().customers).toEqual([{ crow: 0, items: [] }])
  expect(record()).not.toHaveProperty('orderName')
  expect(record()).not.toHaveProperty('stripePayment')
  expect(record()).not.toHaveProperty('tip')
  expect(location.hash).toBe('#!/home')
  expect(document.documentElement.getAttribute('vimo-cart-empty')).toBe('true')
})
