import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

/** The lines of the first customer: what and how many. */
const lines = (page: Page): Promise<[string, unknown][]> =>
  page.evaluate(() => vimo.datas.cart.customers[0]!.items.map(({ id, qty }) => [id, qty]))

test('a product goes into the cart with one click, as often as there is one left', async () => {
  const plateau = branchId('plateau')
  const [water, lemonade] = [productId('sparkling-water'), productId('lemonade')]
  const { page, demo, complaints } = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      Object.assign(merchant.options, { stocks: { enabled: '1' } })
      Object.assign(merchant.branches[plateau]!.configs!, { pos: { stockunits: { enabled: '1' } } })
      merchant.products[water]!.stock = { units: 2, action: 'notify' }
      Object.assign(merchant.products[lemonade]!, { minQty: 3 })
    },
  })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate(
    ([branch, category]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      location.hash = `#!/category/${category}`
    },
    [plateau, categoryId('drinks')],
  )
  // A page of the product that was left long ago doesn't say how many are wanted.
  await page.evaluate((id) => {
    const form = `<div class="productPage" data-id="${id}" hidden><input name="product.qty" value="7"></div>`
    document.body.insertAdjacentHTML('beforeend', form)
  }, water)
  const quickAdd = page.locator(`#Product${water} .addFromList`)
  await quickAdd.click()
  expect(await lines(page)).toEqual([[water, 1]])
  // Whoever doesn't see it hears of the first product already.
  await expect.poll(() => page.locator('.cartAnnouncement').textContent()).toMatch(/^Sparkling water: Added! Total: /)
  await quickAdd.click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.qty === 2)

  await quickAdd.click()
  await page.locator('.toast').getByText('Your order holds all that is left.').waitFor()
  expect(await lines(page)).toEqual([[water, 2]])
  expect(await quickAdd.isDisabled()).toBe(true)

  // There is something left again: the customer wants less, then more has come.
  await page.evaluate(() => {
    vimo.datas.cart.customers[0]!.items[0]!.qty = 1
    vimo.modules.cart.update()
  })
  await quickAdd.click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.qty === 2)
  page.once('dialog', (again) => void again.accept())
  await quickAdd.click()
  expect(await quickAdd.isDisabled()).toBe(true)
  demo.push('products/stockUpdate', { id: water, units: 3 })
  await quickAdd.click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.qty === 3)

  // Its own page adds no more either, until the customer wants fewer.
  const hold = (qty: number): Promise<void> =>
    page.evaluate((wanted) => {
      vimo.datas.cart.customers[0]!.items[0]!.qty = wanted
      vimo.modules.cart.update()
    }, qty)
  await page.evaluate((id) => void (location.hash = `#!/product/${id}`), water)
  const add = page.locator(`.productPage[data-id="${water}"] .addFromModal`)
  await add.waitFor()
  await expect.poll(() => add.isDisabled()).toBe(true)
  await hold(2)
  await expect.poll(() => add.isDisabled()).toBe(false)
  await hold(3)
  await expect.poll(() => add.isDisabled()).toBe(true)
  await page.goBack()
  // Nor does its dialog, which offers no more than what is left.
  await page.locator(`#Product${water} .ProductImageElement`).click()
  const form = page.locator('#customizeProductModal')
  const button = form.locator('.addFromModal')
  await expect.poll(() => button.isDisabled()).toBe(true)
  expect(await form.locator('.unavailableNote').isVisible()).toBe(true)
  await hold(1)
  await expect.poll(() => button.isDisabled()).toBe(false)
  const quantity = form.locator('[name="product.qty"]')
  await quantity.fill('5')
  await quantity.press('Tab')
  expect(await quantity.inputValue()).toBe('2')
  // While it opens, it can't be closed.
  const close = async (): Promise<boolean> => {
    await page.keyboard.press('Escape')
    return form.isHidden()
  }
  await expect.poll(close).toBe(true)
  await hold(3)

  await page.locator(`#Product${lemonade} .addFromList`).click()
  expect(await lines(page)).toEqual([
    [water, 3],
    [lemonade, 3],
  ])

  // The page of the cart has come along: the customer may be in a lift when he opens it.
  await page.waitForFunction(() => typeof vimo.modules.cart.main === 'object')
  demo.network.swallow()
  await page.evaluate(() => void (location.hash = '#!/cart'))
  await page.locator('#fullCart .ItemContainer').nth(1).waitFor()
  expect(complaints).toEqual([])
})
