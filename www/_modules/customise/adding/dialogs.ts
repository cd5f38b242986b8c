import { $ } from '../../../core/dom'

/** Milliseconds after which a dialog counts as closed, even if the UI kit hasn't said so. */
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
