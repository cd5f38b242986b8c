import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { priceOrder } from '../demo/amounts'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Demo } from '../demo/server'
import type { CartCustomer } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const [pizza, salad, water] = ['margherita-md', 'garden-salad', 'sparkling-water'].map(productId) as [
  string,
  string,
  string,
]
const prepare = ({ merchant }: Demo): void => openAllDay(merchant.branches[plateau]!)

/** Opens the page of an order. */
async function order(page: Page, lines: Record<string, number>, more: object = {}): Promise<void> {
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.waitForFunction(() => vimo.socketStatus === 'Connected')
  const items = Object.entries(lines).map(([id, qty]) => ({ id, qty }))
  await page.evaluate(
    ([items, context]) => {
      Object.assign(vimo.datas.cart, context)
      vimo.datas.cart.customers = [{ crow: 0, items }] as unknown as CartCustomer[]
      location.hash = '#!/cart'
    },
    [items, { branch: plateau, mode: 'Carryout', duetime: 'asap', ...more }] as const,
  )
  await page
    .locator('#fullCart .ItemContainer')
    .nth(items.length - 1)
    .waitFor()
}

const shown = (page: Page): Promise<string> => page.locator('#fullCart .cartFooter .total .amount').innerText()
async function charged(page: Page, { merchant, now }: Demo): Promise<string> {
  const cart = await page.evaluate(() => vimo.datas.cart)
  return `$${priceOrder(merchant, cart, now()).total!.toFixed(2)}`
}
/** The total on the screen is what the merchant would charge, and another one than before. */
async function follows(page: Page, demo: Demo, before: string): Promise<string> {
  await expect.poll(() => shown(page)).not.toBe(before)
  await expect.poll(async () => [await shown(page), await charged(page, demo)].join()).toMatch(/^(.*),\1$/)
  return shown(page)
}
const reasons = (page: Page): Promise<string[]> => page.evaluate(() => vimo.functions.btnsCheck(false, true))

test('what has changed while the link was away counts before anybody can order', async () => {
  const { page, demo } = await openClient({ prepare })
  const { merchant } = demo
  await order(page, { [pizza]: 2, [salad]: 1, [water]: 1 })
  let total = await follows(page, demo, '')

  const away = demo.restart(500)
  merchant.products[pizza]!.price = { Carryout: 33 }
  merchant.products[salad]!.enabled = { enabled: '0' }
  for (const promo of Object.values(merchant.promotions)) promo.data.enabled = 'false'
  merchant.options.menu!.guestCheckout = { enabled: '0' }
  await away
  await page.waitForFunction(() => vimo.socketStatus === 'Connected')
  expect(await reasons(page)).toContain('socket_offline')
  total = await follows(page, demo, total)
  await expect.poll(() => reasons(page)).not.toContain('socket_offline')
  expect(await reasons(page)).toContain('hasUnavailableItem')
  expect(await page.evaluate(() => vimo.datas.options.menu!.guestCheckout!.enabled)).toBe('0')
})

test('whoever changes what the amounts depend on, the clock too, the cart follows', async () => {
  const { page, demo } = await openClient({ prepare })
  const { branches, promotions } = demo.merchant
  const { configs } = branches[plateau]!
  const [zoneid] = Object.keys(configs!.zones!) as [string]
  await order(page, { [pizza]: 1, [water]: 3 }, { mode: 'Delivery', zoneid })
  let total = await follows(page, demo, '')
  for (const promo of Object.values(promotions)) promo.data.enabled = 'false'
  demo.push('promos/getPromos', promotions)
  total = await follows(page, demo, total)
  configs!.zones![zoneid]!.fees = '17.5'
  demo.push('branchs/configUpdated', { id: plateau, configs: configs! })
  total = await follows(page, demo, total)
  // A part that sells out isn't charged, blocks the order and says so in its line, until there is some again.
  const bacon = demo.merchant.products[productId('bacon')]!
  await page.evaluate((id) => {
    Object.assign(vimo.datas.cart.customers[0]!.items[0]!, {
      customized: true,
      extras: [[{ id, qty: 1, side: 'both' }]],
    })
    vimo.modules.cart.main.redraw()
    vimo.modules.cart.update()
  }, bacon.id)
  const plain = total
  total = await follows(page, demo, total)
  const note = page.locator('#fullCart .extraItem .itemUnavailable')
  for (const units of [0, 4]) {
    bacon.stock = { units, action: 'notify' }
    demo.push('products/stockUpdate', { id: bacon.id, units })
    expect(await follows(page, demo, units ? plain : total)).toBe(units ? total : plain)
    await expect.poll(() => note.count()).toBe(units ? 0 : 1)
    expect((await reasons(page)).includes('hasUnavailableItem')).toBe(!units)
  }

  // A special comes, and ends by itself.
  const [startDate, endDate] = [-60_000, 8000].map((after) => new Date(Date.now() + after).toISOString())
  demo.merchant.products[pizza]!.price!.special = [{ startDate: startDate!, endDate: endDate!, unitPrice: 1 }]
  demo.push('products/productUpdate', { id: pizza })
  const special = await follows(page, demo, total)
  expect(await follows(page, demo, special)).toBe(total)
})

test('two tabs have one order, and an old tab leaves that of the next customer alone', async () => {
  const { page: first, demo } = await openClient({ prepare })
  await order(first, { [water]: 2 })
  await first.evaluate(() => vimo.modules.cart.saveNow())
  const second = await first.context().newPage()
  await second.goto(`${demo.url}/#!/cart`)
  const lines = (page: Page): Promise<string[]> =>
    page.evaluate(() => vimo.datas.cart.customers[0]!.items.map(({ id, qty }) => `${qty} ${id}`))
  await expect.poll(() => lines(second)).toEqual([`2 ${water}`])
  await second.locator('#fullCart .stepper [data-step="1"]').click()
  await expect.poll(() => lines(first)).toEqual([`3 ${water}`])
  await expect.poll(() => first.locator('#fullCart .stepper input').inputValue()).toBe('3')
  await second.locator('#fullCart .emptyCartButton').click()
  await first.locator('#fullCart .cartEmpty').waitFor()

  // Whoever signs in on one keeps what he has typed when the other goes on in another way.
  await first.evaluate(() => (location.hash = '#!/signin'))
  const email = first.locator('.existingCustomerSigninForm:visible [name="signin.email"]')
  await email.fill('camille@example.com')
  await second.evaluate(() => {
    vimo.datas.cart.mode = 'Delivery'
    vimo.modules.cart.saveNow()
  })
  await expect.poll(() => first.evaluate(() => vimo.datas.cart.mode)).toBe('Delivery')
  expect(await email.inputValue()).toBe('camille@example.com')

  // The first tab lies behind the other, without a link: its customer leaves, and the next one orders.
  const hide = (isHidden: boolean): Promise<void> =>
    first.evaluate((isHidden) => {
      Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden })
      document.dispatchEvent(new Event('visibilitychange'))
    }, isHidden)
  await hide(true)
  await first.evaluate(() => void vimo.socket!.disconnect())
  await second.evaluate(() => vimo._signOut())
  await order(second, { [pizza]: 1 })
  await second.waitForTimeout(2500)
  const session = await second.evaluate(() => vimo.vars.sessionID)
  await first.evaluate(() => vimo.modules.cart.saveNow())
  await hide(false)
  // It loads anew.
  await first.waitForFunction((id) => (globalThis as { vimo?: Root }).vimo?.vars?.sessionID === id, session)
  await expect.poll(() => lines(first)).toEqual([`1 ${pizza}`])
  await second.reload()
  await expect.poll(() => lines(second)).toEqual([`1 ${pizza}`])
  expect(await second.evaluate(() => vimo.vars.sessionID)).toBe(session)
})
