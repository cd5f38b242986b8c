/*
 * Runs the branch module against a small page and a fake clock, and reads the outcome from the
 * page, the records and a few mocks. Before each test the site is rebuilt with branches a and b,
 * where a is the cart's, on a Monday at 12:30. Tests change a record directly or push a message
 * through routeEvent, then ask the rules again or let time pass. Calls of the order gate are
 * counted only after a microtask or a move of the clock, because a change reaches it later than
 * the push.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import { atHand } from '../../core/late'
import '../../core/time/serverClock'
import '../../core/functions/arrays'
import '../../core/functions/language'
import '../../core/functions/objects'
import '../../core/functions/time'
import '../../core/layout'
import type { BranchRecord } from '../../core/records'
import { emptyCart } from '../../core/state'
import '../../core/ui/widgets'
import type { DayHours } from '../../core/rules/hours'
import { vimo } from '../../core/vimo'
import { linesOf } from './hours'
import './rows'

/**
 * Read once at load, so the imports above must have registered the module by then. The records are
 * a different matter: they are replaced before each test.
 */
const { branchs } = vimo.modules
const toParent = vi.fn()
/**
 * Takes the place of btnsCheck, so its calls tell how often the order gate has looked.
 */
const gate = vi.fn()
/**
 * Reads the inline display alone: an element hidden by a class counts as shown, and so does a
 * selector that matches nothing. A mistyped selector therefore passes a check for true.
 */
const shown = (selector: string): boolean => document.querySelector<HTMLElement>(selector)?.style.display !== 'none'
const classes = (selector: string): string => document.querySelector(selector)!.className

/**
 * Times are minutes since midnight: 660 is 11:00 and 840 is 14:00; the evening runs from 1020,
 * 17:00, to 1320, 22:00.
 */
const lunch = { enabled: '1', start: 660, end: 840 }
const evening = { enabled: '1', start: 1020, end: 1320 }
/**
 * Builds a healthy branch that offers Delivery alone, with the same hours on all seven days. What
 * is in more replaces whole fields, so a configs given there drops the modes and hours made here.
 */
function branch(
  id: string,
  day: DayHours = { rows: [lunch, evening] },
  more: Partial<BranchRecord> = {},
): BranchRecord {
  // The default status comes first so that the given day can override it. Each weekday is an
  // object of its own, but all seven share one rows array: a push into one day's rows would change
  // the whole week.
  const hours = Array.from({ length: 7 }, (): DayHours => ({ status: 'open', ...day }))
  const pos = { integrated: 'true' }
  const modes = { Delivery: { enabled: 'true', leadtime: 45, hours } }
  return { id, online: true, enabled: 1, health: 'OK', configs: { pos, modes }, ...more }
}
/**
 * Sends a message the way the server's arrive. The cast lets a test leave fields out or use ids
 * and paths that the protocol's types would refuse.
 */
const push = (action: string, datas: object): void =>
  branchs.routeEvent({ module: 'branchs', action, datas } as Parameters<typeof branchs.routeEvent>[0])
/**
 * Looks the record up at each call, since a reference kept from an earlier test would point into
 * data that has been replaced.
 */
const record = (id: string): BranchRecord => vimo.datas.branchs[id]!

beforeEach(() => {
  vi.useFakeTimers()
  // Without an offset the time is local, so 12:30 falls within lunch, 11:00 to 14:00, in whatever
  // zone the tests run.
  vi.setSystemTime('2027-01-04T12:30:00') // a Monday
  vi.clearAllMocks()
  const locales = JSON.parse(readFileSync(join(import.meta.dirname, 'locales.json'), 'utf8'))
  Object.assign(globalThis, { locales })
  openSite({
    msgApi: { send: toParent },
    forms: { bindFields: { all: () => {} } },
    datas: {
      branchs: { a: branch('a'), b: branch('b') },
      cart: { ...emptyCart(), branch: 'a', mode: 'Delivery', duetime: 'asap' },
      options: { mode: 'restaurant' },
      siteInfos: { phone: '5145550100' },
    },
  })
  vimo.functions.btnsCheck = gate as never
  // A status change or a new config of the cart's branch calls both of these, and reprice without
  // a check that it exists.
  vimo.modules.cart = { side: { selectedBranch: vi.fn() }, reprice: vi.fn() } as never
  // The notices start with an inline display of none, which the shown helper can read; the
  // connection icons use the hidden class and are checked by class name. Only branch b has a row
  // in the selection list.
  document.body.innerHTML = `
    <div class="branchInfosToggle"><i class="statusIcon fa-info"></i></div>
    <div class="selectedBranch panel-default"></div>
    <div class="branchStatus" style="display: none"><p class="statusOffline"></p>
      <p class="branchOfflineMsg branchOfflineMsg_health" style="display: none"></p>
      <p class="branchOfflineMsg branchOfflineMsg_offline" style="display: none"></p></div>
    <p class="opensLater" style="display: none"><b></b></p>
    <div class="offHoursWarning" style="display: none"><span class="closedBranchModeStatus"></span>
      <span class="currentLeadTime" style="display: none"><b></b></span></div>
    <ul id="InformationsMenuDropdown"><a class="infoLink"></a><li class="currentBranchInfos hidden">
      <i class="branchConnexionStatus branchIsOnline hidden"></i><i class="branchConnexionStatus branchIsOffline hidden"></i></li></ul>
    <li class="branchSelectionItem" data-id="b"><p class="ChooseBranchRowStatusMessage hidden"></p>
      <div class="ChooseBranchRow well"></div></li>`
})
afterEach(() => {
  vi.useRealTimers()
})

test('the page shows the state of the chosen branch, and of no other', () => {
  const check = (id?: string): unknown => branchs._fcts.checkStatus._init({ branch: id })
  expect(check()).toEqual({ branch: 'a', isEnabled: true, isOn: true, isInHours: true, global: true })
  expect([shown('.offHoursWarning'), shown('.currentLeadTime')]).toEqual([false, true])
  expect(document.querySelector('.currentLeadTime b')!.textContent).toBe('45')

  // At 22:00 the evening is over for both branches. Branch a has also been failing for 31 minutes,
  // one more than the grace of 30.
  vi.setSystemTime('2027-01-04T22:00:00')
  Object.assign(record('a'), { health: 'FAIL', lastActive: new Date(Date.now() - 31 * 60_000).toISOString() })
  // Branch b is judged closed, yet the notice stays hidden because the cart belongs to a.
  expect(check('b')).toMatchObject({ isInHours: false, global: false })
  expect(shown('.offHoursWarning')).toBe(false)
  // With modeOnly the question is whether Delivery is offered today, so the answer is true even
  // after closing time, and asking it leaves the page alone.
  expect(branchs.functions.branchIsOpen({ b: 'a', modeOnly: true })).toBe(true)
  expect(shown('.offHoursWarning')).toBe(false)
  expect(check()).toMatchObject({ isOn: false, isInHours: false })
  expect([shown('.offHoursWarning'), shown('.branchStatus'), shown('.branchOfflineMsg_health')]).toEqual([
    true,
    true,
    true,
  ])
  expect(classes('.selectedBranch')).toContain('panel-danger')
  expect(classes('.statusIcon')).toContain('fa-warning')
  expect(document.querySelector('.closedBranchModeStatus')!.getAttribute('vimo-lang')).toBe(
    'system.fields.mode.Delivery',
  )

  // Without a mode, the notice would break off in the middle.
  vimo.datas.cart.mode = null
  check()
  expect(shown('.offHoursWarning')).toBe(false)
  vimo.datas.cart.mode = 'Delivery'

  vi.setSystemTime('2027-01-05T12:00:00')
  // Only the health is put back. The old lastActive stays in the record, so it must not count
  // against a branch whose health is OK.
  record('a').health = 'OK'
  check()
  expect([shown('.offHoursWarning'), shown('.branchStatus'), shown('.branchOfflineMsg_health')]).toEqual([
    false,
    false,
    false,
  ])
  expect(classes('.selectedBranch')).toContain('panel-default')
  // An unknown id gives plain false, not a state with false fields.
  expect(check('nobody')).toBe(false)

  // Its merchant has turned it off.
  const { configs } = record('a')
  // The health is OK by now, so the override alone takes the branch offline, and the page must
  // give that reason and not the health one.
  configs!.pos = { ...configs!.pos, status: { override: { value: 'offline' } } }
  check()
  expect([shown('.branchOfflineMsg_offline'), shown('.branchOfflineMsg_health')]).toEqual([true, false])
})

// An order needs 45 minutes, and 22:00 less 45 minutes is 21:15. The first step ends at 21:14:50,
// before that moment, and the second at 21:15:50, after it. Nothing is pushed in between.
test('the clock alone closes the branch within a minute', async () => {
  vi.setSystemTime('2027-01-04T21:13:50')
  branchs._fcts.checkStatus._init()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(gate).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(gate).toHaveBeenCalledOnce()
})

test('a failing branch is looked at again just after its grace has run out', async () => {
  const lastActive = new Date(Date.now() - 5 * 60_000).toISOString()
  push('branchStatusChange', { id: 'a', health: 'FAIL', lastActive })
  expect(branchs._fcts.checkStatus.checks.isOnline()).toBe(true)
  // The icon follows the health at once, while the branch still takes orders during its grace. The
  // link of the menu gets the class branchIsOffline too, hence the exclusion of anchors.
  expect(classes('.branchIsOffline:not(a)')).not.toContain('hidden')
  expect(toParent).toHaveBeenCalledWith({
    module: 'branch',
    action: 'status',
    datas: { id: 'a', health: 'FAIL', lastActive },
  })
  // Lets the look caused by the push itself happen first, so that the mock counts only what the
  // timer does.
  await Promise.resolve()
  gate.mockClear()
  // The timer runs for 1,800,500 ms from the message: one millisecond short of that nothing has
  // happened, and the next one fires it. The last sign of life is then 35 minutes old.
  await vi.advanceTimersByTimeAsync(1_800_499)
  expect(gate).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(gate).toHaveBeenCalledOnce()
  expect(branchs._fcts.checkStatus.checks.isOnline()).toBe(false)

  push('branchStatusChange', { id: 'a', health: 'FAIL' })
  // The recovery has to cancel the timer that the failure has just set. It carries no lastActive,
  // so the current time is recorded instead.
  push('branchStatusChange', { id: 'a', health: 'OK' })
  expect(record('a').lastActive).toBe(new Date().toISOString())
  await Promise.resolve()
  gate.mockClear()
  // Longer than the 1,800,500 ms of the recheck, so a timer left behind would show up here.
  await vi.advanceTimersByTimeAsync(2_000_000)
  expect(gate).not.toHaveBeenCalled()
})

// Turning online off makes both isEnabled and isOn false, even with a 1 left in online_status.
// Turning enabled off while online is true changes isEnabled alone.
test('pushed flags are booleans, and "off" stays off under the older name too', () => {
  record('b').online_status = 1
  push('branchStatusChange', { id: 'b', online: false })
  expect(branchs._fcts.checkStatus._init({ branch: 'b' })).toMatchObject({ isEnabled: false, isOn: false })
  expect(document.querySelector('.ChooseBranchRowStatusMessage')!.textContent).toContain('Disabled branch')
  push('branchStatusChange', { id: 'b', online: true, enabled: false })
  expect(branchs._fcts.checkStatus._init({ branch: 'b' })).toMatchObject({ isEnabled: false, isOn: true })
})

test('settings and addresses of a branch follow the server', async () => {
  push('settings.set', { id: 'a', path: 'pos.status.override', value: { value: 'offline' } })
  await Promise.resolve()
  // This path also runs updateHealth, which reports a change of its own; the gate still looks just
  // once.
  expect(gate).toHaveBeenCalledOnce()
  expect(branchs._fcts.checkStatus.checks.isOnline()).toBe(false)
  // Neither a path nor an id from a message may reach Object.prototype. Anything written there
  // would appear on the fresh objects checked below.
  push('settings.set', { id: 'a', path: '__proto__.polluted', value: 'yes' })
  push('settings.set', { id: 'a', path: 'constructor.prototype.polluted', value: 'yes' })
  push('configUpdated', { id: '__proto__', configs: {} })
  expect({}).not.toHaveProperty('polluted')
  expect({}).not.toHaveProperty('configs')
  // Entities in the address are decoded before it is stored.
  push('addressUpdated', { id: 'b', address: { city: 'L&eacute;vis' } })
  expect(record('b').address).toEqual({ city: 'Lévis' })
  // A config without modes has no hours, which counts as closed. The next message names no known
  // branch and must not create a record.
  push('configUpdated', { id: 'a', configs: {} })
  expect(branchs._fcts.checkStatus._init()).toMatchObject({ isInHours: false })
  push('configUpdated', { id: 'nobody', configs: {} })
  expect(Object.keys(vimo.datas.branchs)).toEqual(['a', 'b'])

  const home = { routeEvent: vi.fn() }
  vimo.modules.home = home as never
  const answer = { module: 'branchs', action: 'branchSearchResult', datas: [], refModule: 'home' }
  branchs.routeEvent(answer as never)
  // Every object inherits a constructor, so this name must not pass for a module. Only the first
  // answer arrives, and it arrives whole.
  branchs.routeEvent({ ...answer, refModule: 'constructor' } as never)
  expect(home.routeEvent).toHaveBeenCalledExactlyOnceWith(answer)
})

test('a day that gets its first hours is open, and a date that gets some of its own keeps to them', () => {
  vimo.datas.branchs.a = branch('a', { rows: undefined })
  expect(branchs._fcts.checkStatus._init()).toMatchObject({ isInHours: false })
  // The day has no rows yet, so the path has to create the list as well as its first entry. Index
  // 1 is Monday, as the week starts with Sunday at 0.
  push('settings.set', { id: 'a', path: 'modes.Delivery.hours.1.rows.0', value: lunch })
  expect(branchs._fcts.checkStatus._init()).toMatchObject({ isInHours: true })
  expect(atHand(branchs.functions).branchOpenHoursForDay().today).toContain('11:00 AM')
  expect(atHand(branchs.functions).branchOpenHours({ b: record('a') }).label).toBe('11:00 / 14:00')
  // Hours of a date replace those of its weekday: 540 to 600 is 09:00 to 10:00, so at 12:30 the
  // branch is closed although lunch is still set.
  const special = { status: 'open', time_open: 540, time_close: 600 }
  push('settings.set', { id: 'a', path: 'modes.Delivery.hours.1.special.2027-01-04.0', value: special })
  expect(branchs._fcts.checkStatus._init()).toMatchObject({ isInHours: false })
  expect(atHand(branchs.functions).branchOpenHours({ b: record('a') }).label).toBe('09:00 / 10:00')
})

test('the hours on the page follow the language', () => {
  vimo.cfg.supportedLanguages.system = ['en_CA', 'fr_CA']
  Object.assign(vimo.modules, { system: { title: { setDocTitle() {} } } })
  $('<p class="hours">').html(atHand(branchs.functions).branchOpenHoursForDay().today).appendTo(document.body)
  // The markup was inserted once and isn't built again, so the change of language has to rewrite
  // the times already on the page.
  vimo.functions.language.change('fr_CA')
  expect($('.hours').text()).toBe('11:00 - 14:00, 17:00 - 22:00')
})

// All four cases push FAIL, and the first still looks fine because the record has no lastActive.
// The offline case has no hours either, which shows that being offline is named before being
// closed.
test.each<[string, Partial<BranchRecord>, string, string]>([
  ['fine', {}, '', 'well'],
  ['disabled', { enabled: 0 }, 'Disabled branch', 'alert-danger'],
  ['offline', { configs: { pos: { status: { override: 'offline' } } } }, 'Temporarily offline', 'alert-danger'],
  ['closed', { configs: {} }, 'Outside of business hours', 'alert-warning'],
])('the row of a branch that is %s', (_, more, text, look) => {
  Object.assign(record('b'), more)
  branchs.updateHealth({ id: 'b', health: 'FAIL' })
  expect(document.querySelector('.ChooseBranchRowStatusMessage')!.textContent!.trim()).toBe(text)
  expect(classes('.ChooseBranchRow')).toContain(look)
  expect(document.querySelector<HTMLElement>('.branchSelectionItem')!.dataset.health).toBe('FAIL')
})

/** Markup as it reads, locale paths in brackets. */
const plain = (html: string): string =>
  html
    .replace(/<span vimo-lang="[\w.]*?(\w+)"><\/span>/g, '[$1]')
    .replace(/<span class="([^"]*)">/g, (_, cls) => (cls ? `${cls}: ` : ''))
    .replace(/<br>/g, ' + ')
    .replace(/<[^>]+>/g, '')

test('the hours of a day and the short hours of a row', () => {
  // Gives every day of branch a the same hours and returns today's text, or that of the given
  // weekday. The hours stay in the record, so each call of row below describes the last call of
  // this one.
  const today = (day: DayHours, weekday?: number): string => {
    record('a').configs!.modes!.Delivery!.hours = Array.from({ length: 7 }, () => ({ status: 'open', ...day }))
    return plain(atHand(branchs.functions).branchOpenHoursForDay({ day: weekday }).today)
  }
  const row = (): object => {
    const { cls, lang, label } = atHand(branchs.functions).branchOpenHours({ b: record('a') })
    return { cls, lang, label: plain(label) }
  }
  const closedToday = { '2027-01-04': [{ status: 'closed' as const }] }
  // A row that nobody has turned on or off takes orders, but isn't announced.
  expect(today({ rows: [lunch, { start: 900, end: 960 }, evening] })).toBe(
    'text-success: 11:00 AM - 2:00 PM, 5:00 PM - 10:00 PM',
  )
  expect(row()).toMatchObject({ label: '11:00 / 14:00 + 15:00 / 16:00 + 17:00 / 22:00' })
  today({ rows: [lunch, evening] })
  expect(row()).toEqual({ cls: 'success', lang: '', label: '11:00 / 14:00 + 17:00 / 22:00' })
  // An end of 0 means midnight at the close of the day, not its beginning.
  expect(today({ rows: [{ enabled: '1', start: 1080, end: 0 }] })).toBe('6:00 PM - [minuit]')
  // Weekday 0 asked on Monday the 4th means the coming Sunday, the 10th, whose own hours replace
  // lunch.
  expect(
    today({ rows: [lunch], special: { '2027-01-10': [{ status: 'open', time_open: 600, time_close: 660 }] } }, 0),
  ).toBe('10:00 AM - 11:00 AM')
  expect(today({ rows: [lunch], special: closedToday })).toBe('[closed]')
  expect(row()).toEqual({ cls: 'danger', lang: 'branchs.hours.labels.unavailable', label: '' })
  expect(today({ rows: [{ enabled: '1', start: 0, end: 1440 }] })).toBe('[allDay]')
  expect(row()).toEqual({ cls: 'success', lang: '', label: '[allday]' })
  expect(today({ status: 'closed' })).toBe('text-danger:  [na] [Delivery]')
  // A week without any days reads as closed, while a single date that is closed reads as
  // unavailable.
  record('a').configs!.modes!.Delivery!.hours = []
  expect(row()).toEqual({ cls: 'danger', lang: 'branchs.hours.labels.closed', label: '' })

  // Lunch ended at 14:00, so at 15:00 its hours are still given, but struck through.
  vi.setSystemTime('2027-01-04T15:00:00')
  expect(today({ rows: [lunch] })).toBe('striked diag: 11:00 AM - 2:00 PM')
})

test('the telephone of a branch and the range of lead times', () => {
  const { branchPhone, getLeadTimes } = branchs.functions
  // The address comes before the record's own numbers, and the site's number is the last resort.
  expect(branchPhone({ id: 'a', phone: '1', tollfree: '2', address: { phone: '3' } })).toBe('3')
  expect(branchPhone({ id: 'a' })).toBe('5145550100')
  record('b').configs!.modes!.Delivery!.leadtime = '20'
  vimo.datas.branchs.c = { ...branch('c'), stealth: true }
  vimo.datas.branchs.c.configs!.modes!.Delivery!.leadtime = 10
  // The text '20' counts as a number. Branch c would lower the minimum to 10, but a stealth branch
  // is left out.
  expect(getLeadTimes()).toEqual({ min: 20, max: 45 })
  expect(getLeadTimes({ mode: 'Catering' })).toEqual({ min: 0, max: 0 })
})

test('an address has a line for the street and one for the town, without what is missing', () => {
  const town = { city: 'Montréal', state: 'QC', zipcode: 'H2H 1X1' }
  expect(linesOf({ stnumber: '12', street: 'rue Rachel', ...town })).toEqual([
    '12, rue Rachel',
    'Montréal, QC, H2H 1X1',
  ])
  expect(linesOf({ street: 'rue Rachel', city: 'Montréal' })).toEqual(['rue Rachel', 'Montréal'])
})
