/*
 * Provides the Mustache text for the list of found branches and the empty slots of a pager.
 * `branch` lays out one entry per record and nests its flags, so that the first one unset decides
 * what shows. Only with all three set does an entry get `branchTerms`, with hours, fees and a
 * button that depends on `status_health`.
 */
import { addTemplates } from '../templates'

/**
 * The flags are asked in the order `status_enabled`, `status_online`, `mode_enabled`. With only
 * the first set, the entry has the `setupNone` button, whatever the others below it say. A flag
 * tested outside this nesting could add a second button to the entry.
 */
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
      <div class="branchName" id="branchName{{id}}">{{name}}</div>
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

/**
 * `branch` reads this constant only when called, so it may stand below its user. `hours_label`
 * goes in unescaped and must be finished markup; without it the text comes from `hours_lang`. A
 * fee of 0 hides its whole block, the free-delivery minimum included, while the string '0.00'
 * counts as a value and shows it. The last two sections are opposites, so exactly one button is
 * drawn.
 */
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
<button type="button" class="btn btn-primary btn-block branchSelect submitBtn" data-branchid="{{id}}" data-zoneid="{{zoneid}}" aria-describedby="branchName{{id}}"><span vimo-lang="home.searchRes.selectBtn.label"></span> <i class="fa fa-chevron-right" aria-hidden="true"></i></button>
{{/status_health}}
{{^status_health}}
<button type="button" class="btn btn-default btn-block branchOfflineModal" data-bs-toggle="modal" data-bs-target="#branchOfflineWarningModal" data-branchid="{{id}}" data-zoneid="{{zoneid}}" data-useraddressid="{{useraddressid}}"><i class="fa fa-warning" aria-hidden="true"></i> <span vimo-lang="home.searchRes.offlineBtn.label"></span></button>
{{/status_health}}`

addTemplates('pagination', pagination)

declare module '../templates' {
  interface TemplateTree {
    /**
     * Taken from the value, so a template added above is typed without a second list.
     */
    pagination: typeof pagination
  }
}
