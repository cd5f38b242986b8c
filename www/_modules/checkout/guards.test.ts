/*
 * Runs elsewhere() on a small site with one branch and a signed-in customer, and checks the hash
 * it returns, or false when nothing keeps the order back. Each test opens its site before it fills
 * the cart, since the guard reads both from vimo.datas.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import type { Cart } from '../../core/records'
import { vimo } from '../../core/vimo'
import '../loyalty/loyalty'
import { elsewhere } from './guards'

const table = { id: 't', location: '12', version: '3' }
test.each<[string, false | string, object, Partial<Cart>]>([
  ['a table was scanned', false, { mobile: true }, { inhouse_config: table }],
  ['none was scanned', '#!/cart/selectAddress', { mobile: true }, {}],
  ['a kiosk asks for its number later', false, { mobile: true, app: { type: 'kiosk' } }, {}],
])('an order for a table leaves once its table is known: %s', (_case, expected, cfg, cart) => {
  openSite({
    cfg: { site: { id: 'demo', mode: 'restaurant' }, ...cfg } as never,
    datas: { user: { id: 'u', type: 'user', addresses: {} }, branchs: { b: { id: 'b' } } },
    modules: { cart: { isEmpty: () => false } } as never,
  })
  const customers = [{ crow: 0, items: [{ id: 'p', qty: 1 }] }] as unknown as Cart['customers']
  // The row's cart comes last: without its inhouse_config, a phone in mode Inhouse lacks a table.
  Object.assign(vimo.datas.cart, { branch: 'b', mode: 'Inhouse', duetime: 'asap', customers }, cart)
  expect(elsewhere()).toBe(expected)
})

test('whoever has chosen nothing leaves the order, which says so', () => {
  openSite({
    datas: { user: { id: 'u', type: 'user', addresses: {} }, branchs: { b: { id: 'b' } } },
    modules: { cart: { isEmpty: () => false, checkCurrentCustomerValue: vi.fn(), save: vi.fn() } } as never,
  })
  const customers = [
    { crow: 0, items: [] },
    { crow: 1, name: 'Léa', items: [{ id: 'p', qty: 1 }] },
  ] as unknown as Cart['customers']
  Object.assign(vimo.datas.cart, { branch: 'b', mode: 'Carryout', duetime: 'asap', customers })
  expect(elsewhere()).toBe('#!/cart')
  // Léa moves from crow 1 to 0, because those who stay are numbered anew by place.
  expect(vimo.datas.cart.customers).toMatchObject([{ crow: 0, name: 'Léa' }])
  expect(vimo.toastr).toHaveBeenCalledOnce()
  // The first call has already taken the idle customer out, so the same cart now passes.
  expect(elsewhere()).toBe(false)
  // The cart says what is missing.
  vimo.datas.cart.mode = null
  expect(elsewhere()).toBe('#!/cart')
})
