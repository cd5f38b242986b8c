import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { join, later } from '../../core/late'
import { vimo } from '../../core/vimo'
import '../../core/dom'
import '../../core/functions/arrays'
import '../../core/functions/time'
import './system'

let opened: string[]
const { system } = vimo.modules
const screens = [
  'account.load',
  'bugs.show',
  'cart.main.show',
  'cart.selectAddress.list',
  'categories.page',
  'complements.show',
  'home.show',
  'products.load',
  'products.productPage.load',
  'signin.load',
  'signup.load',
]

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 0, 5, 12) })
  opened = []
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper"></div></div>'
  document.body.removeAttribute('vimo-page-hash')
  location.hash = ''
  const nothing = (): void => {}
  openSite({
    vars: { modes: ['Delivery', 'Carryout'] },
    datas: { options: { mode: 'restaurant' }, pageAfterSignin: null },
    stats: { track: { page: () => {} } },
    spin: nothing,
    scrollTo: nothing,
    millis: () => false,
    Date: { get: () => new Date() },
    mobile: { ui: { hideStatusBar: nothing } },
    socketStatus: 'Disconnected',
    stopLoops: false,
    _pagesHistory: [],
    functions: { btnsCheck: nothing, scroller: nothing, language: { parseLocales: nothing } },
  })
  Object.assign(vimo.layout, { setContentHeight: nothing, showLoadingOverlay: vi.fn() })
  const modules: Record<string, unknown> = {
    system,
    account: { canSeeMenu: () => true },
    sessions: { inactivityTimer: { set: nothing } },
    categories: { removeBGImage: nothing, hide: nothing, load: nothing },
    cart: { save: nothing },
    checkout: { progress: { set: nothing } },
    products: {},
    home: { chooseFirst: () => void (location.hash = '#!/home') },
    branchs: {
      takeMenu: vi.fn(),
      takeBack: nothing,
      settleMenu: (_branch: string, then: () => void) => then(),
    },
  }
  for (const path of screens) {
    const names = path.split('.')
    const last = names.pop()!
    const owner = names.reduce((place, name) => (place[name] ??= {}) as typeof modules, modules)
    owner[last] = (...parts: unknown[]) => void opened.push([path, ...parts.flat()].filter(Boolean).join(' '))
  }
  vimo.modules = modules as unknown as typeof vimo.modules
})
afterEach(() => vi.useRealTimers())

/** Goes to an address as the browser does, and tells what opened or where the customer was sent. */
function visit(path: string): string {
  location.hash = `#!${path}`
  system.hashChanged(path)
  return opened.at(-1) ?? location.hash
}

const customer = { id: '1', type: 'user' }
const kiosk = { login: { anonymous: { enabled: '1' } } }
const personalKiosk = { login: { anonymous: { enabled: '0' } } }
test.each([
  ['', {}, 'home.show home'],
  ['/home/selectMode', {}, 'home.show home selectMode'],
  ['/signin', {}, 'signin.load'],
  ['/signin', { user: customer }, '#!/cart/selectAddress'],
  ['/signup/address', {}, 'signup.load address'],
  ['/account/addresses', {}, '#!/signin'],
  ['/account/addresses', { user: customer }, 'account.load account addresses'],
  ['/no-such-page', {}, '#!/signin'],
  ['/constructor', { user: customer }, 'account.load constructor'],
  ['/cart', {}, 'cart.main.show'],
  ['/cart/selectAddress/force', {}, 'cart.selectAddress.list'],
  // Copied without their ends.
  ['/cart/', {}, '#!/cart'],
  ['/category', {}, '#!/category/featured'],
  ['/catering', {}, '#!/catering/list'],
  ['/legal', {}, '#!/legal/refund-returns-and-delivery'],
  ['/category/featured', {}, '#!/home'],
  ['/category/featured', { cart: { branch: 'b' } }, 'products.load featured'],
  ['/category/featured', { cart: { branch: 'b' }, closed: true }, '#!/category/featured'],
  ['/category/featured', { cart: { branch: 'b', mode: 'Carryout' }, closed: true, kiosk }, 'products.load featured'],
  ['/category/featured', { cart: { branch: 'b', mode: 'Delivery' }, closed: true, kiosk }, '#!/category/featured'],
  ['/category/featured', { cart: { branch: 'b' }, closed: true, kiosk: personalKiosk }, '#!/category/featured'],
  ['/complements', {}, '#!/signin'],
  ['/complements', { user: customer, cart: { mode: 'Delivery' } }, '#!/cart/selectAddress'],
  ['/complements', { user: customer, cart: { mode: 'Carryout' } }, 'complements.show'],
  ['/complements', { cart: { guestInfos: {}, mode: 'Delivery' } }, 'complements.show'],
  ['/complements', { cart: { mode: 'Carryout' }, kiosk }, 'complements.show'],
  ['/product/p1', {}, 'products.productPage.load p1'],
])('%s with %o leads to %s', (path, { user = {}, cart = {}, closed = false, kiosk }: Partial<Guards>, expected) => {
  vimo.datas.user = user
  Object.assign(vimo.datas.cart, cart)
  vimo.cfg.kiosk = kiosk
  vimo.modules.account.canSeeMenu = () => !closed
  expect(visit(path)).toBe(expected)
})
interface Guards {
  user: object
  cart: object
  closed: boolean
  kiosk: typeof kiosk
}

test('a page that needs a sign-in is remembered, the address of a reader is not', () => {
  visit('/signin/ann@example.com')
  expect(opened).toEqual(['signin.load'])
  expect(JSON.stringify([vi.mocked(vimo.log).mock.calls, vimo._pagesHistory])).not.toContain('ann')

  visit('/account/orderHistory')
  expect(vimo.datas.pageAfterSignin).toBe('#!/account/orderHistory')
  // An old link leads nowhere, before he has signed in and after.
  visit('/menu')
  expect([location.hash, vimo.datas.pageAfterSignin]).toEqual(['#!/signin', null])
})

test('addresses that come too early wait for the customer and keep their order', () => {
  vimo.datas.user = null
  visit('/bugs')
  visit('/cart')
  vi.advanceTimersByTime(500)
  expect(opened).toEqual([])
  // Somebody who waits for long wants to hear of it.
  expect(document.querySelector('.unavailableScreen')).toBeNull()
  vi.advanceTimersByTime(10_000)
  expect(document.querySelector('.unavailableScreen')).not.toBeNull()
  vimo.datas.user = {}
  visit('/home')
  expect(opened).toEqual(['bugs.show', 'cart.main.show', 'home.show home'])
  vi.advanceTimersByTime(500)
  expect(opened).toHaveLength(3)
})

test('each complete route is reported; a page that shows already is not opened again, except home', () => {
  visit('/cart')
  visit('/cart')
  visit('/home')
  visit('/home')
  visit('/category/featured')
  expect(opened).toEqual(['cart.main.show', 'home.show home', 'home.show home'])
  vi.advanceTimersByTime(100)
  const paths = vi.mocked(vimo._emit).mock.calls.map(([message]) => (message.datas as { hash: string }).hash)
  expect(paths).toEqual(['/cart', '/home', '/home'])
  expect(vi.mocked(vimo.msgApi.send)).toHaveBeenCalledTimes(3)
})

test('pages that send the customer to each other are stopped; an hour among a few pages is not', async () => {
  const wander = (times: number, pause: number): void => {
    for (let step = 0; step < times; step++) {
      visit(step % 2 ? '/cart' : '/home')
      vi.advanceTimersByTime(pause)
    }
  }
  wander(100, 30_000)
  expect(vimo.stopLoops).toBe(false)
  vi.advanceTimersByTime(60_000)
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  wander(50, 10)
  expect(() => visit('/home')).toThrow('Redirect loop exited')
  expect(vimo.layout.showLoadingOverlay).toHaveBeenCalled()
  opened = []
  visit('/bugs')
  expect(opened).toEqual([])
  // The file that tells of it comes later.
  await vi.waitFor(() => expect(warn).toHaveBeenCalledWith('WE MAY HAVE A LOOP!!!', expect.any(String)))
})

test('a screen that is missing or fails says so, and opens at the next try', async () => {
  const message = (): number => document.querySelectorAll('.unavailableScreen').length
  visit('/catering/list')
  expect(message()).toBe(1)

  const { bugs } = vimo.modules as unknown as { bugs: { show: () => unknown } }
  const { show } = bugs
  bugs.show = () => Promise.reject(new TypeError('Failed to fetch'))
  // The error tracker hears of the failure too.
  const failures = vi.fn()
  process.once('unhandledRejection', failures)
  visit('/bugs')
  await vi.advanceTimersByTimeAsync(0)
  expect(message()).toBe(1)
  bugs.show = show
  document.querySelector<HTMLElement>('.tryAgain')!.click()
  expect(opened).toEqual(['bugs.show'])
  expect(failures).toHaveBeenCalledOnce()
})

test('the late failure of a screen leaves the next page alone', async () => {
  const { bugs } = vimo.modules as unknown as { bugs: { show: () => unknown } }
  let fail: (error: Error) => void = () => {}
  bugs.show = () => new Promise((_, reject) => (fail = reject))
  process.once('unhandledRejection', () => {})
  visit('/bugs')
  visit('/home')
  fail(new Error('late'))
  await vi.advanceTimersByTimeAsync(0)
  expect(document.querySelector('.unavailableScreen')).toBeNull()
})

test('a screen whose file comes after the customer has gone back stays away, even before the router hears of it', async () => {
  const bugs = {} as typeof vimo.modules.bugs
  let come = (): void => {}
  const file = new Promise<void>((resolve) => {
    come = resolve
  }).then(() => join(bugs, { show: (() => void opened.push('bugs.show')) as never }))
  vimo.modules.bugs = later(bugs, { show: () => file } as never)
  visit('/cart')
  visit('/bugs')
  location.hash = '#!/cart'
  come()
  await vi.advanceTimersByTimeAsync(0)
  expect(opened).toEqual(['cart.main.show'])
})

test('a later page, and only that, cancels a deferred one', () => {
  system.deferedHashChange.set('#!/home', 1000)
  vi.advanceTimersByTime(1000)
  expect(location.hash).toBe('#!/home')
  system.deferedHashChange.set('home', 1000)
  visit('/cart')
  vi.advanceTimersByTime(5000)
  expect(location.hash).toBe('#!/cart')
})

test('a guest comes from a framing page with a branch and choices, which may be older than the branches', () => {
  const { cart } = vimo.datas
  visit('/guestSelectBranch/b1/mode=&duetime=&other=x')
  expect(cart.branch).toBeNull()
  vimo.datas.branchs = { b1: { id: 'b1' }, b2: { id: 'b2' } }
  vi.advanceTimersByTime(20)
  expect(cart).toMatchObject({ branch: 'b1', mode: 'Delivery', duetime: 'asap' })
  expect(location.hash).toBe('#!/home')
  const getAllPricesOverride = vi.fn()
  Object.assign(vimo.modules.products, { getAllPricesOverride })
  vimo.datas.products = { pizza: { id: 'pizza' } }
  visit('/guestSelectBranch/b2/mode=Carryout&duetime=720')
  expect(cart).toMatchObject({ branch: 'b2', mode: 'Carryout', duetime: '720' })
  // A branch that doesn't deliver takes no deliveries.
  cart.mode = null
  vimo.datas.branchs.b2!.configs = { modes: { Carryout: { enabled: 'true' } } }
  visit('/guestSelectBranch/b2/mode=')
  expect(cart).toMatchObject({ branch: 'b2', mode: 'Carryout' })
  // The menu on hand had the prices of the former one.
  expect(getAllPricesOverride).toHaveBeenCalledOnce()
  visit('/guestSelectBranch/closed/mode=Delivery')
  expect(cart).toMatchObject({ branch: 'b2', mode: 'Carryout' })
  expect(vi.mocked(vimo.modules.branchs.takeMenu).mock.calls).toEqual([['b1'], ['b2'], ['b2']])
})
