/*
 * Feeds sparse and damaged server answers to the order readers and checks that ids become text,
 * that lists are there even when none was sent, and that what has no id drops out, so that the
 * results pages can read an order without checking it first.
 */
import { expect, test } from 'vitest'
import { amountOf } from '../modules/results/fcts'
import { readOrder, readOrders, readStep } from './order'
import { notedSteps } from './record'

test('an order of which only the least is told has all that the pages rely on', () => {
  const least = readOrder({ id: 4711, mode: 'Carryout', payment_media: 'cash', statuses: null, orderdate: null })
  expect(least).toMatchObject({ id: '4711', orderdate: '', products: [], amounts: { taxes: [] } })
  expect([notedSteps(least), amountOf(least)]).toEqual([[], { isPaid: false }])
  expect(amountOf(readOrder({ id: 'a', total: '18.50' })).amount).toBe(18.5)
  // Without a list of statuses, the order's own status makes the one step, with its point-of-sale
  // number as the invoice.
  const [step] = notedSteps(readOrder({ id: 'a', orderstatus: 'Completed', pos_orderid: 12345 }))
  expect(step?.event).toMatchObject({ newStatus: 'Completed', answer: { invoice: '12345' } })

  const damaged = {
    one: { id: 'one', products: [null, { items: [{ id: 7, qty: '2' }, null, { qty: 1 }] }, { items: null }] },
    two: null,
    three: { products: [] },
    four: { id: 'four', memos: [null, 5], statuses: [{ status: 'sendingOrder', date: 1 }, null] },
  }
  // `toMatchObject` compares the length of arrays, so this also proves that the null entries and
  // those without an id are gone.
  expect(readOrders(damaged)).toMatchObject([
    { id: 'one', products: [{ items: [{ id: '7' }] }, { items: [] }] },
    { id: 'four', memos: ['', '5'], statuses: [{ status: 'sendingOrder', date: '1' }] },
  ])
  expect(readStep({ id: 4711, newStatus: 'Completed', answer: { invoice: 12345, message: null } })).toMatchObject({
    id: '4711',
    answer: { invoice: '12345' },
  })
})
