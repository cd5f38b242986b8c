import { marks } from '../../marks'

/** What tells a control of the cart page from its neighbours, beside the rows that it stands in. */
const controls = ['[name="customername"]', '.stepper input', '.menuButton', '.form-control']

/** The page is drawn anew under the hands of whoever changes it: returns what puts the keyboard back where it was. */
export function rememberFocus(): () => void {
  const { activeElement } = document
  if (!activeElement?.closest(`#${marks.fullCart}`)) return () => {}
  const rowOf = (mark: string): string | null | undefined => activeElement.closest(`[${mark}]`)?.getAttribute(mark)
  const around = [marks.customer, marks.itemRow]
    .filter((mark) => rowOf(mark) !== undefined)
    .map((mark) => `[${mark}="${rowOf(mark)}"]`)
    .join(' ')
  const control =
    controls.find((selector) => activeElement.matches(selector)) ??
    // An entry of a menu has gone with it: its button is what is left.
    '.menuButton'
  const caret = activeElement instanceof HTMLInputElement ? activeElement.selectionStart : null
  return () => {
    const page = document.getElementById(marks.fullCart)
    const next = page?.querySelector<HTMLElement>(`${around} ${control}`)
    next?.focus({ preventScroll: true })
    if (caret !== null && next instanceof HTMLInputElement && next.type === 'text') next.setSelectionRange(caret, caret)
  }
}
