import { $ } from '../../../../core/dom'
import type { CartItem } from '../../../../core/records'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { nextTask, until } from '../../../../core/wait'
import type { CartInclusion } from '../../../cart/protocol'
import { groupsOf, insideOf, listOf, productOf } from '../../../cart/rules/chosenParts'
import { unitsOf } from '../../../cart/rules/stock'
import { isSoldOut } from '../../status'
import { products } from '../../view'
import { giveWay, keepWithin, priceHalf, showElsewhere } from './choosing'
import { markInclusion } from './inclusions'
import { isFull, markLimits } from './limits'
import { choose, formAround, innerForm, scopeOf, setDouble, setQuantity, setSide } from './rows'

/** Parts of the form come a moment after the rest. */
const waiting = { every: 20, limit: 10_000 }

/** Opens a line of the cart with all that was chosen for it, or with other choices. */
export function changeCust(crow: number, irow: number, choices?: CartItem): void {
  const { customizeModal } = products
  const line = vimo.datas.cart.customers[crow]?.items?.[irow]
  if (!line) return
  const restore = (): void => {
    const dialog = $('#customizeProductModal')
    customizeModal.checkBindFields.init(choices ?? line)
    dialog.find('#btnModif').attr({ 'data-crow': crow, 'data-irow': irow }).data('line', line)
    customizeModal.checkBindFields.hold(dialog, -1)
  }
  // The controls of the form are bound right after it has been drawn.
  customizeModal.mapProduct.show({ id: line.id, crow, irow }, () => setTimeout(restore))
  customizeModal.checkBindFields.hold($('#customizeProductModal'), 1)
}

/** A long list shows its first rows only: what is chosen comes first. */
function showChosenFirst(table: HTMLElement): void {
  const chosen = $(table).find('tr[data-id][data-checked="true"]')
  if (!chosen.length) return
  const isFolded = (_: number, { style }: HTMLElement): boolean => style.display === 'none'
  const { length } = chosen.filter(isFolded)
  toggle(chosen, true)
  $(table).find('tbody').first().prepend(chosen)
  if (length) toggle($(table).find('tr[data-id]').not(chosen).not(isFolded).slice(-length), false)
}

export const checkBindFields = {
  /** While choices are still to be put back, nothing can be saved or added: they would be lost. */
  hold(form: JQuery, change: 1 | -1): void {
    const open = Math.max(0, Number(form.attr('data-restoring') ?? 0) + change)
    form.attr('data-restoring', open || null)
    products.customizeModal.blockAdd.init({ e: form })
  },

  /** Puts the choices of a cart item into the dialog, or another form, as far as it offers them. */
  init(item?: CartItem, form: JQuery = $('#customizeProductModal')): void {
    if (!item || !form.length) return
    restoreInclusions(form, item.inclusions)
    restoreExtras(form, item.extras)
    for (const table of form.find('.ExtraGroupItems table').toArray()) showChosenFirst(table)
    const halves = form.find('.halfnhalfSelection')
    if (item.halfnhalf && offers(halves, item.halfnhalf.id)) {
      form.find('.yesno [value="1"]').trigger('click')
      halves.val(item.halfnhalf.id).trigger('change')
    }
    const quantity = form.find('[name="product.qty"]').val(unitsOf(item.qty)).first()
    // What follows from all of it, such as the total, has a task of its own.
    void nextTask().then(() => quantity.trigger('change'))
  },
}

/** What belongs to a form itself. What is chosen in it may have choices of its own, with the same numbers. */
function ownIn(form: JQuery, selector: string): JQuery {
  const inner = form.find(innerForm)
  return form.find(selector).filter((_, one) => !inner.has(one).length)
}

function restoreExtras(form: JQuery, extras: CartItem['extras']): void {
  const area = ownIn(form, '.ExtForToggle')
  for (const [group, chosen] of groupsOf(extras).entries()) {
    // What has been sold out since would stand in the way of the order.
    const parts = chosen.filter(({ id }) => !isSoldOut(id))
    const rows = area.find(`.itemExtrasGroup[data-group="${group}"] tr[data-id]`)
    if (!rows.is((_, { dataset }) => parts.some(({ id }) => id === dataset.id))) continue
    // The form has made a choice of its own where there must be one.
    giveWay(rows)
    for (const { id, side, qty, inclusions } of parts) {
      const row = rows.filter((_, { dataset }) => dataset.id === id).first()
      if (!row.length) continue
      // Groups that are consolidated have one choice among them.
      giveWay(scopeOf(row).rows.filter('[data-preselected]'))
      // Another size takes fewer, and so may this one by now.
      if (isFull(row[0]!)) continue
      if (side) setSide(row, side)
      setQuantity(row, unitsOf(qty))
      setDouble(row, unitsOf(qty) === 2)
      choose(row, true)
      if (unitsOf(qty) > 1) keepWithin(row)
      priceHalf(row, form)
      if (inclusions) restoreInside(row, insideOf(inclusions))
      showElsewhere(row)
    }
  }
  for (const one of area.toArray()) markLimits(one)
}

/** Puts choices back as soon as their place is there. */
function putBack(place: JQuery, isThere: () => boolean, restore: () => void): void {
  const form = formAround(place)
  const done = (): void => {
    restore()
    checkBindFields.hold(form, -1)
  }
  checkBindFields.hold(form, 1)
  until(() => !place[0]?.isConnected || isThere(), waiting, done, done)
}

/** What can be chosen for an extra comes with its product. */
function restoreInside(row: JQuery, ids: (string | undefined)[]): void {
  const put = (): void => {
    const selects = row.find('.inclusionSelection')
    for (const [place, id] of ids.entries()) setChoice(selects.eq(place), id)
  }
  putBack(row, () => row.attr('data-rendered') === 'true', put)
}

/** An inclusion may have choices of its own: their form comes once it is chosen. */
function restoreInclusions(form: JQuery, inclusions: CartInclusion['inclusions']): void {
  for (const [group, inclusion] of listOf(inclusions).entries()) {
    if (!inclusion) continue
    const place = ownIn(form, `.itemInclusionsGroup[data-group="${group}"]`).first()
    const { extras, inclusions: inside } = inclusion
    setChoice(place.find('.inclusionSelection').first(), productOf(inclusion))
    if (!extras && !inside) continue
    const area = place.find(innerForm).first()
    const put = (): void => {
      restoreInclusions(area, inside)
      restoreExtras(area, extras)
      products.customizeModal.updateTotal(area)
    }
    putBack(area, () => !area.attr('data-filling'), put)
  }
}

const offers = (select: JQuery, id: string): boolean =>
  !isSoldOut(id) && select.find('option').is((_, option) => option.getAttribute('value') === id)

function setChoice(select: JQuery, id: string | undefined): void {
  if (!id || !offers(select, id)) return
  select.val(id)
  markInclusion(select.closest('.InclusionGroupItems'))
  select.trigger('change')
}
