import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'
import { book, card, choose, number, plateau, prepare, prepareOrder, said, send } from './order'

declare const vimo: Root

/** Goes on without an account, once the site has said that it takes guests. */
async function goOnAsGuest(page: Page): Promise<void> {
  await page.waitForFunction(() => vimo.datas.user && vimo.datas.options?.menu?.guestCheckout)
  await page.evaluate(() => {
    vimo.modules.signin.guestClicked()
    vimo.datas.cart.guestInfos = { signup: { firstname: 'Zoé', lastname: 'Roy', phone: '5145550188' } }
  })
}

test('a guest who comes back in another tab hears that nobody can tell of his order, not that there is none', async () => {
  const { page, demo } = await openClient({ prepare })
  await goOnAsGuest(page)
  await prepareOrder(page)
  const held = demo.hold('checkout/submitOrder')
  await send(page)
  await expect.poll(() => held.waiting).toBe(1)
  const other = await page.context().newPage()
  await page.close()
  // The ten seconds after which other notices go are over at once.
  await other.addInitScript(() => {
    const { setTimeout: wait } = globalThis
    Object.assign(globalThis, { setTimeout: (act: () => void, time = 0) => wait(act, time === 10_000 ? 100 : time) })
  })
  await other.goto(demo.url)
  const notice = other.locator('.toast', { hasText: 'call the branch before you order again' })
  await notice.waitFor()
  await other.waitForTimeout(1000)
  expect(await notice.count()).toBe(1)
})

test('who comes back to his order finds it as it stands, a guest after a reload too, and nobody orders after he has left', async () => {
  const { page, demo, complaints } = await openClient({ prepare })
  await goOnAsGuest(page)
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

  // A guest who is offered an account gets the form back when nothing comes of it. Had the server opened the account,
  // the link, which this clock may have renewed, would say so and lead him on.
  demo.disturb('signup/registerGuest', { reply: undefined, times: 1 })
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
