import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { type Flag, isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { unitsLeft, unitsOf } from '../../../cart/rules/stock'
import { canOrderNow, isLost, isSoldOut, productAt } from '../../status'
import { products } from '../../view'
import { countChosen, isReached, judgeCombo, judgeLimits, type Limits, type Row } from '../rules/limits'
import { editedLine } from './editedLine'
import { formAround, innerForm, isChosen, quantityOf, scopeOf } from './rows'
import { updateTotalSoon } from './total'

/** The limit in an attribute; 0, which is none, for anything but a positive number. */
const numberOf = (element: Element, attribute: string): number =>
  Math.max(0, Number.parseInt(element.getAttribute(attribute) ?? '', 10) || 0)

const rowsIn = (group: Element): HTMLElement[] => Array.from(group.querySelectorAll('tr[data-id]'))
/** Only what is chosen counts, and a form may have hundreds of others. */
const stateOf = (row: Element): Row =>
  isChosen(row) ? { isChosen: true, qty: quantityOf(row) } : { isChosen: false, qty: 0 }

/** Shows how far the extras may still be chosen, after any change that the customer makes among them. */
export function showLimits(element: JQuery): void {
  const area = element.closest('.ExtForToggle')[0]
  if (area) markLimits(area)
}

/** Whatever a choice shows or hides above it, it stays under the finger: the next tap is meant for it too. */
export function holdInPlace(choice: Element, change: () => void): void {
  const top = (): number => choice.getBoundingClientRect().top
  const before = top()
  change()
  const moved = top() - before
  const scroller = choice.closest('.modal') ?? document.scrollingElement
  if (moved) scroller?.scrollBy({ top: moved, behavior: 'instant' })
}

/** What the limits of a form say, with the elements that they are about. */
function judge(area: Element) {
  const bundles = Array.from(area.querySelectorAll('.itemExtrasConsolidatedGroups'))
  const groups = Array.from(area.querySelectorAll('.itemExtrasGroup'), (group) => {
    const list = group.querySelector('.ExtraGroupItems') ?? group
    const bundle = group.closest('.itemExtrasConsolidatedGroups')
    const type = bundle?.getAttribute('data-cgrouptype') || list.getAttribute('data-type')
    const hasChoice = (bundle ?? group).querySelector('tr[data-checked="true"]')
    return {
      group,
      list,
      rows: rowsIn(group),
      isExchanged: type === 'mandatory' || (type === 'single' && !!hasChoice),
      bundle: bundle ? bundles.indexOf(bundle) : -1,
    }
  })
  const verdict = judgeLimits(
    groups.map(({ list, rows, isExchanged, bundle }) => ({
      most: numberOf(list, 'data-maxgroupqty'),
      unitMost: numberOf(list, 'data-maxunitqty'),
      rows: rows.map(stateOf),
      isExchanged,
      bundle,
    })),
    bundles.map(
      (bundle): Limits => ({
        most: numberOf(bundle, 'data-cgroupmaxgroupqty'),
        unitMost: numberOf(bundle, 'data-cgroupmaxunitqty'),
      }),
    ),
    numberOf(area, 'data-max-extras'),
  )
  return { bundles, groups, verdict }
}

/** How many of a chosen extra may be ordered beside the others: a quantity can be typed, too. */
export function mostOf(row: HTMLElement): number {
  const area = row.closest('.ExtForToggle')
  if (!area || !isChosen(row)) return Number.POSITIVE_INFINITY
  const { groups, verdict } = judge(area)
  const place = groups.findIndex(({ rows }) => rows.includes(row))
  return verdict.groups[place]?.rows[groups[place]!.rows.indexOf(row)]?.most ?? Number.POSITIVE_INFINITY
}

/** Where extras share a limit, and the attribute that has it. */
const shared: Record<string, string> = {
  '.ExtraGroupItems': 'data-maxgroupqty',
  '.itemExtrasConsolidatedGroups': 'data-cgroupmaxgroupqty',
  '.ExtForToggle': 'data-max-extras',
}

/** Nothing more fits beside what is chosen among the extras with which this one shares a limit. */
export const isFull = (row: Element): boolean =>
  Object.entries(shared).some(([selector, attribute]) => {
    const scope = row.closest(selector)
    const most = scope ? numberOf(scope, attribute) : 0
    return most > 0 && isReached(countChosen(rowsIn(scope!).map(stateOf)), most)
  })

/** Marks the extras, groups and notices of a form by their limits. */
export function markLimits(area: Element): void {
  const { bundles, groups, verdict } = judge(area)
  for (const [place, { group, rows }] of groups.entries()) {
    const judged = verdict.groups[place]!
    closeGroup(group, judged.isFull, '.groupLimits')
    for (const [position, row] of rows.entries()) {
      const { isMuted, isMaxed, max } = judged.rows[position]!
      const isClosed = isMuted || row.classList.contains('outOfStock')
      row.classList.toggle('text-muted', isClosed)
      // What is chosen can always be taken off.
      const isOff = isClosed && !isChosen(row)
      const choice = row.querySelector('.itemNameAndPrice')
      if (choice && choice.hasAttribute('aria-disabled') !== isOff)
        $(choice).attr('aria-disabled', isOff ? 'true' : null)
      if (row.getAttribute('item-maxed') !== String(isMaxed)) {
        row.setAttribute('item-maxed', String(isMaxed))
        $(row).find('.itemMaximum').toggle(isMaxed)
      }
      const field = row.querySelector<HTMLInputElement>('.itemExtraQty [data-field="qty"]')
      if (field) field.max = String(max ?? '')
    }
  }
  for (const [place, bundle] of bundles.entries()) closeGroup(bundle, verdict.bundles[place]!.isFull, '.cgroupLimits')
  $(area).find('.itemLimits').toggle(verdict.isFull)
}

function closeGroup(group: Element, isFull: boolean, notice: string): void {
  if (group.getAttribute('group-maxed') === String(isFull)) return
  group.setAttribute('group-maxed', String(isFull))
  $(group).find(notice).toggle(isFull)
}

interface Question {
  item?: ProductRecord
  /** The form, or something in it; the one that the customer has before him without it. */
  e?: JQuery
}

export const blockAdd = {
  /** Lets the product go into the cart once nothing is missing. Tells whether it may. */
  init({ item, e }: Question = {}): boolean {
    const { customizeModal } = products
    const form = e ? formAround(e) : customizeModal.getMainContainer().w
    if (!form?.length) return false
    // A dialog may stand over the page of a product.
    const dialog = $('#customizeProductModal').not(form)
    if (!e && dialog.length) blockAdd.init({ e: dialog })
    const product = productAt(form.attr('data-id'))
    const selects = countedIn(form)
    const isLacking = form.find('tr[data-checked="true"][data-lost]').length > 0 || lacksHalf(form)
    // This comes first: it may lower the quantity, which the extras of a combo have to match.
    const isWhole = !isNeededGone(form)
    const isEmptied = selects.some(hasNothing)
    const isOnSale = canBeHad(form, product) && isWhole && !isEmptied
    const isMatched = isComboRight(form, item ?? product)
    const isComplete = [areInclusionsChosen(selects), isMatched, isOnSale, !isFilling(form), !isLacking]
    form.toggleClass('lacksChoice', !isComplete[0] && !isEmptied).toggleClass('cannotBeHad', !isOnSale)
    const isAllowed = !isComplete.includes(false)
    // After an add the button says so for a moment, and takes no other.
    const buttons = form.find('.addFromModal').not('[data-busy]')
    buttons.prop('disabled', !isAllowed).toggleClass('disabled', !isAllowed)
    // Whoever changes a line may go without an inclusion that is gone. A box always has as many flavours as pieces.
    form.find('.editFromModal').prop('disabled', isLacking || !isWhole || !isMatched || form.is('[data-restoring]'))
    return isAllowed
  },
}

/** Products show too when they can't be ordered. A line of the cart may still be changed. */
function canBeHad(form: JQuery, product: ProductRecord | undefined): boolean {
  if (!product) return true
  const { branchs, cart, options } = vimo.datas
  const others = unitsLeft({ cart, options, branch: branchs[cart.branch ?? ''] }, product)
  const button = form.find('.editFromModal, .addFromModal[data-action="update"]').first()
  const line = button.length ? editedLine(button) : undefined
  const left = others === undefined ? 0 : others + (line?.id === product.id ? unitsOf(line.qty) : 0)
  const field = form.find('[name="product.qty"]').attr('max', left > 0 ? left : null)
  const least = Number(field.attr('min')) || 1
  const most = Math.max(left, least)
  if (left > 0 && Number(field.val()) > most) {
    field.val(most)
    updateTotalSoon(form)
  }
  if (button.length) return true
  // Nobody gets a half-filled box.
  if (left > 0 && left < least) return false
  // The customer may have come from a branch of which his cart held all: that says nothing where nobody counts.
  const isFull = others !== undefined && !!vimo.datas.fullCount?.includes(product.id)
  return canOrderNow(product.id) && !isSoldOut(product.id) && !isFull
}

/** All extras are sold out or turned off of which the product needs one: nobody gets a pizza without its crust. */
const isNeededGone = (form: JQuery): boolean =>
  form
    .find('.ExtraGroupItems')
    .filter((_, list) => !!list.querySelector('tr[data-id]') || list.matches('[data-withdrawn]'))
    .toArray()
    .some((list) => {
      const { type, rows } = scopeOf($(list))
      return type === 'mandatory' && !rows.not('.outOfStock').length
    })

/** What belongs to the product itself is sold out or turned off, and nothing else can be had in its place. */
const hasNothing = (select: HTMLSelectElement): boolean =>
  !select.closest(`.extraInclusionsArea, ${innerForm}`) &&
  !Array.from(select.options).some(
    ({ dataset, disabled, value }) => vimo.isUUID(value) && (!disabled || dataset.rendered === 'false'),
  )

/** The dropdowns that count: those of an extra while it is chosen. */
const countedIn = (form: JQuery): HTMLSelectElement[] =>
  form
    .find<HTMLSelectElement>('.inclusionSelection')
    .toArray()
    .filter((select) => {
      const row = select.closest('.extraInclusionsArea')?.closest('tr')
      return !row || isChosen(row)
    })

/** Holds a product that is still to come. */
const isComing = ({ selectedOptions: [option] }: HTMLSelectElement): boolean => option?.dataset.rendered === 'false'

/** Something that is chosen in it is still on its way. */
export const isFilling = (form: JQuery): boolean =>
  countedIn(form).some(isComing) || form.is('[data-restoring]') || form.find(`${innerForm}[data-filling]`).length > 0

/** The other half is one whose product hasn't come, or that has been sold out since: the list has no value then. */
function lacksHalf(form: JQuery): boolean {
  const isWanted = isOn(form.find('[name="product.halfnhalf.customize"]').val() as Flag)
  const half = form.find('.halfnhalfSelection').val()
  return isWanted && (half === null || isLost(String(half ?? '')))
}

/** Each dropdown that counts holds a product. */
function areInclusionsChosen(selects: HTMLSelectElement[]): boolean {
  return selects
    .map((select) => {
      const isValid = isComing(select) || vimo.isUUID($(select).val())
      select.setAttribute('data-blockadd-valid', String(isValid))
      return isValid
    })
    .every(Boolean)
}

function isComboRight(form: JQuery, product: ProductRecord | undefined): boolean {
  const counters = form.find('.itemSelectedExtrasQty')
  const qty = unitsOf(form.find('[name="product.qty"]').val())
  counters.find('.maxXtras').text(qty)
  const { partyCombo } = product?.extras ?? {}
  if (!isOn(partyCombo?.enabled)) return true
  // What is chosen inside an inclusion is no part of the combo.
  const groups = form.find('.itemExtrasGroup').not(`${innerForm} *`).toArray()
  const isByGroup = isOn(partyCombo?.byGroup?.enabled)
  const { isComplete, groups: judged } = judgeCombo(
    groups.map((group) => rowsIn(group).map(stateOf)),
    qty,
    isByGroup,
  )
  for (const [place, { count, isRight }] of judged.entries()) {
    const counter = isByGroup ? $(groups[place]!).find('.itemSelectedExtrasQty') : counters
    counter.toggleClass('text-success', isRight).toggleClass('text-danger', !isRight).find('.total').text(count)
  }
  return isComplete
}
