import { products } from '../../view'
import '../../../../plugins/vimoToggle'
import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { inForms } from '../../modules/single/inForms'
import { heldProduct } from '../../store'
import type { ProductView } from '../../view'
import { giveWay } from './choosing'
import { keepInclusion } from './inclusions'

// The extras of a product on display: tables of groups, each row a product of its own.

const nestedArea = '.extraInclusionsArea'

/** The rows that a folded group shows; six where they stand two in a line. */
const rowsShown = (isPaired: boolean): number => (isPaired ? 6 : products._vars.customizeModal.smsl.opts.show)

/** Fills the row of an extra from its product. */
export function fillRow(row: HTMLElement, record: ProductRecord, view: ProductView): void {
  const { id, half, type } = record
  const price = products.getProductPrice(id)
  markStock($(row), view.outOfStock)
  $(row)
    .find('.itemPrice')
    .empty()
    .append($('<span>').attr('vimo-lang-price', price || 0))
  $(row).attr({
    'data-rendered': 'true',
    'data-customizable': String(view.customizable),
    'data-custom-extras': String(!!view.extras),
    ...(half && { 'data-half': half }),
  })
  receiveRow(row, true)
  const hide = (selector: string): void => void $(row).find(selector).addClass('hidden').hide()
  if (isOn(type?.extra?.fullOnly)) {
    hide('.moonboys')
    // These stand in for the mark of the row elsewhere.
    $(row).removeClass('hideCheckbox')
  }
  if (isOn(type?.extra?.noQtys)) hide('[data-modifier="double"], [data-field="qty"]')
  vimo.functions.language.parseLocales(row)
  if (view.inclusions || view.extras) fillNested(row, view)
}

/** Says whether extras are sold out. One that is not may still be closed, by the limits of its group. */
export function markStock(rows: JQuery, isOut: boolean): void {
  rows.find('.itemNameAndPrice .outOfStockLabel').toggleClass('hidden', !isOut)
  rows.filter((_, row) => row.classList.contains('outOfStock') !== isOut).toggleClass('text-muted outOfStock', isOut)
}

/** Says behind the choices of an inclusion how many are left, and takes what is sold out from those that can be chosen. */
export function markChoices(choices: JQuery, units: number | null, isOut: boolean): void {
  const buttons = choices.filter('a')
  choices.filter('option').prop('disabled', isOut).attr('vimo-inStock', units)
  buttons.toggleClass('disabled', isOut)
  buttons.find('.btnLabel').attr('vimo-inStock', isOut ? 0 : null)
  for (const choice of choices.toArray()) vimo.functions.language.parseLocales(choice)
  for (const group of buttons.closest('.InclusionGroupItems').toArray()) keepInclusion($(group))
}

/** An extra that has choices of its own offers them in its row. */
function fillNested(row: HTMLElement, { id }: ProductView): void {
  const { customizeModal, single } = products
  const { mapProduct } = customizeModal
  // What the customer has chosen there stays when the product is told of again.
  const wrappers = $(row).find('.extraInclusionsAreaWrapper').not(`:has(${nestedArea})`)
  const view = wrappers.length && mapProduct.full(id)
  if (!view) return
  // The row may stand in the form of an inclusion, whose fields have names of their own.
  const [, path] = /^product\.(.+)\.extras\.groups/.exec($(row).find('[data-field="id"]').attr('name') ?? '') ?? []
  const nested = mapProduct.remapChilds._init({ ...view, path, grow: row.dataset.group, irow: row.dataset.item })
  const { extras, halfnhalf } = template.products.customizeModal
  const texts: Record<string, string> = {
    normal: render('productCustomizeModal_extraInclusions', () => extras.inclusions(), nested),
    halfnhalf: render('productCustomizeModal_HnhextraInclusions', () => halfnhalf.extras.inclusions(), nested),
  }
  for (const wrapper of wrappers.toArray()) {
    const kind = wrapper.closest<HTMLElement>('[data-group-type]')?.dataset.groupType ?? 'normal'
    const area = `<div class="extraInclusionsArea" data-rendered="false">${texts[kind] ?? ''}</div>`
    vimo.layout.outContent(wrapper, area)
    $(wrapper).closest('.row').find('.itemExtraQty').hide()
    const choices = $(wrapper).find('option[data-rendered="false"]').toArray()
    single.load(choices.map((choice) => (choice as HTMLOptionElement).value))
  }
}

/** Counts the row of an extra as filled, or removes it. */
export function receiveRow(target: HTMLElement | JQuery, isFilled: boolean): void {
  const row = $(target as HTMLElement)
  const table = row.closest('table')
  if (row.closest('.ExtraGroupItems').length)
    row.find('[data-rendered="false"]').not(`${nestedArea}, ${nestedArea} *`).remove()
  if (!isFilled || row.is('.triggerShowMore, [data-rendered="false"]')) {
    // Other places may show that it is chosen.
    if (row.is('[data-checked]')) giveWay(row)
    if (!isFilled) row.closest('.ExtraGroupItems').attr('data-withdrawn', 'true')
    row.remove()
  }
  settleGroup(table)
  if (row.is('[data-lost]')) joinOthers(row.removeAttr('data-lost'))
}

/** A group shows once nobody waits for any of its rows. */
export function settleGroup(table: JQuery): void {
  const list = table.closest('.ExtraGroupItems')
  const counted = table.closest('[data-to-receive]')
  const group = counted.length ? counted : list
  if (!group.length) return
  if (table.attr('data-showbound') !== 'true') {
    const rows = group.find<HTMLElement>('tr').toArray()
    const filled = rows.filter(({ dataset }) => dataset.rendered === 'true').length
    const isWaiting = rows.some(({ dataset }) => dataset.rendered === 'false' && !dataset.lost)
    if (filled !== rows.length && filled !== Number(group.attr('data-to-receive')) && isWaiting) return
    group.find('.loading').hide()
    const { opts } = products._vars.customizeModal.smsl
    table.css('display', '').vimoToggle({ ...opts, show: rowsShown(widthOf(table) === '6') })
  }
  if (list.length) products.customizeModal.groupReady(list)
}

/** Shows a row that comes after the rest of its group, and judges anew whether the product can be ordered. */
function joinOthers(row: JQuery): void {
  row.closest('.ExtraGroupItems').find('.loading').hide()
  products.customizeModal.blockAdd.init({ e: row })
  const isOpen = row.siblings('.triggerShowMore').attr('data-show') !== 'false'
  const shown = row.siblings('[data-rendered="true"]').filter((_, { style }) => style.display !== 'none')
  toggle(row, isOpen || shown.length < rowsShown(widthOf(row) === '6'))
}

/** How many of twelve columns an extra of the group takes. */
function widthOf(row: JQuery): string | undefined {
  const display = row.closest('#customizeProductModal, .customizeModalWrapper, .productPage').attr('data-id')
  const group = Number(row.closest('.itemExtrasGroup').attr('data-group'))
  return heldProduct(display ?? '')?.extras?.groups?.[group]?.itemWidth
}

Object.assign(inForms, { fillRow, markChoices, markStock, receiveRow })
