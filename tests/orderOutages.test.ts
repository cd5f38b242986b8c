import { expect, test } from 'vitest'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'
import { book, card, choose, number, prepare, prepareOrder, said, send } from './order'

declare const vimo: Root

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
  // What became of the try before says nothing of this one.
  expect(await said(page).count()).toBe(0)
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
  if (orders === 1) demo.disturb('checkout/checkLastOrder', { reply: [] })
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
