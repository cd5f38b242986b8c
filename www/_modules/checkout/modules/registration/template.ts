/*
 * Builds the panel that offers an account to a guest after his order. The panel takes its form and
 * its list of advantages from the shared template registry, so they have to be registered before
 * it is rendered. It starts hidden; the registration module shows it, fills in the id and the
 * address, and binds the form.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const own = (path: string): string => `signin.guestCheckout_register.${path}`
/**
 * Paths below "why": 'list.promos' ends up as 'signin.guestCheckout_register.why.list.promos'.
 */
const benefits = ['list.account.orderHistory', 'list.account.favorites', 'list.promos', 'list._onlyOne', 'list._more']

const guestCheckout = {
  /** Offers an account to a guest whose order has ended: what he has told of himself is there already. */
  suggestSignUp: (): string =>
    template.checkout.results.submit._article({
      cls: 'primary guestCheckout_suggestSignUp hidden',
      arrow: false,
      title: own('title'),
      body: /* html */ `
<div class="registration">
  <button type="button" class="btn btn-link showAdvantages" aria-expanded="false">${textOf(own('why.link'))}</button>
  ${template.checkout.guestCheckout.form()}
  ${template.checkout.guestCheckout.advantages()}
</div>`,
    }),

  // The id and the field names are what the registration module looks for: it finds the form by
  // '#registerGuest' and reads the submitted values under 'registerGuest'. Renaming one here
  // breaks it there.
  form: (): string =>
    template.formBuilder({
      id: 'registerGuest',
      fields: [
        { type: 'hidden', name: 'registerGuest.id' },
        {
          type: 'email',
          name: 'registerGuest.email',
          locale: 'signin.boxes.existcust.fields.email',
          attr: 'autocomplete="email"',
          required: true,
        },
        {
          type: 'password',
          name: 'registerGuest.password',
          locale: 'signin.boxes.existcust.fields.password',
          attr: 'autocomplete="new-password"',
          required: true,
        },
      ],
      footer: `<p class="terms">${textOf('signin.termsCheck')}</p>`,
      button: { label: 'signin.boxes.newcust.title', icon: { cls: 'user' }, block: true },
    }),

  // Has to stay inside '.registration', whose class 'withAdvantages' the button toggles.
  advantages: (): string => /* html */ `
<div class="advantages">
  <h3>${textOf(own('why.title'))}</h3>
  <ul>${benefits.map((benefit) => `<li>${icon('check')} ${textOf(own(`why.${benefit}`))}</li>`).join('')}</ul>
</div>`,
}
addTemplates('checkout', { guestCheckout })

declare module '../../../../core/templates' {
  interface CheckoutTemplates {
    guestCheckout: typeof guestCheckout
  }
}
