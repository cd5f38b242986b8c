import { beforeEach, expect, test } from 'vitest'
import { openSite } from './fixture'
import { merge } from './merge'
import { deviceInfos, emptyCart, restoreCart } from './state'

beforeEach(() => {
  openSite()
})

const restore = (stored: unknown) =>
  restoreCart(typeof stored === 'string' ? stored : JSON.stringify(stored), emptyCart(1_700_000_000_000))

test.each([
  ['nothing', null],
  ['a text that is no JSON', '{"branch":'],
  ['null customers', { customers: null, branch: 'b1' }],
])('a store with %s gives the empty cart', (_name, stored) => {
  expect(restore(stored)).toEqual({ cart: emptyCart(1_700_000_000_000), guest: false })
})

test('an older cart gains the fields that it lacks and keeps all its customers', () => {
  const { cart } = restore({
    branch: 'b1',
    mode: 'Carryout',
    customers: [{ crow: 0, items: [{ id: 'p1' }] }, { crow: 1 }],
  })
  expect(cart).toMatchObject({ branch: 'b1', mode: 'Carryout', layoutopts: { products: 'grid' } })
  expect(cart.customers).toEqual([{ crow: 0, items: [{ id: 'p1' }] }, { crow: 1 }])
})

test('an order at a table, a guest with all that he has said and payment proofs do not survive a restart', () => {
  const order = { branch: 'b1', code_promo: { p1: { code: 'FIRE' } }, customers: [{ crow: 0, items: [{ id: 'p1' }] }] }
  const atTable = {
    ...order,
    mode: 'Inhouse',
    duetime: 'asap',
    inhouse_config: { table: 4 },
    stripePayment: { id: 'tok' },
  }
  expect(restore(atTable).cart).toEqual({
    ...emptyCart(1_700_000_000_000),
    ...order,
    previousBranch: 'b1',
    branch: null,
  })

  const restored = restore({
    ...order,
    mode: 'Delivery',
    customers: [{ crow: 0, name: 'Guy', items: [{ id: 'p1' }] }],
    guest: true,
    guestInfos: { signup: { email: 'a@b.ca' } },
    userPhone: { type: 'home', number: '5145550123' },
    homeSearch: { _full: '5 rue du Guet' },
    unCompletedOrder: 'o1',
    addedLater: 'Guy',
  })
  expect(restored).toEqual({ cart: { ...emptyCart(1_700_000_000_000), ...order, mode: 'Delivery' }, guest: true })
})

test('a merge never reaches the prototype of all records', () => {
  merge({}, JSON.parse('{"__proto__":{"polluted":1},"constructor":{"prototype":{"polluted":1}}}'))
  expect(({} as { polluted?: number }).polluted).toBeUndefined()
})

test.each([
  [320, 480, '4'],
  [414, 736, '6+'],
  [400, 470, '2-3'],
  [1440, 900, 'none'],
])('a screen of %i × %i counts as "%s"', (width, height, version) => {
  Object.defineProperty(globalThis, 'screen', { value: { width, height, availWidth: width, availHeight: height } })
  expect(deviceInfos().screen).toMatchObject({ iPhoneVersion: version, resolution: `${width}x${height}` })
})
