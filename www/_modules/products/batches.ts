import { cacheSwitches, hasCatalogue, readCatalogue } from '../../core/catalogue'
import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { byId } from '../../core/merge'
import type { DatasOf } from '../../core/protocol'
import type { CategoryRecord, ProductRecord } from '../../core/records'
import { request } from '../../core/request'
import { isFilled } from '../../core/state'
import { whenInView } from '../../core/ui/inView'
import { vimo } from '../../core/vimo'
import { categoriesOf, currentMenu } from '../categories/view'
import { expectProducts, isEmpty, isOutdated } from './list'
import { expectCount } from './modules/stock/counting'
import { stockFor } from './modules/stock/held'
import type { BatchVars, ProductBatch } from './protocol'
import { doubtsSoFar, isCurrent } from './status'
import { heldProduct, keep } from './store'

type Wish = DatasOf<'products/get'>

const day = 86_400_000
/** After so many milliseconds an answer counts as lost. */
const patience = 20_000
/** The next products are asked for when the last ones are so many pixels away. */
const ahead = 200
const page = '#productsPage'
/** The lists that the server composes from products of several categories: they are asked for anew each time. */
const isComposed = (category: string): boolean => category === 'featured' || category === 'complements'

const menuOf = (branch: string | null): string => vimo.modules.categories._branch(branch ?? '')
const categoryOf = (id: string): CategoryRecord | undefined => (isComposed(id) ? undefined : categoriesOf()[id])

/** The ids of the products of a category that have come, in its order. */
function indexOf(category: string, menu = currentMenu()): string[] {
  const menus = vimo.datas.divisions_index
  const index = (menus[menu] ??= {})
  return (index[category] ??= [])
}

/** What stops the wait for the end of each list to come into view. */
const ends = new Map<string, () => void>()

/** For whom products are asked, and in which order. */
function customer(): Pick<Wish, 'branch' | 'mode' | 'language' | 'sort'> {
  const { branch, layoutopts, mode } = vimo.datas.cart
  return { branch: branch ?? '', mode, language: vimo.cfg.language, sort: layoutopts?.sortProducts }
}

/** What a sorted list depends on: names on the language, prices on branch and mode. Once that changes, it begins anew. */
function orderOf({ branch, mode, language, sort }: ReturnType<typeof customer>): string | undefined {
  return sort && [sort, ...(sort.startsWith('name') ? [language] : [branch, mode])].join()
}

/** Fetches and shows some products of a category, from a position on. What has come before shows at once. */
function _get(category: string, start: number, vars: BatchVars = {}): void {
  if (!start) ends.get(vars.selector ?? page)?.()
  const menu = currentMenu()
  const wish: Wish = { ...customer(), divisionid: category, start, vars }
  products.idxDB.list.get({ clientid: menu, divisionid: category }, (stored) => {
    if (stored?.items.length) {
      const items = Object.fromEntries(stored.items.map((product) => [product.id, product]))
      const count = stored.items.length
      return take(wish, { result: 'success', items, start, count, totalAvailable: count, divisionid: category })
    }
    if (start === 0 && showKnown(wish)) return
    fetchBatch(wish)
  })
}

/** Shows the products of a category that the client has already; false when the server has to be asked first. */
function showKnown(wish: Wish): boolean {
  const { divisionid, vars } = wish
  const record = categoryOf(divisionid)
  if (!record?.productsLoaded) return false
  if (vars?.force || record.productsSort !== orderOf(wish) || !indexOf(divisionid).every(isCurrent)) {
    indexOf(divisionid).length = 0
    record.productsLoaded = false
    return false
  }
  const loaded = record.productsLastLoaded ? new Date(record.productsLastLoaded).getTime() : Number.NaN
  if (vimo.Date.get().getTime() > loaded + day) {
    wish.updatedSince = record.productsLastUpdated
    return false
  }
  return showIndex(wish)
}

function showIndex({ divisionid, vars }: Wish): boolean {
  const record = categoryOf(divisionid)
  const ids = indexOf(divisionid)
  const held = ids.flatMap((id) => heldProduct(id) ?? [])
  // A product that is being loaded anew would be missing in the list.
  if (!record || !held.length || ids.some((id) => vimo.datas.products[id] === 'loading')) return false
  const batch: ProductBatch = {
    result: 'success',
    items: Object.fromEntries(held.map((product) => [product.id, product])),
    start: 0,
    count: held.length,
    totalAvailable: record.productsTotal ?? held.length,
    divisionid,
    vars,
  }
  show(batch, record.productsNext)
  return true
}

/** Asks the catalogue file, which knows neither another order nor what has changed, or else the server. */
async function fetchBatch(wish: Wish): Promise<void> {
  const { divisionid, sort, start, updatedSince } = wish
  const since = doubtsSoFar()
  const { dev_opt_no_cache, clearCache } = cacheSwitches('products')
  const send = (): void => {
    let isAnswered = false
    const datas: Wish = {
      ...wish,
      ...(dev_opt_no_cache && { dev_opt_no_cache }),
      ...(clearCache && { clearCache, forceCacheReload: true }),
    }
    request('products/get', datas, (batch, time) => {
      // An answer may come twice.
      if (!isAnswered) take(wish, batch && { ...batch, since }, time)
      isAnswered = true
    })
    setTimeout(() => {
      if (isAnswered || (updatedSince !== undefined && showIndex(wish))) return
      // Without a link it goes out again by itself.
      if (vimo.socket?.connected && !isOutdated(wish)) send()
    }, patience)
  }
  const isAsLaid = !sort && updatedSince === undefined && !isComposed(divisionid)
  if (dev_opt_no_cache || clearCache || !isAsLaid || !hasCatalogue('products')) return send()
  const file = await readCatalogue<ProductBatch>('products', divisionid, start)
  const items = byId(file?.items)
  if (!isFilled(items)) return send()
  // A file doesn't know what is left of its products.
  for (const id of Object.keys(items)) expectCount(id)
  take(wish, { ...file!, items, since })
}

function take(wish: Wish, answer: ProductBatch | undefined, time?: number | string): void {
  if (!answer) return refuse(wish)
  const { branch } = wish
  // The customer has another menu before him now, or has asked again for another order.
  if (menuOf(branch) !== currentMenu() || orderOf(wish) !== orderOf(customer())) return
  const items = byId(answer.items)
  takeItems(wish, { ...answer, items }, time)
  // Another branch that he has chosen since may have the same menu at other prices.
  if (branch !== customer().branch) for (const id of Object.keys(items)) products.single.priceAndStatusOverride.get(id)
}

function takeItems(wish: Wish, answer: ProductBatch, time?: number | string): void {
  const { divisionid, start, vars } = wish
  const { items } = answer
  // Category, start and place are those of the request, whatever the answer says.
  const { length } = Object.keys(items)
  const batch: ProductBatch = {
    ...answer,
    count: Number(answer.count ?? length),
    totalAvailable: Number(answer.totalAvailable ?? length),
    divisionid,
    start,
    vars,
  }
  const record = categoryOf(divisionid)
  if (!record) return products._parseReceived(batch)
  record.productsSort = orderOf(wish)
  record.productsLastLoaded = time
  if (answer.lastUpdated) noteUpdate(record, answer.lastUpdated)
  if (answer.updatedSince === undefined) return products._parseReceived(batch)
  const index = indexOf(divisionid)
  const askAnew = (): void => {
    delete wish.updatedSince
    void fetchBatch(wish)
  }
  if (!index.length) return askAnew()
  products._parseReceived(batch, false)
  products.getAllPricesOverride(index, () => showIndex(wish) || askAnew())
}

/** Says that there are no products where the first ones can't be had, unless some have come before. */
function refuse(wish: Wish): void {
  const { divisionid, start, updatedSince, vars } = wish
  if (updatedSince !== undefined && showIndex(wish)) return
  const nothing = { result: 'error', items: {}, count: 0, totalAvailable: 0 } as const
  products._parseReceived({ ...nothing, divisionid, start, vars })
}

/** A kiosk's host keeps for itself when the products of a category changed. */
function noteUpdate(record: CategoryRecord, lastUpdated: number | string): void {
  record.productsLastUpdated = lastUpdated
  const host = (globalThis as { _kiosk?: { storage?: { set?: (key: string, text: string) => void } } })._kiosk
  try {
    host?.storage?.set?.(`${currentMenu()}/categories/${record.id}/lastUpdated`, String(lastUpdated))
  } catch {}
}

/** Stores some products of a category, and shows them unless told not to. */
function _parseReceived(batch: ProductBatch, shows = true): void {
  const { divisionid, errormsg, result, start, totalAvailable } = batch
  const record = categoryOf(divisionid)
  if (shows && (result === 'error' || totalAvailable === 0)) {
    // Any other error may pass: the next visit goes on from there.
    if (errormsg === 'no_products_found') delete record?.productsNext
    if (isOutdated(batch)) return
    products.display({ ...batch, items: {} })
    // Products that failed to come are asked for again when the customer goes on looking for them.
    if (start && errormsg !== 'no_products_found')
      addEventListener('scroll', () => !isOutdated(batch) && awaitEnd(batch, start), { once: true, passive: true })
    return
  }
  const isChange = batch.updatedSince !== undefined
  const received = Object.values(batch.items ?? {}).filter((product) => product?.id)
  // Some products may have come before with another category, and would keep their place.
  if (shows && record && !start) indexOf(divisionid).length = 0
  for (const product of received) file(product, batch, isChange)
  if (record && totalAvailable) record.productsTotal = totalAvailable
  if (!shows) return
  // Whoever writes the configuration may have put it down as a text.
  const perBatch = Number(vimo.cfg.site.productsPerBatch)
  const next = batch.count === perBatch && !isComposed(divisionid) ? start + perBatch : undefined
  if (record) {
    // The index of a category that shows products of others too lacks these: it is asked for each time.
    const isWhole = received.every((product) => (product.divisionid ?? divisionid) === divisionid)
    record.productsLoaded = isWhole && (!start || !!record.productsLoaded)
    record.productsNext = next
  }
  show(batch, next)
}

/** Puts a product into the store and the index of its own category. */
function file(product: ProductRecord, { divisionid, since }: ProductBatch, isChange: boolean): void {
  if (product.stock) product.stock = stockFor(product.id, product.stock)
  const held = keep(product, isChange, since)
  products.idxDB.list.insert(held)
  afterContent(() => void products.checkAvailability(held.id))
  if (isComposed(divisionid)) return
  const index = indexOf(held.divisionid ?? divisionid)
  if (!index.includes(held.id)) index.push(held.id)
}

/** Shows products where they were asked for, unless the customer has gone on. `next` is where the category goes on. */
function show(batch: ProductBatch, next: number | undefined): void {
  if (isOutdated(batch)) return
  const { totalAvailable, vars } = batch
  const container = $(vars?.selector ?? page)
  if (totalAvailable) {
    const count = `${Number(totalAvailable)} ${textOf('products.list.title.itemcount')}${totalAvailable > 1 ? 's' : ''}`
    vimo.layout.outContent(container.find('.productsCount'), count)
  }
  const goOn = (): void => {
    if (container.find('.ProductImage').attr('data-image-loaded') !== 'loading') products.loadImages(container)
    if (next !== undefined) awaitEnd(batch, next)
  }
  products.display(batch, { onAnimateCompleted: goOn })
}

/** Asks for the next products of a list as soon as the customer comes near the end of those that are there. */
function awaitEnd({ divisionid, vars }: ProductBatch, next: number): void {
  const place = vars?.selector ?? page
  // A forced load applies to the first batch only.
  const ask = (): void => products._get(divisionid, next, vars?.selector ? { selector: vars.selector } : {})
  const list = $(place).find('.ProductsList').first()
  const last = list.find('ul .ItemContainer').last()
  // None of those so far can be had now.
  if (isEmpty(list[0])) expectProducts(list)
  // The last product may be drawn anew or leave the list; what stands below it stays.
  const end = last.length && (list.next()[0] ?? last[0])
  ends.get(place)?.()
  if (end) ends.set(place, whenInView(end, ask, ahead))
  else setTimeout(ask, 500)
}

const similarProducts = {
  /** Products to offer in place of others, or beside them. */
  load(
    { divisionid, exclude = [] }: { divisionid?: string; exclude?: string | string[] } = {},
    cback?: (batch: ProductBatch) => void,
  ): void {
    const { branch, category, mode } = vimo.datas.cart
    const wish: DatasOf<'products/getSimilarProducts'> = {
      branch: branch ?? '',
      mode,
      divisionid: divisionid ?? category ?? '',
      language: vimo.cfg.language,
      exclude: typeof exclude === 'string' ? [exclude] : exclude,
      sort: 'random',
      start: 0,
      limit: 6,
    }
    request('products/getSimilarProducts', wish, cback)
  },
}

const members = { _get, _parseReceived, similarProducts }
const products: typeof vimo.modules.products = join(vimo.modules.products, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface ProductsModules extends Members {}
}
