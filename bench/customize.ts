/*
 * Measures how long the form of a product with many extras blocks the page, once for a fresh
 * product and once for a line of the cart that already has choices. `openMenu` brings the page to
 * a menu with the product's record loaded, so that fetching it isn't part of the figure. The
 * second measure fills in the form and adds the line untraced, then traces only its reopening.
 */
import type { Page } from 'playwright-core'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { type Bench, longestTask, type Measure } from './measure'

declare const vimo: Root

const id = productId('gift-basket')

/** A menu that is open, and in it a product with 120 extras whose record is there. */
async function openMenu({ demo, open }: Bench): Promise<Page> {
  const branch = branchId('plateau')
  // Has to come before `open`, so that the client loads the merchant as it is changed here.
  openAllDay(demo.merchant.branches[branch]!)
  const page = await open()
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
    location.hash = '#!/category/featured'
  }, branch)
  await page.locator('.addFromList').first().waitFor()
  await page.evaluate(
    (id) => new Promise<void>((done) => vimo.modules.products.single.load(id, false, false, done)),
    id,
  )
  await page.waitForTimeout(2000)
  return page
}

/**
 * `void` drops what `show` returns, so the call ends without waiting for the form; callers wait a
 * fixed time instead.
 */
const openForm = (page: Page): Promise<void> =>
  page.evaluate((id) => void vimo.modules.products.customizeModal.mapProduct.show({ id }), id)

const countOf = (page: Page, selector: string): Promise<number> =>
  page.locator(`#customizeProductModal ${selector}`).count()

const measures: Measure[] = [
  {
    name: 'The longest task from the tap to the form of a product with 120 extras, on a slow phone',
    unit: 'ms',
    most: 50,
    async run(bench) {
      const page = await openMenu(bench)
      const longest = await longestTask(page, async () => {
        await openForm(page)
        await page.waitForTimeout(1500)
      })
      // Looked for afterwards only: the search would count too.
      if ((await countOf(page, '.extrasTable:visible')) !== 12) throw new Error('No form')
      return longest
    },
  },
  {
    name: 'The same for a line of the cart with twenty of them',
    unit: 'ms',
    most: 50,
    async run(bench) {
      const page = await openMenu(bench)
      await openForm(page)
      await page.waitForTimeout(2000)
      await page.evaluate(() => {
        const names = document.querySelectorAll<HTMLElement>('#customizeProductModal tr[data-id] .itemName')
        // Every sixth of the 120 names: places 0, 6, 12 and so on up to 114, which makes the 20
        // choices counted at the end.
        for (const [place, name] of names.entries()) if (place % 6 === 0) name.click()
        document.querySelector<HTMLElement>('#customizeProductModal .addFromModal')!.click()
      })
      await page.waitForTimeout(2000)
      const longest = await longestTask(page, async () => {
        await page.evaluate(() => void vimo.modules.products.customizeModal.changeCust(0, 0))
        await page.waitForTimeout(1500)
      })
      // The reopened form has to show the same 20 choices, or a short task would only mean that it
      // drew less.
      if ((await countOf(page, '[data-checked="true"]')) !== 20) throw new Error('The choices are lost')
      return longest
    },
  },
]
export default measures
