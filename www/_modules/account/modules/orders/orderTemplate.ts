/*
 * Builds the markup of the page for one order, and of the notice shown when there is none. The
 * page is put together from panels for the customer, the order, the attachments and the totals,
 * with the cart's own rows for what was ordered. Names in double braces are filled from the view
 * that viewOf in order.ts makes. The panels are looked up on the shared template object at each
 * call, so one replaced there is used. Several class names are hooks for order.ts and have to
 * change together with it.
 */
import '../../../../styles/orderLines.scss'
import '../../../../styles/orders.scss'
import '../../../../styles/ownPages.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { parcel } from '../../../cart/choicesTemplate'
import '../../../cart/rowTemplate'

/**
 * The list of orders uses the same prefix, so a label such as th.orderID is one text in both
 * places.
 */
const texts = 'account.orders.history'
const panels = 'checkout.panels'

const title = (symbol: string, path: string): string => `${icon(symbol)} ${textOf(path)}`

/**
 * Stands both above and below the order, hence classes and no ids. The page in order.ts listens
 * for goBack and reorderAddChange.
 */
const btns = (): string => /* html */ `
<div class="orderButtons">
  <button type="button" class="btn btn-default goBack">${icon('chevron-left')} ${textOf(`${texts}.back`)}</button>
  <button type="button" class="btn btn-primary reorderAddChange" data-id="{{id}}">${textOf(`${texts}.reorder`)} ${icon('chevron-right')}</button>
</div>`

/**
 * Inside the address section a name that the address lacks would be looked up in the order itself,
 * which is why addressView fills each field, if only with an empty text. Empty fields take their
 * punctuation with them: number 12, street rue Fabre and apartment 3 give "12, rue Fabre, #3", and
 * without the apartment "12, rue Fabre".
 */
const client = (): string =>
  template.panel({
    cls: 'default',
    title: title('user', `${panels}.customerInfos.title`),
    body: /* html */ `
<b>{{customer}}</b>
{{#phone.number}}<div>${icon('phone')} <span vimo-lang-phone="{{phone.number}}">{{phone.number}}</span></div>{{/phone.number}}
{{#address}}
<span class="quoteTitle" vimo-lang="${panels}.customerInfos.address"></span>
<blockquote>
  {{#alias}}<b>{{alias}}</b><br>{{/alias}}
  {{#stnumber}}{{stnumber}}, {{/stnumber}}{{street}}{{#apartment}}, #{{apartment}}{{/apartment}}<br>{{city}}{{#zipcode}}, {{zipcode}}{{/zipcode}}
  {{#tel}}<br><span vimo-lang-phone="{{tel}}">{{tel}}</span>{{/tel}}
</blockquote>
{{#near}}<div>${textOf(`${panels}.customerInfos.near`)}: {{near}}</div>{{/near}}
{{#note}}<div>${textOf(`${panels}.customerInfos.note`)}:<br>{{note}}</div>{{/note}}
{{/address}}`,
  })

/**
 * A parcel shows its carrier's service in place of a due time; otherwise the due time is shown, or
 * "as soon as possible" when due is false. The zone stands in triple braces, so it goes in
 * unescaped and must be ready markup. The line for the extended status is in the page even without
 * one, but hidden. In retail branchname is false, which drops the whole quote of the branch.
 */
const order = (): string =>
  template.panel({
    cls: 'default',
    title: title('info-circle', `${panels}.orderInfos.title`),
    body: /* html */ `
{{#orderstatus}}<div>${textOf(`${texts}.th.status`)}: <b class="orderStatus" vimo-lang="account.orders.status.{{orderstatus}}"></b></div>{{/orderstatus}}
<div class="extendedStatusLine"{{^extendedStatus}} hidden{{/extendedStatus}}>${textOf('locales.orders.extendedStatus.title')}: <b class="currentExtendedStatus"{{#extendedStatus}} vimo-lang="locales.orders.extendedStatus.{{status}}.label"{{/extendedStatus}}></b></div>
{{#branchname}}
<span class="quoteTitle" vimo-lang="${panels}.orderInfos.branch"></span>
<blockquote>
  <b>{{name}}</b>
  {{#address}}<br>{{#stnumber}}{{stnumber}}, {{/stnumber}}{{street}}<br>{{city}}{{#zipcode}}, {{zipcode}}{{/zipcode}}{{/address}}
  {{#tel}}<br><a href="tel:{{tel}}" vimo-lang-phone="{{tel}}">{{tel}}</a>{{/tel}}
</blockquote>
{{/branchname}}
<ul class="howOrdered">
  <li>${icon('car', 'fa-fw')} ${textOf('system.fields.mode.{{mode}}')}</li>
  {{#parcel}}<li>${icon('truck', 'fa-fw')} <span>${parcel}</span></li>{{/parcel}}
  {{^parcel}}<li>${icon('clock-o', 'fa-fw')} {{#due}}<span>{{due}} {{{zone}}}</span>{{/due}}{{^due}}${textOf('system.fields.timeSelection.asap')}{{/due}}</li>{{/parcel}}
  <li>${icon('credit-card', 'fa-fw')} ${textOf(`${texts}.reorder.{{payment_media}}`)}</li>
  {{#remark}}<li>${icon('comment', 'fa-fw')} <span class="orderRemark">{{remark}}</span></li>{{/remark}}
  {{#notes}}<li>${icon('comment', 'fa-fw')} {{.}}</li>{{/notes}}
</ul>`,
  })

/**
 * Within a row the id is that of the attachment, not of the order. It also names the target
 * window, so opening the same attachment again reuses its window.
 */
const attachments = (): string =>
  template.panel({
    cls: 'default',
    title: title('paperclip', `${texts}.panels.attachments.title`),
    body: /* html */ `
<table class="orderAttachments">
  <thead><tr><th vimo-lang="${texts}.panels.attachments.th.serial"></th><th vimo-lang="${texts}.panels.attachments.th.name"></th><th class="sr-only" vimo-lang="${texts}.panels.attachments.th.download"></th></tr></thead>
  <tbody>
    {{#attachments}}
    <tr data-id="{{id}}">
      <td>{{serial}}</td>
      <td>{{name}}</td>
      <td><a class="btn btn-default downloadAttachment" href="{{address}}" target="attachment{{id}}" vimo-lang-title="${texts}.panels.attachments.th.download">${icon('download')}</a></td>
    </tr>
    {{/attachments}}
  </tbody>
</table>`,
  })

/**
 * The amount lines come from the order's own sums, which viewOf puts into the view, and not from
 * the present cart.
 */
const orderTotals = (): string =>
  template.panel({
    cls: 'default',
    title: title('thumbs-up', `${texts}.panels.orderTotals.title`),
    body: /* html */ `
<div class="customerAmountsResume">${template.cart.amountLines()}</div>
{{#amounts.discounts}}<div class="alert alert-warning">${icon('warning')} <span vimo-lang="account.promos.onReorder"></span></div>{{/amounts.discounts}}`,
  })

/** What went wrong with the order. */
const orderError = /* html */ `
{{#orderError}}
<div class="alert alert-danger" role="alert">
  ${icon('warning')} ${textOf(`${texts}.th.status`)}: <b vimo-lang="account.orders.status.{{status}}"></b>
  {{#code}}<div vimo-lang="checkout.process.alerts.errorTypes.{{code}}"></div>{{/code}}
  {{#message}}<blockquote>{{message}}</blockquote>{{/message}}
</div>
{{/orderError}}`

/**
 * Put together once, when the module loads, unlike the functions around it. Just one of the two
 * halves is rendered, so the order's number appears once, with or without a name.
 */
const heading = /* html */ `
{{#orderName}}
<span class="orderName">${icon('heart')} <b>{{orderName}}</b></span>
<span>${textOf(`${texts}.th.orderDate`)}: {{orderdate}}</span>
<small>${textOf(`${texts}.th.orderID`)}: {{reference}}</small>
{{/orderName}}
{{^orderName}}
<span>${textOf(`${texts}.th.orderID`)}: <b class="orderReference">{{reference}}</b></span>
<span>${textOf(`${texts}.th.orderDate`)}: {{orderdate}}</span>
{{/orderName}}`

const show = (): string => {
  const { infos } = template.account.order
  // A customer without a name is called by his number, which viewOf counts from 1 where it is
  // missing: the first becomes "Client #1". One who has no items keeps his panel with an empty
  // body.
  const customers = `{{#customers}}${template.panel({
    cls: 'default customerPanel cartPanel',
    attr: 'data-customer="{{crow}}"',
    title: `${icon('user')} {{#name}}{{name}}{{/name}}{{^name}}Client #{{nb}}{{/name}}`,
    body: `{{#items.length}}${template.cart.main.items()}{{/items.length}}`,
  })}{{/customers}}`
  // The class oldOrders marks what is covered while the products are awaited, and orderDetailsPage
  // is where order.ts looks for the rows to mark. Without products the attachments and totals are
  // left out too, as they stand in the same section.
  return /* html */ `
<section class="ordersPage orderDetailsPage" data-id="{{id}}">
  <header><h1>${icon('history')} ${textOf(`${texts}.view`)}</h1></header>
  ${template.panel({
    cls: '{{cls}} oldOrders',
    title: heading,
    body: /* html */ `
  ${template.account.order.btns()}
  ${orderError}
  <div class="orderPanels">${infos.client()}${infos.order()}</div>
  {{#hasProducts}}
  <div class="panel panel-default orderContent"><div class="panel-body">${customers}</div></div>
  <div class="orderPanels">{{#attachments.length}}${infos.attachments()}{{/attachments.length}}${infos.orderTotals()}</div>
  {{/hasProducts}}
  ${template.account.order.btns()}`,
  })}
</section>`
}

/** In the place of an order that the customer doesn't have. */
const none = (): string => /* html */ `
<section class="ordersPage noOrders">${icon('history')} <p vimo-lang="${texts}.notFound"></p> <a class="btn btn-primary" href="#!/account/orderHistory" vimo-lang="${texts}.title"></a></section>`

const templates = { btns, infos: { attachments, client, order, orderTotals }, show, none }
// Has to run before the page is first drawn; order.ts imports this module for that effect alone.
addTemplates('account', { order: templates })

type Order = typeof templates
declare module '../../../../core/templates' {
  interface AccountTemplates {
    order: OrderTemplates
  }
  interface OrderTemplates extends Order {}
}
