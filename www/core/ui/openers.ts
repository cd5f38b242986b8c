import { $, counterpartOf } from '../dom'

/** What had the focus when each dialog opened. */
const openers = new WeakMap<Element, Element>()

/**
 * Where the keyboard goes on after a dialog: its opener may lie in a menu or another dialog that has closed too, or be gone with
 * what the dialog did. Then it is the next thing there that shows.
 */
function openerOf(dialog: Element): HTMLElement | undefined {
  const former = openers.get(dialog)
  const opener = former && (counterpartOf(former) as HTMLElement)
  if (!opener || opener.getClientRects().length) return opener
  const around = opener.closest('.modal')
  if (around) return openerOf(around)
  for (let place: Element | null = opener; place; place = place.parentElement) {
    const next = [...counterpartOf(place).querySelectorAll<HTMLElement>('a[href], button:enabled')]
    const shown = next.find((one) => one.getClientRects().length)
    if (shown) return shown
  }
  return undefined
}

$(document)
  .on('show.bs.modal', ({ target: dialog }: { target: Element }) => {
    const { activeElement } = document
    if (activeElement && !dialog.contains(activeElement)) openers.set(dialog, activeElement)
  })
  .on('hidden.bs.modal', ({ target: dialog }: { target: Element }) => {
    const { activeElement, body } = document
    if (activeElement === body || dialog.contains(activeElement)) openerOf(dialog)?.focus({ preventScroll: true })
  })
