import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { render, template } from '../../../../core/templates'
import { slideDown, slideUp } from '../../../../core/ui/motion'
import { holdTaps } from '../../../../core/ui/still'
import { greyOut } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { isChosen } from '../form/rows'
import { isEnough } from '../rules/builder'
import { candidatesIn, groupsIn, linesOf, numberIn, pageOf, stepsIn } from './elements'
import { chargeOf } from './total'

/**
 * Judges a step, and opens the way to the next one or closes it. The way into the cart is open while every step is done.
 * With `goToNext`, the customer goes on.
 */
export function validate(product: ProductRecord, step: number, goToNext = false): boolean {
  const page = pageOf(product)
  const panels = stepsIn(page)
  const panel = panels.eq(step)
  const next = panels.eq(step + 1)
  // All groups are judged: each brings its lines of the summary up to date.
  const missing = groupsIn(panel).filter((_, group) => !isDone(product, $(group), step))
  const isValid = !missing.length
  panel.toggleClass('panel-success', isValid).toggleClass('panel-default', !isValid)
  greyOut(panel.find('.builderNext'), !isValid)
  if (!step) allow(panel, true)
  allow(next, isValid)
  nameChoices(page, panel, step)
  showEnding(page)
  if (goToNext && isValid && next.length) goOn(product, step + 1)
  else if (goToNext && !isValid) pointTo(missing.first())
  else if (!next.length && panel.hasClass('open') && candidatesIn(panel).length)
    vimo.scrollTo(panel.find('.addToCart'), 500, { ifNotVisible: true, isUnasked: true })
  return isValid
}

/** Opens a step and closes the others. */
export function openStep(product: ProductRecord, step: number): void {
  const panels = stepsIn(pageOf(product))
  const panel = panels.eq(step)
  const others = panels.not(panel).filter('.open')
  const toggle = (some: JQuery, isOpen: boolean): JQuery => {
    some.toggleClass('open', isOpen).find('.builderStepLink').attr('aria-expanded', String(isOpen))
    return some.find('.builderStepPanelBody')
  }
  if (others.length) void holdTaps(slideUp(toggle(others, false)))
  if (!panel.hasClass('open')) void slideDown(toggle(panel, true))
  // Only what shows can be measured for its pictures.
  vimo.modules.products.loadImages(panel)
  vimo.modules.productBuilder.validate(product, step)
}

/** Opens the step that follows, before the customer's eyes. */
function goOn(product: ProductRecord, step: number): void {
  const panel = stepsIn(pageOf(product)).eq(step)
  openStep(product, step)
  vimo.scrollTo(panel, 500, { isUnasked: true })
  panel.find('.builderStepLink')[0]?.focus({ preventScroll: true })
}

/** A step that may be opened has the address of its body. */
function allow(panel: JQuery, isEnabled: boolean): void {
  const link = panel.toggleClass('panel-disabled', !isEnabled).find('.builderStepLink')
  link.attr('href', isEnabled ? `#${link.attr('aria-controls')}` : null)
}

function isDone(product: ProductRecord, group: JQuery, step: number): boolean {
  const select = group.find<HTMLSelectElement>('.builderSelect')
  if (select.length) return isListed(product, group, step, String(select.val() ?? '-1'))
  const chosen = candidatesIn(group).filter((_, candidate) => isChosen(candidate))
  const limits = { lower: numberIn(group, 'data-min'), upper: numberIn(group, 'data-max') }
  return !group.find('.builderItems').length || (isEnough(chosen.length, limits) && !lacksInclusion(chosen))
}

/** A chosen product has a list of inclusions in which nothing is chosen yet. */
function lacksInclusion(chosen: JQuery): boolean {
  const isOpen = (select: HTMLSelectElement): boolean =>
    !vimo.isUUID($(select).val()) && Array.from(select.options).some(({ value }) => vimo.isUUID(value))
  return chosen.find<HTMLSelectElement>('.inclusionSelection').toArray().some(isOpen)
}

/** Writes the choice of a dropdown into the summary, as the only line of its group; false for "none". */
function isListed(product: ProductRecord, group: JQuery, step: number, id: string): boolean {
  const place = numberIn(group, 'data-group')
  const lines = linesOf(pageOf(product), step, place).empty()
  if (id === '-1') return false
  addLine(lines, { id, item: 0, price: chargeOf(product, step, place, id) })
  return true
}

export function addLine(lines: JQuery, line: { id: string; item: number; price: number }): void {
  const text = (): string => template.productBuilder.costs.row()
  vimo.layout.outContent(lines, render('productBuilderCostsRow', text, line), true)
}

/** A step that is closed tells what was chosen in it. */
function nameChoices(page: JQuery, panel: JQuery, step: number): void {
  const names = page.find(`.summary ul[data-step="${step}"] > li > :first-child`)
  panel.toggleClass('isEmpty', !names.length).find('.builderStepChoices').empty().append(names.clone())
}

function showEnding(page: JQuery): void {
  const open = stepsIn(page).not('.panel-success').first()
  page.find('.builderAdd').toggle(!open.length)
  page.find('.builderMissing').toggle(!!open.length)
  const name = open.find('.builderStepName').html() ?? ''
  page
    .find('.builderMissingSteps')
    .attr('data-step', open.attr('data-step') ?? '')
    .html(name)
}

/** Shows where something is missing, also where the customer has closed it. */
function pointTo(group: JQuery): void {
  const isLacking = (candidate: HTMLElement): boolean => isChosen(candidate) && lacksInclusion($(candidate))
  const lacking = candidatesIn(group).filter((_, candidate) => isLacking(candidate))
  lacking.find('.extraInclusionsArea').show()
  vimo.scrollTo(group, 300, { ifNotVisible: true, isUnasked: true })
}
