import { nowAt } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import { isAvailable, isOfferedAt } from './fcts'

/** The category rule, asked about the cart and the menu of its branch. */
export const _categoriesFCTS = {
  isAvailable(id: string): boolean {
    const { branchs, cart, categories, options } = vimo.datas
    const menu = vimo.modules.categories._branch(cart.branch ?? '')
    const owner = branchs[menu]
    const records = categories[menu]
    const category = typeof records === 'object' ? records[id] : undefined
    if (!owner || !isOfferedAt(category, cart.branch)) return false
    try {
      const { branch, mode, duetime } = cart
      const groups = options.menu?.availabilityGroups
      return isAvailable({
        category,
        branch,
        mode,
        duetime,
        groups,
        clock: nowAt(owner, vimo.Date.get()),
      })
    } catch (error) {
      vimo.log('L', ['_categoriesFCTS isAvailable catch(e)', error, id])
      return true
    }
  },
}
Object.assign(globalThis, { _categoriesFCTS })
