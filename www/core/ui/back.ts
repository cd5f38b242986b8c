// The way back of a browser or phone closes what the customer has opened over the page before it leaves the page. Each such
// thing therefore stands on an entry of its own in the browser's history, with the address of its page.
import { $ } from '../dom'

const isOwnEntry = (): boolean => Boolean((history.state as { dialog?: true } | null)?.dialog)

/** The address of the own entry that the customer is on. */
let entered = isOwnEntry() ? location.href : undefined

function enter(): void {
  if (!isOwnEntry()) history.pushState({ ...history.state, dialog: true }, '')
  entered = location.href
}

/** Something that the customer has opened over the page, and leaves by the way back: a dialog, a gallery. */
interface Opened {
  isOpen(): boolean
  close(): void
  /** Another page closes it too, however the customer comes there. */
  isOfPage?: true
}
/** The last one lies on top. */
let opened: Opened[] = []

export function closeOnBack(own: Opened): void {
  opened = [...opened.filter((one) => one.isOpen()), own]
  enter()
}

/** What the UI kit knows of a dialog. */
interface Dialog {
  _config: { keyboard?: boolean }
  _isShown: boolean
  hide(): void
}
type Plugin = { Constructor: { getInstance(element: Element): Dialog | null } }

document.addEventListener('show.bs.modal', ({ target }) => {
  const element = target as Element
  const dialog = ($.fn.modal as unknown as Plugin).Constructor.getInstance(element)!
  closeOnBack({
    isOpen: () => dialog._isShown && element.isConnected,
    // One that the Escape key can't close waits for something else.
    close: () => dialog._config.keyboard && dialog.hide(),
  })
})

// Loaded ahead of all features: those that follow the history hear nothing of an own entry.
addEventListener('popstate', (event) => {
  const left = entered
  entered = isOwnEntry() ? location.href : undefined
  if (entered || left !== location.href) return
  event.stopImmediatePropagation()
  const top = opened.findLast((one) => one.isOpen())
  // Nothing is open any more: the customer wants to leave the page.
  if (!top) return history.back()
  top.close()
  if (opened.some((one) => one.isOpen())) enter()
})

addEventListener('hashchange', () => {
  for (const one of opened) if (one.isOfPage && one.isOpen()) one.close()
})

// The page to which a link leads takes the place of an own entry: a way back that passes over pages counts them alone.
addEventListener('click', (event) => {
  const link = isOwnEntry() && (event.target as Element).closest?.<HTMLAnchorElement>('a[href^="#!/"]:not([target])')
  const isPlain = !event.defaultPrevented && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.altKey
  if (!link || !isPlain || link.hash === location.hash) return
  event.preventDefault()
  location.replace(link.hash)
})

/** The Back button of a phone's app closes all dialogs at once. With none open the app goes on to its own way back. */
export function closeDialogs(event: Event): void {
  const dialogs = $('.modal.show')
  if (!dialogs.length) return
  event.preventDefault()
  dialogs.modal('hide')
}
