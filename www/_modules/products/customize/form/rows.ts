import { $ } from '../../../../core/dom'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import type { Side } from '../../../cart/protocol'
import { unitPriceOf } from '../../../cart/rules/partPrice'
import { unitsOf } from '../../../cart/rules/stock'
import { productAt } from '../../status'
import { products } from '../../view'

// The extras of a form. What is chosen stands in their rows and fields, where merchants' templates find it too.

export const rowSelector = '.ExtraGroupItems tr[data-id]'
/** The form of something chosen inside a product. It may have the same numbers of groups. */
export const innerForm = '.inclusionCustomizationArea'
const bundleSelector = '.itemExtrasConsolidatedGroups'

/** The whole form that an element belongs to: what is chosen inside a product has a form within that of the product. */
export function formAround(e: JQuery): JQuery {
  const form = e.closest('#customizeProductModal, .productPage, .customizeModalWrapper')
  return form.length ? form : e
}

export const isChosen = (row: Element): boolean => row.getAttribute('data-checked') === 'true'
export const sideOf = (row: JQuery): Side => (row.attr('data-selected-half') as Side | undefined) || 'both'

/** How many of an extra are wanted; one where nobody can say. */
export const quantityOf = (row: Element): number =>
  unitsOf(row.querySelector<HTMLInputElement>('[data-field="qty"]')?.value)

/** The rows among which one kind of choice holds: those of the group, or of all groups that are consolidated with it. */
export function scopeOf(row: JQuery): { type: string | undefined; rows: JQuery; bundle: JQuery } {
  const bundle = row.closest(bundleSelector).filter('[data-cgrouptype]:not([data-cgrouptype=""])')
  const scope = bundle.length ? bundle : row.closest('.itemExtrasGroup')
  const type = bundle.attr('data-cgrouptype') ?? row.closest('.ExtraGroupItems').attr('data-type')
  return {
    type,
    bundle,
    // Most ask for the type only, and there may be hundreds.
    get rows() {
      return scope.find('tr[data-id]')
    },
  }
}

/** Chooses an extra, or takes the choice back. */
export function choose(row: JQuery, isWanted: boolean): void {
  row
    .removeAttr('data-preselected')
    .attr('data-checked', String(isWanted))
    .find('[data-type="isSelected"]')
    .val(String(isWanted))
  markRow(row, scopeOf(row).type)
  if (isWanted) fillInside(row)
}

/** Shows what is chosen of an extra, and what it costs so. */
export function markRow(row: JQuery, type: string | undefined): void {
  const isOn = isChosen(row[0]!)
  const isMultiple = type === 'multiple'
  row
    .find('.selectExtra i')
    .removeClass('fa-square-o fa-check-square-o fa-circle-o fa-dot-circle-o')
    .addClass(isMultiple ? (isOn ? 'fa-check-square-o' : 'fa-square-o') : isOn ? 'fa-dot-circle-o' : 'fa-circle-o')
  row.find('.itemNameAndPrice').attr('aria-checked', String(isOn))
  const isDouble = row.attr('data-selected-modifier') === 'double'
  const box = row.find('.itemExtraQty')
  if (isOn) openQuantity(box.find('[type="hidden"][data-field="qty"]'))
  toggle(box, isOn && !isDouble && !box.find('[data-field="qty"]').hasClass('hidden'))
  showHalfPrice(row, isOn && !isDouble && sideOf(row) !== 'both')
}

/**
 * A quantity can be typed while its extra is chosen. At each change of a page the browser goes through all fields into
 * which something can be typed, to fill them in for the customer: hundreds would hold up a slow phone.
 */
function openQuantity(field: JQuery): void {
  if (field.length) products.minQtyOne(field.attr('type', 'number'))
}

/** What an extra costs on a part of the product, as the cart charges it. */
export const partPriceOf = (id: string, side: Side, half: string | false = false): number =>
  unitPriceOf({ product: productAt, price: (one) => products.getProductPrice(one) }, { id, side, half })

/** Shows what an extra costs on one half, in place of its full price. */
function showHalfPrice(row: JQuery, isHalf: boolean): void {
  const full = row.find('.itemPrice')
  let shown = row.find('.halfprice')
  const { id = '', half } = row[0]!.dataset
  const halfPrice = isHalf ? partPriceOf(id, 'first', half) : 0
  const isShown = halfPrice > 0
  if (isShown) {
    if (!shown.length) shown = $('<span class="halfprice"></span>').insertBefore(full)
    vimo.functions.language.parseLocales(shown.attr('vimo-lang-price', halfPrice))
  }
  toggle(shown, isShown)
  full.toggleClass('striked', isShown)
}

/** What can be chosen for an extra has products of its own, which come with the first choice of it. */
function fillInside(row: JQuery): void {
  const area = row.find('.extraInclusionsArea[data-rendered="false"]')
  const id = row.attr('data-id')
  if (!area.length || !id || row.attr('data-customizable') !== 'true') return
  products.single.loadExtras(area, id, id)
  area.attr('data-rendered', 'true')
}

/** Says whether an extra is doubled, where there is a button for it. */
export function setDouble(row: JQuery, isDouble: boolean): void {
  const button = row.find('.moonboys [data-modifier="double"]')
  if (!button.length) return
  button.toggleClass('active', isDouble)
  row.attr('data-selected-modifier', isDouble ? 'double' : 'NONE')
}

/** Sets how many of an extra are wanted. Its group may have no field for it. */
export function setQuantity(row: JQuery, qty: number): void {
  const field = row.find('[data-field="qty"]')
  if (field.length) return void field.val(qty)
  const name = row.find('[data-field="id"]').attr('name')?.replace(/id$/, 'qty')
  if (name && qty > 1)
    row
      .find('td')
      .last()
      .append($('<input type="hidden" data-field="qty">').attr({ name, value: qty }))
}

/** Sets the half of the product on which an extra goes. */
export function setSide(row: JQuery, side: Side): void {
  row.attr('data-selected-half', side).find('[data-field="side"]').val(side)
  row.find('.moonboys [data-half]').each((_, button) => {
    $(button).toggleClass('active', button.dataset.half === side)
  })
}
