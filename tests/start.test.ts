import { expect, inject, test } from 'vitest'
import { productId } from '../demo/merchant/menu/card'
import { startDemo } from '../demo/server'
import type { Cart } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

test.each(['web', 'phone', 'kiosk'] as const)('the page starts as %s and shows its first screen', async (setting) => {
  const { page, complaints } = await openClient({ setting })
  await page.locator('#Footer').waitFor()
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  expect(await page.evaluate(() => vimo.vars.modes)).toEqual(['Delivery', 'Carryout', 'Inhouse', 'Catering'])
  expect(await page.locator('html').getAttribute('vimo-app-type')).toBe(setting === 'kiosk' ? 'kiosk' : null)
  // In the middle of an order it may load anew, with all files at hand.
  await page.evaluate(() => void (location.hash = '#!/cart'))
  await page.locator('#fullCart').waitFor()
  await page.reload()
  await page.locator('#fullCart').waitFor()
  expect(complaints).toEqual([])
})

test('a reload brings cart, language and session back, an order at a table without its place', async () => {
  const { page, demo } = await openClient()
  await page.locator('#Footer').waitFor()
  const [branch] = Object.keys(demo.merchant.branches)
  const store = (cart: Partial<Cart>): Promise<void> =>
    page.evaluate((fields) => {
      Object.assign(vimo.datas.cart, fields)
      vimo.modules.cart.saveNow()
    }, cart as object)
  const state = (): Promise<unknown[]> =>
    page.evaluate(() => {
      const { mode, branch, duetime, customers } = vimo.datas.cart
      return [mode, branch, duetime, customers.length, vimo.cfg.language]
    })
  const customers = [
    { crow: 0, items: [] },
    { crow: 1, items: [] },
  ]
  await page.evaluate(() => vimo.functions.language.change('fr_CA'))
  const session = await page.evaluate(() => vimo.vars.sessionID)
  await store({ mode: 'Carryout', branch, duetime: 'asap', customers })
  await page.reload()
  expect(await state()).toEqual(['Carryout', branch, 'asap', 2, 'fr_CA'])
  expect(await page.evaluate(() => vimo.vars.sessionID)).toBe(session)

  const pizza = { id: productId('margherita-md'), qty: 1 }
  await store({ mode: 'Inhouse', customers: [{ crow: 0, items: [pizza] }, customers[1]!] } as Partial<Cart>)
  await page.evaluate(() => (location.hash = '#!/cart'))
  await page.reload()
  expect(await state()).toEqual([null, null, null, 2, 'fr_CA'])
  // His cart tells what it lacks, and leads there.
  await page.locator('.whyCartBlocked .changeBranch').click()
  await page.waitForURL(({ hash }) => hash !== '#!/cart')
  await store({ customers })

  // A guest's session ends with the page, the one after it doesn't.
  const sessionID = (): Promise<string | null> => page.evaluate(() => vimo.vars.sessionID)
  await store({ guest: true } as Partial<Cart>)
  await page.reload()
  await page.waitForFunction(() => vimo.vars.sessionID)
  const next = await sessionID()
  expect(next).not.toBe(session)
  await page.reload()
  expect(await sessionID()).toBe(next)

  // The kiosk next to it, on the same site, starts with nothing of this.
  await store({ mode: 'Carryout', branch })
  await page.goto(`${demo.url}/kiosk`)
  expect(await state()).toEqual([null, null, null, 1, 'fr_CA'])
})

test('an address that names a product keeps branch, mode and due time over the load of the whole page', async () => {
  const demo = await startDemo({ dist: inject('dist') })
  const branch = Object.values(demo.merchant.branches).find(
    ({ configs }) => configs?.modes?.Carryout?.enabled === 'true',
  )!
  const path = `demo?branch=${branch.id}&mode=Carryout&duetime=1439&product=x1`
  const { page } = await openClient({ demo, path })
  await page.waitForURL(`${demo.url}/demo#!/product/x1`)
  await page.locator('#Footer').waitFor()
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({
    branch: branch.id,
    mode: 'Carryout',
    duetime: '1439',
  })
})

test('texts, styles and data sets that fail are asked for again until they are there', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  const asked: Record<string, number> = {}
  const styles = (await (await page.request.get(demo.url)).text()).match(/system\/vimo-[\w-]+\.css/g)
  const files = new Set(['system/locales.js', 'datasets/states_US.json', ...styles!])
  for (const file of files)
    await page.route(`**/${file}`, (route) => {
      asked[file] = (asked[file] ?? 0) + 1
      return asked[file] < 3 ? route.fulfill({ status: 503 }) : route.continue()
    })
  // The page begins with the texts of its first screens. Without them, all have to come first.
  await page.route('**/system/texts-*', (route) => route.fulfill({ status: 503 }))
  await page.goto(demo.url)
  await page.getByText('Welcome to Tisonnelle').waitFor()
  expect(await page.evaluate(() => Object.keys(vimo.datas.states.US ?? {}).length)).toBeGreaterThan(49)
  await expect.poll(() => asked).toEqual(Object.fromEntries([...files].map((file) => [file, 3])))
  await expect.poll(() => page.evaluate(() => getComputedStyle(document.body).margin)).toBe('0px')
})

test('a data set and a session that never come are asked for again, and the customer is told', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  let asked = 0
  await page.route('**/datasets/countries.json', (route) => (asked++ ? route.continue() : undefined))
  demo.disturb('sessions/init', { drop: true, times: 1 })
  // The page starts with the next session, and has nothing to tell any more.
  const sessions = demo.hold('sessions/init')
  await page.clock.install()
  await page.goto(demo.url)
  await demo.wait('sessions/init')
  await page.clock.fastForward(10_000)
  await page.getByText('This is taking longer than usual').waitFor()
  sessions.release()
  await page.clock.fastForward(1000)
  await page.getByText('Welcome to Tisonnelle').waitFor()
})

test('the session opens before the system script runs, once, and by the server’s clock', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  let arrive = (): void => {}
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve
  })
  const reached = page.waitForEvent('websocket')
  await page.route('**/system/vimo-*.js', (route) => reached.then(() => route.continue()))
  // The system script waits for the texts.
  await page.route('**/system/texts-*', (route) => arrived.then(() => route.continue()))
  const visited = page.goto(demo.url)
  const { session } = await demo.wait('sessions/init')
  await page.waitForTimeout(2000)
  arrive()
  await visited
  await page.getByText('Welcome to Tisonnelle').waitFor()
  expect(await page.evaluate(() => [vimo.vars.sessionID, Math.abs(vimo.system.adrift._diffms) < 1000])).toEqual([
    session,
    true,
  ])
  expect(demo.received.filter(({ name }) => name === 'sessions/init')).toHaveLength(1)
})

test.each(['vimo', 'start'])('a page that has lost its %s script loads anew', async (file) => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  let asked = 0
  await page.route(`**/system/${file}-*.js`, (route) => (asked++ ? route.continue() : route.abort()))
  await page.clock.install()
  await page.goto(demo.url)
  await page.clock.fastForward(10_000)
  await page.getByText('Welcome to Tisonnelle').waitFor()
})

test('a page that shows in spite of a lost file stays with its customer', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  await page.clock.install()
  await page.goto(demo.url)
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  let loads = 0
  page.on('domcontentloaded', () => void loads++)
  await page.evaluate(
    () =>
      new Promise((resolve) => {
        const link = Object.assign(document.createElement('link'), { rel: 'modulepreload', href: '/nowhere.js' })
        link.onerror = resolve
        document.head.append(link)
      }),
  )
  await page.clock.fastForward(10_000)
  await page.waitForTimeout(300)
  expect(loads).toBe(0)
})

test('a first file that neither comes nor fails is asked for by a new load of the page', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  await page.clock.install()
  for (const file of ['cfg.js', 'vimo-*.css', 'client-*.js', 'start-*.js']) {
    let asked = 0
    await page.route(`**/system/${file}`, (route) => (asked++ ? route.continue() : undefined))
    await page.goto(demo.url, { waitUntil: 'commit' })
    await expect.poll(() => asked).toBeGreaterThan(0)
    await page.clock.fastForward(30_000)
    await page.getByText('Welcome to Tisonnelle').waitFor()
    await page.goto('about:blank')
  }
})

test('a page whose files have gone with an update of the site offers to load anew', async () => {
  const { page } = await openClient()
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.route('**/system/*.js', (route) => route.fulfill({ status: 404 }))
  await page.evaluate(() => vimo.modules.products.legend())
  const offer = page.locator('.systemUpdateCompleted button')
  await offer.waitFor()
  await page.unroute('**/system/*.js')
  await Promise.all([page.waitForEvent('load'), offer.click()])
  await page.getByText('Welcome to Tisonnelle').waitFor()
})

test('records with gaps and a browser that keeps nothing stop neither the start nor the messages that can be read', async () => {
  const { page, demo, complaints } = await openClient({
    prepare: ({ merchant }) => void Object.assign(merchant, { branches: null, downtimes: [null] }),
  })
  await page.addInitScript(() => {
    const refuse = (): never => {
      throw new DOMException('Refused', 'SecurityError')
    }
    Object.defineProperty(document, 'cookie', { set: refuse })
    for (const store of ['localStorage', 'sessionStorage', 'indexedDB'])
      Object.defineProperty(globalThis, store, { get: refuse })
  })
  await page.route('**/system/cfg.js', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: `${await response.text()}\ndelete cfg.supportedLanguages.system` })
  })
  await page.reload()
  await page.getByText('Welcome to Tisonnelle').waitFor()
  expect(complaints).toEqual([])
  demo.control('messages', { broken: null as never, good: { info: 'Closed on Monday' } })
  await page.getByText('Closed on Monday').waitFor()
})

test('the production build logs with the function, file and line that wrote', async () => {
  const { page } = await openClient({ path: 'favicon.ico' })
  const lines: string[] = []
  page.on('console', (entry) => lines.push(entry.text()))
  await page.goto(page.url().replace('favicon.ico', ''))
  await expect
    .poll(() => lines.find((one) => one.includes('Socket connection successful.')))
    .toMatch(/^\[\d{4}-\d\d-\d\dT[\d:.]+Z\] \[LOG\] - Socket connection successful\. {2}\| \w+ @ socket\.ts:\d+$/)
})
