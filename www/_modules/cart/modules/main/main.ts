import { $ } from '../../../../core/dom'
import { fetchLate, isLate, join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { isOn } from '../../../../core/rules/flags'
import { toNumber } from '../../../../core/rules/money'
import { render, template } from '../../../../core/templates'
import { attachWidgets } from '../../../../core/ui/attachWidgets'
import { showSmallMenu } from '../../../../core/ui/smallMenu'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import '../../../branchs/branchs'
import '../../../products/menu'
import { byId, within } from '../../marks'
import '../update/update'
import { code_promo as codes } from './codes'
import { offerComplements } from './complements'
import { bindEvents, bindParts } from './events'
import { keepPage } from './keeping'
import { customerModal } from './nutrition'
import { limitToStock } from './quantities'
import './template'
import { code_promo, type FullCartView, hasAccount, isCatering, viewOf } from './view'

/** The page waits this long for what it shows, and then shows what is there. */
const patience = 10_000

const route = '#!/cart'
/** The address itself: those that begin with it are other pages. */
const isOpen = (): boolean => location.hash === route
const page = (): JQuery => $(byId('fullCart'))

function isReady(): boolean {
  const { cart, promos } = vimo.modules
  if (!cart.updateParts.loadAllCartItems() || !promos._datas.promos[vimo.cfg.site.id]) return false
  return !isCatering() || (!isLate(cart.catering) && (!hasAccount() || !!vimo.datas.user?.addresses))
}

let stopWaiting = (): void => {}

/** Shows the whole order, to look it over and to change it. */
function show(): void {
  stopWaiting()
  if (!isOpen()) return
  if (isCatering())
    fetchLate(vimo.modules.cart.catering).catch((error: Error) =>
      vimo.log('E', `The form of quotations can't be loaded: ${error.message}`),
    )
  if (!isReady() && !page().is(':visible')) {
    vimo.modules.system.outContent('')
    vimo.spin('#Pane-Content .colwrapper')
  }
  stopWaiting = until(() => !isOpen() || isReady(), { every: 100, route, limit: patience }, draw, draw)
}

function draw(): void {
  if (!isOpen()) return
  const { datas, modules, system } = vimo
  const isNew = !page().length
  system.adrift.request()
  modules.system.title.set(textOf('cart.title'))
  showSmallMenu()
  if (isCatering() && !hasAccount()) datas.pageAfterSignin = route
  const view = viewOf()
  const putBack = keepPage()
  // The quotation has parts of its own, which are there in its mode only.
  const key = view.catering ? 'fullcartlayoutCatering' : 'fullcartlayout'
  modules.system.outContent(render(key, () => template.cart.main.layout(), view))
  attachWidgets(page())
  putBack()
  fill(view)
  modules.cart.main.bindEvents()
  // Whoever is changing the order stays where he is.
  if (isNew) {
    modules.products.bindClientSelection(true)
    $('#viewClientCart select').trigger('change')
  }
  modules.cart.update({}, () => {})
  if (view.catering) modules.cart.catering.bindInputs?.()
  if (view.showSmartComplements) void offerComplements()
  // The next page.
  fetchLate(modules.complements.show).catch(() => {})
}

/** Brings what was drawn in line with the order, until the refresh does. */
function fill({ customers }: FullCartView): void {
  const { datas, modules } = vimo
  const { cart } = datas
  const { display } = modules.cart.updateParts
  if (customers.some(({ hasUnavailableItem }) => hasUnavailableItem)) {
    $('.unavailableItemsInCart').removeClass('hidden').show()
    $('.vimocanblock').addClass('disabled').attr('disabled', 'disabled')
  }
  $(within('belowMinimum')).toggle(toNumber(cart.subtotal) < toNumber(cart.orderMinAmount))
  $('.fullCartHeader').css('width', $('#Pane-Content').outerWidth() ?? '')
  const isEmpty = modules.cart.isEmpty()
  page().find(within('emptyNotice')).toggle(isEmpty)
  page().find(within('content')).toggle(!isEmpty)
  display.main(customers)
  display.common()
  if (isEmpty) page().find(within('footer')).hide()
  modules.products.loadImages(page().find(within('item')))
  limitToStock()
}

/** A line has left the page: what hangs on those that stay follows. */
function follow(): void {
  limitToStock()
  if (isOn(vimo.datas.options.menu?.smartComplements?.enabled)) void offerComplements()
}

// The head of the page stays in view, as wide as the content.
addEventListener('resize', () => {
  if (isOpen()) $('.fullCartHeader').css({ width: ($('#Pane-Content').outerWidth() ?? 0) + 30, marginLeft: -15 })
})

const main = { show, follow, bindEvents, bindParts, code_promo }
const members = { main, code_promo: codes, nutrition: { customerModal } }
type Members = typeof members
join(vimo.modules.cart, members)

declare module '../../../../core/vimo' {
  /** The page of the cart, and what only it shows. */
  interface CartModules extends Members {}
}
