/*
 * Checks how `store` writes the order for several tabs. Each test opens a site, sets
 * `vimo.datas.cart`, calls `store` and reads the result back with `kept`. Tabs are played within
 * one module: a write by another tab is a direct `setItem` or a swapped cart object. The choices
 * last agreed on live in `storing` and outlast a test, so a test's first write sets them anew.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import type { Cart } from '../../core/records'
import { emptyCart, restoreCart } from '../../core/state'
import { openStore } from '../../core/storage'
import { vimo } from '../../core/vimo'
import { isChangedHere, isOthers, kept, store } from './storing'

test('of two tabs that write in the same moment, without seeing each other, the one that came last is the order of both', () => {
  openSite({ storage: openStore('test'), datas: { branchs: {} } })
  const now = vi.spyOn(Date, 'now').mockReturnValue(1_800_000_000_000)
  const tabs = ['first', 'last'].map((branch): Cart => ({ ...emptyCart(), branch }))
  for (const cart of tabs) {
    // With nothing stored, `store` finds no former time to go beyond, so both carts start from the
    // same mocked millisecond and differ by the random fraction alone.
    vimo.storage.removeItem('vimo.demo.cart')
    vimo.datas.cart = cart
    store()
  }
  now.mockRestore()
  const seen = tabs.map((cart) => {
    vimo.datas.cart = cart
    return isOthers(kept())
  })
  expect([kept()!.branch, seen]).toEqual(['last', [true, false]])
})

test('a tab that has come to the same as another one goes on hearing of its changes', () => {
  openSite({ storage: openStore('test'), datas: { branchs: {} } })
  vimo.datas.cart.duetime = '660'
  store(true)
  const write = (change: Partial<Cart>): void =>
    vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...kept(), ...change }))
  // The time has passed in both.
  write({ duetime: 'asap', storedAt: 1 })
  vimo.datas.cart.duetime = 'asap'
  // The stored time 1 isn't this tab's, but its due time has changed from 660, so it doesn't take
  // over. As the choices match, it adopts time 1 and writes nothing.
  store()
  // Guests have a zone each, with their address: two tabs would write in turn for ever.
  write({ zoneid: 'near', storedAt: 2 })
  Object.assign(vimo.datas.cart, { zoneid: 'far', storedAt: 2 })
  store()
  expect(kept()!.zoneid).toBe('near')
  write({ branch: 'other', storedAt: 3 })
  expect([isOthers(kept()), isChangedHere()]).toEqual([true, false])
})

test('a guest’s order takes no address away from a customer who has another tab', () => {
  openSite({ storage: openStore('test'), datas: { branchs: {} } })
  const write = (more: Partial<Cart>): void => {
    // Taking on the stored time makes the new cart pass for this tab's own; otherwise `store`
    // could take over instead of writing.
    vimo.datas.cart = { ...emptyCart(), ...more, storedAt: kept()?.storedAt }
    store(true)
  }
  write({ userAddress: 'home' })
  // The second guest order finds a guest's record and must pass on its `customerAddress`, not the
  // first guest's address.
  for (const branch of ['a', 'b']) write({ branch, guest: true, userAddress: 'of the guest' })
  const restored = (): Cart => restoreCart(vimo.storage.getItem('vimo.demo.cart'), emptyCart()).cart
  expect(restored()).toMatchObject({ branch: 'b', userAddress: 'home' })
  // The same order once more is nothing that other tabs have to take over.
  const { storedAt } = kept()!
  store()
  expect(kept()!.storedAt).toBe(storedAt)
  write({})
  write({ guest: true, userAddress: 'of the guest' })
  expect(restored().userAddress).toBeUndefined()
})

test.each([
  ['while he orders', { guest: true, guestInfos: { signup: { firstname: 'Guy' } } }, null],
  ['once his order has left', {}, { type: 'guest', firstname: 'Guy' }],
])('the store never tells who a guest is or where he lives: %s', (_, marks, user) => {
  openSite({ datas: { branchs: {}, user } })
  const own = {
    userPhone: { number: '5145550123' },
    homeSearch: { _full: '5 rue du Guet' },
    guestAddress: { street: 'rue du Guet' },
    customers: [{ crow: 0, name: 'Guy', items: [{ id: 'pizza' }] }],
  }
  vimo.datas.cart = { ...emptyCart(), branch: 'a', ...own, ...marks }
  store(true)
  // Searching the whole text also catches a name nested in `customers`.
  expect(JSON.stringify(kept())).not.toMatch(/Guy|Guet|5145550123/)
  expect(kept()).toMatchObject({ branch: 'a', customers: [{ items: [{ id: 'pizza' }] }] })
})

test('a due time stays one of the day on which it was chosen, whatever is written later', () => {
  openSite()
  const [monday, tuesday] = [1_800_000_000_000, 1_800_086_400_000]
  const now = vi.spyOn(Date, 'now').mockReturnValue(monday)
  vimo.datas.cart.duetime = '1080'
  store()
  now.mockReturnValue(tuesday)
  // A guest's cart is written as soon as somebody comes back to it.
  store(true)
  // The second write adds 1 ms and a fraction to Monday's time, so whole seconds are compared.
  expect(Math.floor(vimo.datas.cart.storedAt! / 1000)).toBe(monday / 1000)
  vimo.datas.cart.duetime = '1095'
  store()
  now.mockRestore()
  expect(Math.floor(vimo.datas.cart.storedAt! / 1000)).toBe(tuesday / 1000)
})
