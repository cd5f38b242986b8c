import { $ } from '../../../../core/dom'
import { freshId } from '../../../../core/forms/dom'
import { step } from '../../../../core/ui/stepper'
import { vimo } from '../../../../core/vimo'
import type { Side } from '../../../cart/protocol'
import { productAt } from '../../status'
import { products } from '../../view'
import { whenCome } from '../../waiting'
import { activate, keepInclusion, pressInclusion } from './inclusions'
import { holdInPlace, isFull, markLimits, mostOf, showLimits } from './limits'
import {
  choose,
  formAround,
  isChosen,
  markRow,
  quantityOf,
  rowSelector,
  scopeOf,
  setDouble,
  setQuantity,
  setSide,
  sideOf,
} from './rows'
import { updateTotalSoon } from './total'

/** On a row that the form has chosen by itself, for want of a choice. */
const mark = 'data-preselected'

/** Brings limits, summary and total in line with a choice. */
function chosen(row: JQuery, e: JQuery): void {
  keepWithin(row)
  showLimits(row)
  showElsewhere(row)
  products.customizeModal.updateTotal(e)
}

/** An extra may be wanted twice, or as often as before it was taken off: the others may leave room for fewer by now. */
export function keepWithin(row: JQuery): void {
  const most = mostOf(row[0]!)
  if (quantityOf(row[0]!) <= most) return
  setQuantity(row, most)
  setDouble(row, false)
  markRow(row, scopeOf(row).type)
}

/** Brings the places that show what is chosen in line with an extra. */
export function showElsewhere(row: JQuery): void {
  const { imageStack, summary } = products.customizeModal
  summary.extras._event(row)
  imageStack._event(row)
}

/** Takes back the choice of extras whose place another one takes. */
export function giveWay(rows: JQuery): void {
  for (const element of rows.toArray()) {
    const row = $(element)
    if (!isChosen(element)) continue
    choose(row, false)
    showElsewhere(row)
  }
}

/** Chooses an extra, or takes the choice back, as its group allows. */
export function extraClicked(row: JQuery, e: JQuery): void {
  const { type, rows, bundle } = scopeOf(row)
  const wasChosen = isChosen(row[0]!)
  // Where there is one choice it can always be changed, however little else fits.
  const isClosed = bundle.attr('group-maxed') === 'true' && type === 'multiple'
  // What is chosen can always be taken off, also when it has sold out since.
  if (!wasChosen && (isClosed || row.hasClass('text-muted'))) return
  if (type === 'multiple') choose(row, !wasChosen)
  else if (!wasChosen) {
    giveWay(rows)
    choose(row, true)
  } else if (type === 'single') choose(row, false)
  chosen(row, e)
}

export const moonboys = {
  /** Puts an extra on a half or on the whole; the side that it is on takes it off again. */
  _init(button: JQuery, e: JQuery): void {
    const row = button.closest('tr')
    const side = button.attr('data-half') as Side | undefined
    const wasChosen = isChosen(row[0]!)
    if (row.hasClass('text-muted') && !(wasChosen && side)) return
    const { type, rows } = scopeOf(row)
    const others = rows.not(row)
    giveWay(type !== 'multiple' && !wasChosen && isFull(row[0]!) ? others : others.filter(`[${mark}]`))
    if (side) {
      const isRepeated = sideOf(row) === side
      const isNeeded = type === 'mandatory' && rows.filter((_, one) => isChosen(one)).length === 1
      setSide(row, side)
      choose(row, !(wasChosen && isRepeated && !isNeeded))
    } else {
      const isDouble = row.attr('data-selected-modifier') !== 'double'
      setDouble(row, isDouble)
      setQuantity(row, isDouble ? 2 : 1)
      choose(row, true)
    }
    products.minQtyOne(row.find('input[type="number"]'))
    chosen(row, e)
    priceHalf(row, e)
  },
}

/** The half portion of an extra is a product of its own, which may have to come first. */
export function priceHalf(row: JQuery, e: JQuery): void {
  const { half } = productAt(row.attr('data-id')) ?? {}
  if (!half || !vimo.isUUID(half) || productAt(half)) return
  whenCome([half], () => {
    markRow(row, scopeOf(row).type)
    products.customizeModal.updateTotal(e)
  })
}

/** Makes the choice in groups that always have one, and marks the rows. */
function prepareRows(e: JQuery): void {
  for (const list of e.find('.ExtraGroupItems').addBack('.ExtraGroupItems').toArray()) {
    const first = $(list).find('tr[data-id]').first()
    if (!first.length) {
      // No product of the group can be had.
      const group = $(list).closest('.itemExtrasGroup')
      if (!group.find('tr[data-id]').length) group.hide()
      continue
    }
    const { type, rows } = scopeOf(first)
    nameGroup($(list), type)
    for (const row of list.querySelectorAll<HTMLElement>('tr[data-id]')) {
      if (isChosen(row)) showElsewhere($(row))
      if (isChosen(row) || row.querySelector('.selectExtra i')?.className.trim() === 'fa') markRow($(row), type)
    }
    if (type === 'mandatory') keepChoice(rows)
  }
}

/** Whoever hears the form hears what a choice is for. */
function nameGroup(list: JQuery, type: string | undefined): void {
  const title = list.closest('.itemExtrasGroup').find('h4')[0]
  if (title) list.attr({ role: type === 'multiple' ? 'group' : 'radiogroup', 'aria-labelledby': freshId(title) })
}

const arrows: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Goes on to the next choice of a group that shows. Of those that exclude each other it is chosen, as with any radio button. */
function moveOn(choice: HTMLElement, by: number): void {
  const others = $(choice).closest('.ExtraGroupItems').find<HTMLElement>('tr:not(.text-muted) .itemNameAndPrice')
  const shown = others.filter((_, one) => one === choice || one.getClientRects().length > 0)
  const next = shown.get((shown.index(choice) + by) % shown.length)
  if (!next || next === choice) return
  next.focus()
  if (next.matches('[role="radio"][aria-checked="false"]')) next.click()
}

/** One row is chosen: the first that can be had, until the customer makes a choice, or when that is sold out. */
function keepChoice(rows: JQuery): void {
  const chosen = rows.filter((_, row) => isChosen(row))
  if (chosen.not(`.outOfStock, [${mark}][data-lost]`).length) return giveWay(chosen.filter('.outOfStock'))
  const next = rows.not('.text-muted, [data-lost]').not(chosen).first()
  if (!next.length) return
  giveWay(chosen)
  choose(next, true)
  next.attr(mark, 'true')
  showElsewhere(next)
}

/** Groups whose products have come since the last look. */
const ready = new Set<HTMLElement>()

/** Goes on with a group whose products have come: some rows may have gone, and there are prices now. */
export function groupReady(list: JQuery): void {
  if (!ready.size)
    setTimeout(() => {
      const groups = $<HTMLElement>([]).pushStack([...ready])
      ready.clear()
      prepareRows(groups)
      for (const area of new Set(groups.closest('.ExtForToggle').toArray())) markLimits(area)
      // Only now is it known whether there is something to choose where a choice must be made.
      const needed = groups.filter((_, group) => scopeOf($(group)).type === 'mandatory')
      for (const form of new Set(formAround(needed).toArray())) products.customizeModal.blockAdd.init({ e: $(form) })
      for (const group of groups.toArray()) updateTotalSoon($(group))
    })
  for (const group of list.toArray()) ready.add(group)
}

const ignored = 'select, input, textarea, option, label, .stepper, .extraInclusionsArea, .triggerShowMore'

function rowClicked(target: Element, row: JQuery, form: JQuery): void {
  const { customizeModal } = products
  const half = target.closest<HTMLElement>('.moonboys [data-half], .moonboys [data-modifier]')
  if (!half && target.closest(ignored)) return
  try {
    holdInPlace(row[0]!, () => {
      if (half) customizeModal.moonboys._init($(half), form)
      else customizeModal.extraClicked(row, form)
    })
  } catch (error) {
    const place = half ? 'ExtraGroupItems fails with i or button' : 'ExtraGroupItems: the clicked child was not found'
    vimo.log('C', [place, error, form[0]?.outerHTML, target.outerHTML, target.closest('td')?.outerHTML])
  }
  customizeModal.blockAdd.init({ e: form })
}

/** Takes what the customer does with the extras of a form, also with those that come later. */
export function bindExtras(e: JQuery): void {
  const form = formAround(e)
  const { customizeModal } = products
  prepareRows(e)
  customizeModal.blockAdd.init({ e })
  form
    .off('.extras')
    .on('click.extras', ({ target }) => {
      const row = target.closest<HTMLElement>(rowSelector)
      if (row) rowClicked(target, $(row), form)
    })
    .on('keydown.extras', `${rowSelector} .itemNameAndPrice`, (event) => {
      const by = arrows[event.key as string]
      if (!by && event.key !== ' ' && event.key !== 'Enter') return
      event.preventDefault()
      if (by) moveOn(event.currentTarget, by)
      else event.currentTarget.click()
    })
    .on('focusin.extras', '[data-field="qty"]', ({ currentTarget }) => {
      currentTarget.dataset.value = $(currentTarget).val() as string
    })
    .on('change.extras', '[data-field="qty"]', ({ currentTarget }) => {
      // A typed quantity shows as the order will have it.
      const row = currentTarget.closest('tr')
      if (row) $(currentTarget).val(Math.min(quantityOf(row), mostOf(row)))
      holdInPlace(currentTarget, () => customizeModal.checkLimits.unit($(currentTarget)))
      customizeModal.blockAdd.init({ e: form })
      customizeModal.updateTotal(form)
    })
    .on('change.extras', '[name="product.qty"]', ({ currentTarget }) => {
      setProductQuantity($(currentTarget), form)
      customizeModal.updateTotal(form)
    })
    // The amount follows while it is typed, and what can't be had shows once the field is left.
    .on('input.extras', '[name="product.qty"]', () => customizeModal.updateTotal(form))
  const quantity = form.find('[name="product.qty"]').first()
  if (quantity.length) setProductQuantity(quantity, form)
  updateTotalSoon(form)
}

function setProductQuantity(field: JQuery, form: JQuery): void {
  const least = Number(field.attr('min')) || 1
  const most = Number(field.attr('max')) || Number.POSITIVE_INFINITY
  const wanted = Number.parseInt(String(field.val()), 10) || 1
  form.find('[name="product.qty"]').val(Math.max(least, Math.min(wanted, most)))
  products.customizeModal.blockAdd.init({ e: form })
}

/** Shows the choice of the second half, or hides it. */
function switchHalves(button: JQuery, form: JQuery): void {
  activate(button, button.siblings('button'))
  button.siblings('[name="product.halfnhalf.customize"]').val(String(button.val()))
  form.find('.halfnhalfEnabled').toggle(button.val() === '1')
}

/** Makes a form work, or the part of one that has been put into it. */
export function bindFields(e: JQuery = $('#customizeProductModal')): void {
  const { customizeModal } = products
  const form = formAround(e)
  const followHalf = (): void => {
    customizeModal.blockAdd.init({ e: form })
    customizeModal.updateTotal(form)
  }
  customizeModal.bindExtras(e)
  form
    .off('.choices')
    .on('click.choices', '.InclusionGroupItems a[data-value], .InclusionGroupItems button[value]', (event) => {
      event.preventDefault()
      if (!event.currentTarget.matches('.disabled')) pressInclusion($(event.currentTarget))
    })
    .on('change.choices', '.inclusionSelection', () => {
      customizeModal.blockAdd.init({ e: form })
      updateTotalSoon(form)
    })
    .on('click.choices', '.yesno button', ({ currentTarget }) => {
      switchHalves($(currentTarget), form)
      followHalf()
    })
    .on('change.choices', '.halfnhalfSelection', followHalf)
    .on('click.choices', '.stepper [data-step]', ({ currentTarget }) => step(currentTarget))

  const halves = e.find('.halfnhalfSelection')
  const own = form.attr('data-id') ?? ''
  if (halves.find('option').filter((_, { value }) => value === own).length) halves.val(own)
  const wanted = String(e.find('[name="product.halfnhalf.customize"]').val() ?? '0')
  const answer = e.find<HTMLButtonElement>('.yesno button').filter((_, { value }) => value === wanted)
  if (answer.length) switchHalves(answer, form)
  for (const group of e.find('.InclusionGroupItems').toArray()) keepInclusion($(group))
}

export const checkLimits = { group: showLimits, unit: showLimits, consolidatedGroup: showLimits }
