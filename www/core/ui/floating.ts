// What folds, and what floats over the page: dialogs, and the menus, tooltips and popovers beside their elements.
import { $ } from '../dom'
import 'bootstrap/js/src/alert.js'
import 'bootstrap/js/src/collapse.js'
import 'bootstrap/js/src/dropdown.js'
import 'bootstrap/js/src/modal.js'
import 'bootstrap/js/src/popover.js'
import 'bootstrap/js/src/tooltip.js'
import './dialogs'
import './letGo'
import './openers'

type Plugin = { Constructor: { Default: Record<string, unknown> } }
const { tooltip, popover } = $.fn as unknown as Record<'tooltip' | 'popover', Plugin>

/** Reads a text from the element when it is shown, since it follows the language. */
const attribute = (name: string) =>
  function (this: Element): string {
    return this.getAttribute(name) ?? ''
  }

// The locale engine and merchants' templates write the texts to these older attributes.
const title = attribute('data-original-title')
Object.assign(tooltip.Constructor.Default, { title })
Object.assign(popover.Constructor.Default, { title, content: attribute('data-content') })

/** Closes the popovers, but for the one in which the customer is at work. */
function closePopovers(touched?: Element): void {
  for (const open of document.querySelectorAll('.popover[id]')) {
    const opener = document.querySelector(`[aria-describedby~="${open.id}"]`)
    if (touched && (open.contains(touched) || opener?.contains(touched))) continue
    // The element from which it was opened may have been drawn anew.
    if (opener) $(opener as HTMLElement).popover('hide')
    else open.remove()
  }
}
$(document)
  .on('click', 'body', ({ target }) => closePopovers(target))
  .on('keydown', ({ key }) => {
    if (key === 'Escape') closePopovers()
  })
  // A popover would lie over the dialog that one of its links opens.
  .on('show.bs.modal', () => closePopovers())
addEventListener('hashchange', () => closePopovers())
