/*
 * Builds the markup for product lists and category pages as Mustache text, and registers it under
 * `products`. Each template is filled in two passes: `${…}` is resolved when the function is
 * called, while `{{…}}` stays in the string until a view is rendered into it. The larger templates
 * fetch their parts through the shared `template` registry, so `addTemplates` must have run before
 * they are called. The page comes with an empty list, and the list items are a template of their
 * own that brings in name, stock, price and buttons.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'

/** A text of the product that may hold markup; `initial` stands there until it is rendered. */
const productText = (tag: string, field: 'name' | 'description', further = ''): string =>
  `<${tag}${further} vimo-lang="{{localepath}}.${field}">{{{${field}}}}</${tag}>`

/**
 * The value stands on the `li`, not on the link, so a click handler has to read it from there.
 * `further` goes in as it is, behind the text, so it must be finished markup. For example,
 * `order('price-asc', …, 'price')` gives the text `products.list.sort.mode.price`, followed by the
 * muted text `products.list.sort.order.price-asc`.
 */
const entry = (value: string, image: string, path: string, further = ''): string =>
  `<li data-value="${value}"><a class="dropdown-item" href="#">${icon(image)} ${textOf(path)}${further}</a></li>`
/** An icon alone doesn't tell everybody which end comes first. */
const order = (value: string, image: string, by: 'name' | 'price'): string =>
  entry(value, image, `products.list.sort.mode.${by}`, textOf(`products.list.sort.order.${value}`, '', 'text-muted'))

/**
 * `toggle` is a class that tells the two menus apart, and `shown` is the icon that the button
 * starts with. Its label is there for screen readers only, since the icon alone says nothing to
 * them. The caller supplies the surrounding element with the class `dropdown`, and `entries` must
 * be finished `li` elements.
 */
const menu = (toggle: string, shown: string, path: string, entries: string): string => /* html */ `
<button type="button" class="btn btn-default dropdown-toggle ${toggle}" data-bs-toggle="dropdown" aria-expanded="false">
  ${icon(shown)}${textOf(path, '', 'sr-only')}<b class="caret"></b>
</button>
<ul class="dropdown-menu dropdown-menu-end">${entries}</ul>`

/** Where to go on when there is nothing to order here. */
const wayOut = /* html */ `
<a class="btn btn-default" href="#!/categories">${icon('cutlery')} ${textOf('products.alerts.wholeMenu')}</a>`

/** Whoever hears the page hears "Add" at every product: its name says which. */
const named = 'aria-describedby="ProductName{{id}}"'
/** By its id the keyboard finds the heart again that is drawn anew with each favourite. */
const heart = `id="Heart{{id}}" ${named}`

/** What an add button has while its product can't be ordered. */
const whenBlocked = (text: string): string =>
  `{{#isUncounted}}${text}{{/isUncounted}}{{^isUncounted}}{{#outOfStock}}${text}{{/outOfStock}}{{^outOfStock}}{{^isAvailable}}${text}{{/isAvailable}}{{/outOfStock}}{{/isUncounted}}`

/**
 * The text that `addBtn` hands to `whenBlocked` closes the class attribute itself and leaves the
 * quote of `aria-disabled` open, because the quote that follows in the template closes whichever
 * attribute came last. Change both together, or the tag breaks. With `forceCustomize` the main
 * button is labelled for customizing and the second button is dropped. Otherwise the second one
 * opens the choices of a customizable product, or the details of another one. The placeholder of
 * the heart stays in the page for guests too, only empty.
 */
const buttons = {
  addBtn: (): string => /* html */ `
<div class="btn-group ProductAddToCart">
  <button type="button" class="btn btn-primary addFromList{{#isUncounted}} isUncounted disabled{{/isUncounted}}{{^isUncounted}}${whenBlocked(' disabled" aria-disabled="true')}{{/isUncounted}}" data-productid="{{id}}" data-action="{{#builder}}builder{{/builder}}{{^builder}}add{{/builder}}" ${named}>
    ${icon('plus')} {{#forceCustomize}}${textOf('products.buttons.customize')}{{/forceCustomize}}{{^forceCustomize}}${textOf('products.buttons.addtocart')}{{/forceCustomize}}
  </button>
  {{^forceCustomize}}{{#customizable}}
  <button type="button" class="btn btn-default openInformationModal" data-action="customize" data-productid="{{id}}" ${named}>${icon('ellipsis-v')}${textOf('products.buttons.customize', '', 'sr-only')}</button>
  {{/customizable}}{{^customizable}}
  <button type="button" class="btn btn-default openInformationModal productDetails" data-productid="{{id}}" ${named}>${icon('ellipsis-v')}${textOf('products.customize.tabs.infos', '', 'sr-only')}</button>
  {{/customizable}}{{/forceCustomize}}
  ${template.products.buttons.favorite()}
</div>`,

  /** The heart: a signed-in customer's favourites of the product, or the way to the first one. */
  favorite: (): string => /* html */ `
{{#favoriteProductsEnabled}}
<span class="favoriteBtnPlaceholder">{{^isGuest}}{{#user.id}}
  {{#favorite}}
  <button type="button" class="btn btn-link favoriteDropdownToggle" data-bs-toggle="dropdown" aria-expanded="false" data-productid="{{id}}" ${heart}>${icon('heart', 'isAFavorite')}${textOf('products.favoriteProducts.title', '', 'sr-only')}</button>
  <ul class="dropdown-menu dropdown-menu-end favoriteDropdown" data-productid="{{id}}"></ul>
  {{/favorite}}
  {{^favorite}}
  <button type="button" class="btn btn-link favProducts" data-productid="{{id}}" ${heart}>${icon('heart-o')}${textOf('products.buttons.addToFavorites', '', 'sr-only')}</button>
  {{/favorite}}
{{/user.id}}{{/isGuest}}</span>
{{/favoriteProductsEnabled}}`,
}

/**
 * In `layout` the outer `div` is opened and closed under the same flag, `productsListOnly`, in two
 * separate places: changing one condition alone leaves the markup unbalanced. A category that
 * isn't available gets only the warning and the way out below its header, without list or footer.
 * `layoutMode` merely hides search and sorting with a class, so their elements can be found even
 * when they are switched off.
 */
const products = {
  buttons,

  /** The page of a category, or its list alone inside another page. */
  layout: (): string => /* html */ `
{{^productsListOnly}}<div id="productsPage" data-catid="{{id}}"{{#isGrouped}} class="isGrouped"{{/isGrouped}}>
  <header class="productsPageHeader">
    {{#isAvailable}}{{#hasBanner}}
    <div class="categoryBanner"><div class="categoryBannerInner" data-image-id="{{bannerid}}" data-image-loaded="false"></div></div>
    {{/hasBanner}}{{/isAvailable}}
    <h1 class="categoryTitle">
      {{#parent}}<span{{#parent_localepath}} vimo-lang="{{parent_localepath}}"{{/parent_localepath}}>{{{parent}}}</span> ${icon('chevron-right')}{{/parent}}
      <span class="active"{{#title_localepath}} vimo-lang="{{title_localepath}}"{{/title_localepath}}>{{{title}}}</span>
      <small class="productsCount"></small>
    </h1>
    ${template.products.layoutMode()}
  </header>
  {{#description}}<div class="alert alert-info CategoryDescription" vimo-lang="{{description_localepath}}"></div>{{/description}}
{{/productsListOnly}}
  {{^isAvailable}}<div class="alert alert-warning categoryUnavailable"><p>${textOf('products.alerts.categoryUnavailable.text')}</p>${wayOut}</div>{{/isAvailable}}
  {{#isAvailable}}
  {{#btn_checkout}}<div class="wayOn"><button type="button" class="btn btn-primary btn-lg goToCheckout vimoComplementsContinueBtn vimocanblock">${textOf('cart.buttons.complements.continueBtn.label')} ${icon('chevron-right')}</button></div>{{/btn_checkout}}
  ${template.products.alerts()}
  ${template.branchs.state()}
  ${template.branchs.offHoursWarning()}
  <div class="noProductsFound" style="display: none">${icon('cutlery')}<p>${textOf('products.alerts.noitemsfound.text')}</p>${wayOut}</div>
  {{^productsListOnly}}<h2 class="sr-only" vimo-lang="products.list.title.items"></h2>{{/productsListOnly}}
  <div class="ProductsList ProductsList_layout_grid"><ul class="clearfix"></ul></div>
  <div class="productsPageFooter">
    <div class="ProductsFooterButtons"></div>
  </div>
  {{/isAvailable}}
{{^productsListOnly}}</div>{{/productsListOnly}}`,

  /** Search, sort and view. What the site doesn't offer stays hidden. */
  layoutMode: (): string => /* html */ `
<div class="sortFilterAndLayout">
  <form action="nobots.html" class="searchProductsTypeAhead{{^canSearch}} hidden{{/canSearch}}">
    <input type="text" class="form-control" autocomplete="off" vimo-lang="products.list.options.search.field.label" vimo-lang-title="products.list.options.search.field.label">
    <button type="button" class="btn btn-default search">${icon('search')}${textOf('products.list.options.search.field.label', '', 'sr-only')}</button>
  </form>
  <div class="dropdown sortProductsBy{{^canSort}} hidden{{/canSort}}">${menu(
    'currentSort',
    'sort-alpha-asc',
    'products.list.sort.title',
    order('name-asc', 'sort-alpha-asc', 'name') +
      order('name-desc', 'sort-alpha-desc', 'name') +
      '<li class="divider" aria-hidden="true"></li>' +
      order('price-asc', 'sort-amount-asc', 'price') +
      order('price-desc', 'sort-amount-desc', 'price'),
  )}</div>
  <div id="layoutToggle" class="dropdown layoutToggle">${menu(
    'currentView',
    'th',
    'products.view.title',
    entry('grid', 'th', 'products.view.mode.grid') + entry('list', 'th-list', 'products.view.mode.list'),
  )}</div>
</div>`,

  // Bootstrap takes the closed alert out of the page, and nothing here remembers that: rendering
  // again with `needidcard` brings it back. `layout` includes it only for an available category.
  alerts: (): string => /* html */ `
{{#needidcard}}
<div class="alert alert-info alert-dismissible needIdCard" role="alert">
  <button type="button" class="close" data-bs-dismiss="alert"><span aria-hidden="true">&times;</span>${textOf('system.close', 'Close', 'sr-only')}</button>
  ${icon('id-card-o')} ${textOf('products.alerts.needid.text')}
</div>
{{/needidcard}}`,

  /** What is coming, as long as it is on its way. */
  placeholders: (): string =>
    `<li class="spinner ProductPlaceholder" role="status">${textOf('system.loading.spinner', '', 'sr-only')}</li>${'<li class="spinner ProductPlaceholder" aria-hidden="true"></li>'.repeat(5)}`,

  // Gives bare `li` elements, which need a `ul` around them such as the one in `layout`. No
  // products give an empty string.
  list: (): string => `{{#products}}${template.products.listItem()}{{/products}}`,

  // The condition encloses the whole `li`, so a product that isn't available leaves no trace in
  // the list, not even an empty item.
  listItem(): string {
    // Used twice below, under `nameAbove` and under its opposite, so just one copy is rendered and
    // the id stays unique within the item. The buttons refer to it: for the product 7 both sides
    // say `ProductName7`. The space before `id` is needed, because `productText` puts this text
    // directly behind the tag name.
    const name = `<div class="ProductName">${productText('h3', 'name', ' id="ProductName{{id}}"')}</div>`
    // A special price is added in front of the regular one and doesn't replace it. A bundle also
    // shows its make-up: a `minQty` of 6 reads "6 ×" and then the unit price. Without `showPrice`
    // the price element stays, but empty.
    return /* html */ `
{{#isAvailable}}<li id="Product{{id}}" class="ItemContainer well Boxed clearfix{{^nameAbove}} nameUnderImage{{/nameAbove}}{{#gallery}} lightGalleryEnabled{{/gallery}}{{#specialPrice_locale}} hasSpecialPrice{{/specialPrice_locale}}" data-productid="{{id}}" data-lang-parsed="true" data-price="{{price}}" data-name="{{name}}">
  {{#specialPrice_locale}}<div class="specialPrice-ribbon">${textOf('products.list.special')}</div>{{/specialPrice_locale}}
  {{#nameAbove}}${name}{{/nameAbove}}
  ${template.products.productImage()}
  {{^nameAbove}}${name}{{/nameAbove}}
  <div class="ProductDescription">${productText('p', 'description', ' data-truncated="false"')}</div>
  <div class="ItemInclusionsAndExtras"></div>
  <div class="stockUnits">${template.products.stockUnits()}</div>
  <div class="PreparationTime">{{#preptime}}${icon('clock-o')} <span vimo-lang="products.page.description.minutes" data-minutes="{{preptime}}"></span>{{/preptime}}</div>
  <div class="ProductPrice">{{#showPrice}}{{#specialPrice_locale}}<span class="specialPrice" vimo-lang-price="{{leastSpecialPrice}}"></span>{{/specialPrice_locale}}<span class="regularPrice" vimo-lang-price="{{leastPrice}}"></span>{{#isBundle}} <small>{{minQty}} × <span vimo-lang-price="{{unitPrice}}"></span></small>{{/isBundle}}{{/showPrice}}</div>
  ${template.products.buttons.addBtn()}
</li>{{/isAvailable}}`
  },

  // Being sold out wins over any number in `inStock`. That field is both condition and number: 12
  // gives "12 " before the text with `showQtyUnits`, and the text alone without it. If neither
  // field is set, nothing is rendered.
  stockUnits: (): string =>
    `{{#outOfStock}}${textOf('products.stock.outOfStock', '', 'outOfStock')}{{/outOfStock}}{{^outOfStock}}{{#inStock}}<span class="inStock">{{#showQtyUnits}}{{inStock}} {{/showQtyUnits}}${textOf('products.stock.inStock')}</span>{{/inStock}}{{/outOfStock}}`,

  /** Whom the next products are for. */
  clientSelection: ({ cls = '' }: { cls?: string } = {}): string => /* html */ `
{{#multipleCustomers.enabled}}
<div class="input-group productsClientSelection ${cls}">
  <button type="button" class="btn btn-default addCustomer" data-toggle="tooltip" vimo-lang-tooltip="products.layout.addCust.tooltip">${icon('user-plus')}${textOf('system.newCust', '', 'sr-only')}</button>
  <select class="form-control productsClientSelectionField" vimo-lang-title="system.customer">{{#customers}}<option value="{{row}}">{{#name}}{{name}}{{/name}}{{^name}}Client #{{nb}}{{/name}}</option>{{/customers}}</select>
  <button type="button" class="btn btn-default howTo_multipleCustomers" vimo-lang-title="products.layout.addCust.help">${icon('question-circle')}</button>
</div>
{{/multipleCustomers.enabled}}`,
}

// The key must match the `template.products` by which the templates above call one another.
addTemplates('products', products)

/**
 * Taken from the object itself, so a template added there is typed without a second list to
 * maintain.
 */
type Products = typeof products

declare module '../../core/templates' {
  // Merges with the interface of the core module, which gives callers of `template.products` these
  // members with their parameters checked.
  interface ProductsTemplates extends Products {}
}
