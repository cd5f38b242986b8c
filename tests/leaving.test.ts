import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Cart } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

/** A merchant's header that greets the customer, and tells where his order goes. */
const greeting = `
  template._customLoaded = true
  const own = template.system.base.customHeader
  own.selectedAddressInfo = () => '{{{address}}}'
  own.base = () => '<div id="customHeader"><p class="userSign">' + own.signedOutCustomer() + '</p><p class="address"></p></div>'`

const sessionOf = (page: Page): Promise<string> => page.evaluate(() => vimo.vars.sessionID!)
const customer = (page: Page): Promise<string> => page.evaluate(() => vimo.datas.user?.email ?? '')

test('whoever signs out on a dead link stays signed out, and takes his requests along', async () => {
  const { page, demo } = await openClient()
  await signIn(page)
  const session = await sessionOf(page)
  demo.network.swallow()
  await page.evaluate(() => {
    const account = { phone: '5145550199' }
    const done = (): void => void (document.title = 'done')
    vimo._emit({ module: 'account', action: 'editAccount', datas: { account }, cback: done })
    vimo._signOut()
  })
  expect(await page.evaluate(() => Object.values(localStorage).join() + document.cookie)).not.toContain(session)
  demo.received.length = 0
  demo.network.pass()
  await demo.wait('sessions/signout', (one) => one.session === session)
  await demo.wait('sessions/init', (one) => !one.datas.sessionid)
  await signIn(page, 'alex')
  const next = await sessionOf(page)
  expect(next).not.toBe(session)
  // What a request without an answer does some seconds after each connection.
  await page.evaluate(() => vimo._socket.callBacks.resendAll())
  await page.waitForTimeout(500)
  expect(demo.received.filter(({ name }) => name === 'account/editAccount')).toEqual([])
  expect(await page.title()).not.toBe('done')
  expect(await customer(page)).toBe('alex@example.com')
})

test('answers that come after the customer has left sign nobody in', async () => {
  const { page, demo } = await openClient({ setting: 'kiosk' })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  const signins = demo.hold('signin/signin')
  await page.evaluate(() => {
    location.hash = '#!/changelog'
    const datas = { email: 'camille@example.com', password: 'tisonnelle' }
    vimo._emit({ module: 'signin', action: 'signin', datas })
  })
  await demo.wait('signin/signin')
  await page.evaluate(() => vimo.modules.sessions.inactivityTimer._do())
  await page.waitForTimeout(300)
  signins.release()
  await page.waitForTimeout(500)
  expect(await customer(page)).toBe('')

  await page.goto(demo.url)
  await signIn(page)
  const starts = demo.hold('sessions/init')
  demo.cut()
  await expect.poll(() => starts.waiting).toBe(1)
  await page.evaluate(() => vimo._signOut())
  await expect.poll(() => starts.waiting).toBe(2)
  starts.release('reversed')
  await page.waitForTimeout(500)
  expect(await customer(page)).toBe('')
})

test("a product that is still on its way goes into nobody else's cart", async () => {
  const { page, demo } = await openClient({ setting: 'staging' })
  await signIn(page)
  const [branch] = Object.keys(demo.merchant.branches)
  const [product] = Object.keys(demo.merchant.products)
  const products = demo.hold('products/getProduct')
  await page.evaluate(
    ([branch, id]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      const { addToCart } = vimo.modules.products
      addToCart.build.item({ id, cback: (item) => addToCart.isListed(item) })
    },
    [branch!, product!] as const,
  )
  await demo.wait('products/getProduct')
  await page.evaluate(() => vimo._signOut())
  products.release()
  await page.waitForFunction((id) => typeof vimo.datas.products[id] === 'object', product!)
  await page.waitForTimeout(500)
  expect(await page.evaluate(() => vimo.modules.cart.isEmpty())).toBe(true)
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch: null, duetime: null })
})

test('the session of a guest ends with the page, that of a kiosk customer too', async () => {
  const { page, demo } = await openClient()
  await page.waitForFunction('globalThis.vimo?.vars?.sessionID && vimo.datas.siteInfos')
  const session = await sessionOf(page)
  await page.evaluate(() => {
    Object.assign(vimo.datas.cart, { guest: true } satisfies Partial<Cart>)
    vimo.modules.cart.saveNow()
  })
  demo.received.length = 0
  await page.reload()
  const start = await demo.wait('sessions/init')
  expect(start.cookies).not.toContain(session)
  await signIn(page)
  const next = await sessionOf(page)
  // A guest goes on with his order in another tab.
  await page.evaluate(() => {
    Object.assign(vimo.datas.cart, { guest: true } satisfies Partial<Cart>)
    vimo.modules.cart.saveNow()
  })
  await page.reload()
  await page.waitForFunction(() => vimo.datas.user?.firstname === 'Camille')
  expect(await sessionOf(page)).toBe(next)
  demo.received.length = 0
  await page.goto(`${demo.url}/kiosk`)
  // The page that he leaves may still speak.
  const kiosk = await demo.wait('sessions/init', ({ request }) => Boolean(request.kiosk))
  expect(kiosk.cookies).not.toContain(next)
})

test('a session that has expired in an outage leaves nothing of its customer on the page', async () => {
  const { page, demo } = await openClient()
  await page.route('**/template-custom.min.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: greeting }),
  )
  await page.reload()
  const header = page.locator('#customHeader .userSign')
  await header.getByText('SIGN IN').waitFor()
  await signIn(page)
  await header.getByText('Camille Tremblay').waitFor()
  // The header greets him after a reload too.
  await page.reload()
  await header.getByText('Camille Tremblay').waitFor()
  await page.waitForFunction(() => vimo.datas.user?.addresses)
  await page.evaluate(() => {
    vimo.datas.cart.userAddress = Object.keys(vimo.datas.user!.addresses!)[0]!
    delete vimo.datas.user!.phone
    delete vimo.datas.user!.mobile
    vimo.modules.account.checkPhone()
  })
  await page.locator('.noValidPhoneFound').waitFor()
  const [branch] = Object.keys(demo.merchant.branches)
  const [product] = Object.keys(demo.merchant.products)
  await page.evaluate(
    ([branch, id]) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Delivery', duetime: 'asap' })
      location.hash = `#!/product/${id}`
    },
    [branch, product] as const,
  )
  await page.locator('.productPage').waitFor()
  const address = page.locator('#customHeader .address')
  await expect.poll(() => address.innerText()).toContain('rue Fabre')
  const side = page.locator('#Pane-Sidebar')
  await side.getByText('rue Fabre').waitFor()
  demo.disturb('sessions/init', { reply: { sessionid: 'another', signedIn: false } })
  demo.cut()
  await header.getByText('SIGN IN').waitFor()
  expect(await address.innerText()).toBe('')
  await page.evaluate(() => (location.hash = '#!/changelog'))
  await page.waitForTimeout(500)
  expect(await side.innerText()).not.toMatch(/Camille|rue Fabre/)
  await page.evaluate(() => history.back())
  expect(await page.locator('.noValidPhoneFound').count()).toBe(0)
  await page.locator('.productPage').waitFor()
  expect(await page.evaluate(() => vimo.datas.cart.userAddress)).toBeNull()
})

test('who signs in again beside another tab stays signed in', async () => {
  const { page, demo } = await openClient()
  await signIn(page)
  const other = await page.context().newPage()
  await other.goto(demo.url)
  await other.waitForFunction(() => vimo.datas.user?.id)
  await page.evaluate(() => vimo._signOut())
  await other.waitForFunction('globalThis.vimo?.datas?.user && !vimo.datas.user.id')
  await signIn(page, 'alex')
  await page.reload()
  await page.waitForFunction(() => vimo.datas.user)
  expect(await customer(page)).toBe('alex@example.com')
})

test("an administrator's switches go with him", async () => {
  const { page } = await openClient()
  await signIn(page, 'staff')
  const turnOn = (): Promise<void> =>
    page.evaluate(() => {
      vimo.devOpts = { products: { disable_client_cache: '1' } }
      vimo.modules.system.developper.save()
    })
  const isOn = (): Promise<boolean> => page.evaluate(() => document.body.matches('.devToolsEnabled'))
  await turnOn()
  await page.reload()
  await page.waitForFunction(() => vimo.datas.user?.id)
  expect(await isOn()).toBe(true)
  await page.evaluate(() => vimo._signOut())
  expect(await isOn()).toBe(false)
  // A step to the next page would break off the reload.
  await page.waitForURL('**/#!/signin')
  await turnOn()
  await page.reload()
  await page.waitForFunction(() => vimo.datas.user)
  expect(await isOn()).toBe(false)
})

test('a page that the browser brings back knows what has happened on another one', async () => {
  const { page } = await openClient()
  await page.waitForFunction(() => vimo.vars.sessionID)
  /** The customer leaves the page, does something elsewhere and goes back. */
  const comeBack = (key?: string): Promise<void> =>
    page.evaluate((key) => {
      Object.assign(globalThis, { isSame: true })
      dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
      if (key) vimo.storage.setItem(`vimo.${vimo.cfg.site.id}.${key}`, '{}')
      dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
    }, key)
  await comeBack()
  await page.waitForTimeout(300)
  expect(await page.evaluate('isSame')).toBe(true)
  for (const key of ['cart', 'sessionid']) {
    await comeBack(key)
    await page.waitForFunction("typeof isSame === 'undefined' && globalThis.vimo?.vars?.sessionID")
  }
})

test('the way back closes a dialog, then leads to the page before; a closed dialog costs no step', async () => {
  const { page } = await openClient()
  await page.locator('.welcomePage').waitFor()
  const go = (hash: string): Promise<void> => page.evaluate((hash) => void (location.hash = hash), hash)
  const open = async (): Promise<void> => {
    // A browser passes over entries of its history that no tap has led to.
    await page.locator('.well').click()
    await page.evaluate(() => vimo.modules.branchs.businessHoursModal({ mode: 'Carryout' }))
    await page.locator('#openHours.show').waitFor()
  }
  await go('#!/changelog')
  await page.locator('.well').waitFor()
  await open()
  await page.goBack()
  await page.locator('#openHours').waitFor({ state: 'hidden' })
  expect(page.url()).toContain('#!/changelog')
  await open()
  await page.keyboard.press('Escape')
  await page.locator('#openHours').waitFor({ state: 'hidden' })
  await page.goBack()
  await page.locator('.welcomePage').waitFor()
})
