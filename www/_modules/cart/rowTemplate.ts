/*
 * Builds HTML strings for the table of one customer's items, its rows and menus, the summary of
 * the order and the panel for suggestions. They are filled in two stages: `${...}` is resolved
 * when a function here runs, while the `{{...}}` sections and fields wait for the data. `items`
 * and `itemRow` reach the row and its parts through the shared `template` object, so
 * `addTemplates` has to have run before they are called. A row also calls parts that `rowParts`
 * doesn't define, and these have to be registered by then too. The interfaces at the end tell the
 * type checker what was added.
 */
import { closeButton } from '../../core/layout'
import { icon, productName, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { stepper } from '../../core/ui/stepper'
import '../../styles/cartPage.scss'
import '../products/template'
import { amountLine } from './modules/update/template'
import './template'

// What an order holds, line by line: on the cart page, at the checkout and among past orders. The refresh of the cart
// writes the amounts into these rows, and the promotions beside them.

const price = (field: string, cls = 'amount'): string => `<span class="${cls}" vimo-lang-price="{{${field}}}"></span>`
/** What the merchant has quoted counts in place of what the product costs. */
const quoted = (offer: string, field: string): string =>
  `{{#${offer}}}{{${offer}}}{{/${offer}}}{{^${offer}}}{{${field}}}{{/${offer}}}`
/** Small screens have no heads of columns: each cell says what it holds. */
const cellHead = (column: string): string =>
  `<h5 class="mobileTH hidden-md hidden-lg hidden-xl" vimo-lang="cart.table.headers.${column}"></h5>`

/** Somebody who orders, in the lists of the menus. */
export const personName =
  '{{#cname}}{{cname}}{{/cname}}{{^cname}}<span vimo-lang="system.customer"></span><span class="customerNumber">{{nb}}</span>{{/cname}}'

/** Whom something can be copied or moved to: everybody who orders, and somebody new. */
export function people(cls: string, attributes: string, withNew = true): string {
  // `target` is where the item goes, a person's `ccrow` or the word `new`, while `attributes` says
  // where it comes from and is repeated in each entry. The two rows need different names, `ccrow`
  // and `crow`, because both are filled in inside the `custList` section.
  const entry = (target: string, label: string, state = ''): string =>
    `<li class="${state}" ${attributes} data-ccrow="${target}"><a class="dropdown-item ${state}" href="#" role="button">${icon('user')} ${label}</a></li>`
  // The list of people is repeated when the data comes, but `withNew` is decided here, while the
  // string is built: the data can't bring the last entry back.
  return /* html */ `
<ul class="dropdown-menu ${cls}">
  {{#custList}}${entry('{{ccrow}}', `<span>${personName}</span>`, '{{#disabled}}disabled{{/disabled}}')}{{/custList}}
  ${withNew ? `<li class="divider"></li>${entry('new', textOf('system.newCust'))}` : ''}
</ul>`
}

/** An entry of a menu that opens a list of its own. */
export const subMenu = (symbol: string, path: string, list: string): string => /* html */ `
<li class="divider"></li>
<li class="dropdown-submenu"><a class="dropdown-item" href="#" role="button" aria-haspopup="true">${icon(symbol)} ${textOf(path)}</a>${list}</li>`

/** The button that opens a menu. */
export const cog = (path: string): string =>
  `<button type="button" class="btn menuButton" data-bs-toggle="dropdown" aria-expanded="false" vimo-lang-title="${path}">${icon('cog')}</button>`

/**
 * An item with a builder has its edit entry disabled, whatever `customizable` says. Another item
 * can be edited only where `customizable` is set, and only then does the link carry the product
 * id. The lists for copying and moving are left out entirely without `canCopyItem` or
 * `canMoveItem`. The cell needs its counterpart in the table head, which `items` adds under the
 * same `showoptions`.
 */
const showoptions = (): string => /* html */ `
<td class="product_edit">
  <div class="dropdown">
    ${cog('cart.itemMenu')}
    <ul class="dropdown-menu dropdown-menu-end product_edit_menu multi-level">
      {{#builder}}<li class="productEditLink disabled" data-crow="{{crow}}" data-irow="{{irow}}"><a class="dropdown-item disabled" href="#" role="button">${icon('pencil')} ${textOf('system.edit')}</a></li>{{/builder}}
      {{^builder}}<li class="productEditLink{{^customizable}} disabled{{/customizable}}" data-crow="{{crow}}" data-irow="{{irow}}"><a class="dropdown-item{{^customizable}} disabled{{/customizable}}" href="#" role="button"{{#customizable}} data-productid="{{id}}"{{/customizable}}>${icon('pencil')} ${textOf('system.edit')}</a></li>{{/builder}}
      <li><a class="dropdown-item product_remove_link" href="#" role="button">${icon('trash-o')} ${textOf('system.remove')}</a></li>
      {{#canCopyItem}}${subMenu('files-o', 'system.copy', people('copyAnItem', 'data-crow="{{crow}}" data-item="{{irow}}"'))}{{/canCopyItem}}
      {{#canMoveItem}}${subMenu('share', 'system.move', people('moveAnItem', 'data-crow="{{crow}}" data-item="{{irow}}"'))}{{/canMoveItem}}
    </ul>
  </div>
</td>`

/**
 * The section repeats for each excluded id, and `{{.}}` is that id itself, set into the path of
 * the name: for `olives` the path runs through `products.olives.locales`. With no ids, nothing is
 * written.
 */
const itemSummary = {
  /** What the customer has left out. */
  excluded: (): string =>
    `{{#itemSummary.excluded}}<li class="excluded">${textOf('cart.itemSummary.excluded')} <span vimo-lang="vimo.datas.products.{{.}}.locales.%LANG%.name"></span></li>{{/itemSummary.excluded}}`,
}

/**
 * The stepper appears only where `caneditqty` is set and the item is no party combo; otherwise the
 * quantity is plain text. A quoted quantity goes into `value` and `data-value` alike, so both
 * start out equal. `max` is left out where the data gives none, while the least is fixed at 1.
 */
const rowParts = {
  /** What one comes to, how many, and what all of them come to. */
  pricing: (): string => /* html */ `
<td class="product_subtotal">${cellHead('subtotal')}<span class="amount" vimo-lang-price="${quoted('quotedprice', 'price')}"></span></td>
<td class="cellSpacer hidden-md hidden-lg hidden-xl"></td>
<td class="product_qty">${cellHead('qty')}
  {{#caneditqty}}{{#partyComboEnabled}}{{qty}}{{/partyComboEnabled}}{{^partyComboEnabled}}${stepper(`vimo-lang-aria-label="products.customize.quantity" min="1"{{#max}} max="{{max}}"{{/max}} value="${quoted('quotedqty', 'qty')}" data-value="${quoted('quotedqty', 'qty')}"`)}{{/partyComboEnabled}}{{/caneditqty}}
  {{^caneditqty}}{{qty}}{{/caneditqty}}
</td>
<td class="product_price">${cellHead('total')}${price('total')}</td>`,

  customized: { showoptions, itemSummary },
}

function itemRow(): string {
  // The parts are read from the shared object at each call and not from the constant above,
  // because `builder`, `inclusions`, `extras` and the extras of the second half are not defined
  // there.
  const { pricing, customized } = template.cart.main.rowParts
  // The block of the second half stands inside `customized`: an item with `halfnhalf` but without
  // that flag shows only the icon beside its name. Within the block, fields are looked up in the
  // second half first, so `unitprice` is what that half adds to the price, not the price of the
  // item. The cells for the image and the menu depend on the same flags as their heads in `items`.
  return /* html */ `
<tr class="ItemContainer{{^isAvailable}} alert-danger{{/isAvailable}}" data-id="{{id}}" data-item-row="{{irow}}" data-isAvailable="{{#isAvailable}}true{{/isAvailable}}{{^isAvailable}}false{{/isAvailable}}">
  {{#showimage}}<td class="product_image">${template.products.productImage()}</td>{{/showimage}}
  <td class="product_name_and_extras" role="rowheader">
    <div class="product_name">
      <span class="categoryName" vimo-lang="vimo.datas.categories.{{masterbranchid}}.{{divisionid}}.locales.%LANG%.name"></span>
      {{#halfnhalf}}${icon('adjust', 'fa-flip-horizontal')}{{/halfnhalf}}
      ${productName('product_name_span{{^isAvailable}} unavailable{{/isAvailable}}')}
      <span class="product_unitprice" vimo-lang-price="${quoted('quotedprice', 'basePrice')}"></span>
      <span class="itemUnavailable" vimo-lang="products.availability.unavailable"></span>
    </div>
    {{#isAwaited}}<p class="text-warning" vimo-lang="system.slowConnection"></p>{{/isAwaited}}
    {{^isAvailable}}
    <div class="alert alert-danger">${closeButton('alert')}
      ${textOf('products.favoriteProducts.actions.unavailable.firstPart')} <b>${productName()}</b> ${textOf('products.favoriteProducts.actions.unavailable.secondPart')}
      {{#showoptions}}<a class="product_remove_link" href="#" role="button" vimo-lang="system.remove"></a>{{/showoptions}}
    </div>
    {{/isAvailable}}
    {{#builder}}${customized.builder()}{{/builder}}
    {{#customized}}
    <ul class="productCustomizations">${customized.itemSummary.excluded()}${customized.inclusions()}${customized.extras()}</ul>
    {{#halfnhalf}}
    <div class="secondHalf">
      <div class="secondHalfName {{^isAvailable}}unavailable{{/isAvailable}}">${icon('adjust')} ${productName()} {{^isAvailable}}${textOf('products.availability.unavailable', '', 'itemUnavailable')}{{/isAvailable}} <span class="right secondHalf_unitprice" vimo-lang-price="{{unitprice}}"></span></div>
      <ul class="productCustomizations">${customized.halfnhalf.extras()}</ul>
    </div>
    {{/halfnhalf}}
    {{/customized}}
  </td>
  ${pricing()}
  {{#showoptions}}${customized.showoptions()}{{/showoptions}}
</tr>`
}

/** What one customer has chosen, and what he owes. */
const items = (): string => /* html */ `
<div class="customerMessages">
  <div class="noItemsForCustomer" style="display: none">${textOf('cart.cartEmptyForCustomer.text')}
    {{#showoptions}}<a class="btn btn-default btn-sm chooseFor" href="#!/category/featured" vimo-lang="cart.cartEmpty.toMenu"></a>
    <button type="button" class="btn btn-default btn-sm fullCart_removeClient" data-crow="{{crow}}" vimo-lang="system.remove"></button>{{/showoptions}}</div>
</div>
<table class="FullCartProducts">
  <thead>
    <tr>
      {{#showimage}}<th>${textOf('cart.table.headers.image', '', 'sr-only')}</th>{{/showimage}}
      <th>${textOf('cart.table.headers.name')} <span class="right" vimo-lang="cart.table.headers.unitprice"></span></th>
      <th vimo-lang="cart.table.headers.subtotal"></th>
      <th class="headOfQuantity" vimo-lang="cart.table.headers.qty"></th>
      <th vimo-lang="cart.table.headers.total"></th>
      {{#showoptions}}<td></td>{{/showoptions}}
    </tr>
  </thead>
  <tbody>{{#items}}${template.cart.main.itemRow()}{{/items}}</tbody>
</table>
<div class="customerAmountsResume">${template.cart.amountLines()}</div>`

/**
 * `showResume` hands this to `amountLine`. The amounts below one customer's table call
 * `amountLines` without it, so they get no such button from here.
 */
const removeTip = ` <button type="button" class="btn removeTip" vimo-lang-title="cart.removeTip">${icon('times')}</button>`

/** What the whole order comes to. The refresh fills in its amounts, but not those of a merchant's own summary. */
export const showResume = (): string => /* html */ `
{{#showResume}}${template.panel({
  cls: 'default customerAmountsResume addwhitebg',
  title: `${textOf('cart.summary.title')}<span class="colon">:</span>`,
  body: /* html */ `
  {{#choices}}<div class="hidden-xs hidden-sm hidden-md">${template.cart.choices()}</div>{{/choices}}
  ${template.cart.amountLines(amountLine(removeTip))}`,
})}{{/showResume}}`

/** What would go with the order. */
const smartComplements = (): string =>
  `{{#showSmartComplements}}${template.panel({
    cls: 'default smartComplements addwhitebg',
    title: `${textOf('products.upsellers.title')}<span class="colon">:</span>`,
  })}{{/showSmartComplements}}`

const main = { items, itemRow, rowParts, showResume, smartComplements }
// Runs when the module is imported, which is why importing it is enough to make the templates
// available.
addTemplates('cart', { main })

/**
 * `rowParts` is left out because it is an object of parts and not a template; its members are
 * typed by the two aliases below.
 */
type Main = Omit<typeof main, 'rowParts'>
type Pricing = Pick<typeof rowParts, 'pricing'>
/**
 * An interface can't extend a `typeof` expression directly, so the alias is needed.
 */
type Customized = typeof rowParts.customized
declare module '../../core/templates' {
  interface CartMainTemplates extends Main {}
  interface CartRowTemplates extends Pricing {}
  interface CartCustomizedTemplates extends Customized {}
}
