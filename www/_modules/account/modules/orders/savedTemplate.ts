/*
 * Adds the markup of the saved orders' page, and of the question before a name is removed, to the
 * shared templates on import. The page's table shows either a head with one row per order or a
 * single row saying that there are none. What saved.ts binds depends on the classes of the buttons
 * and on the data-id of the row around them.
 */
import '../../../../styles/orders.scss'
import '../../../../styles/ownPages.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const texts = 'account.savedOrders'

const none = (): string => /* html */ `
<tr class="noOrders"><td colspan="5">${icon('heart')} <p vimo-lang="${texts}.none"></p> <a class="btn btn-primary" href="#!/account/orderHistory" vimo-lang="account.orders.history.title"></a></td></tr>`

/**
 * A plain string, put together once on loading, unlike the functions around it. An unknown total
 * is an empty string and leaves its cell blank, while '0.00' is filled text and is shown. The view
 * button has an href, so bindViews passes it over and the browser follows the link.
 */
const row = /* html */ `
<tr class="{{cls}}" data-id="{{id}}">
  <td role="rowheader"><b>{{orderName}}</b>{{#address}}<br><small>{{address}}</small>{{/address}}</td>
  <td class="orderTotal">{{#total}}<span vimo-lang-price="{{total}}"></span>{{/total}}</td>
  <td class="savedOrderActions">
    <button type="button" class="btn btn-default removeSavedOrder" vimo-lang-title="genericTerms.remove">${icon('trash')}</button>
    <a class="btn btn-default viewOrder" href="#!/account/order/{{id}}" vimo-lang-title="account.orders.history.view">${icon('info-circle')}</a>
    <button type="button" class="btn btn-primary reorderAddChange">${textOf('account.orders.history.reorder')} ${icon('chevron-right')}</button>
  </td>
</tr>`

/**
 * The row for an empty list is fetched from the templates only when the page is drawn, by which
 * time it has been added below.
 */
const show = (): string => /* html */ `
<section id="savedOrders" class="ordersPage">
  <header>
    <h1>${icon('heart')} ${textOf(`${texts}.title`)}</h1>
    <a class="btn btn-default" href="#!/account/orderHistory">${icon('history')} ${textOf('account.orders.history.title')} ${icon('chevron-right')}</a>
  </header>
  <table class="ordersTable favoriteOrders">
    {{#hasOrders}}<thead><tr><th vimo-lang="${texts}.info"></th><th class="orderTotal" vimo-lang="${texts}.prix"></th><th class="savedOrderActions" vimo-lang="${texts}.actions"></th></tr></thead>{{/hasOrders}}
    <tbody>{{#orders}}${row}{{/orders}}{{^hasOrders}}${template.account.savedOrders.none()}{{/hasOrders}}</tbody>
  </table>
</section>`

/** Asks before an order loses its name. */
const removeFaveModal = (): string =>
  `{{#id}}${template.modal({
    id: 'removeFaveModal',
    attr: ' data-id="{{id}}"',
    title: textOf('checkout.deleteSave.title'),
    body: `<p vimo-lang="checkout.deleteSave.msg"></p>`,
    closeBtn: { label: textOf('checkout.deleteSave.no') },
    btns: `<button type="button" class="btn btn-danger confirmRemoval" vimo-lang="checkout.deleteSave.yes"></button>`,
  })}{{/id}}`

const savedOrders = { show, none }
addTemplates('account', { savedOrders })
// It goes under checkout because openRemoval asks for it there. Its whole markup lies within a
// section on id, so without an id nothing is rendered.
addTemplates('checkout', { removeFaveModal })

/**
 * These types have to name the same groups as the two calls above.
 */
declare module '../../../../core/templates' {
  interface AccountTemplates {
    savedOrders: typeof savedOrders
  }
  interface CheckoutTemplates {
    removeFaveModal: typeof removeFaveModal
  }
}
