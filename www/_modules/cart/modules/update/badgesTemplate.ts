/*
 * Holds the markup for the promotion of a cart item and for the popover that explains it. The code
 * that renders the badge sets either `selection` or `linked`, not both, and finds the button by
 * data-promoid and the link by data-promo, so these attributes must change together with their
 * selectors. Ordered lines are rendered without `isOpen` and `isChoice`, which leaves plain text
 * with nothing to tap.
 */
import { icon, productName } from '../../../../core/markup'
import { addTemplates } from '../../../../core/templates'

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

const cart = { itemPromo, promoPopover }
/**
 * Derived from the object, so the registry's type follows when a template is added.
 */
type Templates = typeof cart
addTemplates('cart', cart)

declare module '../../../../core/templates' {
  interface CartTemplates extends Templates {}
}
