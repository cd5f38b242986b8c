// Notices float over the page. They stand where they cover nothing that the customer may want to tap or to read the price of.

/** What a notice never covers, and what it covers only where there is no other room: of that, the last first. */
const precious = 'button, .btn, input, select, textarea, [role="button"], .amount, [vimo-lang-price]'
const useful = ['a[href], label, [tabindex="0"]', '.modal-header, .modal-body']

/** Pixels to leave around a notice, and to the edges of the window. */
const [gap, edge] = [4, 8]

interface Box {
  left: number
  right: number
  top: number
  bottom: number
}

/**
 * The lowest place for a box where it covers none of the others: the new `bottom` of it, nothing where there is none below
 * `highest`.
 */
export function clearBottom(box: Box, others: Box[], highest = edge): number | undefined {
  const beside = others.filter(({ left, right }) => left < box.right + gap && box.left - gap < right)
  const height = box.bottom - box.top
  const isClear = (bottom: number): boolean =>
    bottom - height >= highest && !beside.some((one) => one.top < bottom + gap && bottom - height - gap < one.bottom)
  return [box.bottom, ...beside.map(({ top }) => top - gap).sort((one, other) => other - one)].find(
    (bottom) => bottom <= box.bottom && isClear(bottom),
  )
}

/** What lies on top: a dialog, or else the page. */
const ground = (): ParentNode => [...document.querySelectorAll('.modal.show')].at(-1) ?? document

const isFar = ({ bottom, height, top }: DOMRect): boolean => height > 0 && (bottom <= 0 || top >= innerHeight)
const isSeen = (element: Element): boolean =>
  element.checkVisibility?.({ contentVisibilityAuto: true, opacityProperty: true, visibilityProperty: true }) !== false

/** The places in the window of all that matches. */
function boxesOf(selector: string, notice: Element): Box[] {
  // A long list has most of its rows outside the window: nothing in them is measured.
  const rows = new Map<Element, boolean>()
  const isOutside = (row: Element): boolean => {
    const known = rows.get(row) ?? isFar(row.getBoundingClientRect())
    rows.set(row, known)
    return known
  }
  return [...ground().querySelectorAll(selector)].flatMap((element) => {
    // What the browser has left out so far, far from the window, would be laid out to be measured.
    if (!isSeen(element) || notice.contains(element)) return []
    const row = element.closest('li, tr')
    if (row && isOutside(row)) return []
    const box = element.getBoundingClientRect()
    return box.width && box.height && !isFar(box) ? [box] : []
  })
}

/** Moves what is fixed at the foot of the window up to where it covers nothing. Tells whether there is such a place. */
export function putClear(notice: HTMLElement, highest?: number): boolean {
  // Where somebody wants little motion, each change takes its millisecond: the place would be measured before it.
  notice.style.transition = 'none'
  const former = notice.style.marginBottom
  notice.style.marginBottom = ''
  const { top, bottom } = notice.getBoundingClientRect()
  const { left, right } = (notice.querySelector('.toast') ?? notice).getBoundingClientRect()
  const box = { left, right, top, bottom }
  const needed = boxesOf(precious, notice)
  const [links = [], texts = []] = useful.map((selector) => boxesOf(selector, notice))
  const clear =
    clearBottom(box, [...needed, ...links, ...texts], highest) ??
    clearBottom(box, [...needed, ...links], highest) ??
    clearBottom(box, needed, highest)
  notice.style.marginBottom = clear === undefined ? former : clear < bottom ? `${bottom - clear}px` : ''
  return clear !== undefined
}

/** Milliseconds after which a notice that stays is looked at again: the page moves on under it. */
const pause = 400
const notices = new Set<HTMLElement>()
let timer: ReturnType<typeof setTimeout> | undefined

function look(): void {
  clearTimeout(timer)
  for (const notice of notices)
    if (!notice.firstElementChild || !notice.getClientRects().length) notices.delete(notice)
    // Where there is no room for several, the latest stays.
    else while (!putClear(notice) && notice.children.length > 1) notice.lastElementChild!.remove()
  if (notices.size) timer = setTimeout(look, pause)
}

/** Keeps a notice off buttons and amounts as long as it shows. */
export function keepClear(notice: HTMLElement): void {
  notices.add(notice)
  look()
}
