import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const query = `?branch=${branchId('plateau')}&mode=Carryout&duetime=asap`
const open = (page: Page, category: string): Promise<void> =>
  page.evaluate((id) => {
    location.hash = `#!/category/${id}`
  }, categoryId(category))
const items = (page: Page): ReturnType<Page['locator']> => page.locator('#productsPage .ItemContainer')

/** Has the page, once it loads, wait longer where it waits for so many milliseconds: on a busy machine everything is late. */
const makePatient = (page: Page, ...times: number[]): Promise<unknown> =>
  page.addInitScript((short) => {
    const own = setTimeout as (...given: unknown[]) => number
    const patient = (then: unknown, time: number, ...rest: unknown[]): number =>
      own(then, short.includes(time) ? 60_000 : time, ...rest)
    Object.assign(globalThis, { setTimeout: patient })
  }, times)

test('a long category comes as the customer scrolls, from the files of a live site, and is there at once the next time', async () => {
  const { page, demo, complaints } = await openClient({ path: 'favicon.ico' })
  const files: string[] = []
  page.on('request', (request) => void files.push(...(/products\/[\w-]+\/\d+\.json/.exec(request.url()) ?? [])))
  // It asks the server in place of a network that is late.
  await makePatient(page, 3000, 8000)
  await page.goto(`${demo.url}/${query}`)
  await open(page, 'drinks')
  await items(page).first().waitFor()
  // The hours of the branch open over the menu, which stays.
  await page.locator('#Pane-Sidebar').getByText('Full schedule').click()
  await page.locator('#openHours.show').waitFor()
  await page.keyboard.press('Escape')
  await page.locator('#openHours').waitFor({ state: 'hidden' })
  await expect
    .poll(async () => {
      await page.mouse.wheel(0, 2000)
      return items(page).count()
    })
    .toBe(14)
  // Whoever looks at one of them finds the list again where he has left it.
  await page.evaluate((id) => void (location.hash = `#!/product/${id}`), productId('lemonade'))
  await page.locator('.productPage').waitFor()
  await page.goBack()
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(1000)
  expect(files).toEqual([0, 6, 12].map((start) => `products/${categoryId('drinks')}/${start}.json`))
  await open(page, 'salads')
  await page.locator(`#Product${productId('caesar')}`).waitFor()
  // So does he who comes back from another category, of which nothing is left on the page.
  await page.goBack()
  await expect.poll(() => items(page).count()).toBe(14)
  expect(await page.evaluate(() => scrollY)).toBeGreaterThan(1000)
  expect(files.filter((file) => file.includes(categoryId('drinks')))).toHaveLength(3)
  expect(demo.received.filter(({ name }) => name === 'products/get')).toEqual([])
  expect(complaints).toEqual([])
})

test('promotions and a salad of one’s own that come late find their entries, the salad a place that was kept', async () => {
  const { page, demo, complaints } = await openClient({ path: 'favicon.ico' })
  const promotions = { ...demo.merchant.promotions }
  for (const id of Object.keys(promotions)) delete demo.merchant.promotions[id]
  let release = (): void => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  await page.route(`**/products/${productId('your-salad')}.json`, (route) => released.then(() => route.continue()))
  // What works promotions out comes last of all.
  await page.route('**/system/order-*.js', () => {})
  await page.goto(`${demo.url}/${query}#!/categories`)
  const next = page
    .locator('.categoryEntry, #Pane-Categories .topLvlCat')
    .filter({ hasText: 'Salads', hasNotText: 'own' })
  const places = (): Promise<unknown> =>
    next.evaluateAll((entries) => entries.map((entry) => entry.getBoundingClientRect().x))
  await expect.poll(() => next.count()).toBe(2)
  demo.push('promos/getPromos', promotions)
  await page.locator('#Pane-Categories').getByText('Current promotions').waitFor()
  const kept = await places()
  release()
  await page.locator('.categoryEntry').getByText('Your own salad').waitFor()
  await page.locator('#Pane-Categories').getByText('Your own salad').waitFor()
  expect(await places()).toEqual(kept)
  expect(complaints).toEqual([])
})

test('the notice of a closed branch is there with the first dishes, which it would push away later', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  const { modes = {} } = demo.merchant.branches[branchId('plateau')]!.configs!
  for (const day of modes.Carryout!.hours!)
    Object.assign(day, { status: 'closed', rows: [{ status: 'closed', time_open: 0, time_close: 0 }] })
  // What judges an order comes last of all.
  await page.route('**/system/order-*.js', () => {})
  await page.goto(`${demo.url}/${query}#!/category/${categoryId('drinks')}`)
  await items(page).first().waitFor()
  expect(await page.locator('#productsPage .offHoursWarning').isVisible()).toBe(true)
})

test('who comes back sees his menu before all branches have come, and the start screen once his own is no more', async () => {
  const { page, demo, complaints } = await openClient({ path: query })
  await open(page, 'drinks')
  await items(page).first().waitFor()
  await page.evaluate(() => vimo.modules.cart.saveNow())
  const late: (() => void)[] = []
  await page.routeWebSocket(/socket\.io/, (link) => {
    link.connectToServer().onMessage((message) => {
      if (String(message).includes('getBranchs')) late.push(() => link.send(message))
      else link.send(message)
    })
  })
  const files: string[] = []
  page.on('request', (request) => {
    const file = new URL(request.url()).pathname
    // A script that the page fetches itself is imported from the browser's store.
    if (request.resourceType() !== 'fetch' || !file.endsWith('.js')) files.push(file)
  })
  // The page that he left was at this very address.
  await page.goto('about:blank')
  await page.goto(`${demo.url}/#!/category/${categoryId('drinks')}`)
  await items(page).first().waitFor()
  const known = (): Promise<string[]> => page.evaluate(() => Object.keys(vimo.datas.branchs))
  // Nobody takes the one that is known for the only one.
  expect(await known()).toEqual([])
  // What was fetched ahead is what was asked for.
  const own = files.filter((file) => /^.(catalogue|datasets|system)/.test(file)).sort()
  expect(own).toEqual([...new Set(own)])
  // The styles of the other screens leave the line to the dishes.
  const styles = await page.locator('#restOfStyles').getAttribute('href')
  expect(files.indexOf(styles!.slice(1))).toBeGreaterThan(files.findIndex((file) => file.includes('/dishes-')))
  late.shift()!()
  await expect.poll(async () => (await known()).length).toBe(Object.keys(demo.merchant.branches).length)

  delete demo.merchant.branches[branchId('plateau')]
  await page.reload()
  await items(page).first().waitFor()
  late.shift()!()
  await expect.poll(() => late.length).toBe(1)
  late.shift()!()
  await page.locator('.welcomePage').waitFor()
  expect(complaints).toEqual([])
})

test('what opens beside the first dishes waits for the styles that follow them, and these are asked for again', async () => {
  const { page, demo, complaints } = await openClient({ path: query })
  await open(page, 'drinks')
  await items(page).first().waitFor()
  await page.evaluate(() => vimo.modules.cart.saveNow())
  const address = await page.locator('#restOfStyles').getAttribute('href')
  let release = (): void => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  let asked = 0
  await page.route(`**/${address!.slice(2)}`, (route) => {
    asked++
    return asked === 1 ? route.abort() : released.then(() => route.continue())
  })
  await page.goto('about:blank')
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto(`${demo.url}/#!/category/${categoryId('drinks')}`)
  await items(page).locator('.ProductName').first().click()
  await expect.poll(() => asked).toBe(2)
  const dialog = page.locator('#customizeProductModal')
  expect(await dialog.isVisible()).toBe(false)
  // What comes above the dishes has its place from the start.
  const top = (): Promise<number> =>
    page.evaluate(() => document.querySelector<HTMLElement>('#productsPage .ProductsList')!.offsetTop)
  const search = page.locator('.searchProductsTypeAhead .search')
  const before = [await search.isVisible(), await top()]
  release()
  await dialog.waitFor()
  await search.waitFor()
  expect(before).toEqual([false, await top()])
  expect(await dialog.evaluate((element) => getComputedStyle(element).position)).toBe('fixed')
  expect(complaints).toEqual([expect.stringContaining('ERR_FAILED')])
})

test('taps on dishes that have just appeared count, before it is known what is left and before there are pictures', async () => {
  const water = productId('sparkling-water')
  const { page, demo, complaints } = await openClient({
    path: query,
    prepare({ merchant }) {
      merchant.options.stocks = { enabled: '1' }
      Object.assign(merchant.branches[branchId('plateau')]!.configs!, { pos: { stockunits: { enabled: '1' } } })
    },
  })
  await open(page, 'drinks')
  await items(page).first().waitFor()
  await page.evaluate(() => vimo.modules.cart.saveNow())
  await page.route('**/medias/**', () => {})
  // It complains of a count that is late, and goes on without it.
  await makePatient(page, 1500, 5000)
  const count = demo.hold('products/getStock')
  await page.reload()
  const add = page.locator(`#Product${water} .addFromList`)
  await add.click()
  const inCart = (): Promise<string[]> =>
    page.evaluate(() => vimo.datas.cart.customers[0]!.items.map(({ id, qty }) => `${qty} ${id}`))
  expect([await add.getAttribute('class'), await inCart()]).toEqual([expect.stringContaining('disabled'), []])
  count.release()
  await expect.poll(inCart).toEqual([`1 ${water}`])
  await items(page)
    .locator('.ProductImage')
    .first()
    .click({ position: { x: 5, y: 5 } })
  await page.locator('#customizeProductModal').waitFor()
  expect(complaints).toEqual([])
})

test('what is sold out, dearer or gone shows while the customer looks; a reload opens the same category', async () => {
  const { page, demo, complaints } = await openClient({ setting: 'staging', path: query })
  await open(page, 'starters')
  const burrata = page.locator(`#Product${productId('burrata')}`)
  const button = burrata.locator('.addFromList')
  await burrata.waitFor()
  demo.push('products/stockUpdate', { id: productId('burrata'), units: 0 })
  await expect.poll(() => button.isDisabled()).toBe(true)
  demo.push('products/stockUpdate', { id: productId('burrata'), units: 3 })
  await expect.poll(() => button.isDisabled()).toBe(false)

  const bread = demo.merchant.products[productId('garlic-bread')]!
  const add = page.locator(`#Product${bread.id} .addFromList`)
  await add.focus()
  bread.price = { Carryout: '9,25' }
  demo.push('products/productUpdate', { id: bread.id })
  await expect.poll(() => page.locator(`#Product${bread.id} .regularPrice`).textContent()).toBe('$9.25')
  expect(await add.evaluate((button) => document.activeElement === button)).toBe(true)

  const salads = page.locator(`#Pane-Categories li[data-id="${categoryId('salads')}"]`)
  expect(await salads.isVisible()).toBe(true)
  demo.push('categories/adminUpdate', { clientid: branchId('plateau'), id: categoryId('salads'), enabled: '0' })
  await expect.poll(() => salads.isVisible()).toBe(false)
  const starters = { clientid: branchId('plateau'), id: categoryId('starters') }
  demo.push('categories/adminUpdate', { ...starters, enabled: '0' })
  await page.locator('#productsPage .categoryUnavailable').waitFor()
  demo.push('categories/adminUpdate', { ...starters, enabled: '1' })
  await burrata.waitFor()

  await page.evaluate(() => vimo.modules.cart.saveNow())
  await page.reload()
  await burrata.waitFor()
  expect(complaints).toEqual([])
})
