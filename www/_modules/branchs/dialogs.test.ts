/*
 * Opens the dialogs of hours and of an offline branch on an empty page and reads what they have
 * put there. Opening itself is mocked, so only the markup, the calls to other modules and the cart
 * are checked. Each test sets up the records or search fields that its dialog reads before showing
 * it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import '../../core/functions/language'
import '../../core/functions/time'
import '../../core/layout'
import type { DayHours } from '../../core/rules/hours'
import { emptyCart } from '../../core/state'
import { template } from '../../core/templates'
import '../../core/ui/portlets'
import '../../core/ui/widgets'
import { vimo } from '../../core/vimo'
import { showHours } from './hoursDialog'
import { showOffline } from './offlineDialog'

beforeEach(() => {
  $.fn.modal = vi.fn() as never
  document.body.innerHTML = ''
  // With no texts loaded, labels are recognised by their locale path and not by words.
  Object.assign(globalThis, { locales: {} })
  openSite({
    cfg: { language: 'fr_CA' },
    forms: { bindFields: { all() {} } },
    datas: { cart: { ...emptyCart(), branch: 'a', mode: 'Delivery' } },
  })
})

test('the hours of the week, then the dates that have their own, earliest first', () => {
  const lunch = { enabled: '1', start: 660, end: 840 }
  // Each day gets a rows array of its own, so the push into day 3 below leaves the others as they
  // are.
  const hours: DayHours[] = Array.from({ length: 7 }, () => ({ status: 'open', rows: [lunch] }))
  hours[1] = { status: 'closed', special: { '2027-03-01': [{ status: 'open', time_open: 600, time_close: 720 }] } }
  // A row from 0 to 0 stands for the whole day.
  hours[2]!.rows = [{ enabled: '1', start: 0, end: 0 }]
  // Only the last of these is listed: one row is turned off, and one has never been turned on.
  hours[3]!.rows!.push(
    { enabled: '0', start: 900, end: 960 },
    { start: 960, end: 1000 },
    { enabled: '1', start: 1020, end: 1320 },
  )
  // A day that is null, and one that is open but has null rows, both read as closed.
  Object.assign(hours, { 4: null })
  Object.assign(hours[6]!, { rows: null, special: null })
  // This date hangs on day 5 and the one in March on day 1, so listing them by weekday would put
  // them in the wrong order.
  hours[5]!.special = { '2027-01-01': [{ status: 'closed' }] }
  vimo.datas.branchs = { a: { id: 'a', configs: { modes: { Delivery: { hours } } } } }
  // A merchant's script has something to say before them.
  const { openHours } = template.cart.main
  template.cart.main.openHours = () => `On holidays we close early.${openHours()}`
  showHours()
  const rows = $('#openHours tr').toArray()
  // Takes the last part of a locale path, or else the text. A date stands in a plain heading cell,
  // which this skips, so the dates are read separately.
  const read = (row: Element): string =>
    $(row)
      .find('div, [vimo-lang]')
      .toArray()
      .map((part) => part.getAttribute('vimo-lang')?.split('.').pop() ?? part.textContent)
      .filter(Boolean)
      .join(' ')
  expect(rows.map(read)).toEqual([
    '0 11:00 – 14:00',
    '1 closed',
    '2 allday',
    '3 11:00 – 14:00 17:00 – 22:00',
    '4 closed',
    '5 11:00 – 14:00',
    '6 closed',
    'closed',
    '10:00 – 12:00',
  ])
  expect(rows.slice(7).map((row) => $(row).find('th').text())).toEqual(['2027-01-01', '2027-03-01'])

  // A mode without hours still gives a table, but one with no rows.
  vimo.datas.branchs.a = { id: 'a', configs: { modes: { Delivery: {} } } }
  showHours()
  expect($('#openHours')).toHaveLength(1)
  expect($('#openHours tr')).toHaveLength(0)
})

test('a branch that is offline can be chosen for its menu; the search goes into the cart', () => {
  const branchSelect = vi.fn()
  const guestClicked = vi.fn()
  Object.assign(vimo.modules, { branchs: { branchSelect }, signin: { guestClicked } })
  // Guest checkout is on, so choosing the branch is also expected to continue as a guest.
  vimo.datas.options = { menu: { guestCheckout: { enabled: '1' } } }
  $('body').append(`<input id="addressAutoComplete" value="4210 Mont-Royal">
    <input name="search.mode" value="Delivery"><input name="search.duetime" value="720">
    <div class="searchMode_Carryout"><input name="search.city" value="Québec"></div>
    <div class="searchMode_Delivery"><input name="search.city" value="Montréal"></div>`)
  // Both modes have a city field. The search is for Delivery, so Montréal must reach the cart and
  // not Québec, along with the due time of 720.
  showOffline('b', 'zone')
  $('#branchOfflineWarningModal .branchSelect').trigger('click')
  expect(branchSelect).toHaveBeenCalledExactlyOnceWith('b', 'zone')
  expect(guestClicked).toHaveBeenCalledOnce()
  expect(vimo.datas.cart).toMatchObject({
    duetime: '720',
    homeSearch: { _full: '4210 Mont-Royal', city: 'Montréal' },
  })
})
