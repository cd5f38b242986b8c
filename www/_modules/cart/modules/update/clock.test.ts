/*
 * Checks how the order and the menu follow the time, with a faked clock and a site made of stubs.
 * Most tests call followClock once, so that it notes the present state and sets its timer, then
 * move the time on and look at what was called. Advancing the timers lets the clock run by itself;
 * setting the system time moves only the date, so followClock has to be called again. The clock
 * module keeps its state from one test to the next, since only the mocks are cleared in between.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import '../../../../core/basics'
import { timeSelection } from '../../../../core/functions/timeSelection'
import '../../../../core/time/serverClock'
import type { Cart } from '../../../../core/records'
import { emptyCart, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { agree } from '../../storing'
import { followClock } from './clock'

const told = vi.fn()
const reprice = vi.fn()
const renew = vi.fn()
const receive = vi.fn()
/**
 * Half a minute past the full minute, so the first tick comes after 30 seconds, at 12:01:00.
 */
const noon = new Date(2027, 0, 4, 12, 0, 30).getTime()
const day = 86_400_000
const three = new Date(2027, 0, 4, 15).getTime()

beforeEach(() => {
  vi.useFakeTimers({ now: noon })
  vi.clearAllMocks()
  openSite({
    toastr: told,
    modules: {
      promos: { _datas: { promos: {} } },
      categories: { _branch: () => 'menu', _update: renew, _fcts: { isAvailable: () => Date.now() < three } },
      products: { getProductPrice: () => 1, single: { _parseReceived: receive } },
      cart: {
        reprice,
        // Saving does nothing here, so the store keeps exactly what comeBack has written.
        save() {},
        saveNow() {},
        duetime: { set: (value: string) => Object.assign(vimo.datas.cart, { duetime: value }) },
      },
    },
  })
})
afterEach(() => void vi.useRealTimers())

/** The customer comes back to the cart that the store has kept. */
function comeBack(cart: Partial<Cart>): void {
  vimo.datas.cart = { ...emptyCart(), ...cart }
  // The cart in use and the stored one must name the same due time. If they differed, it would
  // count as just chosen, and yesterday's date would no longer matter.
  vimo.storage.setItem(storeKey('cart'), JSON.stringify(vimo.datas.cart))
  agree()
}

// Due times are minutes since midnight, and noon is 720. So 700 (11:40) has passed already, 740
// (12:20) passes within the hour, and 900 (15:00) is still to come at 13:00. The 900 of yesterday
// is dropped although 900 is more than 720, because it was stored on another day. The word asap is
// no number and can't pass.
test.each([
  ['asap', 'yesterday', 'asap', 'asap'],
  ['700', 'today', 'asap', 'asap'],
  ['740', 'today', '740', 'asap'],
  ['900', 'today', '900', '900'],
  ['900', 'yesterday', 'asap', 'asap'],
])('at noon a due time of %s that was chosen %s is %s, and an hour later %s', (duetime, chosen, now, later) => {
  const choice = { duetime, storedAt: chosen === 'today' ? noon : noon - day }
  // The empty cart has to come first: the calls of `told` add up over both rounds, and the second
  // round expects one at most.
  for (const items of [[], [{ id: 'soup', qty: 1 }]]) {
    comeBack({ ...choice, customers: [{ crow: 0, items }] })
    vi.setSystemTime(noon)
    followClock()
    expect(vimo.datas.cart.duetime).toBe(now)
    vi.advanceTimersByTime(3_600_000)
    expect(vimo.datas.cart.duetime).toBe(later)
    // Over an empty cart nobody needs to hear of it.
    expect(told).toHaveBeenCalledTimes(items.length && duetime !== later ? 1 : 0)
  }
  // A catering isn't for today: its customer hears nothing of the time that he had chosen before.
  told.mockClear()
  comeBack({ ...choice, mode: 'Catering', customers: [{ crow: 0, items: [{ id: 'soup', qty: 1 }] }] })
  followClock()
  expect(told).not.toHaveBeenCalled()
})

test('who comes back after a day keeps the time that he has chosen just now', () => {
  comeBack({ duetime: 'asap', storedAt: noon - day })
  followClock()
  // Set without being stored: the store still says asap, so 900 counts as new and the old storedAt
  // is ignored.
  vimo.datas.cart.duetime = '900'
  followClock()
  expect(vimo.datas.cart.duetime).toBe('900')
  // Another dish doesn't make the time of his last visit one of today.
  comeBack({ duetime: '900', storedAt: noon - day })
  vimo.datas.cart.customers = [{ crow: 0, items: [{ id: 'soup', qty: 1 }] }]
  followClock()
  expect(vimo.datas.cart.duetime).toBe('asap')
})

test('who comes back to a list of due times finds none chosen that was for yesterday', () => {
  vimo.cfg.site = { ...vimo.cfg.site, mode: 'retail' }
  Object.assign(vimo.functions, { forms: { timeSelection }, language: { parseLocales() {} } })
  vimo.datas.cart = emptyCart()
  const list = document.createElement('select')
  timeSelection.generate(list)
  // The cart's own due time isn't touched in this test, so the change back to asap comes from the
  // check of the list.
  list.insertAdjacentHTML('beforeend', '<option value="900">')
  list.value = '900'
  followClock()
  expect(list.value).toBe('900')
  // The timers of a device that sleeps stand still.
  vi.setSystemTime(noon + day)
  followClock()
  expect(list.value).toBe('asap')
})

test('a table that was scanned for dinner is that of the whole evening, and not of the next day', () => {
  const clearSelected = vi.fn()
  Object.assign(vimo.modules, { branchs: { clearSelected } })
  const { cart: module } = vimo.modules
  Object.assign(module, { mode: { set: (mode: null) => Object.assign(vimo.datas.cart, { mode }) } })
  const inhouse_config = { id: '7', location: 'Table 7', version: '1' }
  vimo.datas.cart = { ...emptyCart(), mode: 'Inhouse', branch: 'b', inhouse_config, scannedAt: noon }
  followClock()
  // Five hours are within the six for which a scanned table counts; the whole day added below is
  // not.
  vi.advanceTimersByTime(5 * 3_600_000)
  expect(vimo.datas.cart).toMatchObject({ mode: 'Inhouse', inhouse_config })
  // The timers of a phone in a pocket stand still.
  vi.setSystemTime(noon + day)
  followClock()
  expect(vimo.datas.cart).toMatchObject({ mode: null })
  expect(vimo.datas.cart).not.toHaveProperty('inhouse_config')
  expect([clearSelected.mock.calls.length, told.mock.calls.length]).toEqual([1, 1])
})

test('at midnight the order is worked out anew, and the products before the customer are those of the new day', () => {
  const showAgain = vi.fn()
  vimo.modules.system = { showAgain } as never
  document.body.setAttribute('vimo-page', 'category')
  vimo.datas.cart = emptyCart()
  followClock()
  // A day from noon to noon passes midnight once, so among its many ticks just one may reprice and
  // show the menu again.
  vi.advanceTimersByTime(day)
  expect([reprice, showAgain].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
  document.body.removeAttribute('vimo-page')
})

test('a special that comes in a numbered record begins on time', () => {
  // Keyed by number like a record, not a list; the specials are read by their values, so both
  // forms work.
  const special = { 0: { startDate: new Date(noon + 5000).toISOString(), endDate: new Date(noon + day).toISOString() } }
  Object.assign(vimo.datas, { cart: emptyCart(), products: { soup: { id: 'soup', price: { special } } } })
  vimo.modules.products.getProductPrice = () => (Date.now() > noon + 5000 ? 1 : 2)
  followClock()
  // The test before ended on the next day. Going back to this one can look like a change of day,
  // so the first call may reprice by itself.
  reprice.mockClear()
  // A turn is counted one millisecond after the given time, here at 5001, when the stubbed price
  // has changed too. That is earlier than the next full minute, so the timer is set for it.
  vi.advanceTimersByTime(5001)
  expect(reprice).toHaveBeenCalledOnce()
})

test('what is served until three is out of the order at three, and out of the menu', () => {
  Object.assign(vimo.datas, { cart: emptyCart(), categories: { menu: { lunch: { id: 'lunch', isAvailable: true } } } })
  followClock()
  // Stops one millisecond before three, with the last tick at 14:59. The next millisecond brings
  // the tick of 15:00, at which the stub says that the category is no longer served.
  vi.advanceTimersByTime(three - noon - 1)
  expect(reprice).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(reprice).toHaveBeenCalledOnce()
  expect(renew.mock.calls).toEqual([[{ clientid: 'menu', id: 'lunch' }]])
})

test('what has been lost of the order is asked for again', () => {
  const id = 'e0000001-aaaa-4aaa-8aaa-aaaaaaaaaaaa'
  const load = vi.fn()
  // The shared stub has no `load`, which followClock calls only when something is lost.
  vimo.modules.products.single = { load } as never
  const customers = [{ items: [{ id }] }] as never
  Object.assign(vimo.datas, { cart: { ...emptyCart(), customers }, products: { [id]: { id, isAwaited: true } } })
  followClock()
  expect(load).toHaveBeenCalledWith([id])
})

test('a price on the page follows the clock, also that of a product that came only just before', () => {
  Object.assign(vimo.datas, { cart: emptyCart(), products: {} })
  followClock()
  const special = [{ startDate: new Date(0).toISOString(), endDate: new Date(noon + 5000).toISOString() }]
  // These come after the timer was set, so it fires at the full minute and not when the special
  // ends. The end at noon plus 5001 ms still lies between the last look at noon and this one, so
  // the soup is passed on once. Later looks start after it, and the tea has no special at all.
  Object.assign(vimo.datas.products, { soup: { id: 'soup', price: { special } }, tea: { id: 'tea' } })
  vi.advanceTimersByTime(60_000)
  expect(receive.mock.calls).toEqual([[{ datas: { item: vimo.datas.products.soup } }]])
  vi.advanceTimersByTime(300_000)
  expect(receive).toHaveBeenCalledOnce()
})
