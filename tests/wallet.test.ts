import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

/** Dialogs don't slide away from under the finger. */
const phone = {
  viewport: { width: 390, height: 844 },
  isMobile: true,
  hasTouch: true,
  reducedMotion: 'reduce',
} as const

/** Signs in, and opens the page with the customer's cards, balance and devices. */
async function openWallet(page: Page): Promise<void> {
  await signIn(page)
  await page.waitForFunction(() => vimo.datas.user?.loyaltyCards)
  await page.evaluate(() => {
    vimo.functions.language.change('en_CA')
    location.hash = '#!/account'
  })
  await page.locator('.cardElement').first().waitFor()
}
const alert = (page: Page, text: string): Promise<void> => page.locator('.modal .alert', { hasText: text }).waitFor()

test('a customer adds, refills and deletes cards, and nobody else learns their numbers', async () => {
  const { page, demo, complaints } = await openClient({ context: phone })
  await openWallet(page)
  const fill = (name: string, value: string): Promise<void> => page.locator(`[name="addCard.${name}"]`).fill(value)
  const save = page.locator('#accountAddCardModal .submitBtn')

  await page.locator('.addCardBtn').tap()
  await page.locator('.cardType[data-type=loyalty]').tap()
  await fill('account', '20417')
  await save.tap()
  await alert(page, 'This card already exists')
  expect(await page.locator('[name="addCard.account"]').getAttribute('aria-invalid')).toBe('true')

  await page.locator('.addCardBack').tap()
  await page.locator('.cardType[data-type=creditcard]').tap()
  expect(await page.locator('[name="addCard.zipcode"]').inputValue()).toBe('H2J 3V2')
  await fill('ccnumber', '5555555555554444')
  await page.locator('[name="addCard.expiration"]').pressSequentially('0835')
  await fill('cvv', '000')
  await fill('alias', '<b>Mine</b>')
  await save.tap()
  await alert(page, 'Declined (05)')
  await fill('cvv', '8391')
  await save.tap()
  const labels = page.locator('.cardLabel')
  await expect.poll(() => labels.allInnerTexts()).toContain('<b>Mine</b>')
  const { datas } = await demo.wait('account/creditcard.add', (one) => one.datas.cvv === '8391')
  expect(datas).toMatchObject({ exp: { month: '08', year: '2035' }, firstname: 'Camille', state: 'QC' })
  const kept = await page.evaluate(() => {
    vimo.modules.cart.save()
    return JSON.stringify([vimo.datas, vimo._logHistory, { ...localStorage }])
  })
  expect(kept).not.toMatch(/5555.?5555|8391/)

  await page.locator('.refillCardBtn').tap()
  await page.locator('[name="balanceRefill.cvv"]').fill('123')
  await page.locator('.processRefill').dblclick()
  await alert(page, 'Your payment confirmation number is: 004212.')
  await page.locator('.currentProcessingStatus', { hasText: 'Invoice number: 884-210' }).waitFor()
  await page.locator('#balanceRefillModal .modal-footer .btn').first().tap()
  expect(await page.locator('.cardBalance').last().innerText()).toBe('$65.00')
  expect(demo.received.filter(({ name }) => name === 'account/balanceRefill/refill')).toHaveLength(1)

  await page.locator('.deleteCardBtn').first().tap()
  await page.locator('.deleteCardConfirmBtn:visible').tap()
  await demo.wait('account/card.remove')
  expect(await labels.allInnerTexts()).not.toContain('Visa perso')
  expect(complaints).toEqual([])
})

test('a prepaid balance is refilled once, pays by devices, and leaves with its customer', async () => {
  const { page, demo } = await openClient({
    setting: 'phone',
    context: { ...phone, permissions: ['geolocation'], geolocation: { latitude: 45.5, longitude: -73.6 } },
    prepare: ({ merchant }) => void (merchant.options.prepay!.enabled = '1'),
  })
  await openWallet(page)
  const balance = page.locator('#Pane-Content .currentBalance')
  await expect.poll(() => balance.innerText()).toBe('$32.75')

  await page.locator('#Pane-Content .refillBalance').tap()
  const buy = async (): Promise<void> => {
    await page.locator('[name="balanceRefill.cvv"]').fill('123')
    await page.locator('.processRefill').tap()
  }
  await page.locator('.processRefill').waitFor()
  const restarted = demo.restart(1500)
  await page.waitForFunction(() => !vimo.socket?.connected)
  await buy()
  await alert(page, 'There is no connection, so nothing was sent')
  await restarted
  await page.waitForFunction(() => vimo.socket?.connected)
  // The server knows what its packages cost.
  await page
    .locator('[name="balanceRefill.pkg"] option')
    .first()
    .evaluate((option) => option.setAttribute('value', '1|999'))
  await buy()
  await alert(page, 'This amount is no longer offered')
  await page.locator('[name="balanceRefill.pkg"]').selectOption('50|56')
  await buy()
  await alert(page, 'Your payment confirmation number is: 004211.')
  await expect.poll(() => balance.innerText()).toBe('$88.75')
  expect(demo.received.filter(({ name }) => name === 'account/prepaid/refill')).toHaveLength(2)
  await page.locator('#prepaidRefillModal .modal-footer .btn').first().tap()

  // A reload while the bank is asked leads nobody to pay once more.
  await page.locator('#Pane-Content .refillBalance').tap()
  const answer = demo.hold('account/prepaid/refill')
  await buy()
  await expect.poll(() => answer.waiting).toBe(1)
  await page.reload()
  await page.getByText('still being processed').first().waitFor()
  await page.locator('#Pane-Content .refillBalance').tap()
  await page.locator('#prepaidRefillModal [inert]').first().waitFor()
  answer.release()
  await alert(page, 'Your payment confirmation number is: 004211.')
  expect(await page.locator('#prepaidRefillModal [inert]').count()).toBe(0)
  expect(demo.received.filter(({ name }) => name === 'account/prepaid/refill')).toHaveLength(3)
  await page.locator('#prepaidRefillModal .modal-footer .btn').first().tap()

  await page.locator('.activateDevice').tap()
  await page.locator('.deviceType').last().tap()
  await page.waitForFunction(() => vimo.mobile.nfc._bound)
  await page.evaluate(() => (globalThis as unknown as { standIn: { tag(): void } }).standIn.tag())
  await expect.poll(() => page.locator('[name="activateDevice.tag"]').inputValue()).toMatch(/^[\dA-F]{8,20}$/)
  await page.locator('[name="activateDevice.name"]').fill('My cup')
  await page.locator('.processActivateDevice').tap()
  await page.locator('.myDevicesList li', { hasText: 'My cup' }).waitFor()

  await page.evaluate(() => vimo._signOut())
  await expect.poll(() => balance.isVisible()).toBe(false)
  expect(await page.evaluate(() => [vimo.modules.account.prepaid.balance.get(), vimo.datas.options.prepay])).toEqual([
    null,
    expect.not.objectContaining({ userBalance: expect.anything() }),
  ])
})
