import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../time/serverClock'
import { openSite } from '../fixture'
import type { BranchRecord } from '../records'
import { vimo } from '../vimo'
import './time'
import { timeSelection } from './timeSelection'

/**
 * Minutes since midnight. An end of 0 is the midnight that closes the day, and 0 to 0 is open day
 * and night.
 */
const row = (start: number, end: number): object => ({ enabled: '1', start, end })
function branch(id: string, rows: object[], more: object = {}, enabled: unknown = '1'): BranchRecord {
  // All seven days get the same rows, so the weekday matters only where a test changes one day.
  // `more` is spread last and can override `enabled`.
  const hours = Array.from({ length: 7 }, () => ({ status: 'open' as const, rows }))
  return { id, enabled: enabled as string, configs: { modes: { Carryout: { enabled: 'true', hours, ...more } } } }
}

let list: HTMLSelectElement
let lead: Record<string, number> = {}
/**
 * The language engine is a stub, so "asap" has no text and shows its value; the entry for an empty
 * offer has neither and reads "none". Disabled times are included.
 */
const texts = (): string => [...list.options].map(({ value, text }) => text || value || 'none').join(' ')

function open(time: string, branches: BranchRecord[], options: { timespan?: string; branch?: string } = {}): string {
  vi.setSystemTime(`2027-01-04T${time}:00`)
  Object.assign(vimo.datas, {
    options: { delays: { timespan: options.timespan } },
    branchs: Object.fromEntries(branches.map((one) => [one.id, one])),
    cart: { branch: options.branch ?? null, mode: 'Carryout' },
  })
  timeSelection.generate(list)
  return texts()
}
/** Shortens a list to its first entries and its last. */
const ends = (text: string): string => text.replace(/^(\S+ \S+ \S+)( .*)? (\S+)$/, '$1 … $3')

beforeEach(() => {
  vi.useFakeTimers()
  lead = {}
  list = document.createElement('select')
  // A lead time set for the mode wins over one set for the branch; 45 minutes apply when neither
  // is set.
  const getLeadTime = ({ branch, mode }: { branch?: string; mode?: string } = {}): number =>
    lead[mode ?? vimo.datas.cart.mode!] ?? lead[branch ?? vimo.datas.cart.branch!] ?? 45
  openSite({
    functions: { language: { parseLocales: () => {} } },
    modules: { branchs: { functions: { getLeadTime } } },
  })
})
afterEach(() => {
  vi.useRealTimers()
})

test('the list follows the clocks and the hours of its branch', () => {
  const far = { ...branch('a', [row(660, 1320)]), timezone: 'Pacific/Kiritimati', address: { city: 'London' } }
  // Kiritimati is 14 hours ahead of UTC, so 23:00 is 13:00 there. The next step, 13:15, plus 45
  // minutes makes 14:00 still too close, and 14:15 comes first.
  vi.stubEnv('TZ', 'UTC')
  // There it is the next morning.
  expect(ends(open('23:00', [far]))).toBe('asap 14:15 14:30 … 21:15')
  // The note about the zone is inserted behind the list, which needs a parent for that.
  document.body.replaceChildren(list)
  timeSelection.generate(list)
  expect(document.body.textContent).toContain('London')
  list.value = '900'
  // The second spread replaces the hours but keeps the zone and the address. Closing at 18:00
  // still leaves 15:00 (900) on offer, so the choice stays; closing at 15:00 below does not.
  vimo.datas.branchs.a = { ...far, ...branch('a', [row(660, 1080)]) }
  timeSelection.renew(list)
  expect([ends(texts()), list.value]).toEqual(['asap 14:15 14:30 … 17:15', '900'])
  vimo.datas.branchs.a = { ...far, ...branch('a', [row(660, 900)]) }
  timeSelection.renew(list)
  expect(list.value).toBe('asap')
  // The next day.
  vimo.datas.branchs.a = far
  timeSelection.renew(list)
  list.value = '900'
  // The same times are offered a day later, but the list was filled for another date, so
  // yesterday's choice is dropped.
  vi.setSystemTime(Date.now() + 86_400_000)
  timeSelection.renew(list)
  expect(list.value).toBe('asap')
  vi.unstubAllEnvs()
})

test('the due times of one branch', () => {
  const day = [branch('a', [row(660, 1320)])]
  // The first time is opening plus lead time, 660 + 45 = 705. The last is closing less lead time,
  // 1320 - 45 = 1275.
  expect(ends(open('10:07', day))).toBe('11:45 12:00 12:15 … 21:15')
  expect(ends(open('10:00', [branch('a', [row(660, 1320)], { availableAtOpen: { enabled: '1' } })]))).toBe(
    '11:15 11:30 11:45 … 21:15',
  )
  // Those before would become "as soon as possible" once they are chosen.
  expect(ends(open('11:30', day))).toBe('asap 12:45 13:00 … 21:15')
  expect(ends(open('10:07', day, { timespan: '30' }))).toBe('11:45 12:15 12:45 … 21:15')
  expect(open('21:50', day)).toBe('none')
  expect(list.options[0]!.disabled).toBe(true)
  expect(open('20:50', [branch('a', [row(660, 840), row(1020, 1320)])])).toBe('asap')
  expect(ends(open('09:00', [branch('a', [row(0, 0)])]))).toBe('asap 10:15 10:30 … 23:15')
  expect(open('23:50', [branch('a', [row(0, 0)])])).toBe('asap')
  // The last orders of the day.
  lead = { a: 20 }
  // 21:39 is minute 1299, and 1299 + 20 = 1319 is still before closing at 1320. A minute later the
  // sum is 1320, which is no longer before it.
  expect([open('21:39', day), open('21:40', day)]).toEqual(['asap', 'none'])
  lead = {}
  expect(open('09:00', [branch('a', [row(660, 1320)], { asapOnly: { enabled: '1' } })])).toBe('asap')
  expect(open('12:00', [branch('a', [row(660, 1320)], { enabled: 'false' })])).toBe('none')
})

test('who is open past midnight takes orders until then', () => {
  // The row from midnight to 03:00 carries the evening on, so 23:45 is offered. Times after
  // midnight are left for the next day's list.
  expect(ends(open('22:40', [branch('a', [row(0, 180), row(1080, 0)])]))).toBe('asap 23:45')
  expect(open('23:50', [branch('a', [row(0, 180), row(1080, 0)])])).toBe('asap')
  expect(open('23:50', [branch('a', [row(1080, 0)])])).toBe('none')
})

test('a shop sends its parcels when it can, also before it opens', () => {
  vimo.cfg.site = { ...vimo.cfg.site, mode: 'retail' }
  expect(open('10:07', [branch('a', [row(660, 1320)])])).toBe('asap')
})

test('a time that the branch would refuse can not be chosen, nor stay so with another way to order', () => {
  open('10:07', [branch('a', [row(660, 1320)])])
  // Both are listed but refused, as they lie exactly 45 minutes from opening and from closing. The
  // first usable time is therefore 12:00, or 720.
  expect([...list.options].filter(({ disabled }) => disabled).map(({ text }) => text)).toEqual(['11:45', '21:15'])
  expect(list.value).toBe('720')
  const chosenAfter = (chosen: unknown): string => {
    timeSelection.generate(list, { chosen })
    return list.value
  }
  // A disabled time isn't restored, a number is compared as text, and null matches no entry, so
  // the first usable time stands.
  expect(['705', 750, null].map(chosenAfter)).toEqual(['720', '750', '720'])
})

test('times for which it is too early to order can be chosen once it no longer is, within a minute', () => {
  const usable = (): string =>
    [...list.options].flatMap(({ disabled, text, value }) => (disabled ? [] : text || value)).join(' ')
  const patient = branch('a', [row(660, 840), row(1020, 1320)], { preOrder: { delay: '2' } })
  // The evening opens at 17:00 and takes orders from 15:00, so at 10:07 its times are listed but
  // disabled.
  open('10:07', [patient])
  expect(ends(usable())).toBe('12:00 12:15 12:30 … 13:00')
  open('14:59', [patient])
  expect([usable(), texts()]).toEqual(['', 'none'])
  // The first check comes after 1 second and the next 60 seconds later, at 15:00:01, when the
  // evening has become available.
  vi.advanceTimersByTime(61_000)
  expect(ends(usable())).toBe('18:00 18:15 18:30 … 21:00')
  // Another branch has no such limit.
  open('10:07', [patient, branch('b', [row(660, 840), row(1020, 1320)])])
  expect(usable()).toContain('18:00')
})

test('the hour that is left out when clocks go forward can not be chosen', () => {
  vi.stubEnv('TZ', 'America/Toronto')
  vi.setSystemTime('2027-03-14T00:50:00')
  vimo.datas.branchs = { a: branch('a', [row(0, 300)], { availableAtOpen: { enabled: '1' } }) }
  vimo.datas.cart = { branch: 'a', mode: 'Carryout' } as typeof vimo.datas.cart
  timeSelection.generate(list)
  // From 00:50 the next step is 01:00, and 45 minutes more rule out 01:45. The steps from 02:00 to
  // 02:45 don't exist that night, so 03:00 follows "asap".
  expect(texts()).toBe('asap 03:00 03:15 03:30 03:45 04:00 04:15')
  vi.unstubAllEnvs()
})

test('the times of another mode than that of the order go by what that mode takes', () => {
  lead = { Carryout: 15, Delivery: 60 }
  const both = branch('a', [row(660, 1320)])
  const { modes } = both.configs!
  modes!.Delivery = modes!.Carryout
  expect(ends(open('12:00', [both], { branch: 'a' }))).toBe('asap 12:45 13:00 … 21:45')
  timeSelection.generate(list, { mode: 'Delivery' })
  expect(ends(texts())).toBe('asap 13:30 13:45 … 21:00')
  list.value = '810'
  // At 12:20 the next step is 12:30, and Delivery's 60 minutes reach 13:30 (810), which is now too
  // close. With the 15 minutes of the cart's mode it would have stayed, so the check must remember
  // the list's own mode.
  vi.setSystemTime('2027-01-04T12:20:00')
  vi.advanceTimersByTime(1000)
  expect(list.value).toBe('asap')
})

test('a date with hours of its own', () => {
  const onMonday = (special: object[], status = 'open'): string => {
    const monday = branch('a', [row(660, 1320)])
    // 4 January 2027 is a Monday, at index 1 because the week starts with Sunday.
    Object.assign(monday.configs!.modes!.Carryout!.hours![1]!, { status, special: { '2027-01-04': special } })
    return ends(open('10:07', [monday]))
  }
  const evening = { status: 'open', time_open: 1080, time_close: 0 }
  // One closed entry closes the whole date, even with open hours behind it. Below, a date's open
  // hours win over a weekday that is closed.
  expect(onMonday([{ status: 'closed' }, evening])).toBe('none')
  expect(onMonday([evening], 'closed')).toBe('18:45 19:00 19:15 … 23:15')
})

test('without a chosen branch the hours of all of them lie on top of each other', () => {
  const early = branch('a', [row(600, 780)])
  const late = branch('b', [row(660, 840)])
  // 10:00 to 13:00 and 11:00 to 14:00 merge into 10:00 to 14:00, which gives 10:45 to 13:15.
  expect(ends(open('08:00', [early, late]))).toBe('10:45 11:00 11:15 … 13:15')
  expect(ends(open('08:00', [early, late], { branch: 'b' }))).toBe('11:45 12:00 12:15 … 13:15')
  // Turned off by the server's push, which says so with a boolean.
  expect(ends(open('08:00', [early, branch('b', [row(660, 840)], {}, false)]))).toBe('10:45 11:00 11:15 … 12:15')
  // One that closes at midnight, or never, doesn't lose its evening to one that closes earlier.
  expect(ends(open('08:00', [branch('a', [row(0, 0)]), late]))).toBe('asap 09:15 09:30 … 23:15')
})

test('a chosen time that has come too close gives way within a minute', () => {
  open('11:30', [branch('a', [row(660, 1320)])])
  list.value = '765'
  vi.advanceTimersByTime(1000)
  expect(list.value).toBe('765')
  vi.advanceTimersByTime(60_000)
  expect(list.value).toBe('765')
  // The next step is now 12:00, and 720 + 45 = 765 is the chosen time itself, which already counts
  // as too close.
  vi.setSystemTime('2027-01-04T11:45:00')
  vi.advanceTimersByTime(60_000)
  expect(list.value).toBe('asap')
  expect(texts()).not.toContain('12:45')

  // A dialog has had a list of its own.
  open('11:30', [branch('a', [row(660, 1320)])])
  list.className = 'timeselection'
  list.value = '765'
  document.body.replaceChildren(list)
  // The single pending check now belongs to this other list. The page's list is still looked at,
  // because it has the class and was filled before.
  timeSelection.generate(document.createElement('select'))
  vi.setSystemTime('2027-01-04T12:00:00')
  vi.advanceTimersByTime(1000)
  expect(list.value).toBe('asap')

  open('09:00', [branch('a', [row(660, 750)], { availableAtOpen: { enabled: '1' } })])
  expect(texts()).toBe('11:00 11:15 11:30 11:45')
  for (const time of ['10:30', '11:00', '11:15', '11:30']) {
    vi.setSystemTime(`2027-01-04T${time}:00`)
    // A change event runs the check at once, without the timer.
    list.dispatchEvent(new Event('change', { bubbles: true }))
  }
  // An order that is made at once can still be ready.
  expect(texts()).toBe('asap')
  open('09:00', [branch('a', [row(660, 750)], { availableAtOpen: { enabled: '1' } })])
  vi.setSystemTime('2027-01-04T11:50:00')
  vi.advanceTimersByTime(1000)
  expect(texts()).toBe('none')
  // Each new check replaces the one that was pending, however often the list was filled or
  // changed.
  expect(vi.getTimerCount()).toBe(1)

  // The page was left open overnight.
  vi.setSystemTime('2027-01-05T10:00:00')
  // The check finds a list of yesterday and fills it anew. At 10:01 the next step is 10:15, so
  // 11:00 is too close and 11:15 comes first.
  vi.advanceTimersByTime(60_000)
  expect(texts()).toBe('11:15 11:30 11:45')
})
