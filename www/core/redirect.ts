import { vimo } from './vimo'

/** Pages that sent the customer on. */
const passed = new WeakSet<object>()

/**
 * Sends the customer on to another page, which takes the place of this one in the browser's history: the way back would
 * end at a page that sends him on again.
 */
export function redirect(hash: string): void {
  const page = vimo._pagesHistory?.at(-1)
  if (page) passed.add(page)
  location.replace(hash)
}

/** The paths of the pages that lie on the way back, this one included, oldest first. */
export const wayBack = (): string[] =>
  (vimo._pagesHistory ?? []).filter((page) => !passed.has(page)).map(({ data }) => data)
