import { addTemplates, template } from '../../core/templates'

const btnsCheck = {
  /** One of the reasons why the order can't go on. */
  reason: (): string => /* html */ `
<li data-error="{{code}}">
  {{#email}}${template.checkout.validEmailRequired()}{{/email}}
  {{^email}}<span vimo-lang="cart.failed.reasons.{{code}}" vimo-lang-fallback="checkout.failed.reasons.{{code}}"></span>{{/email}}
</li>`,
}

addTemplates('btnsCheck', btnsCheck)

declare module '../../core/templates' {
  interface TemplateTree {
    btnsCheck: typeof btnsCheck
  }
}
