import { expect, test } from 'vitest'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const english = '[vimo-lng-select="en_CA"]'

test('the chosen language shows at once, survives a reload and reaches the server for a signed-in customer', async () => {
  const { page, demo } = await openClient()
  // She has chosen French before.
  await signIn(page)
  await page.locator('.language-nav > a', { hasText: 'Français' }).click()
  await page.locator(english).waitFor()
  // Records that change nothing in the bar leave its menu open.
  await page.evaluate(() => vimo.layout.nav._do())
  await page.locator(english).click()
  const chosen = page.locator('.language-nav > a', { hasText: 'English' })
  await chosen.waitFor()
  const request = await demo.wait('account/setLanguage')
  expect(request.datas).toBe('en_CA')
  await page.reload()
  await chosen.waitFor()
  expect(await page.locator('html').getAttribute('lang')).toBe('en')
})

test('the first screens lack no text before those of all others have come; another language comes with them', async () => {
  const { page, demo, complaints } = await openClient({ path: 'favicon.ico' })
  let release = (): void => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  await page.route('**/system/locales.js', (route) => released.then(() => route.continue()))
  const speechless = (): Promise<string[]> =>
    page.evaluate(() =>
      [...document.querySelectorAll('[vimo-lang]:not([vimo-lang^="vimo."])')]
        .filter((element) => element.checkVisibility() && !element.matches('input, select') && !element.textContent)
        .map((element) => element.getAttribute('vimo-lang')!),
    )
  // The browser counts the page as loaded only once the texts have come, too.
  await page.goto(demo.url, { waitUntil: 'commit' })
  await page.locator('.welcomePage').waitFor()
  // The page is whole once it is no longer covered.
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  expect(await speechless()).toEqual([])
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
    location.hash = '#!/category/featured'
  }, Object.keys(demo.merchant.branches)[0]!)
  await page.locator('.ItemContainer').first().waitFor()
  expect(await speechless()).toEqual([])
  await page.evaluate(() => vimo.functions.language.change('fr_CA'))
  release()
  await page.locator('.guestAccount-nav', { hasText: 'Se connecter' }).waitFor()
  // How long a dish takes is no time of day, as the hours beside it are.
  await page.locator('#Pane-Sidebar', { hasText: 'Horaire complet' }).waitFor()
  await page.evaluate(() => vimo.functions.language.change('en_CA'))
  expect(await page.locator('.PreparationTime span').first().innerText()).toBe('Preparation: 4 min')

  // The promotions are in the menu, but no part of its first screens.
  await page.evaluate(() => vimo.modules.cart.saveNow())
  await page.route('**/system/locales.js', (route) => setTimeout(() => route.continue(), 1000))
  await page.goto('about:blank')
  const [promotion] = Object.keys(demo.merchant.promotions)
  await page.goto(`${demo.url}/#!/category/promos/${promotion}`, { waitUntil: 'commit' })
  await page.locator('[vimo-lang="promos.info.modes.Carryout"]').first().waitFor()
  expect(await speechless()).toEqual([])
  expect(complaints).toEqual([])
})

test('the keyboard alone changes the language and the page, on a phone too, and goes on where the customer is', async () => {
  const { page } = await openClient({ context: { viewport: { width: 390, height: 844 } } })
  const menu = page.getByRole('button', { name: 'English (Canada)' })
  await menu.press('Space')
  await page.getByRole('link', { name: 'English (Canada)' }).waitFor()
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await page.keyboard.press(key)
  const focused = page.locator(':focus')
  await expect.poll(() => focused.innerText()).toBe('Français (Canada)')
  await page.getByRole('link', { name: 'Signaler un problème' }).press('Enter')
  await expect.poll(() => focused.evaluate((element) => !!element.closest('main'))).toBe(true)
})

test('markup from outside keeps its formatting and loses what could act', async () => {
  const { page, complaints } = await openClient()
  await page.locator('.language-nav').waitFor()
  const shown = await page.evaluate(async () => {
    const note = `<b style="color: red">Hot</b> <a href="javascript:alert(1)" target="_blank">a</a>
      <a href="#!/home">b</a><img src="data:," onerror="globalThis.attacked = 1"><script>globalThis.attacked = 1</script>
      <form action="/steal"><input name="card"></form><iframe src="/"></iframe><svg onload="globalThis.attacked = 1"></svg>`
    Object.assign(vimo.datas.products, { hot: { id: 'hot', note: { en_CA: note.replace(/\s+/g, ' ') } } })
    const element = document.createElement('p')
    element.setAttribute('vimo-lang', 'vimo.datas.products.hot.note')
    document.body.append(element)
    vimo.functions.language.parseLocales(element)
    const first = element.innerHTML
    while (!element.querySelector('b')) await new Promise((resolve) => setTimeout(resolve, 20))
    return { first, cleaned: element.innerHTML, attacked: 'attacked' in globalThis }
  })
  expect(shown.first).not.toContain('<')
  expect(shown.cleaned.trim()).toBe(
    '<b style="color: red">Hot</b> <a target="_blank">a</a> <a href="#!/home">b</a><img src="data:,">',
  )
  expect(shown.attacked).toBe(false)
  expect(complaints).toEqual([])
})
