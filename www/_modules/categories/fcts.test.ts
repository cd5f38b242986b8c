// @vitest-environment node
import { expect, test } from 'vitest'
import type { CategoryRecord } from '../../core/records'
import { partsIn } from '../../core/time/timeZones'
import { type CategoryQuestion, isAvailable } from './fcts'
import type { AvailabilityGroups } from './protocol'

const on = { enabled: '1' } as const
const off = { enabled: '0' } as const
type Group = NonNullable<AvailabilityGroups['groups']>[number]
const week = (...open: number[]): Group['days'] =>
  Array.from({ length: 7 }, (_, day) => (open.includes(day) ? on : off))
const group = (start_time: string, end_time: string, more: Partial<Group> = {}): Group => ({
  ...on,
  modes: { Delivery: on },
  days: week(0, 1, 2, 3, 4, 5, 6),
  start_time,
  end_time,
  ...more,
})
const lunch = group('660', '900')
const allDay = group('0000', '1440')

/** Wednesday noon in New York. */
const noon = new Date('2026-07-01T16:00:00Z')
const ask = (
  statuses: (string | undefined)[],
  groups: Group[],
  question: Partial<CategoryQuestion> = {},
  category: Partial<CategoryRecord> = {},
): boolean =>
  isAvailable({
    category: {
      id: 'c',
      enabled: '1',
      options: {
        availability: { ...on, default_status: 'disabled', groups: statuses.map((status) => ({ status })) as never },
      },
      ...category,
    },
    mode: 'Delivery',
    duetime: 'asap',
    clock: partsIn('America/New_York', noon),
    groups: { ...on, groups },
    ...question,
  })

test.each<[string, boolean, boolean]>([
  ['the first group with a say decides', true, ask(['na', undefined, 'enabled', 'disabled'], Array(4).fill(lunch))],
  ['in the order of the site', false, ask(['disabled', 'enabled'], [lunch, lunch])],
  ['both ends of a window lie outside it', false, ask(['enabled'], [lunch], { duetime: '660' })],
  ['a minute later it is open', true, ask(['enabled'], [lunch], { duetime: 661 })],
  ['and closed at its end', false, ask(['enabled'], [lunch], { duetime: '900' })],
  ['a group for the whole day opens whatever the status', true, ask(['disabled'], [allDay])],
  ['a group of another mode has no say', false, ask(['enabled'], [lunch], { mode: 'Catering' })],
  ['no mode is delivery', true, ask(['enabled'], [lunch], { mode: undefined })],
  ['a group of another weekday has no say', false, ask(['enabled'], [group('660', '900', { days: week(2, 4) })])],
  ['midnight belongs to the next day', true, ask([], [{ ...allDay, days: week(4) }], { duetime: '1440' })],
  [
    'the weekday is that of the zone',
    true,
    ask([], [{ ...allDay, days: week(4) }], { clock: partsIn('Asia/Tokyo', noon) }),
  ],
  ['without groups it is always open', true, ask(['disabled'], [])],
  ['and without the groups option', true, ask(['disabled'], [lunch], { groups: { ...off, groups: [lunch] } })],
  ['a category that is off stays off', false, ask([], [allDay], {}, { enabled: '0' })],
])('%s', (_name, expected, answer) => expect(answer).toBe(expected))

test('a branch turns a category off for itself alone', () => {
  const options = { availability: { disabledByBranch: { here: on } } }
  expect(ask([], [], { branch: 'here' }, { options })).toBe(false)
  expect(ask([], [], { branch: 'there' }, { options })).toBe(true)
})
