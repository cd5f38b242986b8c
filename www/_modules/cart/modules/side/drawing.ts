import { onPageClick } from '../../../../core/clicks'
import { nameAt } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { whenInView } from '../../../../core/ui/inView'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { productAt } from '../../../products/status'
import { byId, names, within } from '../../names'
import { smallLines } from '../../rules/amountLines'
import { isOwnChoice } from '../../rules/chosenParts'
import { itemsOf } from '../../rules/contents'
import { unitsOf } from '../../rules/stock'
import { sumsNow } from '../../sums'
import { showAgain } from '../update/refresh'
import '../update/update'
import { balance } from './balance'
import './floating'
import { bindAddress, selectedAddress, selectedBranch } from './panels'
import './template'

export type { FloatingMembers } from './floating'
export { selectedAddress, selectedBranch }

export interface SideOptions {
  /** Draw anew what is there already. */
  force?: boolean
  /** Show that something is coming while the branches are on their way. */
  spin?: boolean
  /** The order has just been worked out: it only has to be drawn. */
  isWorkedOut?: boolean
}

/** The cart waits this long for the branches. When they come later, they draw it. */
const patience = 30_000

const pane = (): JQuery => $('#Pane-Sidebar')
let stopWaiting = (): void => {}
/** Several people can order together. */
const isShared = (): boolean =>
  vimo.datas.cart.mode !== 'Catering' && !isTurnedOff(vimo.datas.options.menu?.multipleCustomers?.enabled)
/** What decides on more than the lines and amounts: the branch that the cart names, and whether it offers to add people. */
const frameNow = (): string => `${vimo.datas.cart.branch} ${isShared()}`
let frame: string | undefined

/** Draws the cart beside the page. */
export function display({ force = false, spin = true, isWorkedOut }: SideOptions = {}): void {
  if ($(byId('sideCart')).length && !force && frame === frameNow())
    return vimo.log('D', 'vimo.modules.cart.side.display() blocked, already rendered and not forced')
  vimo.log('D', ['vimo.modules.cart.side.display()', { force, spin }])
  const isReady = (): boolean => isFilled(vimo.datas.branchs)
  stopWaiting()
  if (spin && !isReady() && pane().attr('data-spinning') === 'false') {
    pane().attr('data-spinning', 'true')
    vimo.spin(pane())
  }
  stopWaiting = until(isReady, { every: 200, limit: patience }, () => draw(isWorkedOut), clear)
}

function clear(): void {
  pane().empty().attr('data-spinning', 'false')
}

/** What the templates know of the site. */
function siteView(): object {
  const { cfg, datas } = vimo
  const { mobileApps, prepay } = datas.options
  const isShop = cfg.site.mode === 'retail'
  return {
    modules: { prepaid: isOn(prepay?.enabled) && prepay },
    userBalance: prepay?.userBalance,
    mobileQr: mobileApps?.enabled === 'true',
    amountLines: smallLines(sumsNow()),
    multipleCustomers: { enabled: isShared() },
    ...(isShop ? { retail: 1 } : { restaurant: 1 }),
  }
}

function draw(isWorkedOut?: boolean): void {
  const { cart, branchs } = vimo.datas
  const { side } = vimo.modules.cart
  if (!branchs[cart.branch ?? '']?.id) return clear()
  frame = frameNow()
  const view = siteView()
  side.clientSelection.render()
  side.floating.init(view)
  pane().attr('data-spinning', 'false')
  const stops = (): HTMLElement[] => pane().find<HTMLElement>('a, button, select').toArray()
  const at = stops().indexOf(document.activeElement as HTMLElement)
  vimo.layout.outContent(
    pane(),
    render('sidecart', () => template.cart.side.layout.base(), view),
  )
  // The focus stays where it was, such as on the button that adds a person.
  if (at >= 0) stops()[at]?.focus({ preventScroll: true })
  side.balance.show()
  drawLines()
  side.selectedAddress()
  side.selectedBranch('#Pane-Sidebar')
  side.selectedBranch('#customContentWrapper #sideCart')
  if (isWorkedOut) {
    showAgain()
    refreshed()
  } else vimo.modules.cart.update({}, refreshed)
  if (itemsOf(cart.customers).length) $(byId('needIdCard')).toggleClass('needidcard', !cart.needidcard)
  side.bindAddress()
}

/** Fills the small carts with what everybody has chosen. */
function drawLines(): void {
  const { customers } = vimo.datas.cart
  const { side } = vimo.modules.cart
  const content = $(within('sideBody', 'content'))
  content.find(`[${names.customer}]`).remove()
  side.floating.close()
  side.floating.qty.set(itemsOf(customers).reduce((count, { qty }) => count + unitsOf(qty), 0))
  if (!itemsOf(customers).length) return
  content.show()
  for (const [crow, customer] of customers.entries()) {
    if (!customer) continue
    side.addCustomerToSide(crow)
    const rows = (customer.items ?? []).map((item, place) => {
      if (!item) return ''
      // A line that isn't priced yet still has the number that it was made with.
      item.irow = place
      // The price of a party combo is that of the whole line already: what has been worked out stays.
      item.total ||= toFixed(unitsOf(item.qty) * toNumber(item.price), 2)
      return render('sidecartitem', () => template.cart.side.layout.itemRow(), {
        ...item,
        customized: isOwnChoice(item, productAt(item.id)),
      })
    })
    for (const table of content.find(`[${names.customer}="${crow}"] .productsTable`).toArray())
      vimo.layout.outContent(table, rows.join(''))
  }
  content.find(within('item')).show()
}

/** Gives a customer his place in the small carts, or the present one his new name. */
function addCustomerToSide(crow: number): void {
  const own = nameAt(crow)
  const name = own ? escapeMarkup(own) : `${textOf('cart.customers.unknown')} ${crow + 1}`
  for (const content of $(within('sideBody', 'content')).toArray()) {
    const block = $(content).find(`[${names.customer}="${crow}"]`)
    if (block.length) {
      if (shownNames.get(block[0]!) !== name) vimo.layout.outContent(block.find('.customerName'), name)
    } else
      vimo.layout.outContent(
        content,
        `<div ${names.customer}="${crow}"><h4>${icon('user')} <span class="customerName">${name}</span></h4><table class="productsTable"></table></div>`,
        true,
      )
    const place = $(content).find(`[${names.customer}="${crow}"]`)
    shownNames.set(place[0]!, name)
    if (block.length) continue
    // Somebody further down may have ordered first.
    const others = place.siblings(`[${names.customer}]`).toArray()
    const next = others.find((other) => Number(other.getAttribute(names.customer)) > crow)
    if (next) place.insertBefore(next)
  }
}
/** What stands above the order of each customer: with every product that is added, it is asked for again. */
const shownNames = new WeakMap<Element, string>()

/** Follows the refresh after the cart was drawn. */
function refreshed(): void {
  vimo.modules.products.bindClientSelection()
  vimo.modules.cart.bind.viewCart()
  fitWindow()
  setTimeout(drawCode, 500)
}

/** The way on shows in a window of any height, before the customer has scrolled too. */
function fitWindow(): void {
  const layout = $('.vimoBaseLayout')[0]
  const column = pane().parent()[0]
  // Once the page moves, the column stays where it is.
  if (layout && column && !scrollY) layout.style.setProperty('--above', `${column.getBoundingClientRect().top}px`)
}

/** The address of the site, for the customer's telephone. Where the panel doesn't show, the code waits until it does. */
function drawCode(): void {
  const place = $('#mobileQr')[0]
  if (!place) return
  if (!place.getClientRects().length) return void whenInView(place, drawCode)
  const { cfg, datas, serverurl } = vimo
  const size = Math.min(Math.max(place.clientWidth, 100), 200)
  const address = `${serverurl}/${cfg.site.id}${datas.options.mobileApps?.enabled === 'true' ? '/getMobileApp' : ''}`
  import('./code')
    .then(({ codeOf }) => place.replaceChildren(codeOf(address, size)))
    .catch(() => $('.qrCodeWrapper').hide())
}

const clientSelection = {
  /** Lets small screens choose whom the next product is for. */
  render(): void {
    const place = $('.smDevicesClientSelect')
    const text = (): string => template.products.clientSelection()
    vimo.layout.outContent(place, render('clientSelection', text, siteView()))
    place.find('.input-group').attr('id', 'viewClientCart')
    place.find('select').on('change', ({ currentTarget }) => chooseCustomer(Number($(currentTarget).val())))
  },
}

/** Shows the order of the chosen customer on the cart page, and gives him what is added next. */
function chooseCustomer(crow: number): void {
  const blocks = $(`${byId('fullCart')} ${within('customerPanel')}`)
  const chosen = blocks.filter(`[${names.customer}="${crow}"]`)
  if ($('.smallDevicesMenu .cartButtons').is(':visible')) {
    blocks.hide()
    chosen.show()
  } else if (crow === 0) vimo.scrollTop(600)
  else vimo.scrollTo(chosen, 800, { offset: -1.8 * ($('.fullCartHeader').outerHeight() ?? 0) })
  vimo.datas.cart.currentClient = crow
}

onPageClick('.howTo_multipleCustomers', () => vimo.modules.cart.customers.howTo())

const members = { addCustomerToSide, balance, bindAddress, clientSelection }
join(vimo.modules.cart.side, members)

export type SideMembers = typeof members
