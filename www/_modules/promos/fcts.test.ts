/*
 * Checks what promotions do to an order, from a short description of promotions and lines to the
 * amounts that come out. `orderOf` builds the order, `siteWith` the records that it is judged by,
 * and `run` applies the promotions to that order in place. `given` then boils the order down to
 * what lines, customers and cart got, while `isUsed` just asks whether the first promotion
 * counted. The tests of codes call `checkCodes` after `run` on the same order, since they look at
 * both results.
 */
import { expect, test, vi } from 'vitest'
import type { Cart, CartItem, CategoryRecord, CustomerRecord, ProductRecord } from '../../core/records'
import { localTime } from '../../core/time/clocks'
import { partsIn } from '../../core/time/timeZones'
import { choicesOf } from '../cart/fcts'
import { applyPromotions, siteOf } from './fcts'
import type { PromoFlag, PromoRestrictions, PromoRules, PromoSite } from './protocol'
import { checkCodes, savingOf } from './rules/apply'

/**
 * Three levels deep on purpose: "small" stands under "medium", which stands under "pizzas". A
 * promotion on "pizzas" reaches "medium" but not "small". "pizzas" names itself as parent and
 * "drinks" has none, so both forms of a top category occur.
 */
const categories: Record<string, CategoryRecord> = {
  pizzas: { id: 'pizzas', parent: 'pizzas' },
  medium: { id: 'medium', parent: 'pizzas' },
  small: { id: 'small', parent: 'medium' },
  drinks: { id: 'drinks' },
}

type Line = Partial<CartItem> & { id: string }
/** A line of a product that is named after its category: "drinks" or "drinks-cola". */
const line = (id: string, unitprice: number, qty = 1, more: Partial<CartItem> = {}): Line => ({
  id,
  unitprice,
  qty,
  price: unitprice,
  ...more,
})

/**
 * Everything but the type may be left out, because `siteWith` fills in rules under which a
 * promotion runs at noon for the delivery order of `orderOf`.
 */
type Rules = Partial<PromoRules> & Pick<PromoRules, 'type'>
/**
 * Takes the place of the default categories as a whole, so `covering('drinks')` also takes
 * "pizzas" away. Categories are turned on by '1', while the flags of promotions and restrictions
 * are turned on by 'true'.
 */
const covering = (...ids: string[]): Pick<PromoRules, 'categories'> => ({
  categories: Object.fromEntries(ids.map((id) => [id, { enabled: '1' }])),
})
/**
 * Its result holds the whole `restrictions` object. Spread after another one it replaces that one
 * and doesn't add to it.
 */
const only = (restrictions: PromoRestrictions): Pick<PromoRules, 'restrictions'> => ({ restrictions })

interface Setting {
  /**
   * The position gives both the id and the rank: the first is "p0" and has the first pick of the
   * items.
   */
  promos: Rules[]
  /**
   * One list of lines for each customer; the position becomes his `crow`.
   */
  customers: Line[][]
  /**
   * Laid over the finished order, so it can replace the fee or the subtotal as well as add fields
   * such as `code_promo`.
   */
  cart?: Partial<Cart>
  user?: CustomerRecord
  now?: Date
  log?: PromoSite['log']
  sendsParcels?: boolean
}

/** An order as the price calculation leaves it. */
function orderOf({ customers, cart }: Pick<Setting, 'customers' | 'cart'>): Cart {
  // Counts `price`, which may hold extras, and not `unitprice`. A line of 2 units at `unitprice` 1
  // and `price` 6 adds 12 to the subtotal.
  const sum = (items: Line[]): number => items.reduce((total, { price, qty }) => total + Number(price) * Number(qty), 0)
  // Each line is copied, so what a pass writes on an item doesn't reach the setting, which some
  // tests use again for `siteWith`. The subtotal of the order is a number, while those of
  // customers and the totals of lines are text with two decimals.
  return {
    mode: 'Delivery',
    branch: 'b',
    subtotal: sum(customers.flat()),
    deliveryFees: 4,
    customers: customers.map((items, crow) => ({
      crow,
      subtotal: sum(items).toFixed(2),
      items: items.map((item) => ({ ...item, total: sum([item]).toFixed(2) })),
    })),
    ...cart,
  } as Cart
}

/** The site with the promotions "p0", "p1" … in this order. */
function siteWith({ promos, customers, ...more }: Setting): PromoSite {
  // The category comes from the id alone: "medium-a" stands in "medium". A `divisionid` on the
  // line is left out of the product, which lets a row have a line that says "medium" while its
  // product stands in "drinks".
  const products = customers.flat().map(({ id }): ProductRecord => ({ id, divisionid: id.split('-')[0] }))
  const records = promos.map((rules, index) => {
    const id = `p${index}`
    // The rules come last and replace defaults field by field, without merging inside a field. A
    // test that gives `modes` thus has to name every mode that it needs.
    const data: PromoRules = {
      id,
      name: id,
      enabled: 'true',
      modes: { Delivery: { enabled: '1' } },
      availability: { mode: 'always' },
      ...covering('pizzas', 'drinks'),
      ...rules,
    }
    // `indexer` carries the rank, and `posId` differs from the id so that a test can tell which of
    // the two has been passed on.
    return { id, name: id, indexer: index, client: 'demo', posId: `till-${id}`, data }
  })
  // The rest of the setting comes last, so a test may bring its own user, log or way of shipping.
  // Months count from zero, which makes the default moment 3 March 2027 at noon. It is built in
  // local time and read by `localTime`, so the day is the same in whichever time zone the tests
  // run.
  return siteOf({
    // The order of the map is not that of the ranks.
    promos: Object.fromEntries(records.map((record) => [record.id, record]).reverse()),
    categories,
    products: Object.fromEntries(products.map((product) => [product.id, product])),
    now: new Date(2027, 2, 3, 12),
    clock: localTime,
    ...more,
  })
}

/** What the lines got, then what the customers and the order got by promotion. */
interface Given {
  /**
   * By customer and line: the promotion and the amount of its entry, as in "p0 10", or "-" where
   * none holds the line. The amount in an entry may differ from what is really saved.
   */
  lines: (number | string)[][]
  /**
   * Amounts by promotion for each customer. An empty object means that he got nothing.
   */
  customers: Record<string, number>[]
  cart: Record<string, number>
}
/**
 * Turns amounts into numbers, whether they were kept as text or not, and treats a missing map as
 * an empty one. A promotion worth 0 stays in the result, which matters for free products.
 */
const amounts = (promos: Cart['promos'] | undefined): Record<string, number> =>
  Object.fromEntries(Object.entries(promos ?? {}).map(([id, { discount }]) => [id, Number(discount)]))
/**
 * A line counts as free when its entry has no id, so an entry without one reads "-" just like no
 * entry at all.
 */
const given = (order: Cart): Given => ({
  lines: order.customers.map(({ items }) =>
    items.map(({ promo }) => (promo?.id ? `${promo.id} ${promo.discount}` : '-')),
  ),
  customers: order.customers.map(({ promos }) => amounts(promos)),
  cart: amounts(order.promos),
})

/**
 * Returns the same order that the promotions were written on. Nothing is handed over besides order
 * and site, so the pass judges by its own default rules.
 */
function run(setting: Setting): Cart {
  const order = orderOf(setting)
  applyPromotions(order, siteWith(setting))
  return order
}

/**
 * An amount goes to one item. With 10 off and a drink for 6, the line and the cart note 10, while
 * the customer's entry is cut to the 6 that he orders.
 */
const off = (value: number, more: Partial<PromoRules> = {}): Rules => ({
  type: 'discount',
  options: { type: 'amnt', value },
  ...more,
})
/**
 * Lines are rounded one by one, the sum just once. 15% of 12.50 is 1.875, so two such lines read
 * 1.88 each, yet the customer saves 3.75 and not 3.76.
 */
const percent = (value: number, more: Partial<PromoRules> = {}): Rules => ({
  type: 'discount',
  options: { type: 'pct', value },
  ...more,
})
/**
 * Units at 20, 15, 10, 10 and 10 pair from both ends: 20 with 10, then 15 with 10, and the middle
 * one stays alone, which saves 20. With 20, 15, 15 and 10 the two in the middle pair with each
 * other, for a saving of 25.
 */
const pairs = (restrictions: PromoRestrictions = {}): Rules => ({ type: 'twoForOne', restrictions })
/**
 * So many units for one price. Two pizzas at 10 for 18 save 2; two at 8.50 cost 17, less than the
 * 18, and that bundle must not take 1 away from the other's saving.
 */
const bundle = (qty: number, value: number, more: Partial<PromoRules> = {}): Rules => ({
  type: 'xfory',
  options: { qty, value },
  ...more,
})
/**
 * Marks a line whose `price` is that of all its units. Two pizzas for 20 in a bundle of 2 for 15
 * save 5. Three drinks for 12 are 4 each, so 2 for 5 save 3.
 */
const combo = { partyCombo: 1 } as CartItem['customizable']
const lg = { size: 'lg' }
const md = { size: 'md' }

// Each row holds a setting and all that comes out of it, so an amount on the wrong line fails even
// if the sum is right. In the tiers of 2 and 4 units, five drinks reach both, but the smaller one
// counts: half of one unit at 4 is 2. With one size required, six units hold the tier of 2 three
// times: three halves of 10 make 15. At a price of 5, a pizza at 9 saves 4, a half-and-half at 4 +
// 4 saves 3, and a drink at 4 nothing.
test.each<[string, Setting, Given]>([
  [
    'an amount goes to one item of the first customer and is worth no more than what he orders',
    { promos: [off(10)], customers: [[line('drinks', 6)], [line('drinks', 6)]] },
    { lines: [['p0 10'], ['-']], customers: [{ p0: 6 }, {}], cart: { p0: 10 } },
  ],
  [
    'the first promotion keeps an item; the next amount goes to the next item',
    { promos: [off(2), off(3)], customers: [[line('drinks', 6), line('drinks', 7)]] },
    { lines: [['p0 2', 'p1 3']], customers: [{ p0: 2, p1: 3 }], cart: { p0: 2, p1: 3 } },
  ],
  [
    'a discount on the cart leaves the items free',
    {
      promos: [off(2, { options: { type: 'amnt', value: '2', discountApplyOn: 'cart' } }), percent(10)],
      customers: [[line('drinks', 10)]],
    },
    { lines: [['p1 1']], customers: [{ p0: 2, p1: 1 }], cart: { p0: 2, p1: 1 } },
  ],
  [
    'percentages are rounded by line, and once for the sum',
    { promos: [percent(15)], customers: [[line('drinks', 12.5), line('pizzas', 6.25, 2)]] },
    { lines: [['p0 1.88', 'p0 1.88']], customers: [{ p0: 3.75 }], cart: { p0: 3.75 } },
  ],
  [
    'pairs take the dearest with the cheapest, and the entry of a line tells what its first pair saves',
    { promos: [pairs()], customers: [[line('drinks', 10, 3), line('drinks', 20), line('drinks', 15)]] },
    { lines: [['p0 10', '-', '-']], customers: [{ p0: 20 }], cart: { p0: 20 } },
  ],
  [
    'a line counts in the category in which its product stands now',
    {
      promos: [
        { ...pairs(), ...covering('medium') },
        { ...pairs(), ...covering('drinks') },
      ],
      customers: [[line('drinks-cola', 10, 2, { divisionid: 'medium' })]],
    },
    { lines: [['p1 10']], customers: [{ p1: 10 }], cart: { p1: 10 } },
  ],
  [
    'what is left in the middle pairs with itself; customers never share a pair',
    {
      promos: [pairs()],
      customers: [
        [line('drinks', 20), line('drinks', 15, 2), line('drinks', 10)],
        [line('drinks', 9)],
        [line('drinks', 10, 5)],
      ],
    },
    { lines: [['-', 'p0 15', 'p0 10'], ['-'], ['p0 20']], customers: [{ p0: 25 }, {}, { p0: 20 }], cart: { p0: 45 } },
  ],
  [
    'a half-and-half pizza is claimed by its size, at the price of both halves',
    {
      promos: [pairs({ samesizeonly: 'true' })],
      customers: [[line('pizzas', 5, 1, { ...lg, halfnhalf: { id: 'x', unitprice: 5 } }), line('pizzas', 12, 1, lg)]],
    },
    { lines: [['p0 10', '-']], customers: [{ p0: 5 }], cart: { p0: 5 } },
  ],
  [
    'a bundle of single products of a sub-category',
    {
      promos: [
        bundle(2, 30, {
          categories: {
            pizzas: { enabled: '1', slaves: { medium: { enabled: '1', products: { 'medium-a': { enabled: '1' } } } } },
          },
        }),
      ],
      customers: [[line('medium-a', 20, 2), line('medium-b', 20, 2)]],
    },
    { lines: [['p0 10', '-']], customers: [{ p0: 10 }], cart: { p0: 10 } },
  ],
  [
    'a half-and-half pizza stands by the price of both halves and is free by its own',
    {
      promos: [pairs()],
      customers: [
        [line('pizzas', 9), line('pizzas', 5, 1, { halfnhalf: { id: 'x', unitprice: 5 } }), line('pizzas', 12)],
      ],
    },
    { lines: [['p0 9', '-', '-']], customers: [{ p0: 9 }], cart: { p0: 9 } },
  ],
  [
    'pairs of one size: each size by itself, and only of those that count',
    {
      promos: [pairs({ samesizeonly: 'true', specificSizes: { enabled: 'true', size: { lg: { enabled: 'true' } } } })],
      customers: [
        [line('pizzas', 12, 1, lg), line('pizzas', 10, 1, lg), line('pizzas', 8, 2, md), line('drinks', 2, 2)],
      ],
    },
    { lines: [['-', 'p0 10', '-', '-']], customers: [{ p0: 10 }], cart: { p0: 10 } },
  ],
  [
    'one large pizza each makes no pair of one size',
    {
      promos: [pairs({ samesizeonly: 'true' })],
      customers: [[line('pizzas', 12, 1, lg)], [line('pizzas', 12, 1, lg)]],
    },
    { lines: [['-'], ['-']], customers: [{}, {}], cart: {} },
  ],
  [
    'a pizza that another promotion holds is still the cheaper one: no dearer one is claimed in its place',
    {
      promos: [
        {
          ...pairs({ samesizeonly: 'true' }),
          categories: { pizzas: { enabled: '1', products: { 'pizzas-a': { enabled: '1' } } } },
        },
        pairs({ samesizeonly: 'true' }),
      ],
      customers: [[line('pizzas-a', 10, 2, lg), line('pizzas', 12, 1, lg)]],
    },
    { lines: [['p0 10', '-']], customers: [{ p0: 10 }], cart: { p0: 10 } },
  ],
  [
    'pairs of one category',
    {
      promos: [pairs({ samecategoryonly: 'true' })],
      customers: [[line('pizzas', 12), line('drinks', 3), line('drinks', 2), line('pizzas', 14)]],
    },
    { lines: [['p0 12', '-', 'p0 2', '-']], customers: [{ p0: 14 }], cart: { p0: 14 } },
  ],
  [
    'the smallest tier that is reached counts, for the cheapest units',
    {
      promos: [
        {
          type: 'xaty',
          options: {
            type: 'pct',
            values: [
              { qty: 2, pqty: 1, value: 50 },
              { qty: '4', pqty: 2, value: 50 },
            ],
          },
        },
      ],
      customers: [[line('drinks', 8, 3), line('drinks', 4, 2)], [line('drinks', 4)]],
    },
    { lines: [['-', 'p0 2'], ['-']], customers: [{ p0: 2 }, {}], cart: { p0: 2 } },
  ],
  [
    'a tier counts again for as many units of one size as it fits in',
    {
      promos: [
        {
          type: 'xaty',
          options: { type: 'pct', values: [{ qty: 2, pqty: 1, value: 50 }] },
          ...only({ samesizeonly: 'true' }),
        },
      ],
      customers: [[line('pizzas', 10, 6, lg), line('pizzas', 8, 1, md)]],
    },
    { lines: [['p0 15', '-']], customers: [{ p0: 15 }], cart: { p0: 15 } },
  ],
  [
    'units for a price of their own, the dearest first; a cheaper unit uses up its turn',
    {
      promos: [
        { type: 'xaty', options: { type: 'amnt', applyOnHigher: 'true', values: [{ qty: 3, pqty: 9, value: 5 }] } },
      ],
      customers: [
        [line('drinks', 4), line('pizzas', 4, 1, { halfnhalf: { id: 'x', unitprice: 4 } }), line('pizzas', 9)],
      ],
    },
    { lines: [['-', 'p0 3', 'p0 4']], customers: [{ p0: 7 }], cart: { p0: 7 } },
  ],
  [
    'an amount off each line that a tier reaches',
    {
      promos: [
        { type: 'xaty', options: { type: 'amnt', applyMethod: 'sub', values: [{ qty: 3, pqty: 3, value: 1 }] } },
      ],
      customers: [[line('drinks', 4, 2), line('drinks', 6, 2)]],
    },
    { lines: [['p0 1', 'p0 1']], customers: [{ p0: 2 }], cart: { p0: 2 } },
  ],
  [
    'bundles leave what they do not cover alone; extras count for the bundle and are never given away',
    {
      promos: [bundle(4, 5, covering('drinks'))],
      customers: [
        [line('pizzas', 20, 4), line('drinks', 2, 3), line('drinks', 1, 2, { price: 6 })],
        [line('drinks', 1, 4)],
      ],
    },
    { lines: [['-', 'p0 5', 'p0 2'], ['-']], customers: [{ p0: 7 }, {}], cart: { p0: 7 } },
  ],
  [
    'a bundle that costs more than its units takes nothing off what another one saves',
    {
      promos: [bundle(2, 18, covering('pizzas'))],
      customers: [[line('pizzas', 8.5, 2), line('pizzas', 10, 2)]],
    },
    { lines: [['p0 2', '-']], customers: [{ p0: 2 }], cart: { p0: 2 } },
  ],
  [
    'the price of a party combo is that of all its units',
    {
      promos: [
        bundle(2, 15, covering('pizzas')),
        bundle(2, 5, { ...covering('drinks'), ...only({ samecategoryonly: 'true' }) }),
      ],
      customers: [
        [
          line('pizzas', 10, 2, { price: 20, customizable: combo }),
          line('drinks', 4, 3, { price: 12, customizable: combo }),
        ],
      ],
    },
    { lines: [['p0 5', 'p1 3']], customers: [{ p0: 5, p1: 3 }], cart: { p0: 5, p1: 3 } },
  ],
  [
    'bundles of one category go through the whole order',
    {
      promos: [bundle(4, 5, only({ samecategoryonly: 'true' }))],
      customers: [[line('drinks', 2, 2), line('pizzas', 9, 3)], [line('drinks', 2, 2)], [line('medium', 2, 9)]],
    },
    { lines: [['p0 3', '-'], ['-'], ['p0 6']], customers: [{ p0: 3 }, {}, { p0: 6 }], cart: { p0: 9 } },
  ],
  [
    'what another promotion holds is not discounted twice',
    {
      promos: [
        percent(10, covering('drinks')),
        pairs(),
        bundle(2, 1),
        { type: 'xaty', options: { type: 'pct', values: [{ qty: 1, pqty: 1, value: 50 }] } },
      ],
      customers: [[line('drinks', 2, 2), line('pizzas', 9)]],
    },
    { lines: [['p0 0.4', '-']], customers: [{ p0: 0.4 }], cart: { p0: 0.4 } },
  ],
])('%s', (_, setting, expected) => {
  // Whole results are compared, so a promotion that shows up for a customer or the cart without
  // being expected fails the row too.
  expect(given(run(setting))).toEqual(expected)
})

// The line, the customer and the order each carry an entry of their own. If one of them lacked it,
// `undefined` would stand in the list and the comparison would fail.
test('all that a promotion gives carries its code in the point of sale', () => {
  const order = run({ promos: [pairs({ samesizeonly: 'true' })], customers: [[line('pizzas', 9, 2, lg)]] })
  const [customer] = order.customers
  const given = [customer?.items[0]?.promo, customer?.promos?.p0, order.promos?.p0]
  expect(given.map((promo) => promo?.posId)).toEqual(Array(3).fill('till-p0'))
})

test('what promotions give is nobody’s choice: a tab that has only worked them out still hears of other tabs', () => {
  const setting = { promos: [off(5)], customers: [[line('pizzas', 20), line('sauces', 2)]] }
  const order = orderOf(setting)
  // Taken before the pass, since `applyPromotions` changes this very order.
  const chosen = choicesOf(order)
  applyPromotions(order, siteWith(setting))
  // Proves that the pass has written something on the line. Without that, equal choices before and
  // after would say nothing.
  expect(order.customers[0]!.items[0]!.promo?.id).toBe('p0')
  expect(choicesOf(order)).toBe(chosen)
})

test('what can’t be had earns nothing', () => {
  const setting = { promos: [pairs()], customers: [[line('drinks', 5), line('pizzas', 9)]] }
  const order = orderOf(setting)
  // With both items to be had, the drink at 5 would be free beside the pizza at 9. Taking the
  // pizza out leaves one unit and so no pair.
  order.customers[0]!.unavailableItems = [{ id: 'pizzas', type: 'product' }]
  applyPromotions(order, siteWith(setting))
  expect(given(order)).toEqual({ lines: [['-', '-']], customers: [{}], cart: {} })
})

/**
 * Asks for the entry on the order and not for its amount, so a promotion worth 0 would count as
 * used.
 */
const isUsed = (order: Cart): boolean => !!order.promos?.p0

// Each row gives the categories of the promotion and those of the sold ids that it should reach.
// "small" is in none of the lists: naming "pizzas" covers its direct children, not theirs.
test.each<[string, Rules['categories'], used: string[]]>([
  ['a category with its own children', { pizzas: { enabled: '1' } }, ['pizzas', 'pizzas-a', 'medium']],
  ['nothing of what is turned off', { pizzas: { enabled: '0', products: { drinks: { enabled: '1' } } } }, []],
  [
    'sub-categories, not the category itself',
    { pizzas: { enabled: '1', slaves: { medium: { enabled: '1' }, drinks: { enabled: '0' } } } },
    ['medium'],
  ],
  [
    'single products',
    { pizzas: { enabled: '1', products: { 'pizzas-a': { enabled: '1' }, pizzas: { enabled: '0' } } } },
    ['pizzas-a'],
  ],
  [
    'a category whose list of products names none, and no other',
    { pizzas: { enabled: '1', products: { drinks: { enabled: '0' } } } },
    ['pizzas', 'pizzas-a', 'medium'],
  ],
  [
    'the same of a sub-category',
    { pizzas: { enabled: '1', slaves: { medium: { enabled: '1', products: { drinks: { enabled: '0' } } } } } },
    ['medium'],
  ],
])('promotions cover %s', (_, covered, used) => {
  // The expected lists follow this order, because filtering keeps it and the comparison minds it.
  const sold = ['pizzas', 'pizzas-a', 'medium', 'small', 'drinks']
  // Every id is ordered by itself, so another line can't be what brings the promotion into use.
  const isCovered = (id: string): boolean =>
    isUsed(run({ promos: [percent(10, { categories: covered })], customers: [[line(id, 5)]] }))
  expect(sold.filter(isCovered)).toEqual(used)
})

/**
 * The first period has long passed though its weekday fits, so the search has to go on to the
 * second. That one starts at 18:00 and ends at 01:00; at noon both hours would rule the day out if
 * they counted, which shows that dates alone decide.
 */
const period = (from: string, to: string, day: number): NonNullable<PromoRules['availability']> => ({
  mode: 'custom',
  values: [
    { date_from: '2020-01-01T00:00:00', date_to: '2020-12-31T00:00:00', days: [{ day: 3, enabled: 'true' }] },
    { date_from: `2027-${from}T18:00:00`, date_to: `2027-${to}T01:00:00`, days: [{ day, enabled: 'true' }] },
  ],
})
// A Wednesday, at noon.
test.each<[string, Partial<PromoRules>, boolean]>([
  ['the other word for on', { enabled: '1' as never }, false],
  ['another mode', { modes: { Carryout: { enabled: '1' } } }, false],
  ['a mode that is off', { modes: { Delivery: { enabled: '0' } } }, false],
  ['no word on when it runs', { availability: {} }, false],
  ['its first and last day, whatever the hours', { availability: period('03-03', '03-03', 3) }, true],
  ['yesterday was its last day', { availability: period('03-01', '03-02', 3) }, false],
  ['another weekday', { availability: period('03-01', '03-09', 4) }, false],
  ['no period is named', { availability: { mode: 'custom', values: [] } }, true],
  ['another branch', { branchs: ['a'] }, false],
  ['this branch among others', { branchs: ['a', 'b'] }, true],
])('when a promotion runs: %s', (_, rules, used) => {
  // The rules of a row replace the defaults of `siteWith`. The order is for delivery at branch
  // "b", so the rows on modes and branches are judged against these two.
  expect(isUsed(run({ promos: [percent(10, rules)], customers: [[line('drinks', 5)]] }))).toBe(used)
})

// Both ends are whole days of the branch, the last included. 04:59 UTC on the 4th is still 23:59
// on the 3rd in New York, so that row runs; a start at 05:00 UTC is midnight of the 4th and comes
// too late. A missing or empty end leaves that side open, while text that is no date keeps the
// promotion from running.
test.each([
  ['2027-03-03', '2027-03-03', true],
  ['2027-03-03T00:00:00', '2027-03-03 00:00:00', true],
  ['2027-03-04', '2027-03-09', false],
  ['2027-03-01', '2027-03-02', false],
  // Midnight of the branch.
  ['2027-03-03T05:00:00Z', '2027-03-03T00:00:00-05:00', true],
  ['2027-03-04T04:59:00Z', '2027-03-04T04:59:00Z', true],
  ['2027-03-04T05:00:00Z', '2027-03-09T05:00:00Z', false],
  [undefined, '', true],
  ['2027-03-04', undefined, false],
  ['soon', undefined, false],
  [undefined, 'soon', false],
])(
  'a promotion from %s to %s follows the calendar of the branch, wherever the customer is',
  (date_from, date_to, used) => {
    const days = [{ day: 3, enabled: 'true' as const }]
    const availability = { mode: 'custom' as const, values: [{ date_from, date_to, days }] }
    const order = orderOf({ customers: [[line('drinks', 5)]] })
    // A spy in place of a plain function, so that the test can tell a promotion that doesn't run
    // from one that failed: both leave the order without an entry.
    const log = vi.fn<PromoSite['log']>()
    const site = siteWith({ promos: [percent(10, { availability })], customers: [[line('drinks', 5)]], log })
    // 17:00 UTC is noon in New York on that day. Moment and clock are replaced together, so the
    // result doesn't depend on the time zone of the machine.
    const calendar = { now: new Date('2027-03-03T17:00:00Z'), clock: (at: Date) => partsIn('America/New_York', at) }
    applyPromotions(order, { ...site, ...calendar })
    expect(isUsed(order)).toBe(used)
    // The page asks the same outside of a pass, where an error would keep the order from being judged.
    expect(log).not.toHaveBeenCalledWith('E', expect.anything())
  },
)

// Limits include their own value: a subtotal of 20 passes both a minimum and a maximum of 20.
// `applyOn` of the minimum also says whose subtotal the maximum is for, so a maximum without it
// has no effect.
test.each<[string, PromoRestrictions, Partial<Setting>, used: boolean]>([
  ['a subtotal that just reaches the minimum', { min_amount: { applyOn: 'cart', value: '20' } }, {}, true],
  ['one that does not', { min_amount: { applyOn: 'cart', value: 20.01 } }, {}, false],
  ['a minimum that is turned off', { min_amount: { applyOn: 'disabled', value: 50 } }, {}, true],
  ['a subtotal at the maximum', { min_amount: { applyOn: 'cart' }, max_amount: { value: 20 } }, {}, true],
  ['one above it', { min_amount: { applyOn: 'cart' }, max_amount: { value: 19 } }, {}, false],
  ['a maximum of nobody in particular', { max_amount: { value: 1 } }, {}, true],
  ['no customer with the minimum', { min_amount: { applyOn: 'customer', value: 16 } }, {}, false],
  ['a first order of a visitor', { firstorderonly: 'true' }, {}, true],
  ['a guest', { firstorderonly: 'true' }, { cart: { guestInfos: {} } }, false],
  [
    'a second order',
    { firstorderonly: 'true' },
    { user: { id: 'u', stats: { orders: { total: { completed: 1 } } } } },
    false,
  ],
  ['a flag that says false', { firstorderonly: 'false' }, { cart: { guestInfos: {} } }, true],
  ['a second use', { onetimeperaccount: 'true' }, { user: { stats: { usedPromos: { p0: 1 } } } }, false],
  ['use of another promotion', { onetimeperaccount: 'true' }, { user: { stats: { usedPromos: { p1: 1 } } } }, true],
])('restrictions: %s', (_, restrictions, more, used) => {
  // Subtotals of 5 and 15, together 20. A minimum of 16 for each customer is therefore missed by
  // both, although the cart as a whole exceeds it.
  const customers = [[line('drinks', 5)], [line('drinks', 5), line('pizzas', 10)]]
  expect(isUsed(run({ promos: [percent(10, { restrictions })], customers, ...more }))).toBe(used)
})

test('who is below the minimum of each customer gets nothing, while the others do', () => {
  const promos = [percent(10, only({ min_amount: { applyOn: 'customer', value: 10 } }))]
  // One customer is just below the minimum and one exactly on it: 9 gets nothing, 10 gets 10%,
  // which is 1.
  const order = run({ promos, customers: [[line('drinks', 9)], [line('drinks', 10)]] })
  expect(given(order).customers).toEqual([{}, { p0: 1 }])
})

// The number of units has to be a multiple: 5 doesn't fit 2, 4 does, even when the 2 is text. With
// tiers it is enough that one fits, as 5 does for 5 but not for 3. Without a number nothing fits.
test.each([
  [5, { qty: 2 }, false],
  [4, { qty: '2' }, true],
  [5, { qty: 2, values: [{ qty: 3 }, { qty: 5 }] }, true],
  [4, {}, false],
])('%i units of a category where the number has to fit %j', (count, options, used) => {
  // Covers drinks alone, so the pizza in the order must not be counted: five drinks and a pizza
  // would make six, which fits 2.
  const promo = percent(10, { ...covering('drinks'), ...only({ countrequired: 'true' }) })
  // Adds to the options that `percent` has just made for this row, so other rows aren't touched.
  Object.assign(promo.options!, options)
  expect(isUsed(run({ promos: [promo], customers: [[line('drinks', 5, count), line('pizzas', 9)]] }))).toBe(used)
})

// The last value tells whether the order is held up. Three drinks are one too many for pairs and
// block it. Where the promotion can't apply for another reason, such as a minimum, a missing code
// or an earlier order, the customer isn't held up by it. With one size required, one size with a
// fitting number is enough: three large and two medium pass, three large and one medium don't.
test.each<[string, Rules, Partial<Setting>, blocked: boolean]>([
  ['a number that makes no pairs', pairs({ mustPromo: 'true' }), {}, true],
  [
    'two customers who make a pair',
    pairs({ mustPromo: 'true' }),
    { customers: [[line('drinks', 2)], [line('drinks', 2)]] },
    false,
  ],
  ['nothing that it covers', { ...pairs({ mustPromo: 'true' }), ...covering('pizzas') }, {}, false],
  ['a type without a number', { ...bundle(4, 5), ...only({ mustPromo: 'true' }) }, {}, false],
  ['a tier that has no number', { type: 'xaty', options: {}, ...only({ mustPromo: 'true' }) }, {}, false],
  [
    'a minimum that is not reached',
    pairs({ mustPromo: 'true', min_amount: { applyOn: 'cart', value: 100 } }),
    {},
    false,
  ],
  [
    'a customer below the minimum beside one who makes a pair',
    pairs({ mustPromo: 'true', min_amount: { applyOn: 'customer', value: 4 } }),
    { customers: [[line('drinks', 2)], [line('drinks', 2, 2)]] },
    false,
  ],
  [
    'a customer who has ordered before',
    pairs({ mustPromo: 'true', firstorderonly: 'true' }),
    { cart: { guestInfos: {} } },
    false,
  ],
  [
    'a code that the customer lacks',
    pairs({ mustPromo: 'true', promo_code: { enabled: 'true', codes: [] } }),
    {},
    false,
  ],
  [
    'a pair of one size among odd ones',
    pairs({ mustPromo: 'true', samesizeonly: 'true' }),
    { customers: [[line('drinks', 2, 3, lg), line('drinks', 2, 2, md)]] },
    false,
  ],
  [
    'no pair of one size',
    pairs({ mustPromo: 'true', samesizeonly: 'true' }),
    { customers: [[line('drinks', 2, 3, lg), line('drinks', 2, 1, md)]] },
    true,
  ],
])('a promotion that has to be used, with %s', (_, promo, more, blocked) => {
  // Three drinks at 2 unless the row brings customers of its own, so the rows without them differ
  // by promotion and cart alone.
  const order = run({ promos: [promo], customers: [[line('drinks', 2, 3)]], ...more })
  // Compared with `toBe`, so an order that isn't held up has to say `false`; leaving the field out
  // would fail.
  expect(order.cartBlocksBtns).toBe(blocked)
  // A promotion that holds up the order must not give anything either, not even for the two of
  // three units that would make a pair.
  if (blocked) expect(given(order).customers).toEqual([{}])
})

test('a declined promotion leaves nothing behind, and the next one gets the items', () => {
  // Three units of one size don't come out even, so the first promotion is declined although two
  // of them would pair. Had it kept hold of a unit, the second could not take 10% of all three: 15
  // gives 1.5.
  const tried = { ...pairs({ samesizeonly: 'true', mustPromo: 'true' }), ...covering('drinks') }
  const customers = [[line('drinks', 5, 3, lg)]]
  expect(given(run({ promos: [tried, percent(10)], customers }))).toEqual({
    lines: [['p1 1.5']],
    customers: [{ p1: 1.5 }],
    cart: { p1: 1.5 },
  })
})

test('a promotion that fails costs itself alone', () => {
  const errors: unknown[] = []
  // Keeps entries of level "E" alone, because other levels may be logged in a pass that goes well.
  const log = (level: string, entry: unknown): void => void (level === 'E' && errors.push(entry))
  // Breaks while its categories are read, whereas the next one has a type that nobody handles. Two
  // different failures in front of a sound promotion show that the pass goes on after either.
  const broken = percent(10, { categories: null as never })
  const unknown = { type: 'gift' } as never
  const order = run({ promos: [broken, unknown, percent(10)], customers: [[line('drinks', 5)]], log })
  expect(amounts(order.promos)).toEqual({ p2: 0.5 })
  expect(errors).toHaveLength(2)
})

/**
 * An amount of 5 that needs a code. "FIVE" has no value of its own and gives those 5, "Eight"
 * gives 8 from a subtotal of 40, and "OLD" is turned off. What is passed in replaces whole fields,
 * so `restrictions` given here would remove the codes.
 */
const coded = (more: Partial<PromoRules> = {}): Rules =>
  off(5, {
    ...only({
      promo_code: {
        enabled: 'true',
        codes: [
          { value: 'FIVE', enabled: 'true' },
          { value: 'Eight', enabled: 'true', discount: '8', minamnt: 40 },
          { value: 'OLD', enabled: 'false', discount: 9 },
        ],
      },
    }),
    ...more,
  })
/**
 * Filed under the id of the promotion, as the cart keeps a code that has been accepted.
 * `validated` is text, and 'false' doesn't count as accepted.
 */
const entered = (code: string): Partial<Cart> => ({ code_promo: { p0: { code, promo: 'p0', validated: 'true' } } })
/**
 * Takes the amount off the cart, which leaves the items without an entry.
 */
const staysFree = { options: { type: 'amnt', value: 5, discountApplyOn: 'cart' } } as const

// Upper and lower case make no difference: "five" and "EIGHT" both match. At 40 the second code
// reaches its minimum and gives 8; at 39 the promotion falls back to its own 5 and still counts.
test.each<[string, Partial<PromoRules>, Partial<Cart>, price: number, discount?: number]>([
  ['none', {}, {}, 40],
  ['one that was not accepted', {}, { code_promo: { p0: { code: 'FIVE', promo: 'p0', validated: 'false' } } }, 40],
  ['one without a value of its own', {}, entered('five'), 40, 5],
  ['one with a value of its own', {}, entered('EIGHT'), 40, 8],
  ['the same on the cart', staysFree, entered('eight'), 40, 8],
  ['the same below its minimum', staysFree, entered('eight'), 39, 5],
  ['one that the merchant has withdrawn', {}, entered('OLD'), 40],
])('the code of a promotion: %s', (_, more, cart, price, discount) => {
  const setting = { promos: [coded(more)], customers: [[line('drinks', price)]], cart }
  const order = run(setting)
  expect(order.promos?.p0?.discount).toBe(discount)
  // Without a discount this expects `undefined`, otherwise the code as the customer typed it and
  // not as the record spells it.
  expect(order.promos?.p0?.codePromo).toBe(discount && cart.code_promo?.p0?.code)
  // Runs on the order that already carries the promotions, with a site built from the same
  // setting.
  checkCodes(order, siteWith(setting))
  // A discount on the cart is worked out with the code, but isn't expected among the valid ones
  // here. Those rows are told apart by bringing `options` of their own.
  const isListed = !!discount && !('options' in more)
  // Lower case on both sides, since the record may spell a code in another way than the customer.
  // If the promotion weren't listed at all this would be `undefined`, which doesn't equal an empty
  // list: codes must be listed even when none is valid.
  const valid = order._codes?.p0?.filter(({ validated }) => validated).map(({ value }) => value.toLowerCase())
  expect(valid).toEqual(
    isListed && cart.code_promo?.p0?.code !== 'OLD' ? [cart.code_promo!.p0!.code.toLowerCase()] : [],
  )
})

test('codes of promotions that concern nothing in the order are not listed', () => {
  // The code belongs to a promotion on pizzas and the order holds a drink, so the customer isn't
  // shown a code that could do nothing for him.
  const setting = { promos: [coded(covering('pizzas'))], customers: [[line('drinks', 5)]] }
  const order = run(setting)
  checkCodes(order, siteWith(setting))
  expect(order._codes).toEqual({})
})

test('a line shows what is saved on it, whatever its entry says', () => {
  const half = line('pizzas', 5, 1, { ...lg, halfnhalf: { id: 'x', unitprice: 5 } })
  // In all three the entry of the first line says 10, but what is saved there differs: 6 because
  // the drink costs no more, 20 because two of its units are free in two pairs, and 5 because a
  // half-and-half is free by its own price.
  const settings: Setting[] = [
    { promos: [off(10)], customers: [[line('drinks', 6)], [line('drinks', 6)]] },
    { promos: [pairs()], customers: [[line('drinks', 10, 3), line('drinks', 20), line('drinks', 15)]] },
    { promos: [pairs({ samesizeonly: 'true' })], customers: [[half, line('pizzas', 12, 1, lg)]] },
  ]
  expect(settings.map((setting) => savingOf(run(setting).customers[0]!.items[0]!))).toEqual([6, 20, 5])
})

test('free delivery is worth the fee, and needs its code where it has one', () => {
  // The fee of 4 that `orderOf` sets is what free delivery is worth below.
  const customers = [[line('drinks', 5)]]
  expect(run({ promos: [{ type: 'freeDeliv' }], customers })).toMatchObject({
    freeDelivery: true,
    promos: { p0: { discount: 4, type: 'freeDeliv' } },
  })
  // Without a fee delivery is still marked as free, but no promotion is entered, as there is
  // nothing to save.
  const free = run({ promos: [{ type: 'freeDeliv' }], customers, cart: { deliveryFees: 0 } })
  expect(free).toMatchObject({ freeDelivery: true, promos: {} })
  // `type` comes after the spread and turns the amount with codes into free delivery. The cart has
  // no code, so the mark must be missing altogether.
  expect(run({ promos: [{ ...coded(), type: 'freeDeliv' }], customers }).freeDelivery).toBeUndefined()
  // It isn't used up by a parcel, whose carrier is paid all the same.
  const parcel = run({ promos: [{ type: 'freeDeliv' }], customers, sendsParcels: true })
  expect([parcel.freeDelivery, parcel.promos]).toEqual([undefined, {}])
})

test('a free product goes with the first large item that is free, or with each', () => {
  // Limited to large items. Left out, `onetimeperorder` means once for the order; it takes an
  // explicit 'false' to give the product with each large item.
  const gift = (options: PromoRules['options'], onetimeperorder?: PromoFlag): Rules => ({
    type: 'freeWith',
    options,
    ...only({ onetimeperorder, specificSizes: { enabled: 'true', size: { lg: { enabled: 'true' } } } }),
  })
  const customers = [
    [line('drinks', 5, 1, lg), line('pizzas', 9, 1, md)],
    [line('pizzas', 9, 1, lg), line('pizzas', 8, 1, lg)],
  ]
  const products = ['cola', 'tea'].map((productid) => ({ productid }))
  // The amount off takes the large drink first and the other item of that customer is medium, so
  // the gift moves on to the second customer. It is worth 0 and yet has to be entered for him and
  // the cart.
  const once = run({ promos: [off(1), gift({ products })], customers })
  expect(given(once)).toEqual({
    lines: [
      ['p0 1', '-'],
      ['p1 0', '-'],
    ],
    customers: [{ p0: 1 }, { p1: 0 }],
    cart: { p0: 1, p1: 0 },
  })
  // With two products to pick from the choice is the customer's, so none may be filled in for him.
  expect(once.customers[1]!.items[0]).not.toHaveProperty('freeWithSelection')

  // Leaves "tea" as the one product on offer. With nothing to choose it is selected at once, on
  // each large item and not on the medium one.
  const each = run({ promos: [gift({ products: products.slice(1) }, 'false')], customers })
  expect(each.customers.flatMap(({ items }) => items.map((item) => item.freeWithSelection))).toEqual([
    'tea',
    undefined,
    'tea',
    'tea',
  ])

  // Here the product is named directly in the options and not in a list; `product` is what ends up
  // as `linkedProduct`.
  const linked = run({ promos: [gift({ productid: 'id', product: 'T1', productname: '' })], customers })
  expect(linked.customers[0]!.items[0]!.promo).toMatchObject({ type: 'freeWith', discount: 0, linkedProduct: 'T1' })
})

test('a percentage keeps off what counts in tiers and bundles that it is not compatible with', () => {
  // Two drinks reach the tier, and the cheaper one at 4 gets half off. The one at 6 counts towards
  // the tier without getting anything, and it is this line that the percentage may or may not
  // take.
  const tier: Rules = {
    type: 'xaty',
    options: { type: 'pct', values: [{ qty: 2, pqty: 1, value: 50 }] },
    ...covering('drinks'),
  }
  const customers = [[line('drinks', 4), line('drinks-tea', 6), line('pizzas', 10)]]
  // Runs the same order with another list of incompatible promotions and returns the lines alone,
  // where the difference shows.
  const without = (list: PromoRestrictions['incompatibleWith']): unknown =>
    given(run({ promos: [tier, percent(10, only({ incompatibleWith: list }))], customers })).lines
  // Without a list the drink at 6 gets its 10%, which is 0.6. Naming the type or the promotion
  // itself keeps the percentage off that drink, while the pizza, which has no part in the tier,
  // still gets 1. A list that is turned off changes nothing, even if its entries are on.
  expect(without(undefined)).toEqual([['p0 2', 'p1 0.6', 'p1 1']])
  expect(without({ types: { enabled: 'true', xaty: { enabled: 'true' } } })).toEqual([['p0 2', '-', 'p1 1']])
  expect(without({ promos: { enabled: 'true', p0: { enabled: 'true' } } })).toEqual([['p0 2', '-', 'p1 1']])
  expect(without({ promos: { enabled: 'false', p0: { enabled: 'true' } } })).toEqual([['p0 2', 'p1 0.6', 'p1 1']])
})
