/*
 * Tests `judgeLimits` and `judgeCombo` on small made-up groups. A list of quantities becomes rows,
 * the limits are laid over them, and the verdict is cut down to marks, pairs or one number. Zeros
 * stand for no limit, as they do in the rules themselves.
 */
import { expect, test } from 'vitest'
import { type Group, judgeCombo, judgeLimits } from './limits'

/** Rows as quantities; 0 is not chosen. */
const group = (quantities: number[], limits: Partial<Group> = {}): Group => ({
  most: 0,
  unitMost: 0,
  rows: quantities.map((qty) => ({ isChosen: qty > 0, qty: qty || 1 })),
  ...limits,
})
/**
 * One mark per row, "x" when muted, with a space between groups: ".x ." is a group whose second
 * row is closed, beside an open group of one row.
 */
const muted = (groups: Group[], bundles: { most: number; unitMost: number }[] = [], most = 0): string =>
  judgeLimits(groups, bundles, most)
    .groups.map(({ rows }) => rows.map(({ isMuted }) => (isMuted ? 'x' : '.')).join(''))
    .join(' ')

test.each([
  ['nothing limits', [group([9, 0])], [], 0, '..'],
  ['one group is full by a quantity', [group([3, 0], { most: 3 }), group([0])], [], 0, '.x .'],
  ['the product is full over two groups', [group([2, 0]), group([2, 0])], [], 4, '.x .x'],
  // The group that is itself full stays closed when the product opens again.
  ['the product has room, one group none', [group([2, 0], { most: 2 }), group([1, 0])], [], 4, '.x ..'],
  [
    'two groups share a limit',
    [group([1, 0], { bundle: 0 }), group([1, 0], { bundle: 0 }), group([0])],
    [{ most: 2, unitMost: 0 }],
    0,
    '.x .x .',
  ],
  ['another choice takes the place of the first', [group([1, 0], { most: 1, isExchanged: true })], [], 1, '..'],
] as const)('%s', (_, groups, bundles, most, expected) => {
  expect(muted([...groups], [...bundles], most)).toBe(expected)
})

test('quantities end at the limit of the unit, and where they stand once the group is full', () => {
  const rowsOf = (one: Group): unknown =>
    judgeLimits([one], [], 0).groups[0]!.rows.map(({ isMaxed, max }) => [isMaxed, max])
  // Three of five are taken, so the group is open and each row, chosen or not, may go up to the
  // unit limit.
  expect(rowsOf(group([1, 2, 0], { most: 5, unitMost: 2 }))).toEqual([
    [false, 2],
    [true, 2],
    [false, 2],
  ])
  // 2 + 1 reaches the group's 3, so each row stops at its own quantity although the unit limit is
  // 4.
  expect(rowsOf(group([2, 1], { most: 3, unitMost: 4 }))).toEqual([
    [false, 2],
    [false, 1],
  ])
})

// Seven are chosen in all. A group limit of 4 leaves 4 - 2 = 2 for the first extra, and a product
// limit of 3 leaves 1. A limit of 1 would leave -1, which is raised to 1.
test.each<[string, Partial<Group>, number, number]>([
  ['of one extra', { unitMost: 3, most: 9 }, 0, 3],
  ['of its group', { most: 4 }, 0, 2],
  ['of the product', { unitMost: 9 }, 3, 1],
  ['that is passed without it', { most: 1 }, 0, 1],
  ['that nobody has set', {}, 0, Number.POSITIVE_INFINITY],
])('five of an extra beside two of another keep to the limit %s', (_name, limits, mostOfAll, most) => {
  expect(judgeLimits([group([5, 2], limits)], [], mostOfAll).groups[0]!.rows[0]!.most).toBe(most)
})

test('a party combo takes as many extras as products, in all or in each group', () => {
  const rows = [group([1, 1]).rows, group([1]).rows]
  expect(judgeCombo(rows, 3, false)).toMatchObject({ isComplete: true, groups: [{ count: 3 }, { count: 3 }] })
  expect(judgeCombo(rows, 4, false).isComplete).toBe(false)
  // By group, the counts are 2 and 1 against two products, so only the first group is right.
  expect(judgeCombo(rows, 2, true)).toMatchObject({
    isComplete: false,
    groups: [{ isRight: true }, { isRight: false }],
  })
})
