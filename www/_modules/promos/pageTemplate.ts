import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import '../../styles/promos.scss'

const info = 'promos.info'
const title = (path: string): string => `<h3>${textOf(path)}<span class="colon">:</span></h3>`
const label = (cls: string, picture: string, text: string): string =>
  `<span class="label label-${cls}">${icon(picture)} ${text}</span>`
const categoryName = (id: string, name = ''): string =>
  `<span vimo-lang="vimo.datas.categories.{{branchMaster}}.{{${id}}}.locales.%LANG%.name">${name}</span>`

/** A category that a promotion covers, with the products if it doesn't cover all of them. */
const categoryRow = (master = ''): string => /* html */ `
<li><a href="#!/category/{{id}}">${master}${categoryName('id', '{{defaultname}}')}</a>
  {{#products.length}}<ul>{{#products}}<li data-promo-item="{{.}}" vimo-lang="vimo.datas.products.{{.}}.locales.%LANG%.name"></li>{{/products}}</ul>{{/products.length}}
</li>`

const parts = {
  header(): string {
    const { labels } = template.promos.activePromos.parts
    return /* html */ `
<div class="panel-heading">
  <span class="promoBadge" aria-hidden="true">{{#saving}}{{saving}}{{/saving}}{{^saving}}<i class="fa fa-{{picture}}"></i>{{/saving}}</span>
  <h2 class="panel-title"><a class="promoHeading" href="#!/category/promos/{{id}}" data-promoid="{{id}}" data-promotype="{{type}}" aria-expanded="false" aria-controls="promo_{{id}}">
    <span class="promoName">{{{name}}}</span> ${icon('chevron-down', 'chevron')}
  </a></h2>
  {{#description}}<p class="promoLead" aria-hidden="true">{{{description}}}</p>{{/description}}
  <div class="promoLabels">${labels()}</div>
</div>`
  },

  labels: (): string =>
    `{{#isInCart}}${label('success', 'shopping-cart', textOf('promos.isInCart'))}{{/isInCart}}
{{#mustSignIn}}${label('info', 'key', '<a href="#!/signin" vimo-lang="promos.mustSignIn"></a>')}{{/mustSignIn}}
{{#expired}}${label('danger', 'warning', textOf('promos.expired'))}{{/expired}}`,

  availability: (): string => /* html */ `
{{#availability.always}}${title(`${info}.availability.text`)}<p vimo-lang="${info}.availability.values.always"></p>{{/availability.always}}
{{#availability.custom}}
<div class="promoPeriod">
  {{#from}}${title(`${info}.availability.start`)}<p vimo-date="{{from}}"></p>{{/from}}
  {{#to}}${title(`${info}.availability.end`)}<p vimo-date="{{to}}"></p>{{/to}}
  {{#days.length}}${title(`${info}.availability.daysApplic`)}<ul class="promoDays">{{#days}}<li vimo-lang="${info}.availability.days.{{.}}"></li>{{/days}}</ul>{{/days.length}}
</div>
{{/availability.custom}}`,

  modes: (): string =>
    `{{#modes.length}}${title(`${info}.modes.text`)}<ul>{{#modes}}<li vimo-lang="${info}.modes.{{.}}"></li>{{/modes}}</ul>{{/modes.length}}`,

  categories: (): string => /* html */ `
{{#categories.length}}
${title(`${info}.categories.text`)}
<ul>{{#categories}}{{#slaves}}${categoryRow(`${categoryName('parent')}, `)}{{/slaves}}{{^slaves}}${categoryRow()}{{/slaves}}{{/categories}}</ul>
{{/categories.length}}`,

  options: (): string => /* html */ `
{{#options.length}}
${title(`${info}.options.text`)}
<ul>{{#options}}
  <li><span vimo-lang="${info}.options.{{locale}}"></span>{{#benefit}} <b>{{benefit}}</b>{{/benefit}}{{#value}} <b class="minamount-{{of}}" vimo-lang-price="{{value}}"></b>{{/value}}
    {{#list.length}}<ul>{{#list}}<li vimo-lang="${info}.options.{{locale}}.list.{{.}}">{{.}}</li>{{/list}}</ul>{{/list.length}}
    {{#table}}<table class="table promoChart"><thead><tr>{{#head}}<th scope="col" vimo-lang="{{.}}"></th>{{/head}}</tr></thead><tbody>{{#rows}}<tr>{{#cells}}<td>{{.}}</td>{{/cells}}</tr>{{/rows}}</tbody></table>{{/table}}
  </li>
{{/options}}</ul>
{{/options.length}}`,
}

const activePromos = {
  parts,

  show(): string {
    const own = template.promos.activePromos
    return /* html */ `
<div id="promoListPage">
  <h1 vimo-lang="promos.label"></h1>
  {{^hasPromos}}${own.noPromos()}{{/hasPromos}}
  {{#hasPromos}}
  <div class="alert alert-success haspromo" vimo-lang="promos.available"></div>
  {{#activePromos}}
  <section class="panel panel-{{#expired}}danger{{/expired}}{{^expired}}default{{/expired}}{{#isInCart}} promoInCart{{/isInCart}}">
    ${own.parts.header()}
    <div class="panel-body promoDesc" id="promo_{{id}}" data-promoid="{{id}}" style="display: none">
      {{#expired}}<div class="alert alert-danger">${icon('warning')} ${textOf('promos.whyExpired')}</div>{{/expired}}
      {{#description}}<div class="alert alert-info">{{{description}}}</div>{{/description}}
      <div class="row">
        <div class="col-sm-5">${own.parts.availability()}${own.parts.modes()}</div>
        <div class="col-sm-7">${own.parts.categories()}${own.parts.options()}</div>
      </div>
    </div>
  </section>
  {{/activePromos}}
  {{/hasPromos}}
</div>`
  },

  noPromos: (): string => /* html */ `
<div class="alert alert-warning nopromo" vimo-lang="promos.noneAvailable"></div>
<a class="btn btn-default" href="#!/categories">${icon('cutlery')} ${textOf('products.alerts.wholeMenu')}</a>`,
}
addTemplates('promos', { activePromos })

type ActivePromos = typeof activePromos
declare module '../../core/templates' {
  interface PromosTemplates {
    activePromos: ActivePromos
  }
}
