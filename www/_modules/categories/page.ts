import '../products/menu'
import { cleanAddress, cleanMarkup } from '../../core/clean'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { screen } from '../../core/page/screen'
import type { CategoryRecord } from '../../core/records'
import { isFilled } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { equalise } from '../products/layout'
import { productAt } from '../products/status'
import { products } from '../products/view'
import { whenCome } from '../products/waiting'
import { fillBanner } from './banner'
import { shownCategories } from './navigation'
import type { CategoryImage } from './protocol'
import { categoriesOf, currentMenu } from './view'
import './pageTemplate'

/** A menu that hasn't come after so many milliseconds counts as empty. */
const patience = 25_000
/** The page then says that there is nothing, but still takes a menu that comes within so many milliseconds more. */
const lateness = 300_000

type Place = string | Element | JQuery

const hasMenu = (): boolean => typeof vimo.datas.categories[currentMenu()] === 'object'

/**
 * The page of all categories, or of those under one, in the main column or in another container. A customer without a
 * branch or a mode has to choose these first, unless he may stay where he is.
 */
function page(master?: string, staysHere = false, container?: Place): void {
  const { branch, mode } = vimo.datas.cart
  if (!branch || !mode) {
    vimo.log(`no branch and/or mode; branch is ${branch}; mode=${mode}; categories.page(); goto #!/home`)
    if (!staysHere && !location.hash.includes('#!/home')) vimo.modules.home.chooseFirst()
    return
  }
  if (!vimo.modules.account.canSeeMenu()) return
  // The navigation follows the mode and the hour on this page too.
  categories.load()
  if (!container) return open(master)
  const show = (): void => {
    vimo.layout.outContent(container, markupOf(master))
    bind($(container as JQuery).attr('data-rendered', 'true'), master)
  }
  until(hasMenu, { every: 100, limit: patience }, show, show)
}

const open = screen({
  isPartial: true,
  isReady: (_master?: string) => hasMenu(),
  markup: markupOf,
  bind(_page, master) {
    const place = $('#Pane-Content')
    const { header, footer } = bannersOf(master)
    drawBanner(place.find('.categoriesPageHeader'), header)
    drawBanner(place.find('.categoriesPageFooter'), footer)
    categories.setTitle(master)
    if (master) categories.loadBGImage(master)
    bind(place, master)
  },
})

function markupOf(master?: string): string {
  const record = master ? categoriesOf()[master] : undefined
  const builders = vimo.datas.productBuilder?.sidebarItems ?? []
  const listed = shownCategories(master)
  return render('categoriesPage', () => template.categories.page.base(), {
    branch: currentMenu(),
    categories: listed,
    category: record && { ...record, defaultname: cleanMarkup(record.defaultname ?? record.name ?? '') },
    id: master || false,
    ...bannersOf(master),
    showImages: true,
    productBuilderItems: builders.length > 0 && builders,
    // What is put together step by step stands on each of these pages.
    isEmpty: (!!master || !builders.length) && !listed.some(({ isAvailable }) => isAvailable),
  })
}

function bind(place: JQuery, master?: string): void {
  const { products } = vimo.modules
  const builders = vimo.datas.productBuilder?.sidebarItems ?? []
  const shown = place.find('.categoriesPage')
  products.bindViewType()
  for (const id of builders) whenCome([id], () => showBuilder(shown, id))
  products.loadImages(shown.find('.categoriesPageBody'))
  const isLeft = (): boolean => !shown[0]?.isConnected
  const again = (): void =>
    void (isLeft() || categories.page(master, true, place.is('#Pane-Content') ? undefined : place))
  shown.find('.tryAgain').on('click', () => {
    vimo.spin(shown)
    again()
  })
  // A menu may come after all.
  if (!isFilled(categoriesOf()))
    until(() => isLeft() || isFilled(categoriesOf()), { every: 500, limit: lateness }, again)
  setTimeout(equalise, 500, shown)
  setTimeout(() => shown[0]?.isConnected && vimo.system.phantom.sendCapture('featured_products'), 5500)
}

interface Banner {
  id: string
  imageInfos: CategoryImage
  /** Where a click on it leads. */
  href: string
}

function bannersOf(master?: string): { header: Banner | false; footer: Banner | false } {
  const record = master ? categoriesOf()[master] : undefined
  return { header: bannerOf(record, 'banner'), footer: bannerOf(record, 'footerBanner') }
}

function bannerOf(record: CategoryRecord | undefined, which: 'banner' | 'footerBanner'): Banner | false {
  const image = record?.options?.images?.[which]
  return !!image?.id && image.id !== 'none' && { id: image.id, imageInfos: image, href: cleanAddress(image.href ?? '') }
}

function drawBanner(place: JQuery, banner: Banner | false): void {
  if (banner) fillBanner(place.find('.categoryBannerInner'), { ...banner.imageInfos, id: banner.id })
}

/** A product that is put together step by step shows its own picture, once it is there. */
function showBuilder(shown: JQuery, id: string): void {
  const { imageid, imageInfos } = (products.checkAvailability(id) && productAt(id)) || {}
  const place = shown.find('.productBuilderItem').filter((_, { dataset }) => dataset.id === id)
  place.removeClass('isComing')
  if (imageid) products.setImageDOM(place.find('.categoryPicture'), { imageid, imageInfos })
}

const categories: typeof vimo.modules.categories = join(vimo.modules.categories, { page })

declare module '../../core/vimo' {
  interface CategoriesModules {
    page: typeof page
  }
}
