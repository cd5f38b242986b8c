/*
 * Builds the markup of the order that stands beside the pages or floats over them. Each template
 * is a function that returns a string in two stages: what stands in ${} is put in when the
 * function is called, while the {{ }} tags stay in the string until it is rendered with a view.
 * Embedded templates become part of the same string, so the view given to an outer one must also
 * hold the fields of the inner ones. The templates of other modules are reached through the shared
 * registry, which is why those modules are imported just for their registration.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import '../../../../styles/sideCart.scss'
import '../../../account/template'
import '../../../products/listTemplate'
import '../update/template'

/**
 * Both sections are kept in the string and the view picks one: with `restaurant` set the cutlery
 * is drawn, with `retail` the basket, with neither no icon at all. As `title` contains this, the
 * views for the side cart and for the floating cart both need these flags.
 */
const cartIcon = `{{#restaurant}}${icon('cutlery', 'hidden-md')}{{/restaurant}}{{#retail}}${icon('shopping-basket')}{{/retail}}`
const title = `${cartIcon} ${textOf('cart.title')}`

const layout = {
  /** What stands beside every page: for whom the next product is, the order, and what it is for. */
  base(): string {
    // Read on each call and not at the top of the module, because this layout is only registered
    // at the end of the module.
    const own = template.cart.side.layout
    return /* html */ `
<div class="row"><div class="col-xs-12">${template.products.clientSelection()}</div></div>
<div class="row"><div class="col-xs-12 sideLayoutBase">
  ${template.account.currentBalance()}
  ${own.sideCart()}
  <div class="selectedAddressWrapper"></div>
  <div class="selectedBranchWrapper"></div>
  ${own.qrcode()}
</div></div>`
  },

  // Starts as an empty cart with an empty footer, both to be filled later. The heading's id
  // differs from the one in the floating cart, so that both can be on one page and each
  // aria-labelledby finds its own title.
  sideCart: (): string => /* html */ `
<div class="sideCartButtonOnly">
  <button type="button" class="btn btn-primary btn-block viewCart">${icon('shopping-basket')} <span class="badge itemsCount hidden-md hidden-lg hidden-xl"></span> ${textOf('cart.buttons.cart.label', '', 'hidden-xs')}</button>
</div>
<section id="sideCart" class="panel panel-default vimoCartEmpty" aria-labelledby="sideCartTitle">
  <div class="panel-heading"><h2 class="panel-title" id="sideCartTitle">${title}</h2></div>
  <div class="panel-body smallCartContentWrapper"><div class="cartContent">
    <div class="cartEmpty">${icon('shopping-basket')} <p vimo-lang="cart.cartEmpty.label"></p></div>
  </div></div>
  <div id="sideCartFooter" class="panel-footer cartFooter orderTotals"></div>
</section>`,

  /** One line of the order. It slides open once it is on the page. */
  itemRow: (): string => /* html */ `
<tr class="ItemContainer" data-item-row="{{irow}}" data-item-id="{{id}}" style="display: none">
  <td class="product_qty_span">{{qty}}x</td>
  <td class="product_name" role="rowheader" vimo-lang-title="vimo.datas.products.{{id}}.locales.%LANG%.name"><span vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</span>{{#customized}} <small>(${textOf('cart.customized')})</small>{{/customized}}</td>
  <td class="product_price" vimo-lang-price="{{total}}"></td>
  <td><button type="button" class="btn removeProduct" vimo-lang-title="system.remove">${icon('times')}</button></td>
</tr>`,

  // The action buttons appear only if the view has `btns`. The floating cart embeds this footer in
  // its own string, so there the same field decides whether they come in addition to its own
  // checkout button.
  footer: (): string => /* html */ `
<div class="CartTotal">
  <div class="cartSubtotal">${textOf('cart.subtotal.label')} <span class="amount" vimo-lang-price="0.00"></span></div>
  ${template.cart.amountLines()}
</div>
{{#btns}}${template.cart.buttons.actions.layout()}{{/btns}}`,

  // `mobileQr` is a field of the view as well as the id of the empty box below. A view without the
  // field gets the title for customers who have no app.
  qrcode: (): string => /* html */ `
<section class="panel panel-default qrCodeWrapper hidden-xs hidden-sm">
  <div class="panel-heading"><h3 class="panel-title">${icon('mobile')} {{#mobileQr}}${textOf('cart.qr.hasApp.title')}{{/mobileQr}}{{^mobileQr}}${textOf('cart.qr.noApp.title')}{{/mobileQr}}</h3></div>
  <div class="panel-body text-center"><div id="mobileQr"></div></div>
</section>`,

  floating: {
    /** The button over the page, and the cart that grows out of it. */
    base: (): string => /* html */ `
<div class="floating-cart-container hidden-lg">
  <button type="button" class="floating-cart-trigger" vimo-lang-title="cart.title" aria-expanded="false">
    <span class="faces">${icon('shopping-basket')}${icon('times')}</span>
    <ul class="count"><li>0</li><li aria-hidden="true">0</li></ul>
    ${textOf('cart.title', '', 'cartName')}
    <span class="orderTotals"><span class="total"><span class="amount"></span></span></span>
  </button>
  <section class="floating-cart" tabindex="-1" aria-labelledby="floatingCartTitle">
    <header><h2 id="floatingCartTitle">${title}</h2></header>
    <div class="smallCartContentWrapper">
      <div class="cartContent"></div>
      <div class="orderTotals">${template.cart.side.layout.footer()}</div>
    </div>
    <footer>
      <button type="button" class="btn btn-default btn-block viewCart" vimo-lang="cart.viewFullCart"></button>
      <div class="floating-cart-checkoutBtn">${template.cart.buttons.nextStep(true)}</div>
    </footer>
  </section>
</div>`,
  },
}

addTemplates('cart', { side: { layout } })

/**
 * Taken from the object itself, so a template added to it is known to the registry's type without
 * being listed again.
 */
type Layout = typeof layout
declare module '../../../../core/templates' {
  interface SideTemplates extends Layout {}
}
