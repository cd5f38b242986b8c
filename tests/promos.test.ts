import { expect, inject, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import { startDemo } from '../demo/server'
import type { Cart, CartItem, ProductRecord } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

test('promotions reach the cart; free products are chosen by keyboard, and no first choice is skipped', async () => {
  const demo = await startDemo({ dist: inject('dist') })
  const { branches, categories, products, promotions } = demo.merchant
  const branch = Object.values(branches).find(({ name }) => name === 'Plateau')!
  const line = (name: string, size?: string): CartItem => {
    const isIt = ({ locales, infos }: ProductRecord): boolean =>
      !!locales?.en_CA?.name?.startsWith(name) && infos?.size === size
    return {
      id: Object.values(products).find(isIt)!.id,
      name,
      size,
      qty: 1,
      unitprice: 20,
      price: '20.00',
      total: '20.00',
    }
  }
  const items = [line('Margherita', 'lg'), line('Diavola', 'md'), line('Diavola', 'md'), line('Pale ale')]
  const { page, complaints } = await openClient({ demo, context: { reducedMotion: 'reduce' } })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.waitForFunction(() => vimo.modules.promos._datas.promos.demo)

  const order = await page.evaluate(
    ({ branch, categories, items, products }) => {
      const { datas, modules } = vimo
      const panel = '<div class="customerPanel" data-customer="0"><div class="customerMessages"></div></div>'
      document.body.insertAdjacentHTML('beforeend', panel)
      datas.categories[modules.categories._branch(branch)] = Object.fromEntries(categories.map((one) => [one.id, one]))
      Object.assign(datas.products, products)
      const customers = [{ crow: 0, subtotal: '80.00', items }]
      Object.assign(datas.cart, { branch, mode: 'Delivery', subtotal: 80, deliveryFees: 4, customers })
      return new Promise<Cart>((resolve) => modules.promos.isPromo.init(null, resolve))
    },
    { branch: branch.id, categories, items, products },
  )
  const given = Object.values(order.promos ?? {}).map(({ name, discount }) => `${name}: ${discount}`)
  expect(given).toEqual(['Two medium pizzas for $32: 8', 'A drink with a large pizza: 0', 'First delivery free: 4'])
  // The words of the later pages may still be on their way.
  await page.locator('.customerMessages').getByText('Pale ale in pairs requires a set number').waitFor()

  // Two pizzas wait for their drink: nobody gets past the question for the first.
  await page.evaluate(
    (id) => {
      const { selectModal } = vimo.modules.promos.freeWith
      const promo = vimo.modules.promos._datas.promos.demo![id]!
      for (const irow of [0, 1])
        selectModal.queue({ promo, item: { id: '', crow: 0, irow, name: `pizza ${irow + 1}` } })
    },
    Object.values(promotions).find(({ data }) => data.type === 'freeWith')!.id,
  )
  const dialog = page.locator('#promoFreeWithSelectModal')
  await dialog.getByText('pizza 1').waitFor()
  expect(await dialog.locator('.modal-title').innerText()).toBe('Please select 1/2')
  // The kit hands the focus over when the dialog has come to rest.
  await page.waitForFunction(() => document.activeElement?.id === 'promoFreeWithSelectModal')
  await dialog.getByRole('button', { name: 'Peach iced tea' }).click()
  await page.keyboard.press('Escape')
  expect(await dialog.locator('.close').isVisible()).toBe(false)
  await page.waitForTimeout(500)
  expect(await dialog.locator('.freeProduct.selected').innerText()).toBe('Peach iced tea')
  await dialog.getByText('pizza 1').waitFor()

  const choose = async (name: string): Promise<void> => {
    await dialog.getByRole('button', { name }).focus()
    await page.keyboard.press('Space')
    await dialog.locator('.btnValidate').focus()
    await page.keyboard.press('Enter')
  }
  await choose('Peach iced tea')
  await dialog.getByText('pizza 2').waitFor()
  expect(await dialog.locator('.modal-title').innerText()).toBe('Please select 2/2')
  // The pizza goes while the customer thinks: nobody asks for its drink any more.
  await page.evaluate(() => vimo.datas.cart.customers[0]!.items.splice(1, 1))
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })

  // One that is sold out isn't offered, and the question goes with its promotion.
  const free = Object.values(promotions).find(({ data }) => data.type === 'freeWith')!
  await page.evaluate((id) => {
    const { promos, products } = vimo.modules
    const promo = promos._datas.promos.demo![id]!
    const { productid } = promo.data.options!.products![0]!
    const item = vimo.datas.cart.customers[0]!.items[0]!
    vimo.datas.products[String(productid)] = { id: String(productid), enabled: { enabled: '0' } }
    products._fcts.isAvailable(String(productid))
    promos.freeWith.selectModal.queue({ promo, item, isEdit: true })
  }, free.id)
  await dialog.locator('.freeProduct').first().waitFor()
  expect(await dialog.locator('.freeProduct').count()).toBe(2)
  // What is withdrawn just before he confirms it isn't replaced by something else unasked.
  const gone = dialog.locator('.freeProduct').last()
  const water = (await gone.getAttribute('data-product'))!
  await gone.click()
  products[water]!.enabled = { enabled: '0' }
  demo.push('products/productUpdate', { id: water })
  await page.waitForFunction((id) => !document.querySelector(`option[value="${id}"]`), water)
  await dialog.locator('.btnValidate').click()
  await page.locator('.toast').waitFor()
  expect([await dialog.locator('.freeProduct').count(), await dialog.locator('.btnValidate').isDisabled()]).toEqual([
    1,
    true,
  ])
  free.data.enabled = 'false'
  demo.push('promos/getPromos', promotions)
  await dialog.waitFor({ state: 'detached' })
  const tea = Object.values(products).find(({ locales }) => locales?.en_CA?.name === 'Peach iced tea')!.id
  expect(await page.evaluate(() => vimo.datas.cart.customers[0]!.items[0]!.freeWithSelection)).toBe(tea)

  expect(complaints).toEqual([])
})

test('whoever goes on to his cart before he has chosen his free drink sees it there once he has', async () => {
  const plateau = branchId('plateau')
  const { page, complaints } = await openClient({
    prepare: ({ merchant }) => openAllDay(merchant.branches[plateau]!),
    context: { viewport: { width: 390, height: 844 }, hasTouch: true },
  })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate(
    ([branch, category]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      location.hash = `#!/category/${category}`
    },
    [plateau, categoryId('pizzas-large')],
  )
  await page.locator(`#Product${productId('margherita-lg')} .addFromList`).tap()
  await page.locator('#customizeProductModal .addFromModal:enabled').tap()
  const drink = page.locator('#promoFreeWithSelectModal .freeProduct', { hasText: 'Peach iced tea' })
  await drink.waitFor()
  await page.evaluate(() => void (location.hash = '#!/cart'))
  await page.locator('#fullCart .ItemContainer').waitFor()
  await drink.tap()
  await page.locator('#promoFreeWithSelectModal .btnValidate').tap()
  await page.locator('#fullCart .GreenDiscount', { hasText: 'Peach iced tea' }).waitFor()

  // What a promotion asks for stays on its card, however narrow that is.
  await page.setViewportSize({ width: 280, height: 568 })
  await page.evaluate(() => {
    vimo.modules.cart.mode.set('Delivery')
    location.hash = '#!/category/promos'
  })
  const card = page.locator('#promoListPage .panel', { hasText: 'Sign in' })
  expect(await card.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
  expect(complaints).toEqual([])
})
