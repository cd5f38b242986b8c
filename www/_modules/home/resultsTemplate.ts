/*
 * Holds the markup for the outcome of a branch search: a message and, when branches were found,
 * the list with its map. Each function fills in icons and text keys when called, while the double
 * braces stay for the renderer, which takes them from a ResultView. The parts reach one another
 * through the template registry, so they must be registered before one of them is called.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'

const alerts = 'home.searchRes.alerts'
const found = `${alerts}.resultsfound.text`

const message = {
  // Exactly one of the two messages is shown, depending on whether there are branches.
  manage: (): string =>
    `{{#showbranchs}}${template.home.branchSelection.message.yes()}{{/showbranchs}}{{^showbranchs}}${template.home.branchSelection.message.no()}{{/showbranchs}}`,

  // When no branch can take the order, hasMode tells closed branches from a mode that none of them
  // offers. The lead time is a range or a single number: { min: 20, max: 30 } prints both ends,
  // while a plain 20 has no max and prints alone.
  yes: (): string => /* html */ `
{{^canOrder}}<div class="alert alert-warning" role="status">${icon('warning')} {{#hasMode}}${textOf(`${alerts}.allClosed.text`)}{{/hasMode}}{{^hasMode}}${textOf(`${alerts}.modeUnavailable.text`)}{{/hasMode}}</div>{{/canOrder}}
{{#canOrder}}<div class="alert alert-success" role="status">
  <p><strong vimo-lang="${found}.byMode.{{mode}}"></strong></p>
  {{#leadtime}}<p>${textOf(`${found}.prepTime.first`)}
    {{#leadtime.max}}{{leadtime.min}} ${textOf(`${found}.at`)} {{leadtime.max}}{{/leadtime.max}}{{^leadtime.max}}{{leadtime}}{{/leadtime.max}}
    ${textOf(`${found}.prepTime.last`)}</p>{{/leadtime}}
</div>{{/canOrder}}`,

  // The pickUp button gets its click handler in draw, after the markup is on the page.
  no: (): string => /* html */ `
<div class="alert alert-danger" role="alert">${icon('warning')}
  {{#geocodefailed}}${textOf(`${alerts}.geocodingfailed.text`)}{{/geocodefailed}}
  {{^geocodefailed}}${textOf(`${alerts}.noBranchFound.text`)}{{/geocodefailed}}
  {{#offersPickup}}<p><button type="button" class="btn btn-primary pickUp">${icon('shopping-bag')} ${textOf('system.fields.mode.Carryout')}</button></p>{{/offersPickup}}
</div>`,
}

const branchSelection = {
  message,

  // Goes into the list's own element, which draw hides when there are no branches, so the message
  // repeated here doesn't appear twice.
  layout: (): string => /* html */ `
<div class="branchSearchResultWrapper">
  {{#showbranchs}}
  ${template.home.branchSelection.list()}
  <div class="branchSearchResultMapColumn hidden-xs hidden-sm">
    <span class="branchSearchResultMapApproximatePosition" data-type="geo" vimo-lang="${alerts}.approxPosition"></span>
    <div id="branchSearchResultMap"></div>
  </div>
  {{/showbranchs}}
  {{^showbranchs}}${template.home.branchSelection.message.no()}{{/showbranchs}}
</div>`,

  // Only the frame with its navigation: the rows come afterwards, when parseSearchResults calls
  // paginate.
  list: (): string => /* html */ `
<div id="search_results"><div id="resultats">
  <h4></h4>
  ${template.pagination.navigation()}
  ${template.pagination.search.branch()}
</div></div>`,
}

addTemplates('home', { branchSelection })

type BranchSelection = typeof branchSelection

declare module '../../core/templates' {
  interface HomeTemplates {
    branchSelection: BranchSelectionTemplates
  }
  interface BranchSelectionTemplates extends BranchSelection {}
}
