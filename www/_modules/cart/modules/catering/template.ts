/*
 * Builds the markup of the quotation panel, its buttons, the deposit and the list of open
 * quotations as strings with {{...}} placeholders. Calling a function settles what the code knows,
 * such as text keys and icons; the placeholders wait for the view that the string is rendered
 * with. Loading the module registers the pieces under `template.cart.catering`, and some reach
 * each other through that registry, so they can be called only afterwards.
 */
import '../../../../styles/catering.scss'
import '../../../../styles/ownPages.scss'
import type { FieldDescription } from '../../../../core/forms/description'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'

const texts = 'cart.catering'

/** An address in one line. */
const address = (): string => '{{alias}} ({{#stnumber}}{{stnumber}} {{/stnumber}}{{street}}, {{city}})'

/**
 * `name` serves as part of the form field's name, as text key and as the view's field with the
 * present choice. Without a `deliveryAddress` the value becomes SELECT; "takeout" stays takeout.
 * `further` goes between the SELECT option and the customer's own addresses.
 */
function addressField(name: 'billingAddress' | 'deliveryAddress', sign: string, further = ''): FieldDescription {
  const locale = `${texts}.fields.${name}`
  return {
    type: 'select',
    name: `catering.${name}`,
    locale,
    icon: sign,
    value: `{{${name}}}{{^${name}}}SELECT{{/${name}}}`,
    values: `<option value="SELECT" vimo-lang="${locale}.select"></option>${further}{{#addresses}}<option value="{{id}}">${template.cart.catering.address()}</option>{{/addresses}}`,
    addons: {
      right: {
        type: 'btn',
        html: `<button type="button" class="btn btn-default addAddressBtn" vimo-lang-title="account.addresses.list.addBtn">${icon('plus')}</button>`,
      },
    },
  }
}

/**
 * `quoteToSend` finds the typed remark by the id `cateringInfos` and the name `catering.remark`;
 * if either changed here alone, it would send the remark stored in the cart. With
 * `field_preorder_mindays` at 2 the earliest day is "+2", without it "today".
 */
const form = (): string =>
  vimo.forms.builder({
    id: 'cateringInfos',
    fields: [
      {
        type: 'datetime',
        name: 'catering.duedate',
        cls: 'dateselection',
        noDateIcon: true,
        locale: 'home.boxes.newcust.fields.duedate',
        value: '{{duedate}}',
        attr: 'data-format="YYYY-MM-DD HH:mm"',
        greaterThan:
          '{{#field_preorder_mindays}}+{{.}}{{/field_preorder_mindays}}{{^field_preorder_mindays}}today{{/field_preorder_mindays}}',
        lowerThan: '{{#field_preorder_days}}+{{.}}{{/field_preorder_days}}',
        onChange: 'modules.cart.catering.datePickerChanged',
      },
      addressField('billingAddress', 'home'),
      addressField(
        'deliveryAddress',
        'car',
        `<option value="takeout" vimo-lang="${texts}.fields.deliveryAddress.takeout"></option><option value="" disabled>-------------</option>`,
      ),
      {
        type: 'textarea',
        name: 'catering.remark',
        locale: `${texts}.fields.remark`,
        icon: 'edit',
        value: '{{remark}}',
      },
    ],
  })

const mustLogin = /* html */ `
<div class="alert alert-danger" role="alert">${icon('warning')} ${textOf(`${texts}.mustLogin.text`)}
  <a class="alert-link" href="#!/signin" vimo-lang="${texts}.mustLogin.link"></a></div>`

/** The panel of the quotation on the cart page. */
const base = (): string =>
  template.panel({
    cls: 'default cateringPanel',
    attr: 'data-catering-id="{{id}}"',
    title: textOf(`${texts}.title`),
    body: `{{#cateringMustLogin}}${mustLogin}{{/cateringMustLogin}}{{^cateringMustLogin}}${form()}{{/cateringMustLogin}}`,
  })

/**
 * `action` must be one of the steps that `send` knows, as it ignores others. The label may go by
 * another key: submit takes its text from `send`, order from `process`. The button starts
 * disabled, so nothing can be clicked until it is enabled.
 */
const button = (action: string, cls: string, sign: string, look: string, text = action): string =>
  `<button type="button" class="btn btn-lg ${look} ${cls}" data-action="${action}" disabled>${icon(sign)} ${textOf(`${texts}.buttons.${text}.label`)}</button>`

/** What can be done with the quotation, in place of the way on to the order. */
const buttons = (): string => /* html */ `
<div class="cateringQuotationStatus" aria-live="polite"></div>
<div class="cateringBottomButtons">
  {{#cateringMustLogin}}<a class="btn btn-lg btn-primary" href="#!/signin" vimo-lang="${texts}.mustLogin.link"></a>{{/cateringMustLogin}}
  {{^cateringMustLogin}}
  ${button('save', 'vimoCateringSaveBtn', 'save', 'btn-default')}
  ${button('submit', 'vimoCateringSendBtn', 'check', 'btn-primary', 'send')}
  ${button('order', 'vimoCateringProcessBtn', 'chevron-right', 'btn-success', 'process')}
  {{/cateringMustLogin}}
</div>`

/**
 * `base` leaves an empty place only when the view has a quotation; `panel` draws nothing unless
 * the fees name a deposit amount. Without a template for existing cards it shows the information
 * alone.
 */
const deposit = {
  base: (): string => '{{#catering}}<div class="cateringDepositBase"></div>{{/catering}}',

  /** For merchants who take the deposit on the cart page. */
  panel: (): string =>
    `{{#fees.deposit.amount}}${template.panel({
      cls: 'default catering_deposit_form',
      title: textOf(`${texts}.fields.deposit.title`),
      body: `<div class="alert alert-info" vimo-lang="${texts}.fields.deposit.info" data-reqpct="{{fees.deposit.amount}}"></div>${template.checkout.panels?.paymentsForm?.existingCard?.() ?? ''}`,
    })}{{/fees.deposit.amount}}`,
}

/**
 * Passed straight to `map`, which also hands over the index: a second parameter here would receive
 * it.
 */
const heading = (name: string): string => `<th scope="col" vimo-lang="${texts}.list.headings.${name}"></th>`

const list = {
  // `hasQuotes` is a flag of its own because a section over `quotes` repeats its content: the
  // table would come once per quotation. `loadSaved` blocks this panel by its class.
  base: (): string =>
    template.panel({
      cls: 'default cateringListPanel',
      header: `<h1 class="panel-title">${textOf(`${texts}.list.title`)}</h1>`,
      body: /* html */ `
{{#hasQuotes}}
<table class="table">
  <thead><tr>${['id', 'date', 'duedate', 'status'].map(heading).join('')}<td></td></tr></thead>
  <tbody>{{#quotes}}${template.cart.catering.list.row()}{{/quotes}}</tbody>
</table>
{{/hasQuotes}}
{{^hasQuotes}}
<p vimo-lang="${texts}.list.empty"></p>
<a class="btn btn-primary" href="#!/cart" vimo-lang="${texts}.list.toCart"></a>
{{/hasQuotes}}`,
    }),

  // The edit button's handler reads `data-id` from the row, so that has to be the whole id;
  // `shortid` is cut to 13 characters and would match no quotation.
  row: (): string => /* html */ `
<tr data-id="{{id}}" data-status="{{status}}">
  <td class="shortid">{{shortid}}</td>
  <td class="date" vimo-date="{{date}}"></td>
  <td class="duedate" vimo-date="{{duedate}}">{{duedate}}</td>
  <td class="status" vimo-lang="${texts}.list.statuses.{{status}}">{{status}}</td>
  <td><button type="button" class="btn btn-default editQuote" vimo-lang-title="${texts}.list.edit">${icon('edit')}</button></td>
</tr>`,
}

const catering = { address, base, buttons, deposit, list }
// Runs on import; the declaration below only tells the compiler about it.
addTemplates('cart', { catering })

type Catering = typeof catering
declare module '../../../../core/templates' {
  interface CartTemplates {
    catering: Catering
  }
}
