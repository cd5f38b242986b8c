import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openAllDay } from '../demo/merchant/branches'
import type { Demo } from '../demo/server'
import type { OrderRecord } from '../www/_modules/checkout/protocol'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root
declare const standIn: { calls: [string, ...unknown[]][] }

const prepare = ({ merchant }: Demo): void => {
  for (const branch of Object.values(merchant.branches)) openAllDay(branch)
}
const context = { viewport: { width: 1080, height: 1920 }, hasTouch: true, reducedMotion: 'reduce' } as const

/** A customer comes: he says his name, chooses a branch and a mode, and gets the menu. Returns all that is offered to him. */
async function begin(page: Page, name: string): Promise<string[]> {
  const prompt = page.locator('#kioskaskAnonymousInfosModal.show input')
  await prompt.waitFor()
  const former = await page.evaluate(() => [
    location.hash,
    vimo.datas.user?.id,
    vimo.modules.cart.isEmpty(),
    document.querySelector<HTMLInputElement>('#kioskaskAnonymousInfosModal input')!.value,
  ])
  expect(former).toEqual(['#!/home', undefined, true, ''])
  await prompt.fill(name)
  await page.keyboard.press('Enter')
  await page.locator('.modal').waitFor({ state: 'detached' })
  const branchs = await page.locator('.kioskBranchPage .branchSelectionItem').allInnerTexts()
  await page.locator('.branchSelect').first().tap()
  await page.locator('.modeSelectPage [data-mode="Carryout"]').tap()
  await page.waitForURL(/#!\/category\/featured$/)
  const dishes = page.locator('#productsPage .ItemContainer:visible')
  await expect.poll(() => dishes.count()).toBeGreaterThan(4)
  return [...branchs, ...(await dishes.allInnerTexts())]
}

async function order(page: Page): Promise<void> {
  await page.locator('#productsPage .ItemContainer .openInformationModal:visible').first().tap()
  await page.locator('#customizeProductModal .addFromModal:enabled').tap()
  await page.locator('.floating-cart-container:not(.empty) .floating-cart-trigger').waitFor()
}

async function goOn(page: Page): Promise<void> {
  await page.locator('.floating-cart-trigger').tap()
  await page.locator('.floating-cart .nextStepBtn').tap()
}

/** Nobody touches the kiosk any more. */
const leave = (page: Page): Promise<void> => page.evaluate(() => vimo.modules.sessions.inactivityTimer._do())

test('each of five customers of a kiosk begins as the first did, wherever the one before him has left', async () => {
  const { page, complaints } = await openClient({ setting: 'kiosk', prepare, context })
  const offer = await begin(page, 'Léa')
  expect(await page.evaluate(() => standIn.calls)).toContainEqual(['keyboard', ['anonymous.firstname']])
  // This kiosk takes nobody on.
  await page.evaluate(() => vimo.modules.signin.guestClicked())
  const signUp = page.locator('.vimo_signup_guest')
  expect(await signUp.evaluate((entry) => getComputedStyle(entry).display)).toBe('none')
  await page.locator('.navHome a').first().tap()

  // He signs in on the start page, where his favourites come without a menu to show them in.
  await page.locator('#kioskaskAnonymousInfosModal.show').waitFor()
  await signIn(page)
  await page.evaluate(() => vimo._signOut())

  expect(await begin(page, 'Noé')).toEqual(offer)
  await order(page)
  await goOn(page)
  await page.waitForURL(/#!\/complements$/)
  await page.locator('#productsPage .ItemContainer').first().waitFor()
  await goOn(page)
  await page.locator('#checkoutPage .payChoice').first().waitFor()
  await leave(page)

  expect(await begin(page, 'Zoé')).toEqual(offer)
  await order(page)
  await page.evaluate(() => void (location.hash = '#!/cart'))
  await page.locator('#promoCode').waitFor()
  expect(await page.evaluate(() => standIn.calls)).toContainEqual(['keyboard', ['customername', 'promoCode']])
  await page.evaluate(() => void (location.hash = '#!/category/featured'))
  await goOn(page)
  await page.waitForURL(/#!\/complements$/)
  await leave(page)

  expect(await begin(page, 'Ana')).toEqual(offer)
  await signIn(page)
  await page.evaluate(() => void (location.hash = '#!/account'))
  await page.locator('#Pane-Content', { hasText: 'camille@example.com' }).waitFor()
  await leave(page)

  expect(await begin(page, 'Tom')).toEqual(offer)
  expect(complaints).toEqual([])
})

test('a page keeps nothing of the dialogs that have left it', async () => {
  const { page } = await openClient({ setting: 'kiosk', prepare, context })
  await begin(page, 'Léa')
  const browser = await page.context().newCDPSession(page)
  const count = async (): Promise<number> => {
    await browser.send('HeapProfiler.collectGarbage')
    return (await browser.send('Memory.getDOMCounters')).nodes
  }
  const look = async (times: number): Promise<void> => {
    for (let time = 0; time < times; time++) {
      await page.locator('#productsPage .openInformationModal:visible').first().tap()
      await page.locator('#customizeProductModal .addFromModal:enabled').waitFor()
      await page.keyboard.press('Escape')
      await page.locator('#customizeProductModal').waitFor({ state: 'hidden' })
    }
  }
  await look(2)
  const before = await count()
  await look(20)
  // What was still in motion is let go a second later. Each dialog has more than a thousand: the last one may still be held.
  await expect.poll(async () => (await count()) - before).toBeLessThan(4000)
})

test('an order under way belongs to its customer: whoever comes next begins anew, and its ticket is printed all the same', async () => {
  const { page, demo, complaints } = await openClient({
    setting: 'kiosk',
    context,
    prepare(own) {
      prepare(own)
      own.merchant.way = 'get stuck in the kitchen'
    },
  })
  await begin(page, 'Léa')
  await order(page)
  await goOn(page)
  await page.waitForURL(/#!\/complements$/)
  await goOn(page)
  await page.locator('#checkoutPage .payChoice').first().tap()
  await page.locator('.checkoutPageSubmit:enabled').tap()
  await page.locator('#timeline').waitFor()
  await page.locator('.navHome a').first().tap()

  await begin(page, 'Noé')
  await order(page)
  const ticket = async (): Promise<string> =>
    JSON.stringify(await page.evaluate(() => standIn.calls.filter(([name]) => name === 'print')))
  expect(await ticket()).toBe('[]')
  const finished = (orders: OrderRecord[]): OrderRecord[] =>
    orders.map((order) => ({ ...order, orderstatus: 'Completed' }))
  demo.disturb('checkout/checkLastOrder', { change: finished })
  await expect.poll(ticket).toContain('Léa')
  // Her session ends with it, and that of the next one goes on.
  await demo.wait('sessions/signout')
  await page.waitForTimeout(1000)
  // The order of the next one is as he has left it, and can leave.
  expect(
    await page.evaluate(() => [
      vimo.modules.cart.isEmpty(),
      vimo.datas.cart.anonymous?.firstname,
      vimo.datas.sendingOrder,
    ]),
  ).toEqual([false, 'Noé', false])
  expect(await page.locator('.modal.show').count()).toBe(0)
  expect(complaints).toEqual([])
})
