/*
 * Builds the markup of the payment panel, the tips and the totals as strings, and registers them
 * under `checkout`. What stands in `${...}` is settled when a function is called, while the
 * `{{...}}` sections wait for the data of the render, so flags such as `payments_cards` decide
 * which ways to pay appear. `base` picks one of several bodies, and each holds one select named
 * `checkout.cc.select`, from which the rest of the payment code reads the choice. Parts that
 * depend on that choice begin hidden, and the fieldsets of the cards begin disabled too, until the
 * panel's code opens them.
 */
import type { FieldDescription, Row } from '../../../../core/forms/description'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import '../../../account/template'
import '../../../cart/modules/update/template'
import { tipShares } from '../../rules/payment'

/**
 * For parts that the page's code shows later. Without it they would be visible until that code has
 * run.
 */
const hidden = 'style="display: none"'

/**
 * The arguments enter the markup as they stand, which lets them carry placeholders and whole
 * sections. Where `content` is empty, the label comes from the `vimo-lang` attribute.
 */
const option = (value: string, attributes: string, content = ''): string =>
  `<option value="${value}" ${attributes}>${content}</option>`
/**
 * The `data-type` is how the panel finds a group again when it adds a card or removes one that is
 * gone, so `creditcard` and `loyalty` can't be renamed here alone.
 */
const group = (type: string, options: string): string =>
  `<optgroup data-type="${type}" vimo-lang-label="checkout.panels.paymentInfos.optgroups.${type}.title">${options}</optgroup>`

/** A loyalty or gift card. One without a name is called by who runs it. */
const loyaltyOption = (): string =>
  option(
    'loyalty:{{id}}',
    'data-type="{{type}}" data-amount="{{amount}}"{{^label}} vimo-lang="{{name}}" vimo-lang-append=" {{amount}}"{{/label}}',
    '{{#label}}{{label}} {{amount}}{{/label}}',
  )
/**
 * The section on `length` stands around the loop so that the group is written once, and not at all
 * for a customer without cards: a length of 0 counts as false.
 */
const loyalty = (): string =>
  `{{#payments_loyalty}}{{#userLoyaltyCards.length}}${group(
    'loyalty',
    `{{#userLoyaltyCards}}${template.checkout.panels.paymentsForm.loyaltyOption()}{{/userLoyaltyCards}}`,
  )}{{/userLoyaltyCards.length}}{{/payments_loyalty}}`

/** Cash or card on reception, as the mode of the order calls it. */
function onReception(way: 'cash' | 'card'): string {
  // The locale key is put together from the way and the place: `cash` at the `door` reads
  // `checkout.cc.select.cashdoorlabel`, and `card` at `takeout` reads
  // `checkout.cc.select.cardtakeoutlabel`.
  const at = (mode: string, place: string): string =>
    `{{#mode_${mode}}}${option(way, `vimo-lang="checkout.cc.select.${way}${place}label"`)}{{/mode_${mode}}}`
  // Orders in the house and those carried out share one wording. Under a mode with none of these
  // three flags the way isn't offered.
  return `{{#payments_cod_${way}}}${at('Delivery', 'door')}${at('Inhouse', 'takeout')}${at('Carryout', 'takeout')}{{/payments_cod_${way}}}`
}

/**
 * The value is the bare id of the card, whereas loyalty cards carry the prefix `loyalty:`.
 * `followStored` compares these values with the customer's present cards and finds the entries by
 * `data-type="stored"`. An expired card stays in the list but can't be chosen. `addCard` renders
 * this option alone with the card as its data, so each placeholder has to be a field of the card
 * itself.
 */
const storedOption = (): string =>
  option(
    '{{id}}',
    'data-type="stored"{{#selected}} selected{{/selected}}{{#expired}} disabled{{/expired}}',
    '{{label}} | ***-{{last4}} {{issuer}}',
  )

/**
 * The balance is written twice, as `data-amount` and in the text appended to the label, so
 * whatever refreshes one has to refresh the other.
 */
const balanceOption = (): string =>
  option(
    'balance',
    'data-amount="{{userBalance}}" vimo-lang="checkout.cc.select.useBalance" vimo-lang-append=" | {*price:{{userBalance}}*}"',
  )

/** The one field that says how the customer pays. */
const methods = (): string => /* html */ `
<select class="form-control paymentMethod" id="paymentMethod" name="checkout.cc.select" autocomplete="off">
  ${option('', 'vimo-lang="checkout.cc.select.selectlabel"')}
  {{#payments_balance}}{{^guestCheckout}}${template.checkout.panels.paymentsForm.balanceOption()}{{/guestCheckout}}{{/payments_balance}}
  {{^balanceMandatory}}
  {{#loyaltyMandatory}}${template.checkout.panels.paymentsForm.loyalty()}{{/loyaltyMandatory}}
  {{^loyaltyMandatory}}
  {{#payments_cards}}${group('creditcard', `{{#userCards}}${template.checkout.panels.paymentsForm.storedOption()}{{/userCards}}${option('new', 'vimo-lang="checkout.cc.select.newlabel"')}`)}{{/payments_cards}}
  {{#payments_paypal}}${option('paypal', '', 'PayPal')}{{/payments_paypal}}
  {{#payments_stripe}}${option('stripe', 'vimo-lang="checkout.cc.select.stripe"')}{{/payments_stripe}}
  ${template.checkout.panels.paymentsForm.loyalty()}
  {{#payments_cod}}${group('cod', onReception('cash') + onReception('card'))}{{/payments_cod}}
  {{/loyaltyMandatory}}
  {{/balanceMandatory}}
</select>`

/**
 * `bindHelp` hangs its popover on the class given here. The `type="button"` matters: a plain
 * button inside a form would submit it.
 */
const help = (cls: string, path: string): FieldDescription['addons'] => ({
  right: {
    type: 'btn',
    html: `<button type="button" class="btn btn-default ${cls}" vimo-lang-title="checkout.${path}.title">${icon('question')}</button>`,
  },
})

/** The code on the back of a card: it is asked for each time, and never kept. */
const securityCode = (name: string): FieldDescription => ({
  type: 'cvv',
  name: `checkout.cc.${name}.cvv`,
  locale: 'checkout.cc.newcc.fields.cvv',
  required: true,
  addons: help('cvvHelp', 'cvvInfosModal'),
})
/**
 * `more` is spread last and so wins over each default, `required` included. The name becomes part
 * of the field's name: `exp.month` gives `checkout.cc.newcc.exp.month`, whose ending
 * `generateDatesFields` searches for.
 */
const field = (name: string, more: Partial<FieldDescription> = {}): FieldDescription => ({
  type: 'text',
  name: `checkout.cc.newcc.${name}`,
  locale: `checkout.cc.newcc.fields.${name}`,
  required: true,
  ...more,
})
/**
 * The form builder runs while the template is being put together, before there is any data.
 * Placeholders such as `{{city}}` in a description pass through it and are filled by the later
 * render.
 */
const fields = (rows: Row[]): string =>
  template.formBuilder({ fieldsOnly: true, wrapId: 'card', fieldsets: [{ inline_fields: true, fields: rows }] })

/** The cards of the customer's wallet, and the code of a stored one. */
const existingCard = (): string => /* html */ `
<div class="userCards{{#loyaltyMandatory}} loyaltyMandatory{{/loyaltyMandatory}}"><div class="userCards_inner"></div></div>
<fieldset class="existCC" disabled ${hidden}>${fields([securityCode('existcc')])}</fieldset>`

/**
 * The lists of months and years are empty on purpose: `generateDatesFields` fills them in the
 * browser, with twelve months and sixteen years from the present one. The `cardBrand` box beside
 * the number is where `showBrand` writes the brand while the customer types.
 */
const cardFields: Row[] = [
  field('ccnumber', { type: 'creditcard', addons: { right: { cls: 'cardBrand' } } }),
  [
    field('exp.month', { type: 'select', cls: 'expiry', values: [], attr: 'autocomplete="cc-exp-month"' }),
    field('exp.year', { type: 'select', cls: 'expiry', values: [], attr: 'autocomplete="cc-exp-year"' }),
    securityCode('newcc'),
  ],
]
/**
 * The options of country and state are given as template text, since their number is known only at
 * the render. Within `states.groups`, `{{label}}` names the group outside `values` and the state
 * inside, as the nearest context wins. The `data-country` of the postal code starts with the
 * customer's country, and the panel rewrites it and binds the masks again when another is chosen.
 */
const ownerFields: Row[] = [
  [field('firstname', { value: '{{firstname}}' }), field('lastname', { value: '{{lastname}}' })],
  field('address', { value: '{{address}}' }),
  [
    field('city', { value: '{{city}}' }),
    field('zipcode', { value: '{{zipcode}}', mask: 'postalcode', attr: 'data-country="{{country}}" data-anywhere' }),
  ],
  [
    field('country', {
      type: 'select',
      value: '{{country}}',
      values: '{{#countries}}<option value="{{value}}">{{label}}</option>{{/countries}}',
      attr: 'data-onselect-type="countries"',
    }),
    field('state', {
      type: 'select',
      value: '{{state}}',
      values:
        '{{#states.groups}}<optgroup label="{{label}}" class="{{cls}}">{{#values}}<option value="{{value}}">{{label}}</option>{{/values}}</optgroup>{{/states.groups}}',
      attr: 'data-onselect-type="states"',
    }),
  ],
]
/**
 * Not keeping the card is the default. Both answers of `save` refer to `.grp-ccAlias`, so the
 * class `ccAlias` of the field below has to change together with them. `newCC` leaves these rows
 * out for guests and for anonymous customers.
 */
const keepFields: Row[] = [
  field('save', {
    type: 'yesno',
    value: '0',
    required: false,
    cls: 'saveCC',
    values: [
      { value: '1', label: 'genericTerms.Yes', showWhenTrue: '.grp-ccAlias' },
      { value: '0', label: 'genericTerms.No', hideWhenTrue: '.grp-ccAlias' },
    ],
  }),
  field('alias', { cls: 'ccAlias', maxLength: 50, addons: help('aliasHelp', 'ccAliasInfosModal') }),
]

/** The owner's part of the card form is open while something is missing there. */
const unlessKnown = ['firstname', 'lastname', 'address', 'city', 'zipcode']
  .map((name) => `{{^${name}}} open{{/${name}}}`)
  .join('')

/** A card that isn't stored. Its owner is mostly the customer himself, who has told all of it before. */
const newCC = (): string => /* html */ `
<fieldset class="newCC" disabled ${hidden}>
  <legend class="sr-only" vimo-lang="checkout.cc.newcc.titles.card"></legend>
  ${fields(cardFields)}
  <details class="ccOwner"${unlessKnown}>
    <summary>${textOf('checkout.cc.newcc.titles.owner')}<span class="ownerSummary">{{firstname}} {{lastname}}{{#address}}, {{address}}{{/address}}</span> ${icon('chevron-down')}</summary>
    ${fields(ownerFields)}
  </details>
  {{^isAnonymous}}{{^guestCheckout}}${fields(keepFields)}{{/guestCheckout}}{{/isAnonymous}}
</fieldset>`

/**
 * The list starts empty. `offerRewards` fills it when the customer pays by credit card and shows
 * it only from two entries on. With a single entry it stays out of sight, yet the browser selects
 * that entry and the form still carries its value.
 */
const rewards = /* html */ `
<div class="rewardCards form-group" ${hidden}>
  <label class="control-label" for="rewardCard" vimo-lang="checkout.loyalty.rewards.card.label"></label>
  <select class="form-control" id="rewardCard" name="checkout.loyalty.rewards.card"></select>
</div>`

/**
 * `balanceMissing` shows this notice by its class inside `.paymentInfos`. The class
 * `insuficientBalance` in `hints`, spelled with one f, belongs to another notice, the one for a
 * loyalty card that holds too little, so the two names must not be merged.
 */
const tooLittle = (link = ''): string =>
  `<div class="alert alert-danger insufficientBalance" role="alert" ${hidden}>${icon('warning')} ${textOf('checkout.panels.paymentInfos.loyalty.insufficientBalance.title')} ${link}</div>`

/** The only way to pay needs no choice. */
const onlyMethod = (value: string): string =>
  `<select name="checkout.cc.select" hidden>${option(value, 'selected')}</select>`

/**
 * Without a current balance the select has no option at all. `lack` then finds neither a choice
 * nor anything to choose from and reports `checkout.cc.none`, the same text that stands here.
 */
const points = (): string => /* html */ `
{{#currentBalance}}${onlyMethod('points')}{{/currentBalance}}
{{^currentBalance}}<select name="checkout.cc.select" hidden></select><p vimo-lang="checkout.cc.none"></p>{{/currentBalance}}
{{#currentBalance}}<h4 class="currentBalance balanceContent">${textOf('account.currentBalance.title')} <span class="amount amnt" vimo-lang-price="{{amount}}"></span></h4>{{/currentBalance}}
${tooLittle('<a href="#" role="button" class="balanceRefillShow" vimo-lang="checkout.panels.paymentInfos.loyalty.insufficientBalance.refill"></a>')}`

/** What is left on the prepaid account, and the way to fill it up. */
const balanceLeft = (): string => `${template.account.prepaid.balance.basePanelInner()} ${tooLittle()}`
/**
 * The hidden select already holds `balance`, so `choose` finds it when the panel is bound, without
 * any tap. `choice` uses `balanceLeft` too, but keeps it hidden until the balance is chosen.
 */
const balance = (): string => onlyMethod('balance') + balanceLeft()

/** Somebody at a kiosk who has no account pays at its terminal, or else at the till. */
const anonymous = (): string => /* html */ `
<div class="anonymousPaymentsModesWrapper">
  <span id="paymentMethodLabel" class="sr-only" vimo-lang="checkout.cc.select.label"></span>
  <select class="atKiosk" name="checkout.cc.select">
    {{#hasTerminal}}${option('TPV', 'vimo-lang="checkout.cc.select.TPV"')}{{/hasTerminal}}
    {{^hasTerminal}}
    {{#payments_cod_cash}}${option('cash', 'vimo-lang="checkout.cc.select.cashtakeoutlabel"')}{{/payments_cod_cash}}
    {{#payments_cod_card}}${option('card', 'vimo-lang="checkout.cc.select.cardtakeoutlabel"')}{{/payments_cod_card}}
    {{/hasTerminal}}
  </select>
</div>`

/**
 * With `hasTiles` the select is hidden rather than left out, because a tapped tile writes its
 * value into it and the checks read it from there. The fieldsets for a stored and for a new card
 * are both on the page at once. Their `disabled` state, set by `choose`, decides which one is
 * sent.
 */
const choice = (): string => /* html */ `
<div class="paymentChoice"{{#hasTiles}} hidden{{/hasTiles}}>
  <label for="paymentMethod" id="paymentMethodLabel" vimo-lang="checkout.cc.select.label"></label>
  ${template.checkout.panels.paymentsForm.methods()}
</div>
{{#payments_balance}}<div class="balanceChosen" ${hidden}>${balanceLeft()}</div>{{/payments_balance}}
<div class="alert alert-warning loyaltyNoCardsError" role="alert" ${hidden}>${textOf('checkout.panels.paymentInfos.loyalty.isMandatory.youMustAddACard')}</div>
${template.checkout.panels.paymentsForm.existingCard()}
${template.checkout.panels.paymentsForm.newCC()}
${rewards}`

/** A guest has none of what pays here. */
const members = (): string => /* html */ `
<select name="checkout.cc.select" hidden></select>
<div class="alert alert-warning needsAccount" role="alert">${textOf('checkout.cc.needsAccount')}</div>
<a class="btn btn-primary" href="#!/guestSignup" vimo-lang="checkout.cc.openAccount"></a>`

/** All that concerns the payment, on the checkout page and where a payment that has failed is tried again. */
const base = (): string =>
  template.panel({
    cls: 'default paymentInfos',
    title: `${icon('credit-card')} ${textOf('checkout.panels.paymentInfos.title')}`,
    body: /* html */ `
{{#isAnonymous}}${anonymous()}{{/isAnonymous}}
{{^isAnonymous}}
{{#needsAccount}}${members()}{{/needsAccount}}
{{^needsAccount}}
{{#payments_points}}${points()}{{/payments_points}}
{{^payments_points}}{{#onlyBalance}}${balance()}{{/onlyBalance}}{{^onlyBalance}}${choice()}{{/onlyBalance}}{{/payments_points}}
{{/needsAccount}}
${template.checkout.panels.paymentsForm.paypalBtn?.() ?? ''}
{{/isAnonymous}}
<p class="haveCardInHand" ${hidden}>${icon('id-card-o')} ${textOf('checkout.havecardinhand')}</p>`,
  })

/** What the payment lacks, of which the first shows: a tap leads there. */
const hints = (): string =>
  [
    ['noPayMeth', textOf('checkout.whyNoSend')],
    ['insuficientBalance', textOf('checkout.footer.alerts.insuficientBalance')],
    ['paymentMissing', '<span></span>'],
  ]
    .map(
      ([cls, content]) =>
        `<button type="button" class="alert ${cls}" ${hidden}>${content} ${icon('chevron-right')}</button>`,
    )
    .join('')

/** Shares of the order as a tip. */
const tips = (): string =>
  `{{#tipsallowed}}${template.panel({
    cls: 'default tips',
    title: `${icon('heart')} ${textOf('checkout.panels.orderTotals.amounts.tip')}`,
    body: `<div class="tipShares">${tipShares
      .map(
        (share) =>
          `<button type="button" class="btn btn-default" data-tip="${share}"><b>${share}%</b> <span class="amount"></span></button>`,
      )
      .join('')}</div>`,
  })}{{/tipsallowed}}`

/** The tip, where it can be typed. */
const tipRow = (): string => /* html */ `
<div class="tipRow" ${hidden}>
  <label for="tip" vimo-lang="checkout.panels.orderTotals.amounts.tip"></label>
  <div class="input-icon">
    <input type="text" class="form-control" id="tip" name="checkout.amount.tip" value="{{tip}}" inputmode="decimal" autocomplete="off" enterkeyhint="done"> $
    <div class="input-status-message" aria-live="polite"></div>
  </div>
</div>`

/** What the order comes to. The refresh of the cart keeps its amounts up to date. */
const totals = (): string =>
  template.panel({
    cls: 'default checkoutAmounts',
    title: textOf('checkout.panels.orderTotals.title'),
    body: /* html */ `
<div class="orderTotals"><div class="customerAmountsResume">
  ${template.cart.amountLines(`{{^retail}}{{#tipsallowed}}${template.checkout.panels.tipRow()}{{/tipsallowed}}{{/retail}}`)}
</div></div>
{{^retail}}{{^tipsallowed}}<p class="tipNotice">${textOf('checkout.panels.orderTotals.tipNotice')}</p>{{/tipsallowed}}{{/retail}}
{{#tax_numbers}}<p class="taxNumbers">{{{tax_numbers}}}</p>{{/tax_numbers}}`,
  })

/**
 * Parts listed here can be rendered on their own, as `addCard` does with `storedOption`. The
 * others, such as `points` and `anonymous`, are reached only through `base`.
 */
const paymentsForm = { base, hints, methods, loyalty, loyaltyOption, balanceOption, storedOption, existingCard, newCC }
const panels = { paymentsForm, tips, tipRow, totals }

/** What is said beside the fields of a card, in the language of the moment. */
const helps = {
  // The names of these two entries are the paths that `bindHelp` calls as
  // `template.checkout[path]()`, and they also stand in the locale keys of the titles, so all of
  // them have to stay in step.
  cvvInfosModal: (): string => vimo.functions.language.getLocale('checkout.cvvInfosModal.text'),
  ccAliasInfosModal: (): string => vimo.functions.language.getLocale('checkout.ccAliasInfosModal.text'),
}
// Runs as soon as the module is loaded. The functions above look each other up in
// `template.checkout` only when they are called, which is why they may refer to entries that are
// registered here, after them.
addTemplates('checkout', { panels, ...helps })

type Form = typeof paymentsForm
type Helps = typeof helps
/**
 * Merges these entries into the interfaces of the template registry, so that `template.checkout`
 * is typed wherever it is used. A part added to `paymentsForm` or `helps` is typed by itself
 * through `typeof`, but a new entry of `panels` has to be named in `CheckoutPanels` by hand.
 */
declare module '../../../../core/templates' {
  interface CheckoutTemplates extends Helps {}
  interface CheckoutPanels {
    paymentsForm: PaymentTemplates
    tips: typeof tips
    tipRow: typeof tipRow
    totals: typeof totals
  }
  // `paypalBtn` isn't among the parts registered above, hence the optional member. Where there is
  // none, `base` puts an empty string in its place, as otherwise the word "undefined" would end up
  // in the markup.
  interface PaymentTemplates extends Form {
    /** The area of the wallet's button. */
    paypalBtn?(): string
  }
}
