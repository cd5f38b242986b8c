/*
 * Pins down how choicesView puts an order's choices into words. Every row of one table names some
 * choices, the text they should give and, where it matters, the time of day and the kind of site.
 * `read` sets the clock, opens a site, lays the row's choices over a shared branch and flattens
 * the resulting view into one line. The opening hours built first are what the times in the rows
 * are measured against.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/functions/time'
import type { BranchRecord } from '../../core/records'
import '../../core/time/serverClock'
import { type Chosen, choicesView } from './choices'

const hours = Array.from({ length: 7 }, () => ({ status: 'open', rows: [{ enabled: '1', start: 660, end: 1320 }] }))
const modes: Record<string, object> = Object.fromEntries(
  ['Delivery', 'Inhouse', 'Catering'].map((mode) => [mode, { enabled: 'true', leadtime: '30', hours }]),
)
/**
 * 660 to 840 minutes is 11:00 to 14:00. With 30 minutes of lead time, 13:29 still ends at 13:59,
 * while 13:30 reaches 14:00 and moves on to the evening.
 */
const lunch = { enabled: '1', start: 660, end: 840 }
/**
 * Copies the days instead of changing them, as the other three modes share `hours` and stay open
 * from 11:00 to 22:00 without a break.
 */
const twice = hours.map((day) => ({ ...day, rows: [lunch, { enabled: '1', start: 1020, end: 1320 }] }))
modes.Carryout = { enabled: 'true', leadtime: '30', hours: twice, availableAtOpen: { enabled: '1' } }
const from = { id: 'a', name: 'Plateau', configs: { modes } } as unknown as BranchRecord
const to = { stnumber: '12', street: 'rue Fabre' }
const table = { id: '7', location: 'Table 7', version: '1' }
const selection = { carrier: 'canadapost', delay: '3', price: 12, service: 'Xpresspost', time: '1' }
const shipping = { size: { depth: 1, height: 1, width: 1 }, weight: 1, selection }

// `read` fakes the clock on each call, so the real one has to come back after each row.
afterEach(() => void vi.useRealTimers())

/** All that shows, in one line; texts by the ends of their paths. */
function read(chosen: Chosen, time = '12:00', mode = 'restaurant'): string {
  // Without a zone the text is read as local time, so the rows hold on a machine in any time zone.
  vi.useFakeTimers({ now: new Date(`2027-01-12T${time}:00`) })
  openSite({ cfg: { site: { id: 'demo', mode } } })
  // `chosen` comes last, so a row may bring a branch of its own, as the one with another time zone
  // does.
  const { leadTime, parcel, place, table, tip, when, zone, ...view } = choicesView({ from, ...chosen })
  // Turns markup into plain words: a text becomes the last part of its path, so `cart.duetime`
  // reads `duetime`, and a date shows its value and its format.
  const words = when
    .replace(/<span vimo-lang="[\w.]*?(\w+)"><\/span>/g, '$1')
    .replace(/<span data-time-of-day="\d+">(.*?)<\/span>/g, '$1')
    .replace(/<span vimo-date="(.*?)" vimo-date-format="(.*?)"><\/span>/, '$1 as $2')
  // Empty texts, a lead time of 0 and a tip of 0 drop out, so a row lists just what would show.
  return [
    place,
    view.mode,
    table,
    words,
    zone.replace(/<.*?>/g, '').trim(),
    leadTime,
    parcel ? parcel.service : '',
    tip,
  ]
    .filter(Boolean)
    .join(' | ')
}

test.each<[string, string, Chosen, string?, string?]>([
  [
    'as soon as possible, while the branch is open',
    '12 rue Fabre | Delivery | asap | 30',
    { mode: 'Delivery', due: 'asap', to },
  ],
  ['with more dishes than the branch has time for', 'Plateau | Inhouse | asap | 80', { mode: 'Inhouse', prepTime: 80 }],
  ['before it opens', '12 rue Fabre | Delivery | asap (from 11:45 AM)', { mode: 'Delivery', due: 'asap', to }, '08:00'],
  ['after it has closed', 'Plateau | Inhouse | asap', { mode: 'Inhouse' }, '23:00'],
  ['too late for lunch', 'Plateau | Carryout | asap (from 5:00 PM)', { mode: 'Carryout' }, '13:30'],
  ['just in time for it', 'Plateau | Carryout | asap | 30', { mode: 'Carryout' }, '13:29'],
  [
    'ordered for lunch before the branch needed so long',
    'Plateau | Carryout | asap | 30',
    { mode: 'Carryout', at: new Date('2027-01-12T13:40') },
    '13:45',
  ],
  ['just before it opens', 'Plateau | Carryout | asap (from 11:45 AM)', { mode: 'Carryout' }, '10:50'],
  [
    'ordered while it was open',
    'Plateau | Inhouse | asap | 30',
    { mode: 'Inhouse', at: new Date('2027-01-12T13:00') },
    '23:00',
  ],
  [
    'at a time, at a table',
    'Plateau | Inhouse | Table 7 | duetime 18:30',
    { mode: 'Inhouse', due: '1110', inhouse_config: table },
  ],
  [
    'at a time, from a branch whose clocks show another',
    'Plateau | Carryout | duetime 18:30 | Marquesas',
    { mode: 'Carryout', due: '1110', from: { ...from, timezone: 'Pacific/Marquesas', address: { city: 'Marquesas' } } },
  ],
  [
    'at a table that has a number only',
    'Plateau | Inhouse | Table 7 | asap | 30',
    { mode: 'Inhouse', inhouse_config: { ...table, location: '7' } },
  ],
  [
    'at the number that was typed',
    'Plateau | Inhouse | Table 12 | asap | 30',
    { mode: 'Inhouse', seatingNumber: '12' },
  ],
  [
    'no longer at the table',
    '12 rue Fabre | Delivery | asap | 30 | 2.5',
    { mode: 'Delivery', to, inhouse_config: table, tip: '2.50' },
  ],
  [
    'a catering names its day',
    'Plateau | Catering | 2027-02-01 18:30 as LL, HH:mm',
    { mode: 'Catering', due: '2027-02-01 18:30' },
  ],
  ['a day that was only picked', 'Plateau | Catering | 2027-02-01 as LL', { mode: 'Catering', due: '2027-02-01' }],
  ['a catering without a day', 'Plateau | Catering', { mode: 'Catering' }],
  [
    'a parcel',
    '12 rue Fabre | Delivery | Xpresspost',
    { mode: 'Delivery', due: 'asap', to, shipping },
    '12:00',
    'retail',
  ],
  ['what is fetched after all', 'Carryout', { mode: 'Carryout', shipping }, '12:00', 'retail'],
])('what was chosen: %s', (_case, shown, chosen, time, mode) => {
  expect(read(chosen, time, mode)).toBe(shown)
})
