/*
 * Builds the markup for finding out what a delivery costs: a dialog that asks for an address,
 * another that only holds the results, and the table of services that fills such a place. The
 * entries are functions that return text with `{{…}}` placeholders, which get their values only
 * when the text is rendered. The table fetches the row and the row the prices through the shared
 * `template` tree, so `addTemplates` has to run before the table is built.
 */
import '../../styles/shipping.scss'
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { vimo } from '../../core/vimo'

/**
 * The inner braces are a placeholder for the renderer, not for TypeScript: `prices` pastes this
 * text in as it stands. A row whose carrier is `abc` ends up with the path
 * `shipping.carriers.abc`.
 */
const carrier = 'shipping.carriers.{{carrier}}'

/** The dialog that asks where a parcel goes, and then tells what it costs to get there. */
const noneToCalculate = (): string =>
  template.modal({
    id: 'noShippingAddrCalculate',
    title: textOf('shipping.needAddress'),
    closeBtn: { label: textOf('system.cancel') },
    body: /* html */ `
<p><label for="addressAutoComplete"><b vimo-lang="account.address.completeText"></b></label></p>
${vimo.forms.builder({
  id: 'noShippingAddrCalcForm',
  fields: [
    {
      type: 'text',
      id: 'addressAutoComplete',
      name: 'address.google_address',
      cls: 'address-finder',
      nolabel: true,
      locale: 'account.address.complete',
      icon: 'search',
      autocomplete: false,
    },
  ],
})}
<div class="shippingResults" aria-live="polite"></div>`,
  })

const results = {
  selectServiceModal: (): string =>
    template.modal({
      id: 'selectShippingService',
      cls: 'shippingCarrierSelection',
      title: textOf('shipping.selectService'),
      closeBtn: { label: textOf('system.cancel') },
      body: '<div class="shippingResults" aria-live="polite"></div>',
    }),

  // Without rows only the warning is left. With `isElsewhere` the prices are still listed, but a
  // button to change the address comes first and `prices` leaves out the button that chooses a
  // service.
  table: (): string => /* html */ `
{{#hasRows}}
{{#isElsewhere}}
<div class="alert alert-info">
  <p vimo-lang="shipping.elsewhere"></p>
  <button type="button" class="btn btn-default changeShippingAddress" vimo-lang="shipping.changeAddress"></button>
</div>
{{/isElsewhere}}
{{^isElsewhere}}<p class="selectService"><b vimo-lang="shipping.selectService"></b></p>{{/isElsewhere}}
<table class="table shippingRates"><tbody>{{#rows}}${template.shipping.results.row()}{{/rows}}</tbody></table>
{{/hasRows}}
{{^hasRows}}<p class="alert alert-warning" vimo-lang="shipping.noService"></p>{{/hasRows}}`,

  row: (): string => `<tr><td><table><tbody><tr>${template.shipping.results.prices()}</tr></tbody></table></td></tr>`,

  // The button carries carrier, service, delay and cost as data attributes, so a click handler can
  // read the whole choice from the button itself.
  prices: (): string => /* html */ `
<td><b vimo-lang="${carrier}"></b><br><span vimo-lang="${carrier}.services.{{service.name}}">{{service.name}}</span></td>
<td><b vimo-lang-price="{{price.base}}"></b><br><small>${textOf('shipping.delay')}: {{expected.days}}</small></td>
{{^isElsewhere}}<td><button type="button" class="btn btn-success selectShipping" data-carrier="{{carrier}}" data-service="{{service.name}}" data-delay="{{expected.days}}" data-cost="{{price.base}}" vimo-lang-title="shipping.choose">${icon('chevron-right')}</button></td>{{/isElsewhere}}`,
}

const shipping = { noneToCalculate, results }
addTemplates('shipping', shipping)

type Shipping = typeof shipping
declare module '../../core/templates' {
  interface TemplateTree {
    shipping: Shipping
  }
}
