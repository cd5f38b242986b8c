/*
 * Builds the markup for the step where a customer chooses an address or a branch, as functions
 * that return template text. The text is made in two passes: `${…}` is filled in when a function
 * is called, while the `{{…}}` tags stay in it for the data of the view, such as what `pageView`
 * returns. `layout` is the frame: it takes in the toggle and the guest's part, and leaves an empty
 * place for each way to order. The parts reach one another through the shared `template` object,
 * so they have to be registered before one is called.
 */
import '../../../../styles/addresses.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import '../../../home/resultsTemplate'
import '../side/panelTemplate'
import '../update/template'

/**
 * Gives the whole class attribute, not just its value: 'Carryout Catering' becomes class="modesTab
 * mode_Carryout mode_Catering". An element that uses it can't have a class attribute of its own,
 * since HTML keeps only the first of two.
 */
const tab = (modes: string): string =>
  `class="modesTab ${modes
    .split(' ')
    .map((mode) => `mode_${mode}`)
    .join(' ')}"`

const modes = {
  // Both `toggle` and `guest` take this in, but under opposite conditions, so that the page has
  // these fields once. The list of times comes without options, and the modes come from the view's
  // `modes`, one option for each.
  toggleInner: (): string => /* html */ `
<div class="selectAddressChoices">
  <label class="noRetail"><span vimo-lang="cart.selectAddress.mode"></span>
    <select class="form-control" name="selectAddressBranch.mode">{{#modes}}<option value="{{mode}}" vimo-lang="system.fields.mode.{{mode}}"></option>{{/modes}}</select></label>
  <label class="noRetail"><span vimo-lang="cart.selectAddress.duetime"></span>
    <select class="form-control timeselection" name="search.duetime"></select></label>
  <button type="button" class="btn btn-default selectAddressAdd addAddress">${icon('plus')} ${textOf('account.addresses.list.addBtn')}</button>
</div>`,

  // A guest gets the fields below his name and telephone instead, from `guest`; here they would be
  // there twice.
  toggle: (): string => /* html */ `
<div class="selectAddressToggle">
  <p ${tab('Delivery')} vimo-lang="cart.selectAddress.info"></p>
  <p ${tab('Carryout')} vimo-lang="cart.selectBranch.info"></p>
  {{^guest}}${template.cart.selectAddress.modes.toggleInner()}{{/guest}}
</div>`,

  /** The customer's addresses; who has none yet fills one in. */
  delivery: (): string => /* html */ `
{{^count}}
<section id="addAddressModal" class="inline_addAddressModal">
  <h2 vimo-lang="account.addresses.{{formTitle}}.title"></h2>
  ${template.account.addresses.parts.noBranch()}
  ${template.account.addresses.parts.form()}
  ${template.account.addresses.parts.saveButton()}
</section>
{{/count}}
{{#types}}
{{#addresses.length}}
<section class="{{type}}Addresses">
  {{#info_show}}<p class="alert alert-{{info_alertType}}" vimo-lang="cart.selectAddress.{{type}}.info.text{{plural}}"></p>{{/info_show}}
  <ul class="addressList">{{#addresses}}${template.cart.selectAddress.addressRow()}{{/addresses}}</ul>
</section>
{{/addresses.length}}
{{/types}}`,

  // The result list is that of the home page, which is why the view of this page has the fields of
  // a `ResultView` too.
  carryout: (): string => `<div class="addressSearch"></div>${template.home.branchSelection.layout()}`,
  // Looks up `carryout` when it is called, so both modes show the same search and list.
  catering: (): string => template.cart.selectAddress.modes.carryout(),

  /** The way to a table of the restaurant. */
  inhouse: (): string => /* html */ `
<div class="scanQRCodeWrapper">
  <p class="alert alert-info">${icon('info-circle')} ${textOf('cart.selectAddress.inhouse.qrCode.info')}</p>
  <button type="button" class="btn btn-primary btn-lg btn-block btnScanQR">${icon('qrcode')} ${textOf('cart.selectAddress.inhouse.qrCode.button')}</button>
</div>`,
}

/** An address and the branch that delivers there. All of it is one button. */
const addressRow = (): string => /* html */ `
<li class="addressRow mobileAddressRow userSelectAddress {{cls}}{{#isRemoved}} isRemoved{{/isRemoved}}" data-id="{{id}}"{{#branchid}} data-branch="{{branchid}}"{{/branchid}} data-zone="{{zone}}">
  <div class="alert alert-danger deleteAddress" role="status"{{^isRemoved}} hidden{{/isRemoved}}>
    ${textOf('account.address.disabled.warning')} <button type="button" class="btn btn-link undoRemoveAddress" vimo-lang="account.address.disabled.link"></button>
  </div>
  <div class="alert alert-success restoredAddr" role="status" hidden>${textOf('account.address.disabled.restoredAddr')}</div>
  <button type="button" class="addressItem_address"{{^canGoThere}} disabled{{/canGoThere}}>
    <b>{{#isBusiness}}${icon('building')} {{#business}}{{business}} - {{/business}}{{/isBusiness}}{{^isBusiness}}${icon('home')} {{/isBusiness}}{{alias}}</b>
    <span>{{#stnumber}}{{stnumber}}, {{/stnumber}}{{street}}{{#apartment}}, #{{apartment}}{{/apartment}}</span>
    <span>{{city}}, {{#abroad}}{{zipcode}}, {{abroad}}{{/abroad}}{{^abroad}}{{state}}, {{zipcode}}{{/abroad}}</span>
    {{#phone.number}}<span>${textOf('account.address.usePhone.type.{{phone.type}}')}: <span vimo-lang-phone="{{phone.number}}"></span></span>{{/phone.number}}
    {{#isDefault}}<small>* ${textOf('account.address.isDefault')}</small>{{/isDefault}}
  </button>
  <div class="addressBranchInfos">
    {{#branch}}
    <b>{{name}}</b>
    {{^isOffline}}
      {{#hours.time.length}}<div>${textOf('cart.selectedBranch.hours.today')}: ${textOf('cart.selectedBranch.hours.current.open')} {{{hours.today}}}</div>{{/hours.time.length}}
      {{#fees}}<div>${textOf('cart.selectedBranch.fees.label')}: <span vimo-lang-price="{{fees}}"></span></div>{{/fees}}
    {{/isOffline}}
    {{#isOffline}}<div vimo-lang="cart.selectAddress.takesNone"></div>{{/isOffline}}
    {{/branch}}
    {{^branch}}
    {{#isUnasked}}${textOf('cart.selectAddress.unasked')}{{/isUnasked}}
    {{^isUnasked}}<span class="text-danger">${icon('ban')} ${textOf('account.address.tooFar')}</span>{{/isUnasked}}
    {{/branch}}
  </div>
</li>`

/** What a guest says of himself. */
const _forms = {
  // The email is the one field that may stay empty. `pageView` also takes somebody without an
  // account for a guest as long as neither a phone nor a mobile number is known of him.
  guestBasicInfos(): string {
    // One name gives both keys: 'firstname' becomes the field `signup.firstname` with the text
    // `signup.fields.firstname`. A field is required unless the third argument says otherwise.
    const field = (type: string, name: string, required = true) => ({
      type,
      name: `signup.${name}`,
      locale: `signup.fields.${name}`,
      nolabel: true,
      required,
    })
    return template.formBuilder({
      id: 'guestBasicInfos',
      fieldsOnly: true,
      fields: [
        field('text', 'firstname'),
        field('text', 'lastname'),
        field('phone', 'phone'),
        field('email', 'email', false),
      ],
    })
  },
}

/** The same, with what he chooses. */
const guest = (): string => /* html */ `
<h2>${icon('user')} ${textOf('account.guest.aboutYou')}</h2>
${template.cart._forms.guestBasicInfos()}
${template.cart.selectAddress.modes.toggleInner()}
{{#currentBranch}}
<div class="currentSelectedBranch">
  <p>${textOf('cart.selectAddress.continueWithSelected')}: <b>{{name}}</b></p>
  ${template.cart.buttons.nextStep(true)}
  <div class="hrOr" vimo-lang="signin.ou"></div>
</div>
{{/currentBranch}}`

/**
 * The three places at the end are empty here and are told apart by their mode classes alone.
 * Carryout and Catering share one place and one heading. The guest's section has no mode class, as
 * what he says of himself is needed whichever way he orders.
 */
const layout = (): string => /* html */ `
<div id="selectAddressPage">
  <h1 ${tab('Delivery')} vimo-lang="cart.selectAddress.title"></h1>
  <h1 ${tab('Carryout Catering')} vimo-lang="cart.selectBranch.title"></h1>
  ${template.cart.selectAddress.modes.toggle()}
  <div class="selectAddressModes">
    {{#guest}}<section class="guestBasicInfosWrapper">${template.cart.selectAddress.guest()}</section>{{/guest}}
    <div ${tab('Inhouse')}></div>
    <div ${tab('Delivery')}></div>
    <div ${tab('Carryout Catering')}></div>
  </div>
</div>`

/**
 * The common start of the dialog's text keys: with `.title` it makes
 * 'cart.selectAddress.searchMatches.title'.
 */
const matches = 'cart.selectAddress.searchMatches'

/** The search for the branches that deliver to an address. */
const selectBranchSearchModal = (): string =>
  template.modal({
    id: 'selectBranchSearchModal',
    title: `${icon('search')} ${textOf(`${matches}.title`)}`,
    body: `<p role="status">${icon('spinner', 'fa-spin')} ${textOf(`${matches}.searching`)}</p>`,
    closeBtn: { label: textOf(`${matches}.closebtn`) },
  })

/**
 * These names are the paths by which the functions above find one another, such as
 * `template.cart.selectAddress.modes.toggleInner`. Whoever renames one has to change those calls
 * too.
 */
const selectAddress = { layout, modes, addressRow, guest, selectBranchSearchModal }
// Runs on import, so importing this module for its effect is enough. `_forms` stands beside
// `selectAddress` and not in it, because `guest` asks for `template.cart._forms`.
addTemplates('cart', { _forms, selectAddress })

/**
 * An interface can't extend a `typeof` expression directly, so the type needs a name first.
 */
type Templates = typeof selectAddress
/**
 * Adds to the interfaces of the core module, so that calls through `template.cart` are checked.
 * The path has to lead to the same module as the import above.
 */
declare module '../../../../core/templates' {
  interface CartTemplates {
    _forms: typeof _forms
    selectAddress: SelectAddressTemplates
  }
  // The functions state `: string` themselves. Without that, their types would be inferred from
  // `template`, whose type in turn depends on them.
  interface SelectAddressTemplates extends Templates {}
}
