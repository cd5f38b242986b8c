/*
 * Checks the pure rules behind the order history and ordering again: where a page of orders ends,
 * which failure the customer reads, and what has changed since the past order. Each case passes
 * plain records and compares the result, without a page or a server. Past and present orders are
 * compared by position, customer by customer and line by line.
 */
import { expect, test } from 'vitest'
import type { CartCustomer, CartItem } from '../../../../core/records'
import type { OrderRecord } from '../../../checkout/protocol'
import { copyWithout, endOf, errorOf, losses, priceChanges } from './fcts'

test.each<[days: [day: number, time?: number][], end: number | undefined]>([
  [
    [
      [3, 30],
      [1, 10],
      [2, 20],
    ],
    10,
  ],
  // The oldest order has no time: the next one on the way back says where the page ends.
  [[[3, 30], [1], [2, 20]], 20],
  [[[1], [2]], undefined],
  [[], undefined],
])('the page of the orders %j ends at %j', (days, end) => {
  // The orders come unsorted, so `endOf` has to sort by date itself: the first case gives 10, the
  // time of 1 January, though it stands in the middle.
  expect(endOf(days.map(([day, time]) => ({ orderdate: `2027-01-0${day}`, time }) as OrderRecord))).toBe(end)
})

// The last status that counts decides. In the first case 'posFailed' follows 'sendingOrder', and
// 'voidOrderCompleted' is no 'Completed', because names are matched whole.
test.each([
  ['paymentPreAuthFailed sendingOrder posFailed voidOrderCompleted', 'posFailed'],
  ['received paymentPreAuthFailed userCanceled', 'paymentPreAuthFailed'],
  // Another card was good, or the customer has paid at the door.
  ['paymentPreAuthFailed paymentPreAuthProcessed sendingOrder Completed', undefined],
  ['paymentPreAuthFailed pendingApproval', undefined],
  ['sendingOrder', undefined],
])('of the steps "%s" the customer reads that %s', (steps, error) => {
  const statuses = steps.split(' ').map((status) => ({ date: '', status }))
  expect(errorOf({ statuses })?.status).toBe(error)
})

test('what is ordered again leaves the past order as it is, and tells the prices that have changed', () => {
  const people = (...items: [id: string, price?: string][][]): CartCustomer[] =>
    items.map((lines, crow) => ({ crow, items: lines.map(([id, price]) => ({ id, price }) as CartItem) }))
  const quoted = [{ crow: 0, items: [{ id: 'cake', quotedprice: '5.00', quotedqty: 40 }] }]
  expect(copyWithout(quoted)).toEqual([{ crow: 0, items: [{ id: 'cake' }] }])
  const before = people([['pizza', '15.50'], ['salad', '9.00'], ['wine']], [['salad', '9.00']])
  const copy = copyWithout(before, ['salad'])
  // The second customer stays with no items, so that later customers would keep their index.
  expect(copy.map(({ items }) => items.map(({ id }) => id))).toEqual([['pizza', 'wine'], []])
  // A change deep in the copy shows that it shares no lines with the original.
  copy[0]!.items[0]!.price = 16
  expect(before).toEqual(people([['pizza', '15.50'], ['salad', '9.00'], ['wine']], [['salad', '9.00']]))
  // Both sides leave out the salad, so the lines still match by index. The wine has no price and
  // is passed over.
  expect(priceChanges(copyWithout(before, ['salad']), copy)).toEqual([
    { id: 'pizza', name: undefined, before: '15.50', after: 16 },
  ])
  // '15.50' and '15.5' are the same in cents, and lines that are gone now are not price changes.
  expect(priceChanges(before, people([['pizza', '15.5']]))).toEqual([])
})

test('who orders again hears of fewer units, and of a free product whose promotion has ended', () => {
  const people = (...items: object[]): CartCustomer[] => [{ crow: 0, items: items as CartItem[] }]
  const promo = { type: 'freeWith' }
  const then = people({ id: 'pizza', qty: 3, freeWithSelection: 'cola', promo }, { id: 'salad', qty: 1 })
  // A quantity may be text, and a missing one counts as a single unit, so nothing is lost here.
  expect(losses(then, people({ id: 'pizza', qty: '3', freeWithSelection: 'cola', promo }, { id: 'salad' }))).toEqual([])
  // The pizza loses a unit and its cola. The missing salad isn't told, since no line with its id
  // stands in its place.
  expect(losses(then, people({ id: 'pizza', qty: 2, freeWithSelection: 'cola', promo: {} }))).toEqual([
    { id: 'pizza', name: undefined, before: 3, after: 2 },
    { id: 'cola', before: 1, after: 0 },
  ])
})
