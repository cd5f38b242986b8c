import { $ } from '../dom'
import 'bootstrap/js/src/modal.js'

/** What the UI kit makes of an element: a dialog, a menu, a tooltip and the like. */
interface Widget {
  _element: Element | null
  /** It opens or closes. */
  _isTransitioning?: boolean
  dispose(): void
}
interface WidgetClass {
  getOrCreateInstance(element: Element, config?: object): Widget
}
const { Constructor: Dialog } = $.fn.modal as unknown as { Constructor: WidgetClass }
const base = Object.getPrototypeOf(Dialog) as WidgetClass

const held = new Set<Widget>()
const isGone = ({ _element }: Widget): boolean => !_element?.isConnected

/** Milliseconds after which whatever was still in motion when it left has come to rest. */
const rest = 1000

/**
 * The kit holds every element that it has made something of, and with it the page or dialog around it, until it is told to let
 * go. A kiosk that runs for weeks would fill its memory.
 */
function letGo(): void {
  const left = [...held].filter(isGone)
  if (!left.length) return
  setTimeout(() => {
    // One dialog locks the page and the keyboard for all: what has left goes with the last of them.
    if (document.querySelector('.modal.show')) return
    for (const widget of left) {
      if (!isGone(widget) || widget._isTransitioning || !held.delete(widget)) continue
      // A script may have done so.
      if (widget._element) widget.dispose()
    }
  }, rest)
}

document.addEventListener('hidden.bs.modal', letGo)
const { getOrCreateInstance } = base
base.getOrCreateInstance = function (element, config) {
  const widget = getOrCreateInstance.call(this, element, config)
  if (!held.has(widget)) {
    letGo()
    held.add(widget)
  }
  return widget
}
