/*
 * Answers what the client asks about the menu: categories, batches of products, search, single
 * products, stock and suggestions. Lists of products go through batchOf, which filters by menu and
 * division, sorts if asked and cuts out one stretch; the handlers for updates and similar products
 * call it with another limit and reshape the result. Everything is read from the merchant at the
 * time of the request, and nothing here changes him.
 */
import { centralMenuBranch } from '../../www/_modules/branchs/fcts'
import type { CategoryList } from '../../www/_modules/categories/protocol'
import { priceOf } from '../../www/_modules/products/fcts'
import type { BatchVars, ProductBatch } from '../../www/_modules/products/protocol'
import { remove as removeAccents } from '../../www/core/functions/accents'
import type { ProductRecord } from '../../www/core/records'
import type { Answers } from '../link'
import type { Merchant } from '../merchant'
import { pairings } from '../merchant/menu/pairings'

/** The menu that a branch has, for itself or for others too. */
export const categoriesOf = ({ builders, categories, products }: Merchant, menu: string): CategoryList => ({
  items: categories.filter(({ clientid }) => clientid === menu),
  builder: builders.filter((id) => products[id]?.clientid === menu),
})

interface Wish {
  branch?: string
  /** A category, or "featured" or "complements". */
  divisionid: string
  /**
   * The position of the first product wanted in the filtered and sorted list, counted from 0.
   */
  start: number
  sort?: string
  language?: string
  mode?: string | null
  vars?: BatchVars
  limit?: number
}

/** The client asks once for the lists that the server composes: they come whole. */
const isComposed = (division: string): boolean => ['featured', 'complements'].includes(division)

/** Some products of a category: six from `start` on, as many as the client takes at a time. */
export function batchOf(merchant: Merchant, { divisionid, start, vars, ...wish }: Wish): ProductBatch {
  // Without a limit of its own a composed list has no end, and slice then takes everything up to
  // the last product. Any other division gets six.
  const { limit = isComposed(divisionid) ? Number.POSITIVE_INFINITY : 6 } = wish
  // A prepared file names no branch: its category belongs to one menu.
  const menu = wish.branch && centralMenuBranch(wish.branch, merchant.branches[wish.branch], merchant.options)
  const belongs = (product: ProductRecord): boolean => {
    // Checked before the division, so featured products and complements also stay within the menu
    // of the branch. Without a branch this check is skipped.
    if (menu && product.clientid !== menu) return false
    if (divisionid === 'featured') return product.featured?.enabled === '1'
    if (divisionid === 'complements') return ['drinks', 'desserts'].includes(product.type?.main ?? '')
    return product.divisionid === divisionid
  }
  const products = Object.values(merchant.products).filter(belongs)
  // filter has made a new array, so sorting in place doesn't disturb the merchant's products.
  if (wish.sort) products.sort(order(wish))
  const items = products.slice(start, start + limit)
  // success depends on the whole list, not on this stretch: with 8 products and start 12 the
  // result is a success with a count of 0 and 8 available.
  return {
    result: products.length ? 'success' : 'error',
    ...(!products.length && { errormsg: 'no_products_found' }),
    items: Object.fromEntries(items.map((product) => [product.id, product])),
    start,
    count: items.length,
    totalAvailable: products.length,
    divisionid,
    ...(vars && { vars }),
    lastUpdated: merchant.changed,
  }
}

type Order = (a: ProductRecord, b: ProductRecord) => number
/**
 * Compares by price if sort begins with "price", otherwise by name; an ending "desc" turns the
 * order round. A product without a name in the language is sorted by its default name.
 */
function order({ sort = '', language = 'fr_CA', mode, branch }: Partial<Wish>): Order {
  const way = sort.endsWith('desc') ? -1 : 1
  const name = (product: ProductRecord): string => product.locales?.[language]?.name ?? product.defaultname ?? ''
  const price = (product: ProductRecord): number => Number(priceOf({ product, branch, mode, now: new Date() }))
  // localeCompare takes language tags with a hyphen and throws on "fr_CA", so the underscore is
  // replaced first.
  return sort.startsWith('price')
    ? (a, b) => way * (price(a) - price(b))
    : (a, b) => way * name(a).localeCompare(name(b), language.replace('_', '-'))
}

export function menuAnswers(merchant: Merchant): Answers {
  const kindOf = (id: string): string => merchant.products[id]?.type?.main ?? ''
  return {
    'categories/get': ({ branch }) => categoriesOf(merchant, branch),
    'products/get': (datas) => {
      const { updatedSince } = datas
      if (updatedSince === undefined) return batchOf(merchant, datas)
      // Nobody notes what has changed of a category: all of it, or nothing.
      const limit = merchant.changed > Number(updatedSince) ? Number.POSITIVE_INFINITY : 0
      // With a change at 500, a client that was updated at 400 gets everything from start on, and
      // one updated at 500 gets no items. The total still counts the whole category in both cases.
      return { ...batchOf(merchant, { ...datas, limit }), updatedSince }
    },
    'products/getSimilarProducts': (datas) => {
      // Fetches up to 100 first and cuts to the client's limit only after the excluded products
      // are gone; otherwise these would use up places. Sorting is switched off, as the order is
      // shuffled anyway.
      const whole = batchOf(merchant, { ...datas, sort: '', limit: 100 })
      const similar = Object.values(whole.items).filter(({ id }) => !datas.exclude.includes(id))
      const items = similar.sort(() => Math.random() - 0.5).slice(0, datas.limit)
      return {
        ...whole,
        items: Object.fromEntries(items.map((product) => [product.id, product])),
        count: items.length,
        totalAvailable: similar.length,
      }
    },
    'products/search': ({ q, mode, language, branch }) => {
      // Both the search text and the product's text go through this, so accents, capitals and the
      // form of the apostrophe make no difference: "D’Été" and "d'ete" match. Missing texts count
      // as empty.
      const plain = (...texts: (string | undefined)[]): string =>
        removeAccents(texts.join(' ').normalize()).replace(/’/g, "'").toLowerCase()
      const wanted = plain(q.trim())
      // Holds enabled categories only. A product whose category isn't in here is never found, even
      // if its name matches.
      const shown = new Map(merchant.categories.flatMap((one) => (one.enabled === '1' ? [[one.id, one]] : [])))
      const menu = branch && centralMenuBranch(branch, merchant.branches[branch], merchant.options)
      const found = Object.values(merchant.products).flatMap((product) => {
        if (menu && product.clientid !== menu) return []
        const category = shown.get(product.divisionid ?? '')
        const { name, description } = product.locales?.[language] ?? {}
        const master = shown.get(category?.parent ?? '')
        // The names of the category and its parent are searched too, so the word for a kind of
        // dish finds dishes that don't bear it themselves. An empty search text matches every
        // product shown.
        const about = plain(name, description, ...[category, master].map((one) => one?.locales?.[language]?.name))
        return category && about.includes(wanted) ? [{ product, name, isNamed: plain(name).includes(wanted) }] : []
      })
      // Products whose own name matches come first. The sort is stable, so within both groups the
      // merchant's order remains.
      found.sort((one, other) => Number(other.isNamed) - Number(one.isNamed))
      const results = found.map(({ product, name }) => {
        const { id, defaultname } = product
        return { id, name, defaultname, price: Number(priceOf({ product, branch, mode, now: new Date() })) }
      })
      return { results }
    },
    'products/getProduct': ({ id }) => {
      const item = merchant.products[id]
      return item ? { item } : { errormsg: 'unknown_product', id }
    },
    'products/getPriceAndStatusOverride': ({ id, branch }) => {
      // An unknown product gets empty overrides, the same answer as one that has none.
      const { priceOverride = {}, statusOverride = {} } = merchant.products[id] ?? {}
      return { id, branch, priceOverride, statusOverride }
    },
    'products/getStock': ({ id }) => {
      const stock = merchant.products[id]?.stock
      return stock ? { stock } : {}
    },
    'cart/smartComplements.composition': ({ products }) => ({
      composition: [...new Set(products.map(({ id }) => kindOf(id)))],
    }),
    // What goes with a product, or with all of the order, and isn't in it yet: a drink beside a pizza.
    'cart/smartComplements.suggestion': ({ id, catid, page, complements, products = [] }) => {
      const present = new Set([...((complements as string[] | undefined) ?? []), ...products.map(kindOf)])
      // On the cart page every kind already present asks for its pairings; elsewhere the page
      // itself names the kind.
      const wanted = page === 'cart' ? [...present] : [page]
      const suggestion = new Set(wanted.flatMap((kind) => pairings[kind] ?? []))
      // Removing entries from a Set while going through it is well defined in JavaScript. A kind
      // that is already present or a stock of exactly 0 rules a product out; one without a stock
      // record stays.
      for (const one of suggestion)
        if (present.has(kindOf(one)) || merchant.products[one]?.stock?.units === 0) suggestion.delete(one)
      return { ...(id && { id }), ...(catid && { catid }), suggestion: [...suggestion] }
    },
  }
}
