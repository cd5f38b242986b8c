import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Demo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')
const openBranches = ({ merchant }: Demo): void => Object.values(merchant.branches).forEach(openAllDay)
const goTo = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => void (location.hash = hash), `#!/${route}`)
const cart = (page: Page): Promise<unknown> => page.evaluate(() => vimo.datas.cart)

async function open(who?: string): ReturnType<typeof openClient> {
  const client = await openClient({ prepare: openBranches })
  const { page } = client
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  if (who) {
    await signIn(page, who)
    await page.waitForFunction(() => location.hash.includes('selectAddress'))
  }
  await page.evaluate(() => vimo.functions.language.change('en_CA'))
  return client
}

test('an address is typed without suggestions, saved again after a useless answer, and becomes that of the order', async () => {
  const { page, demo, complaints } = await open('camille')
  await page.evaluate(() => Object.assign(vimo.cfg.settings!, { mapsScript: '' }))
  await goTo(page, 'account/addresses')
  await page.locator('.addAddress').click()
  const dialog = page.locator('#addAddressModal')
  const field = (name: string) => dialog.locator(`[name="address.${name}"]`)
  await field('alias').fill('<b>Atelier')
  await field('stnumber').fill('1450')
  await field('city').fill(' Montréal ')
  await field('zipcode').fill('h2j 2j5')
  await field('usePhone').selectOption('custom')
  await dialog.locator('.saveAddress').click()
  await dialog.getByText('You must enter a street name').waitFor()
  await field('street').fill('Rue Rachel')
  await field('usePhone').selectOption('mobile')

  const stop = demo.disturb('account/editAddress', { reply: { id: 'x' } as never })
  await dialog.locator('.saveAddress').click()
  await dialog.getByText('could not be saved').waitFor()
  stop()
  await dialog.locator('.saveAddress').click()
  await dialog.getByText('The closest store is').waitFor()
  const { datas } = await demo.wait('account/editAddress')
  expect(datas).toMatchObject({ address: { id: '', city: 'Montréal', state: 'QC', usePhone: 'mobile', useNow: '1' } })
  expect(await page.locator('.addressItemRow').count()).toBe(4)
  await page.getByText('<b>Atelier').waitFor()

  // It is the order's as soon as the customer has read that.
  await dialog.locator('.closeBtn').click()
  await page.waitForURL('**/#!/category/featured')
  const id = await page.evaluate(() => Object.values(vimo.datas.user!.addresses!).at(-1)!.id)
  expect(await cart(page)).toMatchObject({ branch: plateau, userAddress: id, duetime: 'asap' })

  // Nobody loses it by accident, and it can be brought back.
  await goTo(page, 'account/addresses')
  const row = page.locator('.addressItemRow', { hasText: 'Atelier' }).last()
  await row.locator('[data-bs-toggle]').click()
  await row.locator('.deleteUserAddress').click()
  const remove = page.locator('.addressesVerification')
  expect(await remove.isDisabled()).toBe(true)
  await page.locator('#deleteCurrent').check()
  await remove.click()
  await page.waitForURL('**/#!/cart/selectAddress')
  expect(await demo.wait('account/removeAddress')).toMatchObject({ datas: id })
  expect(await page.evaluate(() => vimo.datas.cart.zoneid || null)).toBeNull()
  const choice = page.locator('.addressRow', { hasText: 'Atelier' }).last().locator('.addressItem_address')
  expect(await choice.isDisabled()).toBe(true)
  await page.locator('.addressRow.isRemoved .undoRemoveAddress').click()
  expect(await demo.wait('account/undoRemove')).toMatchObject({ datas: id })
  expect(await page.locator('.isRemoved').count()).toBe(0)
  expect(await choice.evaluate((button) => button === document.activeElement)).toBe(true)
  expect(complaints).toEqual([])
})

test('an order moves to another address with its branch, and loses nothing unasked', async () => {
  const { page, demo, complaints } = await open('camille')
  const address = (name: string) => page.locator('.addressRow', { hasText: name }).locator('.addressItem_address')
  await address('Bureau').click()
  await page.waitForURL('**/#!/category/featured')
  const bureau = (await cart(page)) as { userAddress: string }
  const there = {
    stnumber: '618',
    street: 'rue Saint-Joseph Est',
    city: 'Québec',
    zipcode: 'G1K 3B9',
    lat: '',
    lng: '',
  }
  for (const { addresses } of Object.values(demo.merchant.accounts))
    Object.assign(Object.values(addresses).find(({ alias }) => alias === 'Maison') ?? {}, there)
  await page.evaluate((id) => {
    vimo.datas.cart.customers[0]!.items = [{ id, qty: 1, crow: 0, irow: 0 }]
    // His home is served by another branch now, which has a menu of its own.
    const [home] = Object.values(vimo.datas.user!.addresses!)
    const other = Object.keys(vimo.datas.branchs)[1]!
    home!.branch = { uid: other, zone: Object.keys(vimo.datas.branchs[other]!.configs!.zones!)[0] }
    vimo.datas.options.centralmenu = { enabled: '0' }
    vimo.modules.cart.update()
    vimo.modules.cart.selectAddress.change()
  }, productId('margherita-md'))

  await address('Maison').click()
  const question = page.locator('#questionModal')
  await question.getByText('your cart would be emptied').waitFor()
  await question.locator('.closeBtn').click()
  await question.waitFor({ state: 'detached' })
  expect(await cart(page)).toMatchObject({ branch: plateau, userAddress: null, customers: [{ items: [{ qty: 1 }] }] })

  // An address that nobody serves asks the server, and changes nothing.
  await address('Chalet').click()
  await page.locator('#selectBranchSearchModal').getByText('No results found').waitFor()
  expect(await demo.wait('branchs/searchByAddress')).toMatchObject({ request: { refModule: 'cart' } })
  await page.locator('#selectBranchSearchModal .closeBtn').click()
  expect(await cart(page)).toMatchObject({ branch: plateau, userAddress: null })
  // Whoever goes back without another one still has his own, also after a reload.
  await page.reload()
  await address('Chalet').waitFor()
  await page.goBack()
  await expect.poll(() => cart(page)).toMatchObject({ branch: plateau, userAddress: bureau.userAddress })
  await goTo(page, 'cart/selectAddress/force')

  await address('Bureau').click()
  await page.waitForURL('**/#!/c*')
  expect(await cart(page)).toMatchObject({ branch: plateau, userAddress: bureau.userAddress })
  expect(complaints).toEqual([])
})

test('a guest says who he is before he goes on, and the server hears it once', async () => {
  const { page, demo, complaints } = await open()
  await page.evaluate(() => vimo.modules.signin.guestClicked())
  await goTo(page, 'cart/selectAddress')
  // Nobody suggests his address: he fills in the rest himself.
  await page.locator('#addressAutoComplete').pressSequentially('10450 chemin du Lac')
  await page.locator('[name="signup.firstname"]').focus()
  await expect.poll(() => page.locator('[name="address.street"]:visible').inputValue()).toBe('chemin du Lac')
  // He can read his house number and his telephone number, however small his phone or large his letters.
  await page.setViewportSize({ width: 280, height: 568 })
  const hidden = (input: HTMLElement): number => input.scrollWidth - input.clientWidth
  expect(await page.locator('[name="address.stnumber"]').evaluate(hidden)).toBe(0)
  await page.setViewportSize({ width: 1280, height: 900 })
  // A time that isn't offered to whoever picks up gives way to the one that the page shows.
  await page.evaluate(() => vimo.modules.cart.duetime.set('3'))
  await page.locator('[name="selectAddressBranch.mode"]').selectOption('Carryout')
  expect(await cart(page)).toMatchObject({ duetime: 'asap' })
  // The address that he has begun waits for him meanwhile.
  await page.locator('[name="selectAddressBranch.mode"]').selectOption('Delivery')
  expect(await page.locator('[name="address.street"]').inputValue()).toBe('chemin du Lac')
  await page.locator('[name="selectAddressBranch.mode"]').selectOption('Carryout')
  const choose = page.locator('.branchSelect').first()
  const wrong = page.locator('#selectAddressPage [aria-invalid="true"]:visible')
  expect(await wrong.count()).toBe(0)
  await choose.click()
  expect(await wrong.count()).toBe(3)
  expect(await page.evaluate(() => [document.activeElement!.getAttribute('name'), location.hash])).toEqual([
    'signup.firstname',
    '#!/cart/selectAddress',
  ])
  await page.locator('[name="signup.firstname"]').fill('Zoé')
  await page.locator('[name="signup.lastname"]').fill('Roy')
  await page.locator('[name="signup.phone"]').pressSequentially('5145550188')
  await page.locator('[name="signup.phone"]').blur()
  await expect.poll(() => wrong.count()).toBe(0)
  await page.setViewportSize({ width: 288, height: 568 })
  expect(await page.locator('[name="signup.phone"]').evaluate(hidden)).toBe(0)
  await page.setViewportSize({ width: 1280, height: 900 })
  // Whoever takes an address back that is somebody's gets no confirmation there, however fast he goes on.
  const known = page.locator('#existingUserSigninModal')
  const email = page.locator('[name="signup.email"]')
  await email.fill('camille@example.com')
  await choose.click()
  expect(await known.locator('[type="email"]').inputValue()).toBe('camille@example.com')
  await known.locator('.useAnotherEmail').click()
  await known.waitFor({ state: 'detached' })
  expect(await email.inputValue()).toBe('')
  await choose.click()
  await page.waitForURL('**/#!/category/featured')
  await demo.wait('signup/updateGuestInfos')
  const heard = demo.received.filter(({ name }) => name === 'signup/updateGuestInfos')
  expect(heard).toMatchObject([{ datas: { firstname: 'Zoé', lastname: 'Roy', email: '' } }])
  expect(await cart(page)).toMatchObject({ guest: true, mode: 'Carryout', guestInfos: { signup: { lastname: 'Roy' } } })

  // He remembers that he has an account: his addresses are there at once.
  await goTo(page, 'account/addresses')
  await page.waitForURL('**/#!/cart/selectAddress/force')
  // One that is nobody's is kept as soon as the server has looked at it.
  await email.fill('zoe@example.org')
  await choose.click()
  await page.waitForURL('**/#!/category/featured')
  expect(await cart(page)).toMatchObject({ guestInfos: { signup: { email: 'zoe@example.org' } } })
  await goTo(page, 'cart/selectAddress/force')
  await page.locator('[name="selectAddressBranch.mode"]').selectOption('Delivery')
  await page.locator('[name="signup.email"]').fill('camille@example.com')
  await page.locator('[name="signup.email"]').blur()
  await page.locator('#existingUserSigninModal [type="password"]').fill('tisonnelle')
  await page.keyboard.press('Enter')
  await page.locator('.addressRow').first().waitFor()
  expect(await page.locator('[name="signup.email"]').count()).toBe(0)
  expect(complaints).toEqual([])
})

test('a guest who leaves in the middle of his details leaves none of them to the next one', async () => {
  const { page } = await open()
  await page.evaluate(() => vimo.modules.signin.guestClicked())
  await goTo(page, 'cart/selectAddress')
  for (const [name, value] of Object.entries({ firstname: 'Zoé', lastname: 'Roy', phone: '5145550188' }))
    await page.locator(`[name="signup.${name}"]`).fill(value)
  await page.evaluate(() => vimo._signOut())
  await page.waitForURL('**/#!/signin')
  expect(await page.evaluate(() => JSON.stringify(vimo.datas).includes('Zoé'))).toBe(false)
})
