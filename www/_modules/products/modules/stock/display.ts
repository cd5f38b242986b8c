import { $ } from '../../../../core/dom'
import { icon, textOf } from '../../../../core/markup'
import { isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { greyOut } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { isOutOfStock } from '../../fcts'
import type { Stock } from '../../protocol'
import { productAt } from '../../status'
import { products } from '../../view'
import { inForms } from '../single/inForms'

/** A product in the lists: a page of the merchant's own may show it too. */
const itemOf = (id: string): JQuery => $(`[id="Product${CSS.escape(id)}"]`)
const pageOf = (id: string): JQuery => $(`.productPage[data-id="${CSS.escape(id)}"]`)
/** Where it is suggested beside others. */
const suggestedButtons = (id: string): JQuery => $(`.upseller[data-id="${CSS.escape(id)}"] .addFromList`)
/** The way into the cart on its page. The other buttons there lead back, or are about other products. */
const orderButtonsOf = (id: string): JQuery => pageOf(id).find('.priceAndButtons button')
const rowsOf = (id: string): JQuery => $(`tr[data-id="${CSS.escape(id)}"]`)
const choicesOf = (id: string): JQuery =>
  $(`option[value="${CSS.escape(id)}"], a.inclusionShowAsButtons[data-value="${CSS.escape(id)}"]`)
/** Where a category offers its products as one choice. */
const buttonsOf = (id: string): JQuery => $(`.chooser [data-value="${CSS.escape(id)}"]`)

/** The page on which the customer changes his order. */
const cart = '#fullCart'
const remove = ` <button type="button" class="btn btn-link removeProduct" vimo-lang="system.remove"></button>`

const setDisabled = (buttons: JQuery, isDisabled: boolean): void =>
  void buttons.prop('disabled', isDisabled).toggleClass('disabled', isDisabled)

/** The number of units beside a product. */
export function showBadge(id: string, stock: Stock): void {
  const view = {
    inStock: stock.units,
    showQtyUnits: isOn(vimo.datas.options.stocks?.showQty?.enabled),
    outOfStock: isOutOfStock(stock),
  }
  const badge = render('product_stock_units', () => template.products.stockUnits(), view)
  for (const place of itemOf(id).add(pageOf(id)).find('.stockUnits').toArray()) vimo.layout.outContent(place, badge)
}

/** Blocks the buttons of a product of which the cart holds all that there is, and limits its quantities. */
export function block(id: string): void {
  const isFull = !!vimo.datas.fullCount?.includes(id)
  const buttons = itemOf(id).find('.productInfos button')
  if (isFull) setDisabled(orderButtonsOf(id).add(buttons), true)
  else {
    greyOut(itemOf(id).find('button'), false)
    setDisabled(buttons, false)
    freePage(id)
  }
  const units = productAt(id)?.stock?.units
  if (units === undefined || units === null) return
  $(`[data-id="${CSS.escape(id)}"] input[type="number"], .removeQuantity`)
    // Inside a product there are quantities of others.
    .filter((_, field) => (field.closest<HTMLElement>('[data-id]')?.dataset.id ?? id) === id)
    .attr('max', units)
}

/** Lets the product go into the cart from its page, unless something else is missing there. */
function freePage(id: string): void {
  const page = pageOf(id)
  setDisabled(orderButtonsOf(id), false)
  if (page.length) products.customizeModal.blockAdd.init({ e: page })
}

function report(id: string, text: string): void {
  if (vimo.env === 'dev' || Number(vimo.cfg.logLevel) < 3) vimo.log('D', `${productAt(id)?.defaultname ?? id} ${text}`)
}

/** Marks a product of which nothing is left, wherever it shows. */
export function outOfStockWarning(id: string): void {
  if (!products.stock.enabled()) return
  report(id, 'is out of stock.')
  setDisabled(itemOf(id).find('.btn').add(orderButtonsOf(id)), true)
  greyOut(suggestedButtons(id), true)
  offerButtons(id, true)

  const rows = rowsOf(id)
  const alert = (more: string): string =>
    `<div class="alert alert-danger outOfStock">${icon('exclamation-circle')} ${textOf('products.outOfStock')}${more}</div>`
  for (const names of rows.find('.product_name_and_extras').toArray())
    if (!names.querySelector('.outOfStock'))
      vimo.layout.outContent(names, alert(names.closest(cart) ? remove : ''), true)
  for (const entry of sideEntries(id).toArray())
    if (!sideMark(entry).length)
      $('<i class="fa fa-exclamation-circle alert-danger pull-left" aria-hidden="true"></i>').insertBefore(entry)

  inForms.tellGone?.(rows.add(choicesOf(id)))
  const extras = rows.filter('[data-checked]')
  extras.filter('[data-checked="true"]').find('.selectExtra i').trigger('click')
  markExtras(rows, true)
  offerChoices(id, 0, true)
  renameSingle(id)
}

export const leftOf = (units: number): string => `${textOf('products.stock.left')} ${units}.`

/** Says in the lines of the cart how many there are of a product, when they hold them all, and when that is too much. */
export function markLines(id: string): void {
  const places = $(`${cart} tr[data-id="${CSS.escape(id)}"] .product_name_and_extras`)
  places.find('.stockLeft').remove()
  const { checkAvailableQty } = products.addToCart.build
  const units = Number(productAt(id)?.stock?.units)
  if (!places.length || !(units > 0) || checkAvailableQty(id)) return
  const note = checkAvailableQty(id, 0)
    ? `<div class="stockLeft text-muted">${leftOf(units)}</div>`
    : `<div class="stockLeft alert alert-danger">${icon('exclamation-circle')} ${leftOf(units)} ${textOf('products.stock.lower')}${remove}</div>`
  for (const place of places.toArray()) vimo.layout.outContent(place, note, true)
}

/** Shows a product again that the lists have gone without because nothing of it was left. */
function bringBack(id: string): void {
  const isShown = itemOf(id)
    .toArray()
    .some(({ style }) => style.display !== 'none')
  if (!isShown) products.update.list(id)
}

/** Takes the marks away once there is something left again. */
export function newStock(id: string, units: number): void {
  if (!products.stock.enabled()) return
  report(id, `has ${units} units in stock.`)
  bringBack(id)
  setDisabled(itemOf(id).find('.btn'), false)
  greyOut(suggestedButtons(id), false)
  offerButtons(id, false)
  freePage(id)
  const rows = rowsOf(id)
  pageOf(id).find('.stockUnits > .outOfStock').remove()
  rows.find('.product_name_and_extras .outOfStock').remove()
  $(`.ItemContainer[data-id="${CSS.escape(id)}"] .product_qty input`).attr('max', units)
  for (const entry of sideEntries(id).toArray()) sideMark(entry).remove()
  markExtras(rows, false)
  offerChoices(id, units, false)
  renameSingle(id)
}

/** What names the product in the side cart. Merchants' templates have lists in place of the table. */
const sideEntries = (id: string): JQuery =>
  $(`#Pane-Sidebar [data-item-id="${CSS.escape(id)}"]`).map(
    (_, row) => row.querySelector<HTMLElement>('.product_name > span') ?? row,
  )
const sideMark = (entry: HTMLElement): JQuery => $(entry).prev('.fa-exclamation-circle')

/** The rows of the extras in the customization dialog. */
function markExtras(rows: JQuery, isOut: boolean): void {
  const extras = rows.has('.itemNameAndPrice')
  inForms.markStock?.(extras, isOut)
  const groups = extras.closest('.ExtraGroupItems')
  if (groups.length) products.customizeModal.groupReady(groups)
}

function offerChoices(id: string, units: number, isOut: boolean): void {
  const choices = choicesOf(id)
  if (!choices.length) return
  inForms.markChoices?.(choices, units, isOut)
  products.customizeModal.blockAdd.init()
}

function offerButtons(id: string, isOut: boolean): void {
  const buttons = buttonsOf(id)
  setDisabled(buttons, isOut)
  for (const name of buttons
    .find('[vimo-lang]')
    .attr('vimo-inStock', isOut ? 0 : null)
    .toArray())
    vimo.functions.language.parseLocales(name)
  if (isOut) return
  // Where another product was the only one left, there is something to choose again.
  const titles = $('.categoryWrapper')
    .has(`.chooser :is([value="${CSS.escape(id)}"], [data-value="${CSS.escape(id)}"])`)
    .find('.firstItemName')
    .not(`:has([vimo-lang*="${CSS.escape(id)}"])`)
  titles.closest('.categoryWrapper').find('.chooser').show()
  titles.remove()
}

/** A category that offers one product alone has its name for a title, which tells what is left of it. */
function renameSingle(id: string): void {
  const wrapper = $('.firstItemName')
    .has(`[vimo-lang*="${CSS.escape(id)}"]`)
    .closest('.categoryWrapper')
  const { wrapped, _format } = products
  const view = wrapper.length && _format(id)
  if (view) wrapped.singleTitle(wrapper, view)
}
