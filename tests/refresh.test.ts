import { expect, test } from 'vitest'
import { priceOrder } from '../demo/amounts'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { CartItem } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root
declare const ended: string[]

test('the cart ends up right when one product comes late, another never, and two refreshes run at once', async () => {
  const plateau = branchId('plateau')
  const { page, demo, complaints } = await openClient({
    setting: 'staging',
    prepare: ({ merchant }) => openAllDay(merchant.branches[plateau]!),
  })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
    location.hash = '#!/category/featured'
  }, plateau)
  await page.locator('.ProductsList .ItemContainer').first().waitFor()
  // The cart beside the menu has had a refresh of its own.
  await page.locator('#sideCart:not(.blockUIEnabled) .cartEmpty').waitFor()
  await page.evaluate(() => {
    // A place that shows the order.
    const lines = ['discount', 'total'].map((line) => `<p class="${line}">${line}: <b class="amount"></b></p>`)
    const place = `<section id="fullCart"><div class="orderTotals">${lines.join('')}</div></section>`
    document.body.insertAdjacentHTML('beforeend', place)
  })

  const late = { id: productId('margherita-md'), qty: 2 } as CartItem
  const lost = { id: productId('garden-salad'), qty: 1 } as CartItem
  demo.disturb('products/getProduct', { drop: true, times: 1 })
  demo.disturb('products/getProduct', { delay: 1500, times: 1 })
  // Whatever is asked again.
  const found = demo.disturb('products/getProduct', { drop: true })
  await page.evaluate(
    (lines) => {
      Object.assign(globalThis, { ended: [] })
      for (const line of lines) {
        delete vimo.datas.products[line.id]
        vimo.datas.cart.customers[0]!.items.push(line)
        vimo.modules.cart.update({ cback: () => ended.push('options') }, () => ended.push(line.id))
      }
    },
    [lost, late],
  )
  const cover = page.locator('#fullCart > .blockUI')
  await cover.waitFor()
  expect(await page.evaluate(() => ended)).toEqual([])

  await cover.waitFor({ state: 'detached' })
  expect(await page.evaluate(() => ended)).toEqual([lost.id, 'options', late.id, 'options'])
  const charged = async (): Promise<string> => {
    const cart = await page.evaluate(() => vimo.datas.cart)
    return `$${priceOrder(demo.merchant, cart, Date.now()).total!.toFixed(2)}`
  }
  const total = page.locator('#fullCart .total .amount')
  const soldOut = structuredClone(demo.merchant.products[lost.id]!)
  expect(await page.evaluate(() => vimo.datas.cart.unavailableItems)).toEqual([{ id: lost.id, type: 'product' }])
  demo.merchant.products[lost.id]!.enabled = { enabled: '0' }
  expect(await total.textContent()).toBe(await charged())

  // It can be had after all: the cart follows without being asked.
  demo.merchant.products[lost.id] = soldOut
  found()
  demo.push('products/productUpdate', { id: lost.id })
  await page.waitForFunction(() => vimo.datas.cart.hasUnavailableItem === false)
  await expect.poll(() => total.textContent()).toBe(await charged())
  // Ten per cent are off for who picks up.
  expect(await page.locator('#fullCart .discount .amount').textContent()).toMatch(/^-\$[1-9]/)
  expect(complaints).toEqual([])
})
