import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { statsOf } from '../demo/merchant/customers'
import { id } from '../demo/merchant/id'
import { productId } from '../demo/merchant/menu/card'
import type { Demo } from '../demo/server'
import type { Cart } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const prepare = ({ merchant }: Demo): void => {
  for (const branch of Object.values(merchant.branches)) openAllDay(branch)
  merchant.pace = 30
}

/** Fills the cart, goes to the checkout and chooses how to pay: the name of a way, or a stored card's code. */
async function prepareOrder(page: Page, method = 'cash', branch = plateau, more: Partial<Cart> = {}): Promise<void> {
  await page.evaluate(() => (location.hash = '#!/home'))
  await page.evaluate(
    ([context, items]) => {
      Object.assign(vimo.datas.cart, context, { customers: [{ crow: 0, items }] })
      location.hash = '#!/checkout'
    },
    [
      { branch, mode: 'Carryout', duetime: 'asap', ...more },
      [{ id: productId('margherita-md'), qty: 1 }] as never[],
    ] as const,
  )
  await choose(page, method)
}

async function choose(page: Page, method: string): Promise<void> {
  const isCode = /^\d{3}$/.test(method)
  await page.locator('.payChoice').first().waitFor()
  // Whoever has ordered only just before is asked whether he wants to order again.
  await page.waitForFunction(() => typeof vimo.modules.checkout.checkLastOrder._status === 'object')
  await page.waitForTimeout(150)
  const again = page.locator('.continueAnyway')
  if (await again.isVisible()) await again.click()
  await page
    .locator(isCode ? '.payChoice:enabled' : `.payChoice[value="${method}"]`)
    .first()
    .click()
  if (isCode) await page.locator('[name="checkout.cc.existcc.cvv"]').fill(method)
}

const send = (page: Page): Promise<void> => page.locator('.checkoutPageSubmit:enabled').click()
const card = (page: Page, name: string) => page.locator(`#timeline .${name}:visible`)
const said = (page: Page) => page.locator('#orderProcessingStatus .alert')
const book = ({ merchant }: Demo): [string, string, number][] =>
  Object.values(merchant.book).map(({ order, charges }) => [order.id.slice(0, 13), order.orderstatus, charges])
const number = (page: Page): Promise<string> => page.locator('#timeline #orderid').innerText()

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
  await card(other, 'orderCompleted').or(other.locator('.anOrderIsAlreadyInProcess:visible')).first().waitFor()
  first.release()
  await card(page, 'orderCompleted').waitFor()
  await other.waitForTimeout(1000)
  expect(book(demo)).toHaveLength(1)
})

test('whatever happens to the link, the customer learns whether he has ordered', async () => {
  const { page, demo } = await openClient({ prepare })
  await signIn(page)

  // Without a link nothing leaves, then or later.
  await prepareOrder(page)
  const restarted = demo.restart(1500)
  await page.waitForFunction(() => !vimo.socket?.connected)
  await page.evaluate(() => $('#checkoutPage form').trigger('submit'))
  await said(page).waitFor()
  await restarted
  await page.waitForFunction(() => vimo.socket?.connected && vimo.datas.user?.addresses)
  expect(book(demo)).toEqual([])
  // He may not have read it yet.
  await said(page).getByText('rien n’a été commandé').waitFor()

  // The order arrives, its answer doesn't.
  const held = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => held.waiting).toBe(1)
  // Meanwhile he thinks of something else.
  await page.evaluate((id) => {
    vimo.datas.cart.customers[0]!.items.push({ id, qty: 1 })
    vimo.modules.cart.update()
  }, productId('tiramisu'))
  demo.cut()
  const first = await number(page)
  held.release()
  await card(page, 'orderCompleted').waitFor()
  expect(book(demo)).toEqual([[first, 'Completed', 0]])
  expect(await page.evaluate(() => vimo.datas.cart.customers[0]!.items.map(({ id }) => id))).toEqual([
    productId('tiramisu'),
  ])

  // The page is loaded anew before the answer comes.
  await prepareOrder(page)
  const late = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => late.waiting).toBe(1)
  await page.reload()
  const second = await number(page)

  // It comes when the next order is on its way, for which it is no answer.
  await prepareOrder(page)
  const next = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => next.waiting).toBe(1)
  late.release()
  next.release()
  await card(page, 'orderCompleted').waitFor()
  expect(book(demo).map(([id]) => id)).toEqual([first, second, await number(page)])
  await page.reload()
  await card(page, 'orderCompleted').waitFor()
}, 60_000)

test('an order that gets lost is told so: everything is still there, and can be sent again', async () => {
  const { page, demo } = await openClient({ prepare })
  await signIn(page)
  await prepareOrder(page)
  demo.network.swallow()
  await send(page)
  await page.waitForFunction(() => vimo.datas.sendingOrder)
  // By now the server would refuse it.
  demo.clock += 30_000
  demo.network.pass()
  await said(page)
    .filter({ hasText: /rien n’a été commandé|nothing was ordered/ })
    .waitFor()
  expect(book(demo)).toEqual([])
  await send(page)
  await card(page, 'orderCompleted').waitFor()
  expect(book(demo)).toHaveLength(1)
})

test.each([
  ['asks for it once more gets that one', 1],
  ['is told of it and wants another one gets two', 2],
])('who could not be told what became of his order, and %s', async (_case, orders) => {
  const { page, demo } = await openClient({ prepare })
  await signIn(page)
  await prepareOrder(page)
  await page.evaluate(() => vimo.modules.cart.saveNow())
  const held = (['checkout/submitOrder', 'checkout/checkLastOrder', 'account/listOrders'] as const).map((name) =>
    demo.hold(name),
  )
  await send(page)
  await expect.poll(() => held[0]!.waiting).toBe(1)
  await page.evaluate(() => {
    const key = `vimo.${vimo.cfg.site.id}.sentOrder`
    vimo.storage.set(key, JSON.stringify({ ...JSON.parse(vimo.storage.get(key)!), reached: 'unknown' }))
  })
  await page.reload()
  for (const answer of held) answer.release()
  // By now it stands in the list of his orders.
  await page.evaluate(() => (location.hash = '#!/account/orderHistory'))
  await page.locator('#orderHistory').waitFor()
  if (orders === 1) await page.evaluate(() => (vimo.modules.checkout.checkLastOrder.check = () => {}))
  await page.evaluate(() => (location.hash = '#!/checkout'))
  await said(page).waitFor()
  await choose(page, 'cash')
  // The warning stays until he knows.
  expect(await said(page).count()).toBe(orders === 1 ? 1 : 0)
  if (orders === 1) await said(page).locator('.close').click()
  await send(page)
  await card(page, 'orderCompleted').waitFor()
  expect(book(demo)).toHaveLength(orders)
})

test('a guest who comes back in another tab hears that nobody can tell of his order, not that there is none', async () => {
  const { page, demo } = await openClient({ prepare })
  await page.waitForFunction(() => vimo.datas.user && vimo.datas.siteInfos)
  await page.evaluate(() => {
    vimo.modules.signin.guestClicked()
    vimo.datas.cart.guestInfos = { signup: { firstname: 'Zoé', lastname: 'Roy', phone: '5145550188' } }
  })
  await prepareOrder(page)
  const held = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => held.waiting).toBe(1)
  const other = await page.context().newPage()
  await page.close()
  await other.goto(demo.url)
  await other.locator('.toast', { hasText: 'call the branch before you order again' }).waitFor()
})

test('who comes back to his order finds it as it stands, a guest after a reload too, and nobody orders after he has left', async () => {
  const { page, demo, complaints } = await openClient({ prepare })
  await page.waitForFunction(() => vimo.datas.user && vimo.datas.siteInfos)
  await page.evaluate(() => {
    vimo.modules.signin.guestClicked()
    vimo.datas.cart.guestInfos = { signup: { firstname: 'Zoé', lastname: 'Roy', phone: '5145550188' } }
  })
  // The page has all that it knows of; what the server misses is asked for all the same.
  await prepareOrder(page, 'cash', plateau, { guestAddress: { id: 'x', branch: { uid: plateau } } })
  demo.disturb('checkout/submitOrder', { reply: { result: 'error', code: 'missing_guest_infos' }, times: 1 })
  await send(page)
  await page.locator('#selectAddressPage [name="signup.firstname"]').waitFor()
  await prepareOrder(page)
  const held = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => held.waiting).toBe(1)
  expect((await demo.wait('checkout/submitOrder')).datas.cart._branchInfos?.id).toBe(plateau)
  // Somebody has opened the shop in another tab, which has a session of its own.
  const other = await page.context().newPage()
  await other.goto(demo.url)
  await other.waitForFunction('globalThis.vimo?.datas?.user')
  await other.close()
  await page.reload()
  held.release()
  const confirmed = card(page, 'orderConfirmed')
  await confirmed.waitFor()
  const way = async (): Promise<string> => (await page.locator('#timeline').innerText()).replace(/\s+/g, ' ')
  await card(page, 'orderCompleted').waitFor()
  const before = await way()
  await page.evaluate(() => (location.hash = '#!/home'))
  await page.locator('#timeline').waitFor({ state: 'detached' })
  await page.evaluate(() => (location.hash = '#!/checkout'))
  await card(page, 'orderCompleted').waitFor()
  expect(await way()).toBe(before)
  expect(book(demo)).toEqual([[await number(page), 'Completed', 0]])

  // A guest who is offered an account gets the form back when the answer is lost.
  demo.disturb('signup/registerGuest', { drop: true, times: 1 })
  const form = page.locator('#registerGuest')
  await form.locator('[name="registerGuest.email"]').fill('zoe@example.com')
  await form.locator('[name="registerGuest.password"]').fill('tisonnelle')
  await page.clock.install()
  await form.locator('.submitBtn').click()
  await expect.poll(() => form.getAttribute('aria-busy')).toBe('true')
  await page.clock.runFor(21_000)
  await expect.poll(() => form.getAttribute('aria-busy')).toBeNull()
  expect(await form.locator('.registerGuestResult').innerText()).not.toBe('')

  // A try to pay that nobody answers can be made again.
  await signIn(page)
  await prepareOrder(page, '000')
  await send(page)
  demo.disturb('checkout/retryPayment', { reply: undefined, times: 1 })
  await page.locator('#reProcessPayment [name="checkout.cc.existcc.cvv"]').fill('123')
  await page.locator('.reProcessPayment').click()
  await page.locator('.reProcessPayment[disabled]').waitFor()
  const isFree = async (): Promise<boolean> => {
    await page.clock.runFor(2000)
    return page.locator('.editCartBtn:enabled').isVisible()
  }
  await expect.poll(isFree).toBe(true)

  // An order that waits for the device's position stays with its customer.
  await prepareOrder(page)
  await page.evaluate(() => (vimo.functions.geoLocation.getPosition = () => {}))
  await send(page)
  await page.evaluate(() => vimo._signOut())
  // His name, his cards and the form with what he has typed.
  expect(await page.evaluate(() => vimo.modules.checkout._vars)).toBeUndefined()
  await page.waitForTimeout(3500)
  expect(demo.received.filter(({ name }) => name === 'checkout/submitOrder')).toHaveLength(3)
  // The clock that ran ahead made an answer of the server look slow.
  expect(complaints.filter((text) => !text.includes('system.adrift'))).toEqual([])
})

test('every way that an order can go ends with a word on it', async () => {
  const { page, demo, complaints } = await openClient({ prepare, context: { locale: 'en-CA' } })
  await signIn(page)
  const counter = branchId('kitsilano')
  const table: [way: string, name: string, text: string, method?: string, branch?: string][] = [
    ['be refused for a reason that nobody knows', 'alert', 'call the branch. 1(514) 555-0101'],
    ['be turned down by the branch', 'orderRejected', 'beyond our orders processing capacity', 'cash', counter],
    ['not reach the kitchen', 'sendingOrderFailed', 'could not be reached. 1(514) 555-0101'],
    ['break down on their way to the kitchen', 'sendingOrderFailed', 'cannot take orders right now'],
    ['break down in the kitchen', 'orderConfirmationFailed', 'cannot take orders right now. 1(514) 555-0101'],
    ['find card payments turned off', 'paymentPreAuthFailed', 'Card payments are turned off', '123'],
    ['be taken with a warning', 'orderCompleted', 'being prepared. 1(514) 555-0101'],
    ['be cancelled by the branch midway', 'orderRejected', 'The branch has cancelled it'],
  ]
  await page.evaluate(() => vimo.functions.language.change('en_CA'))
  // A new price of which the page hasn't heard: once it knows, it shows what the customer agrees to next.
  await prepareOrder(page)
  demo.merchant.products[productId('margherita-md')]!.price = { Carryout: 44 }
  await send(page)
  await expect.poll(() => page.locator('.checkoutPageSubmit').innerText()).toContain('45.53')
  expect(book(demo)).toEqual([])
  for (const [way, name, text, method, branch] of table) {
    demo.merchant.way = way
    await prepareOrder(page, method, branch)
    await send(page)
    const place = name === 'alert' ? said(page) : card(page, name)
    await expect.poll(async () => (await place.innerText()).replace(/\s+/g, ' '), { message: way }).toContain(text)
    // What machines say of their troubles is for the log.
    expect(await page.locator('main').innerText()).not.toMatch(/moon_is_full|10\.0\.0\.7|Table 0|Printer/)
    await page.waitForFunction(() => !vimo.datas.sendingOrder)
  }

  // What the branch has turned down can be changed, or is ordered again as it was.
  await card(page, 'orderRejected').locator('.giveBack').click()
  await page.locator('#fullCart .ItemContainer').waitFor()
  demo.merchant.way = 'be turned down by the branch'
  await prepareOrder(page, 'cash', counter)
  await send(page)
  await card(page, 'orderRejected').locator('.reorderAddChange').click()
  demo.merchant.way = ''
  await choose(page, 'cash')
  await send(page)
  await card(page, 'orderCompleted').waitFor()
  const [former, latest] = Object.values(demo.merchant.book).slice(-2)
  expect([latest!.order.branchid, latest!.order.total]).toEqual([counter, former!.order.total])
  expect(complaints).toEqual([])
})

/** The next customer of a kiosk gives his name. */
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
