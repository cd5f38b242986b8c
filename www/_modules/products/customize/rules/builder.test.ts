/*
 * Checks the rules for products built step by step: which counts a group accepts, how its products
 * are chosen, and how keyed records become numbered lists.
 */
import { expect, test } from 'vitest'
import type { ProductRecord } from '../../../../core/records'
import { candidatesOf, choiceOf, isEnough, limitsOf, putInOrder } from './builder'

/**
 * Four products, so an upper limit of 0 becomes 4.
 */
const items = ['a', 'b', 'c', 'd'].map((id) => ({ id }))

test.each([
  ['at least two of at most three', { lower: 2, upper: 3 }, [false, false, true, true, false]],
  ['as many as there are', { lower: 0, upper: 0 }, [true, true, true, true, true]],
  ['all but one', { lower: 3, upper: 0 }, [false, false, false, true, true]],
])('a group that wants %s', (_, limits, expected) => {
  const own = limitsOf({ limits, items })
  // Each place in the expected list is a count from 0 to 4. A lower limit of 3 with no upper one
  // lets 3 and 4 pass.
  expect([0, 1, 2, 3, 4].map((count) => isEnough(count, own))).toEqual(expected)
})

test.each([
  ['multiple', 'list', 'check'],
  ['mandatory', 'grid', 'check'],
  ['mandatory', 'list', 'radio'],
  ['unique', undefined, 'radio'],
  ['other', 'grid', undefined],
])('a group of type %s as %s', (type, display, expected) => {
  expect(choiceOf({ type: type as never, display })).toBe(expected)
})

test('groups and products that the server has keyed become lists, with their places', () => {
  const product = {
    id: 'p',
    builder: {
      steps: [{ groups: { x: { items: { one: { id: 'a' }, two: { id: 'b' } } }, y: { items: [{ id: 'a' }] } } }],
    },
  } as unknown as ProductRecord
  // Product a is in both groups but is listed once.
  expect(candidatesOf(product)).toEqual(['a', 'b'])
  putInOrder(product)
  // The second call is given the lists that the first one made, and has to leave them the same.
  putInOrder(product)
  expect(product.builder!.steps).toMatchObject([
    {
      srow: 0,
      groups: [
        {
          grow: 0,
          items: [
            { id: 'a', irow: 0 },
            { id: 'b', irow: 1 },
          ],
        },
        { grow: 1, items: [{ id: 'a', irow: 0 }] },
      ],
    },
  ])
})
