/*
 * Tests how records of extras, inclusions and complements become what the templates read. The main
 * concern is numbering: which rows and groups keep their place in the record when others drop out,
 * and which are counted afresh. Other tests cover switches and limits held as strings, groups
 * moved under common limits, and how a category and its parent combine.
 */
import { expect, test } from 'vitest'
import type { Extras, ExtrasGroup, Inclusions } from '../../protocol'
import { complementsOf } from './complements'
import { nestExtras, nestInclusions, viewExtras, viewInclusions } from './views'

const settings = { language: 'en_CA', hasHalvesAlways: false }
const group = (more: Partial<ExtrasGroup> = {}): ExtrasGroup => ({
  type: 'multiple',
  label: { en_CA: 'Toppings' },
  items: ['a'],
  ...more,
})
const extras = (groups: ExtrasGroup[], more: Partial<Extras> = {}): Extras => ({ enabled: '1', groups, ...more })
/**
 * An id, an empty entry and an object with an id: the empty one yields no row, so "b" is row 1 or
 * row 2 depending on whether gaps count.
 */
const gap = ['a', '', { id: 'b' }]

test('rows of extras are counted without the gaps of the record, inclusions with them', () => {
  const [toppings] = viewExtras(extras([group({ items: gap, allowHalves: '1', allowQty: '0' })]), settings).groups
  expect(toppings).toMatchObject({ halves: true, allowQty: false, hideCheckbox: false, label: 'Toppings', grow: 0 })
  // The ids are filtered before they are numbered, which moves "b" up to 1.
  expect(toppings!.items).toEqual([
    { irow: 0, id: 'a' },
    { irow: 1, id: 'b' },
  ])
  const record: Inclusions = {
    enabled: '1',
    hideNotice: '0',
    groups: [
      { label: { en_CA: 'Drink' }, items: gap },
      // Nobody could choose anything there.
      { label: { en_CA: 'Dessert' }, items: [] },
      { label: { fr_CA: 'Pain' }, items: ['c'] },
    ],
  }
  const { groups, hideNotice } = viewInclusions(record, settings)
  // Groups are numbered before the empty one is dropped, so the last keeps 2. Its label has no
  // text in the language asked for and becomes an empty string.
  expect(groups.map(({ grow, label, multipleItems }) => [grow, label, multipleItems])).toEqual([
    [0, 'Drink', true],
    [2, '', false],
  ])
  expect(groups[0]!.items.map(({ irow, size }) => [irow, size])).toEqual([
    [0, false],
    [2, false],
  ])
  expect(hideNotice).toBe(false)
})

// The string "0" is truthy, so the view turns these switches into numbers. A missing `maxExtras`
// also ends as 0.
test('what is off reads as off in the templates', () => {
  const record = extras([], { partyCombo: { enabled: '0', byGroup: { enabled: '1' } } })
  expect(viewExtras(record, settings)).toMatchObject({
    maxExtras: 0,
    partyCombo: { enabled: 0, byGroup: { enabled: 1 } },
  })
})

test('groups with common limits leave the list and keep their numbers', () => {
  const common = { label: { en_CA: 'Sauces' }, type: 'multiple' }
  const consolidatedGroups = { enabled: '1' as const, groups: [{ ...common, maxGroupQty: '2' }, common] }
  // Owners count from 1 while `cgrow` counts from 0. "none" and "3" match neither of the two
  // common groups, so the groups at 0 and 3 stay in the list.
  const owners = ['none', '1', '1', '3']
  const groups = owners.map((consolidatedGroup) => group({ consolidatedGroup }))
  const view = viewExtras(extras(groups, { consolidatedGroups }), settings)
  expect(view.groups.map(({ grow }) => grow)).toEqual([0, 3])
  expect(view.showCustomizebutton).toBe(true)
  expect(view.cGroups).toMatchObject([
    { cgrow: 0, clabel: { en_CA: 'Sauces' }, cmaxUnitQty: '0', cmaxGroupQty: '2', groups: [{ grow: 1 }, { grow: 2 }] },
    { cgrow: 1, groups: [] },
  ])
})

// Each row gives the common type, the members' own types and the types they end with. Under
// "mandatory" exactly one member is mandatory: the second if it alone was so before, otherwise the
// first. A second member that isn't mandatory becomes "single".
test.each<[string, ExtrasGroup['type'][], ExtrasGroup['type'][]]>([
  ['mandatory', ['multiple', 'multiple'], ['mandatory', 'single']],
  ['mandatory', ['mandatory', 'multiple'], ['mandatory', 'single']],
  ['mandatory', ['multiple', 'mandatory'], ['single', 'mandatory']],
  ['mandatory', ['multiple'], ['mandatory']],
  ['single', ['multiple'], ['single']],
  ['multiple', ['single', 'mandatory'], ['multiple', 'multiple']],
])('a common type "%s" makes groups of %j ones of %j', (type, before, after) => {
  const groups = before.map((own) => group({ type: own, consolidatedGroup: '1' }))
  const consolidatedGroups = { enabled: '1' as const, groups: [{ label: {}, type }] }
  const { cGroups } = viewExtras(extras(groups, { consolidatedGroups }), settings)
  expect(cGroups![0]!.groups.map((member) => member.type)).toEqual(after)
})

test('what can be chosen for an extra is numbered by its row', () => {
  // `grow` and `irow` belong to the extra that holds the choices. Its `grow` is passed on to each
  // nested group as it is, still a string, while `cgrow` and `cirow` count within the extra, gaps
  // included.
  const view = {
    grow: '2',
    irow: '5',
    extras: extras([group({ items: gap })]),
    inclusions: { groups: [{ items: gap }, { items: ['c'] }] },
  }
  // Both functions write into the groups of the view they get and return that same view, so one
  // can wrap the other.
  expect(nestInclusions(nestExtras(view))).toMatchObject({
    extras: { groups: [{ grow: '2', cgrow: 0, items: [{ cirow: 0 }, { cirow: 2, id: 'b' }] }] },
    inclusions: { groups: [{ cgrow: 0 }, { grow: '2', cgrow: 1, items: [{ cirow: 0, id: 'c', size: false }] }] },
  })
})

test('what a category says of complements counts more than what the one above it says', () => {
  const category = (enabled: '0' | '1', products?: string[]) => ({
    id: 'x',
    options: { upsellers: { enabled, products } },
  })
  const [salad, wine] = [category('1', ['salad']), category('1', ['wine'])]
  expect(complementsOf(wine, salad, false)).toEqual(['wine'])
  // The list is copied, so a change to the result doesn't reach the category's record.
  expect(complementsOf(wine, salad, false)).not.toBe(wine.options.upsellers.products)
  // Switched on without products, the category keeps the list its parent gave.
  expect(complementsOf(category('1'), salad, false)).toEqual(['salad'])
  // A category that is off doesn't cancel its parent, whose switch alone is enough for "smart".
  expect(complementsOf(category('0', ['wine']), salad, true)).toBe('smart')
  // Without a parent the category is read in its place, and here it is off.
  expect(complementsOf(category('0', ['wine']), undefined, true)).toBe(false)
  expect(complementsOf(undefined, salad, false)).toBe(false)
})
