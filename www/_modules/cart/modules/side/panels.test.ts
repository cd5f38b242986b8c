import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import '../../../../core/time/serverClock'
import type { DayHours } from '../../../../core/rules/hours'
import { emptyCart } from '../../../../core/state'
import { addTemplates } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import '../../../branchs/branchs'
import { followClock } from '../update/clock'
import { selectedAddress, selectedBranch } from './panels'

/** Opens an hour later each weekday: at six on Sundays. */
const hours = Array.from(
  { length: 7 },
  (_, day): DayHours => ({ status: 'open', rows: [{ enabled: '1', start: (6 + day) * 60, end: 1320 }] }),
)
const said = (selector: string): string => $('.selectedBranchWrapper').find(selector).text()

const reprice = vi.fn()

beforeEach(() => {
  reprice.mockClear()
  vi.useFakeTimers()
  vi.stubEnv('TZ', 'America/Toronto')
  document.body.innerHTML = '<div class="selectedBranchWrapper"></div>'
  openSite({
    modules: {
      cart: { side: { bindAddress() {}, selectedBranch: () => selectedBranch('body') }, reprice },
      categories: { _branch: () => 'a' },
      promos: { _datas: { promos: {} } },
    },
    layout: { outContent: (place: Element, html: string) => $(place).html(html), setLogo() {} },
    datas: {
      cart: { ...emptyCart(), branch: 'a', mode: 'Carryout', duetime: 'asap' },
      branchs: {
        a: {
          id: 'a',
          online: true,
          enabled: 1,
          timezone: 'America/Toronto',
          address: { stnumber: '12', street: 'rue Rachel' },
          configs: { modes: { Carryout: { enabled: 'true', leadtime: 30, hours } } },
        },
      },
    },
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

test('tomorrow is the next day at the branch, also for somebody who lives further west', () => {
  vi.stubEnv('TZ', 'America/Vancouver')
  // There it is Monday evening still.
  vi.setSystemTime('2027-01-05T06:30:00Z')
  selectedBranch('body')
  expect(said('.businessHoursSidebar')).toMatch(/: 8:00 AM.*: 9:00 AM/)
})

test('what the page says of the branch is true as the clock goes on, and when the kitchen needs longer', () => {
  vi.setSystemTime('2027-01-05T07:30:00-05:00')
  selectedBranch('body')
  expect(said('.currentDueTime')).toContain('8:45 AM')
  vi.setSystemTime('2027-01-05T07:59:00-05:00')
  followClock()
  expect(reprice).not.toHaveBeenCalled()
  vi.setSystemTime('2027-01-05T08:00:00-05:00')
  followClock()
  // The pages of the order follow with it.
  expect(reprice).toHaveBeenCalledOnce()
  expect(said('.currentDueTime')).not.toContain('8:45 AM')
  expect(said('.modeandtime')).toContain('30 minutes')

  const busy = { id: 'a', path: 'pos.leadtime.override', value: { value: 90 } }
  vimo.modules.branchs.routeEvent({ module: 'branchs', action: 'settings.set', datas: busy })
  expect(said('.modeandtime')).toContain('90 minutes')
  const isSaidOpen = (): boolean => $('.selectedBranchTimeAvailability').is('.isOpen')
  expect(isSaidOpen()).toBe(true)
  vi.setSystemTime('2027-01-05T21:00:00-05:00')
  followClock()
  expect(isSaidOpen()).toBe(false)
})

test('the button of the branch in the menu says whether it is open, also where the branch shows elsewhere too', () => {
  const wrapper = '<div class="selectedBranchWrapper"></div>'
  document.body.innerHTML = `<div id="site-menu">${wrapper}</div>${wrapper}`
  selectedBranch('body')
  const button = $('#site-menu .branchInfosToggle button')
  const state = (): unknown[] => [button.attr('aria-expanded'), $('#site-menu .collapsed').length]
  expect(state()).toEqual(['false', 1])
  button.trigger('click')
  expect(state()).toEqual(['true', 0])
  button.trigger('click')
  expect(state()).toEqual(['false', 1])
})

test.each(['Carryout', 'Delivery'])('a site of a single branch offers no other one: %s', (mode) => {
  const offers = (): boolean => $('.inlineEditBranch').css('display') !== 'none'
  vimo.datas.cart.mode = mode
  selectedBranch('body')
  expect(offers()).toBe(false)
  vimo.datas.branchs.b = { id: 'b' }
  selectedBranch('body')
  expect(offers()).toBe(true)
})

test.each<[string, object]>([
  ['is gone', {}],
  ['was removed on another device', { home: { id: 'home', branch: { uid: 'a', zone: 'near' }, deleted: true } }],
])('no order goes to an address that %s, nor pays for its zone', (_case, addresses) => {
  const update = vi.fn()
  Object.assign(vimo.modules.cart, { update })
  Object.assign(vimo.datas.cart, { mode: 'Delivery', userAddress: 'home', zoneid: 'near' })
  vimo.datas.user = { id: 'u', addresses: { ...addresses, work: { id: 'work' } } }
  selectedAddress('body')
  expect(vimo.datas.cart).toMatchObject({ userAddress: null, zoneid: null })
  expect(update).toHaveBeenCalled()
})

test('the merchant’s own header names the only branch to who comes there, whatever was drawn last', () => {
  document.body.innerHTML = '<header id="customHeader"><p class="address"></p></header>'
  const selectedAddressInfo = (): string => '{{mode}}: {{{address}}}'
  addTemplates('system', { base: { customHeader: { selectedAddressInfo } } })
  vimo.modules.system = { _tpls: {} } as never
  vimo.modules.account = { getUserPhone: () => '' } as never
  vimo.datas.user = { id: 'u', addresses: { home: { id: 'home', stnumber: '7', street: 'rue Fabre' } } }
  vimo.datas.cart.userAddress = 'home'
  const drawnFor = (mode: string): string => {
    vimo.datas.cart.mode = mode
    selectedBranch('body')
    selectedAddress('body')
    return $('#customHeader').text()
  }
  expect(drawnFor('Carryout')).toBe('carryout: 12, rue Rachel')
  expect(drawnFor('Delivery')).toBe('delivery: 7 rue Fabre')
})

test.each([
  ['Catering', 'takeout'],
  ['Delivery', null],
])('a catering that is picked up needs no address, and the next order gets one of its own: %s', (mode, userAddress) => {
  Object.assign(vimo.modules.cart, { update: vi.fn() })
  vimo.datas.user = { id: 'u', type: 'user', addresses: { home: { id: 'home' } } }
  Object.assign(vimo.datas.cart, { mode, userAddress: 'takeout' })
  selectedAddress('body')
  expect(vimo.datas.cart.userAddress).toBe(userAddress)
})
