import { hasReturned, wayBack } from '../redirect'
import { currentRoute } from '../state'
import { stopScroll } from '../ui/scroll'
import { vimo } from '../vimo'
import { until } from '../wait'

/** Milliseconds for which a page may still grow to where the customer has left it. */
const patience = 20_000

let endRoom = (): void => {}

/** Keeps the page this long until its content has come, so that it can be scrolled to the customer's place. */
function makeRoom(bottom: number): void {
  endRoom()
  const column = document.querySelector<HTMLElement>('#Pane-Content .colwrapper')
  if (!column || document.documentElement.scrollHeight >= bottom) return
  const height = bottom - scrollY - column.getBoundingClientRect().top
  // What loads above the customer's place was there when he left: the browser mustn't scroll to make up for it.
  Object.assign(column.style, { minHeight: `${height}px`, overflowAnchor: 'none' })
  const isFull = (): boolean => {
    const end = column.lastElementChild?.getBoundingClientRect().bottom ?? 0
    return end - column.getBoundingClientRect().top >= height - 1
  }
  const free = (): void => void Object.assign(column.style, { minHeight: '', overflowAnchor: '' })
  const stop = until(isFull, { every: 200, limit: patience }, free, free)
  endRoom = () => {
    stop()
    free()
  }
}

/** Scrolls to where the customer has left this page. The scroll that the page between has begun ends. */
export function scrollBack(): boolean {
  const path = `/${currentRoute()}`
  const before = vimo._pagesHistory?.filter(({ data, scrolled }) => data === path && scrolled !== undefined).at(-1)
  if (!before) return false
  stopScroll()
  makeRoom(before.scrolled! + innerHeight)
  scrollTo({ top: before.scrolled, behavior: 'instant' })
  return true
}

let frame = 0

/** A new page begins at its top, one that the customer comes back to where he has left it. */
export function beginAtPlace(): void {
  endRoom()
  cancelAnimationFrame(frame)
  if (hasReturned() && scrollBack()) return
  // Measured in the next frame: before it, the browser would have to compute the layout twice.
  frame = requestAnimationFrame(() => vimo.scrollTo('#toTopOfTheWorld', 300))
}

/**
 * After a link or a button has changed the page, the keyboard and the screen reader go on where the new page begins.
 * Whoever types in a field, has moved on from the `opener` meanwhile, or is at home in another frame, is left alone; so is the
 * first page, also when the address that was opened only leads there.
 */
export function focusContent(opener = document.activeElement): void {
  const { activeElement, body } = document
  if (activeElement !== opener && activeElement !== body) return
  const main = document.querySelector<HTMLElement>('main')
  if (!main || !document.hasFocus() || !activeElement?.matches('body, a, button') || main.contains(activeElement))
    return
  if (wayBack().length < 2) return
  main.tabIndex = -1
  main.focus({ preventScroll: true })
}
