/*
 * Runs the calculation of a cart on small made-up orders and compares prices, taxes, fees, stock
 * and deposits with amounts worked out by hand. `priced` builds a cart and the records around it,
 * lets `calculateCart` write into that cart once or several times, and returns it; `line` does the
 * same for a single item. Products come from one shared table, so the tests that give a product a
 * stock have to take it away again. Several tests ask for two passes, since a cart is calculated
 * again and again and a repeated pass must not add to what the first one wrote.
 */
import { expect, test } from 'vitest'
import type { BranchRecord, Cart, CartCustomer, CartItem, ProductRecord, SiteOptions } from '../../../core/records'
import taxes from '../../../public/datasets/taxes.json' with { type: 'json' }
import type { AddressRecord } from '../../account/protocol'
import { customizeFlags, priceOf } from '../../products/fcts'
import type { PromoRecord } from '../../promos/protocol'
import { choicesOf } from '../fcts'
import { amountLines } from './amountLines'
import { calculateCart, stepsOf } from './calculation'
import type { Pricing } from './pricing'

/** Products sold at one price in every mode. */
const products: Record<string, Partial<ProductRecord> & { costs?: number }> = {
  pizza: { costs: 12, infos: { nutritionfacts: { Calories: { value: '250' } } }, preparation: { time: { unit: 5 } } },
  combo: { costs: 10, extras: { enabled: '1', partyCombo: { enabled: '1' }, groups: [] } },
  cheese: { costs: 1.5, infos: { nutritionfacts: { Calories: { value: 40 } } }, preparation: { time: 3 } },
  olives: { costs: 2.25 },
  halfOlives: { costs: 1.4 },
  cents: { costs: 0.1 },
  four: { costs: 4 },
  ten: { costs: 10 },
  dear: { costs: 14.5 },
  cheap: { costs: 11 },
  bread: { costs: 7, taxable: { enabled: '0' } },
  gone: { costs: 5, isAvailable: false },
  oil: { costs: 5, infos: { shipping: { weight: '1,5' } } },
  // What the loader keeps for an id that the server doesn't know.
  unknown: { isAvailable: false },
  salad: {
    costs: 8,
    builder: {
      enabled: '1',
      steps: [{ label: {}, groups: [{ forcePriceZero: '1' }, {}] as never }],
    },
  },
}

/**
 * What a test changes about the order. `items` counts only where `customers` is missing. A
 * `branch` of null means that there is none, while leaving it out gives a bare one with just an
 * id.
 */
interface Setting {
  items?: Partial<CartItem>[]
  customers?: Partial<CartCustomer>[]
  cart?: Partial<Cart>
  branch?: Partial<BranchRecord> | null
  options?: SiteOptions
  isShop?: boolean
  address?: AddressRecord
  promos?: Record<string, PromoRecord>
  passes?: number
}

/**
 * Whatever isn't named here, such as `options`, `isShop`, `address` and `promos`, is collected in
 * `records` and replaces the defaults below.
 */
function priced({ items = [], customers, cart: fields, branch, passes = 1, ...records }: Setting): Cart {
  // The items are not copied, so a test that keeps its own array sees in it what the calculation
  // has written. `fields` comes last and may replace the mode.
  const cart = {
    mode: 'Carryout',
    currentClient: 0,
    customers: customers ?? [{ crow: 0, items }],
    promos: {},
    products: {},
    ...fields,
  } as Cart
  const pricing: Pricing = {
    cart,
    branch: branch === null ? undefined : { id: 'b', ...branch },
    options: {},
    isShop: false,
    taxes: taxes as unknown as Pricing['taxes'],
    ...records,
    // An id outside the table gives undefined, whereas `unknown` gives a record that isn't
    // available; the calculation has to cope with both. The price is filed under the mode that the
    // cart has at the time of the call. The record is spread last, so its own `isAvailable: false`
    // wins.
    product: (id = '') =>
      products[id] && {
        id,
        isAvailable: true,
        ...(products[id].costs && { price: { [String(cart.mode)]: products[id].costs } }),
        ...products[id],
      },
    // Gives false for a product that isn't in the table. It relies on `this`, so it has to be
    // called as a method of `pricing`.
    price(id) {
      const product = this.product(id)
      return !!product && priceOf({ product, mode: cart.mode, now: new Date() })
    },
    customizeFlags,
    // A fixed time, so that the clock in the cart doesn't depend on when the tests run.
    clock: () => ({ date: '2027-01-04T17:00:00.000Z', diff: 0, tzOffset: 300 }),
    // A getter, because `stepsOf` needs `pricing` before `steps` exists. It may only be read once
    // the constant below has its value; reading it earlier would throw.
    get steps() {
      return steps
    },
  }
  const steps = stepsOf(pricing)
  // The same steps and the same cart serve each pass, so a sum that isn't started anew would grow
  // here.
  for (let pass = 0; pass < passes; pass++) calculateCart(pricing)
  return cart
}

/**
 * `items` stands after the spread, so the given item replaces any in the setting.
 */
const line = (fields: Partial<CartItem>, setting: Setting = {}): CartItem =>
  priced({ ...setting, items: [fields] }).customers[0]!.items[0]!

/**
 * A whole portion on both halves, unless `fields` says otherwise.
 */
const extra = (id: string, fields: object = {}): object => ({ id, side: 'both', half: false, ...fields })

// Half an extra is rounded before it is added: 2.25 / 2 gives 1.13, so 12 + 1.5 + 1.13 = 14.63,
// and two cost 29.26, not 29.25. A half portion with a price of its own costs that, 1.4, and an
// unknown one falls back to half the whole. A party combo multiplies only its base: 3 × 10 + 4 =
// 34. A dearer half adds the difference, 14.5 - 12 = 2.5; a cheaper one takes nothing off. An
// inclusion is free but its extras aren't: 12 + 2 × 1.5 = 15. In the builder, the outdated unit
// price 9 gives way to 1.5.
test.each<[string, Partial<CartItem>, Partial<CartItem>]>([
  [
    'extras on both halves and on one',
    { id: 'pizza', qty: 2, extras: [[extra('cheese'), extra('olives', { side: 'first' })]] as never },
    { price: '14.63', total: '29.26', unitprice: 12, extras: [[{ price: 1.5 }, { price: 1.13 }]] as never },
  ],
  [
    'a half portion that is sold, and one that nobody knows',
    {
      id: 'pizza',
      extras: [
        [extra('olives', { side: 'second', half: 'halfOlives' }), extra('olives', { side: 'first', half: 'unknown' })],
      ] as never,
    },
    { price: '14.53', total: '14.53' },
  ],
  ['a party combo', { id: 'combo', qty: 3, extras: [[extra('four')]] as never }, { price: '34.00', total: '34.00' }],
  [
    'several of an extra, in the form of an older order',
    { id: 'pizza', extras: { items: [extra('cents', { qty: '3' })] } as never },
    { price: '12.30', extras: { items: [{ price: 3 * 0.1, qty: 3, multiple: true }] } as never },
  ],
  [
    'a dearer half',
    { id: 'pizza', halfnhalf: { id: 'dear' } },
    { price: '14.50', halfnhalf: { id: 'dear', unitprice: 2.5 } },
  ],
  ['a cheaper half', { id: 'pizza', halfnhalf: { id: 'cheap' } }, { price: '12.00' }],
  [
    'extras inside an inclusion',
    {
      id: 'pizza',
      qty: 2,
      inclusions: [false, { selected: 'four', extras: [[extra('cheese', { qty: 2 })]] }] as never,
    },
    { price: '15.00', total: '30.00' },
  ],
  [
    'a builder with a free group',
    {
      id: 'salad',
      qty: 2,
      builder: {
        steps: [
          {
            groups: {
              a: { items: [{ id: 'four', unitprice: 4 }] },
              b: { items: [{ id: 'cheese', qty: 2, unitprice: 9 }] },
            },
          },
        ],
      } as never,
    },
    {
      price: '9.50',
      total: '19.00',
      builder: {
        steps: [
          {
            groups: {
              a: { free: true, items: [{ unitprice: '0.00' }] },
              b: { free: false, items: [{ unitprice: 1.5 }] },
            },
          },
        ],
      } as never,
    },
  ],
  [
    'the price that a merchant has quoted',
    { id: 'pizza', quotedprice: '9.5', qty: 2 },
    { unitprice: 9.5, total: '19.00' },
  ],
  ['a quantity that nobody can read', { id: 'pizza', qty: 'many' }, { qty: 1, total: '12.00' }],
  ['no quantity', { id: 'pizza' }, { qty: 1, total: '12.00', taxable: { enabled: '1' }, noTax: false }],
  ['a product that is no longer taxed', { id: 'bread', taxable: { enabled: '1' } }, { noTax: true, noTaxST: 7 }],
  [
    'a tax that a merchant has quoted',
    { id: 'bread', quotedprice: '6', taxable: { enabled: '1' } },
    { noTax: false, Taxable: 6 },
  ],
])('a line with %s', (_name, item, expected) => {
  // Only the named fields are compared, but their types count: `price` and `total` are texts with
  // two decimals, while `unitprice` is mostly a number.
  expect(line(item)).toMatchObject(expected)
})

const tipped = { configs: { pos: { invoice: { options: { tip: 'true' } } } } }
// Ten with its taxes comes to 10 + 0.50 + 1.00 = 11.50, a sum that many tests below build on. The
// tip is added untaxed, and is set to 0 where it can't be given, so that it isn't charged unseen.
test.each<[string, Setting, number, number]>([
  ['a branch that takes tips', { branch: tipped }, 2, 13.5],
  ['a branch that takes none', {}, 0, 11.5],
  ['a shop', { branch: tipped, isShop: true }, 0, 11.5],
])('a tip that was chosen elsewhere counts at %s as it shows there', (_name, setting, tip, total) => {
  const cart = priced({ items: [{ id: 'ten' }], cart: { tip: 2 }, ...setting })
  expect([cart.tip, cart.total]).toEqual([tip, total])
})

// The first customer has 10 untaxed and 20 taxed; 25 off leaves 5 and no tax. The second has
// promotions of 8 + 5 = 13, cut to the 10 that he owes. The third has ordered nothing, and the tax
// left from before is reset.
test('a customer pays for what can be had, less the promotions, with taxes on what is taxed', () => {
  const untaxed = { id: 'ten', taxable: { enabled: '0' as const } }
  const promos = { a: { discount: 8 }, b: { discount: '5' } }
  const cart = priced({
    customers: [
      {
        items: [untaxed, { id: 'ten', qty: 2 }, null as never, { id: 'gone', total: '5.00' }],
        promos: { a: { discount: 25 } },
      },
      { items: [{ id: 'ten' }], promos },
      { items: [], promos, taxlist: [{ code: 'GST', rate: '0.05', ratetext: '', amount: 1 }] },
    ],
    cart: { tip: '1.25' },
    branch: tipped,
  })
  expect(cart.customers).toMatchObject([
    {
      subtotal: '30.00',
      noTaxST: 10,
      discount: 25,
      taxlist: [{ amount: '0.00' }, { amount: '0.00' }],
      total: '5.00',
      unavailableItems: [{ id: 'gone', type: 'product' }],
    },
    { crow: 1, nb: 2, subtotal: '10.00', discount: 10, total: '0.00' },
    { subtotal: 0, discount: 13, total: '0.00', taxlist: [{ amount: '0.00' }] },
  ])
  // The null entry before it is skipped but keeps its place, hence index 3. An item that can't be
  // had is not written to: its old total stays, and is not part of the subtotal of 30.
  expect(cart.customers[0]!.items[3]).toEqual({ id: 'gone', total: '5.00' })
  // The discount is 25 + 10; the 13 of the customer without items stays out. The total is 5 + 0 +
  // 0 plus the tip of 1.25.
  expect(cart).toMatchObject({
    subtotal: 40,
    noTaxST: 10,
    discount: 35,
    taxAmount: 0,
    total: 6.25,
    hasUnavailableItem: true,
  })
})

test('the taxes of several customers are summed by code', () => {
  const branch: Partial<BranchRecord> = {}
  const cart = priced({
    branch,
    customers: [{ items: [{ id: 'ten', qty: 4 }] }, { items: [{ id: 'ten', qty: 2 }] }],
  })
  // 5% of 40 is 2.00 and 9.975% is 3.99, each rounded for itself.
  expect(cart.customers[0]).toMatchObject({
    taxAmount: 5.99,
    taxlist: [
      { code: 'GST', ratetext: '5.000%', amount: '2.00' },
      { code: 'PST', ratetext: '9.975%', amount: '3.99' },
    ],
  })
  // Converted first, because the summed amounts need not be texts as those of a customer are.
  // Their total is 60 + 3.00 + 5.99 = 68.99.
  expect(cart.taxlist?.map(({ amount }) => Number(amount).toFixed(2))).toEqual(['3.00', '5.99'])
  expect(cart.taxAmount).toBeCloseTo(8.99)
  expect(cart.total).toBe(68.99)
  // A country without an entry among the taxes means no taxes, whereas a branch without an address
  // gets the usual ones.
  expect(priced({ items: [{ id: 'ten' }], branch: { address: { country: 'XX' } } })).toMatchObject({
    taxlist: [],
    total: 10,
  })
})

test('a branch whose address is a plain text sells at its prices, with the usual taxes', () => {
  // Reading a country from a text gives undefined and doesn't throw, so this branch counts like
  // one without an address.
  const branch = { address: '12 Main Street' } as unknown as BranchRecord
  expect(priced({ items: [{ id: 'ten' }], branch })).toMatchObject({ subtotal: 10, total: 11.5 })
})

test('where the site counts in points each line is whole, and all of them add up to what is due', () => {
  const promos = { p: { discount: 2.9 } } as never
  const cart = priced({
    customers: [{ items: [{ id: 'dear', qty: 2, extras: [[extra('cheese')]] as never }], promos }],
    cart: { mode: 'Delivery', zoneid: 'z' },
    branch: { configs: { zones: { z: { fees: '3.99' } } } },
    options: { loyalty: { usePoints: { enabled: '1' } } },
  })
  expect(amountLines(cart).map(({ name, amount }) => [name, Number(amount)])).toEqual([
    ['subtotal', 30],
    ['deliveryFees', 3],
    ['discount', 2],
    ['cartSubtotalAfterPromo', 31],
    ['tax', 1],
    ['tax', 2],
    ['tip', 0],
    ['total', 34],
  ])
})

test('everything that is chosen has to be there', () => {
  const cart = priced({
    customers: [
      {
        items: [
          {
            id: 'pizza',
            extras: [[extra('gone'), extra('cheese', { inclusions: ['four', 'missing'] })]],
            halfnhalf: { id: 'unknown' },
            inclusions: [
              { selected: 'gone', extras: [[extra('cheese')]] },
              { id: 'four', inclusions: [{ id: 'ten' }, false, { selected: 'unmade' }] },
            ],
            builder: { steps: [{ groups: [{ items: [{ id: 'ten', inclusions: [{ id: 'empty' }] }] }] }] },
          },
        ] as CartItem[],
      },
      { items: [{ id: 'gone' }] },
    ],
  })
  // The order is that in which the parts are worked through: builder, extras, second half,
  // inclusions. An inclusion inside an extra is reported as well, and one product may appear under
  // two types.
  expect(cart.customers[0]!.unavailableItems).toEqual([
    { id: 'empty', type: 'inclusion' },
    { id: 'gone', type: 'extra' },
    { id: 'missing', type: 'inclusion' },
    { id: 'unknown', type: 'hnh' },
    { id: 'gone', type: 'calculateParts.inclusions' },
    { id: 'unmade', type: 'calculateParts.inclusions' },
  ])
  // Missing parts cost nothing but don't stop the calculation: 12 for the pizza, 1.5 for each of
  // the two cheeses that can be had and 10 for the builder product make 25.
  expect(cart.customers[0]!.items[0]).toMatchObject({ price: '25.00' })
  // For the whole cart an id is listed once, although `gone` is missing as an extra, as an
  // inclusion and as the second customer's product.
  expect(cart.unavailableItems?.map(({ id }) => id)).toEqual(['empty', 'gone', 'missing', 'unknown', 'unmade'])
})

/**
 * Stock counts only where both the site and the branch have it switched on.
 */
const counted: Pick<Setting, 'options' | 'branch'> = {
  options: { stocks: { enabled: '1' } },
  branch: { configs: { pos: { stockunits: { enabled: '1' } } } },
}

// Six flavours were chosen for six pieces, so cutting the box to the 4 in stock would leave
// flavours without a piece. The quantity stays at 6 and the whole item is refused.
test('a box of which the stock holds fewer pieces than flavours were chosen for can’t be had', () => {
  const items = [{ id: 'combo', qty: 6, extras: [[{ id: 'cheese', qty: 6 }]] }] as CartItem[]
  products.combo!.stock = { units: 4 }
  try {
    const cart = priced({ items, ...counted })
    expect([items[0]!.qty, cart.total, cart.unavailableItems]).toEqual([6, 0, [{ id: 'combo', type: 'product' }]])
  } finally {
    // The table is shared, so a stock left behind, even after a failed expectation, would change
    // the tests that follow.
    delete products.combo!.stock
  }
})

test('what the stock no longer holds is not charged', () => {
  products.pizza!.stock = { units: 2 }
  try {
    // An ordinary item is cut to what is left: 2 × 12 = 24.
    expect(line({ id: 'pizza', qty: 3 }, counted)).toMatchObject({ qty: 2, total: '24.00' })
    // The empty options come after the spread and switch counting off for the site, so all three
    // are charged.
    expect(line({ id: 'pizza', qty: 3 }, { ...counted, options: {} })).toMatchObject({ qty: 3, total: '36.00' })
    // With 2 left and at least 3 to be bought, cutting the quantity would break the minimum, so
    // the item can't be had at all.
    products.pizza!.minQty = 3
    expect(priced({ items: [{ id: 'pizza', qty: 3 }], ...counted })).toMatchObject({
      total: 0,
      hasUnavailableItem: true,
    })
    products.pizza!.stock.units = 0
    // With nothing left the quantity is not cut to 0; it stays as the customer chose it.
    expect(line({ id: 'pizza', qty: 3 }, counted)).toMatchObject({ qty: 3 })
  } finally {
    delete products.pizza!.stock
    delete products.pizza!.minQty
  }
})

const zones = {
  far: { fees: '5', noTax: '1' },
  near: { fees: '4.99', min_amount: '0', advanced: { free: { minAmnt: '40' } } },
  plain: { min_amount: '20' },
  spared: { notax: '1' },
}
/**
 * The least for an order where the zone names none. A zone's own "0" counts as an answer and is
 * not replaced by this.
 */
const site: SiteOptions = { order_min_amount: '15' }
const off = (value: number, options: object = {}): Record<string, PromoRecord> => ({
  p: { data: { type: 'discount', options: { type: 'pct', value, discountDeliveryFees: '1', ...options } } } as never,
})
// The limit of `near` has to be passed, not just reached: 40 still pays 4.99 and 40.01 pays
// nothing. A zone that the branch doesn't know gives way to that of the address, and if that is
// unknown too, `zoneid` becomes null. In `far` nothing is taxed, so 10 + 5 = 15. With 20% off, the
// fee of 5 becomes 4 and the total 14, and the second pass must start from 5 again, or it would
// arrive at 3.20. Off 150% stops at 0, and a promotion of a fixed amount leaves the fee alone.
test.each<[string, Setting, Partial<Cart>]>([
  [
    'the fee of the zone',
    { cart: { zoneid: 'near', subtotal: 40 } },
    { deliveryFees: 4.99, deliveryFeesExempt: false, orderMinAmount: 0 },
  ],
  [
    'none above the limit of the zone',
    { cart: { zoneid: 'near', subtotal: 40.01 } },
    { deliveryFees: 0, deliveryFeesExempt: true, custDelFees: 0 },
  ],
  [
    'none with a promotion',
    { cart: { zoneid: 'near', freeDelivery: true } },
    { deliveryFees: 0, deliveryFeesExempt: false },
  ],
  [
    'none above the limit of the zone, where a promotion has nothing to pay',
    { cart: { zoneid: 'near', subtotal: 40.01, freeDelivery: true, promos: { p: { type: 'freeDeliv' } } } },
    { deliveryFees: 0, promos: expect.not.objectContaining({ p: expect.anything() }) },
  ],
  [
    'none outside deliveries',
    { cart: { mode: 'Carryout', zoneid: 'far', deliveryFeesRegular: 5 } },
    { deliveryFees: 0, total: 11.5, orderMinAmount: 0, deliveryFeesRegular: undefined },
  ],
  [
    'the zone of the address, and its tax exemption',
    { address: { branch: { zone: 'far' } } },
    { zoneid: 'far', deliveryFees: 5, taxlist: [], total: 15, orderMinAmount: 15 },
  ],
  [
    'the zone of the address where the branch has no such zone',
    { cart: { zoneid: 'old' }, address: { zone: { zone: 'far' } } },
    { zoneid: 'far', deliveryFees: 5, taxlist: [] },
  ],
  [
    'no zone: no fee, and taxes whatever the first zone says',
    { address: { branch: { zone: 'old' } } },
    { zoneid: null, deliveryFees: 0, total: 11.5 },
  ],
  ['an exemption under its older name', { cart: { zoneid: 'spared' } }, { taxlist: [], total: 10 }],
  ['a zone without fees', { cart: { zoneid: 'plain' } }, { deliveryFees: 0, orderMinAmount: 20 }],
  [
    'a percentage less',
    { cart: { zoneid: 'far', promos: { p: { discount: 2 } } }, promos: off(20) },
    {
      deliveryFees: 4,
      deliveryFeesRegular: 5,
      custDelFees: 4,
      total: 14,
      discount: 0,
      promos: { p: { discount: 2, discountDeliveryFees: { regular: 5, newFees: 4, promo: 'p' } } },
    },
  ],
  [
    'never less than nothing',
    { cart: { zoneid: 'far', promos: { p: {} } }, promos: off(150) },
    { deliveryFees: 0, deliveryFeesRegular: 5 },
  ],
  [
    'no less with an amount',
    { cart: { zoneid: 'far', promos: { p: {} } }, promos: off(2, { type: 'amnt' }) },
    { deliveryFees: 5, deliveryFeesRegular: undefined },
  ],
])('a delivery costs %s', (_name, { cart, ...setting }, expected) => {
  // The fee is decided by the subtotal that the cart brings along, before the pass replaces it
  // with the 10 of its single item. Cases that set a subtotal therefore get one pass: a second
  // would compare 10 with the limit of 40.
  const { deliveryFeesRegular, ...result } = priced({
    items: [{ id: 'ten' }],
    options: site,
    branch: { configs: { zones } },
    ...setting,
    // A second pass changes nothing that the first has settled.
    passes: cart?.subtotal ? 1 : 2,
    cart: { mode: 'Delivery', ...cart },
  })
  // `deliveryFeesRegular` is put back by name so that the key exists even when its value is
  // undefined; `toMatchObject` doesn't accept a missing key for an expected undefined.
  expect({ deliveryFeesRegular, ...result }).toMatchObject(expected)
})

test('the fee of a delivery is shared by all customers, and the price of a parcel by nobody', () => {
  const customers = [1, 2, 3].map(() => ({ items: [{ id: 'ten' }] }))
  const cart = priced({ customers, cart: { mode: 'Delivery', zoneid: 'far' }, branch: { configs: { zones } } })
  // Each owes 10 + 5 / 3, rounded to 11.67. Three of these make 35.01, so the total has to come
  // from 30 + 5 and not from adding up the customers.
  expect(cart.customers.map(({ total }) => total)).toEqual(['11.67', '11.67', '11.67'])
  expect(cart.total).toBe(35)

  const parcel = priced({ customers, isShop: true, options: parcels({ carriers: {} }), cart: { mode: 'Delivery' } })
  // The flat rate of 10 is in the total, 3 × 11.50 + 10 = 44.50, but in no customer's share.
  expect([parcel.custDelFees, parcel.customers[2]!.total, parcel.total]).toEqual([0, '11.50', 44.5])
})

/**
 * `fields` replaces whole settings, so an empty `carriers` removes the carrier. The test above may
 * use this constant although it stands below, since test bodies run after the module has been
 * evaluated.
 */
const parcels = (fields: object = {}): SiteOptions => ({
  shipping: { enabled: '1', flatrate: '10', carriers: { post: { enabled: '1' } }, ...fields },
})
const chosen = (price: number): Partial<Cart> => ({ shipping: { selection: { price } } as never })
// The flat rate is a lower limit: 7.25 is raised to 10, and 12.4 stays. While there are carriers,
// nothing is charged until a service is chosen; without any, the flat rate is the price. The fee
// isn't taxed, so the total is always 11.5 plus the fee.
test.each<[string, SiteOptions, Partial<Cart>, number]>([
  ['the flat rate at least', parcels(), chosen(7.25), 10],
  ['the price of the service', parcels(), chosen(12.4), 12.4],
  ['nothing before a service is chosen', parcels(), {}, 0],
  ['the flat rate without carriers', parcels({ carriers: {} }), {}, 10],
  ['nothing where it is collected', parcels(), { mode: 'Carryout', ...chosen(12.4) }, 0],
  ['nothing where parcels are off', parcels({ enabled: '0' }), chosen(12.4), 0],
])('a parcel costs %s', (_name, options, cart, fees) => {
  const result = priced({
    items: [{ id: 'ten' }],
    isShop: true,
    options,
    cart: { mode: 'Delivery', ...cart },
    passes: 2,
  })
  expect(result).toMatchObject({ deliveryFees: fees, total: 11.5 + fees })
})

test('a parcel weighs what its items weigh, and holds them laid flat upon one another', () => {
  const cart = priced({
    isShop: true,
    items: [
      { id: 'ten', qty: 2, shipping: { size: { depth: 10, height: 20, width: 5 }, weight: 0.5 } },
      { id: 'ten', shipping: { weight: 1.2 } },
    ],
    passes: 2,
  })
  // An item lies on its largest face: 10 by 20 by 5 takes up 20 by 10, and two of them add 2 × 5
  // to the height.
  expect(cart.shipping).toEqual({ size: { depth: 20, height: 11, width: 10 }, weight: 3.2 })
  // What is ordered again may weigh something else by now.
  const again = priced({ isShop: true, items: [{ id: 'oil', shipping: { weight: 9 } }] })
  expect(again.shipping?.weight).toBe(2.5)
  // Nobody has chosen that.
  const { shipping: _parcel, ...light } = { ...again, customers: [{ crow: 0, items: [{ id: 'oil', qty: 1 }] }] }
  // The other cart has neither the parcel nor what the pass wrote into the item, so equal results
  // show that calculated values don't pass for a choice of the customer.
  expect(choicesOf(again)).toBe(choicesOf(light))
})

const selectedFor = { from: 'H2H 1X1', to: 'H2X1Y4', measures: '2.000,1.000,2.000,1.000' }
// Postal codes are compared without regard to spaces and case, so "h2x 1y4" matches "H2X1Y4". What
// isn't known, on either side, doesn't count as a difference. A changed start, destination or
// quantity makes the choice void, and the fee falls to 0 until a service is chosen again.
test.each<[string, Setting, number]>([
  ['the same parcel', {}, 12.4],
  ['an address that hasn’t come yet', { address: undefined }, 12.4],
  ['a choice that was made before there was an address', { cart: rate({ to: 'H2X1Y4' }) }, 12.4],
  ['another address', { address: { zipcode: 'H2X 1Y5' } }, 0],
  ['another branch', { branch: { address: { zipcode: 'B3H 1A1' } } }, 0],
  ['more to send', { items: [{ id: 'ten', qty: 3, shipping: { weight: 1 } }] }, 0],
])('a chosen rate holds for one parcel on one way: %s', (_name, change, fees) => {
  // `change` comes last and replaces whole fields; an `address` of undefined really takes the
  // address away.
  const setting = {
    items: [{ id: 'ten', qty: 2, shipping: { weight: 1 } }],
    isShop: true,
    options: parcels(),
    branch: { address: { zipcode: 'H2H 1X1' } },
    address: { zipcode: 'h2x 1y4' },
    cart: rate(selectedFor),
    ...change,
  }
  expect(priced(setting).deliveryFees).toBe(fees)
})
/**
 * This has to remain a function declaration: the table above calls it while the module is still
 * being evaluated, when a constant declared here would not yet be readable. The price of 12.4 lies
 * above the flat rate of 10, so the two can't be confused.
 */
function rate(chosenFor: object): Partial<Cart> {
  return { mode: 'Delivery', shipping: { selection: { price: 12.4 }, selectedFor: chosenFor } as never }
}

test('nutrients and preparation time are summed anew in each pass', () => {
  const items = [{ id: 'pizza', qty: 2, extras: [[extra('cheese', { side: 'first' })]] as never }]
  const branch = { configs: { display: { nutritionfacts: { enabled: '1' } } } }
  const cart = priced({ items, branch, options: { preparationtime: { enabled: '1' } }, passes: 2 })
  // Twice 250 for the pizza and twice half of 40 for the cheese make 540; two passes must not
  // double it. Iron is listed with 0 although no product names it.
  expect(cart.customers[0]!.nutrition).toMatchObject({ Calories: { value: 540 }, Iron: { value: 0 } })
  // The cheese takes its full 3 although it covers one half: (5 + 3) × 2 = 16.
  expect(cart.prepTime).toBe(16)
  // Without the option the pizza's time per unit drops out, which leaves 3 × 2 = 6.
  expect(priced({ items }).prepTime).toBe(6)
})

test('a branch may ask for a deposit', () => {
  const modes = { Carryout: { paymentMode: 'deposit', defaultDeposit: '30' } }
  const cart = priced({ items: [{ id: 'ten', qty: 5 }], branch: { configs: { modes } } })
  expect(cart).toMatchObject({ useDeposit: true, depositpct: '30', total: 57.49 })
  // 30% of 57.49, taxes included, and not rounded to cents; hence the comparison to six decimals.
  expect(cart.depositamt).toBeCloseTo(17.247, 6)
  // What a merchant asks for a quotation counts for that one.
  const quoted = (amount: number): Cart =>
    priced({
      items: [{ id: 'ten', qty: 5 }],
      cart: { mode: 'Catering', catering: { fees: { deposit: { amount } } } },
      branch: { configs: { modes: { Catering: modes.Carryout } } },
    })
  // The quotation's 50 replaces the branch's 30, and its 0 means that no deposit is asked for, not
  // that the 30 applies again.
  expect([quoted(50).depositpct, quoted(0).useDeposit]).toEqual([50, false])
})
