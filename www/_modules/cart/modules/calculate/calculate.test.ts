/*
 * Runs the cart's calculation on a small site: one branch, one product at 10 for Carryout, and two
 * of it in the cart. The product functions are the real ones, while saving is a mock that counts
 * its calls. The tests change the data store between calculations and look at what the cart then
 * says.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import type { ProductRecord } from '../../../../core/records'
import type { Flag } from '../../../../core/rules/flags'
import { emptyCart } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import '../../../../core/basics'
import '../../../../core/time/serverClock'
import '../../cart'
import './calculate'

const id = '0b13decd-376d-4ad4-aa92-8e1bcda49684'
const pizza = (isSold: boolean): ProductRecord => {
  // The same flags serve the product as a whole and its Carryout mode, so one argument switches
  // both.
  const sold = { enabled: isSold ? '1' : '0', days: Array<Flag>(7).fill('1') } as const
  return { id, price: { Carryout: 10 }, enabled: { ...sold, Carryout: sold } }
}

beforeEach(async () => {
  const { _productsFCTS } = await import('../../../products/status')
  vimo.modules.cart.save = vi.fn()
  const cart = { ...emptyCart(), mode: 'Carryout', branch: 'b', customers: [{ crow: 0, items: [{ id, qty: 2 }] }] }
  openSite({
    datas: { cart, branchs: { b: { id: 'b' } }, products: { [id]: pizza(true) } },
    modules: {
      categories: { _branch: (branch: string) => branch },
      products: {
        _fcts: _productsFCTS,
        getProductPrice: (product: string) => _productsFCTS.getPrice(product),
        _isCustomizable: () => false,
      },
      promos: { _datas: { promos: {} } },
    },
  })
})

test('what was there a moment ago may be gone now', () => {
  const done = vi.fn()
  vimo.modules.cart.calculate.calculate(false, done)
  expect(vimo.datas.cart).toMatchObject({ total: 20, hasUnavailableItem: false })
  // Only the record changes, not the cart. The next calculation notices because it asks for the
  // availability of each product before it adds up.
  Object.assign(vimo.datas.products[id]!, { enabled: pizza(false).enabled })
  vimo.modules.cart.calculate.calculate(false, done)
  expect(vimo.datas.cart).toMatchObject({ total: 0, hasUnavailableItem: true })
  // A missing product doesn't end the calculation early: the cart is saved and the callback runs
  // both times.
  expect(done).toHaveBeenCalledTimes(2)
  expect(vimo.modules.cart.save).toHaveBeenCalledTimes(2)
})

test('a line that is only looked at leaves the cart as it is', () => {
  const { calculate } = vimo.modules.cart
  calculate.calculate()
  // Taken after a calculation, so that the amounts are there already and any that `quote` left
  // behind would show.
  const before = structuredClone(vimo.datas.cart)
  const looked = { id, qty: 3, taxable: { enabled: '0' as const }, total: 0 }
  calculate.quote(looked)
  // 3 × 10, written into the line as a text with two decimals.
  expect(looked.total).toBe('30.00')
  expect(vimo.datas.cart).toEqual(before)
})

test('without an ordering mode nothing happens', () => {
  vimo.datas.cart.mode = 'null'
  const before = JSON.stringify(vimo.datas.cart)
  // The callback throws if it is reached, so returning before it is part of what is tested.
  vimo.modules.cart.calculate.calculate(false, () => expect.unreachable())
  expect(JSON.stringify(vimo.datas.cart)).toBe(before)
})

test('a merchant’s own delivery fee counts', () => {
  const { calculate } = vimo.modules.cart
  const { delivFees } = calculate.calculateParts
  calculate.calculateParts.delivFees = () => {
    delivFees()
    vimo.datas.cart.deliveryFees = 3
  }
  vimo.datas.cart.mode = 'Delivery'
  calculate.calculate()
  // The steps are one object shared by the module, so the replacement would otherwise stay for
  // later calculations.
  calculate.calculateParts.delivFees = delivFees
  expect(vimo.datas.cart.deliveryFees).toBe(3)
})
