// The way back of a browser or phone closes an open dialog before it leaves the page. Each dialog therefore stands on an
// entry of its own in the browser's history, with the address of its page.
import { $ } from '../dom'

const isDialogEntry = (): boolean => Boolean((history.state as { dialog?: true } | null)?.dialog)

/** A dialog that the Escape key can't close waits for something else. */
function hasToStay(dialog: HTMLElement): boolean {
  const { Constructor } = $.fn.modal as unknown as { Constructor: { getInstance(element: Element): Dialog | null } }
  return Constructor.getInstance(dialog)?._config.keyboard === false
}
interface Dialog {
  _config: { keyboard?: boolean }
}

/** The address of the dialog's entry that the customer is on. */
let entered = isDialogEntry() ? location.href : undefined

function enter(): void {
  if (!isDialogEntry()) history.pushState({ ...history.state, dialog: true }, '')
  entered = location.href
}

document.addEventListener('show.bs.modal', enter)

/** Something on the page that the customer has opened, and leaves by the way back as he leaves a dialog. */
interface Opened {
  isOpen(): boolean
  close(): void
}
let opened: Opened | undefined

export function closeOnBack(own: Opened): void {
  opened = own
  enter()
}

// Loaded ahead of all features: those that follow the history hear nothing of a dialog's entry.
addEventListener('popstate', (event) => {
  const left = entered
  entered = isDialogEntry() ? location.href : undefined
  if (entered || left !== location.href) return
  event.stopImmediatePropagation()
  const open = $('.modal.show').get()
  const last = open.pop()
  // No dialog is open any more: the customer wants to leave the page.
  if (!last) return opened?.isOpen() ? opened.close() : history.back()
  const stays = hasToStay(last)
  if (!stays) $(last).modal('hide')
  if (stays || open.length || opened?.isOpen()) enter()
})
