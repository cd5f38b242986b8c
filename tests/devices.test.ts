import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const heard = (page: Page): Promise<string> => page.locator('#messages').innerText()

test('a listed host page follows the client and steers it; any other page hears nothing', async () => {
  const { page, demo } = await openClient({ path: 'host' })
  const messages = page.locator('#messages')
  await messages.getByText('"hashChanged"').first().waitFor()
  expect(await heard(page)).not.toContain('sessionid')
  await page.selectOption('[name=mode]', 'Carryout')
  await page.locator('[data-message="cart/mode"]').click()
  await messages.getByText('{"module":"cart","action":"mode","datas":{"mode":"Carryout"}}').waitFor()

  // The host page of another server frames the same client and is ready to talk to it.
  const { page: stranger } = await openClient({ path: 'host' })
  await stranger.route('**/host.js', async (route) => {
    const script = await (await route.fetch()).text()
    const body = script
      .replace('frame.src = page', `frame.src = '${demo.url}' + page`)
      .replace('allowedOrigins: [location.origin]', `allowedOrigins: ['${demo.url}']`)
    await route.fulfill({ body, contentType: 'text/javascript' })
  })
  // Where no header keeps such pages out, the client itself offers them a link in place of the shop.
  await stranger.route(`${demo.url}/**`, async (route) => {
    if (!route.request().isNavigationRequest()) return route.continue()
    const response = await route.fetch()
    await route.fulfill({ response, headers: { ...response.headers(), 'content-security-policy': '' } })
  })
  await stranger.reload()
  await stranger.frameLocator('iframe').locator('.openShop').waitFor()
  await stranger.waitForTimeout(500)
  expect(await heard(stranger)).toBe('')
})

test('a picture shows fields as the customer left them', async () => {
  const { page } = await openClient({ path: 'fields', isSeen: true })
  await page.locator('#everyField').waitFor()
  const fields = (text: string, box: string, first: string, second: string): string =>
    `<div><textarea>${text}</textarea><input type="checkbox"${box}>
      <select><option${first}>one</option><option${second}>two</option></select></div>`
  const pictures = await page.evaluate(
    async ([before, after]) => {
      const take = (html: string, change = (_place: HTMLElement): void => {}): Promise<string> => {
        const place = document.querySelector<HTMLElement>('#fieldsPage')!
        place.innerHTML = html
        change(place)
        return new Promise((resolve) =>
          vimo.functions.screenshot.get({ element: place.firstElementChild as HTMLElement }, ({ screenshot }) =>
            resolve(screenshot),
          ),
        )
      }
      const changed = await take(before!, (place) => {
        place.querySelector('textarea')!.value = 'No onions'
        place.querySelector('input')!.checked = true
        place.querySelector('select')!.value = 'two'
      })
      return [changed === (await take(after!)), changed === (await take(before!))]
    },
    [fields('', '', ' selected', ''), fields('No onions', ' checked', '', ' selected')],
  )
  expect(pictures).toEqual([true, false])
})

test('an error reaches the server with its picture, without what was typed into secret fields', async () => {
  const { page, demo } = await openClient({ path: 'fields', isSeen: true })
  await page.fill('[name="demo.password"]', 'hunter2222')
  await page.waitForFunction(() => 'trackJs' in window)
  await page.evaluate(() => {
    setTimeout(() => {
      throw new TypeError('a demo of an error')
    })
  })
  const report = await demo.wait('system/errorTracking/trackError')
  const picture = await demo.wait('system/errorTracking/sendScreenshot')
  const { cart, metadatas, payload } = report.datas as Record<string, Record<string, unknown>>
  expect(payload).toMatchObject({ message: 'a demo of an error' })
  expect(cart!.btnsCheck).toContain('no_branch_selected')
  expect(metadatas!.eventID).toBe(picture.datas.id)
  expect(picture.datas.screenshot).toMatch(/^data:image\/png;base64,/)
  expect(JSON.stringify(report.datas)).not.toContain('hunter2222')
  expect(await page.inputValue('[name="demo.password"]')).toBe('hunter2222')
})
