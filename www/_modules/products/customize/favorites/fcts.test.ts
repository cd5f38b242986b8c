/*
 * Tests how the choices in a product form become a saved favourite and are read back, and what is
 * then made of them. The first test sends one form through saving and reading and compares the
 * result with what the form gives directly. The tables after it cover the starting quantity and
 * whether a favourite still answers all that its product asks; the last test lists the choices
 * that a product no longer offers.
 */
import { expect, test } from 'vitest'
import { choicesIn, extrasOf, inclusionsOf, type MakePart, type ProductForm } from '../rules/choices'
import { choicesOf } from '../rules/favorites'
import { builderIn, customizationIn, lacksChoice, lineOf, quantityOf, readFavorite, strayChoices } from './fcts'

const row = (id: string, more: object = {}): object => ({ id, selected: 'true', ...more })
/**
 * Keeps of a part only what the comparison needs; a quantity that is missing, zero or no number
 * counts as 1.
 */
const make: MakePart = (id, qty, options) => ({ id, qty: Number(qty) || 1, side: options?.side })

/**
 * Each count becomes one flavour in a group of its own: `flavours(2, 4)` gives 2 of `flavour 0` in
 * group 0 and 4 of `flavour 1` in group 1, 6 in all.
 */
const flavours = (...counts: number[]) => counts.map((qty, group) => ({ id: `flavour ${group}`, group, qty }))
const box = (byGroup = '0') => ({ partyCombo: { enabled: '1', byGroup: { enabled: byGroup } } }) as never

test('a product that was kept goes into the cart as its form has it', () => {
  // Holds the cases that could get lost on the way: an item that isn't selected, a dropdown left
  // at `choose_option`, and extras and inclusions nested in another choice.
  const form = {
    extras: {
      groups: [
        { items: [{ id: 'thin', selected: 'false' }] },
        {
          items: [
            row('bacon', { qty: '2', side: 'first' }),
            row('salad', { inclusions: { groups: [{ id: 'oil' }, { id: 'salt' }] } }),
          ],
        },
      ],
    },
    inclusions: {
      groups: [
        { selected: 'water' },
        { selected: 'choose_option' },
        {
          selected: 'soup',
          extras: { groups: [{ items: [row('cream', { side: 'both' })] }] },
          inclusions: { groups: [{ selected: 'bread' }] },
        },
      ],
    },
    halfnhalf: { customize: '1', selected: 'hawaii' },
  } as ProductForm
  const saved = customizationIn(form)
  expect(saved).toMatchObject({ secondHalf: 'hawaii', custom: true })
  // The server sends back what it was sent, or the text of it, or the text of a text.
  const data = { alias: 'Mine', data: JSON.stringify({ id: 'pizza', ...saved }) }
  // First an object whose `data` is text, then the text of that whole object, so that the inner
  // part is encoded twice.
  for (const sent of [data, JSON.stringify(data)]) {
    const { alias, choices } = readFavorite({ data: sent })!
    expect(alias).toBe('Mine')
    const [kept, chosen] = [choicesOf(choices), choicesIn(form)]
    // A side of `false` and one of `both` count as the same here, so the text is levelled before
    // the two are compared.
    const sides = (extras: unknown): unknown =>
      JSON.parse(JSON.stringify(extras).replaceAll('"side":false', '"side":"both"'))
    expect(sides(extrasOf(kept.extras, make))).toEqual(sides(extrasOf(chosen.extras, make)))
    expect(inclusionsOf(kept.inclusions, make)).toEqual(inclusionsOf(chosen.inclusions, make))
    expect(kept.halfnhalf).toEqual(chosen.halfnhalf)
    // The group whose only item wasn't selected stays as an empty list, so the later groups keep
    // their positions; the quantity `'2'` has become a number.
    expect(lineOf(choices)).toMatchObject({ extras: [[], [{ id: 'bacon', qty: 2, side: 'first' }, { id: 'salad' }]] })
  }
  // Text that can't be parsed gives undefined instead of throwing.
  expect(readFavorite({ data: 'no JSON' })).toBeUndefined()
})

test.each([
  [
    'nothing is chosen',
    { extras: { groups: [{ items: [{ id: 'ham', selected: 'false' }] }] } },
    { _extras: [], custom: true },
  ],
  ['there is nothing to choose', {}, { _extras: false, _inclusions: false, secondHalf: false, custom: false }],
])('where %s', (_, form, expected) => {
  // The empty list and `false` have to stay apart: `addFavorite` refuses the first and lets the
  // second pass.
  expect(customizationIn(form)).toMatchObject(expected)
})

test('a builder is kept as lists of ids, also where one is chosen from a dropdown', () => {
  // One group with ticked items and two dropdowns, of which `-1` has nothing chosen. That one
  // still yields an empty list, which keeps the groups in their places.
  const groups = [{ items: [row('kale'), { id: 'rice', selected: 'false' }] }, { selected: 'oil' }, { selected: '-1' }]
  expect(builderIn({ steps: [{ groups }] })).toEqual({
    steps: [{ groups: [{ items: ['kale'] }, { items: ['oil'] }, { items: [] }] }],
  })
})

// Each row gives the saved choices, the product as it is now and the expected quantity. Flavours
// of 2 and 4 add up to 6, but where each group is counted by itself, 6 and 6 stay 6 and don't make
// 12.
test.each([
  ['as it was saved', { qty: 3 }, {}, 3],
  ['one that does not say', {}, {}, 1],
  ['below the minimum of now', { qty: 3 }, { minQty: 4 }, 4],
  ['a box of as many flavours', { _extras: flavours(2, 4) }, { extras: box(), minQty: 6 }, 6],
  ['a box with as many in each group', { _extras: flavours(6, 6) }, { extras: box('1') }, 6],
])('a favourite starts with %s', (_, choices, product, qty) => {
  expect(quantityOf({ id: 'p', ...choices }, product)).toBe(qty)
})

const on = { enabled: '1' } as const
/**
 * The crust stands in the second group, so a saved crust has to carry `group: 1`.
 */
const crusts = {
  extras: {
    ...on,
    groups: [
      { type: 'multiple', items: ['ham'] },
      { type: 'mandatory', items: ['thin'] },
    ],
  },
}
/** Two lists of crusts, of which one crust is chosen. */
const crustsInTwo = {
  extras: {
    ...on,
    consolidatedGroups: { ...on, groups: [{ type: 'mandatory' }] },
    groups: [
      { type: 'mandatory', items: ['thin'], consolidatedGroup: '1' },
      { type: 'mandatory', items: ['thick'], consolidatedGroup: '1' },
      { type: 'multiple', items: ['ham'], consolidatedGroup: 'none' },
    ],
  },
}
/**
 * The ids match those that `flavours` makes, so its choices count as offered.
 */
const flavoursOf = { ...on, groups: [{ items: ['flavour 0'] }, { items: ['flavour 1'] }], ...(box() as object) }
/**
 * The first step takes one or two items, the second needs its oil.
 */
const salad = {
  mustCustomize: '1',
  builder: {
    ...on,
    steps: [
      { groups: [{ type: 'multiple', limits: { lower: '1', upper: '2' }, items: [{ id: 'kale' }, { id: 'egg' }] }] },
      { groups: [{ type: 'mandatory', items: [{ id: 'oil' }] }] },
    ],
  },
}
/**
 * Each argument becomes a step with a single group, so `put(['kale'], ['oil'])` has two steps.
 */
const put = (...steps: string[][]) => ({ builder: { steps: steps.map((items) => ({ groups: [{ items }] })) } })
/**
 * The first group offers nothing and so asks for nothing; a saved empty id only holds its place,
 * and `cola` answers the second.
 */
const drinks = { inclusions: { ...on, groups: [{ items: [] }, { items: ['cola'] }] } }
// The last column is true where the customer has to be asked. Saved steps must match the two of
// `salad` in number as well as in content: one step or three are both lacking. Flavours of 2 and 4
// fill a box of 6 but not one of 12.
test.each<[string, object, object, boolean]>([
  ['a soup', {}, {}, false],
  ['a pizza without its crust', crusts, { _extras: [{ id: 'ham', group: 0 }] }, true],
  ['a pizza on a crust', crusts, { _extras: [{ id: 'thin', group: 1 }] }, false],
  ['a pizza on a crust of two lists', crustsInTwo, { _extras: [{ id: 'thick', group: 1 }] }, false],
  ['a pizza without any of them', crustsInTwo, { _extras: [{ id: 'ham', group: 2 }] }, true],
  ['a menu without its drink', drinks, {}, true],
  ['a menu with its drink', drinks, { _inclusions: [{ id: '' }, { id: 'cola' }] }, false],
  ['a box without flavours', { extras: { partyCombo: on } }, { _extras: [] }, true],
  ['a salad that is put together step by step', { builder: on }, {}, true],
  ['a salad as it was put together', { builder: on }, { builder: { steps: [] } }, false],
  ['a salad whose steps are done', salad, put(['kale', 'egg'], ['oil']), false],
  ['a salad that has got a step since', salad, put(['kale']), true],
  ['a salad with what its step no longer offers', salad, put(['rice'], ['oil']), true],
  ['a salad that has lost a step', salad, put(['kale'], ['oil'], ['bread']), true],
  ['a box of as many flavours', { extras: flavoursOf, minQty: 6 }, { _extras: flavours(2, 4) }, false],
  ['a box that is larger now', { extras: flavoursOf, minQty: 12 }, { _extras: flavours(2, 4) }, true],
  ['what has to be chosen', { mustCustomize: '1' }, {}, true],
])('a favourite is asked about before it is ordered if something is missing: %s', (_, product, choices, isLacking) => {
  expect(lacksChoice({ id: 'a', ...choices }, product)).toBe(isLacking)
})

test('what a product no longer offers is told of a favourite', () => {
  // Ham, cola and the half `hawaii` are on offer, so only `brie` and `beer` are strays; the empty
  // id is no choice and is never told.
  const choices = {
    id: 'a',
    _extras: ['ham', 'brie'].map((id) => ({ id, group: 0 })),
    _inclusions: [{ id: '' }, { id: 'beer' }],
    secondHalf: 'hawaii',
  }
  const halfnhalf = { enabled: '1' as const, items: [{ id: 'hawaii' }] }
  const offers = { ...crusts, ...drinks, halfnhalf } as never
  expect(strayChoices(choices, offers)).toEqual(['brie', 'beer'])
  // Without a product nothing is on offer, so each real choice is a stray, in the order extras,
  // inclusions, second half.
  expect(strayChoices(choices)).toEqual(['ham', 'brie', 'beer', 'hawaii'])
})
