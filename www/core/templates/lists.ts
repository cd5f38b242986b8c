import { closeButton } from '../layout'
import { addTemplates, template } from '../templates'

const changelog = (): string => /* html */ `
<div class="changelog">
  <div class="changelogNav clearfix">
    {{#previous}}<a class="btn btn-default left" href="#!/changelog/{{previous}}"><i class="fa fa-chevron-left" aria-hidden="true"></i> {{previous}}</a>{{/previous}}
    {{#next}}<a class="btn btn-default right" href="#!/changelog/{{next}}">{{next}} <i class="fa fa-chevron-right" aria-hidden="true"></i></a>{{/next}}
  </div>
  <h2><span vimo-lang="system.changelog.title"></span> - Version {{version}} {{#current}}<small>(<span vimo-lang="system.changelog.current"></span>)</small>{{/current}}</h2>
  {{#changes}}
    <section>
      <h3 vimo-lang="vimo.datas.changelog.{{versioncode}}.changes.{{changerow}}.name"></h3>
      {{#notes}}<blockquote vimo-lang="vimo.datas.changelog.{{versioncode}}.changes.{{changerow}}.notes"></blockquote>{{/notes}}
      {{#items}}<p><span class="label label-{{label}}">{{type}}</span> - <span vimo-lang="vimo.datas.changelog.{{versioncode}}.changes.{{changerow}}.items.{{itemrow}}.text"></span></p>{{/items}}
    </section>
  {{/changes}}
</div>`

const pagination = {
  search: {
    /** The branches that a search has found. Each shows exactly one state or button. */
    branch: (): string => /* html */ `
<ul id="itemContainer" class="branchSelectionContainer">
  {{#branchs}}
  <li class="branchSelectionItem" data-id="{{id}}" data-marker="{{marker}}" data-phone="{{phone}}" data-distance="0" data-health="{{health}}">
    <div class="ChooseBranchRowStatusMessage hidden"></div>
    <div class="ChooseBranchRow {{cls}} clearfix" data-inzone="{{inzone}}">
      <div class="distance right">{{distance}}</div>
      <div class="branchName">{{name}}</div>
      <div class="branchAddress">{{#addresshtml}}{{value}}<br>{{/addresshtml}}</div>
      {{#phone}}<div class="branchPhone"><i class="fa fa-phone" aria-hidden="true"></i> <span vimo-lang-phone="{{phone}}"></span></div>{{/phone}}
      <div class="branchButtonAndStatusses">
        {{^status_enabled}}<p class="text-muted"><i class="fa fa-refresh" aria-hidden="true"></i> <span vimo-lang="home.searchRes.statusses.disabled"></span></p>{{/status_enabled}}
        {{#status_enabled}}
          {{^status_online}}<button type="button" class="btn btn-default btn-block" disabled><i class="fa fa-refresh" aria-hidden="true"></i> <span vimo-lang="home.searchRes.setupNone.label"></span></button>{{/status_online}}
          {{#status_online}}
            {{^mode_enabled}}<button type="button" class="btn btn-default btn-block" disabled><i class="fa fa-times" aria-hidden="true"></i> <span vimo-lang="home.searchRes.modeUnavailable.label"></span></button>{{/mode_enabled}}
            {{#mode_enabled}}${branchTerms}{{/mode_enabled}}
          {{/status_online}}
        {{/status_enabled}}
      </div>
    </div>
  </li>
  {{/branchs}}
</ul>`,
  },

  /** The slots that the pagination widget fills. */
  navigation: (): string =>
    `<div class="my-navigation pagination">${['first', 'previous', 'page-numbers', 'next', 'last']
      .map((slot) => `<div class="simple-pagination-${slot}"></div>`)
      .join('')}</div>`,
}

const branchTerms = /* html */ `
<div class="branchHours text-{{hours_cls}}"><i class="fa fa-clock-o" aria-hidden="true"></i>
  {{#hours_label}}<span>{{{hours_label}}}</span>{{/hours_label}}{{^hours_label}}<span vimo-lang="{{hours_lang}}"></span>{{/hours_label}}
</div>
{{#delivery_fees}}
<div class="branchFees"><span vimo-lang="home.searchRes.fees.label"></span>: <span vimo-lang-price="{{delivery_fees}}"></span>
  {{#free_delivery_min_amnt}}<br><small>(<span vimo-lang="home.searchRes.free_delivery_min_amnt.label"></span>: <span vimo-lang-price="{{free_delivery_min_amnt}}"></span>)</small>{{/free_delivery_min_amnt}}
</div>
{{/delivery_fees}}
{{#min_amount}}<div class="branchMinimum"><span vimo-lang="home.searchRes.min_amount.label"></span>: {{min_amount}}$</div>{{/min_amount}}
{{#status_health}}
<button type="button" class="btn btn-primary btn-block branchSelect submitBtn" data-branchid="{{id}}" data-zoneid="{{zoneid}}"><span vimo-lang="home.searchRes.selectBtn.label"></span> <i class="fa fa-chevron-right" aria-hidden="true"></i></button>
{{/status_health}}
{{^status_health}}
<button type="button" class="btn btn-default btn-block branchOfflineModal" data-bs-toggle="modal" data-bs-target="#branchOfflineWarningModal" data-branchid="{{id}}" data-zoneid="{{zoneid}}" data-useraddressid="{{useraddressid}}"><i class="fa fa-warning" aria-hidden="true"></i> <span vimo-lang="home.searchRes.offlineBtn.label"></span></button>
{{/status_health}}`

const productName = (cls: string): string =>
  `<span class="${cls}" vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{{name}}}</span>`

const recentOrders = {
  /** Recently ordered products, each with a button that puts it into the cart again. */
  base(): string {
    const { builder, inclusions, extras, halfnhalf } = template.cart.main.rowParts.customized
    return /* html */ `
{{#products}}
<tr class="ItemContainer{{^isAvailable}} alert-danger{{/isAvailable}}" data-id="{{id}}" data-item-row="{{irow}}" data-isAvailable="{{#isAvailable}}true{{/isAvailable}}{{^isAvailable}}false{{/isAvailable}}">
  {{#showimage}}<td class="product_image">${template.products.productImage()}</td>{{/showimage}}
  <td class="product_name_and_extras">
    <div class="product_name">
      {{#halfnhalf}}<i class="fa fa-adjust fa-flip-horizontal" aria-hidden="true"></i>{{/halfnhalf}}
      {{#isAvailable}}${productName('product_name_span')}{{/isAvailable}}
      {{^isAvailable}}<s>${productName('product_name_span')}</s>{{/isAvailable}}
      <span class="itemUnavailable" vimo-lang="products.availability.unavailable"></span>
    </div>
    {{^isAvailable}}
    <div class="alert alert-danger">${closeButton('alert')}
      <span vimo-lang="products.favoriteProducts.actions.unavailable.firstPart"></span>
      <b>${productName('')}</b>
      <span vimo-lang="products.favoriteProducts.actions.unavailable.secondPart"></span>
    </div>
    {{/isAvailable}}
    {{#builder}}${builder()}{{/builder}}
    {{#customized}}
    <ul class="productCustomizations">${inclusions()}${extras()}</ul>
    {{#halfnhalf}}
    <div class="secondHalf"><i class="fa fa-adjust" aria-hidden="true"></i> ${productName('')}<ul class="productCustomizations">${halfnhalf.extras()}</ul></div>
    {{/halfnhalf}}
    {{/customized}}
  </td>
  ${template.system.base.recentOrders.pricing()}
  <td class="product_add"><button type="button" class="btn btn-primary">ADDTOCART</button></td>
</tr>
{{/products}}`
  },
  pricing: (): string => /* html */ `
<td class="product_price">
  <h5 class="mobileTH hidden-md hidden-lg hidden-xl" vimo-lang="cart.table.headers.total"></h5>
  <span class="amount" vimo-lang-price="{{total}}"></span>
</td>`,
}

addTemplates('changelog', changelog)
addTemplates('pagination', pagination)
addTemplates('system', { base: { recentOrders } })

declare module '../templates' {
  interface TemplateTree {
    changelog(): string
    pagination: typeof pagination
  }
  interface BaseTemplates {
    recentOrders: typeof recentOrders
  }
}
