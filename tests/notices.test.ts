import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const hour = 3_600_000
const at = (hours: number): string => new Date(Date.now() + hours * hour).toISOString()

test("the server's messages stand as banners while their window is open, and tell more on request", async () => {
  const { page, demo, complaints } = await openClient()
  await page.locator('#Footer').waitFor()
  const messages = {
    'works-1': {
      showDate: at(-1),
      date_from: at(2),
      date_to: at(3),
      icon: 'wrench',
      color: 'warning',
      dismissable: true,
      info: { en_CA: 'Maintenance tonight', fr_CA: 'Entretien ce soir' },
      message: { en_CA: 'We are <b>back</b> at nine.<img src="data:," onerror="window.harm=1">' },
    },
    tomorrow: { showDate: at(24), date_to: at(25), info: 'Not yet' },
    french: { conditions: { values: [{ variable: 'vimo.cfg.language', mustContain: '^fr' }] }, info: 'Bonjour' },
  }
  demo.control('messages', messages)
  const banners = page.locator('#systemMessages .dynamicSystemMessages .message')
  await banners.first().waitFor()
  expect(await banners.count()).toBe(1)
  await banners.getByText('Maintenance tonight').click()
  const dialog = page.locator('.modal.systemMessageModal')
  await dialog.getByText('We are back at nine.').waitFor()
  await dialog.locator('b', { hasText: 'back' }).waitFor()
  expect(await page.evaluate(() => (globalThis as { harm?: 1 }).harm)).toBeUndefined()
  await dialog.locator('.close').click()
  await dialog.waitFor({ state: 'hidden' })

  await banners.locator('.close').click()
  await banners.waitFor({ state: 'hidden' })
  await page.evaluate(() => vimo.layout.messages.process())
  expect(await banners.isVisible()).toBe(false)
  demo.control('messages', messages)
  await banners.waitFor()
  // What the server names no longer is over.
  demo.control('messages', { party: { info: 'Live jazz' } })
  await banners.getByText('Live jazz').waitFor()
  expect(await banners.count()).toBe(1)
  demo.control('messages', {})
  await banners.waitFor({ state: 'detached' })
  expect(complaints).toEqual([])
})

test('a downtime covers the page for customers, gives way to staff and ends by itself', async () => {
  const { page, demo, complaints } = await openClient()
  await page.locator('#Footer').waitFor()
  const locales = { en_CA: { description: 'Back on <i>Monday</i>.' } }
  demo.merchant.downtimes = [{ date_start: at(-1), date_end: at(1), type: 'holiday', locales }]
  demo.push('downtime/getDowntimes', demo.merchant.downtimes)
  const dialog = page.locator('#downtimeModal')
  await dialog.getByText('Online ordering is currently disabled.').waitFor()
  await dialog.locator('i', { hasText: 'Monday' }).waitFor()
  await page.keyboard.press('Escape')
  await page.mouse.click(5, 300)
  await page.evaluate(() => $('#downtimeModal').modal('hide'))
  // Nor does a product that comes late and still goes into the cart, which closes the form that it was chosen in.
  await page.evaluate(
    ([branch, id]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      const { addToCart } = vimo.modules.products
      return new Promise<void>((done) => addToCart.build.item({ id, cback: (item) => addToCart.isListed(item, done) }))
    },
    [branchId('plateau'), productId('lemonade')] as const,
  )
  await page.waitForTimeout(1200)
  expect(await dialog.isVisible()).toBe(true)

  await dialog.locator('.overrideMaintenanceModal').click()
  await dialog.locator('[name="signin.email"]').fill('staff@example.com')
  // Over a new connection everything is told anew. What somebody types stays.
  demo.received.length = 0
  demo.cut()
  await demo.wait('sessions/init')
  await page.waitForTimeout(300)
  await dialog.locator('[name="signin.password"]').fill('wrong')
  await page.keyboard.press('Enter')
  const request = await demo.wait('signin/signinMaintOverride')
  expect(request.datas).toEqual({ email: 'staff@example.com', password: 'wrong' })
  demo.push('downtime/signinMaintOverride', { result: 'No <b>way</b>', user: { id: 'x', type: 'admin' } })
  await dialog.getByText('No <b>way</b>').waitFor()
  expect(await page.evaluate(() => vimo.datas.user?.type)).toBeUndefined()

  // Somebody who is no administrator signs in, but waits like everybody else.
  demo.push('downtime/signinMaintOverride', { result: 'success', user: { id: 'y', firstname: 'Bo' } })
  await page.waitForFunction(() => vimo.datas.user?.id === 'y')
  expect(await dialog.isVisible()).toBe(true)
  demo.push('downtime/signinMaintOverride', { result: 'success', user: { id: 'x', type: 'admin', firstname: 'Ada' } })
  await dialog.waitFor({ state: 'detached' })
  const notice = page.locator('#systemMessages .staticMsg.downtime')
  await notice.waitFor()
  await page.evaluate(() => {
    vimo.datas.user = {}
    vimo.modules.downtime.check()
  })
  await dialog.waitFor()
  expect(await notice.count()).toBe(0)

  demo.push('downtime/getDowntimes', [])
  await dialog.waitFor({ state: 'detached' })
  expect(await page.locator('.modal-backdrop').count()).toBe(0)
  expect(complaints).toEqual([])
})

test('open catering quotations are told above the page, and forgotten with their customer', async () => {
  const { page, demo, complaints } = await openClient()
  await page.locator('#Footer').waitFor()
  const quote = { date: at(-1), duedate: '2030-01-09 12:00', status: 'pendingApproval', remark: '', branchid: '' }
  const told = page.locator('#systemMessages .pendingQuotes')
  demo.push('cart/catering/getPendingQuotes', [
    { ...quote, id: 'a' },
    { ...quote, id: 'b' },
  ])
  await told.getByText('2 pending catering quotations').waitFor()
  demo.push('cart/catering/quoteClosed', { id: 'b' })
  await told.getByText('1 pending catering quotation.').waitFor()
  demo.push('cart/catering/quoteStatusUpdate', { id: 'a', status: 'pendingClientInput' })
  await page.locator('.toast').waitFor()
  await page.evaluate(() => vimo._signOut())
  expect(await page.locator('.toast').count()).toBe(0)
  await told.waitFor({ state: 'hidden' })
  expect(complaints).toEqual([])
})

/** Buttons and amounts that a notice or the way to the top covers. */
const covered = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const isSeen = (element: Element): boolean =>
      element.checkVisibility({ opacityProperty: true, visibilityProperty: true })
    const ground = document.querySelector('.modal.show') ?? document
    const others = [...ground.querySelectorAll('.btn, button, .amount, [vimo-lang-price]')].filter(isSeen)
    return [...document.querySelectorAll('.toast, .socketOnline, #toTop')].filter(isSeen).flatMap((notice) => {
      const own = notice.getBoundingClientRect()
      const isUnder = (one: Element): boolean => {
        const { left, right, top, bottom, width } = one.getBoundingClientRect()
        return width > 0 && left < own.right && own.left < right && top < own.bottom && own.top < bottom
      }
      const under = others.filter((one) => !one.closest('#toast-container, #toTop') && isUnder(one))
      return under.map((one) => `${notice.className} over ${one.className}`)
    })
  })

test('on a phone notices come to rest where they cover no button and no amount, in a list and in a dialog', async () => {
  const { page, complaints } = await openClient({
    context: { viewport: { width: 390, height: 844 }, hasTouch: true, reducedMotion: 'reduce' },
    path: `?branch=${branchId('plateau')}&mode=Carryout&duetime=asap#!/category/featured`,
    isSeen: true,
  })
  await page.locator('.addFromList').first().waitFor()
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  const text = 'A notice of the usual length, which says in two lines what has happened'
  await page.evaluate((words) => vimo.toastr('error', words), text)
  for (const top of [0, 130, 260, 390]) {
    await page.evaluate((place) => scrollTo({ top: place, behavior: 'instant' }), top)
    await expect.poll(() => covered(page)).toEqual([])
  }
  // The page has just moved: the notice looks for its place once more, and rests.
  await page.waitForTimeout(500)
  const places = await page.evaluate(async () => {
    const seen = new Set<number>()
    for (const end = performance.now() + 1000; performance.now() < end; ) {
      await new Promise(requestAnimationFrame)
      seen.add(document.querySelector('.toast')!.getBoundingClientRect().top)
    }
    return seen.size
  })
  expect(places).toBe(1)
  await page.evaluate(() => scrollTo({ top: 0, behavior: 'instant' }))
  await page.locator('.addFromList').first().tap()
  await page.locator('.modal.show .addFromModal').waitFor()
  await page.evaluate((words) => vimo.toastr('info', words), text)
  await expect.poll(() => covered(page)).toEqual([])
  expect(complaints).toEqual([])
})
