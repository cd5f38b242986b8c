import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import type { BuilderForm } from '../rules/choices'

// What is chosen stands in the markup of the page, where merchants' templates find it too.

export const pageOf = (product: ProductRecord): JQuery =>
  $('.productBuilder').filter((_, { dataset }) => dataset.id === product.id)

export const stepsIn = (page: JQuery): JQuery => page.find('.builderStepPanel')
export const groupsIn = (panel: JQuery): JQuery => panel.find('.builderGroup')
export const candidatesIn = (group: JQuery): JQuery => group.find('.productBuilderItem')
export const numberIn = (element: JQuery, attribute: string): number => Number(element.attr(attribute)) || 0

/** The list of a group in the summary. */
export function linesOf(page: JQuery, step: number, group: number): JQuery {
  return page.find(`.summary ul[data-step="${step}"][data-group="${group}"]`)
}

export function choicesIn(page: JQuery): BuilderForm {
  return (vimo.forms.read(page) as { builder?: BuilderForm }).builder ?? {}
}
