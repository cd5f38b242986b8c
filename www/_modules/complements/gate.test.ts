/*
 * Runs the gate before the complements page against a faked cart, product loader and check of the
 * order, and looks at where the customer ends up: on the page, at another hash or one step back.
 * `./complements` is imported before `./gate`, because the gate joins its `show` to the module
 * that the former sets up.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { emptyCart } from '../../core/state'
import { vimo } from '../../core/vimo'
import '../btnsCheck/template'
import '../checkout/template'
import './complements'
import './gate'

const load = vi.fn()
const back = vi.spyOn(history, 'back').mockImplementation(() => {})
let reasons: string[]
let isCartEmpty: boolean

beforeEach(() => {
  vi.clearAllMocks()
  reasons = []
  isCartEmpty = false
  location.hash = '#!/complements'
  openSite({
    _pagesHistory: [{ data: '/complements' }],
    datas: {
      cart: { ...emptyCart(), branch: 'plateau', mode: 'Delivery' },
      branchs: { plateau: { id: 'plateau' } },
      user: { id: 'ana' },
    },
  })
  // Reads `reasons` at each call, so a test may fill or replace the list after this.
  vimo.functions.btnsCheck = (() => reasons) as never
  vimo.modules.products = { load } as never
  vimo.modules.cart = { isEmpty: () => isCartEmpty } as never
  vimo.toastr = vi.fn()
})

test('an order that may go on sees what goes with it, also that of a guest or at a kiosk without accounts', () => {
  vimo.modules.complements.show()
  Object.assign(vimo.datas, { user: {} })
  vimo.datas.cart.guestInfos = {}
  vimo.modules.complements.show()
  // Without the guest's details only the kiosk can let this third call through.
  delete vimo.datas.cart.guestInfos
  Object.assign(vimo.cfg, { kiosk: { login: { anonymous: { enabled: true } } } })
  vimo.datas.cart.mode = 'Carryout'
  vimo.modules.complements.show()
  expect(load.mock.calls).toEqual([['complements'], ['complements'], ['complements']])
})

// The changes are functions because they must run after `beforeEach` has set up the state that
// they alter.
test.each([
  ['#!/checkout', () => Object.assign(vimo.datas.options, { menu: { complementsPage: { enabled: '0' } } })],
  ['#!/signin', () => Object.assign(vimo.datas, { user: {} })],
  ['#!/cart/selectAddress', () => Object.assign(vimo.datas.cart, { branch: 'closed for ever' })],
  ['#!/home', () => reasons.push('branch_is_offline')],
])('any other customer goes to %s', (hash, change) => {
  change()
  vimo.modules.complements.show()
  expect([location.hash, load.mock.calls]).toEqual([hash, []])
  // Only the menu doesn't say by itself why the customer is there.
  const told = vi.mocked(vimo.toastr).mock.calls.flat().join()
  if (hash === '#!/home') expect(told).toContain('branch_is_offline')
  else expect(told).toBe('')
})

test('dishes that are still on their way from another branch are waited for once', () => {
  const update = vi.fn((_options: object, then: () => void) => then())
  Object.assign(vimo.modules.cart, { update })
  Object.assign(vimo.modules, { system: { hideAllPages: vi.fn(), outContent: vi.fn() } })
  vimo.spin = vi.fn()
  reasons = ['products_awaited']
  // For the first wait only: the dishes arrive before the callback, so the second pass finds no
  // reason and loads the page.
  update.mockImplementationOnce((_options, then) => {
    reasons = []
    then()
  })
  vimo.modules.complements.show()
  expect([location.hash, load.mock.calls]).toEqual(['#!/complements', [['complements']]])
  // Now `update` calls back with the reason still there. The second pass doesn't wait again but
  // leaves for the menu, which makes two updates in all, one for each `show`.
  reasons = ['products_awaited']
  vimo.modules.complements.show()
  expect([location.hash, update.mock.calls.length]).toEqual(['#!/home', 2])
})

test('whoever steps back from an order that has gone hears of nothing that the next one lacks', () => {
  reasons.push('min_amount_lower_than_zone_min')
  // An empty cart silences the message; the redirect to the menu happens all the same.
  isCartEmpty = true
  vimo.modules.complements.show()
  expect([location.hash, vi.mocked(vimo.toastr).mock.calls]).toEqual(['#!/home', []])
})

test('a page that is turned off lets the customer step back from the checkout', () => {
  vimo.datas.options.menu = { complementsPage: { enabled: '0' } }
  // The gate looks at the last entry but one. As `history.back` is mocked, the hash stays as it
  // was.
  vimo._pagesHistory = [{ data: '/checkout' }, { data: '/complements' }] as never
  vimo.modules.complements.show()
  expect(back).toHaveBeenCalledOnce()
  expect(location.hash).toBe('#!/complements')
})
