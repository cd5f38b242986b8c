import { $ } from '../../../core/dom'

/** One that doesn't say that it has closed is taken for closed after so many milliseconds. */
const patience = 1000

/** Closes a dialog and takes it off the page. */
export async function close(dialog: HTMLElement): Promise<void> {
  if (dialog.getClientRects().length)
    await new Promise((resolve) => {
      $(dialog).one('hidden.bs.modal', resolve)
      $(dialog).modal('hide')
      setTimeout(resolve, patience)
    })
  dialog.remove()
}
