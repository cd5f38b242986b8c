import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { priceOrder } from '../demo/amounts'
import type { Merchant } from '../demo/merchant'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const salad = productId('your-salad')

async function openBuilder(prepare?: (merchant: Merchant) => void): ReturnType<typeof openClient> {
  const plateau = branchId('plateau')
  const client = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      prepare?.(merchant)
    },
  })
  const { page } = client
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate(
    ([branch, id]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      location.hash = `#!/productBuilder/${id}`
    },
    [plateau, salad],
  )
  await page.locator('.builderStepPanel.open').waitFor()
  return client
}

const tile = (page: Page, key: string): Locator =>
  page.locator(`.productBuilder .productBuilderItem[data-id="${productId(key)}"]`)
const tick = async (page: Page, ...keys: string[]): Promise<void> => {
  for (const key of keys) await tile(page, key).locator('.itemName').click()
}
const step = (page: Page, index: number): Locator => page.locator(`.builderStepPanel[data-step="${index}"]`)
const total = (page: Page): Promise<string> => page.locator('.summary .itemTotalPrice').innerText()
const add = (page: Page): Locator => page.locator('.last_pb_group .addToCart')

test('a salad is put together step by step, costs in the cart what its page says, and can be had again', async () => {
  const { page, demo, complaints } = await openBuilder(({ products }) => {
    const special = { startDate: '2020-01-01', endDate: '2100-01-01', unitPrice: 3 }
    products[productId('chicken')]!.price!.special = [special]
    products[productId('dressing-maple')]!.price!.Carryout = '1.25'
  })
  expect(await step(page, 1).getAttribute('class')).toContain('panel-disabled')
  // One of one is all that there is to choose here.
  await tick(page, 'quinoa')
  await step(page, 1).and(page.locator('.open')).waitFor()
  await tick(page, 'cucumber', 'olives', 'carrot', 'mushrooms', 'red-onion', 'chicken')
  expect(await tile(page, 'red-onion').getAttribute('data-checked')).toBe('false')
  await step(page, 1).locator('.builderNext').click()
  expect(await add(page).isVisible()).toBe(false)
  await page.locator('.builderSelect').selectOption(productId('dressing-maple'))
  // The salad, quinoa, chicken on special and the dressing; the vegetables are in the price.
  expect(await total(page)).toBe('$17.75')

  // Whoever takes back what must be chosen can't order without it.
  await step(page, 0).locator('.builderStepLink').click()
  await tick(page, 'quinoa')
  expect(await page.locator('.addToCart:visible').count()).toBe(0)
  await tick(page, 'kale')
  await step(page, 2).locator('.builderStepLink').click()
  await page.locator('.last_pb_group .builderQty').fill('2')
  await page.locator('.last_pb_group .builderQty').blur()
  const shown = await total(page)
  expect(shown).toBe('$32.50')
  await add(page).click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.total)
  const cart = await page.evaluate(() => vimo.datas.cart)
  expect(cart.customers[0]!.items).toMatchObject([{ id: salad, qty: 2, total: '32.50' }])
  expect(priceOrder(demo.merchant, cart, Date.now()).subtotal).toBe(32.5)

  // The same once more.
  expect(
    await page.locator('.builderQty').evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value)),
  ).toEqual(['1', '1'])
  await add(page).click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.qty === 3)
  expect(complaints).toEqual([])
})

test('the choices wait for the customer who looks elsewhere, at the prices of his order', async () => {
  const { page, complaints } = await openBuilder(({ products }) => {
    products[productId('quinoa')]!.price!.Delivery = '2.50'
    products[productId('olives')]!.enabled!.Delivery!.enabled = '0'
  })
  await tick(page, 'quinoa')
  await tick(page, 'olives', 'chicken')
  expect(await total(page)).toBe('$18.00')
  const leave = async (): Promise<void> => {
    await page.evaluate((id) => void (location.hash = `#!/category/${id}`), categoryId('drinks'))
    await page.locator('.addFromList').first().waitFor()
    expect(await page.locator('.productBuilder:visible').count()).toBe(0)
  }
  const comeBack = (): Promise<void> => page.evaluate((id) => void (location.hash = `#!/productBuilder/${id}`), salad)
  await leave()
  await comeBack()
  await tick(page, 'egg')
  expect(await total(page)).toBe('$19.75')
  await leave()
  await page.evaluate(() => void (vimo.datas.cart.mode = 'Delivery'))
  await comeBack()
  await page.locator('.productBuilder').waitFor()
  expect(await total(page)).toBe('$20.75')
  expect(await tile(page, 'olives').count()).toBe(0)
  expect(await page.locator('.summary li').count()).toBe(3)
  expect(complaints).toEqual([])
})

test('what belongs to a chosen product is chosen before the next step; an address without a product says so', async () => {
  const { page, complaints } = await openBuilder(({ products, options }) => {
    options.design = { ...options.design, inclusions: { showAsButtons: { enabled: '0' } } }
    const items = ['basil', 'olives'].map((key) => ({ id: productId(key) }))
    products[productId('kale')]!.inclusions = { enabled: '1', groups: [{ label: {}, items }] }
  })
  await tick(page, 'kale')
  const inside = tile(page, 'kale').locator('.inclusionSelection')
  await inside.waitFor()
  expect(await step(page, 0).locator('.builderNext').getAttribute('class')).toContain('disabled')
  // It stands where it can be reached, also after it was closed.
  await tile(page, 'kale').locator('.closeInclusions').click()
  // It can't be used yet, but a tap tells why.
  await step(page, 0).locator('.builderNext').click({ force: true })
  await inside.click({ trial: true })
  await inside.selectOption(productId('olives'))
  // Other prices draw the page anew.
  await page.evaluate((id) => {
    vimo.datas.cart.mode = 'Delivery'
    vimo.modules.productBuilder.base.show(id)
  }, salad)
  await step(page, 0).and(page.locator('.open.panel-success')).waitFor()
  expect(await inside.inputValue()).toBe(productId('olives'))
  await step(page, 0).locator('.builderNext').click()
  await step(page, 1).locator('.builderNext').click()
  await page.locator('.builderSelect').selectOption({ index: 1 })
  await add(page).click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.total)
  const built = await page.evaluate(() => vimo.datas.cart.customers[0]!.items[0]!.builder)
  expect(built).toMatchObject({
    steps: [{ groups: [{ items: [{ id: productId('kale'), inclusions: [{ id: productId('olives') }] }] }] }, {}, {}],
  })
  expect(complaints).toEqual([])

  for (const address of ['x', productId('nothing')]) {
    await page.evaluate((id) => void (location.hash = `#!/productBuilder/${id}`), address)
    await page.locator('.backButton').waitFor()
    await page.locator('.backButton').click()
    await page.locator('.productBuilder').waitFor()
  }
})

test('what is sold out or withdrawn meanwhile leaves the choices, and is not chosen again', async () => {
  const { page, demo, complaints } = await openBuilder(({ products }) => {
    products[productId('romaine')]!.stock = { units: 0, action: 'notify' }
  })
  await tile(page, 'romaine').locator('.itemName').click({ force: true })
  expect(await page.locator('.summary li').count()).toBe(0)
  await tick(page, 'quinoa')
  await tick(page, 'chicken', 'egg')
  await step(page, 1).locator('.builderNext').click()
  await page.locator('.builderSelect').selectOption(productId('dressing-maple'))
  expect(await total(page)).toBe('$19.75')
  for (const key of ['quinoa', 'dressing-maple']) demo.push('products/stockUpdate', { id: productId(key), units: 0 })
  demo.merchant.products[productId('egg')]!.enabled!.enabled = '0'
  demo.push('products/productUpdate', { id: productId('egg') })
  await tile(page, 'egg').waitFor({ state: 'detached' })
  // Each change comes by itself.
  await expect.poll(() => page.locator('.summary li').allInnerTexts()).toEqual(['Grilled chicken\n$4.50'])
  await expect.poll(() => total(page)).toBe('$16.50')
  await page.locator('.toast', { hasText: "can't be had any more" }).first().waitFor()
  expect(await page.locator('.addToCart:visible').count()).toBe(0)
  demo.merchant.products[productId('chicken')]!.price!.Carryout = '5'
  demo.push('products/productUpdate', { id: productId('chicken') })
  await expect.poll(() => total(page)).toBe('$17.00')
  demo.push('products/stockUpdate', { id: productId('romaine'), units: 2 })
  await page.locator('.outOfStock', { hasText: 'Romaine' }).waitFor({ state: 'detached' })
  await step(page, 0).locator('.builderStepLink').click()
  await tick(page, 'romaine')
  await step(page, 1).and(page.locator('.open')).waitFor()

  // Of the salads themselves, one is left.
  demo.push('products/stockUpdate', { id: salad, units: 1 })
  await step(page, 1).locator('.builderNext').click()
  await page.locator('.builderSelect').selectOption(productId('dressing-lemon'))
  const quantity = page.locator('.last_pb_group .builderQty')
  await quantity.fill('3')
  await quantity.press('Tab')
  expect(await quantity.inputValue()).toBe('1')
  await add(page).click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.total)
  await add(page).click()
  await page.locator('.toast').getByText('Your order holds all that is left.').waitFor()
  expect(complaints).toEqual([])
})

test.each([
  ['with their salad', '.unavailableScreen', []],
  ['behind their salad', '.builderStepPanel.open .builderLost .askAgain', [salad]],
])('products that come too late, %s, can be chosen all the same', async (_, meanwhile, known) => {
  const { page, demo, complaints } = await openClient({ path: 'favicon.ico' })
  // On an open page, what is under way would seem to take years.
  await page.clock.install()
  await page.goto(`${demo.url}/staging?branch=${branchId('plateau')}`)
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate((ids) => vimo.modules.products.single.load(ids), known)
  await page.waitForFunction((ids) => ids.every((id) => typeof vimo.datas.products[id] === 'object'), known)
  const products = demo.hold('products/getProduct')
  await page.evaluate((id) => {
    Object.assign(vimo.datas.cart, { mode: 'Carryout', duetime: 'asap' })
    location.hash = `#!/productBuilder/${id}`
  }, salad)
  await expect.poll(() => products.waiting).toBeGreaterThan(0)
  // The page may begin to wait only after it has asked.
  const givesUp = async (): Promise<boolean> => {
    await page.clock.runFor('00:31')
    return page.locator(meanwhile).isVisible()
  }
  await expect.poll(givesUp).toBe(true)
  products.release()
  await tile(page, 'kale').waitFor()
  // Half a minute that passes at once may look like a clock that is wrong.
  expect(complaints.filter((text) => !text.includes('adrift'))).toEqual([])
})
