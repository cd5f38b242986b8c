import { escapeMarkup, textOf } from '../../../../core/markup'
import { vimo } from '../../../../core/vimo'
import type { ChangeAnswer } from '../../protocol'

interface Refusal extends Partial<ChangeAnswer> {
  /** What the mail server has said. */
  detail?: string
}

/** Why the server hasn't changed something, as markup. `path` gives the locale path of one of the dialog's own texts. */
export function refusalOf(
  path: (text: string) => string,
  { message = '', missing_fields = [], detail }: Refusal,
): string {
  const own = path(`results.error.messages.${message}`)
  const isKnown = /^\w+$/.test(message) && vimo.functions.language.getLocale(own)
  const reason = textOf(isKnown ? own : 'account.saving.refused')
  const said = detail ? ` <small><i>${escapeMarkup(detail)}</i></small>` : ''
  const missing = missing_fields
    .filter((field) => /^\w+$/.test(field))
    .map((field) => `<li><b>${textOf(path(field))}</b></li>`)
  const list = missing.length ? `<ul>${missing.join('')}</ul>` : ''
  return `<div class="verificationFailed"><h4>${textOf('account.changeEmail.results.error.label')}.</h4>${reason}${said}${list}</div>`
}
