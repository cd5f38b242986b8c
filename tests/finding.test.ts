import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { id } from '../demo/merchant/id'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { TemplateTree } from '../www/core/templates'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root
declare const template: TemplateTree

const query = `?branch=${branchId('plateau')}&mode=Carryout&duetime=asap`
const go = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => {
    location.hash = hash
  }, `#!/${route}`)

test('the search follows the typing, whatever comes late, and the keyboard opens what it has found', async () => {
  const { page, demo, complaints } = await openClient({
    path: query,
    prepare: ({ merchant }) => {
      merchant.products[productId('caesar')]!.locales!.en_CA!.name = '<b>Caesar</b> &amp; co'
    },
  })
  // Whoever opens it types at once.
  await page.route('**/system/searchBox-*.js', (route) => setTimeout(() => route.continue(), 500))
  await go(page, `category/${categoryId('salads')}`)
  await page.locator('button.search').click()
  const queries = (): string[] =>
    demo.received.flatMap(({ name, datas }) => (name === 'products/search' ? [(datas as { q: string }).q] : []))
  const names = page.locator('.searchMenu [role="option"] > span:first-child')

  const held = demo.hold('products/search')
  await page.keyboard.type('ca')
  await page.waitForTimeout(300)
  await page.keyboard.type('es')
  await expect.poll(queries).toEqual(['caes'])
  await page.keyboard.press('Backspace')
  await expect.poll(queries).toEqual(['caes', 'cae'])
  await page.keyboard.type('sar')
  await expect.poll(() => held.waiting).toBe(3)
  held.release('reversed')
  await expect.poll(() => names.allTextContents()).toEqual(['Caesar & co'])
  expect(await names.locator('mark').textContent()).toBe('Caesar')

  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('xyz')
  await page.locator('.searchMenu a[href="#!/categories"]').waitFor()
  await page.keyboard.press('ControlOrMeta+a')
  // Two sizes of one pizza say which is which.
  await page.keyboard.type('forager')
  await expect
    .poll(() => names.allInnerTexts())
    .toEqual([expect.stringContaining('Medium, 12'), expect.stringContaining('Large, 16')])
  await page.keyboard.press('ControlOrMeta+a')
  // Enter searches for less than the typing does.
  await page.keyboard.type('te')
  await page.keyboard.press('Enter')
  await names.nth(1).waitFor()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowUp')
  const last = (await page.locator('.searchMenu [role="option"]').last().getAttribute('href'))!
  await page.keyboard.press('Enter')
  await page.waitForFunction((hash) => location.hash === hash, last)
  expect(complaints).toEqual([])
})

const area = '.customizeModalWrapper'
const cartOf = (page: Page): Promise<string[]> =>
  page.evaluate(() => vimo.datas.cart.customers.flatMap(({ items }) => items.map(({ id, qty }) => `${id} ${qty}`)))

test('a grouped category is one choice: its picture and its form follow, and the add button adds what is chosen', async () => {
  const { page, complaints } = await openClient({ path: query })
  await page.evaluate(() => {
    const { wrapper } = template.products
    const own = wrapper.base
    wrapper.base = () => `<section>${own()}${template.categories.page.itemSummary.base()}</section>`
  })
  await go(page, `category/${categoryId('gelato')}`)
  const button = (key: string) => page.locator(`.chooser [data-value="${productId(key)}"]`)
  await page.locator(`${area}[data-id="${productId('gelato-md')}"] .addFromModal`).waitFor()
  expect(await page.locator('.ItemContainer').count()).toBe(0)
  // One after the other, faster than their forms can come.
  await page.evaluate((ids) => {
    for (const id of ids) document.querySelector<HTMLElement>(`.chooser [data-value="${id}"]`)!.click()
  }, ['gelato-sm', 'gelato-md', 'gelato-lg'].map(productId))
  const add = page.locator(`${area}[data-id="${productId('gelato-lg')}"] .addFromModal`)
  await add.waitFor()
  await page.waitForTimeout(300)
  expect(await page.locator(`${area} .addFromModal`).count()).toBe(1)
  expect(await page.locator(`${area} .itemPrice .total`).textContent()).toBe('$13.00')
  expect(await button('gelato-lg').getAttribute('aria-pressed')).toBe('true')
  expect(await page.locator('.chooser .active').count()).toBe(1)
  const picture = await page.evaluate(
    (id) => (vimo.datas.products[id] as { imageid: string }).imageid,
    productId('gelato-lg'),
  )
  await page.locator(`.categoryBanner [data-img-id="${picture}"]`).waitFor()
  await page.locator(`${area} [data-step="1"]`).first().click()
  await add.click()
  await expect.poll(() => cartOf(page)).toEqual([`${productId('gelato-lg')} 2`])
  // The merchant's own summary goes with the choice.
  await page.locator('#itemSummary [name="product.qty"]').fill('3')
  await page.locator('#itemSummary [name="product.qty"]').blur()
  await page.locator('#itemSummary .addFromModal').click()
  await expect.poll(() => cartOf(page)).toEqual([`${productId('gelato-lg')} 5`])
  // Whoever came to change a line gets no second one.
  await add.evaluate((element) => {
    element.dataset.action = 'update'
    for (const row of ['crow', 'irow']) element.setAttribute(row, '0')
  })
  await add.click()
  await expect.poll(() => cartOf(page)).toEqual([`${productId('gelato-lg')} 3`])
  // It is still the same line when another one has come before it.
  await page.locator(`${area} .addFromModal:not([data-busy])`).waitFor()
  await add.evaluate((button, id) => {
    const { items } = vimo.datas.cart.customers[0]!
    items[0]!.name = 'as it was'
    items.unshift({ id, qty: 1 })
    ;(button as HTMLButtonElement).click()
  }, productId('gelato-sm'))
  await page.waitForFunction(() => !vimo.datas.cart.customers[0]!.items.some(({ name }) => name === 'as it was'))
  expect(await cartOf(page)).toEqual([`${productId('gelato-sm')} 1`, `${productId('gelato-lg')} 3`])
  expect(complaints).toEqual([])
})

test('as a list: what can be ordered alone chooses itself, and the rest of the category joins it', async () => {
  const { page, demo, complaints } = await openClient({
    setting: 'staging',
    path: query,
    prepare: ({ merchant }) => {
      const drinks = merchant.categories.find(({ id }) => id === categoryId('drinks'))!
      drinks.options!.groupProducts = { enabled: '1', options: { displayMode: 'list' } }
      const first = Object.values(merchant.products).filter(({ divisionid }) => divisionid === drinks.id)
      for (const product of first.slice(1, 6)) product.enabled = { enabled: '0' }
    },
  })
  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<i id="other" class="disabled"></i>'))
  // The start asks for products too.
  await page.locator('.ItemContainer').first().waitFor()
  const first = demo.hold('products/get')
  await go(page, `category/${categoryId('drinks')}`)
  await expect.poll(() => first.waiting).toBe(1)
  first.release()
  const others = demo.hold('products/get')
  await page.locator(`${area}[data-id="${productId('sparkling-water')}"] .addFromModal`).waitFor()
  const title = page.locator('.firstItemName')
  expect(await title.textContent()).toBe('Sparkling water')
  demo.push('products/stockUpdate', { id: productId('sparkling-water'), units: 0 })
  await expect.poll(() => title.textContent()).toContain('Out of stock')
  demo.push('products/stockUpdate', { id: productId('sparkling-water'), units: 9 })
  await expect.poll(() => title.textContent()).toContain('In stock')
  expect(await page.locator('.chooser').isVisible()).toBe(false)
  expect(await page.locator('#other.disabled').count()).toBe(1)
  await expect.poll(() => others.waiting).toBe(1)
  others.release()
  await expect.poll(() => page.locator('.chooser option').count()).toBe(9)
  expect(await title.count()).toBe(0)
  expect(await page.locator('.categoryWrapper').count()).toBe(1)
  await page.locator('.chooser select').selectOption(productId('milk'))
  await page.locator(`${area}[data-id="${productId('milk')}"] .addFromModal`).waitFor()
  await page.evaluate(() => vimo.functions.language.change('fr_CA'))
  await expect.poll(() => page.locator('.chooser option:checked').textContent()).toBe('Lait, 250 ml - 2,50$')
  expect(complaints).toEqual([])
})

test('a link to a master shows what is under it, with its background only there; one to a promotion opens it', async () => {
  const { page, complaints } = await openClient({ path: `${query}#!/category/${categoryId('pizzas')}` })
  await page.locator('.categoriesPageHeader .ProductImageElement').waitFor()
  await page.locator('body.bgOverride').waitFor()
  await page.locator(`.categoryName a[href$="${categoryId('pizzas-large')}"]`).click()
  await page.locator('.ItemContainer').first().waitFor()
  expect(await page.locator('body.bgOverride').count()).toBe(0)

  // An address that names no category does no harm.
  await go(page, 'category/__proto__')
  await page.locator('.categoryUnavailable').waitFor()
  expect(await page.evaluate(() => 'isAvailable' in {})).toBe(false)

  // Whoever leaves before the page of the promotions has come isn't called back.
  await go(page, 'category/promos')
  await go(page, 'categories')
  await page.locator('.categoryEntry').first().waitFor()
  await page.waitForTimeout(500)
  expect(await page.evaluate(() => location.hash)).toBe('#!/categories')

  const promotion = id('promotion', 'two-pizzas')
  await go(page, `category/promos/${promotion}`)
  const panel = page.locator(`.promoDesc[data-promoid="${promotion}"]`)
  await panel.locator('td:text("$32.00")').waitFor()
  await panel.locator(`a[href$="${categoryId('pizzas-medium')}"]`).click()
  await page.locator('.ItemContainer').first().waitFor()
  expect(await page.locator('#promoListPage').count()).toBe(0)

  // The list of the promotions waits behind the page that follows, and the navigation knows the way back.
  const marked = (text: string): Promise<void> =>
    page.locator('#Pane-Categories .active', { hasText: text }).last().waitFor()
  await page.goBack()
  await marked('Current promotions')
  await go(page, `productBuilder/${productId('your-salad')}`)
  await marked('Your own salad')
  await page.evaluate(() => vimo.functions.language.change('fr_CA'))
  await page.locator('h1:text("Votre salade")').waitFor()
  await page.goBack()
  await panel.locator('td:text("32,00$")').waitFor()
  await marked('Promotions en cours')

  // By now the styles of the products' forms are there, which lay pictures over a banner: over nothing else.
  await go(page, `category/${categoryId('pizzas')}`)
  await page.locator('.categoriesPageHeader .ProductImageElement').waitFor()
  await page.locator('#Pane-Categories a[href$="featured"]').click()
  expect(complaints).toEqual([])
})
