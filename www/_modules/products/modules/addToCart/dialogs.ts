import { $ } from '../../../../core/dom'

/** One that doesn't say that it has closed is taken for closed after so many milliseconds. */
const patience = 1000

/** Closes a dialog, also one that is only just opening: the kit passes over that. */
export function hide(dialog: JQuery): void {
  dialog.modal('hide')
  dialog.filter('.show').one('shown.bs.modal', ({ currentTarget }) => void $(currentTarget).modal('hide'))
}

/** Closes a dialog and takes it off the page. */
export async function close(dialog: HTMLElement): Promise<void> {
  if (dialog.getClientRects().length)
    await new Promise((resolve) => {
      $(dialog).one('hidden.bs.modal', resolve)
      hide($(dialog))
      setTimeout(resolve, patience)
    })
  dialog.remove()
}
