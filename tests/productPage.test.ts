import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Mode, Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const pizza = productId('margherita-md')
const pageOf = (key: string): string => `#!/product/${productId(key)}`

const goTo = (page: Page, hash: string): Promise<void> =>
  page.evaluate((target) => {
    location.hash = target
  }, hash)
const chooseMode = (page: Page, mode: Mode): Promise<void> =>
  page.evaluate(([branch, mode]) => void Object.assign(vimo.datas.cart, { branch, mode, duetime: 'asap' }), [
    plateau,
    mode,
  ] as const)
const cart = (page: Page): Promise<unknown> =>
  page.evaluate(() => vimo.datas.cart.customers[0]!.items.map(({ id, qty }) => [id, qty]))

test('a shared link opens the product once there is a branch; its page keeps the choices, but no old prices', async () => {
  const { page, demo, complaints } = await openClient({
    path: pageOf('margherita-md'),
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      Object.assign(merchant.options.menu!, { guestCheckout: { enabled: '0' } })
      Object.assign(merchant.products[pizza]!.price!, { Carryout: '15.50', Delivery: '17.50' })
      merchant.products[pizza]!.locales!.en_CA!.name = 'Margherita <b>& co</b>'
    },
  })
  await page.locator('.modeTiles').waitFor()
  await chooseMode(page, 'Carryout')
  await page.evaluate(() => void vimo.modules.home.show())

  const open = page.locator('.productPage:visible')
  const total = open.locator('.priceAndButtons .total')
  const cheese = open.locator(`tr[data-id="${productId('mozzarella')}"]`)
  await total.getByText('$15.50').waitFor()
  expect(await open.locator('h1').innerText()).toBe('Margherita <b>& co</b>')
  expect(await page.title()).toMatch(/^Margherita .+ - Medium, 12 inches - Pizzas - /)
  await cheese.locator('.itemName').click()
  await total.getByText('$18.00').waitFor()

  // The page of the cart takes its place for a while.
  await goTo(page, '#!/cart')
  await page.locator('#fullCart').waitFor()
  await page.goBack()
  await total.getByText('$18.00').waitFor()
  await cheese.locator('.itemName').click()
  await total.getByText('$15.50').waitFor()
  expect(await page.title()).toMatch(/^Margherita/)

  await goTo(page, '#!/cart')
  await chooseMode(page, 'Delivery')
  await page.goBack()
  await total.getByText('$17.50').waitFor()
  expect(await page.locator('.productPage').count()).toBe(1)
  await cheese.locator('.itemName').click()
  await goTo(page, '#!/cart')
  await chooseMode(page, 'Carryout')
  await page.goBack()
  await total.getByText('$18.00').waitFor()

  // The merchant offers something else with it.
  demo.merchant.products[pizza]!.extras!.maxExtras = 2
  demo.push('products/productUpdate', { id: pizza })
  await open.locator('[data-max-extras="2"]').waitFor()
  await total.getByText('$18.00').waitFor()
  await open.locator('.addFromModal').click()
  await open.locator('.addFromModal').getByText('Added!').waitFor()
  expect(await cart(page)).toEqual([[pizza, 1]])
  expect(complaints).toEqual([])
})

test('a product that comes late, or that there is not, never takes the place of the next page', async () => {
  const { page, demo } = await openClient({ setting: 'staging' })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await chooseMode(page, 'Carryout')
  const held = demo.hold('products/getProduct')
  await goTo(page, pageOf('tiramisu'))
  await demo.wait('products/getProduct', ({ datas }) => datas.id === productId('tiramisu'))
  await goTo(page, '#!/changelog')
  await page.locator('.well').first().waitFor()
  held.release()
  await page.waitForFunction((id) => typeof vimo.datas.products[id] === 'object', productId('tiramisu'))
  await page.waitForTimeout(200)
  expect(await page.locator('.well').first().isVisible()).toBe(true)
  expect(await page.locator('.productPage').count()).toBe(0)

  for (const hash of [pageOf('no such thing'), '#!/product/x']) {
    await goTo(page, hash)
    await page.getByText('This product does not exist.').last().waitFor()
    await page.locator('.unavailableScreen .backButton').click()
    await page.locator('.well').first().waitFor()
  }
})

test('what goes with a product goes into the cart with one click, beside it and on the page of the cart', async () => {
  const { page, complaints } = await openClient({
    context: { viewport: { width: 390, height: 844 }, hasTouch: true },
    prepare: ({ merchant }) => void openAllDay(merchant.branches[plateau]!),
  })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await chooseMode(page, 'Carryout')
  await goTo(page, pageOf('margherita-md'))
  const tile = (key: string) => page.locator(`.upseller[data-id="${productId(key)}"]:visible`)
  const add = tile('lemonade').locator('.addFromList')
  await add.click()
  expect(await add.isDisabled()).toBe(true)
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items.length)
  expect(await cart(page)).toEqual([[productId('lemonade'), 1]])
  expect(await page.locator(`.similarProduct[data-id="${pizza}"]`).count()).toBe(0)

  await goTo(page, '#!/cart')
  await page.locator('#fullCart').waitFor()
  // The order has a drink now.
  await tile('tiramisu').locator('.addFromList').click()
  await page.locator('#fullCart .ItemContainer').nth(1).waitFor()
  expect(await tile('sparkling-water').count()).toBe(0)
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390)

  // One that can be customized has its page for that.
  await page.evaluate(() => vimo.modules.cart.empty({ noRedirect: true }))
  await goTo(page, pageOf('margherita-md'))
  await tile('garlic-bread').locator('.addFromList').click()
  await page.locator('.productPage:visible h1').getByText('Garlic knots').waitFor()
  expect(await cart(page)).toEqual([])
  expect(complaints).toEqual([])
})
