/*
 * Checks the rules behind the address page as plain functions, without a site or a page: where a
 * visitor is sent on, how addresses are grouped, and which due time a branch can keep. The cases
 * for exitOf are built from a few shared records, which the tests only read. One test runs exitOf
 * against destinationOf of the start screen, since the two pages redirect to each other and have
 * to agree.
 */
import { expect, test } from 'vitest'
import type { DayHours } from '../../../../core/rules/hours'
import { destinationOf } from '../../../home/fcts'
import { exitOf, groupAddresses, nextDueTime, type Visit } from './fcts'

const served = { id: 'a', branch: { uid: 'b' } }
const customer = { id: 'u', type: 'user', addresses: { a: served } }
const guest = { guest: true, guestAddress: served }
/**
 * A subtotal above zero turns the onward page from the start screen into the complements, provided
 * that the branch is known.
 */
const ordered = { subtotal: 12 }
const table = { branch: 'b', mode: 'Inhouse', inhouse_config: { id: 't', location: '12', version: '3' } }

// Each row gives the expected page, the visitor and what sets him apart from the usual visit. An
// undefined page means that he stays to choose. For example, a guest at a table with an order
// stays, because the complements would send him back without a name. With an empty cart he goes to
// the start screen, where no name is needed yet.
test.each<[string | undefined, string, Partial<Visit>]>([
  ['#!/home', 'nobody', { user: {} }],
  [undefined, 'a guest who has said nothing yet', { user: {}, cart: { guest: true, branch: null, mode: null } }],
  [undefined, 'a customer with an empty cart', {}],
  ['#!/home', 'a guest whose address has its branch', { cart: { ...guest, branch: null, mode: 'Delivery' } }],
  [undefined, 'the same, who picks up and has no branch yet', { cart: { ...guest, branch: null, mode: 'Carryout' } }],
  [undefined, 'the same, who wants another one', { isForced: true, cart: { ...guest, branch: 'b', mode: 'Carryout' } }],
  [
    '#!/complements',
    'a guest who picks up what he has ordered',
    { cart: { guest: true, guestAddress: { id: 'a' }, branch: 'b', mode: 'Carryout' } },
  ],
  ['#!/home', 'somebody at a table', { cart: table }],
  ['#!/complements', 'the same with an order', { cart: { ...ordered, ...table } }],
  [undefined, 'the same, who has scanned none', { cart: { ...ordered, ...table, inhouse_config: undefined } }],
  ['#!/home', 'a guest at a table', { user: {}, cart: { guest: true, ...table } }],
  [
    undefined,
    'the same with an order, before he has said who he is',
    { user: {}, cart: { ...ordered, ...table, guest: true } },
  ],
  [undefined, 'the same, who wants to mend what he has said', { isForced: true, cart: { ...table, guest: true } }],
  [
    undefined,
    'a guest of a kiosk who wants to do so',
    { isForced: true, isKiosk: true, cart: { ...ordered, guest: true, branch: 'b', mode: 'Carryout' } },
  ],
  ['#!/complements', 'a kiosk', { isForced: true, isKiosk: true, cart: { ...ordered, branch: 'b', mode: null } }],
  ['#!/home', 'a kiosk without a branch', { isKiosk: true, cart: { ...ordered, branch: null, mode: 'Carryout' } }],
  [undefined, 'a delivery from a kiosk', { isKiosk: true, cart: { ...ordered, branch: 'b', mode: 'Delivery' } }],
  [
    '#!/home',
    'a customer who has given everything as a guest before',
    { cart: { guestInfos: { signup: { firstname: 'Zoé' } }, userAddress: 'a', branch: 'b', mode: 'Delivery' } },
  ],
])('the way leads to %s for %s', (exit, _, visit) => {
  const usual = { isForced: false, cart: { branch: null, mode: null }, user: customer, isKiosk: false }
  // The merge is shallow: a row with a cart replaces the usual one altogether and has to state its
  // branch and mode itself. Only branch b counts as known, unless a row says otherwise.
  const all: Visit = { ...usual, isBranchKnown: visit.cart?.branch === 'b', ...visit }
  expect(exitOf(all)).toBe(exit)
})

// Goes through the combinations of branch, mode and kiosk that the start screen sends to the
// address page. If exitOf named a page for one of them, the customer could be sent to and fro
// without end.
test('the start screen and the choice of an address never send a customer to each other', () => {
  const sentHere: string[] = []
  for (const branch of [null, 'b'])
    for (const mode of [null, 'Delivery', 'Carryout', 'Inhouse', 'Catering'] as const)
      for (const isKiosk of [false, true]) {
        // A kiosk asks for its branch on the start screen itself.
        if (isKiosk && !branch) continue
        if (destinationOf({ branch, mode, duetime: 'asap', isKnown: true, isKiosk }) !== 'selectAddress') continue
        sentHere.push(`${branch} ${mode} ${isKiosk}`)
        const visit = { isForced: false, cart: { branch, mode }, user: customer, isBranchKnown: !!branch, isKiosk }
        expect(exitOf(visit), sentHere.at(-1)).toBeUndefined()
      }
  // Without this the test would also pass if destinationOf sent nobody here and the loop checked
  // nothing. A delivery at a kiosk is the delicate case: exitOf lets kiosks go on in other modes
  // only.
  expect(sentHere).toContain('b Delivery true')
})

test('addresses are parted by the branch of the order; those that can be used come first', () => {
  const row = (id: string, branchid?: string, avail: 0 | 1 = 1) => ({ id, branchid, avail })
  const rows = [
    row('far', undefined, 0),
    row('own', 'b'),
    row('other', 'c'),
    { ...row('default', 'c'), isDefault: '1' },
  ]
  // Boils each group down to its ids in order, whether its banner shows, and its plural.
  const parts = (context: Parameters<typeof groupAddresses>[1]): unknown =>
    groupAddresses(rows, context).map(({ addresses, info_show, plural }) => [
      addresses.map(({ id }) => id).join(),
      info_show,
      plural,
    ])
  // The default address belongs to c but stays in the first group, whose banner is therefore
  // hidden. In the second, far moves behind other because its branch takes no orders.
  expect(parts({ branch: 'b', servesAll: false })).toEqual([
    ['own,default', false, ''],
    ['other,far', true, 'plural'],
  ])
  // Both addresses of the first group now belong to c, so its banner shows.
  expect(parts({ branch: 'c', servesAll: false })).toEqual([
    ['other,default', true, ''],
    ['own,far', true, 'plural'],
  ])
  // Without a branch only the default address matches, and there is nothing for a banner to
  // compare.
  expect(parts({ branch: null, servesAll: false })).toEqual([
    ['default', false, ''],
    ['own,other,far', false, 'plural'],
  ])
  // When one branch serves all, the first group keeps the given order, so far stays in front
  // although it is unavailable. The empty second group is still returned.
  expect(parts({ branch: 'b', servesAll: true })).toEqual([
    ['far,own,other,default', true, ''],
    ['', false, ''],
  ])
})

// Times are minutes since midnight: the branch is open from 11:00 to 14:00 and from 17:00 to
// 22:00, and needs 30 minutes for a delivery. At 700, which is 11:40, the wanted 1080 falls into
// the second window and is kept.
test('a branch keeps the wanted time, or offers the next one of the day', () => {
  const day: DayHours = {
    status: 'open',
    rows: [
      { enabled: '1', start: 660, end: 840 },
      { enabled: '1', start: 1020, end: 1320 },
    ],
  }
  const modes = { Delivery: { enabled: 'true', leadtime: 30, hours: Array(7).fill(day) } }
  const at = (minutes: number, duetime: string | null): string | undefined =>
    nextDueTime(
      {
        branch: { id: 'b', configs: { modes } },
        mode: 'Delivery',
        duetime,
        clock: { year: 2027, month: 1, day: 4, weekday: 1, minutes, seconds: 0 },
      },
      15,
    )
  expect(at(700, '1080')).toBe('1080')
  expect(at(700, null)).toBe('asap')
  // That has passed where the branch is.
  expect(at(700, '600')).toBe('asap')
  // Between two windows, a time that falls into the break becomes the next that can be kept.
  expect(at(700, '900')).toBe('asap')
  // At 1310 with a step of 15, the search for a later time begins at 1310 + 15 - 5 = 1320. With 30
  // minutes of lead time nothing is ready before 1340, when the branch has closed.
  expect(at(1310, '1315')).toBeUndefined()
  // The helper reads the same modes object at each call, so from here on the branch has no hours
  // on any day.
  modes.Delivery.hours = []
  expect(at(700, null)).toBeUndefined()
})
