import { classes, icon, productName, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

/** The buttons below the carts. In their `mobile` form they are made for thumbs. */
const buttons = {
  actions: {
    layout: (mobile = false): string => /* html */ `
<div class="${classes('cartButtons cartActionsBtns clearfix', mobile && 'row right')}">
  ${template.cart.buttons.cartButton(mobile)}${template.cart.buttons.nextStep(mobile)}
</div>`,
  },

  cartButton(mobile = false): string {
    const button = classes('btn btn-primary', mobile && 'btn-lg')
    const size = mobile ? 'fa-lg' : ''
    return /* html */ `
<div class="btn-group ViewCartBtn">
  <button type="button" class="${button} cartBtn viewCart">
    ${icon('shopping-basket', size)} <span class="badge itemsCount hidden-md hidden-lg hidden-xl"></span>
    ${textOf('cart.buttons.cart.label', '', 'hidden-xs')}
  </button>
  <button type="button" class="${button} cartBtnDD" data-bs-toggle="dropdown" aria-expanded="false" vimo-lang-title="cart.buttons.cart.more">${icon('caret-down', size)}</button>
  <ul class="dropdown-menu dropdown-menu-end">
    <li><button type="button" class="dropdown-item emptyCart">${icon('trash-o', size)} ${textOf('cart.buttons.cart.empty.label')}</button></li>
  </ul>
</div>`
  },

  nextStep: (mobile = false): string => /* html */ `
<button type="button" class="${classes('btn btn-success nextStepBtn vimocanblock', mobile ? 'btn-lg btn-block' : 'right')}">
  ${textOf('cart.buttons.cart.continueBtn.label')} ${icon('chevron-right')}
</button>`,
}

/** The promotion of an item, below its name. */
const itemPromo = (): string => /* html */ `
<div class="GreenDiscount" data-type="ItemPromo">
  {{#isOpen}}<button type="button" class="btn btn-link promoInfo" data-promoid="{{id}}">${icon('info-circle')} <span vimo-lang="{{path}}">{{name}}</span></button>{{/isOpen}}
  {{^isOpen}}<span vimo-lang="{{path}}">{{name}}</span>{{/isOpen}}
  {{#linked}} - {{linked}}{{/linked}}
  {{#selection}} -
    {{#isChoice}}<a href="#" data-promo="{{id}}">${productName('', '', '{{selection}}')} ${icon('pencil')}</a>{{/isChoice}}
    {{^isChoice}}${productName('', '', '{{selection}}')}{{/isChoice}}
  {{/selection}}
</div>`

/** The frame of what a promotion is about. */
const promoPopover = (): string => /* html */ `
<div class="popover promoPopover" role="tooltip">
  <div class="popover-arrow"></div>
  <h3 class="popover-header"></h3>
  <div class="popover-body"></div>
  <div class="popover-footer"><a href="#!/category/promos/{{id}}" vimo-lang="promos.info.more"></a></div>
</div>`

const cart = { buttons, itemPromo, promoPopover }
type Templates = typeof cart
addTemplates('cart', cart)

declare module '../../../../core/templates' {
  interface CartTemplates extends Templates {}
}
