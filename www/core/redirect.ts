import { vimo } from './vimo'

/** Pages that sent the customer on. */
const passed = new WeakSet<object>()

/** What the browser keeps with each page. */
interface PageState {
  before?: number
  visitor?: number
}
const pageState = (): PageState => history.state ?? {}

/** How many pages of this site lie before the present one. */
let before = -1
let isRedirected = false
let isKnown = false
/** Counts those who have used this tab one after the other. */
let visitor = pageState().visitor ?? 0
let isFormers = false
let here = ''

/** The customer has come to the present page over the way back or forward, or by a reload. */
export const hasReturned = (): boolean => isKnown
/** He has come over the way back to what somebody has looked at who has left since. */
export const isFormersPage = (): boolean => isFormers

/** A page has been reached: for the first time, over the way back, after a reload or in place of another one. */
export function arrive(): void {
  const { before: kept, visitor: whose = visitor } = pageState()
  // A page that is drawn anew is his who is there.
  isFormers = whose !== visitor && here !== location.hash
  here = location.hash
  before = isFormers ? 0 : (kept ?? Math.max(0, isRedirected ? before : before + 1))
  isRedirected = false
  isKnown = kept !== undefined
  if (!isFormers) history.replaceState({ ...pageState(), before, visitor }, '')
}

/** Whoever comes next has a way back of his own. */
export function beginWay(): void {
  vimo._pagesHistory = []
  before = -1
  visitor++
}

/** Goes back one page; never to the site from which the customer came. */
export function goBack(): void {
  if (before > 0) history.back()
  else location.hash = '#!/home'
}

const tell = (hash: string, reason?: string): void => void (reason && vimo.log(`${reason}, goto ${hash}`))

/** Leads the customer to the page that he has asked for, or that comes next. A reason is for the log. */
export function goTo(hash: string, reason?: string): void {
  tell(hash, reason)
  location.hash = hash
}

/**
 * Sends the customer on to another page, which takes the place of this one in the browser's history: the way back would
 * end at a page that sends him on again.
 */
export function redirect(hash: string, reason?: string): void {
  tell(hash, reason)
  const page = vimo._pagesHistory?.at(-1)
  if (page) passed.add(page)
  isRedirected = true
  location.replace(hash)
}

/** The paths of the pages that lie on the way back, this one included, oldest first; those from a visit on. */
export const wayBack = (from = 0): string[] =>
  (vimo._pagesHistory ?? [])
    .slice(from)
    .filter((page) => !passed.has(page))
    .map(({ data }) => data)
