import jquery from 'jquery/slim'

/** What functions of the page take: an element, a set of elements or a selector. */
export type Target = string | Element | JQuery

/** The DOM library, also a global for themes and merchants' scripts. */
export const $: JQueryStatic = jquery
Object.assign(globalThis, { $, jQuery: $ })

/**
 * What stands in an element's place since the part of the page around it was drawn anew: what has its id, or its place among its
 * like, or its name. Where there is nothing, the element itself.
 */
export function counterpartOf(element: Element): Element {
  if (element.isConnected) return element
  const { id, name, parentElement: former } = element as HTMLInputElement
  const kind = ({ localName, classList }: Element): string => localName + classList[0]
  const alike = (place: Element): Element[] => [...place.children].filter((one) => kind(one) === kind(element))
  const next = document.getElementById(id) ?? (former && alike(counterpartOf(former))[alike(former).indexOf(element)])
  return next?.isConnected ? next : (document.getElementsByName(name)[0] ?? element)
}

/**
 * Draws something anew: whoever is at a field or button of it goes on there, with what he is typing, unless the drawing has put
 * him elsewhere.
 */
export function keepFocus(draw: () => void): void {
  const former = document.activeElement as HTMLInputElement
  draw()
  const { activeElement, body } = document
  if (activeElement !== body || former === body) return
  const next = counterpartOf(former) as HTMLInputElement
  next.focus({ preventScroll: true })
  const { value, selectionStart: caret } = former
  // Only what is typed has a caret.
  if (caret != null) Object.assign(next, { value }).setSelectionRange(caret, caret)
}
