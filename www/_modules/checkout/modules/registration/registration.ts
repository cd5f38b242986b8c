import { forVisitor, hasAccount } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { request } from '../../../../core/request'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { leastPassword } from '../../../account/fcts'
import { detailsOf, type GuestDetails } from '../../../signin/details'
import { alertOf } from '../../../signin/markup'
import { travel } from '../journey/journey'
import { fitLine, show } from '../results/timeline'
import './template'

/** Milliseconds that the server may take to open an account. */
const patience = 20_000

function guestKnown(): GuestDetails | undefined {
  const { cart, user } = vimo.datas
  return cart.guestInfos?.signup ?? (user?.type === 'guest' ? detailsOf(user) : undefined)
}

/** Offers an account to a guest whose order has ended; false when it wasn't a guest's, and at a kiosk that takes nobody on. */
function suggestSignup(): boolean {
  const guest = guestKnown()
  if (!guest || isOn(vimo.cfg.kiosk?.login?.signup?.disabled)) return false
  const offer = show($('.guestCheckout_suggestSignUp'))
  offer.children('.panel-body').show()
  offer.find('[name="registerGuest.id"]').val(vimo.datas.user?.id ?? '')
  offer.find('[name="registerGuest.email"]').val(guest.email ?? '')
  signUp.bindForm()
  fitLine()
  return true
}

const signUp = {
  bindForm(): void {
    const { guestAddress } = vimo.datas.cart
    const form = $('#registerGuest')
    const result = form.find('.registerGuestResult')
    vimo.forms.onSubmit(form, {
      rules: { 'registerGuest.password': { required: true, minLength: leastPassword } },
      submit(_form, values) {
        const { email, password } = values.registerGuest as { email: string; password: string }
        const { firstname, lastname, phone } = guestKnown() ?? {}
        const registration = {
          email,
          firstname,
          lastname,
          phone,
          password,
          language: vimo.cfg.language,
          debug: { user: vimo.datas.user },
          ...(guestAddress && { address: { id: guestAddress.id, phone } }),
        }
        const fail = (path: string): void => vimo.layout.outContent(result, alertOf('danger', path))
        if (!request('signup/registerGuest', registration, undefined, 'once'))
          return fail('checkout.process.alerts.errorTypes.offline')
        vimo.blockUI({ target: form })
        // The answer goes to the sign-up module, which uncovers the form or leads on.
        const isAnswered = (): boolean => !form.is('.blockUIEnabled')
        const giveUp = (): void => {
          // Only the answer may have got lost: his record says that he has his account.
          const datas = { result: 'success', user: vimo.datas.user! }
          if (hasAccount()) return vimo.modules.signup.registerGuest.received_infos({ datas })
          vimo.unblockUI(form)
          form.data('unanswered', email)
          fail('signin.result.error.noAnswer')
        }
        until(isAnswered, { every: 500, route: location.hash, limit: patience }, () => {}, giveUp)
      },
    })
    form
      .off('.registration')
      .on('input.registration', '[name="registerGuest.email"]', ({ target }) => {
        vimo.forms.status.clear(target)
        result.empty()
      })
      .on('click.registration', '.viewConditions, .viewTerms', (event) => {
        event.preventDefault()
        vimo.modules.signin.legal.conditions()
      })
    const offer = form.closest('.registration')
    offer.off('.registration').on('click.registration', '.showAdvantages', ({ currentTarget }) => {
      const isShown = offer.toggleClass('withAdvantages').hasClass('withAdvantages')
      $(currentTarget).attr('aria-expanded', String(isShown))
      fitLine()
    })
  },
}

/** Ends what the page does for an order, so that the next one can leave. Nobody is signed out but at a kiosk. */
function logout(
  redirects: boolean = isOn(vimo.datas.options.menu?.checkout?.completed?.returnToHome?.enabled) || clearsSession(),
): void {
  travel({ type: 'release' })
  if (!redirects) return
  const goHome = (): void => {
    vimo.log('L', 'Order completed, goto home')
    location.hash = '#!/home'
  }
  const signOut = (): void => {
    vimo.log('L', 'Order completed, clearSessionOnCompleted : signing out')
    vimo.modules.sessions.inactivityTimer._do(true)
  }
  // The next customer may have begun by then.
  if (clearsSession()) setTimeout(forVisitor(signOut), 600)
  else setTimeout(forVisitor(goHome), 500)
}

/** The next customer of the kiosk is somebody else. */
export const clearsSession = (): boolean => isOn(vimo.cfg.kiosk?.modules?.checkout?.clearSessionOnCompleted)

join(vimo.modules.checkout, { suggestSignup, signUp, logout })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    suggestSignup: typeof suggestSignup
    signUp: typeof signUp
    logout: typeof logout
  }
}
