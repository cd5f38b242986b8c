import { cleanMarkup } from '../../core/clean'
import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { atHand, fetchLate, join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import type { CategoryRecord } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { currentRoute, isFilled, isGuestHere } from '../../core/state'
import { render, template } from '../../core/templates'
import { hideSmallMenu, showSmallMenu } from '../../core/ui/smallMenu'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { bannerOf } from '../categories/banner'
import { categoriesOf, currentMenu, isMaster } from '../categories/view'
import { open as openPage } from '../system/screens'
import { expectProducts, isForThisOrder, noteOrder } from './list'
import type { BatchVars } from './protocol'

/** A category that can't be told after so many milliseconds isn't offered. */
const patience = 20_000
const pageId = '#productsPage'

/** The page of a category, or its products alone in a container of another page. */
function load(id?: string, container?: string): void {
  if (!id) return console.error('products.load without a category')
  const { datas, modules } = vimo
  const { branch, mode } = datas.cart
  const { hash } = location
  if (!branch || !mode) {
    vimo.log(`no mode (${mode}) and/or branch (${branch}); products.load()`)
    return modules.home.chooseFirst()
  }
  if (!container) datas.cart.category = id
  modules.cart.save()
  vimo.system.phantom.call({ action: 'products', step: 'load', category: id, branch })
  if (!container) return open(id)
  const show = (): void => fill(id, container)
  until(() => isKnown(id), { every: 5, route: hash, limit: patience }, show, show)
}

const titles: Record<string, string> = {
  featured: 'categories.featured.title',
  complements: 'categories.complements.title',
  promos: 'promos.label',
}
const isSpecial = (id: string): boolean => Object.hasOwn(titles, id)

const isKnown = (id: string): boolean =>
  !!vimo.datas.branchs[vimo.datas.cart.branch ?? ''] && (isSpecial(id) || isFilled(categoriesOf()))

/** The category of an id from the page's address, which may hold anything, such as "constructor". */
const recordOf = (id: string): CategoryRecord | undefined => (vimo.isUUID(id) ? categoriesOf()[id] : undefined)

/** The page that is about to be drawn. */
let view: LayoutView
/** The list that the customer has left stands there as it would be drawn now. */
let isBack = false

const open = screen({
  isFirst: 'menu',
  isPartial: true,
  isReady: isKnown,
  elsewhere(id: string) {
    if (id === 'complements' && location.hash !== '#!/complements') return '#!/complements'
    if (id === 'promos') return openPromos()
    const record = recordOf(id)
    const isParent = !!record && (!record.parent || record.parent === id) && isMaster(id)
    if (isParent) vimo.modules.categories.subcategory(id)
    return isParent
  },
  markup(id) {
    view = viewOf(id)
    isBack = isShown(view)
    if (isBack) return ''
    // The library would first visit every element that goes.
    $(pageId)[0]?.remove()
    noteOrder()
    return layoutOf(view)
  },
  put(column) {
    if (isBack) $(pageId).addClass('comesBack').appendTo(column).show()
  },
  bind(_page, id) {
    showSmallMenu()
    const { hash } = location
    setTimeout(() => location.hash === hash && vimo.modules.categories.loadBGImage(id), 200)
    if (isBack) return tellShown(id)
    afterContent(() =>
      vimo.modules.categories.clicked(
        $('.categoriesList a').filter((_, { parentElement: entry }) => entry?.dataset.id === id),
      ),
    )
    prepare(id)
    fetchProducts(view, pageId)
  },
})

function openPromos(): true {
  hideSmallMenu()
  const [, section, id] = currentRoute().split('/')
  if (section === 'promos') openPage(vimo.modules.promos, 'show', vimo.isUUID(id) ? id : undefined)
  return true
}

/** The products of a category alone, for a place on another page. */
function fill(id: string, container: string): void {
  const own = viewOf(id, container)
  vimo.layout.outContent(container, layoutOf({ ...own, productsListOnly: true }))
  $(container).attr('data-rendered', 'true')
  fetchProducts(own, container, { selector: container })
}

interface LayoutView {
  id: string
  isAvailable: boolean
  [field: string]: unknown
}

function viewOf(id: string, container?: string): LayoutView {
  const { user } = vimo.datas
  const { categories, system } = vimo.modules
  if (isSpecial(id)) {
    const title = textOf(titles[id]!)
    if (!container) system.title.set(title)
    const special = { id, parent: false, title, description: false, needidcard: false, isAvailable: true }
    return { ...special, ...(id === 'complements' && { btn_checkout: true }) }
  }
  const record = recordOf(id)
  // The product's category is gone, or never existed.
  if (!record) {
    if (!container) categories.setTitle()
    return { id, isAvailable: false }
  }
  vimo.log(`Viewing category: ${record.name}`)
  const { name, parent, options, locales } = record
  record.isAvailable = categories._fcts.isAvailable(id)
  const banner = bannerOf(record)
  const isGrouped = !container && isOn(options?.groupProducts?.enabled)
  if (isGrouped) fetchLate(products.wrapped).catch(() => {})
  const path = (of: string | undefined, field: string): string =>
    `vimo.datas.categories.${currentMenu()}.${of}.locales.%LANG%.${field}`
  return {
    id,
    parent: atHand(categories.setTitle)(id, !!container),
    parent_localepath: path(parent, 'name'),
    title: cleanMarkup(name ?? ''),
    title_localepath: path(id, 'name'),
    description: !!locales?.[vimo.cfg.language]?.description,
    description_localepath: path(id, 'description'),
    needidcard: isOn(options?.restricted?.needidcard?.enabled),
    isAvailable: record.isAvailable,
    isGrouped,
    hasBanner: isGrouped || !!banner,
    bannerid: banner?.id,
    options,
    user,
    isGuest: isGuestHere(),
  }
}

function layoutOf(own: LayoutView): string {
  const { cart, options } = vimo.datas
  const customers = cart.customers.map(({ name }, row) => ({ row, nb: row + 1, name }))
  const { customerCanSort, searchEngine } = options.design?.products ?? {}
  // Search and sort show a moment later. Without a place until then, they would push the products from under the
  // customer's finger.
  const offers = { canSearch: isOn(searchEngine?.enabled), canSort: isOn(customerCanSort?.enabled) }
  return render('productsBaseLayout', () => template.products.layout(), { ...own, ...offers, customers })
}

function fetchProducts(own: LayoutView, place: string, vars: BatchVars = {}): void {
  setTimeout(nameGroup, 1000, own)
  if (!own.isAvailable) return
  const list = $(place).find('.ProductsList')
  if (!list.children('ul').length) list.append('<ul class="clearfix"></ul>')
  expectProducts(list)
  products._get(own.id, 0, vars)
  $('.goToCheckout')
    .off('click.checkout')
    .on('click.checkout', () => vimo.modules.cart.nextStep._exec())
}

/** The choice in which a category groups its products bears the category's own texts. */
function nameGroup({ id, title_localepath, description_localepath }: LayoutView): void {
  const group = $(`${pageId} .ProductsList .categoryWrapper`).filter((_, { dataset }) => dataset.catid === id)
  group.find('.title').attr('vimo-lang', title_localepath as string)
  group.find('.description').attr('vimo-lang', description_localepath as string)
  if (group.length) vimo.functions.language.parseLocales(group)
}

const isShown = ({ id, isAvailable }: LayoutView): boolean =>
  isAvailable &&
  isForThisOrder() &&
  $(pageId).attr('data-catid') === id &&
  $(pageId).find('.ItemContainer, .categoryWrapper').length > 0

function tellShown(id: string): void {
  vimo.system.phantom.call({ action: 'products', step: 'display', category: id })
  if (id === 'featured') vimo.system.phantom.sendCapture('featured_products')
}

/** The controls above the products. */
function prepare(id: string): void {
  products.setLayoutViewType()
  products.setSortView()
  vimo.stats.track.category(id)
  // Later, the notice that the branch is closed would push the dishes from under a finger.
  vimo.modules.branchs._fcts.checkStatus.checks.hoursAvailable()
  // The controls have their place, and show once they can be used.
  const controls = $(pageId).find('.sortFilterAndLayout').addClass('isComing')
  afterContent(async () => {
    await Promise.all([
      products.bindViewType(),
      products.bindSortBy(),
      products.bindSearch(),
      products.bindClientSelection(),
    ])
    controls.removeClass('isComing')
  })
}

/** An emptied quantity becomes 1 when the customer leaves its field. */
function minQtyOne(field: JQuery): void {
  field.off('blur.minQty').on('blur.minQty', () => {
    if (!Number(field.val())) field.val(1)
  })
}

const products: typeof vimo.modules.products = join(vimo.modules.products, { load, minQtyOne })

declare module '../../core/vimo' {
  interface ProductsModules {
    load: typeof load
    minQtyOne: typeof minQtyOne
  }
}
