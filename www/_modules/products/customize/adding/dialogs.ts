import { $ } from '../../../../core/dom'

/** Milliseconds after which a dialog counts as closed, even if the UI kit hasn't said so. */
const patience = 1000

/** Closes a dialog and takes it off the page, unless nobody may close it, as with the cover of a downtime. */
export async function close(dialog: HTMLElement): Promise<void> {
  // One that is closing already is out of sight before it is closed: only then does the keyboard go back to the page.
  if (dialog.getClientRects().length || dialog.style.display === 'none')
    await new Promise((resolve) => {
      $(dialog).one('hidden.bs.modal', resolve)
      $(dialog).modal('hide')
      setTimeout(resolve, patience)
    })
  if (!dialog.matches('.show')) dialog.remove()
}
