import { $ } from '../../core/dom'
import { icon, textOf } from '../../core/markup'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { withdraw } from './modules/single/inForms'
import { productAt } from './status'

const note = `<span class="itemUnavailable" style="display: inline">${icon('warning')} ${textOf('products.availability.unavailable')}</span>`

/** Takes a product out of lists. Where a category offers its products as one choice, it keeps its place: it may be sold again. */
export function takeOut(options: JQuery): void {
  const isPlaced = (_: number, option: HTMLElement): boolean => !!option.closest('.chooser')
  options.filter(isPlaced).prop({ disabled: true, hidden: true })
  options.not(isPlaced).remove()
}

/**
 * Marks a product that can't be ordered now, wherever the cart shows it, and takes it out of what there is to choose
 * (not with `skipRemove`). For one that can be ordered, the marks go. Tells which of both it is.
 */
export function checkAvailability(id: string, skipRemove = false): boolean {
  const slot = vimo.datas.products[id]
  if (!slot) return false
  const record = productAt(id)
  const isAvailable = !!record && (record.isAvailable ?? vimo.modules.products._fcts.isAvailable(id))
  const marked = $(`[data-id="${CSS.escape(id)}"]`)
  const builders = marked.filter('.productBuilderItem')
  // Only entries that lead to a builder's page go; on such a page they are the products to choose from.
  const entries = builders.not('.productBuilder *')
  if (record && (record.isOffMenu || !isOn(record.builder?.enabled))) entries.remove()
  else for (const entry of entries.toArray()) vimo.functions.language.parseLocales(entry)

  const rows = marked.filter('.ItemContainer')
  const isRefused = !!vimo.datas.cart.branch && !record?.isAwaited && (!isAvailable || !!record?.isOffMenu)
  rows.find('.product_name').toggleClass('alert-danger', isRefused)
  rows.find('.product_name_span').toggleClass('striked', isRefused)
  rows.find('.itemUnavailable').toggle(isRefused)
  const parts = marked.filter('.productCustomizations [data-id]').toggleClass('alert-danger', !isAvailable)
  parts.find('.product_name_span').toggleClass('striked', !isAvailable)
  if (isAvailable) {
    parts.find('.itemUnavailable').remove()
    return true
  }
  for (const part of parts.toArray())
    if (!part.querySelector('.itemUnavailable')) vimo.layout.outContent(part, note, true)
  if (!skipRemove) {
    withdraw(id)
    takeOut($(`option[value="${CSS.escape(id)}"]`))
    builders.remove()
  }
  return false
}
