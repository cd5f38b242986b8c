import { $, type Target } from '../dom'
import { vimo } from '../vimo'

/** A field: an element or the DOM library's set that holds it. */
export type Field = HTMLElement | JQuery<HTMLElement>

/** The elements of the fragment, or of the whole page, that match; the fragment itself is one of them. */
export function inside<Found extends HTMLElement = HTMLElement>(
  fragment: Target | undefined,
  selector: string,
): JQuery<Found> {
  const root = $((fragment ?? document.body) as JQuery)
  return root.find(selector).add(root.filter(selector)) as unknown as JQuery<Found>
}

/** Whether `inside` would find anything; most insertions hold no field, and this is all that they cost. */
export const holds = (fragment: Target | undefined, selector: string): boolean =>
  $((fragment ?? document.body) as JQuery)
    .get()
    .some((element) => element.matches(selector) || element.querySelector(selector))

/**
 * Tells everybody that a value has changed. Listeners of the DOM library hear the browser's events, while the browser's
 * own listeners don't hear the library's.
 */
export function fireChange(field: Element | undefined): void {
  field?.dispatchEvent(new Event('change', { bubbles: true }))
}

/** Marks the field at fault and leads the customer there. The mark goes once he changes it. */
export function pointOut(field: JQuery<HTMLInputElement>, text?: string): void {
  vimo.forms.status.set(field, 'error', text)
  field.trigger('focus').one('input', ({ target }) => vimo.forms.status.clear(target))
}

let ids = 0

/** The element's id, given to it first where it has none. */
export function freshId(element: Element): string {
  element.id ||= `field-${++ids}`
  return element.id
}
