/*
 * Builds table rows for products ordered before. `base` joins pieces from the cart, the product
 * templates and its own `pricing` into one Mustache text, whose sections then decide per product
 * what shows. A product without `isAvailable` gets a struck-out name and an alert.
 */
import { closeButton } from '../layout'
import { productName } from '../markup'
import { addTemplates, template } from '../templates'

const recentOrders = {
  /** Recently ordered products, each with a button that puts it into the cart again. */
  base(): string {
    // Read at each call, not on import: this part of the tree must have been filled by then, or
    // the destructuring throws.
    const { builder, inclusions, extras, halfnhalf } = template.cart.main.rowParts.customized
    // The pieces are called whatever the products are, even for an empty list; the sections only
    // choose among their texts later. Where `halfnhalf` is a record, the lookup in its section
    // starts there, so its fields come before the product's of the same name.
    return /* html */ `
{{#products}}
<tr class="ItemContainer{{^isAvailable}} alert-danger{{/isAvailable}}" data-id="{{id}}" data-item-row="{{irow}}" data-isAvailable="{{#isAvailable}}true{{/isAvailable}}{{^isAvailable}}false{{/isAvailable}}">
  {{#showimage}}<td class="product_image">${template.products.productImage()}</td>{{/showimage}}
  <td class="product_name_and_extras">
    <div class="product_name">
      {{#halfnhalf}}<i class="fa fa-adjust fa-flip-horizontal" aria-hidden="true"></i>{{/halfnhalf}}
      {{#isAvailable}}${productName('product_name_span')}{{/isAvailable}}
      {{^isAvailable}}<s>${productName('product_name_span')}</s>{{/isAvailable}}
      <span class="itemUnavailable" vimo-lang="products.availability.unavailable"></span>
    </div>
    {{^isAvailable}}
    <div class="alert alert-danger">${closeButton('alert')}
      <span vimo-lang="products.favoriteProducts.actions.unavailable.firstPart"></span>
      <b>${productName()}</b>
      <span vimo-lang="products.favoriteProducts.actions.unavailable.secondPart"></span>
    </div>
    {{/isAvailable}}
    {{#builder}}${builder()}{{/builder}}
    {{#customized}}
    <ul class="productCustomizations">${inclusions()}${extras()}</ul>
    {{#halfnhalf}}
    <div class="secondHalf"><i class="fa fa-adjust" aria-hidden="true"></i> ${productName()}<ul class="productCustomizations">${halfnhalf.extras()}</ul></div>
    {{/halfnhalf}}
    {{/customized}}
  </td>
  ${template.system.base.recentOrders.pricing()}
  <td class="product_add"><button type="button" class="btn btn-primary" vimo-lang="categories.summary.add"></button></td>
</tr>
{{/products}}`
  },
  // `base` fetches this through the tree, so a replacement of it alone changes the price cell in
  // each row.
  pricing: (): string => /* html */ `
<td class="product_price">
  <h5 class="mobileTH hidden-md hidden-lg hidden-xl" vimo-lang="cart.table.headers.total"></h5>
  <span class="amount" vimo-lang-price="{{total}}"></span>
</td>`,
}

addTemplates('system', { base: { recentOrders } })

declare module '../templates' {
  interface BaseTemplates {
    recentOrders: typeof recentOrders
  }
}
