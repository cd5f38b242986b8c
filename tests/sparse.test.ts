import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { categoryId } from '../demo/merchant/menu/card'
import { sparse } from '../demo/sparse'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

test('with a careless server, which sends as little as it can, customers get from the first page to their invoice', async () => {
  const { page, demo, complaints } = await openClient({
    prepare(demo) {
      for (const branch of Object.values(demo.merchant.branches)) openAllDay(branch)
      demo.merchant.pace = 30
      // It tells of none, and charges by none.
      demo.merchant.promotions = {}
      demo.treat = sparse
    },
  })
  const goTo = (route: string): Promise<void> => page.evaluate((hash) => void (location.hash = hash), `#!/${route}`)
  await page.getByText('Take-out').first().waitFor()
  await page.evaluate(
    (branch) => void Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' }),
    branchId('plateau'),
  )
  await goTo(`category/${categoryId('pizzas-medium')}`)
  await page.locator('#productsPage').getByText('Margherita').waitFor()
  const began = Date.now()
  await page.locator('.addFromList').first().click()
  await page.locator('#sideCart').getByText('Margherita').waitFor()
  // The promotions that never came are no reason to wait for them.
  expect(Date.now() - began).toBeLessThan(7000)

  await signIn(page)
  await goTo('cart/selectAddress')
  await page.getByText('Saint-Roch').waitFor()
  await goTo('checkout')
  await page.locator('.payChoice[value="cash"]').click()
  await page.locator('.checkoutPageSubmit:enabled').click()
  await page.locator('#timeline .orderCompleted:visible .invoice_Number').waitFor()
  // What he has to pay stands in the order that his page has sent.
  expect(await page.locator('#timeline .amount_due').innerText()).toMatch(/\$1\d\.\d\d/)
  // Whether he gets a mail nobody has told.
  expect(await page.locator('#timeline .orderCompleted .email').count()).toBe(0)
  await page.waitForFunction(() => !vimo.datas.sendingOrder && vimo.modules.cart.isEmpty())

  const [order] = Object.keys(demo.merchant.book)
  await goTo('account/orderHistory')
  await page.locator(`#orderHistory [data-id="${order}"] .viewOrder`).click()
  await page.locator('.orderDetailsPage').waitFor()
  await goTo('account')
  await page.getByText('camille@example.com').waitFor()
  await goTo('account/addresses')
  const address = page.locator('.addressItemRow', { hasText: 'rue Fabre' })
  // Without a number the street stands alone, and what a branch delivers to has been located.
  expect(await address.innerText()).toMatch(/^rue Fabre$/m)
  expect(await address.locator('.text-danger').count()).toBe(0)
  expect(complaints).toEqual([])
})
