import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { longestTask, type Measure } from './measure'

declare const vimo: Root

const measures: Measure[] = [
  {
    name: 'The longest task from the tap to the form of a product with 120 extras, on a slow phone',
    unit: 'ms',
    most: 50,
    async run({ demo, open }) {
      const branch = branchId('plateau')
      openAllDay(demo.merchant.branches[branch]!)
      const page = await open()
      await page.evaluate((branch) => {
        Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
        location.hash = '#!/category/featured'
      }, branch)
      await page.locator('.addFromList').first().waitFor()
      const id = productId('gift-basket')
      await page.evaluate(
        (id) => new Promise<void>((done) => vimo.modules.products.single.load(id, false, false, done)),
        id,
      )
      await page.waitForTimeout(2000)
      const longest = await longestTask(page, async () => {
        await page.evaluate((id) => void vimo.modules.products.customizeModal.mapProduct.show({ id }), id)
        await page.waitForTimeout(1500)
      })
      // Looked for afterwards only: the search would count too.
      if ((await page.locator('#customizeProductModal .extrasTable:visible').count()) !== 12) throw new Error('No form')
      return longest
    },
  },
]
export default measures
