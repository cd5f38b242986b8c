import { cleanMarkup } from '../../core/clean'
import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { fetchLate, join } from '../../core/late'
import { scrollBack } from '../../core/page/place'
import type { CategoryRecord } from '../../core/records'
import { redirect } from '../../core/redirect'
import { isOn } from '../../core/rules/flags'
import { currentRoute, isFilled } from '../../core/state'
import { render, template } from '../../core/templates'
import { hideSmallMenu, showSmallMenu } from '../../core/ui/smallMenu'
import { toggle } from '../../core/ui/visible'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { bannerOf } from '../categories/banner'
import { categoriesOf, isMaster } from '../categories/view'
import { open } from '../system/screens'
import { expectProducts } from './list'

/** A category that can't be told after so many milliseconds isn't offered. */
const patience = 20_000
const pageId = '#productsPage'
const spinArea = (): JQuery => $('#Pane-Content .defaultSpinArea')

const goTo = (hash: string, reason: string): void => {
  vimo.log(`${reason}; products.load(); goto ${hash}`)
  redirect(hash)
}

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
  if (!container) {
    datas.cart.category = id
    setTimeout(() => location.hash === hash && modules.categories.loadBGImage(id), 200)
  }
  modules.cart.save()
  if (!container) {
    modules.system.hideAllPages()
    toggle(spinArea(), true)
  }
  vimo.system.phantom.call({ action: 'products', step: 'load', category: id, branch })
  const menu = modules.categories._branch(branch)
  const isKnown = (): boolean => isSpecial(id) || isFilled(categoriesOf(menu))
  const open = (): void => openCategory(id, menu, container)
  until(() => datas.branchs[branch] && isKnown(), { every: 5, route: hash, limit: patience }, open, open)
}

const titles: Record<string, string> = {
  featured: 'categories.featured.title',
  complements: 'categories.complements.title',
  promos: 'promos.label',
}
const isSpecial = (id: string): boolean => Object.hasOwn(titles, id)

function openCategory(id: string, menu: string, container?: string): void {
  const { categories, system } = vimo.modules
  if (isSpecial(id)) {
    if (id === 'complements' && location.hash !== '#!/complements')
      return goTo('#!/complements', 'loaded category complements and not on that page')
    const title = `<span vimo-lang="${titles[id]}"></span>`
    system.title.set(title)
    if (id === 'promos') return openPromos()
    const view = { id, parent: false, title, description: false, needidcard: false, isAvailable: true }
    return draw({ ...view, ...(id === 'complements' && { btn_checkout: true }) }, container)
  }
  // An address may name anything, also what every record has from the start.
  const record = vimo.isUUID(id) ? categoriesOf(menu)[id] : undefined
  // Or it has outlived its category.
  if (!record) {
    if (!container) categories.setTitle()
    return draw({ id, isAvailable: false }, container)
  }
  if ((!record.parent || record.parent === id) && isMaster(id)) return categories.subcategory(id)
  vimo.log(`Viewing category: ${record.name}`)
  draw(viewOf(record, menu, container), container)
}

function openPromos(): void {
  hideSmallMenu()
  const [, section, id] = currentRoute().split('/')
  if (section === 'promos') open(vimo.modules.promos, 'show', vimo.isUUID(id) ? id : undefined)
}

function viewOf(record: CategoryRecord, menu: string, container?: string): LayoutView {
  const { cart, user } = vimo.datas
  const { categories } = vimo.modules
  const { id, name, parent, options, locales } = record
  record.isAvailable = categories._fcts.isAvailable(id)
  const banner = bannerOf(record)
  const isGrouped = !container && isOn(options?.groupProducts?.enabled)
  if (isGrouped) fetchLate(vimo.modules.products.wrapped).catch(() => {})
  const path = (of: string | undefined, field: string): string =>
    `vimo.datas.categories.${menu}.${of}.locales.%LANG%.${field}`
  return {
    id,
    parent: categories.setTitle(id, !!container),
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
    isGuest: !!cart.guest,
  }
}

interface LayoutView {
  id: string
  isAvailable: boolean
  [field: string]: unknown
}

function draw(view: LayoutView, selector?: string): void {
  const { id } = view
  const { datas, modules } = vimo
  const { products, system } = modules
  $(selector ?? pageId)
    .find('.noProductsFound')
    .hide()
  spinArea().hide()
  showSmallMenu()
  if (!selector && isShown(view)) return showAgain(id)
  const customers = datas.cart.customers.map(({ name }, row) => ({ row, nb: row + 1, name }))
  const layout = render('productsBaseLayout', () => template.products.layout(), {
    ...view,
    customers,
    ...(selector && { productsListOnly: true }),
  })
  if (selector) {
    vimo.layout.outContent(selector, layout)
    $(selector).attr('data-rendered', 'true')
  } else {
    afterContent(() =>
      modules.categories.clicked(
        $('.categoriesList a').filter((_, { parentElement: entry }) => entry?.dataset.id === id),
      ),
    )
    system.outContent(layout)
    shownFor = sale()
    products.bindClientSelection?.()
    prepare(id)
  }
  setTimeout(nameGroup, 1000, view)
  if (!view.isAvailable) return void spinArea().hide()
  const list = $(selector ?? pageId).find('.ProductsList')
  if (!list.children('ul').length) list.append('<ul class="clearfix"></ul>')
  spinArea().hide()
  expectProducts(list)
  products._get(id, 0, selector ? { selector } : {})
  $('.goToCheckout')
    .off('click.checkout')
    .on('click.checkout', () => {
      vimo.log('products.goToCheckout; goto #!/checkout')
      location.hash = '#!/checkout'
    })
}

/** The choice in which a category groups its products bears the category's own texts. */
function nameGroup({ id, title_localepath, description_localepath }: LayoutView): void {
  const group = $(`${pageId} .ProductsList .categoryWrapper`).filter((_, { dataset }) => dataset.catid === id)
  group.find('.title').attr('vimo-lang', title_localepath as string)
  group.find('.description').attr('vimo-lang', description_localepath as string)
  if (group.length) vimo.functions.language.parseLocales(group)
}

/** What prices and offers go by. */
const sale = (): string => {
  const { branch, duetime, mode } = vimo.datas.cart
  return [branch, mode, duetime].join()
}
let shownFor = ''

/** The list of the category stands on the page as it would be drawn now, and there is something in it. */
const isShown = ({ id, isAvailable }: LayoutView): boolean =>
  isAvailable &&
  shownFor === sale() &&
  $(pageId).attr('data-catid') === id &&
  $(pageId).find('.ItemContainer, .categoryWrapper').length > 0

function showAgain(id: string): void {
  $('.productPage').hide()
  $(pageId).addClass('comesBack').show()
  scrollBack()
  vimo.system.phantom.call({ action: 'products', step: 'display', category: id })
  if (id === 'featured') vimo.system.phantom.sendCapture('featured_products')
}

/** The controls above the products. */
function prepare(id: string): void {
  const { products } = vimo.modules
  products.setLayoutViewType()
  products.setSortView()
  vimo.stats.track.category(id)
  afterContent(() => {
    products.bindViewType()
    products.bindSortBy()
    products.bindSearch()
    vimo.scrollTo('#toTopOfTheWorld', 300)
  })
}

/** An emptied quantity becomes 1 when the customer leaves its field. */
function minQtyOne(field: JQuery): void {
  field.off('blur.minQty').on('blur.minQty', () => {
    if (!Number(field.val())) field.val(1)
  })
}

join(vimo.modules.products, { load, minQtyOne })

declare module '../../core/vimo' {
  interface ProductsModules {
    load: typeof load
    minQtyOne: typeof minQtyOne
  }
}
