import { forVisitor } from '../../core/customer'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { request } from '../../core/request'
import { type SocialProfile, signInAt } from '../../core/social'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { openSignupForm } from '../signup/form'
import type { SocialAnswer } from './protocol'

/** Milliseconds for which the way on waits for the customer's record or for the page. */
const patience = 5000

const facebook = {
  /** Lets a visitor sign in with his account at the network. */
  async login(): Promise<void> {
    const goOn = forVisitor(({ profile, token }: Awaited<ReturnType<typeof signInAt>>) => {
      vimo.datas.facebook = profile
      facebook.db(profile, token)
    })
    try {
      goOn(await signInAt('facebook'))
    } catch (error) {
      // He may have given up at the network's page.
      vimo.log('W', `social.facebook.login() error: ${(error as Error)?.message ?? ''}`)
    }
  },

  /** Asks the ordering server who he is. */
  db(profile: SocialProfile, token: string): void {
    const { email, first_name: fname, last_name: lname } = profile
    request('signin/facebookLogin', { email, fname, lname, token, facebook: vimo.datas.facebook ?? profile })
  },

  dbReturn({ datas }: { datas: SocialAnswer }): void {
    if (datas.result === 'not_found') return signUp()
    if (datas.facebook) return goOn()
    vimo.log('I', 'Existing user returning.')
    vimo.modules.home.mobileBtnsClick('existingCustomerBox')
    const forms = $('.existingCustomerSigninForm:visible')
    forms.find('[name="signin.email"]').val(datas.email ?? '')
    vimo.layout.outContent(
      forms.find('.existingCustomerSigninFormResult'),
      `<div class="alert alert-info" role="status">${textOf('signin.social.enterPassword')}</div>`,
    )
    forms.find('[name="signin.password"]').trigger('focus')
  },
}

/** The network's account is linked to a customer, whose record is on its way. */
function goOn(): void {
  const { pageAfterSignin } = vimo.datas
  const go = (): void => {
    vimo.log('I', `Customer ${vimo.datas.user?.id} logged in with Facebook.`)
    if (pageAfterSignin) location.hash = pageAfterSignin
    else if (!vimo.modules.home.redirect()) location.hash = '#!/category/featured'
  }
  until(() => vimo.datas.user?.id, { every: 100, limit: patience }, forVisitor(go))
}

/** Nobody has an account with his address: he gets the sign-up form with what the network has told. */
function signUp(): void {
  if (location.hash !== '#!/signin') {
    vimo.log('signin.social; goto #!/signin')
    location.hash = '#!/signin'
  }
  until(() => $('.signinPage').length, { every: 100, limit: patience }, forVisitor(fill))
}

async function fill(): Promise<void> {
  const { home, signin } = vimo.modules
  const { birthday = '', email, first_name = '', last_name = '' } = vimo.datas.facebook ?? {}
  await signin.bindEmailCheck()
  home.mobileBtnsClick('newCustomerBox')
  openSignupForm(email ?? '')
  const form = $('.newCustomerForm')
  const field = (name: string): JQuery => form.find(`[name="signup.${name}"]`)
  field('email').prop('readonly', Boolean(email))
  field('birthdate').val(birthday)
  field('firstname').val(first_name)
  field('lastname').val(last_name)
  field(first_name ? (last_name ? 'phone' : 'lastname') : 'firstname').trigger('focus')
}

join(vimo.modules.signin, { social: { facebook } })

declare module '../../core/vimo' {
  interface SigninModules {
    social: { facebook: typeof facebook }
  }
}
