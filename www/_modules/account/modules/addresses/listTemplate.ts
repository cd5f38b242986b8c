/*
 * Builds the list of addresses and the question asked before an address goes that something
 * depends on. The list repeats one row for each address, and the row puts together its notices,
 * its menu and its branch information from itemParts. page.ts supplies the rows with their derived
 * fields, and removal.ts supplies the answers that shape the question. Class names, ids and data
 * attributes are the link back to those two files, which find buttons and rows by them, so a
 * renamed class has to be changed there too.
 */
import '../../../../styles/addresses.scss'
import '../../../../styles/ownPages.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const address = 'account.address'

/**
 * The class is what page.ts listens to, the name picks the icon and the path the text. The entry
 * with deleteUserAddress, for example, shows a trash icon and leads to account.addresses.remove.
 */
const entry = (name: string, cls: string, path: string): string =>
  `<li><button type="button" class="dropdown-item ${cls}">${icon(name, 'fa-fw')} ${textOf(path)}</button></li>`

/**
 * The pieces are written into the row, so their placeholders read the fields of that row. Both
 * notices of status are in the markup from the start, because removal.ts only switches their
 * hidden attribute. In geo the location is decided first: an address that couldn't be located
 * shows just that message, and a located one without a branch is called too far only where the
 * site delivers.
 */
const itemParts = {
  /** An address that was removed can be brought back. */
  status: (): string => /* html */ `
<div class="alert alert-danger deleteAddress" role="status"{{^isRemoved}} hidden{{/isRemoved}}>
  ${textOf(`${address}.disabled.warning`)} <button type="button" class="btn btn-link undoDeleteAddress" vimo-lang="${address}.disabled.link"></button>
</div>
<div class="alert alert-success restoredAddr" role="status" hidden>${textOf(`${address}.disabled.restoredAddr`)}</div>`,

  // Without a branchName the entry for selecting becomes plain disabled text without the class
  // selectUserAddress, so no click on it can choose the address. The aria-describedby points to
  // the id addressName{{id}} that listItem sets, and the two have to change together.
  options: (): string => /* html */ `
<div class="dropdown addressOptions">
  <button type="button" class="btn btn-default" data-bs-toggle="dropdown" aria-expanded="false" vimo-lang-title="${address}.options" aria-describedby="addressName{{id}}">${icon('cog')}</button>
  <ul class="dropdown-menu dropdown-menu-end">
    ${entry('pencil', 'editUserAddress', 'system.edit')}
    {{#branchName}}${entry('check', 'selectUserAddress', 'system.addselect')}{{/branchName}}
    {{^branchName}}<li><span class="dropdown-item disabled" aria-disabled="true">${icon('check', 'fa-fw')} ${textOf('system.addselect')}</span></li>{{/branchName}}
    ${entry('trash', 'deleteUserAddress', 'system.remove')}
  </ul>
</div>`,

  /** Where the order would come from. */
  geo: (): string => /* html */ `
<small>
  {{^geocodingStatus}}<span class="text-danger">${icon('map-marker')} ${textOf(`${address}.geocodingFailed`)}</span>{{/geocodingStatus}}
  {{#geocodingStatus}}
  {{#branchName}}${textOf(`${address}.closestBranch`)} {{branchName}}.{{/branchName}}
  {{^branchName}}{{#delivers}}<span class="text-danger">${icon('ban')} ${textOf(`${address}.tooFar`)}</span>{{/delivers}}{{/branchName}}
  {{#isDefault}}<span class="isDefaultAddr">${textOf(`${address}.isDefault`)}</span>{{/isDefault}}
  {{/geocodingStatus}}
</small>`,
}

/**
 * page.ts reads data-id, data-branch and data-zone from this element; without a branch the last
 * two are missing and arrive there as undefined. Separators stand inside the sections, so an empty
 * part leaves none behind: number 1450, street Rachel and apartment 5 give "1450, Rachel, #5", and
 * without the apartment "1450, Rachel".
 */
const listItem = (): string => /* html */ `
<li class="addressItemRow{{#isDefault}} alert-success text-left{{/isDefault}}{{^branchName}} text-muted{{/branchName}}{{#isRemoved}} isRemoved{{/isRemoved}}" data-id="{{id}}"{{#branch}} data-branch="{{branch.uid}}" data-zone="{{branch.zone}}"{{/branch}}>
  ${template.account.addresses.itemParts.status()}
  ${template.account.addresses.itemParts.options()}
  <div>
    {{#isBusiness}}${icon('building')}{{/isBusiness}}{{^isBusiness}}${icon('home')}{{/isBusiness}}
    <b id="addressName{{id}}">{{#isBusiness}}{{#business}}{{business}} - {{/business}}{{/isBusiness}}{{alias}}</b>
  </div>
  <div>{{#stnumber}}{{stnumber}}, {{/stnumber}}{{street}}{{#apartment}}, #{{apartment}}{{/apartment}}</div>
  <div>{{city}}{{#zipcode}}, {{zipcode}}{{/zipcode}}{{#abroad}}, {{abroad}}{{/abroad}}</div>
  {{#usePhone}}<div>${textOf(`${address}.phone`)}: ${textOf(`${address}.usePhone.type.{{usePhone}}`)}</div>{{/usePhone}}
  ${template.account.addresses.itemParts.geo()}
</li>`

/**
 * Used in two places of the list, of which one is shown at a time: in the header when there are
 * addresses, in the empty notice when there are none. Being a constant, it is built once when the
 * module loads.
 */
const addButton = /* html */ `
<button type="button" class="btn btn-primary addAddress">${icon('plus')} ${textOf('account.addresses.list.addBtn')}</button>`

/**
 * A length of 0 counts as false in the sections, which swaps the header button for the empty
 * notice. listItem runs once per call, and the addresses section repeats its markup for each row.
 * The value delivers isn't part of a row: it's found in the data around the list.
 */
const list = (): string => /* html */ `
<section class="addressesPage">
  <header>
    <h1>${icon('home')} ${textOf('account.addresses.list.title')}</h1>
    {{#addresses.length}}${addButton}{{/addresses.length}}
  </header>
  {{^addresses.length}}<div class="noAddresses">${icon('map-marker')} <p vimo-lang="account.addresses.list.none"></p> ${addButton}</div>{{/addresses.length}}
  <ul class="onlineAddresses">{{#addresses}}${template.account.addresses.listItem()}{{/addresses}}</ul>
</section>`

/**
 * Texts for the defaultCheck part, where a new default is chosen. With nothing offered the
 * dropdown is disabled, and since removal.ts waits for a choice, the remove button stays disabled
 * too.
 */
const defaults = `${address}.defaultaddr`
/**
 * Texts for the currentCheck part, about the address of the present order. An address that is both
 * default and current gets both parts with a line between them, and then needs a choice and a
 * ticked box before it can go.
 */
const current = `${address}.validateCurrent`

/** An address that others depend on goes once the customer has said what takes its place. */
const validateDeleteAddr = (): string =>
  template.modal({
    id: 'validateDeleteAddr',
    attr: ' data-id="{{id}}"',
    title: `${icon('warning')} ${textOf(`${address}.currentAddress`)}`,
    body: /* html */ `
{{#defaultCheck}}
<p vimo-lang="${defaults}.selectNewDefault"></p>
<div class="dropdown">
  <button type="button" class="btn btn-default btn-block" id="dropdownDefaultAddress" data-bs-toggle="dropdown" aria-expanded="false"{{^offered.length}} disabled{{/offered.length}}>${textOf(`${defaults}.choose`)} ${icon('caret-down')}</button>
  <ul class="dropdown-menu selectNewDefaultAddress" aria-labelledby="dropdownDefaultAddress">
    {{#offered}}<li><button type="button" class="dropdown-item" data-addressid="{{id}}">{{alias}}</button></li>{{/offered}}
  </ul>
</div>
{{^offered.length}}<p class="text-danger noDefaultSet">${icon('warning')} ${textOf(`${defaults}.none`)}</p>{{/offered.length}}
{{#currentCheck}}<hr>{{/currentCheck}}
{{/defaultCheck}}
{{#currentCheck}}
<div class="alert alert-warning">
  <h4 vimo-lang="${current}.title"></h4>
  <p vimo-lang="${current}.warning"></p>
  <label><input type="checkbox" id="deleteCurrent"> ${textOf(`${current}.confirmation`)}</label>
</div>
{{/currentCheck}}`,
    closeBtn: { label: textOf(`${defaults}.close`) },
    btns: `<button type="button" class="btn btn-danger addressesVerification" disabled>${textOf('genericTerms.remove')}</button>`,
  })

/**
 * Kept in a constant so that the types below follow from it: a template added here is typed
 * without further work.
 */
const templates = { list, listItem, itemParts, validateDeleteAddr }
addTemplates('account', { addresses: templates })

/**
 * An interface can extend a named type but not a typeof expression, hence this alias.
 */
type ListTemplates = typeof templates
declare module '../../../../core/templates' {
  // Merges into the interface that formTemplate.ts declares, so both sets are known under
  // template.account.addresses.
  interface AddressTemplates extends ListTemplates {}
}
