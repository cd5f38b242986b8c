import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import '../../../../core/basics'
import '../../../../core/functions/financial'
import '../../../../core/layout'
import '../../../../core/time/serverClock'
import '../../../../core/ui/overlays'
import { $ } from '../../../../core/dom'
import { atHand } from '../../../../core/late'
import type { Cart, CartCustomer, CartItem, ProductRecord } from '../../../../core/records'
import { emptyCart } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { PromoRecord } from '../../../promos/protocol'
import '../../cart'
import { code_promo } from '../main/codes'
import { frameOf } from '../main/view'
import { nextPage } from './nextStep'
import './pages'
import './people'

/**
 * Taken once, at load. The stubs that the tests write on it, such as `save` and `main`, are what
 * the client's own code meets too, because both work on this one object.
 */
const { cart } = vimo.modules
/**
 * The fixture has records for the first two. `lost` has none, which is what makes a refresh ask
 * for it.
 */
const ids = {
  pizza: '0b13decd-376d-4ad4-aa92-8e1bcda49684',
  salad: '6a0d1b0e-3c52-4d2b-9b1f-5a4b9c0f7d11',
  lost: '9d2f3c4b-1a2b-4c3d-8e4f-5a6b7c8d9e0f',
}
/**
 * A function, because `beforeEach` brings another cart for each test: a constant would go on
 * pointing at an earlier one.
 */
const record = (): Cart => vimo.datas.cart
const line = (id: string, qty = 1): CartItem => ({ id, qty, customized: false })
/**
 * Each argument is the lines of one customer, and `crow` is his position. `people([a], [])` gives
 * customers 0 and 1, the second with nothing; `people([])` is one customer without lines, not an
 * empty list.
 */
const people = (...orders: CartItem[][]): CartCustomer[] => orders.map((items, crow) => ({ crow, items }))
/**
 * Only id and quantity, by customer, so that what a change or a refresh adds to a line doesn't
 * disturb a comparison. The cart of the fixture reads as two pairs for the first customer and an
 * empty list for the second.
 */
const held = (): unknown[] => record().customers.map(({ items }) => items.map(({ id, qty }) => [id, qty]))
/**
 * Settles when the refresh calls back. Where `cart.update` is replaced by an empty function it
 * would wait for ever, so those tests call the change directly and don't await a refresh.
 */
const refreshed = (): Promise<void> => new Promise((done) => cart.update({}, done))

/** What happened, in its order. */
let steps: string[]
/**
 * Gives back a function that notes its step before it answers. The order matters: an answer may
 * start the next step at once, which would otherwise be noted ahead of this one.
 */
const noted = (step: string, answer?: () => void) => () => {
  steps.push(step)
  answer?.()
}

/** What the branch says of every product that is there. */
const sell = (isAvailable: boolean): void => {
  vimo.modules.products._fcts.isAvailable = (id) => {
    const product = vimo.datas.products[id]
    // A record can also be the text 'loading', and one without a price, as the stub for `ids.lost`
    // leaves it, keeps its own `isAvailable`. The function returns the given answer in either
    // case.
    if (typeof product === 'object' && product.price) product.isAvailable = isAvailable
    return isAvailable
  }
}

beforeEach(() => {
  // The test with the product that never comes ends on fake timers, so the clock is put back here
  // and not there; that also holds when a test fails halfway.
  vi.useRealTimers()
  // Several tests put an empty function in place of `cart.update`. Were it still there, the next
  // `refreshed()` would never settle.
  vi.restoreAllMocks()
  steps = []
  // Two rows for the two lines of customer 0, with the same positions and product ids as in the
  // record below; removing a line depends on that match. Customer 1 has no panel.
  document.body.innerHTML = `
    <div id="fullCart"><div class="cartContent"><div class="customerPanel" data-customer="0">
      <table><tr data-item-row="0" data-id="${ids.pizza}"><td><button class="removeProduct" id="first"></button></td></tr>
      <tr data-item-row="1" data-id="${ids.salad}"><td><button class="removeProduct" id="second"></button></td>
        <td><a class="moveAnItem" data-item="1"></a></td></tr></table>
    </div></div></div>
    <div class="orderTotals"><p class="deliveryFees"><b class="amount"></b></p><p class="discount"><b class="amount"></b></p>
      <p class="cartSubtotalAfterPromo"><b class="amount"></b></p><p class="tax" data-tax-code="GST"><b class="amount"></b></p>
      <p class="total"><b class="amount" vimo-lang-price="7"></b></p></div>`
  const product = (id: string): ProductRecord => ({ id, price: { Delivery: 10 }, isMeal: '1' })
  // One unit of each product at 10, so the order starts at a subtotal of 20. The second customer
  // is there with nothing.
  const customers = people([line(ids.pizza), line(ids.salad)], [])
  openSite({
    scrollTo: vi.fn(),
    spinAmount: vi.fn(),
    stats: {},
    forms: { bindFields: { all() {} }, status: { set: vi.fn(), clear: vi.fn() } },
    functions: { language: { parseLocales() {}, getLocale: (path: string) => path }, btnsCheck: noted('gate') },
    modules: {
      products: {
        _fcts: {},
        // One price for whatever is asked, so a subtotal is 10 times the number of units that can
        // be had.
        getProductPrice: () => 10,
        _isCustomizable: () => false,
        single: { load: vi.fn(), _parseReceived: vi.fn() },
        addToCart: { freeButtons() {}, updateCart: { askFreeProduct() {} } },
        customizeModal: { blockAdd: { init() {} } },
      },
      promos: {
        _datas: { promos: { demo: {} } },
        isPromo: { init: (_: null, done: () => void) => noted('promotions', done)() },
        follow() {},
        freeWith: { selectModal: { follow() {} } },
        codePromo: { check: (_: Cart, done: (order: Cart) => void) => noted('codes', () => done({} as Cart))() },
      },
      categories: { _branch: (branch: string) => branch },
      checkout: { checkEmailForAmount: () => true },
    },
    datas: {
      cart: { ...emptyCart(), mode: 'Delivery', branch: 'b', customers },
      branchs: { b: { id: 'b', configs: { zones: { z: { fees: '3' } } } } },
      products: { [ids.pizza]: product(ids.pizza), [ids.salad]: product(ids.salad) },
      tpls: { cartFooter: () => '' },
    },
  })
  // After `openSite`, which brings the `_fcts` that this writes to.
  sell(true)
  cart.save = vi.fn()
  // The page of the cart and the small carts bring a good part of the client along.
  cart.main = {} as typeof cart.main
  cart.side.floating.qty = { _timer: null, set() {}, update() {} }
})

test('a refresh goes through its steps in their order', async () => {
  const { calculate, updateParts } = cart
  vi.spyOn(calculate, 'calculate').mockImplementation(noted('amounts'))
  vi.spyOn(updateParts.display, 'common').mockImplementation(noted('show'))
  cart.save = noted('save')
  // The two ways to be called back are both used. The one given as second argument runs first,
  // `cback` after it, so the promise hangs on `cback` and nothing is still to come when the steps
  // are read.
  await new Promise<void>((done) => cart.update({ cback: noted('second callback', done) }, noted('first callback')))
  // The amounts come twice: promotions need them, and then change them.
  const order = ['amounts', 'promotions', 'amounts', 'codes', 'show', 'gate', 'first callback', 'second callback']
  // Saves are left out here, and the next check holds the one that matters: straight after the
  // codes have answered, before anything is shown.
  expect(steps.filter((step) => step !== 'save')).toEqual(order)
  expect(steps[steps.indexOf('codes') + 1]).toBe('save')
})

test('what each person reads of a delivery that they share adds up to the order', async () => {
  // Three customers with one product of 10 each and a fourth with none, in a zone whose fee can't
  // be split evenly by three.
  Object.assign(record(), {
    customers: people([line(ids.pizza)], [line(ids.salad)], [line(ids.pizza)], []),
    zoneid: 'z',
  })
  Object.assign(vimo.datas.branchs.b!.configs!.zones!.z!, { fees: '4.99' })
  await refreshed()
  // 4.99 / 3 is 1.663…, and three times 1.66 would lose a cent. One share is therefore 1.67: 1.66
  // + 1.67 + 1.66 = 4.99, and the three totals make the 34.99 of the order. Whoever has no lines
  // has no share at all, not a share of 0.
  expect(atHand(cart.formatForDisplay)().map(({ custDelFees, total }) => [custDelFees, total])).toEqual([
    [1.66, 11.66],
    [1.67, 11.67],
    [1.66, 11.66],
    [undefined, 0],
  ])
  expect(record().total).toBe(34.99)
})

test('the checkout says that an ID is needed as soon as that is known, and only while it is', async () => {
  $('body').append('<p class="needIDAlert" style="display: none"></p>')
  // Only the category `wines` asks for a card. `salads`, used in the second round, has no record
  // here and so asks for nothing.
  vimo.datas.categories = { b: { wines: { id: 'wines', options: { restricted: { needidcard: { enabled: '1' } } } } } }
  const isSaid = (): boolean => $('.needIDAlert').css('display') !== 'none'
  // In this order, because the second round has to take away what the first has shown. The other
  // way round would pass even if the alert were never hidden again.
  for (const divisionid of ['wines', 'salads']) {
    Object.assign(vimo.datas.products[ids.salad]!, { divisionid })
    await refreshed()
    expect(isSaid()).toBe(divisionid === 'wines')
  }
})

test('promotions that come while the codes wait for them count at once', async () => {
  const { _datas, codePromo } = vimo.modules.promos
  // The refresh starts without promotions; they arrive inside the check of the codes, just before
  // it answers.
  _datas.promos = {}
  codePromo.check = (order, done) => {
    _datas.promos = { demo: {} }
    done(order)
  }
  await refreshed()
  // Once in the usual place, and once more for those that came with the codes. Without the second
  // round they would wait for the next refresh.
  expect(steps.filter((step) => step === 'promotions')).toHaveLength(2)
})

test('refreshes that run at once each call back, and end with the same amounts', async () => {
  const done = vi.fn()
  // Two callbacks in this call and one in the next make the three that are awaited: a later
  // refresh must not swallow those of an earlier one.
  cart.update({ cback: done }, done)
  // Changed while the first refresh is under way. Both have to end on the new quantity: 3 × 10 + 1
  // × 10 = 40, not the 20 from before.
  record().customers[0]!.items[0]!.qty = 3
  cart.update({ cback: done })
  await vi.waitFor(() => expect(done).toHaveBeenCalledTimes(3))
  // The answer to the codes brings no other cart.
  expect(record()).toMatchObject({ subtotal: 40, total: 40, hasMeal: false, needidcard: false })
})

test('a product that never comes holds nobody up, and can’t be ordered', async () => {
  vi.useFakeTimers()
  const { single } = vimo.modules.products
  // The promotion on the first line bears the id of a product that is off the record as well, so
  // it would be asked for too if its id were taken for that of a product.
  const customers = people([{ ...line(ids.pizza), promo: { id: ids.salad } }, line(ids.lost)])
  Object.assign(vimo.datas, { products: { [ids.pizza]: vimo.datas.products[ids.pizza] } })
  record().customers = customers
  // Marks the product as being on its way and never delivers it, so that only the refresh's own
  // patience can end the wait.
  vi.mocked(single.load).mockImplementation((wanted) => {
    for (const id of wanted) vimo.datas.products[id] = 'loading'
  })
  // Stands in for the reading of an answer: it leaves a record without a price that can't be had,
  // which is how the refresh is able to go on without the product.
  vi.mocked(single._parseReceived).mockImplementation(({ datas: { id = '' } }) => {
    vimo.datas.products[id] = { id, isAvailable: false }
  })
  const done = vi.fn()
  cart.update({}, done)
  await vi.waitFor(() => expect(single.load).toHaveBeenCalled())
  // The limit lies between the two steps of the clock: after 7 seconds the refresh still waits
  // with the cart covered, and by 8.5 it has given up and calls back.
  await vi.advanceTimersByTimeAsync(7000)
  expect(done).not.toHaveBeenCalled()
  expect(document.querySelector('#fullCart.blockUIEnabled')).not.toBeNull()
  await vi.advanceTimersByTimeAsync(1500)
  // The clock is put forward by hand: `waitFor` moves it in real time, and half a second of it used up nearly all that it waits.
  await vi.waitFor(() => expect(done).toHaveBeenCalledOnce())
  // `cover` takes the cover away 500 milliseconds after the refresh is done, so the callback comes
  // while it is still on.
  await vi.advanceTimersByTimeAsync(500)
  expect(document.querySelector('#fullCart.blockUIEnabled')).toBeNull()
  // Only products are asked for, not the promotion.
  expect(vi.mocked(single.load).mock.calls).toEqual([[[ids.lost]]])
  // Only the pizza counts, 1 × 10. The other line is listed as unavailable and adds nothing.
  expect(record()).toMatchObject({ subtotal: 10, unavailableItems: [{ id: ids.lost, type: 'product' }] })
})

test('a cart of which nothing can be ordered keeps its lines to be removed, and blocks the order', async () => {
  sell(false)
  // A value from an earlier state of the cart. The last check of this test finds it cleared once
  // no lines are left.
  Object.assign(record(), { hasMeal: true })
  await refreshed()
  // With nothing to order, neither promotions nor codes are asked; only the check of the buttons
  // runs.
  expect(steps).toEqual(['gate'])
  expect(document.querySelector('.customerPanel')).not.toBeNull()
  // The attribute says 'true' although the lines are still drawn: `showUnavailable` lets
  // `showContent` write 'false' first, and then writes whether there is a branch. That is why the
  // same lines give 'false' below, where the branch is null.
  expect(document.documentElement.getAttribute('vimo-cart-empty')).toBe('true')
  expect(record()).toMatchObject({ subtotal: 0, hasUnavailableItem: true, unavailableItems: { length: 2 } })

  // Without a branch nobody knows what can be had.
  record().branch = null
  await refreshed()
  expect(document.querySelector('.customerPanel')).not.toBeNull()
  expect(document.documentElement.getAttribute('vimo-cart-empty')).toBe('false')
  expect(record()).toMatchObject({ hasUnavailableItem: false })

  // One customer without lines, unlike the cases above, where lines stood but couldn't be had.
  // Only now does the panel go.
  record().customers = people([])
  await refreshed()
  expect(document.querySelector('.customerPanel')).toBeNull()
  expect(record()).toMatchObject({ hasUnavailableItem: false, hasMeal: false })
})

test('the totals show what the record holds, and no tax that no longer applies', async () => {
  // Gives each line of the totals under its first class: its text, or `false` while it is hidden.
  // An empty text therefore means a line that shows but has nothing to read.
  const shown = (): Record<string, string | false> =>
    Object.fromEntries(
      [...document.querySelectorAll<HTMLElement>('.orderTotals > p')].map((one) => [
        one.className.split(' ')[0],
        one.style.display !== 'none' && one.textContent!.trim(),
      ]),
    )
  const taxlist = [{ code: 'GST', rate: '0.05', ratetext: '', amount: '1.00' }]
  // With these numbers the amount after the promotion is 20 − 2.5 + 3 = 20.50, and the tax of 1.00
  // brings it to the total of 21.50.
  Object.assign(record(), { subtotal: 20, discount: 2.5, deliveryFees: 3, total: 21.5, taxlist })
  cart.updateParts.display.common()
  expect(shown()).toEqual({
    deliveryFees: '$3.00',
    discount: '-$2.50',
    cartSubtotalAfterPromo: '$20.50',
    tax: '$1.00',
    total: '$21.50',
  })
  // The address matters here: with one, a fee of 0 is known to be final and its line goes. The tax
  // line stays and must fall to 0, or it would keep the 1.00 of the drawing before.
  Object.assign(record(), { discount: 0, deliveryFees: 0, taxlist: [], guestAddress: { id: 'home' } })
  cart.updateParts.display.common()
  expect(shown()).toMatchObject({ deliveryFees: false, discount: false, cartSubtotalAfterPromo: false, tax: '$0.00' })
  // Delivery that is free by a promotion keeps its line, unlike a fee that is merely 0. With
  // loyalty points on, zero amounts read as points.
  Object.assign(record(), { freeDelivery: true })
  vimo.datas.options = { loyalty: { usePoints: { enabled: '1' } } }
  cart.updateParts.display.common()
  expect(shown()).toMatchObject({ deliveryFees: '0 point', tax: '0 point' })

  // Before there is an address, or a carrier has been chosen, no amount promises that it costs nothing.
  const fee = (): string => document.querySelector('.deliveryFees .amount')!.innerHTML
  Object.assign(record(), { freeDelivery: false, guestAddress: undefined })
  cart.updateParts.display.common()
  // The line is visible, but its text is empty because the stub of `parseLocales` fills in no
  // words. Hence the look at the markup as well.
  expect([fee(), shown().deliveryFees]).toEqual(['<span vimo-lang="shipping.open"></span>', ''])
  vimo.cfg.site.mode = 'retail'
  vimo.datas.options = { shipping: { enabled: '1', carriers: { canadapost: { enabled: '1' } } } }
  // A carrier is on offer and none is chosen yet, so the fee is still open even though there is an
  // address in the other sense of the shop's mode.
  Object.assign(record(), { shipping: {} })
  cart.updateParts.display.common()
  expect(fee()).toBe('<span vimo-lang="shipping.open"></span>')
  Object.assign(record(), { deliveryFees: 12, shipping: { selection: { price: 12 } } })
  cart.updateParts.display.common()
  expect(fee()).toContain('$12.00')

  // A shop whose branches deliver leaves nothing to ask of a carrier.
  Object.assign(record(), { deliveryFees: 0, guestAddress: { id: 'home' } })
  // The selection of 12 is still on the record, as `Object.assign` replaced only the fee and the
  // address. With delivery zones it no longer counts, and a fee of 0 hides its line as before.
  vimo.datas.options.shipping!.useDeliveryZones = '1'
  cart.updateParts.display.common()
  expect(shown().deliveryFees).toBe(false)
})

test('the page of the cart is drawn for other taxes, and for a product that can’t be had any more', async () => {
  // `draw` calls `keepUp` only on this page, so without the hash no frame would be collected. It
  // is cleared at the end, or later tests would draw as if they stood on the cart page.
  location.hash = '#!/cart'
  const frames: string[] = []
  cart.main = { show() {}, keepUp: () => frames.push(frameOf()) } as never
  const { b } = vimo.datas.branchs
  for (const [state, isSold] of [
    ['QC', true],
    ['QC', true],
    ['ON', true],
    ['ON', false],
  ] as const) {
    b!.address = { country: 'CA', state }
    sell(isSold)
    await refreshed()
  }
  location.hash = ''
  // Each frame is replaced by the position of the first one equal to it. 0, 0, 2, 3 reads: the
  // second refresh changed nothing, while another province and a product that is sold out each
  // gave a new frame.
  expect(frames.map((frame) => frames.indexOf(frame))).toEqual([0, 0, 2, 3])
})

type Step = () => void
// Each row has a title, the customers, the change, what they hold afterwards and who is current
// then. Positions come as text and as numbers, since both have to work. A copy for somebody who
// has the product adds to his line: 2 of `b` and 1 more make 3, and `a` follows as a new line.
// Removing the only customer leaves one with nothing, not an empty list.
test.each<[string, CartCustomer[], Step, unknown[], number]>([
  ['a new customer', people([line('a')]), () => cart.customers.add(), [[['a', 1]], []], 1],
  [
    'a copy for a new customer',
    people([line('a')]),
    () => cart.customers.copy({ from: '0', to: 'new' }),
    [[['a', 1]], [['a', 1]]],
    0,
  ],
  [
    'a copy for somebody who has the same',
    people([line('a'), line('b')], [line('b', 2)]),
    () => cart.customers.copy({ from: 0, to: 1 }),
    [
      [
        ['a', 1],
        ['b', 1],
      ],
      [
        ['b', 3],
        ['a', 1],
      ],
    ],
    0,
  ],
  [
    'a copy for somebody who has nothing',
    people([line('a'), line('b')], []),
    () => cart.items.copy({ crow: '0', irow: '1', to: '1' }),
    [
      [
        ['a', 1],
        ['b', 1],
      ],
      [['b', 1]],
    ],
    1,
  ],
  ['a customer less', people([line('a')], [line('b')]), () => cart.customers.removeClient('0'), [[['b', 1]]], 0],
  ['the only customer less', people([line('a')]), () => cart.customers.removeClient(0), [[]], 0],
])('%s', (_what, customers, change, expected, current) => {
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  record().customers = customers
  change()
  expect(held()).toEqual(expected)
  expect(record().currentClient).toBe(current)
  // What one of them changes leaves the others alone.
  const lines = record().customers.flatMap(({ items }) => items)
  // A set counts an object once however often it occurs, so it comes out smaller than the list if
  // a copy shares a line with its source. A later change of quantity would then reach both
  // customers.
  expect(new Set(lines).size).toBe(lines.length)
})

test('what is changed before there is a way to order shows at once', () => {
  // Without a mode the change has to draw the page by itself. `cart.update` is not replaced here,
  // and exactly one `show` is expected.
  record().mode = null
  location.hash = '#!/cart'
  const show = vi.fn()
  cart.main = { show } as never
  cart.customers.copy({ from: 0, to: 'new' })
  location.hash = ''
  expect([record().customers.length, show.mock.calls.length]).toEqual([3, 1])
})

test('whoever gets what is added next still does when somebody before him has left', () => {
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  // Customer 2 is current and customer 1 leaves, so `c` moves to position 1 and `currentClient`
  // has to move along. Left at 2, it would point past the end of the list.
  Object.assign(record(), { customers: people([line('a')], [line('b')], [line('c')]), currentClient: 2 })
  cart.customers.removeClient(1)
  expect(record().customers[record().currentClient]!.items[0]).toMatchObject({ id: 'c' })
})

test('a refresh leaves the number that somebody is typing, and fills in all others', () => {
  // As in a browser. Here it gives the markup, of which the library would make new elements.
  vi.spyOn(Element.prototype as { toString(): string }, 'toString').mockReturnValue('[object HTMLElement]')
  const rows = [0, 1].map(
    (row) =>
      `<div data-item-row="${row}"><p class="product_qty"><input type="number" value="1" data-value="1"></p></div>`,
  )
  document.body.innerHTML = `<div id="fullCart"><div data-customer="0">${rows.join('')}</div></div>`
  const [first, second] = $<HTMLInputElement>('#fullCart input').toArray()
  // `irow` ties each line to the row with the same `data-item-row`. Both quantities differ from
  // the 1 in the fields, so a field that was passed over can be told from one that was filled.
  for (const [irow, item] of record().customers[0]!.items.entries()) Object.assign(item, { irow, qty: 3 })
  second!.focus()
  second!.value = '12'
  cart.updateParts.display.main()
  expect([first!.value, second!.value]).toEqual(['3', '12'])
  // Focus alone protects a field: once it has been left, the next drawing writes the record's 5
  // over the 12 that was typed.
  record().customers[0]!.items[1]!.qty = 5
  second!.blur()
  cart.updateParts.display.main()
  expect(second!.value).toBe('5')
})

test('a tap removes the line that its row shows, and a second one nothing more', () => {
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  const removed = vi.fn()
  vimo.stats.track = { product: { cart: { remove: removed } } } as never
  const [first, second] = document.querySelectorAll<HTMLButtonElement>('.removeProduct')
  first!.focus()
  first!.click()
  // By now the salad has moved up to position 0, where the pizza was. A removal by position alone
  // would take it as well; the product id on the row prevents that.
  first!.click()
  expect(held()).toEqual([[[ids.salad, 1]], []])
  expect(removed).toHaveBeenCalledOnce()
  // What the menu of the other line offers is about that line, wherever it stands now.
  expect(document.querySelector('.moveAnItem')!.getAttribute('data-item')).toBe('0')
  // The focused button belonged to the removed line, so focus goes on to the next one and whoever
  // uses the keyboard keeps his place.
  expect(document.activeElement).toBe(second)
  // The row of another product: a page that is drawn anew at this moment.
  record().customers[0]!.items = [line(ids.pizza)]
  // The row says salad, the record has pizza at that position: nothing may go. As soon as the
  // record agrees with the row again, the same button works.
  second!.click()
  expect(held()).toEqual([[[ids.pizza, 1]], []])
  record().customers[0]!.items = [line(ids.salad)]
  second!.click()
  expect(held()).toEqual([[], []])
  expect(record().customers[0]!.items).toEqual([])
})

test('the badge of a promotion stays while it says the same, follows what it saves, and goes with the promotion', () => {
  // Kept by reference in the promotion's record, so changing its type further down changes the
  // promotion that is on display.
  const data = { type: 'discount', locales: {} } as unknown as PromoRecord['data']
  vimo.modules.promos._datas.promos.demo = { p: { id: 'p', name: 'Lunch', data } as PromoRecord }
  const row = $('[data-item-row="0"]').html('<td class="product_name"></td><td class="product_price"></td>')
  const show = (promo?: { id: string; discount: string }): unknown => {
    cart.updateParts.display.mainPromo({ ...line(ids.pizza), crow: 0, irow: 0, promo } as CartItem)
    return [row.find('.product_name').text().trim(), row.find('.product_price').text()]
  }
  vi.spyOn(vimo.layout, 'outContent').mockImplementation((box, html) => void $(box as JQuery).append(html))
  // The kit that draws what explains it comes with the page.
  $.fn.popover = function (this: JQuery) {
    return this
  }
  expect(show({ id: 'p', discount: '1.00' })).toEqual(['Lunch', '-$1.00'])
  const badge = row.find('[data-promoid]')[0]
  expect(show({ id: 'p', discount: '2.00' })).toEqual(['Lunch', '-$2.00'])
  // The very same element, not just an equal one: only the amount was written anew.
  expect(row.find('[data-promoid]')[0]).toBe(badge)
  expect(show()).toEqual(['', ''])

  // A free product that the promotion no longer offers doesn't stay chosen.
  const [chosen] = record().customers[0]!.items
  Object.assign(chosen!, { promo: { id: 'p' }, freeWithSelection: ids.lost })
  Object.assign(data, { type: 'freeWith', options: { products: [{ productid: ids.salad }] } })
  // The line is passed as a copy, yet the choice has to vanish from `chosen` itself. So the
  // record's own line must be reached, by `crow` and `irow`, and not just the argument.
  cart.updateParts.display.mainPromo({ ...chosen!, crow: 0, irow: 0 })
  expect(chosen).not.toHaveProperty('freeWithSelection')
  // Nor does one of which nothing is left.
  for (const isLeft of [true, false]) {
    // The salad is on offer both times. While it can be had, the choice and the text in the name
    // cell stay; when it can't, both go.
    sell(isLeft)
    chosen!.freeWithSelection = ids.salad
    cart.updateParts.display.mainPromo({ ...chosen!, crow: 0, irow: 0 })
    expect([chosen!.freeWithSelection, row.find('.product_name').text().trim() !== '']).toEqual([
      isLeft ? ids.salad : undefined,
      isLeft,
    ])
  }
})

test('a code opens the first promotion by rank that knows it, whatever its case', () => {
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  // `indexer` is the rank, and the lower one goes first. The value 'OLD' is the only one that
  // comes disabled.
  const promo = (indexer: number, ...values: string[]): Partial<PromoRecord> => ({
    id: `p${indexer}`,
    indexer,
    data: {
      restrictions: {
        promo_code: {
          enabled: 'true',
          codes: values.map((value) => ({ value, enabled: value === 'OLD' ? 'false' : 'true' })),
        },
      },
    } as PromoRecord['data'],
  })
  // `a` stands first but has rank 10, and `b` has rank 9. Both know the same code in different
  // case, so the result shows whether rank or position decides.
  vimo.modules.promos._datas.promos.demo = { a: promo(10, 'Feu', ''), b: promo(9, 'OLD', 'FEU') } as never
  document.body.innerHTML = '<div class="promoCode_wrapper"><div class="validatePromoCodeWrapper"><input></div></div>'
  vi.spyOn(vimo.layout, 'outContent').mockImplementation((box, html) => void $(box as JQuery).prepend(html))
  const { validate, resetField } = code_promo
  const refused = (): number => document.querySelectorAll('.has-error .codeIsInvalid').length
  // Blank input is refused even though `a` lists an empty code; 'old' is known but disabled, and
  // the last is unknown. Four refusals in a row still leave a single message.
  for (const code of ['', '  ', 'old', 'nothing']) expect(validate({ code })).toBe(false)
  expect([record().code_promo, refused()]).toEqual([undefined, 1])
  resetField()
  expect(refused()).toBe(0)
  // Spaces around the code are dropped and case is ignored. What is recorded is the code as typed,
  // without the space, under the id of the promotion found: `p9`, by its rank.
  expect(validate({ code: 'feu ' })).toBe(true)
  expect(record().code_promo).toEqual({ p9: { code: 'feu', promo: 'p9', validated: 'true' } })
  // One that runs goes before one that is over.
  const running = promo(10, 'Feu')
  // Enabled, offered in the cart's present mode and available at all times: that puts rank 10
  // ahead of rank 9, which has none of these.
  Object.assign(running.data!, {
    enabled: 'true',
    modes: { [String(record().mode)]: { enabled: '1' } },
    availability: { mode: 'always' },
  })
  vimo.modules.promos._datas.promos.demo!.a = running as never
  validate({ code: 'FEU' })
  expect(record().code_promo).toHaveProperty('p10')
})

const carrier = ['shipping_method_not_selected']
// Each row has the page, the one that should follow and what differs from the defaults below;
// `undefined` means that there is nowhere to go on to. A missing carrier alone doesn't let a
// visitor stay in the cart: unless he is a guest or has signed in, he is sent to sign in first. A
// guest without details goes to the address, one with details straight on.
test.each<[string, string | undefined, Partial<Parameters<typeof nextPage>[0]>]>([
  ['#!/checkout', undefined, { reasons: ['hasMeal_error'] }],
  ['#!/cart', '#!/cart', { reasons: carrier, cart: { guest: true }, user: {} }],
  ['#!/cart', '#!/signin', { reasons: carrier, user: {} }],
  ['#!/cart', '#!/cart', { reasons: carrier }],
  ['#!/complements', '#!/cart', { reasons: ['hasMeal_error'] }],
  ['#!/complements', '#!/cart', { cartOnly: true }],
  ['#!/cart', '#!/cart/selectAddress', { cart: { guest: true } }],
  ['#!/cart', '#!/complements', { cart: { guest: true, guestInfos: {} } }],
  ['#!/cart', '#!/complements', {}],
  ['#!/signin', undefined, {}],
  ['#!/signin', '#!/cart', { cart: { guest: true } }],
  ['#!/complements', '#!/checkout', {}],
  ['#!/category/featured', '#!/cart', {}],
])('from %s on to %s', (page, next, fields) => {
  // The defaults are a customer who has signed in and has nothing in his way. A row's fields
  // replace them whole: `cart: { guest: true }` is the entire cart of that case.
  expect(nextPage({ page, reasons: [], cartOnly: false, cart: {}, user: { id: '1' }, ...fields })).toBe(next)
})
