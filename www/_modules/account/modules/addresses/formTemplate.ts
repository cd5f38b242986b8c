/*
 * Describes the address form as data and registers the markup around it: the modal that adds or
 * edits an address, the pieces it shares with the selection page, and a notice for loyalty cards.
 * Two steps fill the text. The ${...} parts are set when a template function is called, while the
 * {{...}} parts stay in the string as placeholders for data such as thisAddress, userid,
 * countriesStates and usePhone. The templates take each other's pieces from the shared template
 * tree instead of calling them directly, so the registration at the end has to run before one of
 * them is called.
 */
import '../../../../styles/addresses.scss'
import type { FieldDescription, FormDescription } from '../../../../core/forms/description'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

/**
 * Prefix of the text paths, not of the field names, which begin with a plain "address.". So
 * result('city') gives a field named address.city whose text is account.address.city.
 */
const address = 'account.address'

/** A field that shows its name inside, filled from the address. What a search for the place brings stands in these. */
const result = (name: string, more: Partial<FieldDescription> = {}): FieldDescription => ({
  type: 'text',
  name: `address.${name}`,
  locale: `${address}.${name}`,
  nolabel: true,
  cls: 'address-result',
  value: `{{thisAddress.${name}}}`,
  ...more,
})

/**
 * Builds on result and overrides it: the spread comes first, so the type select and the prompt
 * replace the text type and the usual locale. What the caller passes comes last and wins over
 * both, which is how country falls back to CA and state to QC when the address has none. The
 * prompt is a disabled option with an empty value, so it can be shown but not picked.
 */
const list = (name: string, prompt: string, more: Partial<FieldDescription>): FieldDescription => ({
  ...result(name),
  type: 'select',
  locale: prompt,
  beforeOptions: `<option value="" disabled vimo-lang="${prompt}"></option>`,
  ...more,
})

/**
 * Doesn't build on result, so the field keeps its label and takes its value from the caller. The
 * address form needs that: isDefault is read from the address, while useNow begins at '0' whenever
 * the form is built. The values are the strings '1' and '0', not booleans.
 */
const yesno = (name: string, locale: string, value: string): FieldDescription => ({
  type: 'yesno',
  name: `address.${name}`,
  locale,
  value,
  cls: 'guestCheckout_option grp-address-result',
  values: [
    { value: '1', label: 'system.yes' },
    { value: '0', label: 'system.no' },
  ],
})

/** The form of an address: the same in its dialog, on the selection page and in the checkout. */
const addressForm = (): FormDescription => ({
  id: 'addAddressForm',
  fields: [
    { type: 'hidden', name: 'address.id', value: '{{thisAddress.id}}' },
    { type: 'hidden', name: 'address.userid', value: '{{userid}}' },
    {
      type: 'text',
      name: 'address.google_address',
      id: 'addressAutoComplete',
      icon: 'search',
      locale: `${address}.complete`,
      nolabel: true,
      autocomplete: false,
      cls: 'address-finder',
      wrap: `<div class="addressSearch"><b vimo-lang="${address}.completeText"></b>{{content}}{{#thisAddress.id}}<div class="hrOr" vimo-lang="signin.ou"></div>{{/thisAddress.id}}{{^thisAddress.id}}<hr>{{/thisAddress.id}}</div>`,
    },
    list('addresstype', `${address}.type`, {
      value: '{{thisAddress.addresstype}}{{^thisAddress.addresstype}}residential{{/thisAddress.addresstype}}',
      values: [
        { value: 'residential', lang: `${address}.type.residential` },
        { value: 'commercial', lang: `${address}.type.commercial` },
      ],
      wrap: `<div class="addressResultIntro"><b vimo-lang="${address}.validateInfos"></b>{{content}}</div>`,
    }),
    result('business'),
    result('alias'),
    result('stnumber'),
    result('street'),
    result('apartment', { maxLength: 5 }),
    list('country', `${address}.country`, {
      value: '{{thisAddress.country}}{{^thisAddress.country}}CA{{/thisAddress.country}}',
      values: '{{#countriesStates}}<option value="{{iso}}">{{nom}}</option>{{/countriesStates}}',
    }),
    list('state', `${address}.province`, {
      value: '{{thisAddress.state}}{{^thisAddress.state}}QC{{/thisAddress.state}}',
      values:
        '{{#countriesStates}}<optgroup label="{{nom}}" data-country="{{iso}}">{{#states}}<option value="{{iso}}"{{#lang}} vimo-lang="{{lang}}"{{/lang}}>{{state}}</option>{{/states}}</optgroup>{{/countriesStates}}',
    }),
    result('zipcode', { mask: 'postalcode' }),
    result('city'),
    list('usePhone', `${address}.usePhone.label`, {
      cls: 'address-usePhone grp-address-result',
      value: '{{#usePhone}}{{#selected}}{{name}}{{/selected}}{{/usePhone}}',
      values: `{{#usePhone}}{{#show}}<option value="{{name}}" vimo-lang="${address}.usePhone.{{value}}"{{#number}} vimo-lang-append=" ({{number}})" data-phone="{{digits}}"{{/number}}{{#missing}} disabled{{/missing}}></option>{{/show}}{{/usePhone}}`,
    }),
    result('phone', { type: 'phone', cls: 'address-phone grp-address-result' }),
    {
      type: 'selectbtns',
      name: 'address.phoneType',
      locale: `${address}.phoneType`,
      value: '{{thisAddress.phoneType}}{{^thisAddress.phoneType}}home{{/thisAddress.phoneType}}',
      cls: 'account-address-phoneType grp-address-result',
      values: ['home', 'mobile', 'work'].map((value) => ({ value, label: `${address}.${value}` })),
    },
    result('near', { maxLength: 18 }),
    result('note', { maxLength: 18 }),
    yesno('isDefault', `${address}.defaultAddress`, '{{thisAddress.isDefault}}'),
    yesno('useNow', `${address}.useNow`, '0'),
  ],
})

/** What stands around the form, in the dialog and on the selection page. */
const parts = {
  // Stands in the page from the start but hidden, so showing it takes no new rendering, just the
  // removal of the attribute.
  noBranch: (): string =>
    `<div class="alert alert-danger noAddrMatchForGuest" role="alert" hidden>${icon('warning')} ${textOf(`${address}.noAddrMatchForGuest`)}</div>`,
  // Looks the description up in the template tree at each call, so a description registered in its
  // place is used here too. addressForm returns a new object every time, and no two forms share
  // one.
  form: (): string => template.formBuilder(template.account._datas.addressForm()),
  // Holds the labels for all three states, and just the first is visible at the start. Switching
  // state means moving the hidden attribute from one span to another; the button itself and its
  // handlers stay. The type "button" keeps a click from submitting the surrounding form by itself.
  saveButton: (): string => /* html */ `
<button type="button" class="btn btn-primary saveAddress submitBtn">
  <span class="save_btn_lbl">${icon('save')} ${textOf(`${address}.save`)}</span>
  <span class="saved_btn_lbl" hidden>${icon('check')} ${textOf(`${address}.saved`)}</span>
  <span class="saving_btn_lbl" hidden>${icon('spinner', 'fa-spin')} ${textOf(`${address}.validate`)}</span>
</button>`,
}

/**
 * Serves both for adding and for editing: with an id in thisAddress the title is the one for
 * editing, without an id the one for adding. HTML lowers the case of attribute names, so scripts
 * find data-isGuest as dataset.isguest.
 */
const addAddress = (): string =>
  template.modal({
    id: 'addAddressModal',
    attr: ' data-isGuest="{{isGuest}}"',
    title: `${icon('home')} {{#thisAddress.id}}${textOf('account.addresses.edit.title')}{{/thisAddress.id}}{{^thisAddress.id}}${textOf('account.addresses.add.title')}{{/thisAddress.id}}`,
    body: template.account.addresses.parts.noBranch() + template.account.addresses.parts.form(),
    closeBtn: { label: textOf('system.close') },
    btns: template.account.addresses.parts.saveButton(),
  })

/** For merchants who send loyalty cards by mail: a card needs an address. */
const needAddress = (): string =>
  template.modal({
    id: 'loyaltyNeedAddress',
    title: textOf('account.cards.loyalty.modals.needAddress.title'),
    body: `<p vimo-lang="account.cards.loyalty.modals.needAddress.body"></p>`,
    closeBtn: { label: textOf('system.cancel') },
  })
/**
 * Both names lead to the same function, so a change to needAddress shows under shipTo as well.
 */
const loyalty = { needAddress, shipTo: needAddress }

// listTemplate.ts registers under the same addresses key, so names have to differ between the two
// files.
addTemplates('account', { _datas: { addressForm }, addresses: { addAddress, parts }, loyalty })

/**
 * Types only, with no effect at run time. The keys have to be kept in step with the object passed
 * to addTemplates by hand.
 */
declare module '../../../../core/templates' {
  interface AccountTemplates {
    /** Forms described as data. */
    _datas: { addressForm: typeof addressForm }
    /**
     * An interface of its own instead of a typeof, so that other files can add their templates to
     * it by declaration merging.
     */
    addresses: AddressTemplates
    loyalty: typeof loyalty
  }
  interface AddressTemplates {
    addAddress: typeof addAddress
    parts: typeof parts
  }
}
