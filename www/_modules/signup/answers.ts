import { forVisitor } from '../../core/customer'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { escapeMarkup, icon, textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import type { MessageOf } from '../../core/protocol'
import { routed } from '../../core/routed'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { alertOf } from '../signin/markup'
import { signinAnswered } from '../signin/underWay'
import type { GuestAnswer, SignUpAnswer } from './protocol'

const routeEvent: (message: MessageOf<'signup'>) => void = routed<'signup'>({
  signup(datas) {
    // Without an answer, the server may still open the account.
    if (datas.code !== 'noAnswer') signinAnswered()
    if (datas.result === 'success') welcome()
    else refuse(datas)
  },
  registerGuest(_datas, message) {
    vimo.modules.signup.registerGuest.received_infos(message)
  },
})

/** What a new customer sees until the server has sent his record, which leads him on. */
const waitingPage = screen({
  elsewhere() {
    if (isFilled(vimo.datas.user)) return false
    vimo.modules.system.showAgain()
    return true
  },
  isReady: () => false,
  isPartial: true,
  markup: () => alertOf('warning', 'signup.result.late'),
  // The record may have got lost. Over a new connection the server tells it anew.
  bind: () => void (vimo.socket?.connected && vimo._socket.renew()),
})

/** The account is open: the customer goes on as soon as the server has sent his record. */
function welcome(): void {
  const { datas, modules } = vimo
  modules.signin.becomeCustomer()
  datas.user = { ...(datas.user?.type === 'guest' ? {} : datas.user), isNew: true }
  waitingPage()
  const isHere = (): boolean => !!datas.user?.id && !!(datas.user.firstname || datas.user.name)
  const goOn = forVisitor(() => {
    const message = { action: 'signup', datas: { result: 'success', user: datas.user! } }
    // Whoever looks at something else by now isn't taken away from there.
    const next = waitingPage.isOpen() ? (datas.pageAfterSignin ?? '#!/cart/selectAddress') : ''
    modules.signin.signinSuccess(message, next)
  })
  until(isHere, { every: 100 }, goOn)
  vimo.stats.track.signup()
}

const reasons = 'signup.result.error'

/** Says why there is no account, and gives the form back. */
function refuse({ code, emailCheckCode, mxCheckErrorDetail }: SignUpAnswer): void {
  const paths = [code, code === 'emailCheck' && emailCheckCode && `emailCheck.${emailCheckCode}`]
  const known = paths.filter((path) => path && vimo.functions.language.getLocale(`${reasons}.${path}`))
  const detail = mxCheckErrorDetail ? `<p>${escapeMarkup(mxCheckErrorDetail)}</p>` : ''
  const text = known.map((path) => `<p>${textOf(`${reasons}.${path}`)}</p>`).join('')
  const form = $('.newCustomerForm')
  vimo.layout.outContent(
    form.find('.newCustSignUpFormResult'),
    `<div class="alert alert-danger" role="alert"><h4>${icon('warning')} ${textOf(`${reasons}.title`)}</h4>${text}${detail}</div>`,
  )
  form.find('input, select, button').prop('disabled', false)
  vimo.scrollTo(form.find('.newCustSignUpFormResult'), 300)
  // The answer to his first try may have got lost: he has his account.
  if (code === 'existing_user') vimo.modules.signin.existingUserSigninModal(form)
}

/** The form in which a guest asks for an account once he has ordered. */
const registerGuest = {
  received_infos({ datas }: { datas: GuestAnswer }): void {
    const form = $('#registerGuest')
    const say = (markup: string): void => vimo.layout.outContent(form.find('.registerGuestResult'), markup)
    const { result, user } = datas
    if (result === 'error') {
      const email = form.find('[name="registerGuest.email"]')
      vimo.unblockUI(form)
      // The answer to his first try may have got lost: the account is his.
      if (email.val() && email.val() === form.data('unanswered')) {
        form.find('.registerGuestResult').empty()
        return vimo.modules.signin.existingUserSigninModal(form)
      }
      vimo.forms.status.set(email, 'error')
      return say(alertOf('danger', 'signin.boxes.newcust.mailexists'))
    }
    if (!user) {
      say(`<div class="guestErrorOccured">${alertOf('danger', 'signin.boxes.newcust.errorOccured')}</div>`)
      return vimo.unblockUI(form)
    }
    const goOn = forVisitor(() => {
      say(alertOf('success', 'signin.result.success'))
      const record = { ...user, cards: {}, loyaltyCards: {} }
      vimo.modules.signin.signinSuccess({ action: 'registerGuest', datas: { user: record } }, '#!/account')
    })
    until(() => vimo.datas.user?.stats, { every: 100, limit: 3000 }, goOn, goOn)
  },
}

join(vimo.modules.signup, { registerGuest, routeEvent })

declare module '../../core/vimo' {
  interface SignupModules {
    registerGuest: typeof registerGuest
    routeEvent: typeof routeEvent
  }
}
