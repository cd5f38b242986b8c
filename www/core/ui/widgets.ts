import { $, type Target } from '../dom'
import { usePart } from '../parts'
import { vimo } from '../vimo'
import './kit'
import './toasts'
import { isCalm } from './motion'
import type { PortletDrop } from './portlets'

/** The money figure that each element is running to. */
const running = new WeakMap<Element, number>()

/**
 * Runs the money figure shown in an element from one amount to another; `step` gets the element and every shown
 * figure. A later run on the same element takes over.
 */
function spinAmount<Shown extends Target>(
  element: Shown,
  start: number | string | null | undefined,
  end: number | string | null | undefined,
  duration: number,
  step?: (element: Shown, figure: string) => void,
): void {
  const shown = $(element as JQuery)
  if (!shown.length || end === undefined || end === null || end === '' || end === 0) return
  const from = Number(start) || 0
  const distance = Number(end) - from
  const calm = isCalm()
  const began = performance.now()
  const draw = (now: number): void => {
    const part = calm ? 1 : Math.min(Math.max((now - began) / duration, 0), 1)
    const figure = vimo.functions.financial.toFixed(from + distance * (0.5 - Math.cos(part * Math.PI) / 2), 2)
    shown.text(figure)
    step?.(element, figure)
    if (part < 1) running.set(shown[0]!, requestAnimationFrame(draw))
  }
  cancelAnimationFrame(running.get(shown[0]!) ?? 0)
  draw(began)
}

interface Items {
  elem: Target
}

const itemsPerLine = {
  /** How many of the items stand in the first row. */
  count({ elem }: Items): number {
    const items = $(elem as JQuery).toArray()
    const next = items.findIndex(
      (item, index) => index > 0 && item.offsetTop !== (item.previousElementSibling as HTMLElement | null)?.offsetTop,
    )
    return next < 0 ? items.length : next
  },

  /** Gives the items of every full row the same height and, with `flexWidth`, their even share of the width. */
  getHeight({ elem, flexWidth }: Items & { flexWidth?: boolean }): void {
    const items = $(elem as JQuery).toArray()
    // The height and width that an earlier run has set would be measured here.
    for (const item of items.filter((item) => item.hasAttribute('data-linecount')))
      Object.assign(item.style, { height: '', maxWidth: '' })
    const perLine = itemsPerLine.count({ elem })
    const heights = items.map((item) => item.offsetHeight)
    const width = `${Math.floor(100 / perLine) - Math.floor(2 / perLine)}%`
    for (let end = perLine; perLine && end <= items.length; end += perLine) {
      const height = `${Math.max(...heights.slice(0, end))}px`
      for (const item of items.slice(end - perLine, end)) {
        item.setAttribute('data-linecount', String(end / perLine - 1))
        Object.assign(item.style, { height }, flexWidth && { maxWidth: width })
      }
    }
  },
}

const plainBoxes =
  'input[type="checkbox"]:not(.toggle, .make-switch), input[type="radio"]:not(.toggle, .star, .make-switch)'

const uniform = {
  /** Gives the checkboxes and radios inside the element the look of the site, each one once. */
  init(element: Target = document.body): void {
    $(element as JQuery)
      .find(plainBoxes)
      .filter((_index, box) => !box.closest('.checker'))
      .show()
      .wrap('<span class="checker"></span>')
  },
}

const portlets = {
  /** The handlers that columns name in `data-onUpdate`. */
  handlers: {} as Record<string, PortletDrop | undefined>,
  /** Who is told of a drop into a column: the latest caller. */
  _onUpdate: new WeakMap() as WeakMap<Element, PortletDrop | undefined>,

  /** Lets the portlets of the columns inside the element be dragged within their column and to the others. */
  sortable(element: Target, events: { onUpdate?: PortletDrop } = {}): void {
    const columns = $(element as JQuery)
      .find('.ui-sortable')
      .toArray()
    if (!columns.length) return
    for (const column of columns) portlets._onUpdate.set(column, events.onUpdate)
    usePart(
      () => import('./portlets'),
      ({ sort }) => columns.forEach(sort),
    )
  },
}

// One listener for the whole page: a tooltip comes to life when it is first shown.
$(document.body).tooltip({ selector: '[data-toggle="tooltip"]' })
// Whoever has pressed a button knows what it does; as long as it has the focus, its tooltip would stay.
document.addEventListener('click', ({ target }) => {
  const button = (target as Element).closest?.('[data-toggle="tooltip"][aria-describedby]')
  if (button) $(button).tooltip('hide')
})
// A redrawn screen takes the element under the pointer away without a word: its tooltip goes at the next movement.
document.addEventListener('pointerover', () => {
  for (const tooltip of document.querySelectorAll('body > .tooltip'))
    if (!document.querySelector(`[aria-describedby~="${tooltip.id}"]`)) tooltip.remove()
})

vimo.spinAmount = spinAmount
Object.assign(vimo.ui, { uniform, portlets })
vimo.functions.itemsPerLine = itemsPerLine

declare module '../vimo' {
  interface Root {
    spinAmount: typeof spinAmount
  }
  interface UiGroup {
    uniform: typeof uniform
    portlets: typeof portlets
  }
  interface Functions {
    itemsPerLine: typeof itemsPerLine
  }
}
