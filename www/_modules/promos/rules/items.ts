import type { Cart, CartItem } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { ItemRows, PromoCategory, PromoRules, PromoSite } from '../protocol'

type Menu = Pick<PromoSite, 'categories' | 'products'>
type Choice = { enabled?: unknown }

export const isChosen = (entry: Choice | undefined): boolean => String(entry?.enabled) === '1'
const chosen = <Entry extends Choice>(entries: Record<string, Entry> = {}): [string, Entry][] =>
  Object.entries(entries).filter(([, entry]) => isChosen(entry))
const isEmpty = (entries: object = {}): boolean => !Object.keys(entries).length

/** The test that tells whether a promotion may touch an item, ready for many of them. */
export function itemTest(promo: PromoRules, { categories, products }: Menu): (item: CartItem) => boolean {
  const single = new Set<string>()
  const whole = new Set<string | undefined>()
  const masters = new Set<string | undefined>()
  const add = (id: string, entry: PromoCategory, isMaster = false): void => {
    const listed = chosen(entry.products)
    for (const [product] of listed) single.add(product)
    // A list that chooses no product leaves the category as a whole.
    if (listed.length) return
    whole.add(id)
    if (isMaster) masters.add(id)
  }
  for (const [id, entry] of chosen(promo.categories)) {
    if (isEmpty(entry.slaves)) add(id, entry, true)
    else for (const [slave, inner] of chosen(entry.slaves)) add(slave, inner)
  }
  return (item) => {
    if (single.has(item.id)) return true
    if (!whole.size) return false
    const product = products[item.id]
    const category = (typeof product === 'object' && product.divisionid) || item.divisionid
    return whole.has(category) || (masters.size > 0 && masters.has(categories[category ?? '']?.parent))
  }
}

/** The ids of the categories and products that a promotion names. */
export function validIds({ categories: entries = {} }: PromoRules, { categories, products }: Menu): string[] {
  const childrenOf = (id: string): string[] => Object.keys(categories).filter((one) => categories[one]?.parent === id)
  const ids = Object.entries(entries).flatMap(([id, entry]) => {
    const inner = entry.parent ? [entry.parent] : (insideOf(entry) ?? childrenOf(id))
    return isChosen(entry) ? [...inner, id] : inner
  })
  return [...new Set(ids)].filter((id) => id in categories || id in products)
}

/** What an entry names one by one; nothing when it is meant as a whole. */
function insideOf({ products, slaves = {} }: PromoCategory): string[] | undefined {
  const listed = chosen(products)
  if (listed.length) return listed.map(([id]) => id)
  if (isEmpty(slaves)) return undefined
  return Object.entries(slaves).flatMap(([id, entry]) => insideOf(entry) ?? (isChosen(entry) ? [id] : []))
}

/** The test whether one of the ids that a promotion names is that of an item or of its category. */
export function idTest(promo: PromoRules, menu: Menu): (item: CartItem) => boolean {
  const ids = new Set<string | undefined>(validIds(promo, menu))
  return ({ id, divisionid }) => ids.has(id) || ids.has(divisionid)
}

/** The items of an order. One that can't be had costs nothing, so nothing can be taken off it either. */
export const itemsByRow = ({ customers }: Cart): ItemRows =>
  Object.fromEntries(
    customers.map(({ items = [], unavailableItems = [] }, row) => {
      const lost = new Set(unavailableItems.flatMap(({ id, type }) => (type === 'product' ? id : [])))
      return [row, lost.size ? items.filter((item) => item && !lost.has(item.id)) : items]
    }),
  )

/** The items that a promotion may touch; customers without any are left out. */
export function eligibleItems(promo: PromoRules, infos: ItemRows | undefined, menu: Menu): ItemRows {
  const isEligible = itemTest(promo, menu)
  const rows = rowsOf(infos).map(([row, items]): [number, CartItem[]] => [row, items.filter(isEligible)])
  return Object.fromEntries(rows.filter(([, items]) => items.length))
}

/** The customers' items with their rows, in ascending order. */
export const rowsOf = (infos: ItemRows = {}): [number, CartItem[]][] =>
  Object.entries(infos).map(([row, items]) => [Number(row), items?.filter(Boolean) ?? []])

export const unitsOf = (items: CartItem[]): number => items.reduce((sum, { qty }) => sum + toNumber(qty), 0)

/** The base price of one unit; both halves count. */
export const unitPriceOf = ({ unitprice, halfnhalf }: CartItem): number =>
  toNumber(unitprice) + (halfnhalf ? toNumber(halfnhalf.unitprice) : 0)

/** What one unit costs with its extras. The price of a party combo is that of all its units. */
export const fullPriceOf = ({ customizable, price, qty }: CartItem): number =>
  toNumber(price) / ((customizable || undefined)?.partyCombo ? toNumber(qty) : 1)

/** Puts the items into the order of their unit prices, cheapest first; `descending` reverses that. */
export function sortByPrice({ items }: { items: CartItem[] | CartItem }, descending = false): CartItem[] {
  const list = Array.isArray(items) ? items : [items]
  list.sort((one, other) => unitPriceOf(one) - unitPriceOf(other))
  return descending ? list.reverse() : list
}

export function isSizeAllowed({ restrictions }: PromoRules, size: CartItem['size']): boolean {
  const specific = restrictions?.specificSizes
  return specific?.enabled !== 'true' || specific.size?.[size || '']?.enabled === 'true'
}

/** The items in sets within which a promotion counts their units: all in one, or by size and by category. */
export function setsOf(promo: PromoRules, items: CartItem[]): CartItem[][] {
  const { samesizeonly, samecategoryonly } = promo.restrictions ?? {}
  const bySize = samesizeonly === 'true'
  const sets = new Map<string, CartItem[]>()
  for (const item of items) {
    if (bySize && !(item.size && isSizeAllowed(promo, item.size))) continue
    const key = JSON.stringify([bySize && item.size, samecategoryonly === 'true' && item.divisionid])
    const set = sets.get(key)
    if (set) set.push(item)
    else sets.set(key, [item])
  }
  return [...sets.values()]
}

/** A number of a promotion; what is none stays "not a number", which passes no comparison. */
export const decimal = (value: unknown): number => Number.parseFloat(String(value))

/** Notes down that a promotion counts these items, for the percentages that don't combine with it. */
export function note(id: string, items: CartItem[], { notes }: Pick<PromoSite, 'notes'>): void {
  for (const item of items) {
    ;(notes.eligibleProducts[id] ??= []).push(item.id)
    ;(notes.eligibleProductsByPromo[item.id] ??= []).push(id)
  }
}
