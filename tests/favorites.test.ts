import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const dialog = '#customizeProductModal'
// A kiosk shows its keyboard for forms.
const nameField = '#saveFavoriteProduct form input'
const item = (page: Page, key: string): Locator => page.locator(`#Product${productId(key)}`)
const row = (key: string): string => `${dialog} .ExtraGroupItems tr[data-id="${productId(key)}"]`
const goTo = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => void (location.hash = hash), `#!/${route}`)

/** Somebody new here has signed in, and looks at the pizzas. */
async function openMenu(): ReturnType<typeof openClient> {
  const plateau = branchId('plateau')
  const client = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      merchant.options.stocks = { enabled: '1' }
      Object.assign(merchant.branches[plateau]!.configs!, { pos: { stockunits: { enabled: '1' } } })
    },
  })
  const { page } = client
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await signIn(page, 'alex')
  await page.waitForFunction(() => vimo.datas.user?.favoriteProducts && location.hash.includes('selectAddress'))
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
    vimo.functions.language.change('en_CA')
  }, plateau)
  await goTo(page, `category/${categoryId('pizzas-medium')}`)
  await item(page, 'margherita-md').waitFor()
  return client
}

test('a pizza is kept as it was chosen, opens again so, and is ordered with one click', async () => {
  const { page, demo, complaints } = await openMenu()
  const pizza = item(page, 'margherita-md')
  await page.evaluate((id) => vimo.modules.products.customizeModal.mapProduct.show({ id }), productId('margherita-md'))
  await page.locator(`${dialog} [data-group="1"] .triggerShowMore a`).click()
  await page.locator(`${row('crust-thin')} .itemName`).click()
  await page.locator(`${row('bacon')} .itemName`).click()
  await page.locator(`${row('bacon')} [data-field="qty"]`).fill('2')
  await page.locator(`${row('bacon')} [data-half="first"]`).click()
  await page.locator(`${dialog} .yesno [value="1"]`).click()
  await page.locator(`${dialog} .halfnhalfSelection`).selectOption(productId('forestiere-md'))
  const total = (): Promise<string> => page.locator(`${dialog} .itemPrice .total`).first().innerText()
  const price = await total()

  await page.locator(`${dialog} .favProducts`).click()
  await page.locator(nameField).fill('F  ')
  await page.locator(nameField).press('Enter')
  await page.getByText('Enter a name of two letters or more.').waitFor()
  await page.locator(nameField).fill('<b>Friday')
  await page.locator(nameField).press('Enter')
  await page.locator(nameField).waitFor({ state: 'hidden' })
  expect(await demo.wait('products/saveFavorite')).toMatchObject({ datas: { alias: '<b>Friday' } })
  await page.locator(`${dialog} .modal-header .close`).last().click()
  await page.locator(dialog).waitFor({ state: 'detached' })

  await pizza.locator('.favoriteDropdownToggle').click()
  await pizza.locator('.favoriteDropdown a', { hasText: '<b>Friday' }).click()
  await page.locator(`${dialog} .whyChecked`).waitFor()
  expect(await total()).toBe(price)
  // It was far down in the list, whose rows show once they are all filled.
  await page.locator(row('bacon')).waitFor()
  expect(await page.locator(`${row('bacon')} [data-field="qty"]`).inputValue()).toBe('2')
  expect(await page.locator(`${dialog} .halfnhalfSelection`).inputValue()).toBe(productId('forestiere-md'))
  await page.locator(`${dialog} .addFromModal`).click()
  await page.locator(dialog).waitFor({ state: 'detached' })

  // What can't be had any more isn't passed over in silence.
  const bacon = demo.merchant.products[productId('bacon')]!
  const setBacon = async (enabled: '0' | '1'): Promise<void> => {
    bacon.enabled!.enabled = enabled
    demo.push('products/productUpdate', { id: bacon.id })
    await page.waitForFunction(
      ([id, on]) => vimo.modules.products._fcts.isAvailable(id!) === (on === '1'),
      [bacon.id, enabled],
    )
  }
  const openWithout = async (): Promise<void> => {
    await pizza.locator('.favoriteDropdownToggle').click()
    await pizza.locator('.favoriteDropdown a', { hasText: '<b>Friday' }).click()
    await page.locator(`${dialog} .whyChecked`, { hasText: "bacon This can't be had any more" }).waitFor()
  }
  const close = async (): Promise<void> => {
    await page.keyboard.press('Escape')
    await page.locator(dialog).waitFor({ state: 'detached' })
  }
  await setBacon('0')
  await openWithout()
  await close()
  await setBacon('1')

  // Nor is what is sold out: with it the order couldn't be sent.
  const countBacon = async (units: number): Promise<void> => {
    demo.push('products/stockUpdate', { id: bacon.id, units })
    await page.waitForFunction(
      ([id, left]) => {
        const product = vimo.datas.products[id]
        return typeof product === 'object' && product.stock?.units === left
      },
      [bacon.id, units] as const,
    )
  }
  await countBacon(0)
  await openWithout()
  expect(await page.locator(row('bacon')).getAttribute('data-checked')).toBe('false')
  await close()
  await countBacon(9)

  await goTo(page, 'account/favoriteProducts')
  const kept = page.locator('[data-favoriteproduct]')
  await kept.locator('input').fill('3')
  await kept.locator('.btn-success').click()
  // The same choice is the same line.
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.qty === 4)
  const [line] = await page.evaluate(() => vimo.datas.cart.customers[0]!.items)
  expect(`$${line!.price}`).toBe(price)
  expect(await kept.locator('input').inputValue()).toBe('1')

  // The question stands far from its button, and the keyboard is there at once.
  await kept.locator('.btn-danger').press('Enter')
  await page.locator('.popover :focus').press('Shift+Tab')
  await page.keyboard.press('Enter')
  await page.locator('.noFavorites').waitFor()
  await goTo(page, `category/${categoryId('pizzas-medium')}`)
  await pizza.locator('.favProducts').waitFor()
  expect(complaints).toEqual([])
})

test('a favourite that the server says nothing of can be tried again; one of a builder opens its page', async () => {
  const { page, demo } = await openMenu()
  const answers = demo.hold('products/saveFavorite')
  await page.clock.install()
  await item(page, 'margherita-md').locator('.favProducts').click()
  await page.locator(nameField).fill('Mine')
  await page.locator('.markAsFavorite').click()
  expect(await page.locator('.markAsFavorite').isDisabled()).toBe(true)
  await page.clock.fastForward('00:20')
  await page.locator('.favoriteNotSaved').waitFor()
  expect(await page.locator('.markAsFavorite').isDisabled()).toBe(false)
  answers.release()
  await page.locator(nameField).waitFor({ state: 'hidden' })
  // The keyboard is at the heart again, which is another one by now.
  await item(page, 'margherita-md').locator('.favoriteDropdownToggle:focus').waitFor()

  const salad = productId('your-salad')
  await page.evaluate(
    ([id, kale, egg, dressing]) => {
      const steps = [[[kale]], [[], [egg]], [[dressing]]].map((groups) => ({
        groups: groups.map((items) => ({ items })),
      }))
      const data = { alias: 'Green', id, data: { id, builder: { steps } } }
      vimo.datas.user!.favoriteProducts!.push({ id: 'green', productid: id!, active: '1', data })
      vimo.modules.products.favoriteProducts.customizeModal.init('green', id!)
    },
    [salad, productId('kale'), productId('egg'), productId('dressing-lemon')],
  )
  await page.locator('.last_pb_group .addToCart').waitFor()
  expect(await page.locator('.panel-disabled').count()).toBe(0)
  expect(await page.locator('.summary li').allInnerTexts()).toEqual([
    'Kale\n$0.00',
    'Soft-boiled egg\n$1.75',
    'Lemon vinaigrette\n$0.00',
  ])

  await goTo(page, 'account/favoriteProducts')
  const add = page.locator('[data-favoriteproduct="green"] .btn-success')
  await add.click()
  await add.filter({ hasText: 'Added' }).waitFor()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[0]?.total === '13.75')
  // What can't be had any more is chosen anew.
  demo.merchant.products[productId('kale')]!.enabled!.enabled = '0'
  demo.push('products/productUpdate', { id: productId('kale') })
  await page.waitForFunction(() => vimo.datas.cart.hasUnavailableItem)
  await add.click()
  await page.locator('.builderStepPanel[data-step="0"].open').waitFor()
})
