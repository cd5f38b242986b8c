import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { id } from '../demo/merchant/id'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const goTo = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => void (location.hash = hash), `#!/${route}`)
const order = (index: number): string => id('order', `camille ${index}`)
const cart = (page: Page) => page.evaluate(() => vimo.datas.cart)

async function open(who = 'camille'): ReturnType<typeof openClient> {
  const client = await openClient({
    context: { viewport: { width: 390, height: 844 }, hasTouch: true, reducedMotion: 'reduce' },
    prepare: ({ merchant }) => Object.values(merchant.branches).forEach(openAllDay),
  })
  const { page } = client
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await signIn(page, who)
  await page.waitForFunction(() => location.hash.includes('selectAddress'))
  await page.evaluate(() => vimo.functions.language.change('en_CA'))
  return client
}
test('all orders are there after one was opened by itself, follow the kitchen and an outage, and leave with their customer', async () => {
  const { page, demo, complaints } = await open()
  const account = Object.values(demo.merchant.accounts).find(({ record }) => record.email === 'camille@example.com')!
  account.orders[order(1)]!.orderName = '<b>Friday</b> &amp; co'
  const selection = { carrier: 'canadapost', service: 'Xpresspost', delay: '3', price: 12, time: '1' }
  Object.assign(account.orders[order(0)]!, { shipping: { selection } })
  const rows = page.locator('#orderHistory tbody tr')
  await goTo(page, 'account/order/latest')
  await page.waitForURL(`**/#!/account/order/${order(0)}`)
  await page.getByText('Margherita').waitFor()
  expect(await page.locator('.howOrdered').innerText()).toMatch(/Canada Post Xpresspost.* · Delay \(days\): 3/)
  demo.push('checkout/orderStatusUpdate', { id: order(0), newStatus: 'orderApproved' })
  await page.locator('.orderDetailsPage').getByText('Approved').waitFor()

  await goTo(page, 'account/orderHistory')
  await expect.poll(() => rows.count()).toBe(10)
  const older = demo.hold('account/listOrders')
  await rows.last().scrollIntoViewIfNeeded()
  await expect.poll(() => older.waiting).toBe(1)
  // A page that is drawn anew meanwhile stays as it is until the answer comes.
  demo.push('checkout/orderStatusUpdate', { id: order(2), newStatus: 'xmlFileProcessed' })
  await rows.getByText('In progress').waitFor()
  await rows.last().evaluate((row) => row.setAttribute('data-seen', ''))
  await page.waitForTimeout(300)
  expect(await page.locator('[data-seen]').count()).toBe(1)
  older.release()
  await expect.poll(() => rows.count()).toBe(13)
  const { datas } = await demo.wait('account/listOrders', ({ datas }) => !!datas?.start)
  expect(datas).toEqual({ start: account.orders[order(9)]!.time, limit: 10 })
  await page.getByText('<b>Friday</b> & co').waitFor()
  // Beside the cart, a small desktop leaves no more room than this.
  await page.setViewportSize({ width: 1200, height: 844 })
  const width = await page.locator('#orderHistory').evaluate((list) => {
    list.style.width = '655px'
    const { scrollWidth } = list
    list.style.width = ''
    return scrollWidth
  })
  expect(width).toBe(655)
  await page.setViewportSize({ width: 390, height: 844 })

  const first = page.locator(`#orderHistory [data-id="${order(0)}"]`)
  const stage = (status: string, hour: number): void =>
    demo.push('orders/extendedStatusUpdate', { orderid: order(0), status, date: `2027-01-01T0${hour}` })
  stage('delivered', 9)
  stage('outForDelivery', 8)
  await first.getByText('Delivered').waitFor()
  demo.push('checkout/orderStatusUpdate', { id: order(0), newStatus: 'userCanceled' })
  await first.getByText('Canceled').waitFor()
  expect(await first.innerText()).toContain('Delivered')

  // What was cancelled meanwhile shows once the link is back.
  account.orders[order(0)]!.orderstatus = 'pendingApproval'
  demo.cut()
  await first.getByText('Pending Approval').waitFor()

  await goTo(page, 'account/savedOrders')
  await page.getByText('<b>Friday</b> & co').waitFor()
  // An order that comes when nobody waits for it leads nowhere.
  demo.push('account/orders/getById', { ...account.orders[order(2)]!, pos_orderid: 'again' })
  await page.waitForFunction(() => JSON.stringify(vimo.datas.userOrders).includes('"again"'))
  expect(page.url()).toContain('savedOrders')
  await page.evaluate(() => vimo._signOut())
  await page.waitForURL('**/#!/signin')
  await signIn(page, 'alex')
  await goTo(page, 'account/savedOrders')
  await page.getByText('You have no favorite orders saved.').waitFor()
  await goTo(page, 'account/orderHistory')
  await page.getByText('There is no orders to show.').waitFor()
  await goTo(page, `account/order/${order(0)}`)
  await page.getByText('can’t be found').waitFor()
  expect(complaints).toEqual([])
})

test('an order is ordered again, at its own branch and address, without what there no longer is', async () => {
  const { page, demo, complaints } = await open()
  // The server writes accents as character references.
  demo.merchant.accounts[id('customer', 'camille')]!.orders[order(1)]!.orderName = 'Soir&#233;e'
  const caesar = productId('caesar')
  const plateau = branchId('plateau')
  const again = page.locator('.reorderAddChange:visible')
  await page.evaluate(
    (branch) => Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', zoneid: 'far', duetime: 'asap' }),
    branchId('saint-roch'),
  )
  await goTo(page, `account/order/${order(0)}`)
  await again.tap()
  await page.locator('.useCurrent').waitFor()
  await page.locator('.useMatching').tap()
  await page.waitForURL('**/#!/checkout')
  const zoneid = demo.merchant.accounts[id('customer', 'camille')]!.addresses[id('address', 'home')]!.branch!.zone
  const context = { branch: plateau, mode: 'Delivery', userAddress: id('address', 'home'), oldID: order(0), zoneid }
  expect(await cart(page)).toMatchObject({ ...context, deliveryFees: 2.99 })
  expect((await cart(page)).customers[0]!.items.map(({ id }) => id)).toEqual([productId('margherita-md'), caesar])

  // Something else has been chosen since, a price has risen, and a salad is gone.
  await goTo(page, `account/order/${order(4)}`)
  await page.locator(`.orderDetailsPage[data-id="${order(4)}"]`).waitFor()
  // Its dates follow the language.
  await page.evaluate(() => vimo.functions.language.change('fr_CA'))
  await page.getByText(/Date.*: \d+ \p{L}+ 20\d\d/u).waitFor()
  await page.evaluate(() => vimo.functions.language.change('en_CA'))
  await page.evaluate(
    ([id, caesar]) => {
      const [pizza] = (vimo.datas.userOrders as Record<string, { products: { items: { price: string }[] }[] }>)[id!]!
        .products[0]!.items
      pizza!.price = '9.00'
      Object.assign(vimo.datas.products[caesar!] as object, { enabled: { enabled: '0' } })
    },
    [order(4), caesar],
  )
  await again.tap()
  await page.locator('#questionModal .yesBtn').tap()
  await page.locator('#unavailableProducts li').waitFor()
  expect(await page.locator('#unavailableProducts li').allInnerTexts()).toEqual(['Grilled Caesar'])
  await page.locator('.orderAnyways').tap()
  await page.waitForURL('**/#!/complements')
  expect(await page.locator('.priceChanges').innerText()).toMatch(/Margherita:\s+\$9.00 \$15.50/)
  expect((await cart(page)).customers[0]!.items.map(({ id }) => id)).toEqual([productId('margherita-md')])
  const kept = await page.evaluate(
    (id) =>
      (vimo.datas.userOrders as Record<string, { products: { items: unknown[] }[] }>)[id]!.products[0]!.items.length,
    order(4),
  )
  expect(kept).toBe(2)

  await page.locator('#toast-container .close').tap()

  // A saved order works without the others, asks which drink comes with its pizza, and loses its name when nobody wants it
  // any more.
  await page.evaluate(() => void vimo.modules.cart.empty())
  const large = demo.merchant.products[productId('margherita-lg')]!
  const [line] = demo.merchant.accounts[id('customer', 'camille')]!.orders[order(1)]!.products[0]!.items
  Object.assign(line!, { id: large.id, size: 'lg', divisionid: large.divisionid })
  await goTo(page, 'account/savedOrders')
  await again.tap()
  await page.waitForURL('**/#!/checkout')
  const choice = page.locator('#promoFreeWithSelectModal')
  await choice.locator('[data-product]').first().tap()
  await choice.locator('.btnValidate').tap()
  await choice.waitFor({ state: 'detached' })
  expect(await page.locator('.orderLines').innerText()).toContain('lemonade')
  expect(await cart(page)).toMatchObject({ fav: true, orderName: 'Soirée' })
  await goTo(page, 'account/savedOrders')
  await page.locator('.removeSavedOrder').tap()
  await page.locator('.confirmRemoval').tap()
  await page.getByText('You have no favorite orders saved.').waitFor()
  expect(await demo.wait('orders/clearOrderName')).toMatchObject({ datas: { id: order(1) } })
  expect(await cart(page)).not.toHaveProperty('oldID')
  expect(complaints).toEqual([])
})
