import { onCustomerLeaves } from '../customer'
import { hasDatasets } from '../datasets'
import { $, keepFocus } from '../dom'
import { redirect } from '../redirect'
import { attachWidgets } from '../ui/attachWidgets'
import { vimo } from '../vimo'
import { type Truth, until } from '../wait'
import { beginAtPlace, focusContent } from './place'
import { oncePressed } from './press'

/** What ends that which a page or dialog has bound beyond its own elements; most have nothing. */
// biome-ignore lint/suspicious/noConfusingVoidType: a function that returns nothing fits too.
export type Undo = (() => void) | void

/** A page: who may see it, what it waits for, what it shows, and what the customer does there. */
interface Screen<Parts extends unknown[]> {
  /** Markup of its title. */
  title?(...parts: Parts): string
  /**
   * Where a customer belongs who can't be here yet, or not any more: "#!/signin". True when another page has opened in place of
   * this one.
   */
  elsewhere?(...parts: Parts): string | boolean | undefined
  /** Fetches what only it shows, such as a file or a record, each time it opens. When this fails, it offers another try. */
  load?(...parts: Parts): Promise<unknown>
  /** A first screen, which has the data sets that it needs before the others come. */
  isFirst?: 'menu' | 'start'
  /** All that it shows is there. Asks for what is missing. */
  isReady?(...parts: Parts): Truth
  /** The page is shown even if some of its records never come. Other pages offer another try then. */
  isPartial?: boolean
  markup(...parts: Parts): string
  /** Puts into the column what isn't drawn anew each time, such as a page that keeps what was chosen on it. */
  put?(column: JQuery, ...parts: Parts): void
  /** Binds the listeners. Those on the page go with it; for all else it returns the undo. */
  bind?(page: JQuery, ...parts: Parts): Undo
}

/** What opens a page. */
interface OpenScreen<Parts extends unknown[]> {
  (...parts: Parts): void
  /** The customer is on it. */
  isOpen(): boolean
  /** Draws it anew when the customer is on it: his place, and the field or button that he is at, stay. */
  redraw(): void
}

/** Milliseconds until a page says that it waits, until it says that the connection is slow, and until it gives up. */
const [calm, patience, limit] = [400, 8000, 20_000]
/** A page that has given up still shows its content when that comes within so many milliseconds. Then it begins anew with the link. */
const lateness = 300_000

interface Visit {
  own: object
  hash: string
  /** What had the focus when the page was opened. */
  opener: Element | null
  draw(): void
  isDrawn?: true
  /** Goes on to where the customer belongs, if that isn't here. */
  isRefused(): boolean
  /** Brings what is drawn first to where the customer begins. */
  findPlace?: () => void
  stopWaiting?: () => void
  /** Shows it if all has come that it waits for. */
  look?: () => void
  /** Ends what the page as it was drawn last has bound. */
  undo?: Undo
}
let present: Visit | undefined

const column = (): JQuery => $('#Pane-Content .colwrapper')

/** The customer goes on to another page: whatever this one waits for or follows ends with it. */
export function leaveScreen(): void {
  const visit = present
  present = undefined
  visit?.stopWaiting?.()
  end(visit?.undo)
}

const end = (undo: Undo): void => undo?.()

/** Something has come that pages wait for: the present one needn't wait until it looks again by itself. */
export const lookAgain = (): void => present?.look?.()

// A sign-out sends the customer on from a page that needs one (`elsewhere`), unless another step has led him away
// already, such as to the start page.
onCustomerLeaves(() => setTimeout(() => present?.hash === location.hash && present.isRefused()))

/** Makes the function that opens a page. */
export function screen<Parts extends unknown[]>(own: Screen<Parts>): OpenScreen<Parts> {
  const open = (...parts: Parts): void => {
    const { hash } = location
    const isAgain = isOpen() && present?.hash === hash
    leaveScreen()
    const isRefused = (): boolean => {
      const next = own.elsewhere?.(...parts)
      if (typeof next === 'string' && next) redirect(next)
      return Boolean(next)
    }
    if (isRefused()) return
    const opener = document.activeElement
    const visit: Visit = { own, hash, opener, isRefused, draw: () => draw(visit, own, parts) }
    present = visit
    visit.findPlace = isAgain ? undefined : beginAtPlace
    if (own.title) vimo.modules.system.title.set(own.title(...parts))
    let isLoaded = !own.load
    const isReady = (): Truth =>
      isLoaded && (!own.isFirst || hasDatasets(own.isFirst)) && (!own.isReady || own.isReady(...parts))
    own.load?.(...parts).then(
      () => (isLoaded = true),
      (error: Error) => {
        vimo.log('E', `${hash} could not be loaded: ${error.message}`)
        if (present !== visit) return
        visit.stopWaiting?.()
        tryLater()
      },
    )
    awaitRecords(visit, isReady, Boolean(own.isPartial))
  }
  const isOpen = (): boolean => present?.own === own
  const isDrawn = (): boolean => isOpen() && !!present?.isDrawn
  const redraw = (): void => {
    // A page that still waits is drawn when its records come.
    if (isDrawn()) oncePressed(() => isDrawn() && keepPlace(present!.draw))
  }
  return Object.assign(open, { isOpen, redraw })
}

const tryLater = (): void => vimo.modules.system.showUnavailable('tryLater')

function awaitRecords(visit: Visit, isReady: () => Truth, isPartial: boolean): void {
  const show = (): void => {
    visit.look = undefined
    if (visit.isRefused()) return
    visit.draw()
    focusContent(visit.opener)
  }
  const giveUp = (): void => {
    visit.look = undefined
    if (isPartial) show()
    else vimo.modules.system.showUnavailable()
    if (present !== visit) return
    const beginAnew = isPartial ? undefined : tryLater
    visit.stopWaiting = until(isReady, { every: 500, limit: lateness }, () => keepPlace(show), beginAnew)
  }
  const wait = (): void => {
    showWaiting()
    // The sign that the page is loading stands at its top.
    if (visit.findPlace) scrollTo({ top: 0, behavior: 'instant' })
    const slow = setTimeout(() => column().find('.slowConnection').removeAttr('hidden'), patience - calm)
    const settled = (then: () => void) => (): void => {
      clearTimeout(slow)
      then()
    }
    const stop = until(isReady, { every: 100, limit: limit - calm }, settled(show), settled(giveUp))
    visit.stopWaiting = settled(stop)
  }
  let isOver = false
  const first = (then: () => void) => (): void => {
    isOver = true
    then()
  }
  // Most records come in a moment, before any sign is needed.
  const stop = until(isReady, { every: 5, limit: calm }, first(show), wait)
  if (isOver) return
  visit.stopWaiting = stop
  visit.look = () => {
    if (!isReady()) return
    visit.stopWaiting?.()
    show()
  }
}

function draw<Parts extends unknown[]>(visit: Visit, own: Screen<Parts>, parts: Parts): void {
  end(visit.undo)
  visit.isDrawn = true
  vimo.modules.system.outContent(own.markup(...parts))
  const page = column().children()
  vimo.forms.bindFields.all(page)
  attachWidgets(page)
  own.put?.(column(), ...parts)
  visit.findPlace?.()
  visit.findPlace = undefined
  visit.undo = own.bind?.(column().children(), ...parts)
}

/** The former page doesn't stand under the new title. */
function showWaiting(): void {
  vimo.modules.system.outContent(/* html */ `
<div class="screenWaiting" role="status">
  <i class="fa fa-spinner fa-spin fa-2x" aria-hidden="true"></i>
  <p class="slowConnection" vimo-lang="system.slowConnection" hidden></p>
</div>`)
}

function keepPlace(change: () => void): void {
  const { activeElement } = document
  const top = scrollY
  keepFocus(change)
  // The element that had the focus is gone.
  if (activeElement !== document.body && document.activeElement === document.body) focusContent()
  if (scrollY !== top) scrollTo({ top, behavior: 'instant' })
}
