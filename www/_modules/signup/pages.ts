/*
 * Draws the page where a guest opens an account and the one that thanks a new customer and offers
 * to add addresses, and joins createAccount and load to the signup module. The guest page is built
 * from the same newcomer template as the box on other pages, then bound and filled from what the
 * cart knows of the guest. Importing the newcomers and the templates first matters, since the page
 * calls their bindings and markup.
 */
import { hasAccount } from '../../core/customer'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { redirect } from '../../core/redirect'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import './newcomers'
import '../signin/template'
import './answers'

/** The page on which a guest opens an account. */
const guestPage = screen({
  title: () => textOf('signin.boxes.newcust.title'),
  // He may have his account already: only the answer to his form got lost.
  elsewhere: () => hasAccount() && '#!/cart/selectAddress',
  isReady: () => vimo.datas.countries,
  isPartial: true,
  markup: () =>
    `<section class="newCustomerBox isOpen guestSignupPage">${render('emailCheck_box', () => template.signin.newUser(), { isPage: true })}</section>`,
  bind(page) {
    const { signin } = vimo.modules
    signin.bindEmailCheck()
    // The address check is bound by the call above; this one binds the sign-up form, within this
    // page alone.
    signin.bindSignupForm(page)
    const { signup } = vimo.datas.cart.guestInfos ?? {}
    // Without guest details in the cart each field is simply emptied.
    for (const name of ['firstname', 'lastname', 'phone', 'email'] as const)
      page.find(`[name="signup.${name}"]`).val(signup?.[name] ?? '')
    page
      .find('[name="signin.emailcheck.email"]')
      .val(signup?.email ?? '')
      .trigger('focus')
  },
})

function createAccount(): void {
  // Setting the hash to the value it has fires no hashchange, so on the guest page itself the page
  // is drawn directly. The test is for the beginning, so a hash with more behind it counts too.
  if (location.hash.startsWith('#!/guestSignup')) guestPage()
  else location.hash = '#!/guestSignup'
}

const address = (): string => /* html */ `
<section class="signupDone">
  <div class="alert alert-success" role="status">${icon('check')} ${textOf('signup.result.success.title')}</div>
  <p vimo-lang="signup.result.success.msg"></p>
  <button type="button" class="btn btn-primary btn-lg addAddresses">${icon('home')} ${textOf('account.addresses.list.addBtn')}</button>
  <a class="btn btn-default btn-lg goHome" href="#!/home">${textOf('forms.wizard.continue')}</a>
</section>`
addTemplates('signup', { load: { address } })

const addressPage = screen({
  title: () => textOf('signup.result.success.title'),
  markup: () => render('loadAddresses', () => template.signup.load.address(), {}),
  bind: (page) => void page.on('click', '.addAddresses', () => vimo.modules.account.addresses.add.init()),
})

/** The way to sign up. "address" invites a new customer to say where he lives. */
function load(action?: string): void {
  if (action === 'address') return addressPage()
  // Set before the redirect, so that it is in place when the sign-in page gets ready. Any action
  // other than address ends up here, a missing one as well.
  vimo.modules.system.onHashChangeDomReady = () => vimo.modules.home.mobileBtnsClick('newCustomerBox', true)
  vimo.log('signup.load; goto #!/signin')
  redirect('#!/signin')
}

join(vimo.modules.signup, { createAccount, load })

declare module '../../core/templates' {
  interface TemplateTree {
    signup: { load: { address: typeof address } }
  }
}
declare module '../../core/vimo' {
  interface SignupModules {
    createAccount: typeof createAccount
    load: typeof load
  }
}
