import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openClient } from './harness'

const value = (page: Page, name: string): Promise<string> => page.locator(`[name="${name}"]`).inputValue()
async function type(page: Page, name: string, text: string): Promise<string> {
  await page.locator(`[name="${name}"]`).click()
  await page.locator(`[name="${name}"]`).fill('')
  await page.keyboard.type(text)
  await page.keyboard.press('Tab')
  return value(page, name)
}

/** Types as the keyboards of phones do: the word grows, and is a text once it is whole. */
async function compose(page: Page, name: string, text: string): Promise<string> {
  const keyboard = await page.context().newCDPSession(page)
  await page.locator(`[name="${name}"]`).click()
  await page.locator(`[name="${name}"]`).fill('')
  for (let end = 1; end <= text.length; end++)
    await keyboard.send('Input.imeSetComposition', { text: text.slice(0, end), selectionStart: end, selectionEnd: end })
  await keyboard.send('Input.insertText', { text })
  await page.keyboard.press('Tab')
  return value(page, name)
}

test('fields take what people type and paste, whatever the keyboard', async () => {
  const { page, complaints } = await openClient({
    path: 'fields',
    context: { permissions: ['clipboard-read', 'clipboard-write'] },
  })
  await page.locator('#everyField').waitFor()
  expect(await type(page, 'demo.phone', 'a514 555-1234')).toBe('1(514) 555-1234')
  await page.evaluate(() => navigator.clipboard.writeText('+1 (514) 555-9876'))
  await page.locator('[name="demo.phone"]').fill('')
  await page.keyboard.press('Control+V')
  expect(await value(page, 'demo.phone')).toBe('1(514) 555-9876')
  expect(await type(page, 'address.zipcode', 'h2x1y4')).toBe('H2X 1Y4')
  await page.locator('[name="address.country"]').selectOption('US')
  expect(await type(page, 'address.zipcode', 'a10001')).toBe('10001')
  expect(await type(page, 'demo.ccexp', '05/27')).toBe('05/2027')
  expect(await type(page, 'demo.ccnumber', '3782 822463 10005')).toBe('3782-822463-10005')
  expect(await type(page, 'demo.cvv', '1a2345')).toBe('1234')
  expect(await type(page, 'demo.points', '1a2')).toBe('12')
  expect(await compose(page, 'demo.promo', 'été10')).toBe('ÉTÉ10')
  expect(await compose(page, 'demo.tip', '12$')).toBe('12.00')
  await page.locator('[data-language="fr_CA"]').click()
  expect(await type(page, 'demo.tip', '1234.5')).toBe('1 234,50')
  expect(complaints).toEqual([])
})

test('a phone shows the right keyboards, picks dates, and says what a form lacks', async () => {
  const { page } = await openClient({
    path: 'fields',
    context: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
  })
  await page.locator('#everyField').waitFor()
  const keyboards = await page
    .locator('[name="demo.email"], [name="demo.phone"], [name="demo.tip"], [name="demo.ccnumber"]')
    .evaluateAll((fields) => (fields as HTMLInputElement[]).map((one) => [one.inputMode || one.type, one.autocomplete]))
  expect(keyboards).toEqual([
    ['email', 'email'],
    ['tel', 'tel'],
    ['decimal', ''],
    ['numeric', 'cc-number'],
  ])

  await page.locator('#demo-due .input-group-addon').tap()
  const days = page.locator('.datePopup .vc-date:not([data-vc-date-disabled]) button')
  await days.last().tap()
  await page.locator('.datePopup input').fill('18:30')
  await page.locator('.datePopupTime button').tap()
  expect(await value(page, 'demo.due')).toMatch(/^\d{4}-\d\d-\d\d 18:30$/)

  await page.getByLabel('First name').fill('Ann')
  await page.keyboard.press('Enter')
  const lastName = page.getByLabel('Last name')
  expect(await lastName.evaluate((field) => document.activeElement === field)).toBe(true)
  expect(await lastName.getAttribute('aria-invalid')).toBe('true')
  const message = await lastName.getAttribute('aria-describedby')
  expect(await page.locator(`[id="${message}"]`).innerText()).toBe('Please fill in this field')
})

test('after a dialog the keyboard goes on at what opened it', async () => {
  const { page } = await openClient()
  await page.locator('.welcomePage').waitFor()
  const opener = page.locator('#InformationsMenuDropdown .infoLink')
  await opener.click()
  await page.locator('.viewIconsLegend a').click()
  await page.locator('#iconsLegendModal:focus').waitFor()
  // News may have it drawn anew meanwhile.
  await page.locator('#InformationsMenuDropdown').evaluate((menu) => menu.replaceWith(menu.cloneNode(true)))
  await page.keyboard.press('Escape')
  await page.locator('#iconsLegendModal').waitFor({ state: 'hidden' })
  await expect.poll(() => opener.evaluate((link) => document.activeElement === link)).toBe(true)
})
