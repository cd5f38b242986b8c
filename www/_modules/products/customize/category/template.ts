/*
 * Registers the Mustache-style templates with which a grouped category offers its products as one
 * choice, either a drop-down list or buttons. The base picks one of the two by buttonsProduct and
 * leaves an empty customizeModalWrapper below it, where choose in choosing.ts puts the product's
 * form. That code finds the controls by the names, classes and data attributes written here, so
 * both must change together.
 */
import { icon } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import '../../../../styles/chooser.scss'

const heading = /* html */ `
<h2 class="chooserTitle" id="chooser_{{catid}}" vimo-lang="vimo.datas.categories.{{branch}}.{{catid}}.options.groupProducts.label" vimo-lang-fallback="products.wrapper.format"></h2>`

/**
 * A size without a width takes the full row: with lg at 3 this gives col-lg-3, without btns
 * col-lg-12.
 */
const columns = (size: string): string => `col-${size}-{{btns.${size}}}{{^btns.${size}}}12{{/btns.${size}}}`

const size = `{{#size}}{{#sizeFeminine}}({*locale:products.sizes.{{size}}.feminin*}) {{/sizeFeminine}}{{^sizeFeminine}}({*locale:products.sizes.{{size}}*}) {{/sizeFeminine}}{{/size}}`

const wrapper = {
  /** One choice in place of a list of products, and below it the form of the one that is chosen. */
  base: (): string => /* html */ `
<div class="categoryWrapper" data-catid="{{catid}}">
  <div class="chooser">
    {{^buttonsProduct}}${template.products.wrapper.select()}{{/buttonsProduct}}
    {{#buttonsProduct}}${template.products.wrapper.buttons()}{{/buttonsProduct}}
  </div>
  <div class="row"><div class="col-xs-12"><div class="customizeModalWrapper"></div></div></div>
</div>`,

  // Unavailable products get no option, while those out of stock stay visible but disabled. The
  // empty first option is selected when hasDefault is not set.
  select: (): string => /* html */ `
${heading}
<select class="form-control" name="category_{{catid}}_wrapper" aria-labelledby="chooser_{{catid}}">
  <option value="" data-status="disabled" disabled{{^hasDefault}} selected{{/hasDefault}} vimo-lang="genericTerms.select.choose"></option>
  {{#groups}}{{#products}}{{#isAvailable}}${template.products.wrapper.option()}{{/isAvailable}}{{/products}}{{/groups}}
</select>`,

  buttons: (): string => /* html */ `
${heading}
<div class="categoryWrapperContent"><div class="itemsButtons" role="group" aria-labelledby="chooser_{{catid}}">
  {{#groups}}<div class="buttonGroup col-sm-{{grpWidth}}"><div class="row">{{#products}}${template.products.wrapper.buttonItem()}{{/products}}</div></div>{{/groups}}
</div></div>`,

  // Unlike the list, this keeps unavailable products too, as disabled buttons. The data-value is
  // what choose reads as the product's id.
  buttonItem: (): string => /* html */ `
<div class="selectButton ${['xs', 'sm', 'md', 'lg'].map(columns).join(' ')}">
  <button type="button" role="button" class="btn btn-default btn-block" name="category_{{catid}}_product_{{id}}" data-value="{{id}}" aria-pressed="false"{{^canBeOrdered}} disabled{{/canBeOrdered}}>
    ${icon('check')}<span vimo-lang="{{localepath}}.name"{{#outOfStock}} vimo-inStock="0"{{/outOfStock}}>{{{name}}}</span>
    {{#showPrice}}<small class="price" vimo-lang-price="{{charged}}"></small>{{/showPrice}}
  </button>
</div>`,

  option: (): string =>
    `<option value="{{id}}" vimo-lang="{{localepath}}.name" vimo-lang-append=" ${size}{{#showPrice}}- {*price:{{charged}}*}{{/showPrice}}"{{#outOfStock}} disabled vimo-inStock="0"{{/outOfStock}}{{^outOfStock}}{{#inStock}} vimo-inStock="{{inStock}}"{{/inStock}}{{/outOfStock}}>{{name}}</option>`,
}
// The templates reach each other through template.products.wrapper when they are called, so this
// must have run before one is rendered.
addTemplates('products', { wrapper })

type Wrapper = typeof wrapper
declare module '../../../../core/templates' {
  interface ProductsTemplates {
    wrapper: Wrapper
  }
}
