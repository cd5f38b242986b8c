import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { priceOrder } from '../demo/amounts'
import type { Merchant } from '../demo/merchant'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const dialog = '#customizeProductModal'

async function openMenu(category: string, prepare?: (merchant: Merchant) => void): ReturnType<typeof openClient> {
  const client = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      prepare?.(merchant)
    },
  })
  await client.page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await client.page.evaluate(
    ([branch, id]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      location.hash = `#!/category/${id}`
    },
    [plateau, categoryId(category)],
  )
  await client.page.locator('.addFromList').first().waitFor()
  return client
}

async function openProduct(page: Page, id: string): Promise<void> {
  await page.evaluate((product) => {
    const { customizeModal, single } = vimo.modules.products
    single.load(product, false, false, () => customizeModal.mapProduct.show({ id: product }))
  }, id)
  await page.waitForFunction((selector) => {
    const groups = [...document.querySelectorAll(`${selector} .ExtraGroupItems table`)]
    return groups.length > 0 && groups.every((group) => group.checkVisibility())
  }, dialog)
}
const total = (page: Page): Promise<string> => page.locator(`${dialog} .priceAndButtons .total`).innerText()
const row = (key: string): string => `${dialog} .ExtraGroupItems tr[data-id="${productId(key)}"]`

test('a pizza with a dearer second half and toppings on halves costs in the cart what its form says, and opens again as it was', async () => {
  const { page, demo, complaints } = await openMenu('pizzas-medium', ({ branches, options }) => {
    options.stocks = { enabled: '1' }
    Object.assign(branches[plateau]!.configs!, { pos: { stockunits: { enabled: '1' } } })
  })
  const pizza = productId('margherita-md')
  await openProduct(page, pizza)
  // The crust that must be chosen is, and can be changed, but not left out.
  const crusts = page.locator(`${row('crust-classic')}, ${row('crust-thin')}`)
  expect(await crusts.first().getAttribute('data-checked')).toBe('true')
  await page.locator(`${row('crust-thin')} .itemName`).click()
  await page.locator(`${row('crust-thin')} .itemName`).click()
  expect(await crusts.evaluateAll((rows) => rows.map((one) => (one as HTMLElement).dataset.checked))).toEqual([
    'false',
    'true',
  ])

  await page.locator(`${row('goat-cheese')} .selectExtra`).click()
  await page.locator(`${row('goat-cheese')} [data-half="second"]`).click()
  await page.locator(`${row('pepperoni')} .itemName`).click()
  await page.locator(`${row('pepperoni')} [data-field="qty"]`).fill('2')
  await page.locator(`${dialog} .yesno [value="1"]`).click()
  const halves = page.locator(`${dialog} .halfnhalfSelection`)
  expect(await halves.inputValue()).toBe(pizza)
  const dearest = Object.values(demo.merchant.products)
    .filter(({ id }) =>
      demo.merchant.products[pizza]!.halfnhalf!.items.some((half) => (half as { id: string }).id === id),
    )
    .sort((one, other) => Number(other.price!.Carryout) - Number(one.price!.Carryout))[0]!
  // A half that sells out meanwhile isn't left out in silence: another one is to be chosen.
  await halves.selectOption(productId('forestiere-md'))
  demo.push('products/stockUpdate', { id: productId('forestiere-md'), units: 0 })
  await page.locator(`${dialog} .addFromModal:disabled`).waitFor()
  await halves.selectOption(dearest.id)
  await page.locator(`${dialog} [name="product.qty"]`).fill('2')
  await page.locator(`${dialog} [name="product.qty"]`).blur()
  const shown = await total(page)

  await page.locator(`${dialog} .addFromModal`).click()
  await page.locator(dialog).waitFor({ state: 'detached' })
  const cart = await page.evaluate(() => vimo.datas.cart)
  const line = cart.customers[0]!.items[0]!
  expect(shown).toBe(`$${line.total}`)
  expect(priceOrder(demo.merchant, cart, Date.now()).subtotal).toBe(Number(line.total))

  // Saved as it was.
  await page.evaluate(() => vimo.modules.products.customizeModal.changeCust(0, 0))
  await page.locator(`${dialog} .editFromModal`).click()
  await page.locator(dialog).waitFor({ state: 'hidden' })
  await page.waitForTimeout(500)
  const after = await page.evaluate(() => vimo.datas.cart.customers[0]!.items)
  expect(after.map((one) => ({ ...one, modifiedOn: '' }))).toEqual([{ ...line, modifiedOn: '' }])
  expect(complaints).toEqual([])
})

test('a lunch keeps what was chosen inside its salad and inside an extra', async () => {
  const { page, complaints } = await openMenu('lunch', ({ categories, products }) => {
    // Served at any time.
    categories.find(({ id }) => id === categoryId('lunch'))!.options = {}
    const group = (...keys: string[]): never =>
      ({ label: {}, items: keys.map((key) => ({ id: productId(key) })) }) as never
    products[productId('quinoa')]!.inclusions = {
      enabled: '1',
      groups: [group('kale', 'romaine'), group('basil', 'olives')],
    }
    products[productId('lunch-margherita')]!.extras = {
      enabled: '1',
      groups: [Object.assign(group('mushrooms', 'quinoa'), { type: 'multiple' })],
    }
    // The first choice of the last group can't be had; the other one is a pizza with choices of its own.
    Object.assign(products[productId('egg')]!.enabled!, { enabled: '0' })
    products[productId('lunch-margherita')]!.inclusions!.groups.push(
      group('caesar', 'garden-salad'),
      Object.assign(group('egg', 'forestiere-md'), { customize: { enabled: '1' } }),
    )
  })
  await page.locator(`#Product${productId('lunch-margherita')} .addFromList`).click()
  // Each group begins with its first choice, also where another one offers the same.
  const salads = page.locator(`${dialog} [data-value="${productId('caesar')}"]:not(.disabled)`)
  await salads.last().waitFor()
  expect(await salads.evaluateAll((all) => all.map((one) => one.classList.contains('active')))).toEqual([false, true])
  const add = page.locator(`${dialog} .addFromModal`)
  const choose = (key: string, place = dialog): Promise<void> =>
    page
      .locator(`${place} .inclusionShowAsButtons[data-value="${productId(key)}"]`)
      .first()
      .click()
  await choose('caesar')
  await page.locator(`${dialog} .inclusionCustomizationArea tr[data-id="${productId('chicken')}"] .itemName`).click()
  await choose('lemonade')
  expect(await add.isDisabled()).toBe(false)
  // What is open inside an extra counts once the extra is chosen.
  await page.locator(`${row('quinoa')} .itemName`).click()
  expect(await add.isDisabled()).toBe(true)
  await choose('romaine', row('quinoa'))
  await choose('olives', row('quinoa'))
  expect(await page.locator(`${dialog} .halfnhalfSection`).count()).toBe(0)
  await page.locator(`${dialog} .priceAndButtons [data-step="1"]`).click()
  const shown = await total(page)
  await add.click()
  await page.locator(dialog).waitFor({ state: 'detached' })
  const line = await page.evaluate(() => vimo.datas.cart.customers[0]!.items[0]!)
  expect(shown).toBe(`$${line.total}`)
  expect(line).toMatchObject({
    qty: 2,
    extras: [[{ id: productId('quinoa'), inclusions: [{ id: productId('romaine') }, { id: productId('olives') }] }]],
    inclusions: [
      { selected: productId('caesar'), extras: [[{ id: productId('chicken') }]] },
      { id: productId('lemonade') },
      { id: productId('caesar') },
      { selected: productId('forestiere-md'), extras: [[{ id: productId('crust-classic') }], [], []] },
    ],
  })

  // Once saved as soon as it can be, and once after a look at all of it.
  await page.evaluate(() => vimo.modules.products.customizeModal.changeCust(0, 0))
  await page.locator(`${dialog} .editFromModal`).click()
  await page.locator(dialog).waitFor({ state: 'detached' })
  await page.evaluate(() => vimo.modules.products.customizeModal.changeCust(0, 0))
  await page.locator(`${dialog} .inclusionCustomizationArea [data-checked="true"]`).last().waitFor()
  const pressed = page.locator(`${dialog} .itemInclusionsGroup .inclusionShowAsButtons[aria-pressed="true"]`)
  expect(await pressed.evaluateAll((all) => all.map(({ dataset }) => dataset.value))).toEqual(
    ['caesar', 'lemonade', 'caesar', 'forestiere-md', 'romaine', 'olives'].map(productId),
  )
  await page.locator(`${dialog} .editFromModal`).click()
  await page.locator(dialog).waitFor({ state: 'hidden' })
  await page.waitForTimeout(500)
  const after = await page.evaluate(() => vimo.datas.cart.customers[0]!.items[0]!)
  expect({ ...after, modifiedOn: '' }).toEqual({ ...line, modifiedOn: '' })
  expect(complaints).toEqual([])
})

test('a form takes no more than its limits and no less than it needs, and follows the merchant', async () => {
  const { page, demo, complaints } = await openMenu('desserts', ({ options }) => {
    options.menu!.smartComplements = { enabled: '0' }
  })
  const quantity = (key: string): Locator => page.locator(`${row(key)} input[data-field="qty"]`)
  const set = async (field: Locator, value: number): Promise<void> => {
    await field.fill(String(value))
    await field.blur()
  }
  // As many flavours as cannoli.
  await openProduct(page, productId('cannoli-box'))
  const flavours = await page.locator(`${dialog} tr[data-id]`).evaluateAll((rows) => rows.map((one) => one.dataset.id!))
  const add = page.locator(`${dialog} .addFromModal`)
  const counter = page.locator(`${dialog} .itemSelectedExtrasQty`)
  expect(await add.isDisabled()).toBe(true)
  await page.locator(`${dialog} tr[data-id="${flavours[0]}"] .itemName`).click()
  const first = page.locator(`${dialog} tr[data-id="${flavours[0]}"] input[data-field="qty"]`)
  await set(first, 6)
  expect(await counter.innerText()).toContain('6/6')
  expect(await add.isDisabled()).toBe(false)
  const products = page.locator(`${dialog} [name="product.qty"]`)
  await set(products, 7)
  expect([await counter.innerText(), await add.isDisabled()]).toEqual([expect.stringContaining('6/7'), true])
  await set(products, 2)
  expect([await products.inputValue(), await add.isDisabled()]).toEqual(['6', false])

  // Three of each topping, eight in all.
  await openProduct(page, productId('margherita-md'))
  // What goes with it has a row of its own, which is no wider than the dialog.
  await page.locator(`${dialog} .upseller[data-rendered="true"]`).nth(2).waitFor()
  const body = page.locator(`${dialog} .modal-body`)
  expect(
    await body.evaluate((one) => one.getBoundingClientRect().right - one.parentElement!.getBoundingClientRect().right),
  ).toBe(0)
  for (const [key, typed, qty] of [
    ['pepperoni', 5, 3],
    ['goat-cheese', 3, 3],
    ['mozzarella', 3, 2],
  ] as const) {
    await page.locator(`${row(key)} .itemName`).click()
    await set(quantity(key), typed)
    expect(await quantity(key).inputValue()).toBe(String(qty))
  }
  expect(await page.locator(`${row('pepperoni')} .itemMaximum`).isVisible()).toBe(true)
  expect(await page.locator(`${row('mozzarella')} .itemMaximum`).isVisible()).toBe(false)
  const notice = page.locator(`${dialog} .itemExtrasGroup[data-group="1"] .groupLimits`)
  expect(await notice.isVisible()).toBe(true)
  // Nobody can choose it, and it says so.
  await page.locator(`${row('bacon')} [aria-disabled="true"] .itemName`).click({ force: true })
  expect(await page.locator(row('bacon')).getAttribute('data-checked')).toBe('false')
  // News of an extra doesn't open its group.
  await page.evaluate((id) => vimo.modules.products.single.load(id), productId('bacon'))
  await page.waitForTimeout(200)
  expect(await page.locator(row('bacon')).getAttribute('class')).toContain('text-muted')
  await set(quantity('mozzarella'), 1)
  await page.locator(`${row('bacon')} .itemName`).click()
  expect(await page.locator(row('bacon')).getAttribute('data-checked')).toBe('true')

  // What he can't have any more goes with a word; what is sold out can be taken off.
  await page.locator(`${row('crust-thin')} .itemName`).click()
  demo.merchant.products[productId('crust-thin')]!.enabled!.enabled = '0'
  demo.push('products/productUpdate', { id: productId('crust-thin') })
  await page.locator('.toast', { hasText: 'Thin crust' }).waitFor()
  expect(await page.locator(row('crust-classic')).getAttribute('data-checked')).toBe('true')
  await page.locator(row('bacon')).evaluate((one) => one.classList.add('text-muted', 'outOfStock'))
  await page.locator(`${row('bacon')} .itemName`).click()
  expect(await page.locator(row('bacon')).getAttribute('data-checked')).toBe('false')

  const before = Number((await total(page)).slice(1))
  const pizza = demo.merchant.products[productId('margherita-md')]!
  pizza.price!.Carryout = String(Number(pizza.price!.Carryout) + 10)
  demo.push('products/productUpdate', { id: pizza.id })
  await expect.poll(() => total(page)).toBe(`$${(before + 10).toFixed(2)}`)
  expect(complaints).toEqual([])
})

test('where halves are chosen by buttons alone, what must be chosen is, once', async () => {
  const { page, complaints } = await openMenu('pizzas-medium', ({ options, products }) => {
    options.menu!.customize = { extras: { moonboys: { alwaysEnabled: '1' } } }
    Object.assign(products[productId('margherita-md')]!.extras!.groups[1]!, { type: 'mandatory' })
  })
  await openProduct(page, productId('margherita-md'))
  const chosen = (): Promise<(string | undefined)[][]> =>
    page
      .locator(`${dialog} [data-group="1"] tr[data-checked="true"]`)
      .evaluateAll((rows) => rows.map(({ dataset }) => [dataset.id, dataset.selectedHalf]))
  expect(await chosen()).toEqual([[productId('mozzarella'), 'both']])
  await page.locator(`${row('pepperoni')} [data-half="first"]`).click()
  expect(await chosen()).toEqual([[productId('pepperoni'), 'first']])
  await page.locator(`${row('pepperoni')} [data-half="first"]`).click()
  expect(await chosen()).toEqual([[productId('pepperoni'), 'first']])
  await page.locator(`${row('goat-cheese')} [data-half="second"]`).click()
  await page.locator(`${row('pepperoni')} [data-half="first"]`).click()
  expect(await chosen()).toEqual([[productId('goat-cheese'), 'second']])
  expect(complaints).toEqual([])
})

test('on a silent link a form says that its choices are missing, adds no pizza without its crust, and recovers', async () => {
  const { page, demo } = await openMenu('pizzas-medium', ({ products }) => {
    const { extras } = products[productId('margherita-md')]!
    Object.assign(extras!, { groups: { ...extras!.groups } })
  })
  await page.clock.install()
  demo.network.swallow()
  await page.locator(`#Product${productId('margherita-md')} .addFromList`).click()
  await page.clock.runFor(25_000)
  const [add, again] = [page.locator(`${dialog} .addFromModal`), page.locator(`${dialog} .askAgain`)]
  await again.waitFor()
  expect(await add.isDisabled()).toBe(true)
  demo.network.pass()
  await page.clock.resume()
  await again.click()
  await page.locator(`${row('crust-thin')} .itemName`).click()
  expect([await add.isDisabled(), await again.isVisible()]).toEqual([false, false])
  // The keyboard goes on at the dish.
  await add.click()
  await page.locator(`#Product${productId('margherita-md')} .addFromList:focus`).waitFor()
  expect(await page.locator(dialog).count()).toBe(0)
})

test('another size keeps the flavour and how many, also where a line of the cart is changed', async () => {
  const { page, demo, complaints } = await openMenu('gelato')
  const form = page.locator('.customizeModalWrapper')
  const size = (key: string): Locator => page.locator(`.chooser [data-value="${productId(key)}"]`)
  const add = async (key: string): Promise<unknown> => {
    await size(key).click()
    await page.locator(`.customizeModalWrapper[data-id="${productId(key)}"] .stepper input`).waitFor()
    await expect.poll(() => form.locator('[name="product.qty"]').inputValue()).toBe('2')
    await form.locator('.addFromModal').click()
    await page.waitForFunction((id) => vimo.datas.cart.customers[0]!.items.at(-1)?.id === id, productId(key))
    return page.evaluate(() =>
      vimo.datas.cart.customers[0]!.items.map(({ id, qty, inclusions }) => [id, qty, (inclusions || [])[0]]),
    )
  }
  await form.locator(`[data-value="${productId('flavour-strawberry')}"]:not(.disabled)`).click()
  await form.locator('.stepper [data-step="1"]').click()
  const strawberry = expect.objectContaining({ id: productId('flavour-strawberry') })
  expect(await add('gelato-lg')).toEqual([[productId('gelato-lg'), 2, strawberry]])

  await page.evaluate(() => void (location.hash = '#!/cart'))
  await page.locator('#fullCart .ItemContainer').first().waitFor()
  await page.evaluate(() => vimo.modules.products.wrapped.edit(0, 0))
  await form.locator('.addFromModal[data-action="update"]').waitFor()
  expect(await add('gelato-sm')).toEqual([[productId('gelato-sm'), 2, strawberry]])

  // Whoever leaves while he changes a line adds what he chooses next.
  const tiramisu = async (): Promise<Locator> => {
    await page.evaluate((id) => void (location.hash = `#!/product/${id}`), productId('tiramisu'))
    const button = page.locator('.productPage:visible .addFromModal:enabled')
    await button.waitFor()
    return button
  }
  await tiramisu()
  await page.evaluate(() => vimo.modules.products.wrapped.edit(0, 0))
  await form.locator('.addFromModal[data-action="update"]').waitFor()
  await (await tiramisu()).click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items.length === 2)
  await page.evaluate((id) => void (location.hash = `#!/category/${id}`), categoryId('gelato'))
  await form.locator('.addFromModal[data-action="add"]').waitFor()

  demo.merchant.products[productId('gelato-md')]!.price!.Carryout = '99'
  demo.push('products/productUpdate', { id: productId('gelato-md') })
  await size('gelato-md').getByText('$99.00').waitFor()
  expect(complaints).toEqual([])
})
