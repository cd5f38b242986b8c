import type { CategoryRecord } from '../../core/records'
import { dueOf } from '../../core/rules/dueTime'
import { nowAt } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import { isAvailable, isOfferedAt } from './fcts'

/** The record of a category in a menu, once it has arrived. */
export function categoryIn(menu: string, id = ''): CategoryRecord | undefined {
  const records = vimo.datas.categories[menu]
  return typeof records === 'object' ? records[id] : undefined
}

/** The category rule, asked about the cart and the menu of its branch. */
export const _categoriesFCTS = {
  isAvailable(id: string): boolean {
    const { branchs, cart, options } = vimo.datas
    const menu = vimo.modules.categories._branch(cart.branch ?? '')
    const owner = branchs[menu]
    const category = categoryIn(menu, id)
    if (!owner || !isOfferedAt(category, cart.branch)) return false
    try {
      const { branch, mode } = cart
      const groups = options.menu?.availabilityGroups
      return isAvailable({
        category,
        branch,
        mode,
        duetime: dueOf(cart),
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
