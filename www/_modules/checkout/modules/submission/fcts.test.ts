/*
 * Checks the rules by which an order is built for sending, turned back into a cart, and recognised
 * among the server's orders while its own answer is missing. `cart` and `sender` feed the cases
 * about sending and editing, `trace` and `order` those about finding. The tables change a few
 * fields of a matching base, so each result hangs on those fields. The fixtures are shared between
 * tests, so the functions under test must leave them unaltered.
 */
import { expect, test } from 'vitest'
import type { Cart, CartItem } from '../../../../core/records'
import type { OrderRecord, SubmittedCart } from '../../protocol'
import {
  beyond,
  cartToEdit,
  changeSince,
  contentsOf,
  isSameOrder,
  orderOf,
  orderToSend,
  sentAgain,
  type Trace,
  wishesOf,
} from './fcts'

const cart = {
  branch: 'b',
  mode: 'Carryout',
  category: 'pizzas',
  currentClient: 1,
  layoutopts: { products: 'list' },
  guestInfos: { signup: { firstname: 'Zoé' } },
  guestAddress: { id: 'home', street: 'Rue Rachel Est' },
  homeSearch: { street: 'Rue Rachel Est' },
  customers: [{ crow: 0, nutrition: {}, items: [{ id: 'p', qty: 2 }] }],
  unCompletedOrder: 'o1',
  stripePayment: { id: 'tok' },
} as unknown as Cart
const sender = {
  cart,
  user: { id: 'g', addresses: { home: { id: 'home' } } },
  branch: { id: 'b' },
  form: {},
  isGuest: true,
  isAnonymous: false,
  siteID: 's',
  mobileApp: false,
  version: '3',
  now: 61_900,
  since: 0,
}

test('an order leaves without what belongs to the screen, and comes back to it whole', () => {
  const before = structuredClone(cart)
  const order = orderToSend({ ...sender, kiosk: { type: 'counter', id: 'k' } })
  // From 0 to 61,900 ms are 61.9 seconds, cut down to 61. `_branchInfos` is there because this is
  // a Carryout with `guestInfos`; the id is that of the unpaid order in the cart.
  expect(order).toMatchObject({ id: 'o1', sessionLength: 61, cart: { source: 'web', _branchInfos: { id: 'b' } } })
  expect(order.guest).toEqual({ address: undefined, infos: cart.guestInfos, id: 'g' })
  expect(order.cart.guest_data).toEqual(order.guest)
  // He has given his address for a delivery, before he chose to pick his order up.
  for (const field of ['category', 'currentClient', 'guestAddress', 'homeSearch', 'layoutopts'])
    expect(order.cart).not.toHaveProperty(field)
  expect(order.cart.customers[0]).not.toHaveProperty('nutrition')
  // Fields are dropped from the copy, nested ones like `nutrition` too. Were the copy shallow, the
  // customer's own cart would lose them as well.
  expect(cart).toEqual(before)
  // What was stripped for sending must not count as a change, or an untouched cart would be
  // reported as `order_changed`.
  expect(changeSince(order.cart, cart, sender.user)).toBeUndefined()
  const delivery = orderToSend({ ...sender, cart: { ...cart, mode: 'Delivery' } })
  expect(delivery.cart.guestAddress).toEqual(cart.guestAddress)

  // The page shows a name in place of the field for it: that of a changed order, or of a saved one that is ordered again.
  const nameOf = (own: Partial<Cart>, favoriteOrderName?: string) =>
    orderToSend({ ...sender, cart: { ...cart, orderName: 'Friday', ...own }, form: { favoriteOrderName } }).cart
      .orderName
  // With `unCompletedOrder` the cart holds a changed order, which keeps its name. Without it
  // nothing is being changed, so the name is removed from the copy.
  expect([nameOf({}), nameOf({ unCompletedOrder: undefined })]).toEqual(['Friday', undefined])
  // A saved one may also be ordered again in place of the order that was being changed.
  expect([nameOf({ oldID: 'saved' }), nameOf({ oldID: 'o1' })]).toEqual([undefined, 'Friday'])
  // A name typed into the form comes first and needs no changed order.
  expect(nameOf({ unCompletedOrder: undefined, orderName: undefined }, 'Sunday')).toBe('Sunday')

  const { stripePayment, unCompletedOrder, ...rest } = before
  // The result is merged from two carts: address fields, `category` and `layoutopts` come from the
  // present one, the rest from the sent one. `oldID`, the payment token and the id of the unpaid
  // order must be gone, and `currentClient` goes from 1 back to 0.
  const edited = cartToEdit({ ...order.cart, oldID: 'saved' }, cart)
  expect(edited).toEqual({
    ...rest,
    source: 'web',
    currentClient: 0,
    customers: [{ crow: 0, items: [{ id: 'p', qty: 2 }] }],
  })
})

const time = Date.parse('2027-01-01T12:00:00Z')
/**
 * `sent` and `time` are the same moment on two clocks, the device's being two minutes behind here.
 * The quantity is text, which `contentsOf` turns into a number: `p×2`.
 */
const trace: Trace = {
  sent: '2027-01-01T11:58:00Z',
  time,
  customer: 'c',
  branch: 'b',
  mode: 'Carryout',
  contents: contentsOf([{ crow: 0, items: [{ id: 'p', qty: '2' }] }]),
  wishes: '',
  known: ['before'],
}
/**
 * Two customers with one `p` each also add up to `p×2`. Without `sent`, the order has to be
 * recognised by time, branch, mode and contents.
 */
const order = (more: Partial<OrderRecord>): OrderRecord =>
  ({
    id: 'new',
    orderdate: '2027-01-01T12:00:03Z',
    orderstatus: 'received',
    branchid: 'b',
    mode: 'Carryout',
    products: [
      { crow: 0, items: [{ id: 'p', qty: 1 }] },
      { crow: 1, items: [{ id: 'p', qty: 1 }] },
    ],
    ...more,
  }) as OrderRecord

/**
 * Half a minute before the trace's time is well within the 120 seconds of slack, so the date alone
 * can't rule this one out. It fails because an unpaid order needs a step later than `time` to
 * count as the answer.
 */
const refused = { orderdate: '2027-01-01T11:59:30Z', orderstatus: 'paymentPreAuthFailed' }

// An order from 11:50 is outside the slack of 120 seconds; one from 11:59 is inside, and its
// status decides. A failed one may be at most 5 seconds older than the try, so 60 are too many,
// while a completed one passes. A matching `sent` outranks all of this, even another branch. With
// an `id`, contents matter only while the order found is unpaid.
test.each<[string, Partial<Trace>, Partial<OrderRecord>, boolean]>([
  ['the same things, however they are shared', {}, {}, true],
  ['one that was there before', {}, { id: 'before' }, false],
  ['an older one', {}, { orderdate: '2027-01-01T11:50:00Z' }, false],
  [
    'one that had failed a minute before',
    {},
    { orderdate: '2027-01-01T11:59:00Z', orderstatus: 'orderRejected' },
    false,
  ],
  ['itself, by a clock that is off', {}, { orderdate: '2027-01-01T11:59:00Z', orderstatus: 'Completed' }, true],
  ['other things', {}, { products: [] }, false],
  ['one of another branch', {}, { branchid: 'other' }, false],
  ['a changed one that was sent again', { id: 'new' }, { products: [] }, true],
  [
    'a changed one as it was before',
    { id: 'new' },
    { orderdate: '2027-01-01T11:50:00Z', orderstatus: 'paymentPreAuthFailed' },
    false,
  ],
  ['a changed one as it was half a minute before', { id: 'new' }, { ...refused, products: [] }, false],
  ['one that is paid otherwise, as it was half a minute before', { id: 'new' }, refused, false],
  ['a changed one whose other card is refused too', { id: 'new' }, { orderstatus: 'paymentPreAuthFailed' }, true],
  ['one that names the request', {}, { sent: trace.sent, branchid: 'other' }, true],
  ['one that names another request', {}, { sent: '2027-01-01T11:58:01Z' }, false],
  [
    'a changed one that names the request before',
    { id: 'new' },
    { ...refused, orderdate: '2027-01-01T12:00:03Z', sent: '2027-01-01T11:50:00Z' },
    false,
  ],
  ['a changed one that goes on', { id: 'new' }, { orderdate: '2027-01-01T11:50:00Z', orderstatus: 'Completed' }, true],
])('the order that nobody has answered for is found at the server: %s', (_, known, found, isIt) => {
  expect(Boolean(orderOf({ ...trace, ...known }, [order(found)]))).toBe(isIt)
})

test.each<[string, Partial<Cart>, string[], boolean]>([
  ['the same', {}, [''], true],
  [
    'the same, worked out anew',
    { total: 20, customers: [{ crow: 0, items: [{ id: 'p', qty: 2, price: 3 }] }] },
    [],
    true,
  ],
  ['it for another time', { duetime: 1080 }, [], false],
  ['it at another place', { mode: 'Delivery', userAddress: 'work' }, [], false],
  ['it with a remark', {}, ['No peanuts'], false],
  [
    'it made otherwise',
    { customers: [{ crow: 0, items: [{ id: 'p', qty: 2, itemSummary: { excluded: ['nuts'] } }] }] },
    [],
    false,
  ],
])('who couldn’t be told of his order and now asks for %s', (_, changes, memos, isSame) => {
  // Empty remarks are filtered out before the text is hashed, and prices and totals never enter
  // it, so neither makes it another order.
  const wishes = (more: Partial<Cart>, memos: string[]): string =>
    wishesOf({ cart: { ...cart, ...more } as SubmittedCart, form: { checkout: { memos } } })
  // Both traces have the same mode and contents, so only the hash in `wishes` can tell them apart.
  expect(isSameOrder({ ...trace, wishes: wishes({}, []) }, { ...trace, wishes: wishes(changes, memos) })).toBe(isSame)
})

const line = (id: string, qty: number, ...excluded: string[]): CartItem => ({ id, qty, itemSummary: { excluded } })

// `beyond` goes over the lines twice: first it takes off those made alike, then any with the same
// id. In the third row 3 plain ones less 1 leave 2, and the 2 without nuts are used up. In the
// last row nothing is made like the line without nuts and onions, so the second pass takes its 2
// off by id.
test.each<[string, CartItem[], CartItem[]]>([
  ['nothing, where nothing was added', [line('p', 2, 'nuts'), line('p', 1)], []],
  ['what was added', [line('p', 2, 'nuts'), line('p', 1), line('q', 1)], [line('q', 1)]],
  ['how many more there are', [line('p', 3), line('p', 2, 'nuts')], [line('p', 2)]],
  ['nothing of a line that was made otherwise meanwhile', [line('p', 2, 'nuts', 'onions'), line('p', 1)], []],
])('once an order has arrived its customer keeps in his cart %s', (_, items, expected) => {
  const ordered = [
    { crow: 0, items: [line('p', 1)] },
    { crow: 1, items: [line('p', 2, 'nuts')] },
  ]
  // Ordered lines count whichever customer they stood under, and a customer left without items
  // stays in the list.
  expect(beyond([{ crow: 0, items }], ordered)).toEqual([{ crow: 0, items: expected }])
})

test('an order that is sent again is found by its first try, and not taken for a like one of the time between', () => {
  const [first, other] = [order({ id: 'first' }), order({ id: 'other', orderdate: '2027-01-01T12:08:00Z' })]
  const present = [order({ id: 'before' }), first, other]
  // All three orders are known by the time of the second try, `first` among them. `sentAgain` has
  // to take it out of `known` again, or it could never be found.
  const next = { ...trace, sent: '2027-01-01T12:10:00Z', time: time + 600_000, known: present.map(({ id }) => id) }
  const again = sentAgain(next, trace, present)
  // `first` is 3 seconds from the first try and becomes findable; `other`, 8 minutes away, stays
  // known. The old `sent` is kept so that the server takes both tries as one order.
  expect([again.sent, orderOf(again, present)?.id]).toEqual([trace.sent, 'first'])
  const third = sentAgain({ ...next, time: time + 1_200_000 }, again, present)
  // The times of both earlier tries are carried along, so the first one still leads to its order
  // after twenty minutes.
  expect(orderOf(third, present)?.id).toBe('first')
  // 12:08 is exactly 120 seconds from the second try and so still within the slack: only `known`
  // keeps this order out.
  expect(orderOf(third, [other])).toBeUndefined()
  const late = order({ id: 'late', orderdate: '2027-01-01T12:10:02Z' })
  // The second try may be the one that arrived: 12:10:02 fits its own time, and this id was never
  // known.
  expect(orderOf(again, [other, late])?.id).toBe('late')
})
