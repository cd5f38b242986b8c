/*
 * Follows a customer's choice from the fields of a form, or from a saved favourite, to the parts
 * of a cart item. Both sources are brought into one shape, which the same functions then turn into
 * parts through the make function handed to them. Completing an item and pricing a builder are
 * checked separately.
 */
import { expect, test } from 'vitest'
import type { CartItem } from '../../../../core/records'
import { builtFrom, choicesIn, complete, extrasOf, inclusionsOf, type MakePart } from './choices'
import { choicesOf } from './favorites'

/**
 * Each part costs 1.5 unless the options, which are spread last, say otherwise.
 */
const make: MakePart = (id, qty = 1, options) => ({ id, qty, unitprice: 1.5, ...options })
/**
 * Selected is the text 'true' and not a boolean, as in the rows with 'false' that must be dropped.
 */
const row = (id: string, fields: object = {}): object => ({ id, selected: 'true', ...fields })

test('what was ticked in a form becomes parts, each in its own group', () => {
  const chosen = choicesIn({
    extras: {
      groups: [
        { items: [{ id: 'ham', selected: 'false' }] },
        undefined,
        {
          items: [
            row('olives', { qty: '2', side: 'first' }),
            undefined,
            row('salad', { inclusions: { groups: [{ id: 'oil' }, { id: 'choose_option' }, { id: 'salt' }] } }),
          ],
        },
      ],
    },
    inclusions: {
      groups: [{ selected: 'water' }, { selected: '' }, { selected: 'soup', extras: { groups: [[row('cream')]] } }],
    },
    halfnhalf: { customize: '0', selected: 'hawaii' },
  })
  // Ham is not ticked and the second group is undefined; both leave an empty list, so the olives
  // keep place 2. Inside a group a missing row closes up, and choose_option yields no part.
  expect(extrasOf(chosen.extras, make)).toEqual([
    [],
    [],
    [
      expect.objectContaining({ id: 'olives', qty: '2', side: 'first' }),
      expect.objectContaining({
        id: 'salad',
        inclusions: [expect.objectContaining({ id: 'oil' }), expect.objectContaining({ id: 'salt' })],
      }),
    ],
  ])
  // A group with nothing selected stays as false, so that the soup keeps its place.
  expect(inclusionsOf(chosen.inclusions, make)).toEqual([
    expect.objectContaining({ id: 'water' }),
    false,
    expect.objectContaining({ selected: 'soup', extras: [[expect.objectContaining({ id: 'cream' })]] }),
  ])
  // With customize at '0' the second half is dropped, although hawaii is selected.
  expect(chosen.halfnhalf).toBe(false)
})

// Extras whose groups are all empty shrink to false and don't count as customizing, while a single
// ham does. A list of inclusions counts even if its one entry is false.
test.each([
  [{ extras: [[], []] }, { extras: false, customized: false }],
  [{ extras: [[], [{ id: 'ham' }]] }, { customized: true }],
  [{ inclusions: [false] }, { customized: true }],
  // A second half alone is no customization.
  [{ halfnhalf: { id: 'hawaii', extras: [[]] } }, { halfnhalf: { id: 'hawaii', extras: false }, customized: false }],
])('%j is complete as %j', (fields, expected) => {
  expect(complete({ id: 'pizza', ...fields } as CartItem)).toMatchObject(expected)
})

test('a builder costs what is chosen in it, in rows and in dropdowns, except where all is free', () => {
  const form = {
    steps: [
      { groups: [{ items: [row('kale'), { id: 'rice', selected: 'false' }] }, { selected: 'dressing' }] },
      { groups: [{ selected: '-1' }, { selected: 'bread' }] },
    ],
  }
  // Rules are matched by place: the second group of the second step is free, which is the one with
  // the bread.
  const rules = { steps: [{ groups: [] }, { groups: [{}, { forcePriceZero: '1' }] }] }
  const { steps, price } = builtFrom(form, rules as never, 2, make)
  // Kale and dressing make 1.5 + 1.5 = 3. Bread adds 0, rice isn't ticked, and '-1' stands for no
  // choice.
  expect(price).toBe(3)
  const chosen = steps.map(({ groups }) => groups.map(({ items }) => items.map(({ id, unitprice }) => [id, unitprice])))
  expect(chosen).toEqual([
    [[['kale', 1.5]], [['dressing', 1.5]]],
    [[], [['bread', 0]]],
  ])
  // What the display copy would add once more.
  expect(steps[0]!.groups[1]).not.toHaveProperty('selected')
})

test('a favourite gives the same choice as its form did', () => {
  // The extras name their groups by number and in no order: 2 comes before 0, and nothing names 1,
  // which must come out as an empty list.
  const { extras, inclusions, halfnhalf } = choicesOf({
    id: 'pizza',
    _extras: [
      { id: 'olives', group: 2, qty: 3, side: 'second', inclusion: 'oil' },
      { id: 'ham', group: 0, side: 'both' },
    ],
    _inclusions: [{ id: 'soup', extras: [[{ id: 'cream', qty: '2' }]] }],
    secondHalf: 'hawaii',
  })
  expect(extrasOf(extras, make)).toEqual([
    [expect.objectContaining({ id: 'ham' })],
    [],
    [
      expect.objectContaining({
        id: 'olives',
        qty: 3,
        side: 'second',
        inclusions: [expect.objectContaining({ id: 'oil' })],
      }),
    ],
  ])
  // The cream was saved without a side and gets 'both'.
  expect(inclusionsOf(inclusions, make)).toEqual([
    expect.objectContaining({ selected: 'soup', extras: [[expect.objectContaining({ id: 'cream', side: 'both' })]] }),
  ])
  expect(halfnhalf).toEqual({ id: 'hawaii' })
})
