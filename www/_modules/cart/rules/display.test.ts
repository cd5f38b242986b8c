// @vitest-environment node
import { expect, test } from 'vitest'
import type { CartCustomer, CartItem, ProductRecord } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { CustomizeFlags } from '../../products/fcts'
import type { CartPart } from '../protocol'
import { isOwnChoice, productsIn } from './chosenParts'
import { displayCopy, shareFee } from './display'
import { fileLine } from './lines'

/**
 * Prices and stock that the expectations below rely on: ham at 2 and olives at 3 give the amounts
 * of the parts inside an inclusion, and the box has 4 units for a wanted 6.
 */
const products: Record<string, Partial<ProductRecord>> = {
  pizza: { price: { Carryout: 10 } },
  ham: { price: { Carryout: 2 } },
  olives: { price: { Carryout: 3 } },
  gone: { isAvailable: false },
  box: { extras: { partyCombo: { enabled: '1' } } as never, stock: { units: 4, action: 'notify' } },
}
/**
 * The spread comes last so that `gone` can override the default availability. An id that isn't
 * listed gives undefined, which displayCopy takes for a product still awaited and so doesn't
 * report as unavailable.
 */
const product = (id = ''): ProductRecord | undefined =>
  products[id] && ({ id, defaultname: id, isAvailable: true, ...products[id] } as ProductRecord)
/**
 * The cart needs a branch here: without one, displayCopy calls everything available and the tests
 * of missing products would prove nothing.
 */
const records = (stock?: number) => ({
  cart: { branch: 'b' } as never,
  options: { stocks: { enabled: '1' as const } },
  branch: { id: 'b', configs: { pos: { stockunits: { enabled: '1' as const } } } },
  // Compared with undefined, not by truthiness, so that a stock of 0 still reaches the record.
  product: (id?: string) =>
    id === 'pizza' && stock !== undefined
      ? { ...product(id)!, stock: { units: stock, action: 'notify' as const } }
      : product(id),
  price: (id: string) => Number(product(id)?.price?.Carryout ?? 0),
})
const part = (id: string, fields: Partial<CartPart> = {}): CartPart => ({ id, qty: 1, side: 'both', ...fields })
/**
 * Gives the view of the whole customer, so that a test can read `hasUnavailableItem` as well as
 * the line. An `id` in the argument replaces the pizza.
 */
const show = (item: Partial<CartItem>, stock?: number) =>
  displayCopy([{ crow: 0, items: [{ id: 'pizza', qty: 1, ...item }] }], records(stock))[0]!

test.each<[string, Partial<CartItem>, boolean]>([
  ['as it comes, with the crust that the form has chosen', { extras: [[part('classic')], []] }, false],
  ['with another crust', { extras: [[part('thin')], []] }, true],
  ['with an olive', { extras: [[part('classic')], [part('olives')]] }, true],
  ['with another half', { halfnhalf: { id: 'hawaii', extras: false } }, true],
  ['with nothing in it', { inclusions: [false] }, false],
  ['with a drink', { inclusions: [false, part('cola') as never] }, true],
])('a pizza %s', (_name, fields, isOwn) => {
  // The groups stand in the same order as the item's `extras`: the crust first, then the toppings.
  const groups = [
    { type: 'mandatory', items: [{ id: 'classic' }, { id: 'thin' }] },
    { type: 'multiple', items: [{ id: 'olives' }] },
  ]
  // `customized` is true in every row, including those that expect false, so the flag alone can't
  // decide the answer.
  const item = { id: 'pizza', qty: 1, customized: true, ...fields }
  expect(isOwnChoice(item, { extras: { enabled: '1', groups } as never })).toBe(isOwn)
})

test('an item with everything that can be chosen for it', () => {
  const source: CartItem = {
    id: 'pizza',
    price: 1.5,
    extras: [[part('ham', { side: 'first', price: 1.5, inclusions: ['olives'] })], [part('olives', { qty: 2 })]],
    halfnhalf: { id: 'pizza', customized: true },
    inclusions: [
      part('ham') as never,
      false,
      {
        selected: 'olives',
        extras: [[part('ham', { side: 'second', half: 'olives' }), part('ham', { side: 'first' })]],
        inclusions: [part('ham') as never],
      },
    ],
    builder: {
      steps: [
        {
          groups: [
            { items: [], selected: 'ham' },
            { items: [part('ham')], selected: 'ham' },
          ],
        },
      ],
    },
  }
  // Taken before the call, since comparing the source with itself afterwards would hide a change
  // made in place.
  const before = structuredClone(source)
  const [item] = displayCopy([{ crow: 0, items: [source] }], records())[0]!.items
  // The empty second inclusion is skipped but keeps its place: the groups are numbered 1 and 3,
  // and the latter has `item_row` 2. Inside it, ham with `half: 'olives'` shows the olives' 3, and
  // ham on the first half shows 1, half of its 2. These amounts stay numbers, while the item's own
  // extras are written as text, such as '1.50'.
  expect(item).toMatchObject({
    price: '1.50',
    unitprice: '0.00',
    customized: true,
    halfnhalf: { unitprice: '0.00', extras: false },
    extras: {
      groups: [
        {
          grow: 0,
          items: [{ price: '1.50', left: true, full: false, right: false, inclusions: [{ name: 'olives' }] }],
        },
        { grow: 1, items: [{ price: '0.00', full: true, multiple: true }] },
      ],
    },
    inclusions: {
      groups: [
        { grow: 1, selected: { id: 'ham', extras: [], inclusions: [] } },
        {
          grow: 3,
          selected: {
            id: 'olives',
            item_row: 2,
            extras: [
              { label: 'vimo.datas.products.olives.extras.groups.0.label', items: [{ price: 3 }, { price: 1 }] },
            ],
            inclusions: [{ label: 'vimo.datas.products.olives.inclusions.groups.0.label', selected: { id: 'ham' } }],
          },
        },
      ],
    },
    // The choice of a dropdown shows once, whether it stands among the products already or not.
    builder: { steps: [{ groups: [{ items: [{ id: 'ham', unitprice: 2 }] }, { items: [{ id: 'ham' }] }] }] },
  })
  expect(source).toEqual(before)
  // What has no groups becomes false rather than an empty list.
  expect(show({})).toMatchObject({ items: [{ extras: false, halfnhalf: false, inclusions: false, builder: false }] })
  // Only then does the page say what was left out.
  expect(show({ customized: false, itemSummary: { excluded: ['ham'] } }).items[0]!.customized).toBe(true)
})

// Each row puts `gone` at another depth of the item, because a branch of the view that didn't ask
// about its parts would let the order pass unnoticed.
test.each<[string, Partial<CartItem>]>([
  ['the product', { id: 'gone' }],
  ['an extra', { extras: [[part('gone')]] }],
  ['what is inside an extra', { extras: [[part('ham', { inclusions: ['gone'] })]] }],
  ['an inclusion', { inclusions: [{ selected: 'gone' }] }],
  ['an extra of an inclusion', { inclusions: [{ id: 'ham', extras: [[part('gone')]] }] }],
  ['the second half', { halfnhalf: { id: 'gone', customized: true } }],
  ['a choice of the builder', { builder: { steps: [{ groups: [{ items: [part('ham'), part('gone')] }] }] } }],
  [
    'what is inside such a choice',
    { builder: { steps: [{ groups: [{ items: [part('ham', { inclusions: [{ id: 'gone' }] })] }] }] } },
  ],
])('the customer is told when %s can’t be had', (_what, item) => {
  // Whether it can be had is asked anew before each order.
  expect(productsIn([{ id: 'pizza', ...item }])).toContain('gone')
  expect(show(item).hasUnavailableItem).toBe(true)
  // The plain pizza is the counterpart: it shows that the flag isn't simply set for everybody.
  expect(show({}).hasUnavailableItem).toBe(false)
})

test('each customer can copy to the others', () => {
  const customers: CartCustomer[] = [
    { crow: 0, items: [], name: 'Ann' },
    { crow: 1, items: [] },
  ]
  // The list names the customer himself too, but disabled, hence the diagonal of true.
  expect(displayCopy(customers, records()).map(({ custList }) => custList.map(({ disabled }) => disabled))).toEqual([
    [true, false],
    [false, true],
  ])
})

test.each([
  ['odd cents', 10, ['13.33', '13.33', '13.33'], [13.33, 13.34, 13.33]],
  ['a half cent', 9.99, ['15.00', '15.00'], [15, 14.99]],
  ['somebody who has chosen nothing', 12.58, ['14.19', '0.00', '14.19'], [16.29, 0, 16.29]],
])('what people read adds up to what is charged for a delivery: %s', (_name, fee, totals, shown) => {
  // Whoever has a total of zero gets no items, since shareFee finds those who pay by their items
  // and not by their totals.
  const people = totals.map((total, crow) => ({ crow, total, items: toNumber(total) ? [{ id: 'pizza', qty: 1 }] : [] }))
  const views = displayCopy(people, records())
  // Changes the views in place, after displayCopy has turned the totals from text into numbers.
  shareFee(views, fee, {})
  expect(views.map(({ total }) => total)).toEqual(shown)
})

// A stock of 0 sets no maximum here and leaves the quantity alone, just like a stock that isn't
// given.
test.each([
  [2, 3, { qty: 2, max: 2 }],
  [5, 3, { qty: 3, max: 5 }],
  [0, 3, { qty: 3, max: undefined }],
  [undefined, 3, { qty: 3, max: undefined }],
])('with %s in stock, %s wanted', (stock, qty, shown) => {
  const source: CartItem = { id: 'pizza', qty }
  const [item] = displayCopy([{ crow: 0, items: [source] }], records(stock))[0]!.items
  expect({ qty: item!.qty, max: item!.max }).toEqual(shown)
  // The quantity is the one thing that displayCopy writes back to its source, so that the order
  // sent matches what is shown.
  expect(source.qty).toBe(shown.qty)
})

test('a box keeps as many pieces as flavours were chosen for, whatever the stock', () => {
  // Six wanted of a box with 4 units: the source is given the quantity of the view, not the
  // maximum, so both stay at 6.
  const source: CartItem = { id: 'box', qty: 6 }
  expect([displayCopy([{ crow: 0, items: [source] }], records())[0]!.items[0]!.qty, source.qty]).toEqual([6, 6])
})

const combo = { partyCombo: 1 } as CustomizeFlags
const plain: CartItem = { id: 'pizza', divisionid: 'pizzas', customized: false, qty: 2 }
const withHam = (fields: Partial<CartPart> = {}): CartItem => ({ ...plain, extras: [[part('ham', fields)]] })
// The number is how many lines remain: 1 when the second was added to the first, 2 when it stands
// apart. Names, prices, a false `half` and a side of "both" don't tell lines apart, but
// `customized: 0` does differ from false, as the key compares their JSON.
test.each<[string, CartItem, CartItem, number]>([
  ['the same product', plain, plain, 1],
  ['one that has been priced', withHam({ side: 'first', half: false }), withHam({ side: 'first', price: 2 }), 1],
  ['the same in another language', withHam({ name: 'Ham' }), withHam({ name: 'Jambon' }), 1],
  ['another extra', withHam(), { ...plain, extras: [[part('olives')]] }, 2],
  ['twice the extra', withHam(), withHam({ qty: 2 }), 2],
  ['the extra on one half', withHam(), withHam({ side: 'first' }), 2],
  ['without nuts', plain, { ...plain, itemSummary: { excluded: ['nuts'] } }, 2],
  ['a box whose extras make up its quantity', withHam(), { ...withHam(), customizable: combo }, 2],
  ['built in another way', plain, { ...plain, customized: 0 }, 2],
])('a line beside %s', (_what, one, other, lines) => {
  // Copied, because fileLine raises the quantity of the line it finds and `plain` is shared
  // between rows.
  const items = [structuredClone(one)]
  const holder = fileLine(items, structuredClone({ ...other, qty: '-3' }))
  expect(items).toHaveLength(lines)
  // Compares by identity: the returned line has to be the very object in the list, not an equal
  // copy.
  expect(items).toContain(holder)
  // Merged, '-3' counts as 3 units, so 2 + 3 = 5. A line filed as new keeps its quantity as it
  // came.
  expect(holder.qty).toBe(lines === 1 ? 5 : '-3')
})

test('each line has the row in which it stands, whatever row it had when it was last priced', () => {
  // Rows 4 and 2 match no place below, and the same object stands in three places, so the right
  // rows can only come from the position.
  const line = { id: 'pizza', qty: 1, crow: 4, irow: 2 }
  const rows = displayCopy(
    [
      { crow: 3, items: [line, line] },
      { crow: 3, items: [line] },
    ],
    records(),
  )
  expect(rows.map(({ crow, items }) => [crow, ...items.map((item) => [item.crow, item.irow])])).toEqual([
    [0, [0, 0], [0, 1]],
    [1, [1, 0]],
  ])
})
