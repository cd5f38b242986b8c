import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const query = `?branch=${branchId('plateau')}&mode=Carryout&duetime=asap`
const go = (page: Page, category: string): Promise<void> =>
  page.evaluate((id) => {
    location.hash = `#!/category/${id}`
  }, categoryId(category))
const items = (page: Page): ReturnType<Page['locator']> => page.locator('#productsPage .ItemContainer')

test.each([
  ['default-default', ['#Pane-Categories']],
  ['default-horizontalMenu-alt', ['.catsAboveAll', '.footer-nav']],
])('%s: every list of categories leads to them and shows where the customer is', async (theme, places) => {
  const { page, complaints } = await openClient({
    path: query,
    prepare: ({ merchant }) => Object.assign(merchant.options.design!, { theme }),
  })
  await page.locator(`body.theme_${theme}`).waitFor()
  await go(page, 'salads')
  for (const [index, place] of places.entries()) {
    const category = ['desserts', 'drinks'][index]!
    await page.locator(`${place} li[data-id="${categoryId(category)}"] > a`).click()
    await page
      .locator(`#productsPage[data-catid="${categoryId(category)}"] .ItemContainer`)
      .first()
      .waitFor()
  }
  const last = categoryId(['desserts', 'drinks'][places.length - 1]!)
  expect(await page.locator(`${places[0]} li.active`).evaluateAll((all) => all.map((li) => li.dataset.id))).toEqual([
    last,
  ])
  // A group opens alone, and its master is no page.
  const master = page.locator(`${places[0]} li[data-id="${categoryId('pizzas')}"]`)
  await master.locator('> a').click()
  await master.locator(`[data-id="${categoryId('pizzas-large')}"] > a`).click()
  await page.locator(`#productsPage[data-catid="${categoryId('pizzas-large')}"]`).waitFor()

  await page.setViewportSize({ width: 390, height: 844 })
  await page.locator('.toggleCats').click()
  // What unfolds above the categories leaves the last of them within reach.
  await page.locator('#site-menu .branchInfosToggle button').click()
  const room = (): Promise<number> =>
    page.evaluate(() => {
      const end = document.querySelector('#site-menu .categoriesList > li:last-child')!.getBoundingClientRect().bottom
      return document.documentElement.scrollHeight - scrollY - end
    })
  await expect.poll(room).toBeGreaterThan(0)
  await page.locator(`#site-menu li[data-id="${categoryId('starters')}"] > a`).click()
  await page
    .locator(`#productsPage[data-catid="${categoryId('starters')}"] .ItemContainer`)
    .first()
    .waitFor()
  const menus = (): Promise<number> => page.locator('#site-wrapper.show-nav').count()
  await expect.poll(menus).toBe(0)
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390)
  // The way back closes the menu, then leads to the page on which it was opened before.
  await page.locator('.toggleCats').click()
  await page.goBack()
  await expect.poll(menus).toBe(0)
  expect(page.url()).toContain(categoryId('starters'))
  await page.goBack()
  await page.waitForURL(`**/category/${categoryId('pizzas-large')}`)
  expect(complaints).toEqual([])
})

test('on a phone, a group of categories opens at the first tap, also the one in which the customer is', async () => {
  const context = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true }
  const { page, complaints } = await openClient({ path: query, context })
  await go(page, 'pizzas-medium')
  await items(page).first().waitFor()
  const master = page.locator('.paneCategoriesWrapper .catNavMaster:visible')
  const group = master.locator('.NavSlaveGroup')
  await master.locator('> a').tap()
  await group.waitFor()
  // It closes when the customer goes on to something else, and has to open again.
  await page.locator('h1').first().tap()
  await master.locator('> a').blur()
  await group.waitFor({ state: 'hidden' })
  await master.locator('> a').tap()
  await group.waitFor()
  expect(complaints).toEqual([])
})

test('answers that come twice, late or never draw every product once, in its own category', async () => {
  const { page, demo, complaints } = await openClient({ setting: 'staging', path: query })
  demo.disturb('products/get', { repeat: 2 })
  const held = demo.hold('products/get')
  await go(page, 'drinks')
  await expect.poll(() => held.waiting).toBeGreaterThan(0)
  await page.locator('.ProductPlaceholder').first().waitFor()
  await go(page, 'salads')
  await expect.poll(() => held.waiting).toBe(2)
  held.release('reversed')
  await page.locator(`#Product${productId('caesar')}`).waitFor()
  await page.waitForTimeout(500)
  const categories = await page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('.ItemContainer')].map(({ dataset }) => {
      const product = vimo.datas.products[dataset.productid!]
      return typeof product === 'object' && product.divisionid
    }),
  )
  expect(new Set(categories)).toEqual(new Set([categoryId('salads')]))

  await go(page, 'drinks')
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, 2000)
      return items(page).count()
    })
    .toBe(14)
  const ids = await items(page).evaluateAll((all) => all.map(({ id }) => id))
  expect(new Set(ids).size).toBe(14)
  const asked = demo.received.filter(
    ({ name, datas }) => name === 'products/get' && (datas as { start: number }).start > 0,
  )
  expect(asked.map(({ datas }) => (datas as { start: number }).start)).toEqual([6, 12])
  expect(complaints).toEqual([])
})
