import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openAllDay } from '../demo/merchant/branches'
import { categoryId } from '../demo/merchant/menu/card'
import { type Demo, startDemo } from '../demo/server'
import type { Cart, CustomerRecord } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

/** A server whose guests find the search and not the sign-in, and whose branches are open. */
async function openServer(): Promise<Demo> {
  const demo = await startDemo({ dist: inject('dist') })
  demo.merchant.options.menu!.guestCheckout = { enabled: '0' }
  for (const branch of Object.values(demo.merchant.branches)) openAllDay(branch)
  return demo
}
const branchOf = ({ merchant }: Demo, name: string) =>
  Object.values(merchant.branches).find((branch) => branch.name === name)!

const chooseMode = (page: Page, mode: string): Promise<void> => page.locator(`.modeTiles [value="${mode}"]`).click()
const names = (page: Page): Promise<string[]> => page.locator('.branchSelectionItem .branchName').allInnerTexts()

test('the start screen leads each customer to where he belongs', async () => {
  const demo = await openServer()
  const { page, complaints } = await openClient({ demo })
  await page.locator('.welcomePage').waitFor()
  const branch = branchOf(demo, 'Plateau').id
  const addresses = { home: { id: 'home', branch: { uid: branch, zone: 'z' } } }
  const user = { id: 'u', type: 'user', phone: '5145550101', addresses } as CustomerRecord

  /** Where a customer ends who opens the start screen, coming from a page. */
  const end = (cart: Partial<Cart>, customer: CustomerRecord, from = 'changelog', homeLink = ''): Promise<string> =>
    page.evaluate(
      async ([cart, customer, from, homeLink]) => {
        const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))
        const choices = { branch: null, mode: null, duetime: null, zoneid: null, userAddress: null, guest: false }
        location.hash = `#!/${from}`
        await pause(50)
        vimo.datas.user = customer
        vimo.datas.options.design!.homeLink = homeLink
        Object.assign(vimo.datas.cart, choices, cart)
        location.hash = '#!/home'
        // The page that shows last has stood for a moment.
        for (let last = '', since = 0; since < 6; since++) {
          if (last !== location.hash) since = 0
          last = location.hash
          await pause(50)
        }
        return location.hash.slice(3)
      },
      [cart, customer, from, homeLink] as const,
    )

  const chosen = { branch, mode: 'Carryout', duetime: 'asap' }
  expect(await end({}, {})).toBe('home')
  expect(await end({ branch, mode: 'null', duetime: 'undefined' }, {})).toBe('home/selectMode')
  expect(await end(chosen, user)).toBe('category/featured')
  expect(await end(chosen, user, 'changelog', '#!/categories')).toBe('categories')
  expect(await end(chosen, user, 'changelog', '#!/home')).toBe('category/featured')
  expect(await end({ ...chosen, duetime: null }, user)).toBe('cart/selectAddress')
  // Both pages would send a customer without a due time to each other.
  expect(await end({ ...chosen, duetime: null }, user, 'cart/selectAddress')).toBe('category/featured')
  expect(await end({ ...chosen, mode: 'Delivery' }, user)).toBe('cart/selectAddress')
  expect(await end({ ...chosen, mode: 'Delivery', userAddress: 'home' }, user)).toBe('category/featured')

  // The tour through the search lies over its page, and ends with it.
  await end({}, {})
  await page.evaluate(() => vimo.modules.home.howTo.start())
  await page.locator('.homeTour').waitFor()
  await page.evaluate(() => void (location.hash = '#!/changelog'))
  await page.locator('.driver-overlay').waitFor({ state: 'detached' })
  expect(complaints).toEqual([])
})

test('an address finds the restaurant that delivers there, and the host page hears of the choice', async () => {
  const demo = await openServer()
  const { page, complaints } = await openClient({ demo })
  await page.evaluate(() => {
    const heard: unknown[] = []
    Object.assign(globalThis, { heard })
    vimo.msgApi.send = (message) => heard.push(message)
  })
  await chooseMode(page, 'Delivery')
  const address = page.locator('#addressAutoComplete')
  const search = page.locator('#newCustBranchLookup .submitBtn')
  // A street has no postal code: the customer adds his own.
  await address.pressSequentially('rachel')
  await page.locator('.pac-item').click()
  expect(await search.isDisabled()).toBe(true)
  await page.locator('[name="search.zipcode"]').fill('h2j 2j')
  expect(await search.isDisabled()).toBe(true)
  await page.locator('[name="search.zipcode"]').fill('h2j 2j5')
  expect(await search.isEnabled()).toBe(true)
  // Whoever has looked at another way to order goes on from there.
  await chooseMode(page, 'Carryout')
  expect(await search.isDisabled()).toBe(true)
  await chooseMode(page, 'Delivery')
  expect(await search.isEnabled()).toBe(true)

  // A house has one, and is searched at once; again when the connection is lost with the answer.
  demo.disturb('branchs/searchByAddress', { reply: undefined, times: 1 })
  await address.fill('')
  await address.pressSequentially('1450 rachel')
  await page.locator('.pac-item').click()
  const { request } = await demo.wait('branchs/searchByAddress')
  expect(request).toMatchObject({ refModule: 'home', datas: { search: { stnumber: '1450', mode: 'Delivery' } } })
  demo.cut()
  const row = page.locator('.branchSelectionItem')
  await row.getByText(/^\d\.\dkm$/).waitFor()
  expect(await row.innerText()).toMatch(/Plateau.*Delivery Fees: \$2\.99.*Minimal Order: 15\$/s)
  // The keyboard goes on at what was found.
  await page.keyboard.press('Tab')
  expect(await row.locator('.branchSelect').evaluate((button) => button === document.activeElement)).toBe(true)
  await row.locator('.branchSelect').click()
  await page.waitForURL('**/#!/category/featured')
  const branch = branchOf(demo, 'Plateau').id
  const zoneid = Object.keys(branchOf(demo, 'Plateau').configs!.zones!)[0]
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({
    branch,
    zoneid,
    mode: 'Delivery',
    duetime: 'asap',
    searchOptions: { branch: { id: branch }, address: { city: 'Montréal' } },
    homeSearch: { stnumber: '1450', street: 'Rue Rachel Est' },
  })
  const heard = await page.evaluate(() => (globalThis as unknown as { heard: object[] }).heard)
  expect(heard).toContainEqual({ module: 'branch', action: 'select', datas: { id: branch, zone: zoneid } })

  // An answer that comes when he has gone on leaves him where he is.
  await page.evaluate(() => void (location.hash = '#!/changelog'))
  await page.getByText('Version').first().waitFor()
  demo.push('home/branchSearchResult', { items: [{ id: branch }], search: { lat: 45.5, lng: -73.5 } })
  await page.waitForTimeout(500)
  expect(page.url()).toContain('#!/changelog')
  expect(complaints).toEqual([])
})

test('the restaurants of a city stand nearest first, each with its own marker', async () => {
  const demo = await openServer()
  const { branches } = demo.merchant
  const plateau = branchOf(demo, 'Plateau')
  const add = (id: string, name: string, lat?: number, lng?: number): void => {
    branches[id] = structuredClone({ ...plateau, id, name, address: { ...plateau.address, lat, lng } })
  }
  add('lost', 'Nowhere')
  add('far', 'Far <b>north</b>', 45.7, -73.6)
  add('near', 'Old town', 45.5085, -73.561)
  const { page, complaints } = await openClient({ demo })
  // A day and a city will do: the city names its province.
  await chooseMode(page, 'Catering')
  await page.locator('[name="search.duedate"]').click()
  await page.locator('[data-vc-date-today] button').click()
  await page.locator('#newCustBranchLookup .submitBtn').click()
  await page.getByText('Please fill in this field').waitFor()
  await page.locator('.searchMode_Catering [name="search.city"]').selectOption('Québec')
  await page.locator('#newCustBranchLookup .submitBtn').click()
  await page.locator('.branchSelectionItem', { hasText: 'Saint-Roch' }).waitFor()
  await chooseMode(page, 'Carryout')
  await page.locator('.searchMode_Carryout [name="search.city"]').selectOption('Montréal')
  await page.locator('#newCustBranchLookup .submitBtn').click()
  const pin = (name: string) => page.locator(`.standInMap [title="${name}"]`)
  await pin('Far <b>north</b>').waitFor()
  expect(await names(page)).toEqual(['Old town', 'Plateau', 'Far <b>north</b>', 'Nowhere'])
  expect(await page.locator('.branchSelectionItem .distance').allInnerTexts()).toEqual([
    expect.stringMatching(/^~0(\.\d)?km$/),
    expect.stringMatching(/^~\d\.\dkm$/),
    expect.stringMatching(/^~\d\d(\.\d)?km$/),
    '',
  ])
  expect(await page.locator('.standInMap i').count()).toBe(3)
  await page.locator('.branchSelectionItem', { hasText: 'Plateau' }).hover()
  expect(await page.locator('.standInMap [data-animation="1"]').getAttribute('title')).toBe('Plateau')
  await page.locator('.branchSelectionItem', { hasText: 'Nowhere' }).hover()
  expect(await page.locator('.standInMap [data-animation="1"]').count()).toBe(0)

  // Who leaves before the device knows where it is finds a new search when he comes back.
  await page.evaluate(() => void (vimo.functions.geoLocation.getPosition = () => {}))
  await page.locator('#newCustBranchLookup .submitBtn').click()
  await page.evaluate(() => void (location.hash = '#!/changelog'))
  await page.getByText('Version').first().waitFor()
  await page.evaluate(() => void (location.hash = '#!/home'))
  await page.locator('.modeTiles').waitFor()
  await page.waitForTimeout(1600)
  expect(await names(page)).toEqual([])
  expect(await page.locator('#newCustBranchLookup .submitBtn').isDisabled()).toBe(true)
  expect(complaints).toEqual([])
})

test('a link survives the choice of a branch, results go with their question, and no menu empties a cart unasked', async () => {
  const demo = await openServer()
  const wanted = `#!/category/${categoryId('desserts')}`
  const { page, complaints } = await openClient({ demo, path: wanted })
  const hint = page.locator('.searchHint')
  const row = page.locator('.branchSelectionItem')
  const state = page.locator('.searchMode_Carryout [name="search.state"]')
  const search = async (city: string): Promise<void> => {
    await hint.getByText('city').waitFor()
    await page.locator('.searchMode_Carryout [name="search.city"]').selectOption(city)
    expect(await hint.innerText()).toBe('')
    await page.locator('#newCustBranchLookup .submitBtn').click()
    await row.first().waitFor()
  }
  await chooseMode(page, 'Carryout')
  await search('Québec')
  await state.selectOption('NS')
  await row.first().waitFor({ state: 'detached' })
  await state.selectOption('QC')
  await search('Montréal')
  await row.locator('.branchSelect').click()
  await page.waitForURL(`**/${wanted}`)

  await page.locator('.addFromList').first().click()
  const count = (): Promise<number> => page.evaluate(() => vimo.datas.cart.customers[0]!.items.length)
  await expect.poll(count).toBe(1)
  const counter = branchOf(demo, 'Agricola, the coffee counter').id
  await page.evaluate(() => vimo.modules.cart.saveNow())
  const answer = async (button: string): Promise<void> => {
    await page.goto(`${demo.url}/?branch=${counter}&mode=Carryout`)
    await page.locator('#questionModal.show').locator(button).click()
  }
  await answer('.modal-footer [data-bs-dismiss]')
  await page.locator('#questionModal').waitFor({ state: 'detached' })
  expect(await count()).toBe(1)
  await answer('.yesBtn')
  await expect.poll(count).toBe(0)
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch: counter, duetime: 'asap' })
  expect(complaints).toEqual([])
})

test('whoever chooses how to order goes on to the menu, and stays where he has gone before the device knows its place', async () => {
  const demo = await openServer()
  const branch = branchOf(demo, 'Plateau').id
  const { page, complaints } = await openClient({ demo, path: `?branch=${branch}` })
  const choose = (mode: string): Promise<void> => page.locator(`.modeSelectPage [data-mode="${mode}"]`).click()
  await choose('Carryout')
  await page.waitForURL(/#!\/category\/featured$/)
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch, mode: 'Carryout', duetime: 'asap' })

  const beside = (name: string): Promise<void> => page.locator('#Pane-Sidebar', { hasText: name }).waitFor()
  await beside('Plateau')
  const other = branchOf(demo, 'Saint-Roch').id
  await page.evaluate((id) => void (location.hash = `#!/guestSelectBranch/${id}/mode=Carryout`), other)
  await beside('Saint-Roch')

  await page.evaluate(() => {
    vimo.datas.cart.mode = null
    vimo.functions.geoLocation.getPosition = (found) => void Object.assign(globalThis, { found })
    location.hash = '#!/home/selectMode'
  })
  await choose('Delivery')
  // What is in the cart is known to be of this branch's menu, whichever the customer finds by his address.
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch: null, previousBranch: other })
  await page.evaluate(() => void (location.hash = '#!/changelog'))
  await page.getByText('Version').first().waitFor()
  await page.evaluate(() => (globalThis as unknown as { found: (place: false) => void }).found(false))
  await page.waitForTimeout(300)
  expect(page.url()).toContain('#!/changelog')
  expect(complaints).toEqual([])
})

test('without the file of its results a search can be tried again, and without the maps service a typed address does', async () => {
  const demo = await openServer()
  const { page } = await openClient({ demo, path: 'favicon.ico' })
  await page.route('**/maps.js', (route) => route.abort())
  await page.goto(demo.url)
  const search = page.locator('#newCustBranchLookup .submitBtn')
  await page.locator('.modeTiles').waitFor()
  // A browser whose requests are intercepted keeps no files: it would lose those that it has just fetched, too.
  await page.waitForLoadState('networkidle')
  await page.route('**/system/*.js', (route) => route.abort())
  await chooseMode(page, 'Carryout')
  await page.locator('.searchMode_Carryout [name="search.city"]').selectOption('Montréal')
  await search.click()
  await search.locator('.fa-spin').waitFor()
  await search.locator('.fa-search').waitFor()
  await page.unroute('**/system/*.js')
  await search.click()
  await page.locator('.branchSelectionItem').waitFor()

  await chooseMode(page, 'Delivery')
  await page.locator('#addressAutoComplete').fill('4210 Mont-Royal')
  await page.locator('[name="search.zipcode"]').fill('h2h 1x1')
  await search.click()
  await page.locator('.branchSelectionItem').getByText('km').waitFor()
  expect(await page.evaluate(() => vimo.datas.cart.searchOptions?.address?.zipcode)).toBe('H2H 1X1')
  await page.locator('.branchSearchResultMapColumn').waitFor({ state: 'hidden' })
})

test('a kiosk of several branches asks for one, and takes the only mode that it has', async () => {
  const demo = await openServer()
  demo.merchant.options.modes!.Inhouse = { enabled: '0' }
  // One record with gaps doesn't take the list away.
  const hours = [null, ...Array(6).fill({ status: 'open', rows: null })]
  const configs = { modes: { Carryout: { enabled: 'true', hours } } }
  demo.merchant.branches.gaps = { id: 'gaps', name: 'Gaps', address: null, configs } as never
  const { page, complaints } = await openClient({ demo, setting: 'kiosk' })
  // Nobody can choose another language before.
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await page.locator('#kioskaskAnonymousInfosModal input').fill('Léa')
  await page.keyboard.press('Enter')
  await page.locator('.kioskBranchPage .branchSelectionItem', { hasText: 'Saint-Roch' }).locator('button').click()
  await page.waitForURL(/#!\/category\/featured$/)
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({
    branch: branchOf(demo, 'Saint-Roch').id,
    mode: 'Carryout',
    duetime: 'asap',
  })

  // The next customer is greeted in the language of the kiosk.
  const greeting = page.getByText('De quel restaurant')
  await page.evaluate(() => {
    vimo.functions.language.change('en_CA')
    vimo.modules.sessions.inactivityTimer._do()
  })
  await greeting.waitFor()
  await page.evaluate(() => vimo.functions.language.change('en_CA'))
  await page.reload()
  await greeting.waitFor()
  expect(complaints).toEqual([])
})

test('a shop that delivers nothing takes orders to be picked up', async () => {
  const demo = await openServer()
  const { branches } = demo.merchant
  const [only, ...others] = Object.values(branches)
  for (const { id } of others) delete branches[id]
  only!.configs!.modes!.Delivery = { enabled: '0' }
  const { page, complaints } = await openClient({ demo, path: '#!/cart' })
  await page.route('**/client/cfg.js', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: `${await response.text()}\ncfg.site.mode = 'retail'` })
  })
  await page.goto(`${demo.url}/?shop#!/home`)
  await page.waitForURL(/#!\/category\/featured$/)
  await page.locator('.ItemContainer').first().waitFor()
  expect(await page.evaluate(() => vimo.datas.cart.mode)).toBe('Carryout')
  expect(complaints).toEqual([])
})
