import { hasCatalogue, readCatalogue } from '../../core/catalogue'
import { changed } from '../../core/changed'
import { byId } from '../../core/merge'
import { ask } from '../../core/page/ask'
import type { CategoryRecord, ProductRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import { isMeal } from '../cart/rules/contents'
import { unmarkedMenus } from '../cart/unmarkedMenus'
import { isHiddenAt } from '../categories/fcts'
import { categoriesOf, currentMenu, isMaster } from '../categories/view'
import type { ProductBatch } from '../products/protocol'
import { canOrderNow } from '../products/status'

/** The first categories of the menu that have meals. While none is known, they are looked for. */
export function meals(): { id: string; menu: string }[] {
  const found = new Set<string>()
  for (const product of Object.values(vimo.datas.products))
    if (typeof product === 'object' && product?.divisionid && isMeal(product) && canOrderNow(product.id))
      found.add(product.divisionid)
  const menu = currentMenu()
  if (!found.size) {
    void lookFor(menu)
    return []
  }
  const categories = categoriesOf(menu)
  // "Medium, 12 inches" says little without the pizzas that it belongs to.
  const above = (id: string): string => {
    const { parent = id } = categories[id]!
    return categories[parent] ? parent : id
  }
  const places = new Set(Object.keys(categories).flatMap((id) => (found.has(id) ? [above(id)] : [])))
  return [...places].slice(0, 3).map((id) => ({ id, menu }))
}

/** Menus that have been looked through. */
const seen = new Set<string>()

/**
 * Asks for the first products of each category: after a reload the page knows little more than what is in the cart. A menu on
 * which nothing says whether it is a meal has none to ask for, and nobody could order there.
 */
async function lookFor(menu: string): Promise<void> {
  const { branch } = vimo.datas.cart
  const hasProducts = (category: CategoryRecord): boolean => !isHiddenAt(category, branch) && !isMaster(category.id)
  const categories = Object.values(categoriesOf(menu)).filter(hasProducts)
  if (!categories.length || seen.has(menu)) return
  seen.add(menu)
  const batches = await Promise.all(categories.map(({ id }) => firstOf(id)))
  // Another menu may be before the customer now, and what hasn't come says nothing.
  if (menu !== currentMenu() || batches.includes(undefined)) return void seen.delete(menu)
  const products = batches.flatMap((items) => items!)
  if (products.some((product) => (product.isMeal ?? null) !== null)) return changed()
  unmarkedMenus.add(menu)
  vimo.modules.cart.reprice()
}

/** The first products of a category, which are kept; nothing when they can't be had. */
async function firstOf(divisionid: string): Promise<ProductRecord[] | undefined> {
  const { branch, mode } = vimo.datas.cart
  const file = hasCatalogue('products') && (await readCatalogue<ProductBatch>('products', divisionid, 0))
  const wish = { branch: branch ?? '', mode, language: vimo.cfg.language, divisionid, start: 0 }
  const batch = file || (await ask('products/get', wish))
  if (!batch) return undefined
  const items = byId(batch.items)
  vimo.modules.products._parseReceived({ ...batch, items, divisionid, start: 0 }, false)
  return Object.values(items)
}
