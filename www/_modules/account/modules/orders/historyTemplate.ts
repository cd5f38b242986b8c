/*
 * Builds the markup for the list of earlier orders, as template text that is filled in later.
 * Icons and text keys are put in when a function is called, while the parts in double braces stay
 * until a view is rendered. The page fetches its row through the shared template object, so a row
 * put there in place of this one is used instead.
 */
import '../../../../styles/orders.scss'
import '../../../../styles/ownPages.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const texts = 'account.orders.history'

/** What the kitchen says of an order. */
const status = (): string => /* html */ `
<span class="orderStatus"{{#orderstatus}} vimo-lang="account.orders.status.{{orderstatus}}"{{/orderstatus}}></span>
<small class="extendedStatus"{{#extendedStatus}} vimo-lang="locales.orders.extendedStatus.{{status}}.label"{{/extendedStatus}}></small>`

/**
 * The reference is written twice: in a column of its own that narrow screens hide, and beside the
 * date where only they show it. An order without j gets no date, and one without a total leaves
 * that cell empty.
 */
const row = (): string => /* html */ `
<tr class="{{cls}}" data-id="{{id}}">
  <td class="orderMarks">{{#orderName}}<b>{{orderName}}</b>{{/orderName}} {{#attachments.length}}${icon('paperclip')}{{/attachments.length}}</td>
  <td class="hidden-xs">{{reference}}</td>
  <td class="orderDate" role="rowheader">{{#j}}<span>{{j}}</span> <span>${textOf('account.savedOrders.at')} {{h}}</span>{{/j}} <small class="visible-xs">#{{reference}}</small></td>
  <td class="noRetail hidden-xs">{{branchname.name}}</td>
  <td>${status()}</td>
  <td class="orderTotal">{{#total}}<span vimo-lang-price="{{total}}"></span>{{/total}}</td>
  <td><a class="btn btn-default viewOrder" id="view-{{id}}" href="#!/account/order/{{id}}" vimo-lang-title="${texts}.view">${icon('chevron-right')}</a></td>
</tr>`

/**
 * The row's text goes in once, and rendering repeats it for each of the orders. The spinner for
 * older pages stands inside hasOrders, so an empty list shows only the way to the menu.
 */
const show = (): string => /* html */ `
<section id="orderHistory" class="ordersPage">
  <header>
    <h1>${icon('history')} ${textOf(`${texts}.title`)}</h1>
    <a class="btn btn-default" href="#!/account/savedOrders">${icon('heart')} ${textOf('account.savedOrders.title')} ${icon('chevron-right')}</a>
  </header>
  {{#hasOrders}}
  <table class="ordersTable">
    <thead>
      <tr>
        <th></th>
        <th class="hidden-xs" vimo-lang="${texts}.th.orderID"></th>
        <th vimo-lang="${texts}.th.date"></th>
        <th class="noRetail hidden-xs" vimo-lang="${texts}.th.store"></th>
        <th vimo-lang="${texts}.th.status"></th>
        <th class="orderTotal" vimo-lang="${texts}.th.price"></th>
        <th></th>
      </tr>
    </thead>
    <tbody>{{#orders}}${template.account.orderHistory.row()}{{/orders}}</tbody>
  </table>
  {{#hasMore}}<p class="ordersHistoryLoadingMore" role="status">${icon('spinner', 'fa-spin fa-2x')} ${textOf('system.loading.spinner', '', 'sr-only')}</p>{{/hasMore}}
  {{/hasOrders}}
  {{^hasOrders}}
  <div class="noOrders">${icon('cutlery')} <p vimo-lang="${texts}.none"></p> <a class="btn btn-primary" href="#!/home" vimo-lang="${texts}.toMenu"></a></div>
  {{/hasOrders}}
</section>`

const orderHistory = { show, row }
addTemplates('account', { orderHistory })

type History = typeof orderHistory
/**
 * The types follow from the object above, so a template added there is known to callers at once.
 */
declare module '../../../../core/templates' {
  interface AccountTemplates {
    orderHistory: HistoryTemplates
  }
  interface HistoryTemplates extends History {}
}
