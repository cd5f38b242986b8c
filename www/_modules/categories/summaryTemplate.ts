import { attributes, icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { vimo } from '../../core/vimo'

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

const part = (name: string): string =>
  `<div class="baseItem ${name}">{{#${name}Rows}}${template.categories.page.itemSummary.row()}{{/${name}Rows}}</div>`

/** The summary itself, for merchants' pages: what the item is, and what belongs to it. */
const base = (): string => /* html */ `
<div class="row inclusionsPages" style="display: none">
  <button type="button" class="btn btn-default prev" disabled>${icon('chevron-left')} ${textOf('categories.summary.previous')}</button>
  <button type="button" class="btn btn-default next">${textOf('categories.summary.next')} ${icon('chevron-right')}</button>
</div>
${vimo.layout.panel({
  cls: 'default',
  id: 'itemSummary',
  body: /* html */ `
  <h3 vimo-lang="categories.summary.title"></h3>
  <div class="description"></div>
  <p class="itemPrice"><span class="base" vimo-price="{{price.base}}" vimo-lang-price="{{price.base}}"></span></p>
  ${part('included')}
  ${part('customized')}`,
  footer: /* html */ `
  <label>${textOf('categories.summary.quantity')} <input type="number" class="form-control" name="product.qty" min="1" value="1"></label>
  <button type="button" id="btnAjout" class="btn btn-primary addFromModal" data-action="add">${textOf('categories.summary.add')}</button>
  <span class="itemPrice"><span class="total" vimo-price="{{price}}" vimo-lang-price="{{price}}"></span></span>`,
})}`

const page = { itemSummary: { row, base } }
addTemplates('categories', { page })

declare module '../../core/templates' {
  interface CategoriesTemplates {
    page: CategoriesPageTemplates
  }
  interface CategoriesPageTemplates {
    itemSummary: { row(): string; base(): string }
  }
}
