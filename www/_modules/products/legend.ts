import { pathExists } from '../../core/functions/arrays'
import { dialog } from '../../core/page/dialog'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'

const legende = (): string =>
  vimo.layout.modal({
    id: 'iconsLegendModal',
    title: '<span vimo-lang="system.legend.title"></span>',
    closeBtn: { label: '<span vimo-lang="system.close"></span>' },
    body: /* html */ `
<ul class="nav nav-tabs" role="tablist">
  {{#rows}}<li role="presentation"{{#active}} class="active"{{/active}}><a href="#row_{{name}}" role="tab" data-toggle="tab" aria-controls="row_{{name}}" aria-selected="{{active}}" vimo-lang="products.{{name}}"></a></li>{{/rows}}
</ul>
<div class="tab-content">
  {{#rows}}
  <div id="row_{{name}}" role="tabpanel" class="tab-pane{{#active}} active{{/active}}">
    <h4 vimo-lang="products.{{name}}"></h4>
    <ul class="list-unstyled">{{#icons}}<li><img src="assets/{{src}}" alt="" width="36" height="36" vimo-lang-title="{{text}}"> <span vimo-lang="{{text}}"></span></li>{{/icons}}</ul>
  </div>
  {{/rows}}
</div>`,
  })

addTemplates('products', { legende })

declare module '../../core/templates' {
  interface ProductsTemplates {
    legende: typeof legende
  }
}

interface LegendIcon {
  src: string
  text: string
}

/** The icons below a path of the table of texts. */
function iconsAt(path: string): LegendIcon[] {
  const icons = pathExists<Record<string, { src: string }>>((globalThis as { locales?: unknown }).locales, path) || {}
  return Object.entries(icons).map(([key, { src }]) => ({ src, text: `${path}.${key}` }))
}

function rows(): object[] {
  const { getLocale } = vimo.functions.language
  return [
    { name: 'wine', active: true, icons: iconsAt('products.wine.icons') },
    { name: 'allergies', active: false, icons: iconsAt('products.allergies.icons') },
    { name: 'spicy', active: false, icons: [{ src: getLocale('products.spicy.src'), text: 'products.spicy' }] },
  ]
}

/** Says what the icons beside the products mean. */
export const showLegend = dialog({
  markup: () => render('productsLegend', () => template.products.legende(), { rows: rows() }),
})
