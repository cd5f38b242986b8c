import { $ } from '../../../../core/dom'
import { atHand } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { listOf } from '../../../cart/rules/chosenParts'
import { inForms } from '../../modules/single/inForms'
import { isLost, isSoldOut } from '../../status'
import { sayGone } from '../form/fillChoices'
import { isChosen } from '../form/rows'
import type { SavedBuilder } from '../rules/favorites'
import { putIntoCart, unitsWanted } from './adding'
import { candidatesIn, groupsIn, linesOf, numberIn, pageOf, stepsIn } from './elements'
import { addLine, openStep } from './steps'
import { chargeOf } from './total'

/** Ticks or unticks a product, with its line in the summary. Tells whether it is ticked now. */
export function summary(product: ProductRecord, candidate: JQuery): boolean {
  const isTicked = !isChosen(candidate[0]!)
  candidate.attr('data-checked', String(isTicked)).find('.builderItem').attr('aria-checked', String(isTicked))
  const mark = candidate.find('.selectExtra')
  mark.find('input[name$=".selected"]').val(String(isTicked))
  mark.find('.fa').toggleClass('fa-square-o', !isTicked).toggleClass('fa-check-square-o', isTicked)
  const [step, group, item] = ['data-step', 'data-group', 'data-item'].map((name) => numberIn(candidate, name))
  const id = candidate.attr('data-id') ?? ''
  const lines = linesOf(pageOf(product), step!, group!)
  if (isTicked) addLine(lines, { id, item: item!, price: chargeOf(product, step!, group!, id) })
  else lines.children(`[data-item="${item}"]`).remove()
  return isTicked
}

const chosenIn = (group: JQuery): number => candidatesIn(group).filter((_, one) => isChosen(one)).length
const isFull = (group: JQuery): boolean => {
  const most = numberIn(group, 'data-max')
  return most > 0 && chosenIn(group) >= most
}

/** Shows how many are ticked, and what can't be had beside them. */
function markGroup(group: JQuery): void {
  const full = isFull(group)
  group.attr('data-full', String(full))
  group.find('.builderCount').text(`${chosenIn(group)} / ${numberIn(group, 'data-max')}`)
  const candidates = candidatesIn(group)
  for (const candidate of candidates.toArray()) $(candidate).toggleClass('text-muted', full && !isChosen(candidate))
  const left = candidates.not('.outOfStock').add(group.find('.builderSelect option:enabled').slice(1))
  group.attr('data-short', String(left.length < numberIn(group, 'data-min')))
}

/** Shows what belongs to a ticked product and has to be chosen. */
function showInside(candidate: JQuery, isTicked: boolean): void {
  const area = candidate.find('.extraInclusionsArea')
  const isNeeded = isTicked && candidate.attr('data-customizable') === 'true' && area.find('select').length > 0
  area.toggle(isNeeded)
  if (!isNeeded || area.attr('data-rendered') === 'true') return
  const id = candidate.attr('data-id') ?? ''
  setTimeout(() => {
    vimo.modules.products.single.loadExtras(area, id, id)
    area.attr('data-rendered', 'true')
  }, 100)
}

/** Milliseconds in which a tap may still be meant for the step that has closed by itself: both have their button in one place. */
const reach = 1500
let movedOn = Number.NEGATIVE_INFINITY

function tick(product: ProductRecord, candidate: JQuery): void {
  const { base, calculate, validate } = atHand(vimo.modules.productBuilder)
  const group = candidate.closest('.builderGroup')
  if (!isChosen(candidate[0]!) && (isFull(group) || candidate.hasClass('outOfStock'))) return
  pageOf(product).removeClass('isInCart')
  const isTicked = base.summary(product, candidate)
  markGroup(group)
  showInside(candidate, isTicked)
  const step = numberIn(candidate, 'data-step')
  const isValid = validate(product, step)
  calculate(product)
  const isOneOfOne = ['data-min', 'data-max'].every((name) => numberIn(group, name) === 1)
  // The step stays open for the choices that belong to the ticked product.
  const hasMore = candidate.find('.extraInclusionsArea select').length > 0
  const groups = groupsIn(group.closest('.builderStepPanel'))
  if (!isValid || !isOneOfOne || groups.length > 1 || hasMore) return
  movedOn = performance.now()
  validate(product, step, true)
}

/** Goes on from the heading or the button of a step. */
export function nextStep(control: JQuery): void {
  const panel = control.closest('.builderStepPanel')
  const product = vimo.datas.products[panel.closest('.productBuilder').attr('data-id') ?? '']
  if (panel.hasClass('panel-disabled') || typeof product !== 'object') return
  const step = numberIn(panel, 'data-step')
  if (!control.is('.builderNext')) return openStep(product, step)
  if (panel.is('.isEmpty') && performance.now() - movedOn < reach) return
  vimo.modules.productBuilder.validate(product, step, true)
}

const ignored = 'a, button, input, label, select, .extraInclusionsArea'

/** Makes the page work. Binding again replaces what was bound before. */
export function bindEvents(product: ProductRecord): void {
  const page = pageOf(product)
  const { productBuilder, products } = vimo.modules
  // What belongs to a product is chosen as in other forms.
  products.customizeModal.bindFields(page)
  page
    .off('.builder')
    .on('click.builder', '.builderStepPanel .productBuilderItem', ({ target, currentTarget }) => {
      if (!target.closest(ignored)) tick(product, $(currentTarget))
    })
    .on('keydown.builder', '.builderItem', (event) => {
      if (event.key !== ' ' && event.key !== 'Enter') return
      event.preventDefault()
      event.currentTarget.click()
    })
    .on('change.builder', '.builderSelect, [data-checked="true"] .inclusionSelection', ({ currentTarget }) => {
      page.removeClass('isInCart')
      productBuilder.validate(product, numberIn($(currentTarget).closest('.builderStepPanel'), 'data-step'))
      productBuilder.calculate(product)
    })
    .on('click.builder', '.builderStepLink, .builderNext', (event) => {
      event.preventDefault()
      productBuilder.base.nextStep($(event.currentTarget))
    })
    .on('click.builder', '.builderMissingSteps', ({ currentTarget }) => {
      openStep(product, numberIn($(currentTarget), 'data-step'))
      vimo.scrollTo(stepsIn(page).filter('.open'), 500)
    })
    .on('click.builder', '.askAgain', () => productBuilder.loadProducts(product, () => {}))
    .on('click.builder', '.closeInclusions', ({ currentTarget }) => {
      $(currentTarget).closest('.extraInclusionsArea').hide()
    })
    .on('change.builder', '.builderQty', ({ currentTarget }) => {
      page.find('.builderQty').val(unitsWanted(product, $(currentTarget)))
      productBuilder.calculate(product)
    })
    .on('click.builder', '.favProducts', ({ currentTarget }) =>
      products.favoriteProducts.management.save($(currentTarget), product.id),
    )
    .on('click.builder', '.addToCart', ({ currentTarget }) => putIntoCart(product, $(currentTarget)))
}

/**
 * Ticks what was chosen before, as far as it can still be had, and goes to where the customer has something to do; at
 * most to the step on which he was.
 */
export function restore(product: ProductRecord, { steps }: SavedBuilder, last = Number.POSITIVE_INFINITY): void {
  const { base, validate } = atHand(vimo.modules.productBuilder)
  const page = pageOf(product)
  const panels = stepsIn(page)
  for (const [step, { groups }] of listOf(steps).entries())
    for (const [place, chosen] of listOf(groups).entries()) {
      const group = groupsIn(panels.eq(step)).eq(place)
      const select = group.find('.builderSelect')
      for (const id of listOf(chosen.items)) {
        if (select.find('option:enabled').filter((_, option) => option.getAttribute('value') === id).length)
          select.val(id)
        const candidate = candidatesIn(group)
          .not('.outOfStock')
          .filter((_, one) => one.dataset.id === id && !isChosen(one))
          .first()
        if (candidate.length && !isFull(group)) showInside(candidate, base.summary(product, candidate))
      }
      markGroup(group)
    }
  // All steps are judged: each brings its lines of the summary.
  const isDone = panels.toArray().map((_, step) => validate(product, step))
  const missing = isDone.indexOf(false)
  openStep(product, Math.min(last, missing < 0 ? panels.length - 1 : missing))
}

/** Copies the quantity and the inclusions that the customer has set on the former page to the new one. */
export function takeOver(page: JQuery, before: JQuery): void {
  page.find('.builderQty').val(String(before.find('.builderQty').val() ?? 1))
  for (const { name, value } of before.find<HTMLSelectElement>('[data-checked="true"] .inclusionSelection').toArray()) {
    const isSame = (list: HTMLSelectElement): boolean =>
      list.name === name && Array.from(list.options).some((option) => option.value === value)
    const list = page.find<HTMLSelectElement>('.inclusionSelection').filter((_, one) => isSame(one))
    // An option can't be chosen before the name of its product has come.
    list.find('option').prop('disabled', false)
    list
      .val(value)
      .closest('.InclusionGroupItems')
      .find(`[data-value="${CSS.escape(value)}"]`)
      .addClass('active')
  }
}

export const isGone = (id: string): boolean => !vimo.modules.products._fcts.isAvailable(id)

/** Takes what can't be had now out of the page, also where it was chosen. What is sold out stays to be seen. */
export function takeOut(product: ProductRecord): void {
  const { base, calculate, validate } = atHand(vimo.modules.productBuilder)
  const page = pageOf(product)
  /** The steps in which something was chosen that can't be had. */
  const changed = new Set<number>()
  const stepOf = (element: Element): number => numberIn($(element).closest('.builderStepPanel'), 'data-step')
  const lose = (choice: Element): void => {
    if (!changed.size) sayGone(choice)
    changed.add(stepOf(choice))
  }
  for (const element of page.find('.productBuilderItem').toArray()) {
    const candidate = $(element)
    const id = element.dataset.id ?? ''
    const [isAway, isOut] = [isGone(id), isSoldOut(id)]
    if ((isAway || isOut) && isChosen(element)) {
      lose(element)
      showInside(candidate, base.summary(product, candidate))
    }
    if (isAway) candidate.remove()
    else if (isOut !== candidate.hasClass('outOfStock')) markStock(candidate, isOut)
  }
  for (const option of page.find<HTMLOptionElement>('.builderSelect option:not([value="-1"])').toArray()) {
    const [isAway, isOut] = [isGone(option.value), isSoldOut(option.value)]
    if ((isAway || isOut) && option.selected) {
      lose(option)
      $(option).parent().val('-1')
    }
    if (isAway) option.remove()
    else if (isOut !== option.disabled) inForms.markChoices?.($(option), isOut ? 0 : null, isOut)
  }
  for (const element of groupsIn(page).toArray()) {
    const group = $(element)
    const { groups } = listOf(product.builder?.steps)[stepOf(element)] ?? {}
    const offered = listOf(listOf(groups)[numberIn(group, 'data-group')]?.items)
    // Says that products are late, which would else look sold out.
    group.toggleClass(
      'isAwaited',
      offered.some(({ id }) => isLost(id)),
    )
    markGroup(group)
  }
  for (const step of changed) validate(product, step)
  // The next one isn't the same any more as that in the cart.
  if (changed.size) page.removeClass('isInCart')
  calculate(product)
}

/** Says behind the name of a product that it is sold out. */
function markStock(candidate: JQuery, isOut: boolean): void {
  candidate.toggleClass('outOfStock', isOut).find('.builderItem').attr('aria-disabled', String(isOut))
  vimo.functions.language.parseLocales(candidate.find('.itemName').attr('vimo-inStock', isOut ? 0 : null))
}

/** Whether a page shows a product otherwise than it can be had. Most of what is told changes nothing. */
export function isStale(page: JQuery, id: string): boolean {
  const [isAway, isOut] = [isGone(id), isSoldOut(id)]
  const offered = page.find(
    `.productBuilderItem[data-id="${CSS.escape(id)}"], .builderSelect [value="${CSS.escape(id)}"]`,
  )
  return offered.is(
    (_, choice) =>
      isAway || isOut !== choice.matches('.outOfStock, :disabled') || (isOut && choice.matches(':checked')),
  )
}
