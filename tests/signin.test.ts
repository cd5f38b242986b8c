import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import type { Demo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

const phone = { viewport: { width: 390, height: 844 } }
const goTo = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => {
    location.hash = hash
  }, `#!/${route}`)

/** Opens the sign-in page where a small window begins, and there the box that the customer taps on. */
async function openBox(page: Page, box: string): Promise<void> {
  await page.locator(`.mobileSigninMenu [data-element="${box}"]`).click()
}

async function signIn(page: Page, name: string, password = 'tisonnelle'): Promise<void> {
  const form = page.locator('.existingCustomerSigninForm:visible')
  await form.locator('[name="signin.email"]').fill(`${name}@example.com`)
  await form.locator('[name="signin.password"]').fill(password)
  await form.locator('.submitBtn').click()
}

/** What the customer is at, with the text that is selected there. */
const selected = (page: Page): Promise<string> =>
  page.evaluate(() => {
    const { name, selectionStart, selectionEnd } = document.activeElement as HTMLInputElement
    return `${name} ${selectionEnd! - selectionStart!}`
  })

test('whoever mistypes finds the field at fault selected, and whoever signs in is known by his address next time', async () => {
  const { page, demo, complaints } = await openClient({ path: 'favicon.ico', context: phone })
  const logged: string[] = []
  page.on('console', (entry) => logged.push(entry.text()))
  await page.clock.install()
  await page.goto(demo.url)
  await openBox(page, 'existingCustomerBox')
  const refusal = page.locator('.existingCustomerSigninFormResult')
  await signIn(page, 'camille', 'mistyped')
  await refusal.getByText('does not match').waitFor()
  expect(await selected(page)).toBe('signin.password 8')
  await signIn(page, 'nobody')
  await refusal.getByText('Unknown account').waitFor()
  expect(await selected(page)).toMatch('signin.email')

  // An answer that gets lost gives the form back, over a slow line once the next try can reach the server.
  demo.disturb('signin/signin', { drop: true, times: 1 })
  await signIn(page, 'camille')
  const { session } = await demo.wait(
    'signin/signin',
    ({ datas }) => datas.email === 'camille@example.com' && datas.password === 'tisonnelle',
  )
  demo.network.slow(500)
  await page.clock.fastForward(16_000)
  await refusal.getByText("couldn't reach").waitFor()
  // The server has let him in: whoever comes next is somebody else.
  await demo.wait('sessions/signout', (one) => one.session === session)
  // What he has searched for goes with him.
  await page.evaluate(() => {
    vimo.datas.cart.searchOptions = { mode: 'Delivery', address: { zipcode: 'H2T-3B2' } }
  })
  await signIn(page, 'camille')
  demo.network.pass()
  await page.waitForURL('**/#!/cart/selectAddress')
  await page.locator('.currentUserName').getByText('Camille').waitFor()
  const street = await page.evaluate(() => vimo.datas.user!.addresses![vimo.datas.cart.userAddress!]!.street)
  expect(street).toBe('avenue De Gaspé')
  await page.evaluate(() => vimo._signOut())
  await page.reload()
  await openBox(page, 'existingCustomerBox')
  await expect.poll(() => page.locator('[name="signin.email"]:visible').inputValue()).toBe('camille@example.com')
  expect(logged.join()).not.toContain('camille@')
  expect(complaints).toEqual([])
})

test('a sign-in goes when its file has come, takes nobody away from where he is, and counts for no guest after him', async () => {
  const { page, demo } = await openClient({ context: phone, path: 'favicon.ico' })
  const file = /\/system\/(addresses|signup)-[^/]+\.js$/
  await page.route(file, (route) => route.abort())
  const isMissing = page.waitForEvent('console', (entry) => entry.text().includes('could not be loaded'))
  await page.goto(demo.url)
  // A box that can't be filled leads back to the choice.
  await openBox(page, 'newCustomerBox')
  await isMissing
  await openBox(page, 'existingCustomerBox')
  await page.unroute(file)
  const answers = demo.hold('signin/signin')
  await signIn(page, 'camille')
  await demo.wait('signin/signin')
  // He gives up, or somebody else stands there by now.
  await page.locator('.existingCustomerBox .mobileBtnsClick').first().click()
  await page.locator('.mobileSigninMenu .guestLogin').click()
  await demo.wait('sessions/signout')
  answers.release()
  await page.locator('[name="signup.firstname"]').fill('Guy')
  await page.waitForTimeout(300)
  const customer = (): Promise<unknown> => page.evaluate(() => vimo.datas.user?.lastname)
  expect(await customer()).not.toBe('Tremblay')
  await page.reload()
  await page.waitForFunction(() => vimo.datas.user)
  expect(await customer()).toBeUndefined()

  await goTo(page, 'signin')
  await openBox(page, 'existingCustomerBox')
  const late = demo.hold('signin/signin')
  await signIn(page, 'camille')
  await expect.poll(() => late.waiting).toBe(1)
  await goTo(page, 'bugs')
  const words = page.locator('[name="bugs.form.message"]')
  await words.fill('The button')
  late.release()
  await page.locator('.currentUserName').getByText('Camille').waitFor({ state: 'attached' })
  await page.waitForTimeout(300)
  expect(await words.inputValue()).toBe('The button')
})

test('the next customer of a kiosk learns nothing of this one', async () => {
  const { page } = await openClient({ setting: 'kiosk', path: '#!/signin' })
  await signIn(page, 'camille')
  await page.waitForFunction(() => vimo.datas.user?.firstname)
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('camille')
})

test('an address leads a newcomer to the sign-up form, a member to his password and a guest to an account', async () => {
  const { page, demo, complaints } = await openClient({ context: phone })
  const enter = async (email: string): Promise<void> => {
    await page.locator('[name="signin.emailcheck.email"]').fill(email)
    await page.keyboard.press('Enter')
  }
  await openBox(page, 'newCustomerBox')
  await enter('alex@example.com')
  const dialog = page.locator('#existingUserSigninModal')
  await dialog.locator('.useAnotherEmail').click()
  await dialog.waitFor({ state: 'detached' })
  // An address that the server has refused can be tried again, also after it has been typed again.
  const again = page.locator('.mxCheckFailed_checkAgain')
  const checks = (): number => demo.received.filter(({ name }) => name === 'core/emailCheck').length
  await enter('joe@nowhere.example')
  await again.waitFor()
  await page.locator('[name="signin.emailcheck.email"]').fill('')
  await enter('joe@nowhere.example')
  const before = checks()
  await again.click()
  await expect.poll(checks).toBe(before + 1)
  await enter('alex@example.com')
  await dialog.locator('.useAnotherEmail').click()
  await dialog.waitFor({ state: 'detached' })
  // He has it all the same.
  await page.locator('#newCustSignUpEmailCheck .submitBtn').click()
  await dialog.locator('.useAnotherEmail').click()
  await dialog.waitFor({ state: 'detached' })

  // A conversion that fails can be tried again.
  await enter('guest@example.com')
  demo.disturb('signup/registerGuest', { reply: { result: 'error' }, times: 1 })
  await page.locator('.btnConvertAccount').click()
  await page.getByText('could not be converted').waitFor()
  await page.locator('.btnConvertAccount').click()
  await page.getByText('Your account has been created!').waitFor()

  // Without an account there is one way only.
  await goTo(page, 'changelog')
  await goTo(page, 'signup')
  await enter('nina@example.org')
  const form = page.locator('.newCustomerForm')
  const field = (name: string) => form.locator(`[name="signup.${name}"]`)
  const send = (): Promise<void> => form.locator('.submitBtn').click()
  await field('firstname').fill('Nina')
  await field('lastname').fill('<b>New</b>')
  await field('password').fill('short')
  await send()
  const mistakes = form.locator('.input-status-message:visible')
  expect(await mistakes.allInnerTexts()).toEqual([
    expect.stringContaining('at least one valid phone'),
    expect.stringContaining('at least one valid phone'),
    expect.stringContaining('at least 6'),
  ])
  await field('password').fill('long enough')
  // No such number can be dialled.
  await field('phone').fill('1115550100')
  await send()
  await expect.poll(() => mistakes.count()).toBe(1)
  await field('phone').fill('')
  await field('mobile').fill('5145550177')
  await form.locator('.viewConditions').click()
  await page.locator('#newUser_conditions .closeBtn').click()
  await page.locator('#newUser_conditions').waitFor({ state: 'detached' })
  await send()
  await page.waitForURL('**/#!/cart/selectAddress')
  expect(await page.evaluate(() => vimo.datas.user)).toMatchObject({ firstname: 'Nina', isNew: true, newsoptin: '0' })
  expect(complaints).toEqual([])
})

test('who is asked for his password at a known address can try again when the answer gets lost, over a slow line too', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico', context: phone })
  await page.clock.install()
  await page.goto(demo.url)
  await openBox(page, 'newCustomerBox')
  await page.locator('[name="signin.emailcheck.email"]').fill('camille@example.com')
  await page.keyboard.press('Enter')
  const dialog = page.locator('#existingUserSigninModal')
  await dialog.locator('[name="signin.password"]').fill('tisonnelle')
  demo.disturb('signin/signin', { drop: true, times: 1 })
  await page.keyboard.press('Enter')
  await demo.wait('signin/signin')
  demo.network.slow(500)
  await page.clock.fastForward(16_000)
  await dialog.getByText("couldn't reach").waitFor()
  await page.keyboard.press('Enter')
  await page.waitForURL('**/#!/cart/selectAddress')
})

test('whoever has forgotten his password gets a new one, a guest an account with it', async () => {
  const { page, complaints } = await openClient({ context: phone })
  await openBox(page, 'existingCustomerBox')
  await page.locator('[name="signin.email"]:visible').fill('nobody@example.org')
  await page.locator('.resetPassword:visible').click()
  const dialog = page.locator('#passwordResetModal')
  const ask = async (email?: string): Promise<void> => {
    if (email) await dialog.locator('[name="passwordReset.email"]').fill(email)
    await dialog.locator('.passwordResetSubmit').click()
  }
  await ask()
  await dialog.getByText('Unknown email').waitFor()
  await ask('guest@example.com')
  expect(await dialog.getByRole('button', { name: 'Cancel' }).count()).toBe(1)
  await dialog.locator('.btnChangeEmail').click()
  await ask('camille@example.com')
  await dialog.getByText('has been sent').waitFor()
  await dialog.locator('.closeBtn').click()
  await dialog.waitFor({ state: 'detached' })

  await page.locator('.resetPassword:visible').click()
  await ask('guest@example.com')
  await dialog.locator('.btnConvertAccount').click()
  await dialog.getByText('has been created').waitFor()
  await dialog.locator('.closeBtn').click()
  await dialog.waitFor({ state: 'detached' })
  expect(complaints).toEqual([])
})

test('a network introduces a newcomer once, sends a member to his password, and signs in nobody after whoever has asked', async () => {
  const { page, demo, complaints } = await openClient({ context: phone, path: '#!/signin' })
  const network = page.locator('dialog')
  const ask = (): Promise<void> => page.locator('.mobileSigninMenu .facebookLogin').click()
  const choose = (name: string): Promise<void> => network.locator('button', { hasText: name }).click()
  const asked = (): number => demo.received.filter(({ name }) => name === 'signin/facebookLogin').length
  await ask()
  await network.waitFor()
  await page.evaluate(() => vimo._signOut())
  await choose('Maxime')
  await page.locator('.mobileSigninMenu').waitFor()

  await ask()
  await page.keyboard.press('Escape')
  await ask()
  await choose('Zoé')
  const field = page.locator('.newCustomerForm [name="signup.phone"]')
  await field.fill('5145550199')
  await page.locator('[name="signup.password"]').fill('tisonnelle')
  expect(asked()).toBe(1)
  await page.locator('.newCustomerForm .submitBtn').click()
  await page.waitForFunction(() => vimo.datas.user?.configs?.social?.facebook?.id)

  await page.evaluate(() => vimo._signOut())
  await goTo(page, 'signin')
  await ask()
  await choose('Camille')
  await expect.poll(() => selected(page)).toBe('signin.password 0')
  expect(await page.locator('[name="signin.email"]:visible').inputValue()).toBe('camille@example.com')
  expect(complaints).toEqual([])
})

test('a guest opens an account with the address that he has given, and goes on with it', async () => {
  const { page, complaints } = await openClient({ context: phone })
  await page.locator('.mobileSigninMenu .guestLogin').click()
  const own = { firstname: 'Guy', lastname: 'Guest', phone: '5145550123', email: 'guy@example.org' }
  for (const [name, value] of Object.entries(own)) await page.locator(`[name="signup.${name}"]`).fill(value)
  await page.keyboard.press('Tab')
  // The server looks at it first.
  await page.waitForFunction(() => vimo.datas.cart.guestInfos?.signup?.email)
  await goTo(page, 'guestSignup')
  await page.locator('#newCustSignUpEmailCheck .submitBtn').click()
  await page.locator('.btnConvertAccount').click()
  await page.locator('.showSignin:visible').click()
  await page.locator('#existingUserSigninModal [name="signin.password"]').fill('tisonnelle')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/#!/cart/selectAddress')
  expect(await page.evaluate(() => vimo.datas)).toMatchObject({ user: { type: 'user', firstname: 'Guy' } })
  expect(await page.evaluate(() => vimo.datas.cart.guest)).toBeUndefined()
  expect(complaints).toEqual([])
})

const access = (required: '0' | '1', approved: '0' | '1') => (demo: Demo) =>
  void Object.assign(demo.merchant.options.menu!, {
    accountRequired: { enabled: required },
    accountsNeedApproval: { enabled: approved },
  })

test('a site that approves its customers tells the others why they see no menu, and leads nobody in circles', async () => {
  const { page, demo, complaints } = await openClient({ context: phone, prepare: access('1', '1') })
  await page.locator('.mobileSigninMenu').waitFor()
  expect(await page.locator('.guestLogin').count()).toBe(0)
  // The session may still be that of a guest.
  await page.evaluate(() => {
    vimo.datas.user = { id: 'g', type: 'guest' }
    vimo.datas.cart.guest = true
  })
  const visited = (): Promise<number> => page.evaluate(() => vimo._pagesHistory!.length)
  const before = await visited()
  await goTo(page, 'categories')
  await page.waitForURL('**/#!/signin')
  expect((await visited()) - before).toBeLessThan(4)

  await openBox(page, 'existingCustomerBox')
  await signIn(page, 'waiting')
  await page.waitForURL('**/#!/account')
  // The guest's session has ended, not this one.
  await page.reload()
  await page.waitForFunction(() => vimo.datas?.user?.id)
  await goTo(page, 'home')
  await page.locator('.noMenuAccess').getByText('approbation').waitFor()
  const [branch, other] = Object.keys(demo.merchant.branches)
  demo.push('account/statusChanged', { status: 'active', configs: { allowedBranchs: [branch!] } })
  await page.locator('.noMenuAccess').waitFor({ state: 'detached' })
  // His only branch is taken for him, as soon as it can; the time that he chooses there stays.
  await page.evaluate(
    (other) => Object.assign(vimo.datas.cart, { branch: other, mode: 'Carryout', duetime: '1140' }),
    other,
  )
  await goTo(page, 'categories')
  await expect.poll(() => page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch, duetime: 'asap' })
  await page.evaluate(() => Object.assign(vimo.datas.cart, { duetime: '1140' }))
  await goTo(page, 'home')
  await goTo(page, 'categories')
  await page.waitForTimeout(300)
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({ branch, duetime: '1140' })
  expect(complaints).toEqual([])
})

test('branches that come after the sign-in page still bring its dishes; beside an order it shows one logo', async () => {
  const { page, demo, complaints } = await openClient()
  const { branches, options } = demo.merchant
  await page.waitForFunction(() => vimo.vars?.sessionID && vimo.datas.user)
  const sessionid = await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
    vimo.modules.cart.saveNow()
    return vimo.vars.sessionID
  }, branchId('plateau'))
  demo.disturb('sessions/init', { reply: { sessionid } })
  await page.goto(`${demo.url}/?again#!/signin`)
  await page.waitForFunction(() => vimo.socketStatus === 'Connected')
  demo.push('system/getSiteOptions', options)
  await page.locator('.signinPage').waitFor()
  demo.push('system/getBranchs', branches)
  await page.locator('.welcomeDishes .dish').first().waitFor()
  await page.locator('#Pane-Sidebar .branchName').waitFor()
  expect(await page.locator('.logo:visible').count()).toBe(1)
  await page.evaluate(() => void (location.hash = '#!/category/featured'))
  await page.locator('.vimoSidebar > .logo').waitFor()
  expect(complaints).toEqual([])
})
