/*
 * Holds the markup for newcomers: the address check, the sign-up form, the box that joins the two,
 * and the dialog asking for a known customer's password. Importing it registers them under signin,
 * so modules that draw them import it for that effect. Names, ids and classes in the markup are
 * what the scripts of this folder search for, and must be changed on both sides together.
 * Conditions in double braces are left in the text and settled when a template is rendered with
 * its view.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { leastPassword } from '../account/fcts'
import { field } from '../signin/markup'

/**
 * Start of the locale paths below; with newcust.title behind it, it gives
 * signin.boxes.newcust.title.
 */
const boxes = 'signin.boxes'

/** A guest on a page where he can't sign up is asked for none of these. */
const ofAccount = { grpCls: '{{#guestCheckout}}{{#isGuest}}grp-guestCheckout_option{{/isGuest}}{{/guestCheckout}}' }

/** Leads a newcomer who turns out to have an account to where he signs in. */
export const toSignin = `<a class="btn btn-link showSignin" href="#!/signin">${textOf('home.boxes.existcust.title')}</a>`

/**
 * The entries are functions, so newUser reaches the other two through the shared template tree
 * only when it is drawn, after they have been registered at the end.
 */
const signup = {
  // The two alerts have different uses. The one with mailexists has its text and sign-in link from
  // the start and is merely shown; the one with mailerror is empty until a complaint is written
  // into it. Both are hidden again before the next check.
  newCustSignUpEmailCheck: (): string =>
    template.formBuilder({
      id: 'newCustSignUpEmailCheck',
      note: textOf(`${boxes}.newcust.subtitle`),
      footer: /* html */ `
<div class="alert alert-danger mailexists mnotex" role="alert">${icon('warning')} ${textOf(`${boxes}.newcust.mailexists`)}
  ${toSignin}</div>
<div class="alert alert-danger mailerror mnotex" role="alert"></div>`,
      fields: [field({ type: 'email', name: 'signin.emailcheck.email', locale: `${boxes}.newcust.fields.email` })],
      button: {
        label: `${boxes}.newcust.submitbtn.label`,
        icon: { cls: 'search' },
        cls: 'btn-lg signUpSubmit',
        block: true,
      },
    }),

  // The class newCustomerForm is how the form is found for binding, and the prefix signup. gathers
  // the fields into the object that gets sent. The countries start as an empty list and are filled
  // in by script. Neither number is marked as required, because one of the two is enough and that
  // rule is set when the form is bound. Fields with ofAccount get the class
  // grp-guestCheckout_option only if guestCheckout and isGuest both hold.
  newCustSignUpForm: (): string =>
    template.formBuilder({
      id: 'newCustSignUpForm',
      cls: 'newCustomerForm',
      fields: [
        { type: 'hidden', name: 'signup.createAccount', value: '1' },
        { type: 'hidden', name: 'signup.birthdate' },
        [
          field({ type: 'text', name: 'signup.firstname', locale: 'signup.fields.firstname' }),
          field({ type: 'text', name: 'signup.lastname', locale: 'signup.fields.lastname' }),
        ],
        field({ type: 'select', name: 'signup.country', locale: 'signup.country', value: 'CA', values: [] }),
        [
          field({ type: 'phone', name: 'signup.phone', locale: 'signup.fields.phone', required: false }),
          field({ type: 'mobile', name: 'signup.mobile', locale: 'signup.fields.mobile', required: false }),
        ],
        field({ type: 'email', name: 'signup.email', locale: 'signup.fields.email', ...ofAccount }),
        field({
          type: 'password',
          name: 'signup.password',
          locale: 'signup.fields.password',
          ...ofAccount,
          minLength: leastPassword,
          strengthInfo: { cls: 'signup-fields-password-strength' },
        }),
        {
          type: 'yesno',
          name: 'signup.optin',
          locale: 'signup.fields.optin',
          value: '0',
          values: [
            { value: '1', label: 'system.yes' },
            { value: '0', label: 'system.no' },
          ],
          ...ofAccount,
        },
      ],
      footer: `<p class="termsCheck">${textOf('signin.termsCheck')}</p>`,
      button: { label: `${boxes}.newcust.signUpBtn.label`, icon: { cls: 'sign-in' }, cls: 'btn-lg', block: true },
    }),

  /** Where a newcomer says who he is. */
  newUser: (): string => /* html */ `
{{#isPage}}<div class="spacer"></div>{{/isPage}}
<div class="newUserBoxWrapper">
  <h2 vimo-lang="${boxes}.newcust.title"></h2>
  ${template.signin.newCustSignUpEmailCheck()}
  ${template.signin.newCustSignUpForm()}
</div>`,
}
/** The question for the password of an address that is known. */
const existingUserSigninModal = (): string =>
  vimo.layout.modal({
    id: 'existingUserSigninModal',
    close: false,
    footer: false,
    title: `${icon('user')} ${textOf('signin.existingUserSigninModal.title')}`,
    body: /* html */ `
<p vimo-lang="signin.existingUserSigninModal.info"></p>
<form method="post" action="nobots.html">
  <div class="existingUserSigninResult"></div>
  <div class="form-group">
    <label class="control-label" vimo-lang="signin.boxes.newcust.fields.email.label"></label>
    <input type="email" class="form-control" name="signin.email" readonly autocomplete="username">
  </div>
  <div class="form-group">
    <label class="control-label" vimo-lang="signin.existingUserSigninModal.enterPass"></label>
    <input type="password" class="form-control" name="signin.password" minlength="6" required autocomplete="current-password" vimo-lang="signin.existingUserSigninModal.enterPass">
  </div>
  <button class="btn btn-primary btn-lg btn-block signin">${icon('sign-in')} ${textOf('signin.existingUserSigninModal.signin')}</button>
  <button type="button" class="btn btn-default btn-lg btn-block useAnotherEmail">${textOf('signin.existingUserSigninModal.useAnotherEmail')}</button>
</form>`,
  })

/**
 * The dialog is kept out of signup above but is registered with it. In its form the address is
 * readonly yet present, with autocomplete username, so that a password manager can match the
 * password to it. The button for another address has the type button, as it would otherwise send
 * the form.
 */
const newcomers = { ...signup, existingUserSigninModal }
addTemplates('signin', newcomers)

declare module '../../core/templates' {
  // Taken from the value itself, so a template added above is known to the type of the tree
  // without a second entry.
  interface SigninTemplates extends Newcomers {}
}
/**
 * An interface can extend a named type but not a typeof expression, hence this alias.
 */
type Newcomers = typeof newcomers
