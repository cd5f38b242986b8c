import { $ } from '../../core/dom'
import type { BackgroundImage } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { modesHere } from '../../core/state'
import { offerKeyboard } from '../../core/ui/attachWidgets'
import { fadeIn } from '../../core/ui/motion'
import { type Mode, vimo } from '../../core/vimo'
import { until } from '../../core/wait'

const column = (): JQuery => $('#Pane-Content .colwrapper')

/**
 * Where pages wait for the customer's return on which he has scrolled far, or chosen something. They keep up to date there.
 */
const shelf = $('<div hidden></div>')
const kept = '#productsPage, .productPage, .productBuilder'

/** Replaces the content of the main column. Screens with bound fields insert through `layout`. */
export function outContent(html: string): void {
  column().children(kept).appendTo(shelf.appendTo('body'))
  // The library would first visit every element that goes.
  column()[0]?.replaceChildren()
  const content = column().html(html)
  offerKeyboard(content)
  vimo.functions.language.parseLocales(content)
  $('.defaultSpinArea').hide()
}

export function hideAllPages(): void {
  $(
    '.productPage, .productBuilder, #productsPage, #fullCart, #selectAddressPage, #favoriteProductsPage, #promoListPage, #checkoutPage',
  ).hide()
}

/** Shows the side cart and the categories of the chosen branch. */
export function loadMenuLayout(): void {
  const { datas, modules } = vimo
  if (datas.cart.branch) {
    if (!$('#Pane-Sidebar .cartContent').length) modules.cart.side?.display()
    modules.categories.load()
  } else {
    datas.cart.category = null
    modules.cart.save()
  }
}

/** The ordering modes that the branches, or the one branch given, offer on this device. */
export function getAvailableModes(filter: { branch?: string | null } = {}): { mode: Mode }[] {
  const { branchs } = vimo.datas
  const branches = filter.branch ? [branchs[filter.branch]] : Object.values(branchs)
  const offered = (mode: Mode): boolean => branches.some((branch) => isOn(branch?.configs?.modes?.[mode]?.enabled))
  return modesHere()
    .filter(offered)
    .map((mode) => ({ mode }))
}

/** How a branch takes orders where nobody has chosen: it delivers, unless it offers nothing but other ways. */
export function getShopMode(branch: string): Mode {
  const offered = getAvailableModes({ branch }).map(({ mode }) => mode)
  return offered.includes('Delivery') ? 'Delivery' : (offered[0] ?? 'Delivery')
}

/** Fills an element with a background picture, which shows once it has loaded. */
export function loadBGImage({
  bg,
  elem,
  cback,
}: {
  bg: BackgroundImage
  elem: JQuery | Element
  cback?: () => void
}): void {
  if (!bg.id || bg.id === 'none') return
  const element = $(elem as JQuery)
  until(
    () => !element.attr('data-fading'),
    { every: 100 },
    () => drawBGImage(element, bg, cback),
  )
}

function drawBGImage(element: JQuery, bg: BackgroundImage, cback?: () => void): void {
  const opacity = Number(bg.opacity) || 100
  const isShown = (): boolean => element.find('.ProductImageElement').attr('data-img-id') === bg.id
  const isHidden = (): boolean => !element[0]?.getClientRects().length
  const show = (): void => {
    // The customer may have left the page that it belongs to.
    if (!isShown()) return
    element.attr('data-fading', 'true').css('opacity', opacity / 100)
    void fadeIn(element, 600).then(() => {
      element.removeAttr('data-fading')
      if (isShown()) cback?.()
    })
  }
  const { loadImages, setImageDOM } = vimo.modules.products
  if (!isShown()) {
    setImageDOM(element, { noScale: true, noFallback: true, imageid: bg.id, imageInfos: bg, opacity, noLoad: true })
    element.find('.ProductImageSpinner').hide()
  } else if (element.find('[data-image-loaded="loaded"]').length)
    return isHidden() ? show() : void element.css('opacity', opacity / 100)
  // Pictures load when they come into view.
  if (isHidden()) element.css('opacity', 0).show()
  loadImages(element, show)
}

/** Asks for families of the web-font service, such as "Lato:400,700". */
export function loadGoogleFonts(families: string | string[]): void {
  const list = [families].flat().filter(Boolean)
  if (!list.length) return
  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = `https://fonts.googleapis.com/css?display=swap&family=${list.map(encodeURIComponent).join('%7C')}`
  document.head.append(link)
}
