import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

/** Opens and closes a panel in the menu of small screens; elsewhere the panels are always open. */
const toggle = (cls: string, state: string, label: string): string => /* html */ `
<span class="${cls} right"><button type="button" class="btn" aria-expanded="false" vimo-lang-title="${label}">${icon(state, 'statusIcon')} ${icon('caret-down', 'toggleIcon')}</button></span>`

const link = (cls: string, path: string): string => `<a class="${cls}" href="#" role="button" vimo-lang="${path}"></a>`
const edit = (cls: string): string => link(`changeTime ${cls}`, 'genericTerms.edit')
/** Where there is no other branch, only the time can change. */
export const changeBranch = `{{#isOnlyBranch}}${textOf('cart.selectedBranch.changeTime')}{{/isOnlyBranch}}{{^isOnlyBranch}}${textOf('cart.selectedBranch.change')}{{/isOnlyBranch}}`
const price = (field: string): string => `<span vimo-lang-price="{{${field}}}"></span>`

const selectedAddressInfos = (): string => /* html */ `
{{#selectedaddress}}
<section class="panel panel-default selectedAddress">
  <div class="panel-heading">
    <h3 class="panel-title">${icon('home')} ${textOf('cart.selectedAddress.title')}</h3>
    ${toggle('addressInfosToggle', 'info-circle', 'cart.selectedAddress.title')}
  </div>
  <div class="panel-body">
    <div class="selectedAddressValue">
      {{#alias}}<b>{{alias}}</b><br>{{/alias}}
      {{#stnumber}}{{stnumber}}, {{/stnumber}}{{street}}<br>
      {{#city}}{{city}},&nbsp;&nbsp;{{/city}}{{zipcode}}{{#abroad}}<br>{{abroad}}{{/abroad}}
      {{#phone.number}}<br>${textOf('account.address.usePhone.type.{{phone.type}}')}: <span vimo-lang-phone="{{phone.number}}">{{phone.number}}</span>{{/phone.number}}
    </div>
    <div class="changeAddress">${link('', 'cart.selectedAddress.selectAnother')}</div>
  </div>
</section>
{{/selectedaddress}}`

/** Blocks of a branch that its checks show when something is wrong. */
const alerts = {
  status: (): string => /* html */ `
<div class="branchStatus text-danger">
  <h4 class="statusOffline">${icon('warning')} ${textOf('cart.selectedBranch.isoffline.label')}</h4>
  <p class="branchOfflineMsg branchOfflineMsg_offline" vimo-lang="cart.selectedBranch.isoffline.msg.offline"></p>
  <p class="branchOfflineMsg branchOfflineMsg_health" vimo-lang="cart.selectedBranch.isoffline.msg.health"></p>
  <hr>
</div>`,

  offHours: (): string => /* html */ `
<div class="branchOffHours text-danger" style="display: none">
  <h4>${icon('warning')} ${textOf('branchs.hours.labels.closed')}</h4>
  <p>${textOf('cart.selectedBranch.offHours.msg')} <b class="currentMode" vimo-lang="system.fields.mode.{{mode}}"></b></p>
  <p class="currentLeadTime" style="display: none">${textOf('branchs.leadtime.isaround')}: ~<b></b> minutes.</p>
  ${link('businessHoursSidebar', 'checkout.viewHours')}
  <hr>
</div>`,
}

const day = (name: 'today' | 'tomorrow'): string =>
  `{{#hours.${name}}}<div class="businessHoursSidebar">${textOf(`cart.selectedBranch.hours.${name}`)}: {{{hours.${name}}}}</div>{{/hours.${name}}}`

const body = {
  ...alerts,

  contact: (): string => /* html */ `
<div class="branchAddress">{{{branchaddress}}}</div>
${template.cart.side.layout.branchParts.body.phone()}`,

  phone(): string {
    const number = `${icon('phone')} <b vimo-lang-phone="{{branchphone}}">{{branchphone}}</b>`
    return /* html */ `
{{#branchphone}}
<div class="branchphone hidden-xs hidden-sm">${number}</div>
<a class="btn btn-default hidden-md hidden-lg hidden-xl" href="tel:{{branchphonelink}}">${number}</a>
{{/branchphone}}`
  },

  zone: (): string => /* html */ `
<div class="branchZoneInfos small">
  {{#branchzoneinfos}}
  {{#fees}}
  <div>${textOf('cart.selectedBranch.fees.label')}: ${price('fees')}
    {{#advanced.free.minAmnt}}<br><small>(${textOf('cart.selectedBranch.fees.free_delivery.label')}${price('advanced.free.minAmnt')})</small>{{/advanced.free.minAmnt}}</div>
  {{/fees}}
  {{#min_amount}}<div>${textOf('cart.selectedBranch.min_amount.label')}: ${price('min_amount')}</div>{{/min_amount}}
  {{/branchzoneinfos}}
</div>`,

  mode: (): string =>
    `<span class="currentMode">Mode: ${textOf('system.fields.mode.{{mode}}')}{{#table}} · {{table}}{{/table}}</span>`,
  duetime: (): string => '<span class="currentDueTime">{{{duetime}}}</span>',

  hours: {
    today: (): string => day('today'),
    tomorrow: (): string => day('tomorrow'),
    schedule: (): string => link('businessHoursSidebar', 'cart.selectedBranch.hours.view_schedule'),
  },
}

const branchParts = {
  title: (): string => /* html */ `
<h3 class="panel-title">${icon('map-marker')} ${textOf('cart.selectedBranch.title')}</h3>
${toggle('branchInfosToggle', 'warning', 'cart.selectedBranch.title')}`,
  body,
  footer: (): string => `<div class="changeBranch"><a href="#" role="button">${changeBranch}</a></div>`,

  /** The body as it once was, for merchants' templates. */
  _legacy(): string {
    const { body: parts } = template.cart.side.layout.branchParts
    const place = parts.status() + parts.offHours() + parts.contact() + parts.zone()
    return `${place}<div class="modeandtime">${parts.mode()} ${parts.duetime()}</div>${parts.hours.today()}`
  },
}

function selectedBranchInfos(): string {
  const { title, body: parts, footer } = template.cart.side.layout.branchParts
  return /* html */ `
{{#restaurant}}
<section class="panel panel-default selectedBranch">
  <div class="panel-heading">${title()}</div>
  <div class="panel-body selectedBranchInfos">
    {{^online}}<h4 class="branch_disabled text-danger">${icon('warning')} ${textOf('cart.selectedBranch.isDisabled')}</h4>{{/online}}
    {{#online}}${parts.status()}${parts.offHours()}{{/online}}
    <div class="branchName">{{{branchname}}}</div>
    {{^online}}${parts.phone()}{{/online}}
    <div class="modespecific Carryout">${parts.contact()}</div>
    <div class="modespecific Delivery">${parts.zone()}</div>
    ${link('changeBranch inlineEditBranch', 'branchs.change')}
    <hr>
    <div class="selectedBranchTimeAvailability{{#online}} isOnline{{/online}}{{#isopen}} isOpen{{/isopen}}">
      {{#online}}{{#isopen}}<h4 class="text-success">${icon('clock-o')} ${textOf('cart.selectedBranch.hours.current.open')}</h4>{{/isopen}}{{/online}}
      ${parts.hours.today()}${parts.hours.tomorrow()}{{{zoneNote}}}${parts.hours.schedule()}
    </div>
    {{#online}}
    <div class="modeandtime">
      <hr>
      <div class="currentModeWrapper">${parts.mode()} ${edit('inlineEditMode')}</div>
      <div class="currentDueTimeWrapper">${parts.duetime()} ${edit('inlineEditTime')}</div>
      {{#leadTime}}<div>${textOf('branchs.leadtime.isaround')}: ~{{leadTime}} minutes</div>{{/leadTime}}
    </div>
    {{/online}}
  </div>
  <div class="panel-footer">${footer()}</div>
</section>
{{/restaurant}}`
}

const layout = { selectedAddressInfos, selectedBranchInfos, branchParts }
addTemplates('cart', { side: { layout } })

type PanelTemplates = typeof layout
declare module '../../../../core/templates' {
  interface SideTemplates extends PanelTemplates {}
}
