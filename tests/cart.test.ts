import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Demo } from '../demo/server'
import type { CartCustomer } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const water = productId('sparkling-water')
const pizza = productId('margherita-md')
const olives = { id: productId('olives'), side: 'first', qty: 1, half: false, selected: 'true' }

type People = Pick<CartCustomer, 'name' | 'items'>[]
const prepare = ({ merchant }: Demo): void => openAllDay(merchant.branches[plateau]!)

/** Puts an order into the cart and opens its page. */
async function order(page: Page, people: People, more: object = {}): Promise<void> {
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate(
    ([customers, context]) => {
      Object.assign(vimo.datas.cart, context)
      vimo.datas.cart.customers = customers.map((customer, crow) => ({ ...customer, crow }))
      location.hash = '#!/cart'
    },
    [people, { branch: plateau, mode: 'Carryout', duetime: 'asap', ...more }] as const,
  )
  await settled(page)
}
/** Waits until the amounts are worked out. */
const settled = async (page: Page): Promise<void> => {
  await page.locator('#fullCart .ItemContainer').first().waitFor()
  await page.locator('.blockUIEnabled').first().waitFor({ state: 'detached' })
}

/** Who has how many of what. */
const held = (page: Page): Promise<unknown> =>
  page.evaluate(() =>
    vimo.datas.cart.customers.map(({ name = '', items }) => [name, ...items.map(({ id, qty }) => `${qty} ${id}`)]),
  )

test('people copy, move, merge, remove and change what they order together', async () => {
  const { page, complaints } = await openClient({ prepare })
  const customized = { customized: true, customizable: { extras: true }, extras: [[], [olives]] }
  await order(
    page,
    [
      {
        name: 'Ann',
        items: [
          { id: pizza, qty: 1, ...customized },
          { id: water, qty: 2 },
        ] as never,
      },
      { name: 'Bo <b>', items: [{ id: water, qty: 1 }] as never },
      { name: 'Cy', items: [{ id: pizza, qty: 1 }] as never },
    ],
    { currentClient: 2 },
  )
  const panel = (crow: number): ReturnType<Page['locator']> => page.locator(`.customerPanel[data-customer="${crow}"]`)
  /** Opens the menu of a customer, or of one of his lines, and chooses from one of its lists. */
  const choose = async (
    crow: number,
    irow: number | undefined,
    list: string,
    target: number | 'new',
  ): Promise<void> => {
    const place =
      irow === undefined ? panel(crow).locator('.panel-heading') : panel(crow).locator(`[data-item-row="${irow}"]`)
    // A list that opens under the mouse closes when the page scrolls away from there: there is room for it, and a click holds it.
    await place.evaluate((row) => row.scrollIntoView({ block: 'center', behavior: 'instant' }))
    await place.locator('[data-bs-toggle="dropdown"]').click()
    await place.locator(`.dropdown-submenu:has(.${list}) > a`).click()
    // What comes from the server meanwhile draws the page anew: the menu stays open, with its list.
    await page.evaluate(() => vimo.modules.cart.main.redraw())
    await place.locator(`.${list} [data-ccrow="${target}"]`).click()
    await settled(page)
  }

  // Equal lines add up. Whoever gets what is added next is still the same, one row further up.
  await choose(0, undefined, 'mergeClients', 1)
  expect(await held(page)).toEqual([
    ['Bo <b>', `3 ${water}`, `1 ${pizza}`],
    ['Cy', `1 ${pizza}`],
  ])
  expect(await page.evaluate(() => vimo.datas.cart.currentClient)).toBe(1)

  // One of the pizzas has olives: they stay apart.
  await choose(0, 1, 'moveAnItem', 1)
  // By the keyboard alone.
  await panel(0).locator('[data-item-row="0"] .menuButton').focus()
  for (const key of ['Enter', 'ArrowDown', 'ArrowDown', 'Enter', 'ArrowDown', 'ArrowDown', 'Enter'])
    await page.keyboard.press(key)
  await panel(2).waitFor()
  await settled(page)
  expect(await held(page)).toEqual([
    ['Bo <b>', `3 ${water}`],
    ['Cy', `1 ${pizza}`, `1 ${pizza}`],
    ['', `3 ${water}`],
  ])
  // Names are text, wherever they stand, and the menus follow them.
  const first = panel(1).locator('.mergeClients li').first()
  for (const name of ['Di', 'Bo <b>']) {
    await panel(0).locator('[name="customername"]').fill(name)
    expect((await first.textContent())!.trim()).toBe(name)
  }

  await panel(1).locator('[data-item-row="1"] [data-bs-toggle="dropdown"]').click()
  await panel(1).locator('[data-item-row="1"] .productEditLink').click()
  const olive = page.locator(`#customizeProductModal .ExtraGroupItems tr[data-id="${olives.id}"]`)
  await olive.waitFor()
  await page.waitForFunction((row) => row?.dataset.checked === 'true', await olive.elementHandle())
  await page.locator('#customizeProductModal [name="product.qty"]').fill('2')
  await page.locator('#btnModif').click()
  await page.waitForFunction(() => vimo.datas.cart.customers[1]!.items[1]!.qty === 2)
  await settled(page)

  await panel(2).locator('.panel-heading [data-bs-toggle="dropdown"]').click()
  await panel(2).locator('.panel-heading .fullCart_removeClient').click()
  await panel(2).waitFor({ state: 'detached' })
  const order1 = [
    ['Bo <b>', `3 ${water}`],
    ['Cy', `1 ${pizza}`, `2 ${pizza}`],
  ]
  expect(await held(page)).toEqual(order1)
  await page.reload()
  await settled(page)
  expect(await held(page)).toEqual(order1)
  expect(
    await page
      .locator('#fullCart [name="customername"]')
      .evaluateAll((all) => all.map((one) => (one as HTMLInputElement).value)),
  ).toEqual(['Bo <b>', 'Cy'])

  // Without a branch the order stays, and nothing says what it would cost.
  const amount = page.locator('.vimoCartContinueBtn .amount')
  expect(await amount.isVisible()).toBe(true)
  await page.evaluate(() => {
    vimo.datas.cart.branch = null
    vimo.modules.cart.main.redraw()
  })
  await page.locator('.whyCartBlocked').getByText('You have no selected branch').waitFor()
  expect(await held(page)).toEqual(order1)
  expect(await amount.isVisible()).toBe(false)
  expect(await page.locator('#fullCart .product_price:visible').count()).toBe(0)
  expect(complaints).toEqual([])
})

test('a long order is there whole, also when it changes while its lines come, and in rows of a merchant’s own', async () => {
  const { page, demo, complaints } = await openClient({ prepare })
  const lines = Object.keys(demo.merchant.products).slice(0, 17)
  demo.merchant.products[lines.at(-1)!]!.stock = { units: 1, action: 'notify' }
  const items = lines.map((id) => ({ id, qty: 1 })) as never[]
  /** The lines of each customer, as the page shows them and as the cart holds them. */
  const orders = (): Promise<[unknown, unknown]> =>
    page.evaluate(() => {
      const rows = (panel: Element): unknown[] =>
        [...panel.querySelectorAll<HTMLElement>('.ItemContainer')].map(({ dataset }) => [dataset.itemRow, dataset.id])
      return [
        [...document.querySelectorAll('.customerPanel')].map(rows),
        vimo.datas.cart.customers.map((customer) => customer.items.map(({ id }, row) => [String(row), id])),
      ]
    })
  const compare = async (): Promise<void> => {
    await expect.poll(async () => JSON.stringify((await orders())[0])).toBe(JSON.stringify((await orders())[1]))
  }
  await order(page, [{ items: items.slice(0, 11) }, { items: items.slice(11) }])
  await compare()
  await page.locator('#fullCart .stockLeft').waitFor()
  const last = page.locator('.customerPanel[data-customer="0"] .ItemContainer').last()
  await last.locator('[data-step="1"]').click()
  await page.waitForFunction(() => vimo.datas.cart.customers[0]!.items[10]!.qty === 2)

  const leave = async (): Promise<void> => {
    await page.evaluate(() => void (location.hash = '#!/category/featured'))
    await page.locator('#fullCart').waitFor({ state: 'detached' })
  }
  await leave()
  await page.evaluate(
    () =>
      new Promise<void>((done) => {
        const look = (): void => {
          if (!document.querySelector('#fullCart .ItemContainer')) return void setTimeout(look)
          vimo.datas.cart.customers[0]!.items.splice(9, 1)
          vimo.modules.cart.update({}, done)
        }
        location.hash = '#!/cart'
        look()
      }),
  )
  await compare()

  for (const [isBesideOurs, left] of [
    [true, 16],
    [false, 15],
  ] as const) {
    await leave()
    await page.evaluate((isBeside) => {
      const { template } = globalThis as unknown as { template: { cart: { main: { itemRow: () => string } } } }
      const { itemRow } = template.cart.main
      template.cart.main.itemRow = () => `${isBeside ? itemRow() : ''}<tr class="ownRow"><td>{{id}}</td></tr>`
      vimo.datas.tpls = {}
      location.hash = '#!/cart'
    }, isBesideOurs)
    await expect.poll(() => page.locator('.ownRow').count()).toBe(left)
    // What belongs to a line leaves with it.
    if (isBesideOurs)
      await page
        .locator('#fullCart .product_edit .product_remove_link')
        .first()
        .evaluate((link) => (link as HTMLElement).click())
    await expect.poll(() => page.locator('.ownRow').count()).toBe(15)
  }
  expect(complaints).toEqual([])
})

test('a code is typed and taken; what explains it goes with the page', async () => {
  const { page, complaints } = await openClient({ prepare })
  await order(page, [{ items: [{ id: pizza, qty: 2 }] as never }])
  await page.locator('.aboutPromoCodes').click()
  await page.locator('.popover a').click()
  await page.waitForURL('**/#!/category/promos')
  await page.locator('.popover').waitFor({ state: 'detached' })
  await page.goBack()
  await settled(page)
  const field = page.locator('#fullCart .validatePromoCodeWrapper input')
  await page.evaluate(() => {
    const { calculate } = vimo.modules.cart
    const work = calculate.calculate
    calculate.calculate = () => {
      document.body.dataset.calculations = String(Number(document.body.dataset.calculations ?? 0) + 1)
      work()
    }
  })
  await field.fill('brase')
  for (const key of ['ArrowLeft', 'ArrowLeft']) await field.press(key)
  // The page may be drawn anew while somebody types.
  await page.evaluate(() => vimo.modules.cart.main.redraw())
  await page.keyboard.press('i')
  await page.keyboard.press('Enter')
  await page.locator('.validatedPromos li').waitFor()
  // The next code can be typed at once.
  expect(await field.evaluate((element) => element === document.activeElement)).toBe(true)
  expect(await field.inputValue()).toBe('')
  await settled(page)
  // Once for the promotions to judge, and once with what they give.
  expect(await page.locator('body').getAttribute('data-calculations')).toBe('2')
  // Whoever takes it back stays beside the entry of codes too.
  await page.locator('.promoCodeRemoveFromCart').click()
  await page.locator('.validatedPromos').waitFor({ state: 'detached' })
  await page.locator('#fullCart .validatePromoCode button:focus').waitFor()
  expect(complaints).toEqual([])
})

test('people who order together see what is left of a product, and can still enter a code', async () => {
  const { page, demo, complaints } = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      merchant.products[water]!.stock = { units: 6, action: 'notify' }
    },
  })
  const [ann, bo] = [3, 2].map((qty) => ({ items: [{ id: water, qty }] as never }))
  await order(page, [ann!, bo!])
  const notes = page.locator('#fullCart .stockLeft')
  const reasons = (): Promise<string[]> => page.evaluate(() => vimo.functions.btnsCheck(false, true))
  expect([await notes.count(), await reasons()]).toEqual([0, ['hasMeal_error']])
  demo.push('products/stockUpdate', { id: water, units: 4 })
  await expect.poll(() => notes.count()).toBe(2)
  expect(await reasons()).toContain('out_of_stock_item')

  // One line holds what is left of it; more than that can't be had anywhere.
  await notes.last().locator('button').click()
  await page.waitForFunction(() => !vimo.datas.cart.customers[1]!.items.length)
  demo.push('products/stockUpdate', { id: water, units: 1 })
  await expect.poll(() => notes.innerText()).toBe('Left in stock: 1.')
  await expect.poll(() => held(page)).toEqual([['', `1 ${water}`], ['']])
  await page.waitForFunction((id) => vimo.datas.fullCount?.includes(id), water)
  demo.push('products/stockUpdate', { id: water, units: 9 })
  await notes.waitFor({ state: 'detached' })
  expect(await page.evaluate(() => vimo.datas.fullCount)).toEqual([])

  await settled(page)
  await page.locator('#promoCode').fill('braise')
  await page.locator('#promoCode').press('Enter')
  await page.locator('.validatedPromos li').waitFor()
  expect(complaints).toEqual([])
})

test('branches and addresses that come late find the cart waiting for them', async () => {
  const { page, demo, complaints } = await openClient({ prepare })
  const { branches, options, promotions } = demo.merchant
  const { zones } = branches[plateau]!.configs!
  const [near, far] = Object.keys(zones!) as [string, string]
  const three = [{ items: [{ id: pizza, qty: 3 }] as never }]
  await order(page, three, { mode: 'Delivery', zoneid: near, userAddress: 'home' })
  // Nobody is signed in who would have an address.
  await page.waitForFunction(() => vimo.datas.cart.userAddress === null)

  const sessionid = await page.evaluate(() => vimo.vars.sessionID)
  const user = { id: 'ann', type: 'user', firstname: 'Ann', lastname: 'Lee', phone: '5145550101' }
  demo.disturb('sessions/init', { reply: { sessionid, user } })
  await page.goto(`${demo.url}/?again#!/category/featured`)
  await page.waitForFunction(() => vimo.socketStatus === 'Connected')
  demo.push('system/getSiteOptions', options)
  const pane = page.locator('#Pane-Sidebar')
  await pane.locator('.spinner').waitFor()
  demo.push('promos/getPromos', promotions)
  demo.push('system/getBranchs', branches)
  await pane.locator('.ItemContainer').waitFor()
  expect(await pane.locator('.branchName').innerText()).toBe('Plateau')
  // The cart has kept no name: the row gets it with its product.
  await pane.locator('.product_name', { hasText: 'Margherita' }).waitFor()
  // A line that isn't priced yet still has the row that it was built for.
  await page.evaluate(() => {
    document.querySelector('#Pane-Sidebar .ItemContainer')!.remove()
    vimo.datas.cart.customers[0]!.items[0]!.irow = 3
    vimo.modules.cart.side.display({ force: true })
  })
  expect(await pane.locator('.ItemContainer').getAttribute('data-item-row')).toBe('0')

  await page.evaluate(() => {
    vimo.datas.cart.userAddress = 'home'
    vimo.modules.cart.side.selectedAddress()
  })
  await page.waitForTimeout(300)
  expect(await pane.locator('.selectedAddress').count()).toBe(0)
  const home = { alias: 'Chez <i>moi</i>', stnumber: '12', street: 'rue <b>Rachel</b>', branch: { zone: far } }
  await page.evaluate((address) => void (vimo.datas.user!.addresses = { home: address }), home)
  const text = 'Chez <i>moi</i>\n12, rue <b>Rachel</b>'
  await expect.poll(() => pane.locator('.selectedAddressValue').innerText()).toContain(text)
  // The address lies further away, and asks for a larger order.
  const minimum = (): Promise<unknown> => page.evaluate(() => vimo.datas.cart.orderMinAmount)
  await expect.poll(minimum).toBe(Number(zones![far]!.min_amount))

  // A guest has typed his own in one line.
  await page.evaluate(() => {
    vimo.datas.user = { id: 'somebody', type: 'guest' }
    const homeSearch = { _full: '12 Rachel', stnumber: '', street: '', city: '', zipcode: 'H2J 2J8' }
    Object.assign(vimo.datas.cart, { guest: true, guest_clicked: true, userAddress: null, homeSearch })
    vimo.modules.cart.side.selectedAddress()
  })
  await expect.poll(() => pane.locator('.selectedAddressValue').innerText()).toBe('12 Rachel\nH2J 2J8')
  expect(complaints).toEqual([])
})

test('on a phone a button counts what is ordered and opens it; what is sold out stays until it is removed', async () => {
  const { page, demo } = await openClient({
    prepare,
    context: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
  })
  await order(page, [
    {
      items: [
        { id: pizza, qty: 1 },
        { id: water, qty: 1 },
        { id: productId('tiramisu'), qty: 1 },
      ] as never,
    },
  ])
  const line = (id: string): ReturnType<Page['locator']> => page.locator(`#fullCart [data-id="${id}"]`)
  const total = page.locator('.vimoCartContinueBtn .amount')
  const before = await total.innerText()
  // Nobody waits for the amounts to tap on.
  for (let tap = 0; tap < 3; tap++) await line(water).locator('[data-step="1"]').tap()
  await expect.poll(() => line(water).locator('.product_price .amount').innerText()).toBe('$13.00')
  expect(await total.innerText()).not.toBe(before)
  await expect.poll(() => page.locator('.cartAnnouncement').textContent()).toBe(`Total: ${await total.innerText()}`)

  // A list in a menu opens once its title is tapped: at the first touch it would slide its entries under the finger.
  const menu = line(productId('tiramisu')).locator('.product_edit')
  await menu.locator('[data-bs-toggle="dropdown"]').tap()
  const title = menu.locator('.dropdown-submenu:has(.copyAnItem) > a')
  await title.hover()
  expect(await menu.locator('.copyAnItem').isVisible()).toBe(false)
  await title.tap()
  await menu.locator('.copyAnItem').waitFor()
  await page.keyboard.press('Escape')

  await page.evaluate(() => void (location.hash = '#!/category/featured'))
  const button = page.locator('.floating-cart-trigger')
  await expect.poll(() => button.innerText()).toMatch(/^6\s.*\d[.,]\d\d/s)
  await button.tap()
  const removers = page.locator('.floating-cart .ItemContainer .removeProduct')
  expect(await removers.count()).toBe(3)
  await removers.last().tap()
  await expect.poll(() => removers.count()).toBe(2)
  await removers.last().press('Tab')
  expect(await removers.last().evaluate((element) => element === document.activeElement)).toBe(false)
  // The keyboard goes round in the open cart, and goes on at its button once it is closed.
  const focused = (): Promise<string> => page.evaluate(() => document.activeElement!.className)
  await button.press('Shift+Tab')
  expect(await focused()).toContain('nextStepBtn')
  await page.keyboard.press('Escape')
  expect(await focused()).toBe('floating-cart-trigger')
  await button.tap()
  await page.locator('.floating-cart .viewCart').tap()
  await settled(page)

  // A row that is drawn anew still says that nothing is left.
  demo.push('products/stockUpdate', { id: water, units: 0 })
  await line(water).locator('.outOfStock').waitFor()
  const former = await line(water).elementHandle()
  await page.evaluate(() => vimo.modules.cart.main.show())
  await page.waitForFunction((row) => !row?.isConnected, former)
  await line(water).locator('.outOfStock').waitFor()

  for (const id of [pizza, water]) {
    demo.merchant.products[id]!.enabled = { enabled: '0' }
    demo.push('products/productUpdate', { id })
  }
  await line(pizza).locator('.alert .product_remove_link').waitFor()
  await page.reload()
  // Whoever orders for several people begins here.
  await page.locator('#fullCart .newPerson').waitFor()
  await line(pizza).locator('.product_remove_link').first().tap()
  await line(pizza).waitFor({ state: 'detached' })
  await line(water).locator('.alert .product_remove_link').tap()
  await page.locator('#fullCart .cartEmpty a').tap()
  await page.waitForURL('**/#!/category/featured')
  expect(await held(page)).toEqual([['']])
})

test('on a phone the cart begins with the order and says what is missing; it stays where the customer is at work', async () => {
  const { page, complaints } = await openClient({
    prepare(demo) {
      prepare(demo)
      // Beer isn't sold at any hour.
      delete demo.merchant.categories.find(({ id }) => id === categoryId('wines'))!.options!.availability
    },
    context: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
  })
  const top = (selector: string): Promise<number> =>
    page.evaluate((path) => Math.round(document.querySelector(path)!.getBoundingClientRect().top), selector)
  const customized = { customized: true, customizable: { extras: true }, extras: [[], [olives]] }
  const [one, two] = [
    { id: pizza, qty: 1, ...customized },
    { id: productId('pale-ale'), qty: 1 },
  ] as never[]
  await order(page, [{ items: [one!] }])
  expect(await top('#fullCart .ItemContainer')).toBeLessThan(422)
  // Where large letters leave little room, the price of an extra stands right below it.
  await page.setViewportSize({ width: 260, height: 844 })
  expect((await page.locator('.extraItem:visible').boundingBox())!.height).toBeLessThan(70)
  await page.setViewportSize({ width: 390, height: 844 })
  expect(await page.locator('.orderPurpose').innerText()).toMatch(/Plateau\s+Take-out · As soon as possible/i)
  await page.evaluate((line) => {
    vimo.datas.cart.customers[0]!.items.push(line)
    vimo.modules.cart.main.show()
  }, two!)
  const reason = page.locator('.whyCartBlocked .toCause')
  expect(await reason.innerText()).toMatch(/multiples of 2; your order has 1/)

  // One less than one is asked about.
  const ale = page.locator(`#fullCart [data-id="${productId('pale-ale')}"]`)
  for (const button of ['.closeBtn', '.yesBtn']) {
    await ale.locator('[data-step="-1"]').tap()
    await page.locator(`#questionModal ${button}`).tap()
    await page.locator('#questionModal').waitFor({ state: 'detached' })
    if (button === '.closeBtn') expect(await ale.count()).toBe(1)
  }
  await ale.waitFor({ state: 'detached' })
  await reason.waitFor({ state: 'hidden' })

  const tile = page.locator('.smartComplements .upseller[data-rendered="true"]').first()
  await tile.scrollIntoViewIfNeeded()
  const place = await top('.smartComplements')
  await tile.locator('button').first().tap()
  await page.waitForFunction(() => document.querySelectorAll('#fullCart .ItemContainer').length === 2)
  await settled(page)
  expect(Math.abs((await top('.smartComplements')) - place)).toBeLessThan(3)

  // Two hasty taps lead one page on.
  const left = await page.evaluate(() => scrollY)
  await page.evaluate(() => {
    const pages: string[] = []
    addEventListener('hashchange', () => pages.push(location.hash))
    Object.assign(globalThis, { pages })
    vimo.datas.cart.guest = true
    vimo.datas.cart.guest_clicked = true
    for (let tap = 0; tap < 2; tap++) document.querySelector<HTMLElement>('.vimoCartContinueBtn')!.click()
  })
  await page.locator('#selectAddressPage').waitFor()
  expect(await page.evaluate(() => (globalThis as unknown as { pages: string[] }).pages)).toEqual([
    '#!/cart/selectAddress',
  ])

  // The way back leads to where he was at work.
  await page.goBack()
  await tile.waitFor()
  await settled(page)
  expect(left).toBeGreaterThan(300)
  expect(Math.abs((await page.evaluate(() => scrollY)) - left)).toBeLessThan(3)
  expect(complaints).toEqual([])
})

test('beside the menu of a laptop a long order keeps its way on in sight, which leads to what is missing', async () => {
  const { page, demo, complaints } = await openClient({ prepare, context: { viewport: { width: 1280, height: 720 } } })
  const items = Object.keys(demo.merchant.products)
    .slice(0, 12)
    .map((id) => ({ id, qty: 1 })) as never[]
  await order(page, [{ items }, { name: 'Bo', items: [] }], {
    guest: true,
    guestInfos: { signup: { firstname: 'Ann' } },
  })
  await page.evaluate(() => void (location.hash = '#!/category/featured'))
  const next = page.locator('#sideCart .nextStepBtn')
  await next.waitFor()
  await expect.poll(async () => (await next.boundingBox())!.y + 44).toBeLessThan(720)
  await next.click()
  await page.waitForURL('**/#!/cart')
  await page.locator('.whyCartBlocked .toCause', { hasText: 'Bo has chosen nothing yet' }).click()
  await page.locator('[data-customer="1"] .chooseFor').click()
  await page.waitForURL('**/#!/category/featured')
  expect(await page.evaluate(() => vimo.datas.cart.currentClient)).toBe(1)
  expect(complaints).toEqual([])
})
