// @vitest-environment node
import { expect, test } from 'vitest'
import { dueMoment, dueText } from './due'

const vancouver = { timezone: 'America/Vancouver' }
// Nine in the morning there, on a Saturday.
const orderdate = '2027-01-02T17:00:00.000Z'

test.each<[string, object, string | undefined, string | undefined]>([
  ['as soon as possible', { duedate: 'asap', duedatetime: orderdate }, undefined, undefined],
  ['this evening', { duedatetime: '2027-01-03T02:00:00.000Z' }, '2027-01-02 18:00', '18:00'],
  [
    'when it was chosen, though the server knows other clocks',
    { duetime: '1080', duedatetime: '2027-01-03T03:00:00.000Z' },
    '2027-01-02 18:00',
    '18:00',
  ],
  ['on another day', { duedatetime: '2027-01-06 12:30' }, '2027-01-06 12:30', '2027-01-06 12:30'],
])('an order is due by the clocks of its branch: %s', (_when, order, moment, text) => {
  expect([dueMoment({ orderdate, ...order }, vancouver), dueText({ orderdate, ...order }, vancouver)]).toEqual([
    moment,
    text,
  ])
})
