import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { OrderRecord } from '../www/_modules/checkout/protocol'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

test('whoever has ordered knows it, however little the server tells of the order', async () => {
  const { page, complaints } = await openClient({
    prepare(demo) {
      for (const branch of Object.values(demo.merchant.branches)) openAllDay(branch)
      demo.merchant.pace = 30
      demo.disturb('checkout/submitOrder', {
        change: ({ result, order }: { result: string; order: OrderRecord }) => {
          const { id, mode, payment_media } = order
          return { result, order: { id, mode, payment_media, statuses: null, amounts: null } }
        },
      })
    },
  })
  await signIn(page)
  await page.evaluate(
    ([branch, id]) => {
      const customers = [{ crow: 0, items: [{ id, qty: 1 }] }]
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap', customers })
      location.hash = '#!/checkout'
    },
    [branchId('plateau'), productId('margherita-md')] as const,
  )
  await page.locator('.payChoice[value="cash"]').click()
  await page.locator('.checkoutPageSubmit:enabled').click()
  await page.locator('#timeline .orderCompleted:visible').waitFor()
  await page.waitForFunction(() => !vimo.datas.sendingOrder && vimo.modules.cart.isEmpty())
  expect(complaints).toEqual([])
})
