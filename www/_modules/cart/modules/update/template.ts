import { classes, icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { names } from '../../names'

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

/** A line of amounts. What comes to nothing is there, out of sight, for the refresh to show it. */
export const amountLine = (button = ''): string => /* html */ `
<div class="{{name}} {{more}}{{#isReduced}} ${names.reduced}{{/isReduced}}"{{#code}} data-tax-code="{{code}}"{{/code}}{{^isShown}} style="display: none"{{/isShown}}>
  <span><span vimo-lang="{{label}}"></span>{{#rate}} ({{rate}}):{{/rate}}${button}</span>
  <span class="amount">{{#open}}<span vimo-lang="{{open}}"></span>{{/open}}{{^open}}{{sign}}<span vimo-lang-price="{{amount}}"></span>{{/open}}</span>
</div>`

/** What an order comes to, for whatever sums it up. `tip` stands in place of the tip's line where that can be changed. */
const amountLines = (tip = amountLine()): string =>
  `{{#amountLines}}{{#isTip}}${tip}{{/isTip}}{{^isTip}}${amountLine()}{{/isTip}}{{/amountLines}}`

const cart = { amountLines, buttons }
type Templates = typeof cart
addTemplates('cart', cart)

declare module '../../../../core/templates' {
  interface CartTemplates extends Templates {}
}
