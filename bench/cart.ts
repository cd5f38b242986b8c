/*
 * Measures the work that a cart gives the page: a quick add, the cart page with one line raised
 * and one removed, and the calculation of a large order. The first two start from `openMenu`,
 * which puts 20 lines in the cart, and trace the page for its longest task. The third builds its
 * cart with `largeCart` inside the page and compares the calculation with a JSON copy of the
 * result.
 */
import type { Page } from 'playwright-core'
import { openAllDay } from '../demo/merchant/branches'
import type { CartPart, Side } from '../www/_modules/cart/protocol'
import type { BranchRecord, ProductRecord } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { type Bench, longestTask, type Measure, ratioInPage } from './measure'

declare const vimo: Root

/**
 * Goes into the page as JSON, so it can hold plain records only.
 */
interface Menu {
  branches: Record<string, BranchRecord>
  products: Record<string, ProductRecord>
}

/** Runs in the page: 100 lines of two pizzas, each with three extras, whole and halved. */
function largeCart({ branches, products }: Menu): [() => void, () => void] {
  const { cart } = vimo.datas
  Object.assign(vimo.datas, { branchs: branches, products })
  Object.assign(cart, { branch: Object.keys(branches)[0], mode: 'Carryout' })
  const pizzas = Object.values(products).filter(({ type }) => type?.main === 'pizza')
  // The last group of the first pizza's extras serves all the pizzas; its items are either ids or
  // objects that have one.
  const toppings = pizzas[0]!.extras!.groups.at(-1)!.items.map((item) => (typeof item === 'string' ? item : item.id))
  const sides: Side[] = ['both', 'first', 'second']
  const part = (id: string, side: Side): CartPart => {
    const { codepos, defaultname, webprice } = products[id]!
    const fields = { id, side, code: codepos, defaultname, name: defaultname, webprice, unitprice: 0, price: 0, qty: 1 }
    return { ...fields, half: false, extras: false, inclusions: false, selected: 'true' }
  }
  const items = Array.from({ length: 100 }, (_, row) => {
    const { id, defaultname, divisionid, taxable, webprice } = pizzas[row % pizzas.length]!
    // One topping for each side, shifted by the row: row 0 takes toppings 0, 1 and 2, row 1 takes
    // 1, 2 and 3, and the remainder goes back to the start of the list at its end.
    const extras = [sides.map((side, place) => part(toppings[(row + place) % toppings.length]!, side))]
    return { id, qty: 2, name: defaultname, divisionid, taxable, webprice, extras, inclusions: false as const }
  })
  cart.customers = [{ crow: 0, items }]
  const calculate = (): void => vimo.modules.cart.calculate.calculate()
  // The check below needs the amounts, and the JSON copy has to be made of a cart that is already
  // priced.
  calculate()
  if (cart.hasUnavailableItem || !cart.total) throw new Error('The cart has no price')
  return [calculate, () => JSON.parse(JSON.stringify(cart))]
}

/** The menu, with 20 lines in the cart. */
async function openMenu({ demo, open }: Bench): Promise<Page> {
  const page = await open()
  const branch = Object.values(demo.merchant.branches)[0]!
  openAllDay(branch)
  await page.evaluate((id) => {
    Object.assign(vimo.datas.cart, { branch: id, mode: 'Carryout', duetime: 'asap' })
    location.hash = '#!/category/featured'
  }, branch.id)
  await page.locator('.addFromList').last().waitFor()
  await page.evaluate(
    (ids) =>
      new Promise<void>((done) => {
        vimo.datas.cart.customers[0]!.items = ids.map((id) => ({ id, qty: 2 }))
        vimo.modules.cart.update({}, done)
      }),
    Object.keys(demo.merchant.products).slice(0, 20),
  )
  await page.waitForLoadState('networkidle')
  return page
}

const measures: Measure[] = [
  {
    name: 'The longest task of a quick add to a cart of 20 lines, on a slow phone',
    most: 50,
    unit: 'ms',
    async run(bench) {
      const page = await openMenu(bench)
      // Clicks inside the page: a click by the driver would first look for the button and wait
      // until it is ready, and that work would be in the trace.
      return longestTask(page, () => page.evaluate(() => $('.addFromList').last()[0]!.click()))
    },
  },
  {
    name: 'The longest task while its page opens and one line goes up and another away, on a slow phone',
    most: 60,
    unit: 'ms',
    async run(bench) {
      const page = await openMenu(bench)
      const rows = (): Promise<number> => page.evaluate(() => $('#fullCart .ItemContainer').length)
      const longest = await longestTask(page, async () => {
        await page.evaluate(() => {
          location.hash = '#!/cart'
        })
        // A fixed wait, as polling for the rows would run in the traced page too.
        await page.waitForTimeout(1500)
        if ((await rows()) !== 20) throw new Error('The page is not complete')
        await page.evaluate(() => $('#fullCart [data-step="1"]').eq(9)[0]!.click())
        await page.waitForTimeout(1000)
        await page.evaluate(() => $('#fullCart .product_remove_link').eq(9)[0]!.click())
        await page.waitForTimeout(500)
      })
      // One of 20 lines was removed, so 19 have to be left; otherwise the figure would be for a
      // click that did nothing.
      if ((await rows()) !== 19) throw new Error('The line is still there')
      return longest
    },
  },
  {
    name: 'The amounts of a cart of 100 lines with extras, against a JSON round trip of it',
    most: 3,
    async run({ demo, open }) {
      const page = await open()
      // Answers once its file is there.
      await page.evaluate(() => vimo.modules.cart.calculate.calculate())
      const { branches, products } = demo.merchant
      return ratioInPage(page, largeCart, { branches, products })
    },
  },
]
export default measures
