import { textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'

const cause = (name: string): string => textOf(`cart.failed.causes.${name}`)
const productName = '<b vimo-lang="vimo.datas.products.{{product}}.locales.%LANG%.name">{{name}}</b>'
/** A link to the place in the cart where the customer can mend it. */
const toPlace = (text: string): string =>
  `<a class="toCause" href="#!/cart" data-crow="{{crow}}" data-product="{{product}}">${text}</a>`

const btnsCheck = {
  /** One of the reasons why the order can't go on: what exactly is behind it, where that is known. */
  reason: (): string => /* html */ `
{{#causes}}
<li data-error="{{code}}">
  {{#idle}}${toPlace(`<b>{{name}}{{^name}}${textOf('cart.customers.client')} #{{nb}}{{/name}}</b> ${cause('idle')}`)}{{/idle}}
  {{#meals.length}}${cause('meal')}{{/meals.length}}{{#meals}} <a href="#!/category/{{id}}" vimo-lang="vimo.datas.categories.{{menu}}.{{id}}.locales.%LANG%.name"></a>{{/meals}}
  {{#isGone}}${toPlace(`${productName} ${cause('isGone')}`)}{{/isGone}}
  {{#excess}}${toPlace(`${productName}. ${textOf('products.stock.left')} {{left}}. ${cause('ordered')} {{ordered}}.`)}{{/excess}}
  {{#bundle}}${toPlace(`<b vimo-lang="vimo.modules.promos._datas.promos.{{site}}.{{promo}}.data.locales.%LANG%.name">{{name}}</b> ${cause('bundle')} {{by}}${cause('bundleOrdered')} {{ordered}}.`)}{{/bundle}}
  {{#short}}<a href="#!/category/featured">${cause('add')} <b vimo-lang-price="{{missing}}"></b> ${cause('more')} <span vimo-lang-price="{{least}}"></span></a>{{/short}}
</li>
{{/causes}}
{{^causes}}
<li data-error="{{code}}">
  {{#email}}${template.checkout.validEmailRequired()}{{/email}}
  {{^email}}{{#isOfBranch}}<a class="changeTime" href="#!/cart" role="button">{{/isOfBranch}}<span vimo-lang="cart.failed.reasons.{{code}}" vimo-lang-fallback="checkout.failed.reasons.{{code}}"></span>{{#isOfBranch}}</a>{{/isOfBranch}}{{/email}}
</li>
{{/causes}}`,
}

/** Asks for an e-mail address that works. `limit` is the largest order without one; else the site's own is shown. */
const validEmailRequired = (): string => /* html */ `
<span vimo-lang="checkout.failed.reasons.validEmailRequired.info"></span><span class="validEmailAmount" vimo-lang-price="{{#limit}}{{limit}}{{/limit}}{{^limit}}vimo.datas.options.menu.validEmailRequired.maxAmnt{{/limit}}"></span>.
<a href="#!/account" vimo-lang="checkout.failed.reasons.validEmailRequired.gotoAccnt"></a>`

addTemplates('btnsCheck', btnsCheck)
addTemplates('checkout', { validEmailRequired })

type Templates = typeof btnsCheck

declare module '../../core/templates' {
  interface TemplateTree {
    btnsCheck: ReasonTemplates
  }
  interface ReasonTemplates extends Templates {}
  interface CheckoutTemplates {
    validEmailRequired: typeof validEmailRequired
  }
}
