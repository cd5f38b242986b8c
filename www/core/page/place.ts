import { hasReturned } from '../redirect'
import { currentRoute } from '../state'
import { stopScroll } from '../ui/scroll'
import { vimo } from '../vimo'

/** The customer goes on where he has left this page. The page between may still be on its way to the top. */
export function scrollBack(): boolean {
  const path = `/${currentRoute()}`
  const before = vimo._pagesHistory?.filter(({ data, scrolled }) => data === path && scrolled !== undefined).at(-1)
  if (!before) return false
  stopScroll()
  scrollTo({ top: before.scrolled, behavior: 'instant' })
  return true
}

/** A new page begins at its top, one that the customer comes back to where he has left it. */
export function beginAtPlace(): void {
  if (!hasReturned() || !scrollBack()) vimo.scrollTo('#toTopOfTheWorld', 300)
}
