import type { CategoryRecord, ImageInfos } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { canOrderNow, productAt } from '../products/status'
import { isHiddenAt } from './fcts'
import type { CategoryImage, CategoryView } from './protocol'

const isChild = ({ id, parent }: CategoryRecord): boolean => !!parent && parent !== id
const position = ({ indexer }: CategoryRecord): number => Number(indexer) || 0

/** The branch whose menu the customer has before him. */
export const currentMenu = (): string => vimo.modules.categories._branch(vimo.datas.cart.branch ?? '')

/** The categories of a menu that have arrived. */
export function categoriesOf(menu: string = currentMenu()): Record<string, CategoryRecord> {
  const records = vimo.datas.categories[menu]
  return typeof records === 'object' ? records : {}
}

/**
 * The categories of the chosen branch, in their order, ready to be shown; those under `parent` alone if it is given.
 * The records of categories that have others under them are marked so.
 */
export function formatCategories(parent?: string): CategoryView[] {
  const { branch } = vimo.datas.cart
  const menu = currentMenu()
  const records = Object.values(categoriesOf(menu))
  const listed = records.filter((record) => !isHiddenAt(record, branch))
  const masters = records.filter((record) => !isChild(record) && (!parent || record.id === parent))
  const views = masters.flatMap((master) => {
    const children = listed.filter((record) => isChild(record) && record.parent === master.id)
    master.hasslaves = children.length > 0
    // A master that the branch leaves out is here for the sake of its children.
    if (!children.length && !listed.includes(master)) return []
    const slaves = children.map((record) => format(record, menu)).sort(inOrder)
    return format(master, menu, slaves)
  })
  return parent ? (views[0]?.slaves ?? []) : views.sort(inOrder)
}

/** The chosen branch offers others under this category. */
export const isMaster = (id: string): boolean =>
  Object.values(categoriesOf()).some(
    (record) => isChild(record) && record.parent === id && !isHiddenAt(record, vimo.datas.cart.branch),
  )

/** The ids of what the navigation offers now: categories, and products that are put together step by step. */
export function offeredNow(): string {
  const { categories } = vimo.modules
  const ids = Object.keys(categoriesOf()).filter((id) => categories._fcts.isAvailable(id))
  const builders = vimo.datas.productBuilder?.sidebarItems ?? []
  return [...ids, ...builders.filter((id) => !productAt(id) || canOrderNow(id))].join()
}

const inOrder = (a: CategoryRecord, b: CategoryRecord): number => position(a) - position(b)

function format(record: CategoryRecord, menu: string, slaves: CategoryView[] = []): CategoryView {
  const { categories } = vimo.modules
  const { images, isFavorite, isGlutenFree, isVege } = record.options ?? {}
  const path = `vimo.datas.categories.${menu}.${record.id}.locales.%LANG%`
  const picture = pictureOf(images?.thumbnail, images?.banner)
  const mark = (option?: { enabled?: unknown }): [true] | false => isOn(option?.enabled) && [true]
  const view: CategoryView = {
    ...structuredClone(record),
    localepath: `${path}.name`,
    description: `${path}.description`,
    slaves,
    hasslaves: slaves.length > 0,
    imageid: picture.id ?? '',
    imageInfos: picture.infos ?? '',
    hasBanner: !!picture.id,
    hasThumb: !!record.thumbnail,
    isFavorite: mark(isFavorite),
    isGlutenFree: mark(isGlutenFree),
    isVege: mark(isVege),
  }
  if (isChild(record)) view.isSlave = 1
  if (isHiddenAt(record, vimo.datas.cart.branch)) delete view.isAvailable
  // The clock compares with what shows.
  else view.isAvailable = record.isAvailable = categories._fcts.isAvailable(record.id)
  return view
}

/** The first of the pictures that there is, else the site's own for what has none. */
function pictureOf(...pictures: (CategoryImage | undefined)[]): { id?: string; infos?: ImageInfos } {
  const own = pictures.find((picture) => vimo.isUUID(picture?.id))
  if (own) return { id: own.id, infos: own }
  const { noimageuse: id, noimageuseInfos: infos } = vimo.datas.options.menu ?? {}
  return id && id !== 'none' ? { id, infos } : {}
}

declare module '../../core/records' {
  interface MenuOptions {
    noimageuseInfos?: ImageInfos
  }
}
