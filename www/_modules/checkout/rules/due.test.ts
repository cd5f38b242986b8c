// @vitest-environment node
import { expect, test } from 'vitest'
import type { BranchRecord } from '../../../core/records'
import { dueMoment, dueText, isTooLate } from './due'

/**
 * Vancouver is eight hours behind UTC in January, so each moment in UTC below falls eight hours
 * earlier on the branch's clock, often on the day before.
 */
const vancouver = { timezone: 'America/Vancouver' }
// Nine in the morning there, on a Saturday.
const orderdate = '2027-01-02T17:00:00.000Z'

// Each row gives the order's fields, then what `dueMoment` and `dueText` make of them. A `duetime`
// of 1080 is 18 × 60, so 18:00 on the day of the order, and it wins over a `duedatetime` that
// would read 19:00. The last row has no time zone and is taken as branch time.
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

// The last two columns are the present moment and the verdict. Where an order is wanted at once,
// its due time is the present, so the opening hours decide: 07:30Z is 23:30 at the branch, past
// closing at 22:00. At 14:05Z it is 06:05, and only an order of the same day may wait for the
// opening at 08:00.
test.each<[string, object, string, boolean]>([
  ['wanted at once, an hour later', { duedate: 'asap' }, '2027-01-02T18:00:00Z', false],
  ['ordered before the opening', { duedate: 'asap', orderdate: '2027-01-02T14:00Z' }, '2027-01-02T14:05:00Z', false],
  ['wanted at once the evening before', { duedate: 'asap' }, '2027-01-03T14:05:00Z', true],
  ['wanted at once, after closing', { duedate: 'asap' }, '2027-01-03T07:30:00Z', true],
  ['wanted at once, shortly after midnight', { duedate: 'asap', mode: 'Late' }, '2027-01-03T08:10:00Z', false],
  [
    'for a time of today, before the branch opens',
    { duetime: '1080', duedate: '2027-01-02' },
    '2027-01-02T14:00:00Z',
    false,
  ],
  ['for last night, in the morning', { duetime: '1080', duedate: '2027-01-02' }, '2027-01-03T20:00:00Z', true],
  ['a catering for another day', { duedatetime: '2027-01-06 12:30' }, '2027-01-03T07:30:00Z', false],
  [
    'a catering, half an hour late',
    { mode: 'Catering', duedatetime: '2027-01-03 12:30' },
    '2027-01-03T21:00:00Z',
    true,
  ],
])('whether it is too late to pay an order: %s', (_when, order, now, isLate) => {
  const open = (...rows: [number, number][]): object => ({
    hours: Array(7).fill({ status: 'open', rows: rows.map(([start, end]) => ({ start, end })) }),
  })
  // Minutes since midnight: 480 is 08:00 and 1320 is 22:00. Catering has no hours here, so its
  // late row is decided by the due moment alone.
  const modes = { Delivery: open([480, 1320]), Late: open([0, 180], [480, 0]) }
  const branch = { ...vancouver, configs: { modes } } as unknown as BranchRecord
  // The row is spread last, so that it can replace the date and the mode.
  expect(isTooLate({ orderdate, mode: 'Delivery', ...order }, branch, new Date(now))).toBe(isLate)
})
