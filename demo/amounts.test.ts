/*
 * Checks that `priceOrder` gives an order the right amounts and finds what can't be ordered. In
 * the first table each order goes in as one list of lines for each person, and the five amounts
 * that come back are compared together. The second looks only at `unavailableItems`, for a product
 * at a branch and a time. Small helpers turn readable keys into the ids of one demo merchant, and
 * both tests pass a fixed instant, so that the day on which they run doesn't matter.
 */
import { expect, test } from 'vitest'
import type { CartPart } from '../www/_modules/cart/protocol'
import type { Cart, CartItem } from '../www/core/records'
import { priceOrder } from './amounts'
import { openMerchant } from './merchant'
import { branchId } from './merchant/branches'
import { productId } from './merchant/menu/card'

const line = (key: string, qty = 1, more: Partial<CartItem> = {}): CartItem => ({ id: productId(key), qty, ...more })
const extra = (key: string, more: Partial<CartPart> = {}): CartPart => ({ id: productId(key), side: 'both', ...more })

/**
 * Shared by all the cases, so a change to its records in one would reach those after it.
 */
const merchant = openMerchant()
/**
 * `ring` is a position among the keys of the branch's zones: 0 is the first, and 1 the second,
 * which the order from far away uses.
 */
const zoneOf = (branch: string, ring: number): string =>
  Object.keys(merchant.branches[branchId(branch)]!.configs!.zones!)[ring]!
const pickUp = (branch = 'plateau'): Partial<Cart> => ({ branch: branchId(branch), mode: 'Carryout' })
const deliver = (ring = 0, branch = 'plateau'): Partial<Cart> => ({
  branch: branchId(branch),
  mode: 'Delivery',
  zoneid: zoneOf(branch, ring),
})
/**
 * Enters the code under the id of the first promotion that asks for one, already marked as
 * validated. Whatever text is given goes in under that same id.
 */
const coded = (code: string): Partial<Cart> => {
  const promo = Object.values(merchant.promotions).find(({ data }) => data.restrictions?.promo_code)!.id
  return { code_promo: { [promo]: { code, promo, validated: 'true' } } }
}

/** At Montreal, on a Wednesday. Lunches aren't sold at any hour. */
const noon = Date.UTC(2027, 0, 6, 17)

// Worked out by hand: subtotal, discount, delivery, taxes, total.
test.each<[string, Partial<Cart>, CartItem[][], [number, number, number, number[], number]]>([
  [
    'two pizzas in a bundle, with an extra on one half and two on both',
    pickUp(),
    [[line('margherita-md', 2, { extras: [[extra('olives', { side: 'first' }), extra('bacon', { qty: 2 })]] })]],
    [44.76, 12.76, 0, [1.6, 3.19], 36.79],
  ],
  [
    'a half portion with a price of its own',
    pickUp(),
    [
      [
        line('margherita-lg', 1, {
          size: 'lg',
          extras: [[extra('prosciutto', { side: 'first', half: productId('prosciutto-half') })]],
        }),
      ],
    ],
    [24.25, 0, 0, [1.21, 2.42], 27.88],
  ],
  [
    'a dearer second half, ten per cent off',
    pickUp(),
    [[line('margherita-md', 1, { halfnhalf: { id: productId('quatre-fromages-md') } })]],
    [20, 2, 0, [0.9, 1.8], 20.7],
  ],
  ['a special', pickUp(), [[line('forestiere-md')]], [16, 1.6, 0, [0.72, 1.44], 16.56]],
  [
    'a price of the branch, and a first delivery',
    deliver(0, 'kitsilano'),
    [[line('margherita-md')]],
    [17.5, 0, 0, [0.88, 1.23], 19.61],
  ],
  [
    'a box whose extras are for all of it',
    pickUp(),
    [[line('cannoli-box', 6, { extras: [[extra('bacon', { qty: 4 })]] })]],
    [33, 0, 0, [1.65, 3.29], 37.94],
  ],
  [
    'a lunch whose salad has more in it',
    pickUp(),
    [
      [
        line('lunch-margherita', 1, {
          inclusions: [
            { selected: productId('caesar'), extras: [[extra('chicken', { qty: 2 })]] },
            { id: productId('lemonade') },
          ],
        }),
      ],
    ],
    [25.5, 0, 0, [1.28, 2.54], 29.32],
  ],
  [
    'two people far away, with a tip',
    { ...deliver(1), tip: 3 },
    [[line('tiramisu', 3)], [line('tiramisu')]],
    [34, 0, 5.49, [1.71, 3.39], 47.59],
  ],
  [
    'exactly what a free delivery asks for more than',
    deliver(),
    [[line('panna-cotta', 6)]],
    [45, 0, 2.99, [2.25, 4.49], 54.73],
  ],
  [
    'bread without taxes, and the cheapest of three drinks free',
    pickUp('queen-west'),
    [[line('sourdough', 2, { taxable: { enabled: '0' } }), line('lemonade', 2), line('milk')]],
    [26, 2.5, 0, [1.17], 24.67],
  ],
  ['three drinks of two people', pickUp(), [[line('lemonade', 2)], [line('milk')]], [11.5, 0, 0, [0.58, 1.15], 13.23]],
  [
    'gelato in pairs of a size',
    pickUp(),
    [
      [
        line('gelato-sm', 3, { size: 'sm' }),
        line('gelato-md', 1, { size: 'md' }),
        line('gelato-lg', 2, { size: 'lg' }),
      ],
    ],
    [46, 17.5, 0, [1.43, 2.84], 32.77],
  ],
  [
    'a code that is worth more from 40 on, below that',
    { ...deliver(), ...coded('tison') },
    [[line('tiramisu', 3), line('panna-cotta')]],
    [33, 5, 2.99, [1.4, 2.79], 35.18],
  ],
  [
    'the same code above it',
    { ...deliver(), ...coded('tison') },
    [[line('tiramisu', 5)]],
    [42.5, 8, 2.99, [1.73, 3.44], 42.66],
  ],
  ['more than there is', pickUp(), [[line('burrata', 8)]], [102, 0, 0, [5.1, 10.17], 117.27]],
])('an order with %s', (_name, context, people, amounts) => {
  // Each list of lines becomes a person, numbered by its place. This matters to the cents, as
  // people's taxes are rounded apart: 25.50 and 8.50 at 5% give 1.28 + 0.43 = 1.71, where 34.00 at
  // once would give 1.70.
  const customers = people.map((items, crow) => ({ crow, items }))
  // `context` replaces the defaults before it, such as `duetime`, but not `customers`, which comes
  // last.
  const sent = { duetime: 'asap', currentClient: 0, promos: {}, products: {}, ...context, customers } as Cart
  const { subtotal, discount, deliveryFees, taxlist = [], total } = priceOrder(merchant, sent, noon)
  // Rounded to cents like the table, whether an amount is text or a number.
  const taxes = taxlist.map(({ amount }) => Number(Number(amount).toFixed(2)))
  // The total is the subtotal less the discount, plus delivery, taxes and a tip: 34 + 5.49 + 1.71
  // + 3.39 + 3 = 47.59 for the two people far away.
  expect([subtotal, discount, deliveryFees, taxes, total]).toEqual(amounts)
})

// A `duetime` in digits counts minutes from midnight: 720 is noon and 1080 is 18:00. Cases without
// one keep 'asap', which goes by the fixed instant.
test.each<[string, boolean, string, Partial<Cart>]>([
  ['lunch at noon', true, 'lunch-pepperoni', { duetime: '720' }],
  ['lunch in the evening', false, 'lunch-pepperoni', { duetime: '1080' }],
  ['wine with dinner', true, 'house-red', { duetime: '1080' }],
  ['wine where the branch has none', false, 'house-red', { ...pickUp('queen-west'), duetime: '1080' }],
  ['a pizza from the coffee counter', false, 'margherita-md', pickUp('agricola')],
])('%s can be ordered: %s', (_name, canBeHad, key, context) => {
  // A Wednesday.
  const now = Date.parse('2026-07-01T14:00:00Z')
  const customers = [{ crow: 0, items: [line(key)] }]
  const sent = { duetime: 'asap', promos: {}, products: {}, ...pickUp(), ...context, customers } as unknown as Cart
  // No list at all counts as nothing missing.
  const missing = priceOrder(merchant, sent, now).unavailableItems ?? []
  expect(missing).toHaveLength(canBeHad ? 0 : 1)
})
