import type { Page } from 'playwright-core'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Demo } from '../demo/server'
import type { Cart } from '../www/core/records'
import type { Root } from '../www/core/vimo'

declare const vimo: Root

export const plateau = branchId('plateau')
export const prepare = ({ merchant }: Demo): void => {
  for (const branch of Object.values(merchant.branches)) openAllDay(branch)
  merchant.pace = 30
}

/** Fills the cart, goes to the checkout and chooses how to pay: the name of a way, or a stored card's code. */
export async function prepareOrder(
  page: Page,
  method = 'cash',
  branch = plateau,
  more: Partial<Cart> = {},
): Promise<void> {
  await page.evaluate(() => (location.hash = '#!/home'))
  await page.locator('#checkoutPage').waitFor({ state: 'detached' })
  await page.evaluate(
    ([context, items]) => {
      Object.assign(vimo.datas.cart, context, { customers: [{ crow: 0, items }] })
      location.hash = '#!/checkout'
    },
    [
      { branch, mode: 'Carryout', duetime: 'asap', ...more },
      [{ id: productId('margherita-md'), qty: 1 }] as never[],
    ] as const,
  )
  await choose(page, method)
}

export async function choose(page: Page, method: string): Promise<void> {
  const isCode = /^\d{3}$/.test(method)
  await page.locator('.payChoice').first().waitFor()
  // Whoever has ordered only just before is asked whether he wants to order again, but at a kiosk.
  await page.waitForFunction(() => vimo.cfg.app?.type === 'kiosk' || vimo.modules.checkout.checkLastOrder._status)
  const again = page.locator('.continueAnyway')
  if (await again.isVisible()) await again.click()
  await page
    .locator(isCode ? '.payChoice:enabled' : `.payChoice[value="${method}"]`)
    .first()
    .click()
  if (isCode) await page.locator('[name="checkout.cc.existcc.cvv"]').fill(method)
}

export const send = (page: Page): Promise<void> => page.locator('.checkoutPageSubmit:enabled').click()
export const card = (page: Page, name: string) => page.locator(`#timeline .${name}:visible`)
export const said = (page: Page) => page.locator('#orderProcessingStatus .alert')
export const book = ({ merchant }: Demo): [string, string, number][] =>
  Object.values(merchant.book).map(({ order, charges }) => [order.id.slice(0, 13), order.orderstatus, charges])
export const number = (page: Page): Promise<string> => page.locator('#timeline #orderid').innerText()
