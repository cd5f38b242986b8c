import { productName, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'

const included = '<span class="right" vimo-lang-price="0.00"></span>'
const adjust = (turn = ''): string => `<i class="fa fa-adjust ${turn}" aria-hidden="true"></i>`
const struck = '{{^isAvailable}}unavailable{{/isAvailable}}'
/** What can't be had any more says so behind its name. */
const gone = `{{^isAvailable}}${textOf('products.availability.unavailable', '', 'itemUnavailable')}{{/isAvailable}}`

/**
 * What the customer has chosen for an item, drawn in the view of that item. Sections name their path whole: opened
 * step by step, an inner record without the field would show that of the record around it.
 */
const customized = {
  _dry: {
    extraItems: (): string => /* html */ `
{{#items}}
<li class="extraItem ${struck}" data-id="{{id}}">
  <span class="extra_price right" vimo-lang-price="{{price}}"></span>
  {{#side}}{{#left}}${adjust('fa-flip-horizontal')}{{/left}}{{#full}}<i class="fa fa-circle" aria-hidden="true"></i>{{/full}}{{#right}}${adjust()}{{/right}}{{/side}}
  ${productName('product_name_span', '{{{defaultname}}}')}{{#inclusions}}, ${productName(struck)}{{/inclusions}}
  {{#multiple}}<i>x {{qty}}</i>{{/multiple}} ${gone}
</li>
{{/items}}`,
  },

  builder: (): string => /* html */ `
<ul class="productCustomizations">
  {{#builder.steps}}
  <li class="extraGroup"><b vimo-lang="vimo.datas.products.{{id}}.builder.steps.{{stepCount}}.locales.label"></b>
    <ul>{{#groups}}${template.cart.main.rowParts.customized.builderGroups()}{{/groups}}</ul></li>
  {{/builder.steps}}
</ul>`,

  builderGroups: (): string => /* html */ `
{{#items.length}}<li vimo-lang="vimo.datas.products.{{id}}.builder.steps.{{stepCount}}.groups.{{groupCount}}.locales.label"></li>{{/items.length}}
{{#items}}
<li class="extraItem ${struck}" data-id="{{id}}"><span class="right" vimo-lang-price="{{unitprice}}"></span>${productName()} ${gone}
  {{#inclusions}}<div class="${struck}">${productName('', '{{{defaultname}}}')} ${gone}</div>{{/inclusions}}</li>
{{/items}}
{{^items.length}}<li class="text-muted" vimo-lang="cart.noItemsInStep"></li>{{/items.length}}`,

  inclusions(): string {
    const inclusion = /* html */ `
{{#selected}}
<li class="inclusion_info ${struck}" data-inclusion="{{id}}">${included}${productName()} ${textOf('cart.included')} ${gone}</li>
{{#inclusions}}{{#selected}}<li class="${struck}">${included}${productName()} ${textOf('cart.included')} ${gone}</li>{{/selected}}{{/inclusions}}
${template.cart.main.rowParts.customized.extras('inclusions_child', true)}
{{/selected}}`
    return `{{#inclusions.groups}}${inclusion}{{/inclusions.groups}}{{^inclusions.groups}}{{#inclusions}}${inclusion}{{/inclusions}}{{/inclusions.groups}}`
  },

  /** The extras by group: those of a product, or the list that an inclusion brings along. */
  extras(cls = '', add_ul = false): string {
    const items = template.cart.main.rowParts.customized._dry.extraItems()
    const groups = /* html */ `
{{#extras}}
{{#groups}}<li class="extraGroup ${cls}"><b vimo-lang="vimo.datas.products.{{id}}.extras.groups.{{grow}}.label.%LANG%"></b><ul>${items}</ul></li>{{/groups}}
{{^groups}}{{#items.length}}<li class="extraGroup ${cls}"><b vimo-lang="{{label}}">Groupe {{grow}}</b><ul>${items}</ul></li>{{/items.length}}{{/groups}}
{{/extras}}`
    return add_ul ? `{{#extras.length}}<li><ul>${groups}</ul></li>{{/extras.length}}` : groups
  },

  halfnhalf: {
    extras: (): string => template.cart.main.rowParts.customized.extras(),
  },
}

const main = { rowParts: { customized } }
addTemplates('cart', { main })

type Customized = typeof customized

declare module '../../core/templates' {
  interface TemplateTree {
    cart: CartTemplates
  }
  interface CartTemplates {
    main: CartMainTemplates
    /** The small carts. Whoever has found one on the page finds its templates too. */
    side: { layout: SideTemplates }
  }
  interface SideTemplates {}
  interface CartMainTemplates {
    rowParts: CartRowTemplates
  }
  interface CartRowTemplates {
    customized: CartCustomizedTemplates
  }
  interface CartCustomizedTemplates extends Customized {}
}
