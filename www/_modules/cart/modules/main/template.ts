/*
 * Builds the markup of the cart page and of the nutrition dialog as text that is filled in two
 * stages. Calling a function here joins the pieces, icons and texts; what stands in double braces
 * is left for rendering, which fills it from the view. Most larger pieces are reached through the
 * registered templates instead of directly, so a piece registered in place of one of these is what
 * the layout shows. The layout is the outermost piece: it puts header, notices, customers, amounts
 * and buttons in order, and leaves it to sections of the view which of them appear.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { changeBranch } from '../side/panelTemplate'
import '../../../branchs/template'
import '../../../checkout/template'
import '../../../products/customize/form/templateFacts'
import '../../choicesTemplate'
import { names } from '../../names'
import { cog, people, subMenu } from '../../rowTemplate'

/** A notice that shows when there is something to mend. */
const notice = (cls: string, content: string, attributes = ''): string =>
  `<div class="alert alert-danger ${cls}" role="alert" style="display: none"${attributes}>${icon('warning')} ${content}</div>`

/**
 * Both texts are in the page from the start, and only the first shows until the display of the
 * second is changed.
 */
const fault = (): string =>
  `<span id="needMealSpan" vimo-lang="checkout.needmeal"></span><span id="needItemSpan" vimo-lang="checkout.needitem" style="display: none"></span>`

/**
 * The view sets choices to false while no branch is known, and the whole block about them is then
 * left out. A retail site keeps the block but has no link to change the time.
 */
const header = (): string => /* html */ `
${template.branchs.offHoursWarning()}
<div class="fullCartHeader">
  <h1 vimo-lang="cart.title"></h1>
  <button type="button" class="btn btn-link emptyCartButton" vimo-lang-title="cart.buttons.cart.empty.label">${icon('trash-o')} ${textOf('cart.buttons.cart.empty.label', '', 'hidden-xs')}</button>
</div>
{{#choices}}
<div class="orderPurpose hidden-lg hidden-xl">${template.cart.choices()}
  {{^retail}}<a class="changeTime" href="#" role="button" vimo-lang="genericTerms.edit"></a>{{/retail}}</div>
{{/choices}}`

/**
 * Every notice is drawn hidden, so showing one later needs no new markup. The one for unavailable
 * items is hidden twice, by its style and by a class, and both must go before it can be seen. The
 * replacement for the identity card swaps the first match only, and the icon stands ahead of the
 * text.
 */
const alerts = (): string =>
  [
    notice('needMeal', template.cart.main.fault(), ' id="needMeal"'),
    notice('needidcard', textOf('products.alerts.needid.text'), ' id="needidcard"').replace(
      'fa-warning',
      'fa-id-card-o',
    ),
    notice('validEmailRequired', template.checkout.validEmailRequired()),
    notice('unavailableItemsInCart hidden', textOf('checkout.failed.reasons.hasUnavailableItem')),
    notice(
      'minimalAmountNotMet',
      `${textOf('cart.minimalAmountNotMet.text')}<span class="order_min_amount"><span vimo-lang-price="{{orderMinAmount}}"></span></span> +tx.`,
    ),
  ].join('')

/** What can be done with all that one customer has chosen. */
const customerMenu = /* html */ `
<div class="dropdown">
  ${cog('cart.customerMenu')}
  <ul class="dropdown-menu dropdown-menu-end product_edit_menu multi-level">
    <li class="fullCart_removeClient" data-crow="{{crow}}"><a class="dropdown-item" href="#" role="button">${icon('trash-o')} ${textOf('system.remove')}</a></li>
    {{#canDuplicate}}${subMenu('files-o', 'system.copy', people('copyAClient', 'data-crow="{{crow}}"'))}{{/canDuplicate}}
    {{#canMergeClients}}${subMenu('clipboard', 'system.custmerge', people('mergeClients', 'data-crow="{{crow}}"', false))}{{/canMergeClients}}
  </ul>
</div>`

/**
 * The panel is built once, and the section around it repeats it for each customer. Here crow is
 * the row in the cart, counted from 0, by which handlers find the customer again, while nb is that
 * row plus 1: the first panel has data-customer 0 and reads "Client #1". The row is also part of
 * the ids, so that each label keeps to its own field.
 */
const customers = (): string =>
  `{{#customers}}${template.panel({
    cls: 'default customerPanel',
    attr: 'data-customer="{{crow}}" role="group" aria-labelledby="numberOf{{crow}} nameOf{{crow}}"',
    title: /* html */ `
    <form action="nobots.html" method="post" class="customerTitle">
      <label for="nameOf{{crow}}" id="numberOf{{crow}}" class="customerNumber">Client #{{nb}}: </label>
      <input type="text" id="nameOf{{crow}}" class="form-control" name="customername" value="{{#name}}{{name}}{{/name}}" autocomplete="off" vimo-lang="cart.customers.nameField">
    </form>
    {{#showNutritionalInfos}}<button type="button" class="btn menuButton viewCustomerFacts" vimo-lang-title="cart.nutrition.legend">${icon('info-circle')}</button>{{/showNutritionalInfos}}
    {{#showoptions}}${customerMenu}{{/showoptions}}`,
    body: template.cart.main.items(),
  })}{{/customers}}`

/**
 * The button doesn't say which code it removes: the list row around it carries the id of the
 * promotion.
 */
const removeCode = `<button type="button" class="btn promoCodeRemoveFromCart" vimo-lang-title="system.remove">${icon('trash-o')}</button>`

/**
 * The panel and its inside are separate pieces, so the inside can be rendered without the frame
 * around it.
 */
const codePromos = {
  base: (): string =>
    template.panel({
      cls: 'default promoCode_wrapper',
      title: `${icon('ticket')} ${textOf('cart.promoCode.title')}<span class="colon">:</span> <button type="button" class="btn menuButton aboutPromoCodes" vimo-lang-title="cart.about.title">${icon('info-circle')}</button>`,
      body: template.cart.main.codePromos.content(),
    }),

  // Withdrawn codes are listed even when no valid one is left, so that they can still be removed.
  // A valid code has a tick only if it has neither "from" nor "isIdle": one with a "from" of 20
  // shows that amount in place of the tick, and an idle one shows its note. The hidden block at
  // the end holds the title and the text about promotion codes.
  content: (): string => /* html */ `
<form action="nobots.html" method="post" class="validatePromoCodeWrapper">
  <label for="promoCode" vimo-lang="cart.promoCode.label"></label>
  <div class="errorMessage text-danger" role="alert"></div>
  <div class="input-group">
    <input type="text" id="promoCode" class="form-control" autocomplete="off" autocapitalize="characters" enterkeyhint="done">
    <span class="validatePromoCode"><button type="button" class="btn btn-primary" vimo-lang="cart.promoCode.validate"></button></span>
  </div>
</form>
<ul class="enteredPromos">
  {{#withdrawnPromos}}
  <li data-promo-id="{{id}}">{{code}} <b class="text-danger" vimo-lang="cart.promoCode.isOver"></b> ${removeCode}</li>
  {{/withdrawnPromos}}
</ul>
{{#hasValidCodes}}
<hr>
<h4 vimo-lang="cart.promoCode.inCart"></h4>
<ul class="enteredPromos validatedPromos">
  {{#validatedPromos}}
  <li data-promo-id="{{id}}">{{^from}}{{^isIdle}}${icon('check', 'text-success')}{{/isIdle}}{{/from}}
    <div><span vimo-lang="vimo.modules.promos._datas.promos.{{site}}.{{id}}.data.locales.%LANG%.name"></span> ({{code}})
      {{#from}}<b>${textOf('cart.promoCode.from')} <span vimo-lang-price="{{from}}"></span></b>{{/from}}
      {{#isIdle}}<b vimo-lang="cart.promoCode.isIdle"></b>{{/isIdle}}</div>
    ${removeCode}</li>
  {{/validatedPromos}}
</ul>
{{/hasValidCodes}}
<div hidden><span id="aboutPromoCodes_title" vimo-lang="cart.about.title"></span><span id="aboutPromoCodes_content" vimo-lang="cart.about.content"></span></div>`,

  /** The entry of a code for one promotion, for merchants' templates. */
  row: (): string => /* html */ `
<div class="input-group" data-promo="{{id}}">
  <span class="input-group-text" vimo-lang="vimo.modules.promos._datas.promos.{{site}}.{{id}}.data.locales.%LANG%.name"></span>
  <input type="text" class="form-control">
  <span class="validatePromoCode"><button type="button" class="btn btn-primary" vimo-lang="cart.promoCode.validate"></button></span>
</div>`,
}

/** Places for a merchant's own content around the amounts. */
const customFooter = {
  // The layout calls each of these as a function and puts in what it returns, so a replacement
  // must be a function that gives text. An empty text adds nothing to the page.
  beforeResume: (): string => '',
  // When several people order, the amounts stand higher up in the content, and this place then
  // follows beforeResume directly.
  afterResume: (): string => '',
  afterComplements: (): string => '',
  // Comes after the buttons of either kind, those for catering and the usual ones.
  afterButtons: (): string => '',
}

/** The way on, and above it what stands in its way. */
const buttons = /* html */ `
<div class="cartBottomButtons">
  <div class="whyCartBlocked alert alert-warning" role="status" style="display: none">
    <h4>${icon('warning')} ${textOf('cart.btnsCheck.title')}</h4>
    <ul></ul>
    <a class="changeBranch" href="#" role="button">${changeBranch}</a>
  </div>
  <div class="cartBottomButtonsRight">
    <button type="button" class="btn btn-primary btn-lg btn-block vimoCartContinueBtn vimocanblock nextStepBtn" ${names.emulatedHash}="#!/cart"{{^branchIsOpen}} disabled{{/branchIsOpen}}>
      ${textOf('cart.buttons.cart.continueBtn.label')} <span class="orderTotals"><span class="total"><span class="amount"></span></span></span> ${icon('chevron-right')}
    </button>
  </div>
</div>`

/** What concerns the order as a whole: codes, a quotation, and what it comes to. */
const order = (): string => /* html */ `
<div class="row orderTotals">
  <div class="col-md-6 orderTotals_Left">
    {{#hasCodePromos}}${template.cart.main.codePromos.base()}{{/hasCodePromos}}
    {{#catering}}${template.cart.catering?.base() ?? ''}{{/catering}}
  </div>
  <div class="col-md-6 orderTotals_Right">${template.cart.main.showResume()}${template.cart.catering?.deposit.base() ?? ''}</div>
</div>`

/**
 * The amounts are written twice, in opposite sections, and rendering keeps one of them: among the
 * content when the cart has two or more customers, in the footer otherwise. Both must stay
 * opposite, or the ids inside, such as promoCode, would be in the page twice or not at all. The
 * two kinds of buttons exclude each other in the same way.
 */
function layout(): string {
  // The catering templates may be absent: each use of them falls back to an empty text.
  const { main, catering } = template.cart
  // Taken from the registered templates and not from the constant of the same name above, so that
  // content registered in its place is shown.
  const { customFooter: own } = main
  // On large screens the cart beside the page has this button.
  const hasColumn = !template._themes[vimo.cfg.site.theme]?.settings.elements.floatCart?.always
  // The block for an empty cart and the one for its content are both drawn, whatever the cart
  // holds; no section chooses between them.
  return /* html */ `
<div id="fullCart"{{^isPriced}} class="notPriced"{{/isPriced}}>
  ${main.header()}
  <div class="cartEmpty">
    ${icon('shopping-basket')}
    <h2 vimo-lang="cart.cartEmpty.label"></h2>
    <p vimo-lang="cart.cartEmpty.hint"></p>
    <a class="btn btn-primary btn-lg" href="#!/category/featured" vimo-lang="cart.cartEmpty.toMenu"></a>
  </div>
  <div class="cartContent">
    ${alerts()}
    ${main.customers()}
    {{#canDuplicate}}<button type="button" class="btn btn-link newPerson${hasColumn ? ' hidden-lg hidden-xl' : ''}">${icon('user-plus')} ${textOf('system.newCust')}</button>{{/canDuplicate}}
    {{#isShared}}${order()}{{/isShared}}
    ${template.system.legends.pricesMayChange()}
  </div>
  <div class="cartFooter">
    ${own.beforeResume()}
    {{^isShared}}${order()}{{/isShared}}
    ${own.afterResume()}
    ${main.smartComplements()}
    ${own.afterComplements()}
  </div>
  {{#catering}}${catering?.buttons() ?? ''}{{/catering}}
  {{^catering}}${buttons}{{/catering}}
  ${own.afterButtons()}
</div>`
}

/**
 * The section steps into the view's nutrition object, so what is inside it can read nutritionfacts
 * by that name alone. The title stands outside and takes the name from the view itself.
 */
const nutrition = {
  modal: (): string =>
    template.modal({
      id: 'customerNutritionalValues',
      title: '{{name}}',
      closeBtn: { label: textOf('system.close') },
      body: /* html */ `
{{#nutrition}}
<h4>${icon('info-circle')} ${textOf('cart.nutrition.legend')}</h4>
<div class="row">
  <div class="col-md-6">${template.products.customizeModal.nutritionalValues.canada()}</div>
  <p class="col-md-6 text-muted" vimo-lang="cart.nutrition.disclaimer"></p>
</div>
{{/nutrition}}`,
    }),
}

/**
 * These keys are the names by which the pieces call each other, as in main.header(): whoever
 * renames one must change those calls too.
 */
const main = { fault, header, customers, codePromos, customFooter, layout, nutrition }
// Runs on import. The functions above look up other templates only when they are called, so those
// need to be registered by the first drawing, not before this line.
addTemplates('cart', { main })

/**
 * Derived from the object, so a piece added there has its type without a second list.
 */
type Main = typeof main
declare module '../../../../core/templates' {
  interface CartMainTemplates extends Main {}
}
