import { textOf } from '../../core/markup'
import { type AnswerTo, ask, refused } from '../../core/page/ask'
import type { DatasOf, Requests } from '../../core/protocol'
import { callBacks, type Id } from '../../core/socket/callbacks'
import { isKiosk, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'

/** Milliseconds that a payment service may take for each of its steps. */
const patience = 45_000

/** The customer has changed his account: other tabs ask for it anew as soon as he looks at them. */
export const tellOtherTabs = (): void =>
  void (isKiosk() || vimo.storage.setItem(storeKey('account.changedAt'), String(Date.now())))

type Kind = 'success' | 'warning' | 'error'

/** Says in the dialog how something ended, or over the page when the customer has closed it meanwhile. */
export function say(place: JQuery, kind: Kind, markup: string): void {
  if (!place[0]?.isConnected) return void vimo.toastr(kind, markup)
  const look = kind === 'error' ? 'danger' : kind
  vimo.layout.outContent(place, `<div class="alert alert-${look}" role="alert">${markup}</div>`)
  place[0].scrollIntoView({ block: 'nearest' })
}

/** Covers a dialog while its customer waits. Returns what uncovers it. */
export function coverDialog(dialog: JQuery, message: string): () => void {
  const cover = dialog.find('.modal-content')
  // What lies under the cover is out of reach for the keyboard too.
  const parts = dialog.find('.modal-body, .modal-footer').prop('inert', true)
  vimo.blockUI({ target: cover, message: textOf(message) })
  return () => {
    vimo.unblockUI(cover)
    parts.prop('inert', false)
    // Becoming inert took the focus, without which Escape does nothing.
    dialog[0]?.focus({ preventScroll: true })
  }
}

export interface Sending<Answer> {
  /** The dialog that asks. It is covered until the server has answered. */
  dialog: JQuery
  /** Where in the dialog it says that something went wrong. */
  place: JQuery
  /** Locale path of the text on the cover. */
  message: string
  /** Locale path of the warning when no answer comes: the server may have done it all the same. */
  unknown: string
  /** It has left: from here on the server may have done it. Its replies bear this id. */
  onSend?(id: Id): void
  isLast?(answer: Answer): boolean
  onProgress?(answer: Answer): void
}

/** Sends once what charges or creates something. Gives the server's last answer; without one, the dialog says so. */
export async function sendOnce<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name> | Promise<DatasOf<Name>>,
  { dialog, place, message, unknown, onSend, ...progress }: Sending<AnswerTo<Name>>,
): Promise<AnswerTo<Name> | undefined> {
  place.empty()
  const uncover = coverDialog(dialog, message)
  const content = await datas
  // Whoever has closed it before anything was sent has changed his mind.
  const isGivenUp = !dialog[0]?.isConnected
  const asked = isGivenUp ? refused : ask(name, content, { once: true, patience, ...(progress as object) })
  if (!isGivenUp) onSend?.(callBacks._latest!)
  const answer = await asked
  uncover()
  if (answer !== refused && answer !== undefined) return answer as AnswerTo<Name>
  const nothingSent = `account.charging.${isGivenUp ? 'givenUp' : 'offline'}`
  say(place, 'warning', textOf(answer === refused ? nothingSent : unknown))
  // Over a new connection the server tells all balances and cards anew.
  if (answer === undefined && vimo.socket?.connected) vimo._socket.renew()
  return undefined
}
