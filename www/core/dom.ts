import jquery from 'jquery/slim'

/** What functions of the page take: an element, a set of elements or a selector. */
export type Target = string | Element | JQuery

/** The DOM library, also a global for themes and merchants' scripts. */
export const $: JQueryStatic = jquery
Object.assign(globalThis, { $, jQuery: $ })

/** An element, or what stands in its place since the part of the page around it was drawn anew. */
export function counterpartOf(element: Element): Element | undefined {
  if (element.isConnected) return element
  const former = element.closest('[id]')
  const present = former && document.getElementById(former.id)
  if (present && former === element) return present
  const name = element.getAttribute('name')
  const alike = (place: ParentNode): Element[] => [
    ...place.querySelectorAll(name ? `[name="${CSS.escape(name)}"]` : element.localName),
  ]
  if (present) return alike(present)[alike(former).indexOf(element)]
  return name ? alike(document)[0] : undefined
}

/** Draws something anew: whoever is at a field or button of it goes on there, unless the drawing has put him elsewhere. */
export function keepFocus(draw: () => void): void {
  const { activeElement } = document
  draw()
  if (activeElement && !activeElement.isConnected && document.activeElement === document.body)
    (counterpartOf(activeElement) as HTMLElement | undefined)?.focus({ preventScroll: true })
}
