import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { id } from '../demo/merchant/id'
import { productId } from '../demo/merchant/menu/card'
import { haveServices } from '../demo/services'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const branch = branchId('plateau')

test('services hear of an order from the first page to the purchase, and nothing of who has placed it', async () => {
  const { page, demo, complaints } = await openClient({
    path: '?lang=en',
    context: { locale: 'en-CA' },
    prepare({ merchant }) {
      openAllDay(merchant.branches[branch]!)
      merchant.pace = 30
      haveServices(merchant)
    },
  })
  const { heard } = demo.merchant
  const toldOf = (service: string, text: string): Promise<void> =>
    expect
      .poll(() => heard.filter((one) => one.service === service).map(({ words }) => JSON.stringify(words)))
      .toContainEqual(expect.stringContaining(text))
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await signIn(page)
  // What comes before this service is lost to it.
  await toldOf('piwik', 'trackPageView')
  await page.evaluate((chosen) => {
    Object.assign(vimo.datas.cart, { branch: chosen, mode: 'Carryout', duetime: 'asap' })
    location.hash = '#!/category/featured'
  }, branch)
  await page.locator('.ItemContainer .ProductImage').first().click()
  await toldOf('piwik', 'setEcommerceView')
  await toldOf('tagManager', '"variant":"modal"')
  await page.locator('#customizeProductModal .addFromModal').click()
  await toldOf('pixel', 'AddToCart')
  await page.locator('.modal.show').waitFor({ state: 'hidden' })
  await page.evaluate(() => (location.hash = '#!/checkout'))
  await page.locator('.payChoice[value="cash"]').click()
  await page.locator('.checkoutPageSubmit:enabled').click()
  await toldOf('floodlight', 'cat=bought')
  const [order] = Object.values(demo.merchant.book)
  const { subTotal, taxes } = order!.order.amounts
  const tax = taxes.reduce((sum, { amount }) => sum + Math.round(Number(amount) * 100), 0) / 100
  expect(tax % 1).not.toBe(0)
  await toldOf('tagManager', `"revenue":${Number(subTotal)},"tax":${tax},`)

  const { email, firstname, lastname, phone } = await page.evaluate(() => ({ phone: '', ...vimo.datas.user! }))
  const all = JSON.stringify(heard)
  for (const secret of [email, firstname, lastname, JSON.stringify(phone).match(/\d{4,}/)?.[0] ?? 'Fabre'])
    expect(all).not.toContain(secret)
  // What was ordered hasn't been thought better of.
  expect(all).not.toContain('removeFromCart')

  // A shop hears nothing after its own last step, and a page that is loaded anew goes through all steps again.
  const count = (text: string): number => heard.filter(({ words }) => JSON.stringify(words).includes(text)).length
  demo.merchant.options.mode = 'retail'
  await page.reload()
  await page.locator('#timeline #orderid').waitFor()
  await page.evaluate(
    ([context, item]) => {
      Object.assign(vimo.datas.cart, context, { customers: [{ crow: 0, items: [item] }] })
      location.hash = '#!/cart'
    },
    [
      { branch, mode: 'Delivery', duetime: 'asap', userAddress: id('address', 'home') },
      { id: productId('margherita-md'), qty: 2 },
    ] as const,
  )
  await page.locator('#fullCart .ItemContainer').waitFor()
  await page.evaluate(() => (location.hash = '#!/checkout'))
  await page.locator('.continueAnyway').click()
  await page.locator('.payChoice[value="cash"]').click()
  await page.locator('.checkoutPageSubmit:enabled').click()
  // The tag manager's script comes long after the events.
  const expectVisits = (visits: number): Promise<void> => expect.poll(() => count('gtm.start')).toBe(visits)
  await expectVisits(2)
  await expect.poll(() => count('cat=bought')).toBe(2)
  await page.reload()
  await page.locator('#timeline .retailOrderProcessing:visible').waitFor()
  await expectVisits(3)
  expect(count('cat=bought')).toBe(2)
  expect(complaints).toEqual([])
})

test('two tabs that follow one order tell of its purchase once', async () => {
  const { page, demo } = await openClient({
    prepare({ merchant }) {
      openAllDay(merchant.branches[branch]!)
      merchant.options.mode = 'retail'
      merchant.pace = 1500
      haveServices(merchant)
    },
  })
  await signIn(page)
  await page.evaluate(
    ([context, item]) => {
      Object.assign(vimo.datas.cart, context, { customers: [{ crow: 0, items: [item] }] })
      vimo.modules.cart.saveNow()
    },
    [
      { branch, mode: 'Delivery', duetime: 'asap', userAddress: id('address', 'home') },
      { id: productId('margherita-md'), qty: 1 },
    ] as const,
  )
  const tabs = [page, await page.context().newPage()]
  for (const tab of tabs) {
    await tab.goto(`${demo.url}/?lang=en#!/checkout`)
    await tab.locator('.payChoice[value="cash"]').click()
  }
  await page.locator('.checkoutPageSubmit:enabled').click()
  await page.locator('#timeline').waitFor()
  await page.evaluate(() => vimo.modules.cart.saveNow())
  for (const tab of tabs) await tab.locator('#timeline .retailOrderProcessing:visible').waitFor()
  await page.waitForTimeout(1000)
  expect(demo.merchant.heard.filter(({ words }) => JSON.stringify(words).includes('cat=bought'))).toHaveLength(1)
})

test('a test site tells nothing, and a customer who blocks the services notices nothing', async () => {
  const { page: tests, demo } = await openClient({
    setting: 'staging',
    prepare: ({ merchant }) => haveServices(merchant),
  })
  await tests.waitForFunction(() => Object.hasOwn(vimo.stats, 'track'))
  await tests.evaluate(() => vimo.stats.track.category('featured'))
  const { page } = await openClient({ path: 'favicon.ico', demo })
  await page.route(/\/(services|events-)/, (route) => route.abort())
  await page.goto(demo.url)
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.evaluate((chosen) => {
    Object.assign(vimo.datas.cart, { branch: chosen, mode: 'Carryout', duetime: 'asap' })
    location.hash = '#!/category/featured'
  }, branch)
  await page.locator('.ItemContainer .ProductImage').first().click()
  await page.locator('#customizeProductModal .addFromModal').click()
  await page.waitForFunction(() => !vimo.modules.cart.isEmpty())
  await page.waitForTimeout(1500)
  expect(await page.locator('.toast-error').count()).toBe(0)
  expect(demo.merchant.heard).toEqual([])
})
