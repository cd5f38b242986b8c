import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import '../../core/functions/language'
import { emptyCart } from '../../core/state'
import '../../core/ui/portlets'
import '../../core/ui/widgets'
import { vimo } from '../../core/vimo'
import './home'

const { home } = vimo.modules

beforeEach(() => {
  document.body.innerHTML = ''
  Object.assign(globalThis, { locales: {} })
  vimo.datas.cart = emptyCart()
  const set = (value: string | null): void => void (vimo.datas.cart.duetime = value)
  openSite({ modules: { cart: { duetime: { set } } } })
})

test.each([
  ['none on a page without the list', null, '', 'asap'],
  ['the word for none', 'undefined', '', 'asap'],
  ['an earlier choice', '720', '', '720'],
  ['a choice in the list', 'asap', '<option value="asap"><option value="720" selected>', '720'],
  ['a list in which nothing can be chosen', '720', '<option value="" disabled selected>', 'asap'],
])('a branch is never chosen without a due time: %s', (_what, before, options, after) => {
  vimo.datas.cart.duetime = before
  if (options) $('body').append(`<select name="search.duetime">${options}</select>`)
  home.selectDuetime()
  expect(vimo.datas.cart.duetime).toBe(after)
})

test('a shop with a start page of its own shows it', () => {
  const nothing = (): void => {}
  const drawn = vi.fn()
  location.hash = '#!/home/custom'
  openSite({
    cfg: { site: { id: 'demo', mode: 'retail' } },
    datas: {
      branchs: { only: { id: 'only' } },
      options: { design: { homeLink: 'home/custom' } },
      siteInfos: { name: 'Shop' },
    },
    forms: { bindFields: { all: nothing } },
    modules: {
      cart: { duetime: { set: nothing }, mode: { set: nothing } },
      sessions: { inactivityTimer: { set: nothing } },
      system: { getShopMode: nothing, hideAllPages: nothing, outContent: drawn },
    },
  })
  home.show(['home', 'custom'])
  expect(drawn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('homePage.custom'))
  location.hash = ''
})

test('a guest’s delivery comes from the branch that serves his address, at its prices', () => {
  const getAllPricesOverride = vi.fn((_ids: unknown, then: () => void) => then())
  const update = vi.fn()
  openSite({
    datas: {
      branchs: { own: { id: 'own' }, near: { id: 'near' } },
      cart: { ...emptyCart(), guest: true, branch: 'own', duetime: 'asap', mode: 'Carryout' },
      products: { pizza: { id: 'pizza' } },
    },
    modules: {
      branchs: { keepsCart: () => true },
      cart: { update },
      products: { getAllPricesOverride },
      signin: { checkGuestRequirements() {} },
    },
  })
  const { cart } = vimo.datas
  cart.guestAddress = { branch: { uid: 'near' } }
  home.pageCheck()
  expect(cart.branch).toBe('own')
  cart.mode = 'Delivery'
  home.pageCheck()
  home.pageCheck()
  expect(cart.branch).toBe('near')
  expect([getAllPricesOverride, update].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})
