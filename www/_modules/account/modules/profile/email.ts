import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { icon, textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import type { CustomerRecord } from '../../../../core/records'
import { slideUp } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { receive } from '../../messages'
import { type EmailState, emailState } from './fcts'

/** Milliseconds for which good news stays. */
const readingTime = 5000

type View = Partial<CustomerRecord> & {
  /** Some views hold the customer's record here. */
  user?: Partial<CustomerRecord>
  /** The address has just been verified: the customer is told. */
  showAlerts?: boolean
}

const notices = (): JQuery => $('#systemMessages .email-state')
const labels = (): JQuery => $('.email-state').not(notices())

const showLabel = (state: EmailState): void => {
  labels().attr('hidden', '')
  if (state) labels().filter(`.email-state-${state}`).removeAttr('hidden')
}

/** Says above the page what has become of the customer's address. */
function notify(state: 'invalid' | 'verified', kind: string, content: string): JQuery {
  const cls = `message message-${kind} staticMsg email-state email-state-${state}`
  vimo.layout.outContent('#systemMessages', `<div class="${cls}" role="status">${content}</div>`, 1)
  return notices()
}

const validateEmailAddress = {
  /** Has the server verify the customer's address. */
  async _init(): Promise<void> {
    vimo.log('I', 'account.validateEmailAddress')
    showLabel('checking')
    const datas = await ask('account/validateEmailAddress', undefined)
    if (datas) return validateEmailAddress.answer({ module: 'account', action: 'validateEmailAddress', datas })
    vimo.toastr('warning', textOf('account.changeEmail.late'))
    validateEmailAddress.display()
  },

  answer: receive,

  /** Shows the state of the customer's address beside it, and above the page what he has to know. */
  display(view: View = vimo.datas.user ?? {}): void {
    notices().remove()
    const bounced = view.bounced ?? view.user?.bounced
    const state = emailState({ ...view, bounced })
    showLabel(state)
    if (state === 'invalid' && bounced?.status?.id)
      notify(
        state,
        'danger message-clickable',
        `${icon('warning')} <button type="button" class="btn btn-link" vimo-lang="account.email.status.invalid.long"></button>`,
      ).on('click', () => vimo.modules.account.options.changeEmail._init())
    if (state === 'verified' && view.showAlerts) {
      const notice = notify(state, 'success', `${icon('check')} ${textOf('account.email.status.verified.long')}`)
      setTimeout(() => void slideUp(notice, 600).then(() => notice.remove()), readingTime)
    }
  },
}

onCustomerLeaves(() => notices().remove())

join(vimo.modules.account, { validateEmailAddress })

declare module '../../../../core/vimo' {
  interface AccountModules {
    /** The state of the customer's e-mail address. */
    validateEmailAddress: typeof validateEmailAddress
  }
}
