/*
 * Builds the markup of the sign-in page as strings, in two stages. Calling a template resolves its
 * `${…}` parts at once, while the `{{…}}` sections stay in the string until it is rendered with
 * data such as `noSignup` or `guestCheckout`. The pieces reach each other through
 * `template.signin` and not directly, so `addTemplates` must have run before one that nests others
 * is called. `layout` is the outermost piece and draws in the rest.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { boxButton, wideButton as button, field } from './markup'

const boxes = 'signin.boxes'

const existing = {
  // The form's class and field names are also selectors: `dbReturn` in social.ts finds them to
  // fill in the address and focus the password. `{{field}}` stays in `wrapField` as a placeholder,
  // and `type="button"` keeps the reset link from submitting the form.
  signinform: (): string =>
    template.formBuilder({
      wrapId: 'existingCustomerSigninForm',
      cls: 'existingCustomerSigninForm',
      fields: [
        // A mask would have to be fetched before the first screen is there.
        field({ type: 'email', name: 'signin.email', locale: `${boxes}.existcust.fields.email`, mask: '' }),
        field({
          type: 'password',
          name: 'signin.password',
          locale: `${boxes}.existcust.fields.password`,
          wrapField: `{{field}}<button type="button" class="btn btn-link resetPassword">${textOf(`${boxes}.existcust.passwordReset.label`)}</button>`,
        }),
      ],
      button: { label: `${boxes}.existcust.submitbtn.label`, icon: { cls: 'sign-in' }, cls: 'btn-lg', block: true },
    }),

  loginform: (): string => /* html */ `
<h2 vimo-lang="${boxes}.existcust.title"></h2>
<p vimo-lang="${boxes}.existcust.subtitle"></p>
${template.signin.signinform()}`,

  // Kept apart from its box because the small-window menu shows it directly when `noSignup` is
  // set. The page then holds the form twice, so a lookup by class has to narrow to the visible
  // one.
  existingClientInner: (): string => `<div class="existingClientInner">${template.signin.loginform()}</div>`,

  existingClient: ({ cls = '' } = {}): string => /* html */ `
<section class="existingCustomerBox hidden-xs hidden-sm ${cls}">
  ${template.signin.backbtn()}
  ${template.signin.existingClientInner()}
</section>`,
}

const social = {
  facebook: (): string => button('btn-default facebookLogin', 'facebook', 'signin.social.facebook'),
  all: (): string => `<div class="socialMediaLogin">${template.signin.social.facebook()}</div>`,
}

const page = {
  backbtn: (): string =>
    `<button type="button" class="btn btn-link mobileBtnsClick visible-xs visible-sm">${icon('chevron-left')} ${textOf('system.nav.back')}</button>`,
  or: (): string => `<div class="hrOr">${textOf('signin.ou')}</div>`,
  guestCheckout: (): string =>
    `<div class="socialMediaLogin">${button('btn-primary guestLogin', 'shopping-bag', 'signin.guestCheckout')}</div>`,

  /** The choice with which a small window begins. */
  mobileSigninMenu: (): string => /* html */ `
<div class="mobileSigninMenu visible-xs visible-sm">
  {{^isWelcome}}<div class="logo" data-force-main="true"></div>{{/isWelcome}}
  {{#guestCheckout}}${template.signin.guestCheckout()}{{/guestCheckout}}
  {{#noSignup}}${template.signin.existingClientInner()}{{/noSignup}}
  {{^noSignup}}
  ${boxButton('btn-default', 'key', 'home.boxes.existcust.title', 'existingCustomerBox')}
  ${boxButton('btn-default', 'user-plus', `${boxes}.newcust.title`, 'newCustomerBox')}
  {{/noSignup}}
  {{#hasSocial}}${template.signin.social.all()}{{/hasSocial}}
</div>`,

  // With `noSignup` true, the new-customer box and the signup item drop out, and the menu shows
  // the sign-in form instead of its two box buttons. `signUp` in social.ts polls for `.signinPage`
  // before it fills in anything, so that class must stay on the outer element.
  layout: (): string => /* html */ `
<div class="signinPage">
  {{#isWelcome}}${template.home.welcome()}{{/isWelcome}}
  {{#lacksAddress}}<p class="alert alert-info" role="status">${icon('map-marker')} ${textOf('signin.whereTo')}</p>{{/lacksAddress}}
  ${template.signin.mobileSigninMenu()}
  <div class="signinHeightWrapper">
    <div class="signinLeft">
      {{^noSignup}}
      <section class="newCustomerBox hidden-xs hidden-sm">${template.signin.backbtn()}<div class="newUserPlace"></div></section>
      {{/noSignup}}
      ${template.signin.existingClient()}
    </div>
    <div class="signinRightButtons hidden-xs hidden-sm">
      <ul class="signinActionButtons">
        <li data-action="guestLogin">{{#guestCheckout}}${template.signin.guestCheckout()}{{/guestCheckout}}</li>
        <li data-action="signin">${button('btn-default showSignin', 'key', 'home.boxes.existcust.title')}</li>
        {{^noSignup}}<li data-action="signup">${button('btn-default showSignup', 'user-plus', `${boxes}.newcust.title`)}</li>{{/noSignup}}
      </ul>
      {{#hasSocial}}${template.signin.social.all()}{{/hasSocial}}
    </div>
  </div>
</div>`,
}

const signin = { ...existing, ...page, social }
addTemplates('signin', signin)

declare module '../../core/templates' {
  interface TemplateTree {
    signin: SigninTemplates
  }
  // Derived from the object itself, so a new template is typed without an entry here. The explicit
  // `string` return types keep this from becoming circular, as the bodies refer to
  // `template.signin`.
  interface SigninTemplates extends SigninPage {}
}
type SigninPage = typeof signin
