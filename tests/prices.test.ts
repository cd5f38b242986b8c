import { expect, test } from 'vitest'
import { priceOrder } from '../demo/amounts'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Cart, CartItem } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

test('the page asks for what the server charges', async () => {
  const plateau = branchId('plateau')
  const { page, demo } = await openClient({ prepare: ({ merchant }) => openAllDay(merchant.branches[plateau]!) })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  const { products, branches, categories } = demo.merchant
  const extra = (key: string, side: string): object => ({ id: productId(key), side, qty: 1, half: false })
  const pizza = {
    id: productId('margherita-md'),
    qty: 2,
    extras: [[extra('olives', 'first'), extra('bacon', 'both')]],
  } as CartItem
  const cart = await page.evaluate(
    async ({ items, ...records }) => {
      const { cart, promos } = vimo.modules
      Object.assign(vimo.datas, records.datas)
      Object.assign(vimo.datas.cart, { branch: records.branch, mode: 'Delivery', zoneid: records.zone, tip: 3 })
      vimo.datas.cart.customers = items.map((item, crow) => ({ crow, items: [item] }))
      const done = (step: (next: () => void) => void): Promise<void> => new Promise(step)
      // A cart's refresh in short.
      await done((next) => cart.calculate.calculate(false, next))
      await done((next) => promos.isPromo.init(null, () => next()))
      await done((next) => cart.calculate.calculate(false, next))
      return vimo.datas.cart
    },
    {
      branch: plateau,
      zone: Object.keys(branches[plateau]!.configs!.zones!)[0]!,
      items: [pizza, { id: productId('sparkling-water'), qty: 3 } as CartItem],
      datas: {
        products,
        branchs: branches,
        categories: { [plateau]: Object.fromEntries(categories.map((category) => [category.id, category])) },
      },
    },
  )
  const amounts = ({ subtotal, discount, deliveryFees, taxlist, total, hasUnavailableItem }: Cart): object => ({
    ...{ subtotal, discount, deliveryFees, taxlist, total, hasUnavailableItem },
  })
  expect(amounts(cart)).toEqual(amounts(priceOrder(demo.merchant, cart, Date.now())))
  expect(cart.hasUnavailableItem).toBe(false)
  // Three drinks: one is free.
  expect(cart.discount).toBeGreaterThan(0)
})
