/*
 * Builds the markup of the checkout page as strings and registers it under template.checkout when
 * imported. Filling takes two passes: a builder first joins icons, texts and inner parts, then
 * render in page.ts resolves the mustache tags still left in the string with the view. Builders
 * such as layout and cart look up their parts in template.checkout when they run, among them parts
 * that other modules add there, so those must be registered before the first drawing. Several
 * notices are drawn hidden and wait for script to find them by class and show them.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { changeBranch } from '../cart/modules/side/panelTemplate'
import '../../styles/checkout.scss'
import '../../styles/orderLines.scss'
import '../cart/rowTemplate'
import './modules/payment/template'
import './template'

const colon = '<span class="colon">:</span>'
/**
 * A whole style attribute: an element that takes it can't have a second one, since a browser keeps
 * only the first. page.ts lifts it for some, as when it toggles needIDAlert or slides
 * lastMinuteCheckoutErrors open.
 */
const hidden = 'style="display: none"'
/**
 * The colon is already in the result, so what a caller appends, like the edit button of
 * customerInfos, stands behind it.
 */
const title = (symbol: string, path: string): string => `${icon(symbol)} ${textOf(path)}${colon}`

/** A notice of which the page shows those that concern the order. */
const notice = (cls: string, content: string, kind = 'warning', symbol = 'warning'): string =>
  `<div class="alert alert-${kind} ${cls}" role="status" ${hidden}>${icon(symbol)} <span>${content}</span></div>`

/**
 * Drawn twice on an open page: plain with alert-info at the top, and with alert-warning and a
 * yes/no question in the footer. Both have the class recentOrderExists, so a selector needs the
 * second class to tell them apart.
 */
const recentOrder = (cls: string, more = ''): string => /* html */ `
<div class="alert recentOrderExists ${cls}" role="status" ${hidden}>
  ${icon('exclamation-circle')} ${textOf('checkout.footer.alerts.recentOrderExists.text', '', 'recentOrderExistsText')}${more}
</div>`

/** The order is smaller than the least that is delivered: the refresh of the cart shows it and fills in the amount. */
const minimum = (): string =>
  notice(
    'minimalAmountNotMet',
    `${textOf('cart.minimalAmountNotMet.text')}<span class="order_min_amount"><span vimo-lang-price="{{orderMinAmount}}"></span></span> +tx. <span class="amountMissing">${textOf('checkout.amountMissing')} <b vimo-lang-price="{{amountMissing}}"></b></span>`,
  )

/**
 * The triple braces put customerInfos_address in unescaped, so the view must hand it over as
 * finished markup. The phone type is a tag inside a text path, which is complete only after
 * render. Without a number, a customer who isn't anonymous gets the red message and an edit
 * button, an anonymous one gets no phone row.
 */
const customerInfos = (): string =>
  template.panel({
    cls: 'default customerInfos',
    title: `${title('user', 'checkout.panels.customerInfos.title')}{{#changeAddr}}<button type="button" class="btn btn-link changeDelivAddr">${textOf('genericTerms.edit')}</button>{{/changeAddr}}`,
    body: /* html */ `
<div class="customerAddress">
  {{#firstname}}<b class="customerName">{{firstname}} {{lastname}}</b>{{/firstname}}
  {{#deliveryAddress}}<span class="quoteTitle">${textOf('checkout.panels.customerInfos.address')}${colon}</span>{{/deliveryAddress}}
  <blockquote>{{{customerInfos_address}}}</blockquote>
  {{#phone.number}}<div class="userPhone">${icon('phone')} {{#guestCheckout}}${textOf('signup.fields.phone.label')}{{/guestCheckout}}{{^guestCheckout}}${textOf('account.address.usePhone.type.{{phone.type}}')}{{/guestCheckout}}: <span vimo-lang-phone="{{phone.number}}">{{phone.number}}</span></div>{{/phone.number}}
  {{^phone.number}}{{^isAnonymous}}<div class="userPhone">${icon('phone')} <b class="text-danger" vimo-lang="account.phone.errormessages.isInvalid"></b> <button type="button" class="btn btn-link" vimo-lang="genericTerms.edit"></button></div>{{/isAnonymous}}{{/phone.number}}
  {{#customerInfos_near}}<div>${textOf('checkout.panels.customerInfos.near')}: {{customerInfos_near}}</div>{{/customerInfos_near}}
  {{#customerInfos_note}}<div>${textOf('checkout.panels.customerInfos.note')}: {{customerInfos_note}}</div>{{/customerInfos_note}}
</div>`,
  })

/**
 * Inside the orderInfos_address section, names such as branch, street and tel are fields of the
 * address. As layout opens the same section around the panel, modes, due and remark are also
 * sought in the address first and then in the view: an address field of that name would hide them.
 * With a due time the select holds that single option; without one it is drawn empty, and follow
 * in page.ts renews it by its name.
 */
const orderInfos = (): string =>
  template.panel({
    cls: 'default orderInfos',
    title: title('info-circle', 'checkout.panels.orderInfos.title'),
    body: /* html */ `
{{#orderInfos_address}}
<span class="quoteTitle">${textOf('checkout.panels.orderInfos.branch')}${colon}</span>
<blockquote>
  <b>{{branch}}</b><br>{{#stnumber}}{{stnumber}}, {{/stnumber}}{{street}}<br>{{#city}}{{city}}, {{/city}}{{zip}}
  {{#tel}}<br><a href="tel:{{tel}}">${icon('phone')} <span vimo-lang-phone="{{tel}}">{{tel}}</span></a>{{/tel}}
</blockquote>
{{/orderInfos_address}}
<label class="checkout-mode-wrapper">
  ${icon('car')} ${textOf('checkout.mode', '', 'sr-only')}
  <select class="form-control" name="checkout.mode">
    {{#modes}}<option value="{{mode}}" vimo-lang="system.fields.mode.{{mode}}"{{#selected}} selected{{/selected}}></option>{{/modes}}
  </select>
</label>
<label class="checkout-duetime-wrapper">
  ${icon('clock-o')} ${textOf('checkout.duetime', '', 'sr-only')}
  {{#due}}<b class="dueDate" vimo-date="{{date}}" vimo-date-format="LL"></b>{{/due}}
  <select class="form-control timeselection" name="checkout.duetime">{{#due}}<option value="{{value}}">{{text}}</option>{{/due}}</select>
</label>
{{#remark}}<p class="orderRemark">${icon('comment')} ${textOf('cart.catering.fields.remark.label')}: <b>{{remark}}</b></p>{{/remark}}`,
  })

/** What each of those who order together has chosen. */
const lines = (): string =>
  `{{#cart}}${template.panel({
    cls: 'default cartPanel',
    attr: 'data-customer="{{crow}}"',
    title: `${icon('user')} {{#name}}Client #{{nb}}: {{name}}{{/name}}{{^name}}<span>${textOf('cart.customers.unknown')} {{nb}}</span>{{/name}}`,
    body: template.cart.main.items(),
  })}{{/cart}}`

/**
 * The wrapper orderLines marks what a refresh replaces: follow in page.ts renders lines alone and
 * puts the result in there. The field for the favourite name stands outside it, so text typed
 * there survives.
 */
const cart = (): string =>
  template.panel({
    cls: 'default orderContent saveOrders',
    title: `${title('shopping-cart', 'checkout.panels.orderContent.title')}`,
    body: `<div class="orderLines">${template.checkout.panels.lines()}</div>${template.checkout.panels.favoriteOrderEdit()}`,
  })

/** The name under which the customer finds the order again. */
const favoriteOrderEdit = (): string => /* html */ `
<div class="favoriteOrderEdit"{{#orderName}} data-name="{{orderName}}"{{/orderName}}>
  {{#orderName}}<span class="label label-primary">${icon('heart')} {{orderName}}</span>{{/orderName}}
  {{^orderName}}
  <div class="input-group addToFavorite">
    <input type="text" class="form-control" name="favoriteOrderName" maxlength="50" autocomplete="off" vimo-lang="checkout.panels.orderContent.fav">
    <button type="button" class="btn btn-default addToFavoriteInfoPopOver" vimo-lang-title="checkout.addToFavoriteInfoPopOver.title">${icon('question')}</button>
  </div>
  {{/orderName}}
</div>`

const memos = (): string =>
  template.panel({
    cls: 'default orderMemos',
    title: title('comments-o', 'checkout.panels.memos.title'),
    body: `<p>${textOf('checkout.panels.memos.info')}</p><div class="memos">${[0, 1, 2].map((row) => template.checkout.memoRow(row)).join('')}</div>`,
  })

/**
 * Counts from 0 while ids and labels count from 1: row 0 gives memo1 and memo1Row, row 2 gives
 * memo3. The rows share one field name, whose brackets mark a list, so their order on the page is
 * the order of the values.
 */
const memoRow = (row: number): string => /* html */ `
<div class="memoRow memo${row + 1}Row">
  <label for="memo${row + 1}">Note #${row + 1}:</label>
  <input type="text" id="memo${row + 1}" class="form-control memo" name="checkout.memos[]" maxlength="18" autocomplete="off" placeholder=" ">
</div>`

/**
 * Stands inside the form, so a button without type="button" would send the order when tapped. Only
 * checkoutPageSubmit is meant to submit; stopCheckout in page.ts finds it by that class to block
 * it for five seconds, and fills lastMinuteCheckoutErrors with the reasons.
 */
const checkoutFooter = (): string => /* html */ `
${notice('needIDAlert', textOf('products.alerts.needid.text'), 'info', 'id-card-o')}
<div class="lastMinuteCheckoutErrors alert alert-danger" role="alert" ${hidden}></div>
${recentOrder(
  'alert-warning',
  /* html */ `
  <b>${textOf('checkout.footer.alerts.recentOrderExists.areYouSure')}</b>
  <div class="btn-group">
    <button type="button" class="btn btn-default continueAnyway">${icon('check')} ${textOf('genericTerms.Yes')}</button>
    <button type="button" class="btn btn-default abortOrder">${icon('times')} ${textOf('genericTerms.No')}</button>
  </div>`,
)}
<div class="checkoutFooter">
  <div class="whyNoSend">
    ${notice('offLine', `<a class="changeTime" href="#!/cart" role="button">${textOf('checkout.offline')}</a>`)}
    ${notice('anOrderIsAlreadyInProcess', textOf('checkout.footer.alerts.anOrderIsAlreadyInProcess'))}
    ${template.checkout.panels.paymentsForm.hints()}
  </div>
  <div class="whyCartBlocked" role="status" ${hidden}><ul></ul></div>
  <div class="chosen"></div>
  <button type="submit" class="btn btn-primary btn-lg btn-block submitBtn vimoCheckoutBtn vimocanblock checkoutPageSubmit">
    <span class="normalState">${textOf('checkout.footer.buttons.confirm.label')} <span class="orderTotals"><span class="total"><span class="amount" vimo-lang-price="{{total}}"></span></span></span> ${icon('chevron-right')}</span>
    <span class="submittingState" ${hidden}>${icon('spinner', 'fa-spin')} ${textOf('checkout.footer.buttons.submitting.label')}</span>
  </button>
  <div id="savingOrderStatus" class="text-center" role="status"></div>
</div>`

/**
 * With an open branch the form is drawn, and the closed notice is there too but hidden. With a
 * closed one the notice shows and there is no form at all; bind in page.ts then only waits for the
 * opening and loads the page again. The other notices stand above the form, so they exist in both
 * cases.
 */
const layout = (): string => {
  // Hides the constant of the same name below on purpose of lookup: the registered panels also
  // hold paymentsForm, tips and totals, which that constant lacks.
  const { panels } = template.checkout
  return /* html */ `
<div id="checkoutPage">
  <h1 vimo-lang="checkout.title"></h1>
  ${recentOrder('alert-info')}
  <div id="orderProcessingStatus"></div>
  ${minimum()}
  ${notice('unavailableItemsInCart', textOf('checkout.failed.reasons.hasUnavailableItem'), 'danger')}
  ${notice('validEmailRequired', template.checkout.validEmailRequired(), 'danger')}
  <div class="alert alert-danger{{#branchIsOpen}} branchIsClosed{{/branchIsOpen}}" role="alert"{{#branchIsOpen}} ${hidden}{{/branchIsOpen}}>
    <p>${icon('clock-o')}
      {{#branchIsOpen}}${textOf('cart.branchIsClosed.text')}{{/branchIsOpen}}
      {{^branchIsOpen}}${textOf('cart.branchIsClosed.naMode')} <span class="closedBranchModeStatus"></span>.{{/branchIsOpen}}
    </p>
    <a class="btn btn-default changeTime" href="#!/cart" role="button">${changeBranch}</a>
  </div>
  {{#branchIsOpen}}
  <form action="nobots.html" method="post" class="checkoutForm">
    <p class="checkoutInfo">${textOf('checkout.info.text')}</p>
    <div class="orderFacts">
      <div class="pastOrderDetails">${panels.customerInfos()}</div>
      {{#orderInfos_address}}<div>${panels.orderInfos()}</div>{{/orderInfos_address}}
    </div>
    ${panels.cart()}
    ${panels.memos()}
    ${panels.paymentsForm.base()}
    {{^retail}}<div class="tipsPanel">${panels.tips()}</div>{{/retail}}
    ${panels.totals()}
    ${template.checkout.checkoutFooter()}
  </form>
  {{/branchIsOpen}}
</div>`
}

const panels = { customerInfos, orderInfos, cart, lines, favoriteOrderEdit, memos }
const page = { layout, checkoutFooter, memoRow, panels }
// Runs on import, which is why page.ts can import this module without taking a name from it.
addTemplates('checkout', page)

/**
 * Leaves panels out because CheckoutTemplates declares it anew as CheckoutPanels, which is open to
 * additions.
 */
type Page = Omit<typeof page, 'panels'>
type Panels = typeof panels
declare module '../../core/templates' {
  interface CheckoutTemplates extends Page {
    panels: CheckoutPanels
  }
  // Empty but needed: an interface can be merged with further declarations, a type alias can't, so
  // other modules can add their panels to it.
  interface CheckoutPanels extends Panels {}
}
