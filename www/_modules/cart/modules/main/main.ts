import { hasAccount } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { atHand, fetchLate, isLate, join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { scrollBack } from '../../../../core/page/place'
import { screen } from '../../../../core/page/screen'
import { usePart } from '../../../../core/parts'
import { hasReturned } from '../../../../core/redirect'
import { isOn } from '../../../../core/rules/flags'
import { toNumber } from '../../../../core/rules/money'
import { render, template } from '../../../../core/templates'
import { attachWidgets } from '../../../../core/ui/attachWidgets'
import { showSmallMenu } from '../../../../core/ui/smallMenu'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { nextTask } from '../../../../core/wait'
import '../../../branchs/branchs'
import '../../../products/menu'
import { showMisfits } from '../../../promos/mustUse'
import { byId, within } from '../../names'
import { showResume } from '../../rowTemplate'
import '../update/pages'
import '../update/people'
import { holdAgainstStock, showAgain } from '../update/refresh'
import { code_promo as codes } from './codes'
import { offerComplements } from './complements'
import { bindEvents, bindLines, bindParts } from './events'
import { keepPage, keepSuggestionsInPlace } from './keeping'
import { customerModal } from './nutrition'
import './lists'
import { addLines, areTogether, hasLines, inParts, shown } from './portions'
import { limitQuantities } from './quantities'
import './template'
import { code_promo, type FullCartView, frameOf, isCatering, viewOf } from './view'

const route = '#!/cart'
/** This very address: longer ones, such as "#!/cart/selectAddress", are other pages. */
const isHere = (): boolean => location.hash === route
const page = (): JQuery => $(byId('fullCart'))

/** The page waits this long for what it shows, and then shows what is there, and that the rest is on its way. */
const patience = 4000
let begunAt = 0

/** All that was ordered is there, with what decides its price. Asks for what is missing. */
function isReady(): boolean {
  const { promos } = vimo.modules
  const isPriced = atHand(cart.updateParts).loadAllCartItems() && !!promos._datas.promos[vimo.cfg.site.id]
  const { cart: order, user } = vimo.datas
  const hasAddresses = !hasAccount() || !!user?.addresses
  // Above the order stands where it goes.
  if (!isCatering()) return isPriced && (hasAddresses || order.mode !== 'Delivery' || !order.userAddress)
  if (isLate(cart.catering)) fetchLate(cart.catering).catch(() => {})
  return isPriced && !isLate(cart.catering) && hasAddresses
}

const open = screen({
  title: () => textOf('cart.title'),
  isReady: () => isReady() || performance.now() - begunAt > patience,
  markup,
  bind,
})

/** Shows the whole order, to look it over and to change it. */
const show = (): void => draw(false)
/** Draws the page anew once the order has been worked out. */
const redraw = (): void => draw(true)

function draw(isSettled: boolean): void {
  if (!isHere()) return
  isWorkedOut = isSettled
  // Whoever is changing the order keeps it before him. What is still on its way comes with the refresh.
  if (open.isOpen() && page().length && (isReady() || !isCatering())) keepSuggestionsInPlace(open.redraw)
  else void begin()
}
let isWorkedOut = false

/** The latest call for a new page. */
let latest = 0

/** Opens a new page in several tasks: the step that leads here is long, and so is writing the page. */
async function begin(): Promise<void> {
  const own = ++latest
  begunAt = performance.now()
  const isOver = (): boolean => own !== latest || !isHere()
  await nextTask()
  if (isOver()) return
  const prepared = !page().length && isReady() ? prepare() : undefined
  if (prepared) await nextTask()
  if (isOver()) return
  drawing = prepared
  open()
  // A drawing that has to wait for records prepares its view itself.
  drawing = undefined
}

/** The `frameOf` the order for which the page was drawn. */
let frame = ''

/** The page as it is being drawn: a long order comes onto a new one in parts. */
interface Drawing {
  isNew: boolean
  view: FullCartView
  first: FullCartView
  others: FullCartView[]
  lines: string
  html: string
  /** Gives back what the customer had before him. */
  putBack: () => void
}
let drawing: Drawing | undefined

function prepare(): Drawing {
  const { datas, system } = vimo
  const isNew = !page().length
  system.adrift.request()
  showSmallMenu()
  if (isCatering() && !hasAccount()) datas.pageAfterSignin = route
  const view = viewOf()
  frame = frameOf()
  const [first = view, ...others] = isNew ? inParts(view) : [view]
  return { isNew, view, first, others, lines: linesNow(), html: textOfPage(first), putBack: keepPage() }
}

function markup(): string {
  drawing ??= prepare()
  return drawing.html
}

function bind(): () => void {
  const { modules } = vimo
  const own = drawing!
  drawing = undefined
  const { view, others, isNew } = own
  // A merchant's own rows may be such that no more can follow.
  if (others.length && !hasLines(own.first)) {
    modules.system.outContent(textOfPage((own.first = view)))
    attachWidgets(page())
    others.length = 0
  }
  fill(own.first)
  own.putBack()
  if (isWorkedOut) showAgain()
  else cart.update()
  isWorkedOut = false
  // On a redrawn page the customer is at work: its controls answer at once.
  if (!isNew) cart.main.bindEvents()
  let isOver = false
  void finish(own, () => isOver)
  return () => {
    isOver = true
  }
}

/** The steps that measure the page. They come after it shows: before, the browser would have to lay it out twice. */
async function finish({ isNew, view, others, lines }: Drawing, isOver: () => boolean): Promise<void> {
  const { modules } = vimo
  await shown()
  if (isOver()) return
  if (isNew) {
    cart.main.bindEvents()
    modules.products.bindClientSelection(true)
    $('#viewClientCart select').trigger('change')
    // That scrolls to the chosen one. Whoever comes back stays where he has left the page.
    if (hasReturned()) scrollBack()
  }
  complete()
  if (view.catering) bindQuote(isOver)
  if (view.showSmartComplements) void offerComplements()
  for (const part of others) {
    await shown()
    if (isOver()) return
    // The order has changed since the first part was drawn: the page is drawn anew as a whole.
    if (linesNow() !== lines) return cart.main.redraw()
    addLines(textOfPage(part))
    cart.updateParts.display.main(part.customers)
  }
  if (others.length) {
    await shown()
    if (isOver()) return
    bindLines()
    complete()
    // A refresh before the last part has left that out.
    cart.updateParts.display.main(atHand(cart.formatForDisplay)())
    holdAgainstStock()
  }
  // The page of complements comes next.
  fetchLate(modules.complements.show).catch(() => {})
}

/** On a slow link the page may show before the file of the quotation has come: it gets the form then. */
function bindQuote(isOver: () => boolean): void {
  if (!isLate(cart.catering)) return cart.catering.bindInputs()
  usePart(
    () => fetchLate(cart.catering),
    () => isOver() || cart.main.redraw(),
  )
}

/** The quotation has parts of its own, which are there in its mode only. */
const textOfPage = (view: FullCartView): string =>
  render(
    `fullcartlayout${view.catering && !isLate(cart.catering) ? 'Catering' : ''}`,
    () => template.cart.main.layout(),
    view,
  )

const linesNow = (): string => vimo.datas.cart.customers.map(({ items }) => items.map(({ id }) => id)).join('|')

/** Fits the header to the width of the page, loads the pictures and limits the quantities to the stock. */
function complete(): void {
  $('.fullCartHeader').css('width', $('#Pane-Content').outerWidth() ?? '')
  vimo.modules.products.loadImages(page().find(within('item')))
  limitQuantities()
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
  if (isEmpty)
    page()
      .find(`${within('footer')}, .cartBottomButtons`)
      .hide()
}

/** A refresh has filled the page. What it can't fill is drawn anew. */
function keepUp(): void {
  if (frame !== frameOf()) return cart.main.redraw()
  if (isCatering() || template.cart.main.showResume === showResume) return
  const summary = render('cartSummary', () => template.cart.main.showResume(), viewOf())
  vimo.layout.outContent(page().find('.orderTotals_Right'), summary)
}

/** A line was removed from the page: brings the others and the suggestions in line. */
function follow(): void {
  if (!areTogether()) return cart.main.redraw()
  limitQuantities()
  if (isOn(vimo.datas.options.menu?.smartComplements?.enabled)) void offerComplements()
}

// The head of the page stays in view, as wide as the content.
addEventListener('resize', () => {
  if (isHere()) $('.fullCartHeader').css({ width: ($('#Pane-Content').outerWidth() ?? 0) + 30, marginLeft: -15 })
})

const main = { show, redraw, keepUp, follow, bindEvents, bindParts, code_promo }
const members = { main, code_promo: codes, nutrition: { customerModal } }
type Members = typeof members
const cart: typeof vimo.modules.cart = join(vimo.modules.cart, members)

declare module '../../../../core/vimo' {
  /** The page of the cart, and what only it shows. */
  interface CartModules extends Members {}
}
