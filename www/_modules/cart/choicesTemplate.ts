import { icon, textOf } from '../../core/markup'
import { addTemplates } from '../../core/templates'
import '../../styles/choices.scss'

const carrier = 'shipping.carriers.{{carrier}}'
/** The carrier of a parcel, with his service and the days that he needs. */
export const parcel = `${textOf(carrier)} <span vimo-lang="${carrier}.services.{{service}}">{{service}}</span>{{#delay}} · ${textOf('shipping.delay')}: {{delay}}{{/delay}}`

/** What was chosen for the order, in a few short lines: where, how, when and how soon. */
const choices = (): string => /* html */ `
<div class="orderChoices">
  ${icon('map-marker')}
  {{#place}}<b class="orderPlace">{{place}}</b>{{/place}}
  <span><span vimo-lang="system.fields.mode.{{mode}}"></span>{{#table}} · <b>{{table}}</b>{{/table}}{{#when}}{{#mode}} · {{/mode}}{{{when}}}{{/when}}</span>
  {{{zone}}}
  {{#leadTime}}<span class="prepTime">${textOf('branchs.leadtime.isaround')}: ~<b class="currentPrepTime">{{leadTime}}</b> minutes</span>{{/leadTime}}
  {{#parcel}}<span>${parcel}</span>{{/parcel}}
  {{#tip}}<span>${textOf('checkout.panels.orderTotals.amounts.tip')}: <span vimo-lang-price="{{tip}}"></span></span>{{/tip}}
</div>`

addTemplates('cart', { choices })

declare module '../../core/templates' {
  interface CartTemplates {
    choices: typeof choices
  }
}
