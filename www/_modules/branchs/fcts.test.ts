// @vitest-environment node
import { describe, expect, test } from 'vitest'
import type { BranchRecord, CustomerRecord, SiteOptions } from '../../core/records'
import type { DayHours } from '../../core/rules/hours'
import type { ZoneTime } from '../../core/time/timeZones'
import {
  availableBranchs,
  branchRules,
  canView,
  centralMenuBranch,
  isEnabled,
  isOfferedToday,
  judgeHours,
  judgeOnline,
  leadTime,
} from './fcts'
import type { BranchMode } from './protocol'

/**
 * Windows are given in minutes since midnight: lunch runs from 11:00 to 14:00, the evening from
 * 17:00 to 22:00.
 */
const lunch = { enabled: '1', start: 660, end: 840 }
const evening = { enabled: '1', start: 1020, end: 1320 }
// Friday, 1 January 2027.
const at = (time: string): ZoneTime => {
  // A missing part counts as 0, so '09:00' gives 540 minutes and 0 seconds. The weekday is fixed
  // at 5, which is the index that the branch below opens.
  const [hours = 0, minutes = 0, seconds = 0] = time.split(':').map(Number)
  return { year: 2027, month: 1, day: 1, weekday: 5, minutes: hours * 60 + minutes, seconds }
}
/**
 * The key of a special schedule. It has to name the same date as the clock above, because the
 * special hours are looked up by the date of that clock.
 */
const today = '2027-01-01'

/**
 * Builds a branch that is open on Fridays only and offers only Delivery. The records are new on
 * every call, so a test may change one without touching another. What is passed in `more` replaces
 * whole top-level fields: a `configs` given there drops the modes.
 */
function branch(day: DayHours, settings: BranchMode = {}, more: Partial<BranchRecord> = {}): BranchRecord {
  const hours: DayHours[] = Array.from({ length: 7 }, () => ({ status: 'closed' }))
  // The status stands before the spread so that a case can close the day itself and still give it
  // rows or special dates.
  hours[5] = { status: 'open', ...day }
  const Delivery = { enabled: 'true', leadtime: 45, hours, ...settings }
  return { id: 'b', online: true, enabled: 1, configs: { modes: { Delivery } }, ...more }
}

describe('hours', () => {
  const open = { rows: [lunch] }
  const both = { rows: [lunch, evening] }
  // An end of 0 means midnight at the end of the day, not its beginning: a due time of 1390
  // (23:10) still fits.
  const late = { rows: [{ enabled: '1', start: 1080, end: 0 }] }
  const special = (windows: object[], status: 'open' | 'closed' = 'open'): DayHours => ({
    status,
    rows: [lunch],
    special: { [today]: windows },
  })
  const atOpen = { availableAtOpen: { enabled: '1' } }
  // With a delay of 2 hours, orders for lunch open at 660 - 120 = 540 (09:00) and orders for the
  // evening at 1020 - 120 = 900 (15:00).
  const preOrder = { preOrder: { delay: '2' } }
  // Special windows name their times differently from weekly rows. These hours, 10:00 to 13:00,
  // differ from lunch on purpose: a due time of 680 is possible after 600 + 45 = 645 but not after
  // 660 + 45 = 705, so it tells which schedule was used.
  const noon = { status: 'open', time_open: 600, time_close: 780 }

  // The columns after the name are the day, the settings of the mode, the time now, the due time
  // and the answer. With 45 minutes of lead both edges of lunch are excluded: 660 + 45 = 705 is
  // refused and 706 taken, while 794 + 45 = 839 still lies before 840 and 795 + 45 = 840 doesn't.
  test.each<[string, DayHours, BranchMode, string, string | number | null, boolean]>([
    ['a lead time after opening', open, {}, '09:00', 705, false],
    ['a minute more', open, {}, '09:00', 706, true],
    ['the last minute before closing', open, {}, '09:00', '794', true],
    ['the lead time reaches closing', open, {}, '09:00', 795, false],
    ['at the opening, where that is allowed', open, atOpen, '09:00', 660, true],
    ['before the opening', open, atOpen, '09:00', 659, false],
    ['as soon as possible before the opening', open, {}, '08:00', 'asap', true],
    ['as soon as possible too late', open, {}, '13:15', 'asap', false],
    ['a time that has passed counts as now', open, {}, '12:00', 540, true],
    ['a second window', both, {}, '12:00', 1080, true],
    ['no due time chosen yet', open, {}, '20:00', null, true],
    ['too early to order for the evening', both, preOrder, '14:59', 1080, false],
    ['early enough to order for the evening', both, preOrder, '15:00', 1080, true],
    ['too early to order at all', both, preOrder, '08:59', 'asap', false],
    ['no delay of early orders', both, { preOrder: { delay: 'none' } }, '00:30', 1080, true],
    ['closing at midnight', late, {}, '20:00', 1390, true],
    ['all day', { rows: [{ enabled: '1', start: 0, end: 0 }] }, preOrder, '23:59', 'asap', true],
    ['a row that is switched off', { rows: [{ ...lunch, enabled: '0' }] }, {}, '12:00', 'asap', false],
    ['a day without rows', {}, {}, '12:00', 'asap', false],
    ['a special date replaces the rows', special([noon]), {}, '09:00', 680, true],
    ['a special date opens a closed day', special([noon], 'closed'), {}, '09:00', 680, true],
    ['an empty special date', special([]), {}, '12:00', 'asap', false],
    ['a closed window ahead of an open one', special([{ status: 'closed' }, noon]), {}, '11:00', 'asap', false],
    ['a special window that is switched off', special([{ ...noon, enabled: '0' }]), {}, '11:00', 'asap', false],
    [
      'a closed one that is switched off',
      special([{ status: 'closed', enabled: '0' }, null as never, noon]),
      {},
      '11:00',
      'asap',
      true,
    ],
    ['a mode that is not offered', open, { enabled: 'false' }, '12:00', 'asap', false],
  ])('%s', (_, day, settings, now, duetime, expected) => {
    const question = { branch: branch(day, settings), mode: 'Delivery', clock: at(now), duetime }
    expect(judgeHours(question).isInHours).toBe(expected)
  })

  // Friday's window ends at 1440 and is joined to a Saturday window only if that one starts at 0.
  // At 23:59 an order is ready at 1439 + 45 = 1484: a night until 180 reaches 1620 and takes it,
  // one until 30 ends at 1470 and doesn't.
  test.each<[string, object[], string, string | number, boolean]>([
    ['the last minute before midnight', [{ enabled: '1', start: 0, end: 180 }], '23:59', 'asap', true],
    ['a time just before midnight', [{ enabled: '1', start: 0, end: 180 }], '22:00', 1435, true],
    ['too late for the end of the night', [{ enabled: '1', start: 0, end: 30 }], '23:59', 'asap', false],
    ['a night that begins later', [{ enabled: '1', start: 30, end: 180 }], '23:59', 'asap', false],
  ])('a window goes on past midnight: %s', (_, night, now, duetime, expected) => {
    const open = branch(late)
    // Index 6 is the Saturday after the Friday of the clock. The array belongs to this case's own
    // branch.
    open.configs!.modes!.Delivery!.hours![6] = { status: 'open', rows: night }
    const question = { branch: open, mode: 'Delivery', clock: at(now), duetime }
    expect(judgeHours(question).isInHours).toBe(expected)
    // A minute after midnight the evening before still counts: nothing has to be prepared anew.
    const clock = { ...at('00:05'), day: 2, weekday: 6 }
    // At a due time of 50, the order needs 50 + 45 = 95 to lie before the end, which rules out a
    // night until 30. A night that starts at 30 has nothing ready before 75.
    const isOneNight = (night[0] as { start: number }).start === 0 && (night[0] as { end: number }).end === 180
    expect(judgeHours({ ...question, clock, duetime: 50 }).isInHours).toBe(isOneNight)
  })

  // The due time carries a date, so that day's windows decide and today's clock, already past
  // closing, doesn't matter. Closing time itself still counts here and no lead time is added:
  // 14:00 is 840, the end of lunch. The agreement of the merchant overrides closed hours.
  test.each<[string, string, boolean, boolean]>([
    ['on a day when the branch is open', '2027-01-08 14:00', false, true],
    ['on that day, after closing', '2027-01-08 14:01', false, false],
    ['on a day when it is closed', '2027-01-09 12:00', false, false],
    ['on such a day, and the merchant has agreed', '2027-01-09 12:00', true, true],
  ])('a catering is judged by its own day: %s', (_, duetime, isAgreed, expected) => {
    const question = { branch: branch(open), mode: 'Delivery', clock: at('23:00'), duetime, isAgreed }
    expect(judgeHours(question).isInHours).toBe(expected)
  })

  // A catering without a date only needs its mode to be enabled, since today's hours say nothing
  // about a day still to be chosen. Once it has a date, that day is checked: 9 January is a
  // Saturday, when the branch is closed.
  test.each<[string, string | null, boolean]>([
    ['Delivery', 'asap', false],
    ['Catering', 'asap', true],
    ['Catering', '2027-01-09 12:00', false],
  ])('in the night %s for %s is possible: %s', (mode, duetime, expected) => {
    const { configs } = branch(open)
    // The same settings are filed under the mode of the case, so that only the name of the mode
    // makes the difference.
    const caterer: BranchRecord = { id: 'b', configs: { modes: { [mode]: configs!.modes!.Delivery! } } }
    expect(judgeHours({ branch: caterer, mode, clock: at('23:00'), duetime }).isInHours).toBe(expected)
  })

  test('the mode alone asks for the day only; a shop keeps no hours', () => {
    const clock = at('23:00')
    expect(isOfferedToday({ branch: branch(open), mode: 'Delivery', clock })).toBe(true)
    expect(isOfferedToday({ branch: branch({ status: 'closed' }), mode: 'Delivery', clock })).toBe(false)
    expect(isOfferedToday({ branch: branch(open), mode: 'Carryout', clock })).toBe(false)
    // Retail is answered before any settings are read, so it doesn't matter that this branch has
    // none for Carryout.
    expect(judgeHours({ branch: branch({}), mode: 'Carryout', clock, siteMode: 'retail' }).isInHours).toBe(true)
  })
})

// A reported failure is tolerated for 30 minutes after the last sign of life, measured here
// against 12:00 UTC. Without such a sign the silence counts as 0, so the branch stays online. An
// explicit `online: undefined` is needed to remove the helper's own value and leave only the older
// flag.
test.each<[string, Partial<BranchRecord>, string, boolean]>([
  ['a failure of 29 minutes', { health: 'FAIL', lastActive: '2027-01-01T11:31:00Z' }, 'restaurant', true],
  ['a failure of 31 minutes', { health: 'FAIL', lastActive: '2027-01-01T11:29:00Z' }, 'restaurant', false],
  ['a failure without a last sign of life', { health: 'FAIL' }, 'restaurant', true],
  ['the older name of the flag', { online: undefined, online_status: 1 }, 'restaurant', true],
  ['not online', { online: '0' }, 'restaurant', false],
  ['overridden by a record', { configs: { pos: { status: { override: { value: 'offline' } } } } }, 'restaurant', false],
  ['overridden by a text', { configs: { pos: { status: { override: 'offline' } } } }, 'restaurant', false],
  [
    'overridden for the mode',
    { configs: { pos: { Delivery: { status: { override: { value: 'offline' } } } } } },
    'restaurant',
    false,
  ],
  [
    'overridden for another mode',
    { configs: { pos: { Carryout: { status: { override: 'offline' } } } } },
    'restaurant',
    true,
  ],
  ['a shop without a linked point of sale', { online: false }, 'retail', true],
  ['a shop with one', { online: false, configs: { pos: { integrated: 'true' } } }, 'retail', false],
])('online: %s', (_, more, siteMode, expected) => {
  const now = new Date('2027-01-01T12:00:00Z')
  expect(judgeOnline({ branch: branch({}, {}, more), mode: 'Delivery', siteMode, now }).isOn).toBe(expected)
})

test('enabled reads texts, numbers and booleans', () => {
  const on = [1, '1', true, 'true'].map((enabled) => isEnabled(branch({}, {}, { enabled })))
  const off = [0, '0', false, 'false', undefined, null].map((enabled) => isEnabled(branch({}, {}, { enabled })))
  expect(on).toEqual([true, true, true, true])
  expect(off).toEqual([false, false, false, false, false, false])
  // Being enabled also requires online orders: the helper's `enabled: 1` isn't enough by itself.
  expect(isEnabled(branch({}, {}, { online: false }))).toBe(false)
})

test('the ordering server judges an order by its own records and clock', () => {
  const open = branch({ rows: [lunch] })
  const branchs = { b: open, disabled: branch({ rows: [lunch] }, {}, { id: 'disabled', enabled: '0' }) }
  const now = new Date('2027-01-01T12:00:00Z')
  // This host gives no marks and no cart, as there is no page: the answers then come from the
  // return values alone.
  const { checkStatus } = branchRules({
    datas: { branchs, options: {} },
    // Both forms of the moment are needed: `now` measures the silence of a point of sale, `clock`
    // is compared with the opening hours.
    now: () => ({ now, clock: at('12:00') }),
    log: () => {},
  })
  const order = { mode: 'Delivery', duetime: 'asap' }
  const fine = { isEnabled: true, isOn: true, isInHours: true, global: true }
  expect(checkStatus._init({ cart: { ...order, branch: 'b' } })).toEqual({ branch: 'b', ...fine })
  // A record that is handed over is used directly, and the id comes from it when the cart names no
  // branch.
  expect(checkStatus._init({ branchData: open, cart: { ...order, branch: null } })).toMatchObject(fine)
  // One negative answer doesn't stop the others from being worked out; it only turns `global` off
  // as well.
  expect(checkStatus._init({ cart: { ...order, branch: 'disabled' } })).toEqual({
    branch: 'disabled',
    ...fine,
    isEnabled: false,
    global: false,
  })
  expect(checkStatus._init({ cart: { ...order, branch: 'unknown' } })).toBe(false)
})

test('the lead time: the mode of the point of sale, then the point of sale, then the mode, then 45', () => {
  const of = (pos?: object, leadtime?: string | number): number =>
    leadTime({ id: 'b', configs: { pos, modes: { Delivery: { leadtime } } } }, 'Delivery')
  const override = (value: string | number): object => ({ leadtime: { override: { value } } })
  // The first setting that reads as a finite number wins, so a word such as 'default' passes the
  // question on to the next source.
  expect(of({ ...override('60'), Delivery: override('20') }, '30')).toBe(20)
  expect(of({ ...override('60'), Delivery: override('default') }, '30')).toBe(60)
  expect(of({ ...override('default') }, '30')).toBe(30)
  // An empty text counts as not set, although it would convert to 0. A real 0 is kept, as the next
  // line shows.
  expect(of({}, '')).toBe(45)
  expect(of({}, 0)).toBe(0)
  expect(leadTime(undefined, 'Delivery')).toBe(45)
})

test('the menu of a branch', () => {
  // The group without a branch is ignored. B is matched by a branch's master or its own id; A is
  // the fallback for branches that match no group.
  const groups = [{ branch: 'A', isDefault: '1' }, {}, { branch: 'B' }]
  const shared = (centralmenu: object): SiteOptions => ({ centralmenu: { enabled: '1', ...centralmenu } })
  const followsB = { id: 'c', configs: { menu: { master: 'B' } } }
  expect(centralMenuBranch('c', followsB, shared({ groups }))).toBe('B')
  expect(centralMenuBranch('B', { id: 'B' }, shared({ groups }))).toBe('B')
  expect(centralMenuBranch('c', { id: 'c' }, shared({ groups }))).toBe('A')
  // The single `branch` of the central menu is read only when there are no groups at all. Here a
  // group exists but neither matches nor is the default, so the branch keeps its own menu.
  expect(centralMenuBranch('c', { id: 'c' }, shared({ groups: [{ branch: 'B' }], branch: 'X' }))).toBe('c')
  expect(centralMenuBranch('c', { id: 'c' }, shared({ groups: [], branch: 'X' }))).toBe('X')
  expect(centralMenuBranch(null, undefined, shared({ groups }))).toBe('A')
  expect(centralMenuBranch('c', followsB, { centralmenu: { enabled: '0', groups } })).toBe('c')
})

test('who may see a branch', () => {
  const on = { enabled: '1' }
  // Both switches have to be on before the list of allowed branches counts; otherwise even a
  // visitor without an account may see a branch.
  const approved: SiteOptions = { menu: { accountRequired: on, accountsNeedApproval: on } }
  const user = (allowedBranchs?: string[] | Record<string, string>): CustomerRecord => ({
    accountConfig: { allowedBranchs },
  })
  // This branch uses the menu of B, so 'group:B' admits the customer and 'group:c' doesn't.
  // Without a master or shared menus, the group is the branch's own id.
  const follower = { id: 'c', configs: { menu: { master: 'B' } } }
  const sees = (...allowed: string[]): boolean => canView('c', follower, user(allowed), approved)
  expect([sees('all'), sees('c'), sees('x', 'group:B'), sees('group:c'), sees()]).toEqual([
    true,
    true,
    true,
    false,
    false,
  ])
  expect(canView('c', undefined, user(['group:c']), approved)).toBe(true)
  expect(canView('c', follower, null, { menu: { accountRequired: on } })).toBe(true)
  // Without an id the answer is no, even for a customer who is allowed everything.
  expect(canView(null, undefined, user(['all']), {})).toBe(false)
  // The allowed branches may also come as an object with numbered keys; its values are what
  // counts. A 'group:' entry is returned as it stands and not resolved into branch ids.
  expect(availableBranchs(user({ 0: 'a', 1: 'all' }), ['a', 'b'])).toEqual(['a', 'b'])
  expect(availableBranchs(user(['group:B']), ['a', 'b'])).toEqual(['group:B'])
})
