import { hasAccount } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { atHand, fetchLate, isLate, join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { isOn } from '../../../../core/rules/flags'
import { toNumber } from '../../../../core/rules/money'
import { render, template } from '../../../../core/templates'
import { attachWidgets } from '../../../../core/ui/attachWidgets'
import { showSmallMenu } from '../../../../core/ui/smallMenu'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { nextTask, until } from '../../../../core/wait'
import '../../../branchs/branchs'
import '../../../products/menu'
import { showMisfits } from '../../../promos/mustUse'
import { byId, within } from '../../marks'
import '../update/pages'
import { holdAgainstStock, showAgain } from '../update/refresh'
import { code_promo as codes } from './codes'
import { offerComplements } from './complements'
import { bindEvents, bindLines, bindParts } from './events'
import { keepPage } from './keeping'
import { customerModal } from './nutrition'
import './lists'
import { addLines, areTogether, hasLines, inParts, shown } from './parts'
import { limitToStock } from './quantities'
import './template'
import { code_promo, type FullCartView, frameOf, isCatering, viewOf } from './view'

/** The page waits this long for what it shows, and then shows what is there, and that the rest is on its way. */
const patience = 4000

const route = '#!/cart'
/** The address itself: those that begin with it are other pages. */
const isOpen = (): boolean => location.hash === route
const page = (): JQuery => $(byId('fullCart'))

function isReady(): boolean {
  const { cart, promos } = vimo.modules
  if (!atHand(cart.updateParts).loadAllCartItems() || !promos._datas.promos[vimo.cfg.site.id]) return false
  return !isCatering() || (!isLate(cart.catering) && (!hasAccount() || !!vimo.datas.user?.addresses))
}

let stopWaiting = (): void => {}

/** Shows the whole order, to look it over and to change it. */
const show = (): void => open(false)
/** Draws the page anew once the order has been worked out. */
const redraw = (): void => open(true)

function open(isWorkedOut: boolean): void {
  stopWaiting()
  if (!isOpen()) return
  const { catering } = vimo.modules.cart
  if (isCatering() && isLate(catering))
    fetchLate(catering).then(
      // The page may have been drawn without it.
      () => page().length && vimo.modules.cart.main.redraw(),
      (error: Error) => vimo.log('E', `The form of quotations can't be loaded: ${error.message}`),
    )
  if (!isReady() && !page().is(':visible')) {
    vimo.modules.system.outContent('')
    vimo.spin('#Pane-Content .colwrapper')
  }
  const start = (): void => void draw(isWorkedOut)
  stopWaiting = until(() => !isOpen() || isReady(), { every: 100, route, limit: patience }, start, start)
}

/** The latest drawing: an earlier one that isn't done yet gives way to it. */
let latest = 0
/** What the page was drawn for. */
let frame = ''

async function draw(isWorkedOut: boolean): Promise<void> {
  const own = ++latest
  const isOver = (): boolean => own !== latest || !isOpen()
  // The way here was work enough for one task.
  if (!page().length) await nextTask()
  if (isOver()) return
  const { datas, modules, system } = vimo
  const isNew = !page().length
  system.adrift.request()
  modules.system.title.set(textOf('cart.title'))
  showSmallMenu()
  if (isCatering() && !hasAccount()) datas.pageAfterSignin = route
  const view = viewOf()
  frame = frameOf()
  const lines = linesNow()
  // Whoever is changing the order keeps all of it before him.
  let [first = view, ...others] = isNew ? inParts(view) : [view]
  const html = textOfPage(first)
  await nextTask()
  if (isOver()) return
  const putBack = keepPage()
  modules.system.outContent(html)
  if (others.length && !hasLines(first)) {
    modules.system.outContent(textOfPage((first = view)))
    others = []
  }
  attachWidgets(page())
  fill(first)
  putBack()
  if (isWorkedOut) showAgain()
  else modules.cart.update()
  // Whoever is changing the order goes on at once.
  if (!isNew) modules.cart.main.bindEvents()
  // What is measured comes once it can be seen: the browser has worked the page out by then.
  await shown()
  if (isOver()) return
  if (isNew) {
    modules.cart.main.bindEvents()
    modules.products.bindClientSelection(true)
    $('#viewClientCart select').trigger('change')
  }
  complete()
  if (view.catering && !isLate(modules.cart.catering)) modules.cart.catering.bindInputs()
  if (view.showSmartComplements) void offerComplements()
  for (const part of others) {
    await shown()
    if (isOver()) return
    // It has changed under way: now it is drawn whole.
    if (linesNow() !== lines) return modules.cart.main.redraw()
    addLines(textOfPage(part))
    modules.cart.updateParts.display.main(part.customers)
  }
  if (others.length) {
    await shown()
    if (isOver()) return
    bindLines()
    complete()
    // The refresh may have been there before them.
    modules.cart.updateParts.display.main(atHand(modules.cart.formatForDisplay)())
    holdAgainstStock()
  }
  // The next page.
  fetchLate(modules.complements.show).catch(() => {})
}

/** The quotation has parts of its own, which are there in its mode only. */
const textOfPage = (view: FullCartView): string =>
  render(
    `fullcartlayout${view.catering && !isLate(vimo.modules.cart.catering) ? 'Catering' : ''}`,
    () => template.cart.main.layout(),
    view,
  )

const linesNow = (): string => vimo.datas.cart.customers.map(({ items }) => items.map(({ id }) => id)).join('|')

/** What hangs on the room that the page has, and on what is left of the products. */
function complete(): void {
  $('.fullCartHeader').css('width', $('#Pane-Content').outerWidth() ?? '')
  vimo.modules.products.loadImages(page().find(within('item')))
  limitToStock()
}

/** Brings what was drawn in line with the order, until the refresh does. */
function fill({ customers }: FullCartView): void {
  const { datas, modules } = vimo
  const { cart } = datas
  const { display } = modules.cart.updateParts
  if (customers.some(({ hasUnavailableItem }) => hasUnavailableItem))
    $('.vimocanblock').addClass('disabled').attr('disabled', 'disabled')
  toggle($(within('belowMinimum')), toNumber(cart.subtotal) < toNumber(cart.orderMinAmount))
  const isEmpty = modules.cart.isEmpty()
  toggle(page().find(within('emptyNotice')), isEmpty)
  toggle(page().find(within('content')), !isEmpty)
  display.main(customers)
  display.common()
  showMisfits()
  if (isEmpty) page().find(within('footer')).hide()
}

/** A refresh has filled the page. What it can't fill is drawn anew. */
function keepUp(): void {
  if (frame !== frameOf()) vimo.modules.cart.main.redraw()
}

/** A line has left the page: what hangs on those that stay follows. */
function follow(): void {
  if (!areTogether()) return vimo.modules.cart.main.redraw()
  limitToStock()
  if (isOn(vimo.datas.options.menu?.smartComplements?.enabled)) void offerComplements()
}

// The head of the page stays in view, as wide as the content.
addEventListener('resize', () => {
  if (isOpen()) $('.fullCartHeader').css({ width: ($('#Pane-Content').outerWidth() ?? 0) + 30, marginLeft: -15 })
})

const main = { show, redraw, keepUp, follow, bindEvents, bindParts, code_promo }
const members = { main, code_promo: codes, nutrition: { customerModal } }
type Members = typeof members
join(vimo.modules.cart, members)

declare module '../../../../core/vimo' {
  /** The page of the cart, and what only it shows. */
  interface CartModules extends Members {}
}
