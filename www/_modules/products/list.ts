import { onCustomerLeaves } from '../../core/customer'
import { $, keepFocus } from '../../core/dom'
import { afterContent, comesFirst, isFirstScreen } from '../../core/firstScreen'
import { fetchLate, isLate, join } from '../../core/late'
import { textOf } from '../../core/markup'
import type { ProductRecord } from '../../core/records'
import { dueAt, dueOf } from '../../core/rules/dueTime'
import { type Flag, isOn, isTurnedOff } from '../../core/rules/flags'
import { currentRoute, isGuestHere } from '../../core/state'
import { render, template } from '../../core/templates'
import { nowAt } from '../../core/time/timeZones'
import { play } from '../../core/ui/motion'
import { vimo } from '../../core/vimo'
import { afterFrame } from '../../core/wait'
import { currentMenu } from '../categories/view'
import { checkAvailability } from './availability'
import { equalise, flexbox, setLayoutViewType, setSortView, truncateDescriptions } from './layout'
import './listTemplate'
import { lightbox, lightboxOpen } from './pictures'
import type { ProductBatch } from './protocol'
import { canOrderNow, productAt } from './status'
import { categoryAt, type ProductView, products } from './view'

export interface DisplayOptions {
  /** Called once for each batch that is drawn, as soon as the customer sees it. */
  onAnimateCompleted?: () => void
}

/** Some products on their way into a list. */
export interface Drawing {
  batch: ProductBatch
  views: ProductView[]
  /** The page of the category, or the element that asked for the list. */
  container: JQuery
  list: JQuery
  /** Nothing of the category is drawn yet. */
  isFirst: boolean
}

const page = '#productsPage'
/** The lists that the site composes from products of several categories. */
const composed = ['featured', 'complements']
/** Products are drawn in steps of so many, each of which a slow phone shows before a finger notices. */
const portion = 2
/** The first step fills a phone's screen. */
const screenful = 3

/** Of a list with more products than this, the browser lays out only what is on the screen. */
const long = 300

/** Milliseconds after which the customer reads why he waits. */
const patience = 8000

/** The page has gone on to something else since the batch was asked for. */
export function isOutdated({ divisionid, vars }: Pick<ProductBatch, 'divisionid' | 'vars'>): boolean {
  if (vars?.selector) return false
  const shown = $(page).attr('data-catid')
  const isLeft = !composed.includes(divisionid) && divisionid !== vimo.datas.cart.category
  return isLeft || (!!shown && shown !== divisionid)
}

/** No product of the list can be had, or none has come yet. */
export const isEmpty = (list: Element | undefined): boolean => !list?.querySelector('.ItemContainer, .categoryWrapper')

/** Ends the wait of other loads for these products. */
let endWait = (): void => {}

/** Keeps the place of the products that were asked for. Only the server can say that there are none. */
export function expectProducts(list: JQuery): void {
  comesFirst(
    new Promise<void>((resolve) => {
      endWait = resolve
    }),
  )
  const items = list.children('ul').html(render('productsPlaceholders', () => template.products.placeholders()))
  list.siblings('.noProductsFound').hide()
  drawn.delete(list[0]!)
  vimo.functions.language.parseLocales(items)
  const [place] = items.children()
  setTimeout(() => {
    if (place?.isConnected)
      vimo.layout.outContent(
        items,
        `<li class="slowConnection" role="status">${textOf('system.slowConnection')}</li>`,
        'p',
      )
  }, patience)
}

/** Draws a batch of products on the page of its category, or in the container that asked for it. */
export function display(batch: ProductBatch, { onAnimateCompleted }: DisplayOptions = {}): void {
  const { cart, options } = vimo.datas
  const { categories: navigation, promos } = vimo.modules
  const { divisionid } = batch
  const selector = batch.vars?.selector
  const category = categoryAt(currentMenu(), divisionid)
  const [, section, promo] = currentRoute().split('/')
  if (!selector && section === 'promos') {
    // Once its file is there, the page opens by itself, if the customer still wants it.
    if (!isLate(promos.show)) promos.show(vimo.isUUID(promo) ? promo : undefined)
    return
  }
  if (isOutdated(batch)) {
    const names = `${category?.name} ${divisionid} vs ${cart.category}`
    return vimo.log(`products.display stop. Not selected category: ${names}`)
  }
  const container = $(selector ?? page)
  const list = container.find('.ProductsList').first()
  const records = batch.totalAvailable === 0 ? [] : Object.values(batch.items ?? {})
  const isFirst = !Number(batch.start)
  const isCurrent = list.length ? begin(list[0]!, batch, records) : undefined
  if (!isCurrent) return
  // Only the list's own spinner goes, not those of pictures and forms in it.
  container.add(list).add(list.children('ul')).find('> .spinner').remove()
  if (isFirst) {
    container.children('ul').add(list.children('ul')).empty()
    if (category && !(category.isAvailable = navigation._fcts.isAvailable(divisionid)))
      return vimo.layout.outContent(list, '<span vimo-lang="products.alerts.categoryUnavailable.mark"></span>')
  }

  const { enabled, delay } = options.design?.effects?.productListFadeIn ?? {}
  // The first screen comes as a whole, when the splash screen leaves.
  const fades = isFirst && !isTurnedOff(enabled) && !isFirstScreen()
  const fading = fades && fadeIn(list, isOn(enabled), Number(delay) || 800)
  const isGrouped = !selector && isOn(category?.options?.groupProducts?.enabled)
  if (!selector) $('body').toggleClass('withChooser', isGrouped)
  const views: ProductView[] = []
  const finish = (): void => {
    if (views.length) {
      vimo.stats.track.products(divisionid, views, Number(batch.start) || 0)
      setTimeout(equalise, 500, container)
    }
    if (fading) void fading.then(settle)
    else settle()
  }
  const settle = (): void => {
    if (!isCurrent()) return
    // All products of the list may be unavailable, and hidden.
    container.find('.noProductsFound').toggle(isEmpty(list[0]))
    if (isEmpty(list[0])) container.find('.productsCount').empty()
    if (isFirst || views.length) onAnimateCompleted?.()
  }
  const drawFrom = (position: number): void => {
    // Whoever has left, or sorts the list anew, wants no more of it.
    if (!isCurrent()) return
    // One choice is drawn at once: it has to know all that there is.
    const step = isGrouped ? records.length : isFirst && !position ? screenful : portion
    const part = records.slice(position, position + step).flatMap((record) => viewOf(record) || [])
    views.push(...part)
    // Products without the file of their choice are better than none.
    const draw = isGrouped && !isLate(products.wrapped) ? products.wrapped.draw : drawItems
    const items = part.length && draw({ batch, views: part, container, list, isFirst: isFirst && !position })
    if (items) bind(items)
    if (position + step < records.length) afterFrame(() => drawFrom(position + step))
    else finish()
  }
  const start = (): void => drawFrom(0)
  if (isGrouped) void fetchLate(products.wrapped).then(start, start)
  else start()
  endWait()

  if (isFirst && !isGrouped) afterContent(() => navigation.loadBannerImage(divisionid))
  vimo.system.phantom.call({ action: 'products', step: 'display', category: divisionid })
  if (divisionid === 'featured') vimo.system.phantom.sendCapture('featured_products')
  // Whoever looks through the categories meanwhile isn't disturbed.
  if (!selector && !$(`.categoriesList .active[data-id="${divisionid}"]`).length)
    afterContent(() => navigation.setActive(divisionid))
}

/** What the customer can do with products that have just been drawn. */
function bind(items: JQuery): void {
  let isBound = false
  const bindOnce = (): void => {
    if (!isBound) products.bindListItemEvents.all(items)
    isBound = true
  }
  if (!isFirstScreen()) return bindOnce()
  // The first products show before that: a quick tap binds them itself.
  for (const item of items.toArray()) item.addEventListener('click', bindOnce, { capture: true, once: true })
  afterFrame(bindOnce)
}

/** The batches that stand in a list, by their start, with the ids of their products. */
const drawn = new WeakMap<Element, Map<number, string>>()

/**
 * Notes a batch for a list, and returns what tells whether the list still wants it. Nothing for one that is there
 * already: answers may come twice.
 */
function begin(list: Element, batch: ProductBatch, records: ProductRecord[]): (() => boolean) | undefined {
  const start = Number(batch.start) || 0
  const ids = records.map(({ id }) => id).join()
  const known = drawn.get(list)
  if (ids && known?.get(start) === ids && !isEmpty(list)) return undefined
  const batches = (start && known) || new Map<number, string>()
  drawn.set(list, batches.set(start, ids))
  return () => list.isConnected && drawn.get(list) === batches
}

/** One product that can't be shown leaves the others alone. */
function viewOf(record: ProductRecord): ProductView | false {
  try {
    return products._format(productAt(record.id) ?? record)
  } catch (error) {
    vimo.log('E', error)
    return false
  }
}

/** What the templates of list items need beside the product. */
function customerView(): object {
  const { options, user } = vimo.datas
  const favoriteProductsEnabled = !isTurnedOff(options.menu?.favoriteProducts?.enabled)
  return { user, isGuest: isGuestHere(), favoriteProductsEnabled }
}

function drawItems({ batch, views, list, isFirst }: Drawing): JQuery {
  const { divisionid } = batch
  const { options } = vimo.datas
  if (!list.children('ul').length) list.append('<ul class="clearfix"></ul>')
  const items = list.children('ul')
  const listed = new Set(Array.from(items[0]!.children, (item) => item.getAttribute('data-productid')))
  const products = views.filter(({ id }) => !listed.has(id))
  const view = {
    firstbatch: isFirst,
    category: categoryAt(currentMenu(), divisionid) ?? { isAvailable: true },
    catid: divisionid,
    showQtyUnits: isOn(options.stocks?.showQty?.enabled),
    products,
    ...customerView(),
  }
  const { length } = items[0]!.children
  vimo.layout.outContent(
    items,
    render('productsList', () => template.products.list(), view),
    true,
  )
  if (length > long) $(page).addClass('isLong')
  return items.children().slice(length)
}

/** The first products of a category come up from below, or where they stand. */
function fadeIn(list: JQuery, moves: boolean, duration: number): Promise<void> {
  return play(list, [{ opacity: 0, transform: moves ? 'translateY(400px)' : 'none' }, {}], duration)
}

/** What prices, offers and favourites depend on, as a text to compare. Some products are sold on some days only. */
export function orderNow(): string {
  const { branchs, cart, options, user } = vimo.datas
  const due = dueOf(cart)
  const { weekday } = dueAt(nowAt(branchs[cart.branch ?? ''], vimo.Date.get()), due)
  return [cart.branch, cart.mode, due, weekday, user?.id, options.menu?.favoriteProducts?.enabled].join()
}
/** What the page of a category was drawn for. Once it is nothing, the page is drawn anew for whoever comes back to it. */
let shownFor = ''
// The next customer finds no favourites of this one, nor what he has searched for.
onCustomerLeaves(() => {
  shownFor = ''
})
export const noteOrder = (): void => void (shownFor = orderNow())
export const isForThisOrder = (): boolean => shownFor === orderNow()

/** Draws a product of the lists anew; false when there is nothing to show of it. */
function updateItem(id: string): false | undefined {
  // Without a branch, say, it has no price, and the others keep theirs.
  if (!isForThisOrder()) shownFor = ''
  const itemOf = (): JQuery => $('.ProductsList .ItemContainer').filter((_, { dataset }) => dataset.productid === id)
  const item = itemOf()
  if (!item.length) {
    // The page was drawn without it. Whoever comes back finds it there.
    const batches = [...(drawn.get($(page).find('.ProductsList')[0] ?? document.body)?.values() ?? [])]
    if (batches.some((ids) => ids.includes(id)) && canOrderNow(id)) shownFor = ''
    return undefined
  }
  const view = products._format?.(id)
  if (!view) return false
  const list = item.closest('.ProductsList')
  const others = list.find('.ItemContainer').not(item).not('[style*="none"]')
  list.siblings('.noProductsFound').toggle(!view.isAvailable && !others.length)
  // Hidden, the product keeps its place: it may be sold again.
  if (!view.isAvailable) return void item.hide()
  const html = render('productsListItem', () => template.products.listItem(), { ...view, ...customerView() })
  keepFocus(() => vimo.layout.outContent(item, html, 'replaceWith'))
  products.bindListItemEvents.all(itemOf())
  equalise($('.categoriesPageBody'))
  return undefined
}

const members = {
  display,
  checkAvailability,
  flexbox,
  lightbox,
  lightboxOpen,
  setLayoutViewType,
  setSortView,
  truncateDescriptions,
  update: { list: updateItem },
}
join(vimo.modules.products, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface ProductsModules extends Members {}
}
declare module '../../core/records' {
  interface MenuOptions {
    favoriteProducts?: { enabled?: Flag }
  }
  interface DesignOptions {
    effects?: EffectOptions
  }
  interface EffectOptions {
    productListFadeIn?: { enabled?: Flag; delay?: number | string }
  }
}
