/*
 * Tests how a branch is chosen, given up and taken back, by calling the `branchs` module and
 * looking at the cart, the address and the messages sent. Before each test a site is opened with
 * three branches: `a` and `a2` use menu `A`, `b` uses menu `B`. Moving between the first two
 * therefore keeps products and cart, and moving to `b` empties them. The neighbouring modules are
 * mocks that answer at once, so a choice is usually complete when `branchSelect` returns.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../core/customer'
import { openSite } from '../../core/fixture'
import '../../core/time/serverClock'
import { emptyCart } from '../../core/state'
import { vimo } from '../../core/vimo'
import './branchs'

const { branchs } = vimo.modules
const toParent = vi.fn()
const emitted = vi.fn()
const cart = {
  // An empty cart lets `settleMenu` go on without asking the customer, so no dialog holds up these
  // tests.
  isEmpty: () => true,
  empty: vi.fn(),
  save: vi.fn(),
  update: vi.fn(),
  mode: { set: vi.fn() },
  duetime: { set: vi.fn() },
}
const show = vi.fn()
const getGuestID = vi.fn()
/**
 * Calls back immediately, so `withPrices` goes on within the same call. A test that needs the wait
 * replaces this.
 */
const getAllPricesOverride = vi.fn((_ids?: string[], done?: () => void) => done?.())

beforeEach(() => {
  vi.clearAllMocks()
  // The address counts: `withPrices` goes on only if it hasn't changed, and `takeBack` does
  // nothing on pages where a branch is looked for.
  location.hash = '#!/home'
  const follows = (id: string, master: string): object => ({
    id,
    configs: { menu: { master }, zones: { near: {}, zone: {} } },
  })
  openSite({
    msgApi: { send: toParent },
    _emit: emitted,
    blockUI: vi.fn(),
    unblockUI: vi.fn(),
    modules: {
      cart,
      home: { show },
      products: { getAllPricesOverride },
      signin: { getGuestID: { _init: getGuestID } },
      categories: { hide: vi.fn(), showHideNav: vi.fn() },
    },
    datas: {
      branchs: { a: follows('a', 'A'), a2: follows('a2', 'A'), b: follows('b', 'B') },
      options: { centralmenu: { enabled: '1', groups: [{ branch: 'A' }, { branch: 'B' }] } },
      cart: { ...emptyCart(), mode: 'Carryout' },
      products: { pizza: { id: 'pizza' } },
      categories: { A: { x: { id: 'x' } } },
      divisions_index: { A: {} },
    },
  })
  vimo.layout.setLogo = vi.fn()
})

test('the first branch is chosen, due as soon as possible', () => {
  branchs.branchSelect('a', 'zone')
  expect(vimo.datas.cart).toMatchObject({ branch: 'a', zoneid: 'zone', duetime: 'asap' })
  expect(cart.save).toHaveBeenCalled()
  expect(cart.empty).not.toHaveBeenCalled()
  expect(show).toHaveBeenCalledOnce()
  expect(vimo.layout.setLogo).toHaveBeenCalledOnce()
  expect(toParent).toHaveBeenCalledWith({ module: 'branch', action: 'select', datas: { id: 'a', zone: 'zone' } })
})

test('what was ordered stays as long as the menu does', () => {
  vimo.datas.cart.branch = 'a'
  // An older branch with the other menu. The present branch must take precedence over it, or
  // choosing `a` would empty the cart.
  vimo.datas.cart.previousBranch = 'b'
  branchs.branchSelect('a')
  branchs.clearSelected()
  expect(vimo.datas.cart).toMatchObject({ branch: null, previousBranch: 'a' })
  expect(vimo.datas.categories.A).toEqual({})
  // Clearing twice must not lose `previousBranch`: with no branch in the cart it stays `a`, and
  // `a2` can still be recognised as having the same menu.
  branchs.clearSelected()
  branchs.branchSelect('a2')
  expect(cart.empty).not.toHaveBeenCalled()
  expect(vimo.datas.products).not.toEqual({})
  branchs.branchSelect('b')
  expect(cart.empty).toHaveBeenCalledOnce()
  expect(vimo.datas.products).toEqual({})
})

test('a quotation is that of the branch which has made it', () => {
  const beginAnew = vi.fn()
  Object.assign(cart, { catering: { beginAnew } })
  Object.assign(vimo.datas.cart, { mode: 'Catering', branch: 'a', catering: { id: 'q' } })
  branchs.clearSelected()
  branchs.branchSelect('a')
  expect(beginAnew).not.toHaveBeenCalled()
  branchs.clearSelected()
  // `a2` shares the menu of `a`, yet the quotation is begun anew: it is bound to the branch, not
  // to the menu.
  branchs.branchSelect('a2')
  expect(beginAnew).toHaveBeenCalledOnce()
})

test('who looks for another branch has his own again over the way back, unless he has chosen one or left', () => {
  const { datas } = vimo
  const own = { branch: 'a', zoneid: 'near' }
  Object.assign(datas.cart, own)
  branchs.changeBranch()
  // The address is still that of the start screen, so nothing is restored, but the former branch
  // stays remembered for the next call.
  branchs.takeBack()
  expect(datas.cart.branch).toBeNull()
  location.hash = '#!/cart'
  branchs.takeBack()
  expect(datas.cart).toMatchObject(own)
  branchs.changeBranch()
  branchs.branchSelect('a2')
  location.hash = '#!/cart'
  // With `a2` in the cart this call restores nothing and forgets `a`. Clearing afterwards and
  // coming back therefore finds no branch to return to.
  branchs.takeBack()
  branchs.clearSelected()
  location.hash = '#!/cart'
  branchs.takeBack()
  expect(datas.cart.branch).toBeNull()
  Object.assign(datas.cart, own)
  branchs.changeBranch()
  // Runs the hook that drops the remembered branch, so the next customer doesn't inherit it.
  forgetCustomer()
  location.hash = '#!/cart'
  branchs.takeBack()
  expect(datas.cart.branch).toBeNull()
})

test('a cart with items goes on, and the server keeps the branch that delivers to the address', () => {
  Object.assign(vimo.datas.cart, { userAddress: 'home', subtotal: 12 })
  vimo.datas.user = { id: 'u', addresses: { home: { branch: { uid: 'a2' } } } }
  // He picks his order up there, or wants it elsewhere.
  branchs.branchSelect('b')
  vimo.datas.cart.mode = 'Delivery'
  // The mode would now allow a message, but the address is kept with `a2`, so choosing `a` sends
  // none.
  branchs.branchSelect('a')
  expect(emitted).not.toHaveBeenCalled()
  branchs.branchSelect('a2', 'near')
  expect(emitted).toHaveBeenCalledWith({
    module: 'account',
    action: 'saveBranchToAddress',
    data: { branch: 'a2', zoneid: 'near', address: 'home' },
  })
  // The subtotal of 12 leads on to this page; with nothing ordered it would be the start screen.
  expect(location.hash).toBe('#!/complements')
})

test('products on hand get the prices of the branch first, but not for ever, and nobody is called back', () => {
  vi.useFakeTimers()
  // The prices never arrive by themselves, which leaves only the timer to go on.
  getAllPricesOverride.mockImplementation(() => {})
  branchs.branchSelect('a')
  expect(show).not.toHaveBeenCalled()
  vi.advanceTimersByTime(10_000)
  expect(show).toHaveBeenCalledOnce()

  branchs.branchSelect('a2')
  location.hash = '#!/account'
  // Delivers the late answer by hand. The address has changed since the choice, so the customer
  // isn't moved, and the answer also stops the timer.
  getAllPricesOverride.mock.lastCall![1]!()
  vi.runAllTimers()
  expect(show).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('a guest gets an id first', () => {
  vimo.datas.cart.guest = true
  // Without products there are no prices to wait for. `clearAllMocks` forgets calls but keeps
  // implementations, so the silent mock of the test before is still in place.
  vimo.datas.products = {}
  branchs.branchSelect('a', 'zone')
  expect(getGuestID).toHaveBeenCalledWith({ branch: 'a', zoneid: 'zone' })
  expect(vimo.datas.cart.branch).toBeNull()
  // Called by hand in place of the answer that brings the guest's id; until then the cart has no
  // branch.
  branchs.branchSave('a')
  expect(show).toHaveBeenCalledOnce()
  // The cart beside the page is that of this branch now.
  expect(cart.update).toHaveBeenCalledOnce()
  // A new id in the middle of his order moves him nowhere.
  branchs.branchSave('a')
  expect(show).toHaveBeenCalledOnce()

  Object.assign(vimo.datas.cart, { branch: 'a', guestAddress: { branch: { uid: 'a' } } })
  // Drops the message sent by the choice above. `clearSelected` returns early for a guest whose
  // address has a branch, before it would send "clear".
  toParent.mockClear()
  branchs.clearSelected()
  expect(location.hash).toBe('#!/cart/selectAddress/force')
  expect(toParent).not.toHaveBeenCalled()
})
