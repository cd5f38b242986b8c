import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openClient } from './harness'

const notice = (page: Page, name: string): Promise<void> => page.locator(`#systemMessages .${name}`).waitFor()
const session = (page: Page): Promise<string | undefined> =>
  page.evaluate(() => document.cookie.match(/sessionID=([^;]+)/)?.[1])

test('the page says how its connection is, and resumes its session after an outage and after a reload', async () => {
  const { page, demo } = await openClient()
  await notice(page, 'socketOnline')
  const first = await demo.wait('sessions/init')
  expect(first.datas).toMatchObject({ sessionid: null, siteID: 'demo', platform: 'web' })
  const id = await session(page)
  expect(id).toBe(first.session)

  const link = page.locator('.infoLink')
  expect(await link.getAttribute('class')).toContain('isOnline')
  const restarted = demo.restart(500)
  await notice(page, 'socketOffline')
  await page.evaluate('vimo.layout.nav._do()')
  expect(await link.getAttribute('class')).toContain('isOffline')
  expect(await page.locator('#systemMessages .socketOnline').isVisible()).toBe(false)
  await restarted
  await notice(page, 'socketOnline')
  await demo.wait('sessions/init', (start) => start.datas.sessionid === id)

  demo.received.length = 0
  await page.reload()
  await demo.wait('sessions/init', (start) => start.datas.sessionid === id)
})

test('a notice of the server keeps its formatting and the names of texts, and runs no script', async () => {
  const { page, demo } = await openClient()
  await page.waitForFunction('vimo.vars.svrPID')
  const message = '<b vimo-lang="system.close">-</b> <img src="x" onerror="document.title = 1"> <i>hot</i>'
  demo.control('toastr', { type: 'info', message })
  const text = page.locator('#toast-container .toast-message')
  expect(await text.innerHTML()).toBe('<b vimo-lang="system.close">Close</b> <img src="x"> <i>hot</i>')
})

test('a network that swallows web sockets delays the connection; a wrong clock is told over the page', async () => {
  const { page, demo } = await openClient()
  await notice(page, 'socketOnline')
  demo.clock = 10 * 60_000
  await page.routeWebSocket(/socket\.io/, () => {})
  await page.reload()
  await page.locator('#splashScreen .socketOffline').waitFor()
  await notice(page, 'adrift_alert')
  expect(await page.locator('.adrift_length').innerText()).toMatch(/^(10|9) Minute/)
})

test('pictures that got lost with the connection come back with it', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  let isLost = true
  await page.route(/content\/image|medias/, (route) => (isLost ? route.abort() : route.continue()))
  await page.goto(demo.url)
  const are = async (state: string): Promise<void> => {
    for (const place of ['.logo', '.dish'])
      await page.locator(`.welcomePage ${place} [data-image-loaded="${state}"]`).first().waitFor({ state: 'attached' })
  }
  await are('failed')
  isLost = false
  demo.cut()
  await are('loaded')
})
