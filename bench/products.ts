/*
 * Measures the list of products in the category that has the most of them. `openCategory` puts the
 * client there, at a desktop's or a phone's size, and answers each request for a picture under
 * `/medias/` with one local photo. The first measure compares drawing six cards through `display`
 * with setting their markup. The other two trace the longest task, one while the list is scrolled
 * to 200 cards and one while the customer leaves it.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import type { Demo } from '../demo/server'
import type { ProductBatch } from '../www/_modules/products/protocol'
import type { Root } from '../www/core/vimo'
import { type Bench, longestTask, type Measure, ratioInPage } from './measure'

declare const vimo: Root

/** The category with the most products. */
function longest({ merchant }: Demo): string {
  const counts: Record<string, number> = {}
  for (const { divisionid = '' } of Object.values(merchant.products)) counts[divisionid] = (counts[divisionid] ?? 0) + 1
  // The highest count comes first; of two that are equal, the one that `Object.keys` lists first
  // wins, as the sort is stable.
  return Object.keys(counts).sort((one, other) => counts[other]! - counts[one]!)[0]!
}

const photo = join(import.meta.dirname, '../node_modules/@lobehub/fluent-emoji-3d/assets/1f355.webp')

async function openCategory(
  { demo, open }: Bench,
  window = { width: 1280, height: 720 },
): Promise<{ page: Page; category: string }> {
  const category = longest(demo)
  const page = await open()
  // A merchant's pictures are photos, which the browser reads beside the page. The demo's drawings would be the page's work.
  await page.route(/\/medias\//, (route) => route.fulfill({ contentType: 'image/webp', path: photo }))
  await page.setViewportSize(window)
  await page.evaluate(
    ({ branch, category }) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout', duetime: 'asap' })
      location.hash = `#!/category/${category}`
    },
    { category, branch: Object.keys(demo.merchant.branches)[0]! },
  )
  // The index counts from 0, so this waits for the sixth card.
  await page.locator('.ItemContainer').nth(5).waitFor()
  return { page, category }
}

const phone = { width: 390, height: 844 }

/** Counts without the browser driver's own search, whose work would show in the measures. */
const countProducts = (page: Page): Promise<number> =>
  page.evaluate(() => document.getElementsByClassName('ItemContainer').length)

/**
 * Ends only when 200 cards are in the document at once, so the category must have that many. Each
 * turn moves by 250 pixels and leaves the page 50 ms to add more.
 */
async function scrollToEnd(page: Page): Promise<void> {
  while ((await countProducts(page)) < 200) {
    await page.mouse.wheel(0, 250)
    await page.waitForTimeout(50)
  }
}

const measures: Measure[] = [
  {
    name: 'Drawing six products until they can be seen, against setting their finished markup',
    most: 3,
    async run(bench) {
      const { page, category } = await openCategory(bench)
      await page.waitForTimeout(1000)
      return ratioInPage(
        page,
        (divisionid) => {
          const list = document.querySelector('.ProductsList > ul') as HTMLElement
          const records = Object.values(vimo.datas.products).slice(0, 6) as ProductBatch['items'][string][]
          const items = Object.fromEntries(records.map((record) => [record.id, record]))
          const batch: ProductBatch = { result: 'success', items, start: 0, count: 6, totalAvailable: 6, divisionid }
          // Both ways lay out whole cards, which the page puts off until they come on the screen.
          document.head.append(
            Object.assign(document.createElement('style'), {
              textContent: '.ItemContainer { content-visibility: visible !important }',
            }),
          )
          // No motion: it would only add waiting.
          vimo.datas.options.design!.effects = { productListFadeIn: { enabled: '0' } }
          // Reading `offsetHeight` makes the browser lay out the list at once; without it the
          // layout would fall after the clock is read, and the step would look cheaper than it is.
          const draw = (): number => {
            list.replaceChildren()
            vimo.modules.products.display(batch)
            return list.offsetHeight
          }
          // Drawn once before the timing, as the yardstick needs the finished markup of these same
          // six products.
          draw()
          const finished = list.innerHTML
          const set = (): number => {
            list.innerHTML = finished
            return list.offsetHeight
          }
          return [draw, set]
        },
        category,
      )
    },
  },
  {
    name: 'Longest task while a phone scrolls through a category of 200 products to its end',
    most: 50,
    unit: 'ms',
    async run(bench) {
      const { page } = await openCategory(bench, phone)
      return longestTask(page, () => scrollToEnd(page))
    },
  },
  {
    name: 'Longest task when the customer leaves it for another category',
    most: 50,
    unit: 'ms',
    async run(bench) {
      const { page } = await openCategory(bench, phone)
      // The scrolling is over before the trace starts, so the figure is for leaving 200 cards and
      // not for drawing them.
      await scrollToEnd(page)
      await page.waitForTimeout(1000)
      return longestTask(page, async () => {
        await page.evaluate(() => {
          location.hash = '#!/category/featured'
        })
        await page.waitForTimeout(1000)
      })
    },
  },
]
export default measures
