import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { startDemo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const shown = (page: Page, selector: string): Promise<void> => page.locator(selector).first().waitFor()
const goTo = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => {
    location.hash = hash
  }, `#!/${route}`)

test('the page of the address opens, in the language chosen, and back leads back', async () => {
  const { page, demo, complaints } = await openClient({
    path: '#!/changelog/0.0.1<b>x',
    // Sites that take guests begin with the sign-in page.
    prepare: ({ merchant }) => void Object.assign(merchant.options.menu!, { guestCheckout: { enabled: '0' } }),
    context: { viewport: { width: 390, height: 844 } },
  })
  await shown(page, '.well')
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  expect(await page.locator('.well').innerText()).toContain('Version 3.9.1')
  expect(await page.title()).toBe('3.9.1 - Changelog')
  await demo.wait('system/hashChanged')

  await page.locator('.language-nav > a').click()
  await page.locator('[vimo-lng-select="fr_CA"]').click()
  await shown(page, '.well :text("Version actuelle")')
  await page.locator('.navHome a').click()
  await shown(page, '.welcomePage')
  await page.evaluate(() => vimo.layout.nav._do())
  expect(await page.locator('.navHome.disabled, .navBack.disabled').count()).toBe(2)
  await goTo(page, 'privacy-policy-and-conditions-of-usage/usage')
  const read = async (language: string): Promise<void> => {
    await page.evaluate((choice) => vimo.functions.language.change(choice), language)
    await shown(page, `.privacy-policy-${language}`)
  }
  await read('fr_CA')
  await read('en_CA')
  // They have been there before: nobody needs the network for them.
  await page.route('**/privacy-policy/*', (route) => route.abort())
  await read('fr_CA')
  await page.locator('.navBack a').click()
  await shown(page, '.welcomePage')
  // A page that leads on to another one isn't in the way.
  await goTo(page, 'account/orderHistory')
  await page.waitForURL('**/#!/signin')
  await page.goBack()
  await shown(page, '.welcomePage')
  await page.reload()
  await shown(page, '.welcomePage :text("Bienvenue")')
  expect(complaints).toEqual([])
})

test('the first screen waits for nothing that it does without, and the server is reached before the system script', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  const reached = page.waitForEvent('websocket')
  await page.route('**/system/vimo-*.js', (route) => reached.then(() => route.continue()))
  const session = demo.hold('sessions/init')
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await page.goto(demo.url, { waitUntil: 'networkidle' })
  await demo.wait('sessions/init')
  expect(asked.filter((address) => /floating|bowser|fa-(solid|regular|brands)/.test(address))).toEqual([])
  expect(await page.locator('#splashScreen').isVisible()).toBe(true)
  session.release()
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await shown(page, '.welcomePage')
})

test('every address opens its screen', async () => {
  const { page, demo, complaints } = await openClient()
  await shown(page, '.welcomePage')
  const unavailable = new Set<string>()
  const visit = async (...routes: string[]): Promise<void> => {
    for (const route of routes) {
      // What the page before has left would pass for this one's.
      await page.evaluate(() => document.querySelector('.colwrapper')?.replaceChildren())
      await goTo(page, route)
      await page.waitForFunction(() => {
        const page = document.body.getAttribute('vimo-page-hash')
        return page === location.hash.replace('#!/', '') && document.querySelector('.colwrapper')?.textContent?.trim()
      })
      // A screen that is there may say that it knows no such product.
      if (await page.locator('.unavailableScreen .tryAgain').count()) unavailable.add(route)
    }
  }
  await visit(
    'changelog',
    'home',
    'bugs',
    'cart',
    'cart/selectAddress',
    'categories',
    'catering/list',
    'checkout',
    'guestSignup',
  )
  await visit('legal/refund-returns-and-delivery', 'politique-de-confidentialite-et-conditions-d-utilisation')
  await visit('product/x', 'productBuilder/x', 'signin', 'signup/address')
  const branch = Object.keys(demo.merchant.branches)[0]!
  await visit(`guestSelectBranch/${branch}/mode=Carryout&duetime=`)
  await page.evaluate((branch) => {
    vimo.datas.user = { id: '1', type: 'user', firstname: 'Ann', lastname: 'Lee', phone: '5145550101' }
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
  }, branch)
  await visit('account', 'account/orderHistory', 'account/nowhere', 'category/featured', 'subcategory/x', 'complements')
  unavailable.delete('subcategory/x')
  await visit('nowhere')
  expect([...unavailable]).toEqual(['nowhere'])
  expect(complaints).toEqual([])
})

test('a page that the connection has kept away opens at the next try', async () => {
  const { page } = await openClient()
  await shown(page, '.welcomePage')
  let giveUp = (): void => {}
  const tried = new Promise<void>((resolve) => {
    giveUp = resolve
  })
  await page.route('**/infos-*', (route) => tried.then(() => route.abort()))
  await goTo(page, 'changelog')
  // Meanwhile the former page doesn't stand under the new address.
  await page.locator('.welcomePage').waitFor({ state: 'detached' })
  giveUp()
  await shown(page, '.unavailableScreen')
  await page.unroute('**/infos-*')
  // On a busy machine it has opened by itself by then.
  await page
    .locator('.tryAgain')
    .click({ timeout: 1500 })
    .catch(() => {})
  await shown(page, '.well')
})

test('parameters of the hosting page choose branch, mode and language before the first screen', async () => {
  const { page, demo } = await openClient()
  const branch = Object.keys(demo.merchant.branches)[0]!
  await page.goto(`${demo.url}/?branch=${branch}&mode=Carryout&duetime=99999&lang=fr_CA`)
  await shown(page, '#productsPage h1:has-text("Nos produits vedettes")')
  const cart = await page.evaluate(() => {
    const { branch, mode, duetime } = vimo.datas.cart
    return { branch, mode, duetime }
  })
  // A time that there isn't is none.
  expect(cart).toEqual({ branch, mode: 'Carryout', duetime: 'asap' })

  // Whoever loads the page again keeps what he has chosen since.
  const other = Object.keys(demo.merchant.branches)[1]!
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Delivery' })
    vimo.modules.cart.saveNow()
    vimo.functions.language.change('en_CA')
  }, other)
  await page.reload()
  await shown(page, '#productsPage h1:has-text("Our featured products")')
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch: other, mode: 'Delivery' })
  // Nor does the link's branch come back once he has given up his own.
  await page.evaluate(() => {
    vimo.modules.branchs.changeBranch()
    vimo.modules.cart.saveNow()
  })
  await page.reload()
  await page.locator('#Footer').waitFor()
  expect(await page.evaluate(() => [vimo.datas.cart.branch, location.search])).toEqual([null, '?lang=fr_CA'])
})

test('a newer phone app can be put off; a mandatory one holds the start', async () => {
  const demo = await startDemo({ dist: inject('dist') })
  const publish = (mandatory: string[]): void => {
    const android = { status: { version: '9.1.0', mandatory }, url: 'https://example.com/app' }
    demo.merchant.options.mobileApps = { platforms: { android } }
  }
  publish(['3.0.0'])
  const { page } = await openClient({ setting: 'phone', demo })
  await page.locator('#newVersionAvailable .optionnalUpdate').waitFor()
  expect(await page.locator('.welcomePage').count()).toBe(0)
  await page.locator('#newVersionAvailable .dismissBtn').click()
  await shown(page, '.welcomePage')

  publish(['9.0.0'])
  await page.reload()
  await page.locator('#newVersionAvailable .mandatoryUpdate').waitFor()
  expect(await page.locator('#newVersionAvailable .dismissBtn').isVisible()).toBe(false)
  await page.waitForTimeout(300)
  expect(await page.locator('.welcomePage').count()).toBe(0)
})
