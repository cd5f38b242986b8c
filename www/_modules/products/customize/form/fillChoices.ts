import { $ } from '../../../../core/dom'
import { escapeMarkup, textOf } from '../../../../core/markup'
import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { toFixed } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { parse, waiting } from '../../modules/single/fill'
import { type Filling, inForms } from '../../modules/single/inForms'
import { isSoldOut, productAt } from '../../status'
import { products } from '../../view'
import { markChoices, receiveRow } from './fillRows'
import { keepInclusion } from './inclusions'
import { bringBack, noteWithdrawn } from './renewing'
import { formAround } from './rows'
import { updateTotalSoon } from './total'

// The inclusions and halves of a product on display, each of them a product of its own.

/** The size behind a name, as the locale engine takes it. */
function sizeText({ infos }: ProductRecord): string {
  if (!infos?.size) return ''
  return ` ({*locale:products.sizes.${infos.size}${isOn(infos.sizeFeminine) ? '.feminin' : ''}*}) `
}

/** Where a customer chooses what belongs to a product. */
const forms = '.productPage, #customizeProductModal, .customizeModalWrapper, .productBuilder'

const optionsIn = (elements: JQuery): JQuery =>
  elements.filter('.inclusionSelection option, .halfnhalfSelection option')
const rowsIn = (elements: JQuery): JQuery => elements.filter('tr').filter((_, row) => !!row.closest(forms))

/** A choice counts that the customer has made, or that he has before him; not within what he hasn't chosen. */
function isMade(_: number, choice: HTMLElement): boolean {
  const halves = choice.closest('.halfnhalfSection')?.querySelector<HTMLInputElement>('[name$=".customize"]')
  if (halves?.value === '0' || choice.closest('[data-checked="false"]')) return false
  return !choice.matches('[data-preselected]') || choice.getClientRects().length > 0
}

/** Whoever has seen his choice hears once that it is gone. */
export function tellGone(elements: JQuery): void {
  const rows = rowsIn(elements).filter('[data-checked="true"]').not('.outOfStock')
  const chosen = rows.add(optionsIn(elements).filter(':checked:enabled')).filter('[data-rendered="true"]')
  const seen = chosen.filter(isMade)[0]
  if (seen) sayGone(seen)
}

export function sayGone(choice: Element): void {
  const name = $(choice).find('.itemName').text() || choice.textContent || ''
  vimo.toastr('warning', escapeMarkup(name.trim()), textOf('products.customize.withdrawn'))
}

const noneLeft = '<option value="choose_option" disabled vimo-lang="products.availability.unavailable"></option>'

/** Takes a product that is known to be none, or not to be had, out of what belongs to other ones. */
export function withdraw(elements: JQuery): void {
  const [rows, options] = [rowsIn(elements), optionsIn(elements)]
  tellGone(elements)
  const id = rows.attr('data-id') ?? options.attr('value')
  if (id) noteWithdrawn(id)
  for (const row of rows.attr('data-rendered', 'failed').toArray()) receiveRow(row, false)
  if (!options.length) return
  const lists = options.closest('select')
  const chosen = options.filter(':checked').closest('select')
  options.remove()
  for (const list of lists.filter('.inclusionSelection').toArray())
    if (!list.querySelector('option:not([value="choose_option"])')) vimo.layout.outContent(list, noneLeft)
  for (const button of elements.filter('a.inclusionShowAsButtons').toArray())
    $(button.closest('.selectButton') ?? button).remove()
  // The browser would choose something else for the customer.
  chosen.filter('.inclusionSelection').val('choose_option')
  for (const list of chosen.filter('.halfnhalfSelection').toArray())
    $(list).val(list.closest<HTMLElement>('[data-id]')?.dataset.id ?? '')
  for (const list of lists.toArray()) keepInclusion($(list).closest('.InclusionGroupItems'))
  chosen.trigger('change')
  products.customizeModal.blockAdd?.init()
}

/** Fills the choices that wait for a product, and brings the halves in line with what it costs by now. */
export function fillChoices(elements: JQuery, { record, view }: Filling): void {
  const { id } = record
  const choices = elements.filter(waiting)
  const size = sizeText(record)
  const units = products.stock.enabled() ? (view.outOfStock ? 0 : (record.stock?.units ?? null)) : null
  const choice = { id, size, units, isOut: view.outOfStock }
  fillButtons(choices.filter('a.inclusionShowAsButtons'), choice)
  fillOptions(choices.filter('.inclusionSelection option'), choice)
  // What they cost more hangs on the product of their form too.
  const others = elements.filter('#customizeProductModal, .productPage, .customizeModalWrapper')
  const known = others.find<HTMLElement>('.halfnhalfSelection option[data-rendered="true"]')
  fillHalves(elements.filter('.halfnhalfSelection option').add(known))
  bringBack(id)
}

interface Choice {
  id: string
  size: string
  /** What is left of it; null where nobody counts. */
  units: number | null
  isOut: boolean
}

/** Inclusions that show as buttons. */
function fillButtons(buttons: JQuery, { size, units, isOut }: Choice): void {
  if (!buttons.length) return
  buttons.removeAttr('disabled data-lost').attr({ 'data-rendered': 'true', 'vimo-inStock': units })
  buttons.find('.btnLabel').attr('vimo-lang-append', size ? ` ${size}` : null)
  markChoices(buttons, units, isOut)
  for (const button of buttons.toArray())
    if (!$(button).closest('.InclusionGroupItems').find(`.inclusionShowAsButtons${waiting}`).length) complete(button)
  products.customizeModal.blockAdd?.init()
  // Another group may offer the same product.
  buttons.filter('.active').trigger('click')
}

/** Inclusions that show as a list. */
function fillOptions(options: JQuery, { id, size, units, isOut }: Choice): void {
  if (!options.length) return
  options
    .empty()
    .removeAttr('data-lost')
    .attr({
      'data-rendered': 'true',
      'vimo-lang': `vimo.datas.products.${id}.locales.%LANG%.name`,
      'vimo-lang-append': size ? ` ${size}` : null,
    })
  markChoices(options, units, isOut)
  for (const option of options.toArray())
    if (!$(option).closest('.inclusionSelection').find(`option${waiting}`).length) complete(option)
  products.customizeModal.blockAdd?.init()
}

const complete = (choice: HTMLElement): void =>
  void $(choice).closest('.extraInclusionsArea').attr('data-rendered', 'true')

/** Products whose half can be had beside a half of the one that the form is about: the dearer one decides on the price. */
function fillHalves(options: JQuery): void {
  const priceOf = (one: string): number => Number(products.getProductPrice(one)) || 0
  for (const option of options.toArray() as HTMLOptionElement[]) {
    const id = option.value
    const record = productAt(id)
    if (!record) continue
    // A dialog may stand over the page of another product.
    const form = formAround($(option))
    const more = priceOf(id) - priceOf(form.attr('data-id') ?? id)
    const price = more > 0 ? `(+${toFixed(more, 2)}$)` : ''
    const isOut = isSoldOut(id)
    if (option.selected && option.dataset.rendered === 'true') updateTotalSoon(form)
    option.disabled = isOut
    $(option).attr({
      'data-rendered': 'true',
      'vimo-lang': `vimo.datas.products.${id}.locales.%LANG%.name`,
      'vimo-lang-append': `${sizeText(record)}${price}` || null,
      'vimo-inStock': isOut ? 0 : null,
    })
  }
  parse(options)
}

Object.assign(inForms, { fillChoices, tellGone, withdraw })
