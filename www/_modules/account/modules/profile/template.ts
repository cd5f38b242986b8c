/*
 * Holds the markup of the customer's own page and registers it under the account templates. It is
 * filled in two stages: the functions put in icons, locale texts and rows when they are called,
 * and the double-brace tags that remain are filled from the view when the page is rendered. Rows,
 * links, numbers and switches come from small helpers, and the panel of details is put together
 * from them. The classes are a contract with page.ts and email.ts, which find buttons, switches
 * and labels by them; renaming one here silently cuts off its handler.
 */
import '../../../../styles/ownPages.scss'
import '../../../../styles/profile.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

/**
 * The content goes in as markup, so values of the customer come as double-brace tags rather than
 * as text joined in here.
 */
const row = (label: string, content: string): string => /* html */ `
<tr><th scope="row">${textOf(label)}</th><td>${content}</td></tr>`

/**
 * The class is what page.ts binds the click to, such as changePassword. The label is a locale path
 * kept in an attribute, so the button itself is empty in this markup.
 */
const editLink = (cls: string, label = 'system.edit'): string =>
  `<button type="button" class="btn btn-link ${cls}" vimo-lang="${label}"></button>`

/**
 * Without a number the section is left out and the cell stays empty. Of three closing braces the
 * first ends the JavaScript hole and two belong to the tag: "mobile" gives an ordinary
 * double-brace tag for mobile. The number and its country go into attributes, not into the text.
 */
const phone = (field: string): string =>
  `{{#${field}}}<span vimo-lang-phone="{{${field}}}" vimo-phone-country="{{land}}"></span>{{/${field}}}`

/** The states of the customer's e-mail address, of which one shows. */
const emailStates = /* html */ `
<span class="emailValidationLabel">
  <button type="button" class="label label-warning email-state email-state-unverified validateEmailNow" hidden>${icon('warning')} ${textOf('account.email.status.unverified.short')}</button>
  <span class="label label-success email-state email-state-verified" hidden>${icon('check')} ${textOf('account.email.status.verified.short')}</span>
  <span class="label label-warning email-state email-state-checking" role="status" hidden>${icon('refresh')} ${textOf('account.email.status.checking.short')}</span>
  <button type="button" class="label label-danger email-state email-state-invalid changeEmail" hidden>${icon('warning')} ${textOf('account.email.status.invalid.short')}</button>
</span>`

/**
 * What one switch needs. The name must be the same word in the view and in the preferences of
 * page.ts, because turn() reads it back from the class; it may hold word characters only.
 */
interface Preference {
  /** Begins the classes of its two blocks, and names its value in the view. */
  name: string
  /**
   * Locale path used twice: as the heading of the row and as the accessible name of both buttons.
   */
  label: string
  /** Locale paths of the two states, and of what leads from each to the other. */
  on: string
  off: string
  /**
   * Stands on the button of the "on" block, since a click there switches off; turnOn stands in the
   * "off" block.
   */
  turnOff: string
  turnOn: string
}

/** A switch that is changed in place. */
function preference({ name, label, on, off, turnOff, turnOn }: Preference): string {
  // Both blocks are in the page and one is hidden. The "on" block is hidden where the value is
  // falsy, the "off" block where it is truthy: with newsletter false, newsletter_on is hidden and
  // newsletter_off shows. A click then only has to swap the attributes.
  const block = (state: 'on' | 'off', text: string, action: string): string => /* html */ `
<div class="preference ${name}_${state}"{{${state === 'on' ? '^' : '#'}${name}}} hidden{{/${name}}}>
  ${textOf(text)}
  <button type="button" class="btn btn-link" role="switch" aria-checked="${state === 'on'}" vimo-lang-aria-label="${label}"><i class="switchTrack" aria-hidden="true"></i> ${textOf(action)}</button>
</div>`
  // The blocks have to be siblings in one cell, as turn() looks for the other one beside the one
  // clicked.
  return row(label, block('on', on, turnOff) + block('off', off, turnOn))
}

/** Who the customer is, and what he wants to hear of. */
const accountInfos = (): string =>
  template.panel({
    cls: 'default userAccountInfos',
    header: /* html */ `
<h1 class="panel-title">${icon('cogs')} ${textOf('account.title')}</h1>
<button type="button" class="btn btn-default accountOptions">${icon('pencil')} ${textOf('account.options')}</button>`,
    body: /* html */ `
<table class="table"><tbody>
  <tr><th scope="row">${textOf('account.status.label')}</th><td class="accountStatus accountStatus_{{accountStatus}}">
    {{#status}}<span class="label label-{{kind}}"><i class="fa fa-{{sign}}" aria-hidden="true"></i> ${textOf('account.status.{{accountStatus}}')}</span>{{/status}}
    {{^status}}{{accountStatus}}{{/status}}
  </td></tr>
  ${row('account.firstname', '{{firstname}}')}
  ${row('account.lastname', '{{lastname}}')}
  ${row('account.email', `<span class="userEmail">{{email}}</span> ${emailStates} ${editLink('changeEmail')}`)}
  ${row('account.address.usePhone.label', `{{#phonetype}}${textOf('account.address.{{phonetype}}')}{{/phonetype}}`)}
  ${row('account.homephone', phone('phone'))}
  ${row('account.mobile', phone('mobile'))}
  ${row('account.workPhone', phone('phone_work'))}
  ${row(
    'account.birthday.label',
    `{{birthdate}} {{#hasAge}}<span class="hidden-xs">({{age}} ${textOf('account.birthday.age')})</span>{{/hasAge}} ${editLink('whyAddBirthday', 'account.birthday.why')}`,
  )}
  ${row('account.country', '{{country}}')}
  ${row('account.timezone', '{{timezone}}')}
  ${row('account.password', `<span aria-hidden="true">***********</span> ${editLink('changePassword')}`)}
  ${preference({
    name: 'newsletter',
    label: 'account.newsletter',
    on: 'account.newsletter.signedin',
    off: 'account.newsletter.notsignedin',
    turnOff: 'account.newsletter.signout',
    turnOn: 'account.newsletter.signin',
  })}
  ${preference({
    name: 'confEmail',
    label: 'account.sendconfmail',
    on: 'account.sendconfmail.enabled',
    off: 'account.sendconfmail.disabled',
    turnOff: 'account.sendconfmail.disable',
    turnOn: 'account.sendconfmail.enable',
  })}
  ${preference({
    name: 'pushNotifications',
    label: 'account.pushNotifications.title',
    on: 'account.pushNotifications.enabled',
    off: 'account.pushNotifications.disabled',
    turnOff: 'account.pushNotifications.disable',
    turnOn: 'account.pushNotifications.enable',
  })}
</tbody></table>`,
    footer: `<a class="btn btn-default" href="#!/account/addresses">${icon('home')} ${textOf('account.addresses.list.title')}</a>`,
  })

/** The customer's own page. */
const base = (): string => /* html */ `
${template.account.accountInfos()}
{{#modules.prepaid}}${template.account.prepaid.balance.base()}{{/modules.prepaid}}
${template.account.prepaid.base()}
${template.account.cards.base()}`

/**
 * Without canLink in the view nothing is rendered. The two wrapping classes serve different code
 * in page.ts: clicks are bound below userSocialAccounts, while keepLink() shows and hides buttons
 * below socialMediaLogin.
 */
const accounts = {
  /** The networks at which the customer can sign in. A merchant's page places it where he wants it. */
  base: (): string =>
    `{{#canLink}}${template.panel({
      cls: 'default userSocialAccounts',
      title: `${icon('share-alt')} ${textOf('account.social.title')}`,
      body: `<div class="socialMediaLogin">${template.account.social.accounts.facebook()}</div>`,
    })}{{/canLink}}`,
  // Both buttons are rendered, and the view's facebook value decides which starts hidden: the
  // first if there is a link, the second if there is none. keepLink() later changes the same
  // attribute.
  facebook: (): string => /* html */ `
<div class="facebook">
  <button type="button" class="btn btn-default link"{{#facebook}} hidden{{/facebook}}>${icon('facebook')} ${textOf('account.social.connect.facebook.link')}</button>
  <button type="button" class="btn btn-default unlink"{{^facebook}} hidden{{/facebook}}>${icon('facebook')} ${textOf('account.social.connect.facebook.unlink')}</button>
</div>`,
}

/**
 * The nesting gives the paths by which templates call each other, such as
 * template.account.social.accounts.facebook. They are looked up at the call, so the templates for
 * cards and prepaid need to be registered by the time of rendering, not before this module loads.
 */
const profile = { base, accountInfos, social: { accounts } }
addTemplates('account', profile)

type Profile = typeof profile
declare module '../../../../core/templates' {
  // Takes its members from the object itself, so a template added to profile is typed without
  // being listed again.
  interface AccountTemplates extends Profile {}
}
