import { attributes, icon } from '../../core/markup'
import { addTemplates } from '../../core/templates'

/** A part of an item, in the summary that merchants' pages may have. */
const row = (): string => /* html */ `
<div class="summary-item{{#mandatory}} mandatory{{/mandatory}}"${attributes({
  'data-id': '{{id}}',
  'data-selected-half': '{{half}}',
  'data-modifier': '{{modifier}}',
  'data-extra-group': '{{group}}',
  'data-checked': 'true',
})}>
  ${icon('check-square-o').replace('<i', '<i data-action="remove"')}
  {{#side}}<i class="fa fa-{{side}} side" aria-hidden="true"></i>{{/side}}
  {{#modifier}}Double {{/modifier}}<span vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</span>
  <span class="summaryPrice" vimo-price="{{price}}" vimo-lang-price="{{price}}"></span>
</div>`

const page = { itemSummary: { row } }
addTemplates('categories', { page })

declare module '../../core/templates' {
  interface CategoriesTemplates {
    page: CategoriesPageTemplates
  }
  interface CategoriesPageTemplates {
    itemSummary: { row(): string }
  }
}
