import jquery from 'jquery/slim'

/** What functions of the page take: an element, a set of elements or a selector. */
export type Target = string | Element | JQuery

/** The DOM library, also a global for themes and merchants' scripts. */
export const $: JQueryStatic = jquery
Object.assign(globalThis, { $, jQuery: $ })

/** An element, or what stands in its place since the part of the page around it, which has an id, was drawn anew. */
export function counterpartOf(element: Element): Element | undefined {
  if (element.isConnected) return element
  const former = element.closest('[id]')
  const present = former && document.getElementById(former.id)
  const alike = (place: Element): Element[] => [...place.querySelectorAll(element.localName)]
  return present ? alike(present)[alike(former).indexOf(element)] : undefined
}

/** Draws something anew: whoever is at a button of it by keyboard goes on there. */
export function keepFocus(draw: () => void): void {
  const { activeElement } = document
  draw()
  if (activeElement && !activeElement.isConnected)
    (counterpartOf(activeElement) as HTMLElement | undefined)?.focus({ preventScroll: true })
}
