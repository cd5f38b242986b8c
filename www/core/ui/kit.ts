// The parts of the UI kit that the client uses, as plug-ins of the DOM library: `$(dialog).modal('show')`.
import { $ } from '../dom'
import 'bootstrap/js/src/alert.js'
import 'bootstrap/js/src/collapse.js'
import 'bootstrap/js/src/dropdown.js'
import 'bootstrap/js/src/modal.js'
import 'bootstrap/js/src/popover.js'
import 'bootstrap/js/src/tooltip.js'

// Merchants' templates also carry the kit's older attribute names, and the locale engine writes tooltip texts to them.
const older = ['toggle', 'dismiss', 'target', 'parent']
addEventListener(
  'click',
  ({ target }) => {
    if (!(target instanceof Element)) return
    const element = target.closest<HTMLElement>('[data-toggle], [data-dismiss]')
    for (const name of element ? older : []) {
      const value = element?.getAttribute(`data-${name}`)
      if (value && value !== 'tab' && value !== 'pill') element?.setAttribute(`data-bs-${name}`, value)
    }
  },
  true,
)

type Setting = (this: Element) => string
const attribute = (name: string, fallback: string): Setting =>
  function () {
    return this.getAttribute(name) || fallback
  }
type Plugin = { Constructor: { Default: Record<string, unknown> } }
const { tooltip, popover } = $.fn as unknown as Record<'tooltip' | 'popover', Plugin>
Object.assign(tooltip.Constructor.Default, { title: attribute('data-original-title', '') })
Object.assign(popover.Constructor.Default, {
  title: attribute('data-original-title', ''),
  content: attribute('data-content', ''),
})

/** The kit ignores a dialog's `hide` while the dialog still opens; here it closes as soon as it is open. */
interface Dialog {
  _element: HTMLElement
  _isShown: boolean
  _isTransitioning: boolean
  hide: () => void
}
const dialogs = ($.fn.modal as unknown as { Constructor: { prototype: Dialog } }).Constructor.prototype
const { hide } = dialogs
dialogs.hide = function () {
  const opening = this._isShown && this._isTransitioning
  if (opening) this._element.addEventListener('shown.bs.modal', () => hide.call(this), { once: true })
  else hide.call(this)
}

const tabLinks = ['data-toggle', 'data-bs-toggle'].flatMap((name) => [`[${name}="tab"]`, `[${name}="pill"]`]).join()

/** Shows the pane of a tab. A tab set marks the chosen tab on its list item as well as on its link. */
function showTab(link: HTMLElement): void {
  const pane = $(document.getElementById((link.getAttribute('href') ?? '').slice(1)) ?? [])
  const others = $(link).closest('ul, [role="tablist"]').find(tabLinks).not(link)
  others.removeClass('active').attr({ 'aria-selected': 'false', tabindex: '-1' }).closest('li').removeClass('active')
  $(link).addClass('active').attr({ 'aria-selected': 'true', tabindex: '0' }).closest('li').addClass('active')
  pane.addClass('active in show').siblings('.tab-pane').removeClass('active in show')
  $(link).trigger('shown.bs.tab')
}

$(document)
  .on('click', tabLinks, (event) => {
    event.preventDefault()
    showTab(event.currentTarget)
  })
  .on('keydown', tabLinks, (event) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key as string]
    if (!step) return
    const links = $(event.currentTarget).closest('ul, [role="tablist"]').find<HTMLElement>(tabLinks)
    const next = links.get((links.index(event.currentTarget) + step) % links.length)
    if (next) showTab(next)
    next?.focus()
  })
