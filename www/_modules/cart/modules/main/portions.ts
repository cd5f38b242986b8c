import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { afterFrame, nextTask } from '../../../../core/wait'
import { byId, names, within } from '../../names'
import type { FullCartView } from './view'

// A long order comes onto the page in parts, so that no finger waits for the whole of it.

/** The lines of a part: about as many as a phone shows. */
const size = 3

/**
 * The view once for each part, with the lines of that part only. The first one has a line of everybody who orders any, and no more
 * where others follow: it brings the rest of the page too.
 */
export function inParts(view: FullCartView): FullCartView[] {
  const orders = view.customers.map(({ items }) => items)
  const first = orders.flatMap((items) => items.slice(0, 1))
  const lines = [...new Set([...first, ...orders.flat()])]
  const parts: FullCartView[] = []
  const isShort = lines.length <= size
  do {
    const part = new Set(lines.splice(0, parts.length || isShort ? size : first.length))
    const customers = view.customers.map((one) => ({ ...one, items: one.items.filter((item) => part.has(item)) }))
    parts.push({ ...view, customers })
  } while (lines.length)
  return parts
}

const rows = (): JQuery => $(`${byId('fullCart')} [${names.customer}] [${names.itemRow}]`)

/**
 * The rows of each customer stand together, with nothing between them, so that they can come and go one by one. A
 * merchant's own templates may draw them otherwise.
 */
export function areTogether(): boolean {
  const lists = rows().parent()
  return (
    lists.length === lists.closest(`[${names.customer}]`).length &&
    // A line that is sliding out of the page has no number any more.
    !lists.children().not(`[${names.itemRow}], ${within('item')}`).length
  )
}

/** The page shows the lines of a part in rows that more can follow. */
export const hasLines = ({ customers }: FullCartView): boolean =>
  rows().length === customers.flatMap(({ items }) => items).length && areTogether()

/** Puts the lines of a whole page below those that each customer has on the page already. */
export function addLines(html: string): void {
  const source = document.createElement('template')
  source.innerHTML = html
  const added = new Map<string, string>()
  for (const row of source.content.querySelectorAll(`[${names.customer}] [${names.itemRow}]`)) {
    const crow = row.closest(`[${names.customer}]`)!.getAttribute(names.customer)!
    added.set(crow, (added.get(crow) ?? '') + row.outerHTML)
  }
  for (const [crow, lines] of added) {
    const present = $(`${byId('fullCart')} [${names.customer}="${crow}"] [${names.itemRow}]`)
    if (present.length) vimo.layout.outContent(present.last().parent(), lines, true)
  }
}

/** Goes on when the browser has shown what there is; where nobody looks, at once. */
export const shown = (): Promise<void> => (document.hidden ? nextTask() : new Promise(afterFrame))
