import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const phone = { viewport: { width: 390, height: 844 }, reducedMotion: 'reduce' } as const
const texts = (page: Page, text: string): Promise<void> => page.getByText(text).first().waitFor()

/** Signs in, and opens the customer's own page. */
async function openAccount(page: Page): Promise<void> {
  await signIn(page)
  await page.waitForFunction(() => vimo.datas.user?.loyaltyCards)
  await page.evaluate(() => {
    vimo.functions.language.change('en_CA')
    location.hash = '#!/account'
  })
  await page.locator('.userAccountInfos').waitFor()
}

test('a customer is asked for what his account lacks, and nothing changes that the server refuses', async () => {
  const { page, demo, complaints } = await openClient({
    context: phone,
    prepare({ merchant }) {
      const { record } = Object.values(merchant.accounts).find((one) => one.record.firstname === 'Camille')!
      const former = { phone: '', mobile: '', cellulaire: '', birthdate: '04/17/1991' }
      Object.assign(record, { lastname: 'Tremblay &amp; fils', ...former })
    },
  })
  await openAccount(page)
  const row = (label: string) => page.locator(`.userAccountInfos tr:has(th :text-is("${label}")) td`)
  const field = (name: string) => page.locator(`#accountoptModal [name="account.${name}"]`)
  const save = page.locator('.saveAccount')
  await page.reload()
  await texts(page, 'Please confirm your informations')
  expect(await field('lastname').inputValue()).toBe('Tremblay & fils')
  await save.click()
  await texts(page, 'at least one phone number')
  await field('mobile').fill('4385550199')
  await field('firstname').fill('Camomille')

  demo.disturb('account/editAccount', { reply: { result: 'error' }, times: 1 })
  await save.click()
  await texts(page, 'Your change was not saved')
  expect(await page.locator('.currentUserName').innerText()).toBe('Camille')
  await save.click()
  await texts(page, 'saved successfully')
  await page.locator('#accountoptModal .closeBtn').click()
  // The number that older records have twice is one.
  await expect.poll(() => row('Mobile').innerText()).toBe('1(438) 555-0199')
  await page.reload()
  await page.locator('.userAccountInfos').waitFor()
  expect(await row('Your first name').innerText()).toBe('Camomille')
  expect(await row('Birthday').innerText()).toContain('1991-04-17')
  expect(await page.evaluate(() => vimo.datas.user!.cellulaire)).toMatch(/438/)

  // Why a question is asked leads to its field, and is then out of the way.
  const answer = page.locator('.popover .accountOptions')
  await page.locator('.whyAddBirthday').click()
  await answer.click()
  await field('country').selectOption('US')
  await page.locator('.popover').waitFor({ state: 'detached' })
  await save.click()
  await texts(page, 'saved successfully')
  await page.locator('#accountoptModal .closeBtn').click()
  await expect.poll(() => row('Country').innerText()).toBe('United States')

  // What he turns off stays so when the page is drawn anew.
  await page.locator('.confEmail_on button').click()
  expect((await demo.wait('account/confEmail')).datas).toBe('disable')
  demo.push('account/statusChanged', { status: 'pendingApproval' })
  await expect.poll(() => row('Account status').innerText()).toContain('Pending approval')
  expect(await page.locator('.confEmail_off').isVisible()).toBe(true)
  expect(complaints).toEqual([])
})

test('a customer changes his address and his password, and hears what becomes of the address', async () => {
  const { page, demo, complaints } = await openClient({ context: phone })
  const logged: string[] = []
  page.on('console', (entry) => logged.push(entry.text()))
  await openAccount(page)
  const state = page.locator('.emailValidationLabel .email-state:visible')
  const fill = async (name: string, value: string): Promise<void> => {
    await page.locator(`[name="${name}"]`).click()
    await page.locator(`[name="${name}"]`).fill(value)
  }
  demo.push('account/verifyEmail', { bounced: { status: { id: '550', description: '<i>No</i> such user' } } })
  await texts(page, 'Your email is invalid')
  expect(await state.innerText()).toContain('Invalid')
  await page.locator('#systemMessages .email-state-invalid').click()
  await texts(page, '<i>No</i> such user')

  const save = page.locator('.saveEmail')
  await fill('changeEmail.newEmail', 'alex@example.com')
  await fill('changeEmail.password', 'mistyped')
  // Somebody else has this address.
  await page.locator('.has-error .input-status-message').waitFor()
  expect(await save.isDisabled()).toBe(true)
  await fill('changeEmail.newEmail', 'new@example.org')
  await fill('changeEmail.password', 'short')
  await page.locator('.has-success').waitFor()
  expect(await save.isDisabled()).toBe(true)
  await fill('changeEmail.password', 'mistyped')
  await save.click()
  await texts(page, "doesn't match our records")
  await fill('changeEmail.password', 'tisonnelle')
  await page.keyboard.press('Enter')
  await texts(page, 'changed successfully')
  await page.locator('#changeEmailModal').waitFor({ state: 'detached' })
  expect(await page.locator('.userEmail').innerText()).toBe('new@example.org')
  expect(await state.innerText()).toContain('Checking')
  demo.push('account/verifyEmail', { validation: { status: 'Completed', statusid: '3' } })
  await texts(page, 'has been verified')

  await page.locator('.changePassword').click()
  await fill('changePass.current', 'tisonnelle')
  await fill('changePass.newPass', 'even better')
  await fill('changePass.confirm', 'even worse')
  await page.keyboard.press('Enter')
  await texts(page, 'must be the same')
  await fill('changePass.confirm', 'even better')
  await page.keyboard.press('Enter')
  await texts(page, 'Password changed successfully')
  const kept = await page.evaluate(() => JSON.stringify([vimo.datas, vimo._logHistory, { ...localStorage }]))
  expect(kept + logged.join()).not.toMatch(/mistyped|even (better|worse)/)
  expect(complaints).toEqual([])
})

test('a report of a fault arrives as it was written, but for the number of a card, after the state of the page', async () => {
  const { page, demo, complaints } = await openClient({ path: '#!/bugs', context: phone })
  const field = (name: string) => page.locator(`[name="bugs.form.${name}"]`)
  const submit = page.locator('#submitAnIssue .submitBtn')
  const message = `Été comme hiver, «l'addition» n'arrive pas!\n\n\n${'1000,00 $? '.repeat(6)}`.trim()
  await field('name').fill('Zoé  Roy')
  await field('email').fill('zoe@example.org')
  await field('category').selectOption('cart')
  await field('message').fill(message.slice(0, 99))
  expect(await submit.isDisabled()).toBe(true)
  const typed = `${message} 4242 4242 4242 4242`
  await field('message').fill(typed)
  demo.disturb('bugs/report', { reply: { result: 'error' }, times: 1 })
  await submit.click()
  await texts(page, 'could not be sent')
  expect(await field('message').inputValue()).toBe(typed)
  await submit.click()
  await texts(page, 'Your request has been received')
  expect(await field('message').inputValue()).toBe('')
  const sent = demo.received.filter(({ name }) => /trackError|bugs/.test(name)).slice(-2)
  const [state, report] = sent.map(({ datas }) => datas) as [
    { metadatas: { eventID: string } },
    { form: Record<string, unknown> },
  ]
  const { eventID } = state.metadatas
  expect(report.form).toMatchObject({ name: 'Zoé Roy', branch: null, message: `${message} ***`, eventID })
  expect(complaints).toEqual([])
})
