import { cleanAddress, cleanMarkup } from '../../core/clean'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import type { CategoryRecord } from '../../core/records'
import { isFilled } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { equalise } from '../products/layout'
import { productAt } from '../products/status'
import { fillBanner } from './banner'
import { shownCategories } from './navigation'
import type { CategoryImage } from './protocol'
import { categoriesOf } from './view'
import './pageTemplate'

/** A menu that hasn't come after so many milliseconds counts as empty. */
const patience = 25_000
/** It is awaited for so many more behind the word that there is nothing. */
const lateness = 300_000

type Place = string | Element | JQuery

/**
 * The page of all categories, or of those under one, in the main column or in another container. A customer without a
 * branch or a mode has to choose these first, unless he may stay where he is.
 */
function page(master?: string, staysHere = false, container?: Place): void {
  const { cart, categories } = vimo.datas
  const { branch, mode } = cart
  if (!branch || !mode) {
    vimo.log(`no branch and/or mode; branch is ${branch}; mode=${mode}; categories.page(); goto #!/home`)
    if (!staysHere && !location.hash.includes('#!/home')) vimo.modules.home.chooseFirst()
    return
  }
  if (!vimo.modules.account.canSeeMenu()) return
  const menu = vimo.modules.categories._branch(branch)
  if (!isFilled(categoriesOf(menu))) vimo.modules.categories.load()
  const show = (): void => draw(menu, master, container)
  const wait = { every: 100, limit: patience, ...(!container && { route: location.hash }) }
  until(() => typeof categories[menu] === 'object', wait, show, show)
}

function draw(menu: string, master?: string, container?: Place): void {
  const { categories, products, system } = vimo.modules
  const record = master ? categoriesOf(menu)[master] : undefined
  const builders = vimo.datas.productBuilder?.sidebarItems ?? []
  const listed = shownCategories(master)
  const [header, footer] = [bannerOf(record, 'banner'), bannerOf(record, 'footerBanner')]
  const html = render('categoriesPage', () => template.categories.page.base(), {
    branch: menu,
    categories: listed,
    category: record && { ...record, defaultname: cleanMarkup(record.defaultname ?? record.name ?? '') },
    id: master || false,
    header,
    footer,
    showImages: true,
    productBuilderItems: builders.length > 0 && builders,
    // What is put together step by step stands on each of these pages.
    isEmpty: (!!master || !builders.length) && !listed.some(({ isAvailable }) => isAvailable),
  })
  if (container) {
    vimo.layout.outContent(container, html)
    $(container as JQuery).attr('data-rendered', 'true')
  } else system.outContent(html)

  const shown = $((container ?? '#Pane-Content') as JQuery).find('.categoriesPage')
  products.bindViewType()
  if (!container) {
    drawBanner(shown.find('.categoriesPageHeader'), header)
    drawBanner(shown.find('.categoriesPageFooter'), footer)
    categories.setTitle(master)
  }
  products.single.load(builders)
  for (const id of builders) showBuilder(shown, id)
  products.loadImages(shown.find('.categoriesPageBody'))
  if (master) categories.loadBGImage(master)
  const isLeft = (): boolean => !shown[0]?.isConnected
  const again = (): void => void (isLeft() || categories.page(master, true, container))
  shown.find('.tryAgain').on('click', () => {
    vimo.spin(shown)
    again()
  })
  // A menu may come after all.
  if (!isFilled(categoriesOf(menu)))
    until(() => isLeft() || isFilled(categoriesOf(menu)), { every: 500, limit: lateness }, again)
  vimo.scrollTo('#toTopOfTheWorld', 300)
  setTimeout(equalise, 500, shown)
  setTimeout(() => shown[0]?.isConnected && vimo.system.phantom.sendCapture('featured_products'), 5500)
}

interface Banner {
  id: string
  imageInfos: CategoryImage
  /** Where a click on it leads. */
  href: string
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
  const { products } = vimo.modules
  const show = (): void => {
    const { imageid, imageInfos } = (products.checkAvailability(id) && productAt(id)) || {}
    const place = shown.find('.productBuilderItem').filter((_, { dataset }) => dataset.id === id)
    if (imageid) products.setImageDOM(place.find('.categoryPicture'), { imageid, imageInfos })
  }
  until(() => productAt(id), { every: 100, limit: patience }, show)
}

join(vimo.modules.categories, { page })

declare module '../../core/vimo' {
  interface CategoriesModules {
    page: typeof page
  }
}
