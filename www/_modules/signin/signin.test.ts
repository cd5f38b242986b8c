/*
 * Tests what becomes of session, cart and address when a visitor signs in, goes on as a guest or
 * gets an account, with the neighbouring sign-up, session and maintenance modules loaded for real
 * where a test needs them. The site is set up by `openSite`, or by `open`, which adds stubs for
 * the other modules. These stubs share the one spy `quiet`, so a test that counts calls puts in a
 * spy of its own. Hash and page body outlast a test, which is why several tests reset them.
 */
import { expect, test, vi } from 'vitest'
import { onCustomerLeaves } from '../../core/customer'
import { openSite } from '../../core/fixture'
import '../../core/functions/cookies'
import type { CustomerRecord, SiteOptions } from '../../core/records'
import '../../core/socket'
import '../../core/socket/hooks'
import { isOutdated } from '../../core/state'
import { template } from '../../core/templates'
import '../../core/time/serverClock'
import '../../core/ui/kit'
import { vimo } from '../../core/vimo'
import '../downtime/downtime'
import '../sessions/sessions'
import { canSkipSignin } from './guests'
import './signin'
import './search'
import '../signup/signup'
import '../signup/answers'
import '../signup/pages'

test('a guest whom the session names waits for the options to say whether the site takes any', () => {
  const saveNow = vi.fn()
  openSite({
    modules: { cart: { save: vi.fn(), saveNow } },
    datas: { user: { id: 'g', type: 'guest' }, cart: { guest: true } },
  })
  Object.assign(vimo.layout, { nav: { _do: vi.fn() } })
  const check = (enabled: '0' | '1'): void => {
    vimo.datas.options = { menu: { guestCheckout: { enabled } } } as SiteOptions
    vimo.modules.signin.checkGuestRequirements()
  }
  // While the options are missing, the check has to return without touching the user or the cart.
  vimo.modules.signin.checkGuestRequirements()
  expect(vimo.datas).toMatchObject({ user: { type: 'guest' }, cart: { guest: true } })
  check('1')
  expect(vimo.datas.cart).toEqual({ guest: true, guest_clicked: true })
  // Another tab that opens by now would take his session for its own.
  expect(saveNow).toHaveBeenCalledOnce()
  // An order that he has sent before the site takes no guests any more goes to its end.
  vimo.datas.sendingOrder = true
  // Guests are no longer taken, yet `sendingOrder` keeps him. After that the checkout page with an
  // empty cart does the same.
  check('0')
  vimo.datas.sendingOrder = false
  location.hash = '#!/checkout'
  Object.assign(vimo.modules.cart, { isEmpty: () => true })
  check('0')
  expect(vimo.datas).toMatchObject({ user: { type: 'guest' }, cart: { guest: true } })
  // Neither exception holds any more, so the guest's marks are dropped and his record is
  // forgotten.
  location.hash = ''
  check('0')
  expect(vimo.datas).toMatchObject({ user: {}, cart: {} })
  // An empty object in `toMatchObject` accepts whatever the cart holds, so the missing mark needs
  // a check of its own.
  expect(vimo.datas.cart.guest).toBeUndefined()
})

// After the description come the kiosk's login settings, the switch for guest checkout, the hash
// expected after the click, and whether the site requires an account, which is "0" unless given.
test.each([
  ['takes guests', { beforeAll: '1' }, '1', '#!/cart/selectAddress'],
  ['asks nobody who he is', { beforeAll: '1', anonymous: { enabled: true } }, '0', '#!/home'],
  ['serves customers with an account only', { beforeAll: '1', mandatory: true, anonymous: { enabled: true } }, '1', ''],
  ['asks nobody, on a site that asks everybody', { beforeAll: '1', anonymous: { enabled: true } }, '0', '', '1'],
])(
  'who doesn’t want to sign in at a kiosk gets on only where that leads somewhere: it %s',
  (_, login, enabled, next, required = '0') => {
    const menu = { guestCheckout: { enabled }, accountRequired: { enabled: required } }
    open({ datas: { cart: {}, options: { menu } } })
    Object.assign(vimo.cfg, { app: { type: 'kiosk' }, kiosk: { login } })
    location.hash = ''
    // The button exists only where signing in can be skipped. In the last two cases there is none,
    // so nothing is clicked and the hash stays empty.
    document.body.innerHTML = canSkipSignin() ? '<button class="guestLogin"></button>' : ''
    vimo.modules.signin.bindGuestLogin()
    document.querySelector('button')?.click()
    // Only the way to the address page makes him a guest. On the way to `#!/home`, `guestClicked`
    // returns early and leaves the cart unmarked.
    expect([location.hash, Boolean(vimo.datas.cart.guest)]).toEqual([next, next === '#!/cart/selectAddress'])
    document.body.innerHTML = location.hash = ''
  },
)

/** The module by itself: its neighbours only note that they were called. */
const quiet = vi.fn()
/**
 * A test may bring its own `saveNow` to look at the state at the very moment of saving.
 */
function open(site: { datas: object; vars?: object; saveNow?: () => void }): void {
  openSite({
    ...site,
    functions: { language: { parseLocales: quiet } },
    modules: {
      account: { checkPhone: quiet },
      cart: { save: quiet, saveNow: site.saveNow ?? quiet, update: quiet },
      products: { bindClientSelection: quiet },
      system: { showAgain: quiet, showUnavailable: quiet, outContent: quiet },
    },
    stats: { track: { account: { signin: quiet }, signup: quiet }, trackJS: { metadata: { add: quiet } } },
  })
  Object.assign(vimo.layout, { nav: { _do: quiet } })
}
const signIn = (user: CustomerRecord): void =>
  vimo.modules.signin.signinSuccess({ action: 'signin', datas: { user } }, '')

test('the session on which a guest opens an account, or signs in, is his from then on, whatever other tabs have', () => {
  const written: string[] = []
  const begin = (): void => {
    open({
      vars: { sessionID: 'own' },
      datas: { user: { id: 'g', type: 'guest' }, cart: { guest: true } },
      // Notes what holds at the moment of saving: whether the session counts as outdated and
      // whether the cart is still marked as a guest's. `becomeCustomer` settles both before it
      // saves, so the entry has to read `false undefined`.
      saveNow: () => written.push(`${isOutdated()} ${vimo.datas.cart.guest}`),
    })
    // Tabs share this store, so another one can have put its session there in the meantime.
    vimo.storage.setItem('vimo.demo.sessionid', 'of another tab')
  }
  const session = (): unknown[] => [vimo.vars.sessionID, vimo.storage.getItem('vimo.demo.sessionid'), isOutdated()]
  begin()
  signIn({ id: 'c', type: 'user' })
  expect(session()).toEqual(['own', 'own', false])
  begin()
  // The answer to a sign-up names no user here, and must still lead to the same session as a
  // sign-in.
  vimo.modules.signup.routeEvent({ module: 'signup', action: 'signup', datas: { result: 'success' } })
  expect(session()).toEqual(['own', 'own', false])
  // The other tabs find no guest's order beside it, with which they would end it.
  expect(written).toEqual(['false undefined', 'false undefined'])
  begin()
  // Here the record is still a guest's, so the other tab's session stays in the store and no
  // further save is noted.
  signIn({ id: 'g', type: 'guest' })
  expect(session().slice(0, 2)).toEqual(['own', 'of another tab'])
  expect(written).toHaveLength(2)
})

test('a cart that was drawn before the session named the customer shows his balance all the same', () => {
  document.body.innerHTML = '<aside class="sideLayoutBase"></aside>'
  const show = vi.fn()
  // The sidebar is on the page while the user is still empty; only the answer below names him.
  open({ datas: { user: {} } })
  Object.assign(vimo.modules.cart, { side: { balance: { show } } })
  const datas = { user: { id: 'c', type: 'user' } }
  vimo.modules.signin.routeEvent({ module: 'signin', action: 'signinUnattended', datas })
  expect(show).toHaveBeenCalledOnce()
  document.body.innerHTML = ''
})

test('a merchant’s own greeting that fails keeps no customer from the page', () => {
  document.body.innerHTML = '<div id="customHeader"><p class="userSign"></p></div>'
  openSite({ datas: { user: { id: 'c', type: 'user' } }, modules: { system: { _tpls: {} } } })
  const customHeader = {
    signedInCustomer() {
      throw new Error('broken')
    },
  }
  Object.assign(template, { system: { base: { customHeader } } })
  // If the greeting's error got out of this call, the test would fail here. It has to end in the
  // log instead.
  vimo.modules.signin.showInHeader()
  expect(vimo.log).toHaveBeenCalledWith('E', expect.objectContaining({ message: 'broken' }))
})

test('a guest for whom the server has opened an account orders with it, on a page of his own', () => {
  const showAgain = vi.fn()
  const options = { menu: { guestCheckout: { enabled: '1' } } }
  // The record already has the type `user` while the cart still has the guest's mark. From these
  // two together the check concludes that an account was opened.
  open({ datas: { options, user: { id: 'g', type: 'user' }, cart: { guest: true, guestInfos: {} } } })
  Object.assign(vimo.modules.system, { showAgain })
  // A hash that begins with the address page is handed on as the place to go next.
  location.hash = '#!/cart/selectAddress'
  vimo.modules.signin.checkGuestRequirements()
  expect(vimo.datas.cart).toEqual({ zoneid: null, userPhone: null, userAddress: null })
  expect(showAgain).toHaveBeenCalledOnce()
  // The first check has removed the guest's mark, so the second finds an ordinary customer and
  // must not show the page again.
  vimo.modules.signin.checkGuestRequirements()
  expect(showAgain).toHaveBeenCalledOnce()
})

test('staff who sign in where a customer was see nothing of his account', () => {
  const forget = vi.fn()
  onCustomerLeaves(forget)
  open({ datas: { user: { id: 'c', type: 'user', addresses: {} }, facebook: {} } })
  // The same customer signs in once more, which doesn't count as leaving.
  signIn({ id: 'c', type: 'user' })
  expect(forget).not.toHaveBeenCalled()
  const datas = { result: 'success', user: { id: 's', type: 'admin' } }
  vimo.modules.downtime.routeEvent({ module: 'downtime', action: 'signinMaintOverride', datas })
  // Stops the timer of the maintenance module, which could otherwise fire during a later test.
  clearTimeout(vimo.modules.downtime.timer)
  expect(forget).toHaveBeenCalledOnce()
  // An exact comparison: the addresses of the customer before him must not have been carried over
  // into the new record.
  expect(vimo.datas.user).toEqual({ id: 's', type: 'admin' })
})

test('whoever signs in after a search keeps the branch that he has chosen from those that deliver to him', () => {
  const [emit, reprice] = [vi.fn(), vi.fn()]
  // The saved address has a branch and zone of its own, which must give way to those of the
  // search. Both spellings of the postal code come down to `H2J2J5`, so it is found as `home`.
  const home = { stnumber: '4210', zipcode: 'H2J 2J5', branch: { uid: 'nearest', zone: 'n' } }
  const address = { full: '4210 Mont-Royal', zipcode: 'H2J2J5' }
  const search = { mode: 'Delivery', address, branch: { id: 'chosen' }, zoneid: 'z' }
  openSite({
    _emit: emit,
    datas: {
      cart: { mode: 'Delivery', branch: 'chosen', duetime: 'asap', searchOptions: search },
      user: { id: '1', type: 'user', addresses: { home } },
    },
    modules: { cart: { reprice, side: { selectedAddress: quiet } } },
  })
  const goOn = vi.fn()
  vimo.modules.signin.addressMatch({ datas: {} } as never, goOn)
  // The addresses are there already, so the way on must be free at once, without waiting for them.
  expect(goOn).toHaveBeenCalledOnce()
  // The zone is `z` from the search, not the `n` that the address had, because `addressMatch`
  // writes the chosen branch and its zone into the address before it sets the context.
  expect(vimo.datas.cart).toMatchObject({ branch: 'chosen', userAddress: 'home', zoneid: 'z' })
  // The server has to learn of the changed branch too.
  expect(emit).toHaveBeenCalledWith(expect.objectContaining({ action: 'saveBranchToAddress' }))
  // The delivery has its price.
  expect(reprice).toHaveBeenCalledOnce()
})

test('a guest who is asked to sign in gets to a page on which he can', () => {
  document.body.innerHTML = '<a href="#!/signin"></a>'
  const follow = (user: CustomerRecord): string => {
    openSite({ datas: { user } })
    // Both visitors start from the same page, so the hash afterwards shows only what the click has
    // done.
    location.hash = '#!/cart'
    document.querySelector('a')!.click()
    return location.hash
  }
  // The link leads to `#!/signin`, but a guest has to land on the page where he can open an
  // account. A visitor without a record must not be sent there.
  expect(follow({ id: 'g', type: 'guest' })).toBe('#!/guestSignup')
  expect(follow({})).not.toBe('#!/guestSignup')
})

test('nobody is asked to open an account who has one by now', () => {
  open({ datas: { user: { id: 'c', type: 'user' }, countries: null } })
  location.hash = '#!/guestSignup'
  // Called on the sign-up page itself, it has to send a customer with an account on to choose his
  // address.
  vimo.modules.signup.createAccount()
  expect(location.hash).toBe('#!/cart/selectAddress')
})
