import { cleanMarkup } from '../../core/clean'
import { onPageClick } from '../../core/clicks'
import { hasAccount } from '../../core/customer'
import { $ } from '../../core/dom'
import { afterPictures } from '../../core/firstScreen'
import { atHand, join } from '../../core/late'
import { classes } from '../../core/markup'
import { redirect } from '../../core/redirect'
import { type Flag, isTurnedOff } from '../../core/rules/flags'
import { currentRoute, isFilled } from '../../core/state'
import { render, type Theme, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { productAt } from '../products/status'
import { whenCome } from '../products/waiting'
import { isMenuOpen } from './categories'
import './navigationTemplate'
import type { CategoryView } from './protocol'

const extras = (): Partial<Theme['extras']> => template._themes[vimo.cfg.site.theme]?.extras ?? {}
const isCollapsable = (): boolean => !isTurnedOff(vimo.datas.options.design?.navigation?.mobile?.collapse?.enabled)
/** A category with others under it opens as a page of its own. */
const opensPages = (): boolean => vimo.datas.options.design?.navigation?.submenu === 'page'

/** The places that the theme and the merchant's templates give to the list, beside the pane. */
const places = [
  '#customContentWrapper .vimoCategoriesWrapper',
  '.PaneContentWrapper > .vimoCategoriesWrapper',
  '.catsAboveAll',
  '.footer-nav .vimoCategoriesWrapper',
].join()

/** Pages of the merchant's own that show the products of a category. */
export const ownPages = '#customContentWrapper .categoriesPageBody[data-catid]'

/** Draws the navigation in all its places, as soon as there is one. */
export function display(): void {
  if (!vimo.modules.account.canSeeMenu()) return
  const hasPlace = (): boolean => !!extras().noCategories || $('.paneCategoriesWrapper').length > 0
  until(hasPlace, { every: 100, limit: 10_000 }, draw)
}

function draw(): void {
  const { products } = vimo.modules
  const { options, productBuilder } = vimo.datas
  const { contentWrap, logoInCategories } = extras()
  const builders = productBuilder?.sidebarItems ?? []
  const view = {
    categories: shownCategories(),
    logoInCategories,
    productBuilderItems: builders,
    featuredProductsEnabled: !isTurnedOff(options.menu?.featuredProductsPage?.enabled),
    favoriteProductsEnabled: !isTurnedOff(options.menu?.favoriteProducts?.enabled),
  }
  const items = render('categoriesitems', () => template.categories.items(), view)
  const list = `<ul class="${classes('nav nav-list categoriesList', isCollapsable() && 'cateogires_collapsable')}">${items}</ul>`

  const pane = $('#Pane-Categories').first()
  pane.add(pane.parent()).toggle(!contentWrap)
  for (const place of $('.paneCategoriesWrapper .nav-list').toArray()) vimo.layout.outContent(place, items)
  const others = $(places).add($('#customContentWrapper .paneCategoriesWrapper').not(':has(.nav-list)'))
  // The places were hidden while there was no list. A style sheet may still hide them.
  for (const place of others.css('display', '').toArray()) vimo.layout.outContent(place, list)
  drawSlideIn(list)

  const showBuilders = (): void => {
    // A product that hasn't come yet updates its own entry when it does.
    for (const id of builders) if (productAt(id)) products.checkAvailability(id)
    entries('.isComing').removeClass('isComing')
    // Their names make the list longer.
    requestAnimationFrame(() => reveal())
  }
  afterPictures(() => whenCome(builders, showBuilders))
  showWhatConcerns()
  $('body').attr('data-categories-toggle', 'visible')
  if (logoInCategories) {
    vimo.layout.setLogo('.categories_logo')
    $('.vimoSidebar .logo').hide()
  }
  // The list is new: what was marked in the old one is marked again. Whoever has opened it goes on looking.
  markPage(true)
  if (opensPages()) turnChevrons(entries('.catNavMaster'), 'right')
  // Few merchants have pages of their own.
  if ($(ownPages).length) categories._fillPages()
}

/** The categories for the templates, without those that lead nowhere: nothing under them can be ordered from now. */
export const shownCategories = (parent?: string): CategoryView[] =>
  atHand(categories._formatCatsArray)(parent)
    .filter(({ hasslaves, slaves }) => !hasslaves || slaves.some(({ isAvailable }) => isAvailable))
    .map(cleanNames)

/** Names may hold markup; until the cleaner is there, the templates get their bare words. */
const cleanNames = (category: CategoryView): CategoryView => ({
  ...category,
  name: cleanMarkup(category.name ?? ''),
  slaves: category.slaves.map(cleanNames),
})

/** The menu that comes in from the side on small screens. */
function drawSlideIn(list: string): void {
  const menu = $('#site-menu')
  const frame = render('categoriesSlideIn', () => template.categories.slideIn())
  vimo.layout.outContent(menu, frame)
  vimo.layout.outContent(menu.find('.site-menu-categories'), list, true)
  // Whoever opens it before the pictures are there has this at once too.
  afterPictures(() => {
    const { cart } = vimo.modules
    cart.bind?.viewCart(menu)
    cart.side?.selectedBranch(menu)
    cart.side?.selectedAddress?.(menu)
  })
}

/** Favourites are for customers with an account, promotions for a site that has some. */
function showWhatConcerns(): void {
  const { promos } = vimo.modules
  const show = (entry: string, isShown: boolean): JQuery =>
    $(`.categoriesList .${entry}`).css('display', isShown ? '' : 'none')
  show('favoriteProducts', hasAccount())
  show('currentPromotions', isFilled(promos._datas.promos[vimo.cfg.site.id]))
}
// Signing in leads to another page; the list stays. The router, which takes the marks away, may be told later.
addEventListener('hashchange', () => {
  showWhatConcerns()
  setTimeout(markPage)
})

const entries = (filter = '*'): JQuery => $('.categoriesList li').filter(filter)
/** A category has an entry in each place. */
const entriesOf = (id: string): JQuery => entries().filter((_, { dataset }) => dataset.id === id)

function fold(masters: JQuery): void {
  masters.removeClass('active').attr('data-expanded', 'false').children('a').attr('aria-expanded', 'false')
  turnChevrons(masters, opensPages() ? 'right' : 'down')
}
function unfold(masters: JQuery): void {
  masters.addClass('active clearfix').attr('data-expanded', 'true').children('a').attr('aria-expanded', 'true')
  turnChevrons(masters, 'up')
}
const turnChevrons = (masters: JQuery, way: 'up' | 'down' | 'right'): void =>
  void masters
    .find('> a > .chevron')
    .removeClass('fa-chevron-up fa-chevron-down fa-chevron-right')
    .addClass(`fa-chevron-${way}`)

/** Marks the entry of a category, and opens or folds the groups as it takes: its own by whether the customer saw it open. */
export function setActive(id: string, wasOpen?: boolean, staysHere?: boolean): void {
  if (!vimo.isUUID(id)) return
  const entry = entriesOf(id)
  const isMaster = entry.is('.catNavMaster')
  const wasFolded = !(wasOpen ?? entry.attr('data-expanded') !== 'false')
  const hasBar = !!$('.catsAboveAll').get(0)?.offsetHeight
  if (!isMaster || hasBar) entries().removeClass('active')
  if (isCollapsable() && (isMaster || entry.is('.topLvlCat'))) fold(entries('[data-expanded="true"]'))
  if (isMaster && wasFolded) unfold(entry)
  if (!isMaster || hasBar) entry.addClass('active clearfix')
  // The groups of a bar open by themselves.
  if (!isCollapsable() && !hasBar) unfold(entries('[data-expanded="false"]'))
  unfold(entry.parent().closest('.catNavMaster'))
  if (!isMaster && !staysHere) categories.showHideNav('hide')
  categories.setHeight()
  requestAnimationFrame(() => reveal(entry))
}

/** Where the entries stand in one line that scrolls sideways, brings one into view: the marked one unless told otherwise. */
function reveal(chosen: JQuery = entries('.active')): void {
  for (const entry of chosen.closest('.categoriesList > *').toArray()) {
    const list = entry.parentElement!
    if (list.scrollWidth <= list.clientWidth) continue
    const [there, here] = [entry.getBoundingClientRect(), list.getBoundingClientRect()]
    if (here.left <= there.left && there.right <= here.right) continue
    const left = list.scrollLeft + there.left - here.left - (here.width - there.width) / 2
    list.scrollTo({ left, behavior: 'smooth' })
  }
}

/** Marks the entry of the page that shows, however the customer has come there. */
function markPage(staysHere?: boolean): void {
  const [page, id] = currentRoute().split('/')
  const address = `#!/${id ? `${page}/${id}` : page}`
  const links = $('.categoriesList a').filter((_, link) => link.getAttribute('href') === address)
  const entry = links.parent().add(entriesOf(id ?? ''))
  entries().removeClass('active')
  // A group that is open would fold.
  if (!vimo.isUUID(id) || entry.is('[data-expanded="true"]')) entry.addClass('active')
  else setActive(id, undefined, staysHere)
  requestAnimationFrame(() => reveal(entry))
}

const isOpen = (entry: Element | null | undefined): boolean =>
  !!entry?.querySelector('.NavSlaveGroup')?.getClientRects().length

/** The group under the customer's finger, and whether it was open. Those of a bar close and open with the focus. */
let touched: { entry?: Element | null; wasOpen: boolean } | undefined
document.addEventListener(
  'pointerdown',
  ({ target }) => {
    const entry = (target as Element).closest?.('.catNavMaster')
    touched = { entry, wasOpen: isOpen(entry) }
  },
  { capture: true, passive: true },
)

/** The customer has chosen an entry, given by its link or itself. */
export function clicked(element: Element | JQuery): void {
  const entry = $(element as JQuery).closest('li')
  const id = entry.attr('data-id') ?? ''
  const isMaster = entry.is('.catNavMaster')
  entry.add('.categoriesList .favoriteProducts').removeClass('active')
  if (isMaster && opensPages()) {
    entries('.active').removeClass('active')
    entry.addClass('active')
    vimo.log(`.catNavMaster clicked to see subcategories page; categories.clicked(); goto #!/category/${id}`)
    location.hash = `#!/category/${id}`
    // Its group would lie over the page, and so would the slide-in menu.
    entry.children('a').trigger('blur')
    categories.showHideNav('hide')
    return
  }
  const wasOpen = touched?.entry === entry[0] ? touched?.wasOpen : isOpen(entry[0])
  touched = undefined
  categories.setActive?.(id, wasOpen)
  if (isMaster) return
  // The groups of a bar stay open as long as they have the focus.
  entry.find('a').trigger('blur')
  if (vimo.isUUID(id)) return
  markPage()
  categories.showHideNav('hide')
}

/** Goes to a category, or to one of the pages "home" and "complements". */
export function select(id: string): void {
  const target = ['home', 'complements'].includes(id) ? id : `category/${id}`
  vimo.log(`categories.select(${id}); goto #!/${target}`)
  // The start screen only leads on: whoever steps back from the menu doesn't want to come here again.
  if (currentRoute().startsWith('home')) redirect(`#!/${target}`)
  else location.hash = `#!/${target}`
}

onPageClick('.categoriesList a', (link, event) => {
  if (link.matches('[role="button"]')) event.preventDefault()
  categories.clicked?.(link)
})
onPageClick('#DynamicContent, #mainNav a:not(.toggleCats)', () => {
  if (isMenuOpen()) categories.showHideNav('hide')
})
$(document).on('keydown', (event) => {
  if (event.key !== 'Escape' || event.isDefaultPrevented() || !isMenuOpen()) return
  if (document.activeElement?.closest('#site-menu')) $('.menu-trigger').first().trigger('focus')
  categories.showHideNav('hide')
})

// The groups of a list that scrolls sideways open outside of it, and have to follow.
document.addEventListener(
  'scroll',
  ({ target }) => {
    if (target instanceof HTMLElement && target.matches('.categoriesList'))
      target.style.setProperty('--scrolled', `${target.scrollLeft}px`)
  },
  { capture: true, passive: true },
)

const categories: typeof vimo.modules.categories = join(vimo.modules.categories, {
  display,
  setActive,
  clicked,
  select,
})

declare module '../../core/vimo' {
  interface CategoriesModules {
    /** Draws the navigation in all its places. */
    display: typeof display
    setActive: typeof setActive
    clicked: typeof clicked
    select: typeof select
  }
}
declare module '../../core/vimo' {
  interface Datas {
    productBuilder?: {
      /** The products with a step-by-step builder that the navigation lists. */
      sidebarItems?: string[]
    }
  }
}
declare module '../../core/records' {
  interface DesignOptions {
    navigation?: {
      /** "page": a category with others under it opens as a page. */
      submenu?: unknown
      mobile?: { collapse?: { enabled?: Flag } }
    }
  }
  interface MenuOptions {
    featuredProductsPage?: { enabled?: Flag }
  }
}
