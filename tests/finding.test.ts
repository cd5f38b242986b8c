import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId } from '../demo/merchant/branches'
import { categoryId, productId } from '../demo/merchant/menu/card'
import { openClient } from './harness'

const query = `?branch=${branchId('plateau')}&mode=Carryout&duetime=asap`
const go = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => {
    location.hash = hash
  }, `#!/${route}`)

test('the search follows the typing, whatever comes late, and the keyboard opens what it has found', async () => {
  const { page, demo, complaints } = await openClient({
    path: query,
    prepare: ({ merchant }) => {
      merchant.products[productId('caesar')]!.locales!.en_CA!.name = '<b>Caesar</b> &amp; co'
    },
  })
  await go(page, `category/${categoryId('salads')}`)
  await page.locator('button.search').click()
  const queries = (): string[] =>
    demo.received.flatMap(({ name, datas }) => (name === 'products/search' ? [(datas as { q: string }).q] : []))
  const names = page.locator('.searchMenu [role="option"] > span:first-child')

  const held = demo.hold('products/search')
  await page.keyboard.type('ca')
  await page.waitForTimeout(300)
  await page.keyboard.type('es')
  await expect.poll(queries).toEqual(['caes'])
  await page.keyboard.press('Backspace')
  await expect.poll(queries).toEqual(['caes', 'cae'])
  await page.keyboard.type('sar')
  await expect.poll(() => held.waiting).toBe(3)
  held.release('reversed')
  await expect.poll(() => names.allTextContents()).toEqual(['Caesar & co'])
  expect(await names.locator('mark').textContent()).toBe('Caesar')

  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.type('xyz')
  await page.locator('.searchMenu a[href="#!/categories"]').waitFor()
  await page.keyboard.press('ControlOrMeta+a')
  // Enter searches for less than the typing does.
  await page.keyboard.type('te')
  await page.keyboard.press('Enter')
  await names.nth(1).waitFor()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowUp')
  const last = (await page.locator('.searchMenu [role="option"]').last().getAttribute('href'))!
  await page.keyboard.press('Enter')
  await page.waitForFunction((hash) => location.hash === hash, last)
  expect(complaints).toEqual([])
})
