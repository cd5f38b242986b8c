import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { statsOf } from '../demo/merchant/customers'
import { id } from '../demo/merchant/id'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'
import { book, card, choose, number, plateau, prepare, prepareOrder, said, send } from './order'

declare const vimo: Root

test('a refused card is tried again, the order is changed, and all of it stays one order to the invoice', async () => {
  const { page, demo, complaints } = await openClient({ prepare, context: { viewport: { width: 390, height: 844 } } })
  await signIn(page)
  await prepareOrder(page, '000')
  await page.locator('[data-tip="15"]').click()
  await send(page)
  const failed = card(page, 'paymentPreAuthFailed')
  await failed.getByText('Declined (05)').waitFor()
  const id = await number(page)

  // The tip is for a card, and goes when another way to pay has none.
  const charged = page.locator('.reProcessPayment .orderTotals')
  await expect.poll(() => charged.innerText()).toContain('18,13')
  // All of the amount stands on its button, however narrow that is.
  await page.setViewportSize({ width: 288, height: 640 })
  const edges = await Promise.all([charged, page.locator('.reProcessPayment')].map((part) => part.boundingBox()))
  const [end, edge] = edges.map((box) => box!.x + box!.width)
  expect(end).toBeLessThan(edge!)
  await page.setViewportSize({ width: 390, height: 844 })
  await page.locator('#reProcessPayment .payChoice[value="cash"]').click()
  await expect.poll(() => charged.innerText()).toContain('16,04')
  await page.locator('#reProcessPayment .payChoice:enabled').first().click()
  await expect.poll(() => charged.innerText()).toContain('18,13')

  // Nor has it one where the branch takes none any more.
  const configs = demo.merchant.branches[plateau]!.configs!
  configs.pos!.invoice!.options!.tip = 'false'
  demo.push('branchs/configUpdated', { id: plateau, configs })
  await page.waitForFunction((id) => vimo.datas.branchs[id]!.configs!.pos!.invoice!.options!.tip === 'false', plateau)
  await page.locator('#reProcessPayment .payChoice[value="cash"]').click()
  await page.locator('#reProcessPayment .payChoice:enabled').first().click()
  await expect.poll(() => charged.innerText()).toContain('16,04')

  // Twice tapped, once sent; and the second refusal still knows what was ordered.
  await page.locator('#reProcessPayment [name="checkout.cc.existcc.cvv"]').fill('000')
  const held = demo.hold('checkout/retryPayment')
  await page.locator('.reProcessPayment').dblclick()
  await expect.poll(() => held.waiting).toBe(1)
  expect(await page.locator('#reProcessPayment button:enabled').count()).toBe(0)
  held.release()
  await failed.getByText('Declined (05)').waitFor()
  await page.locator('.editCartBtn').click()
  await page.locator('#fullCart .ItemContainer').waitFor()
  expect(demo.received.filter(({ name }) => name === 'checkout/retryPayment')).toHaveLength(1)

  await page.evaluate(() => (location.hash = '#!/checkout'))
  await choose(page, '123')
  await send(page)
  const summary = card(page, 'orderCompleted')
  const invoice = await summary.locator('.invoice_Number td').innerText()
  expect(Object.values(demo.merchant.book)[0]?.order.pos_orderid).toBe(invoice)
  expect(await summary.locator('.amount_paid').innerText()).toContain('16,04')
  expect(await summary.locator('.invoiceNumber b').innerText()).toBe(invoice.slice(-3))
  expect(book(demo)).toEqual([[id, 'Completed', 1]])
  expect(await page.evaluate(() => [vimo.modules.cart.isEmpty(), vimo.datas.sendingOrder])).toEqual([true, false])
  expect(await page.evaluate(() => vimo.modules.checkout._vars!.postFields)).toBeNull()
  // Promotions for a first order, or for one use, go by the same on both ends.
  const { customer = '' } = Object.values(demo.merchant.book)[0]!
  const stats = statsOf(demo.merchant.accounts[customer]!)
  expect(Object.keys(stats.usedPromos!)).toHaveLength(1)
  expect(await page.evaluate(() => vimo.datas.user?.stats)).toEqual(stats)
  expect(complaints).toEqual([])
})

test('who pays in the window of another service pays what he sees there, on the page and at another try', async () => {
  const { page, demo, complaints } = await openClient({
    prepare(demo) {
      prepare(demo)
      const paypal = { enabled: '1', env: 'sandbox', api: { clientid: { sandbox: 'demo' } } } as const
      demo.merchant.options.payment = { stripe: { enabled: '1' }, paypal }
      demo.merchant.way = 'have their card declined'
    },
  })
  await signIn(page)
  const orders = (): unknown[] =>
    Object.values(demo.merchant.book).map(({ order }) => [order.payment_media, order.orderstatus, order.total])

  // The order grows while the window is open.
  await prepareOrder(page, 'stripe')
  await page.evaluate(() => {
    vimo.datas.cart.customers[0]!.items[0]!.qty = 2
    vimo.modules.cart.update()
  })
  await page.waitForFunction(() => vimo.datas.cart.total === 32.08)
  await page.locator('#cardWindow button').first().click()
  await said(page).getByText('Le montant de votre commande a changé').waitFor()
  await page.locator('.payChoice[value="stripe"]').click()
  await page.locator('#cardWindow', { hasText: '3208 cents' }).locator('button').first().click()
  await card(page, 'orderCompleted').waitFor()
  expect(orders()).toEqual([['stripe', 'Completed', 32.08]])

  // A delivery has a least amount, which the cart, empty by now, no longer reaches.
  const gift = `loyalty:${id('card', 'gift')}`
  await prepareOrder(page, gift, plateau, { mode: 'Delivery', userAddress: id('address', 'home') })
  await page.locator('[data-tip="10"]').click()
  await send(page)
  const retry = page.locator('#reProcessPayment')
  const chosen = page.locator('#timeline .orderChoices')
  expect(await chosen.innerText()).toContain('Pourboire')
  await retry.locator('.payChoice[value="paypal"]').click()
  await retry.locator('#walletButton').click()
  await card(page, 'orderCompleted').waitFor()
  // Nor has this way to pay a tip.
  expect(await chosen.innerText()).not.toContain('Pourboire')
  expect(orders()[1]).toEqual(['paypal', 'Completed', expect.any(Number)])
  const { datas } = await demo.wait('checkout/retryPayment')
  expect(datas.cart?.paypalPayment).toMatchObject({
    amount: { total: Object.values(demo.merchant.book)[1]!.order.total },
  })
  expect(complaints).toEqual([])
})

test('an order leaves as its customer has confirmed it, or stays and says what has changed', async () => {
  const { page, demo } = await openClient({ prepare })
  await signIn(page)
  await prepareOrder(page)
  // A price changes while the device looks for its position.
  const pizza = productId('margherita-md')
  demo.merchant.products[pizza]!.price = { Carryout: 33 }
  await page.evaluate((id) => {
    vimo.functions.geoLocation.getPosition = (then) => {
      Object.assign(vimo.datas.products[id] as object, { price: { Carryout: 33 } })
      then?.(false)
    }
  }, pizza)
  await send(page)
  await said(page).getByText('34,15').waitFor()
  expect(await said(page).innerText()).toContain('16,04')
  expect(book(demo)).toEqual([])

  // The device's clock is put back: for the server, the order has come from far away.
  await page.evaluate(() => {
    const { now } = Date
    Date.now = () => now() - 120_000
  })
  await send(page)
  await said(page).getByText('trop de temps').waitFor()
  // Records that come later have the page drawn anew.
  await page.evaluate(() => vimo.modules.checkout.load())
  expect(await said(page).innerText()).toContain('trop de temps')
  expect(book(demo)).toEqual([])

  // The page is drawn anew, and left, before the order leaves; it can be reached from everywhere.
  await page.evaluate(() => (vimo.functions.geoLocation.getPosition = () => {}))
  await send(page)
  await page.evaluate(() => vimo.modules.checkout.load())
  await page.locator('.checkoutPageSubmit[disabled]').waitFor()
  await page.evaluate(() => (location.hash = '#!/home'))
  await page.locator('.orderNews').waitFor()
  const { datas } = await demo.wait('checkout/submitOrder')
  expect([datas.form.checkout?.cc?.select, datas.cart.total]).toEqual(['cash', 34.15])
  await card(page, 'orderCompleted').waitFor()
  await page.evaluate(() => (location.hash = '#!/home'))
  await page.locator('#timeline').waitFor({ state: 'detached' })
  expect(await page.locator('.orderNews').count()).toBe(0)
})

test('two tabs that send the same order at the same moment order once', async () => {
  const { page, demo } = await openClient({ prepare })
  await signIn(page)
  await prepareOrder(page)
  await page.evaluate(() => vimo.modules.cart.saveNow())
  const other = await page.context().newPage()
  await other.goto(`${demo.url}/#!/checkout`)
  await choose(other, 'cash')
  // The second tab still looks for the device's position when the first order leaves.
  await other.evaluate(() => {
    vimo.functions.geoLocation.getPosition = (then) => Object.assign(globalThis, { found: () => then?.(false) })
    // It would go on without the position after three seconds, which a busy machine needs for the first order.
    const wait = globalThis.setTimeout
    globalThis.setTimeout = ((then: () => void, time: number) => (time === 3000 ? 0 : wait(then, time))) as typeof wait
  })
  await page.evaluate(() => (vimo.functions.geoLocation.getPosition = (then) => then?.(false)))
  await send(other)
  const first = demo.hold('checkout/submitOrder')
  await send(page)
  await demo.wait('checkout/submitOrder')
  // What one tab writes into the store reaches the other a moment later.
  await other.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('.sentOrder')))
  await other.evaluate('found()')
  // It follows that order in place of its own.
  await other.locator('#timeline').waitFor()
  first.release()
  for (const tab of [page, other]) await card(tab, 'orderCompleted').waitFor()
  await other.waitForTimeout(1000)
  expect(book(demo)).toHaveLength(1)
})

async function beginAtKiosk(page: Page): Promise<void> {
  await page.locator('#kioskaskAnonymousInfosModal input').fill('Léa')
  await page.keyboard.press('Enter')
  await page.locator('.modal').waitFor({ state: 'detached' })
}

test('a kiosk that is loaded anew can’t ask what has become of an order, and says who knows', async () => {
  const { page, demo } = await openClient({ setting: 'kiosk', prepare })
  await beginAtKiosk(page)
  await prepareOrder(page)
  const held = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => held.waiting).toBe(1)
  await page.reload()
  await page.locator('.toast', { hasText: 'demander au comptoir' }).waitFor()
})

test('a kiosk asks for the table, and sends the order once the link is back that was lost meanwhile', async () => {
  const { page, demo, complaints } = await openClient({ setting: 'kiosk', prepare })
  await beginAtKiosk(page)
  await prepareOrder(page, 'cash', plateau, { mode: 'Inhouse' })
  await send(page)
  const table = page.locator('#seatingNumberField')
  await table.waitFor()
  const restarted = demo.restart(1500)
  await page.waitForFunction(() => !vimo.socket?.connected)
  await page.locator('.checkoutPageSubmit[disabled]').waitFor()
  await table.fill('12')
  await page.keyboard.press('Enter')
  await said(page).waitFor()
  await restarted
  await send(page)
  await page.locator('#timeline').waitFor()
  expect(demo.received.findLast(({ name }) => name === 'checkout/submitOrder')!.datas).toMatchObject({
    cart: { seatingNumber: '12' },
  })
  expect(await page.locator('#timeline .orderChoices').innerText()).toMatch(
    /Plateau\s+Sur place · Table 12 · Dès que possible\s+Temps de préparation: ~\d+ minutes/,
  )
  expect(complaints.filter((text) => !/WebSocket|ERR_CONNECTION/.test(text))).toEqual([])
})
