/*
 * Builds the start page's markup as strings that are filled in two passes. `${…}` is resolved when
 * a template function runs, while `{{…}}` stays in the text until the page is rendered with its
 * view. `layout` is the entry point and pulls in the other parts through the shared `template`
 * tree, among them some that the imported modules register. Those imports must therefore have run
 * before `layout` is called. The view's `canOrder` decides whether the visitor gets the search
 * form or the notice that nothing can be ordered.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import '../signin/template'
import './modules/startMenu/template'
import './welcome'

/**
 * Locale path under which the texts of the box and its form lie: the heading, for one, is
 * `home.boxes.newcust.title`.
 */
const boxes = 'home.boxes.newcust'
/**
 * The first entry of a list, preselected so that no real value is chosen at the start. Its value
 * `SELECT` stands for "nothing chosen yet" and must not be taken for a mode, state or city. The
 * text stays empty here and is named by its path: `state.label` becomes
 * `home.boxes.newcust.fields.state.label`.
 */
const select = (name: string): string => `<option value="SELECT" selected vimo-lang="${boxes}.fields.${name}"></option>`

/** The search for a branch: how, when and where to. The lists of states and cities part by `data-` marks. */
const newCustomerForm = (): string =>
  template.formBuilder({
    id: 'newCustBranchLookup',
    fieldsets: [
      {
        cls: 'basicInfos',
        fields: [
          {
            type: 'message',
            nolabel: true,
            content: `<div class="modeTiles" role="group" vimo-lang-title="${boxes}.fields.mode.pleaseSelect">{{#modes}}<button type="button" class="btn btn-default" value="{{mode}}" aria-pressed="false"><i class="fa {{icon}}" aria-hidden="true"></i> <span vimo-lang="system.fields.mode.{{mode}}"></span></button>{{/modes}}</div>`,
          },
          {
            type: 'select',
            name: 'search.mode',
            cls: 'field_mode',
            nolabel: true,
            attr: `tabindex="-1" aria-hidden="true" vimo-lang-title="${boxes}.fields.mode.pleaseSelect"`,
            beforeOptions: select('mode.pleaseSelect'),
            values: '{{#modes}}<option value="{{mode}}" vimo-lang="system.fields.mode.{{mode}}"></option>{{/modes}}',
          },
          {
            type: 'date',
            name: 'search.duedate',
            nolabel: true,
            locale: `${boxes}.fields.duedate`,
            greaterThan:
              '{{#field_preorder_mindays}}+{{.}}{{/field_preorder_mindays}}{{^field_preorder_mindays}}today{{/field_preorder_mindays}}',
            lowerThan: '{{#field_preorder_days}}+{{.}}{{/field_preorder_days}}',
            onChange: 'modules.home.datePickerChanged',
          },
          {
            type: 'select',
            name: 'search.duetime',
            cls: 'timeselection',
            nolabel: true,
            locale: `${boxes}.fields.duetime`,
            icon: 'clock-o',
            values: [],
          },
        ],
      },
      {
        cls: 'searchMode searchMode_Delivery',
        legend: `${boxes}.fieldsets.delivery.legend`,
        fields: [
          {
            type: 'text',
            id: 'addressAutoComplete',
            name: 'search.address',
            nolabel: true,
            locale: `${boxes}.fields.address`,
            icon: 'map-marker',
          },
          { type: 'text', name: 'search.zipcode', nolabel: true, locale: `${boxes}.fields.zipcode` },
          ['state', 'country', 'street', 'stnumber', 'city', 'lat', 'lng'].map((name) => ({
            type: 'hidden',
            name: `search.${name}`,
          })),
        ],
      },
      {
        cls: 'searchMode searchMode_Carryout searchMode_Inhouse searchMode_Catering',
        legend: `${boxes}.fieldsets.carryout.legend`,
        fields: [
          {
            type: 'select',
            name: 'search.state',
            nolabel: true,
            locale: `${boxes}.fields.state`,
            beforeOptions: select('state.label'),
            values:
              '{{#countries}}<optgroup label="{{name}}" data-country="{{iso}}">{{#states}}<option value="{{iso}}"{{#lang}} vimo-lang="{{lang}}"{{/lang}}>{{name}}</option>{{/states}}</optgroup>{{/countries}}',
          },
          {
            type: 'select',
            name: 'search.city',
            nolabel: true,
            locale: `${boxes}.fields.city`,
            beforeOptions: select('city.label'),
            values:
              '{{#countries}}{{#states}}<optgroup label="{{name}}"{{#lang}} vimo-lang-label="{{lang}}"{{/lang}} data-state="{{iso}}">{{#cities}}<option value="{{.}}" data-state="{{iso}}">{{.}}</option>{{/cities}}</optgroup>{{/states}}{{/countries}}',
          },
        ],
      },
    ],
    button: { label: `${boxes}.submitbtn.label`, icon: { cls: 'search' }, cls: 'btn-lg', block: true },
  })

/** The box in which a newcomer finds his branch. In a small window the start menu opens it. */
const newCustomer = (): string => /* html */ `
<section class="newCustomerBox hidden-xs hidden-sm">
  ${template.home.backbtn()}
  <div class="HOME_heading">
    <h2 vimo-lang="${boxes}.title"></h2>
    <p class="newCustSubtitle" aria-live="polite"></p>
  </div>
  ${template.home.newCustomerForm()}
  <p class="searchHint text-muted" aria-live="polite"></p>
</section>`

/** For a merchant who takes no orders online for the moment. */
const closed = (): string => /* html */ `
<section class="newCustomerBox noModes">
  <p vimo-lang="home.welcome.text"></p>
  {{#phone}}
  <a class="btn btn-primary btn-lg" href="tel:{{phone}}">${icon('phone')} ${textOf('home.welcome.call')} <span vimo-lang-phone="{{phone}}"></span></a>
  {{/phone}}
</section>`

/**
 * Both boxes are written into the string, and the sections around them keep one when the view is
 * applied: an empty list of modes makes `canOrder` false and leaves `closed`. Below the medium
 * width the menu shows and the search box starts hidden, whereas `closed` shows at every width.
 * The start page looks up `welcomePage`, `mobileHomeMenu` and `branchAndLoginWrapper` by class, so
 * a new name here needs one there. The two result holders start empty, and the message holder is
 * there from the beginning so that screen readers announce what is put into it later.
 */
const layout = (): string => /* html */ `
<div class="welcomeScreenBoxes">
  ${template.home.welcome()}
  <div class="mobileHomeMenu visible-xs visible-sm">${template.home.mobileMenu()}</div>
  <div class="branchAndLoginWrapper">
    {{^canOrder}}${template.home.closed()}{{/canOrder}}
    {{#canOrder}}${template.home.newCustomer()}{{/canOrder}}
  </div>
  <div class="branchSearchResultMessage" aria-live="polite"></div>
  <div class="branchSearchResultList"></div>
  ${template.signin.existingClient()}
</div>`

/** A search that nobody has answered. */
const noAnswer = (): string => /* html */ `
<div class="alert alert-danger" role="alert">${icon('warning')} ${textOf('home.searchRes.alerts.noAnswer.text')}</div>`

/**
 * The keys are the names under `template.home`. A template added here is registered and typed at
 * once, since `Start` is derived from this object.
 */
const start = { layout, closed, newCustomer, newCustomerForm, noAnswer }
// Runs as the module loads, which is why the start page imports it without taking a name from it.
// The templates look each other up only when called, so their order in `start` doesn't matter.
addTemplates('home', start)

type Start = typeof start

/**
 * TypeScript merges these interfaces with those of the other modules that extend `HomeTemplates`.
 * The `home` property may be declared repeatedly only because its type is the same each time.
 */
declare module '../../core/templates' {
  interface TemplateTree {
    home: HomeTemplates
  }
  /** Each screen adds its own group. */
  interface HomeTemplates extends Start {}
}
