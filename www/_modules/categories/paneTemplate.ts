import { icon, textOf } from '../../core/markup'
import { addTemplates } from '../../core/templates'

export const heading = `<div class="panel-heading"><h3 class="panel-title">${icon('tags')} ${textOf('categories.title')}</h3></div>`

addTemplates('categories', {
  /** The pane beside the content. */
  layout: (): string => /* html */ `
<div class="panel panel-default">
  ${heading}
  <div class="panel-body"><ul class="nav nav-list categoriesList{{#collapsable}} cateogires_collapsable{{/collapsable}}"></ul></div>
</div>`,
})
