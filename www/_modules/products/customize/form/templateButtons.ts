/*
 * Builds the markup of an extras pane in which each extra is a row with its name and buttons, as a
 * string whose mustache sections are left for a later rendering. The outer pane calls the group
 * layout, which calls the row; both calls go through `template`, so they use what is registered
 * there at that moment. Importing the module is what registers these templates, and the type
 * declaration at the end makes them known under the same path.
 */
import { textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import {
  choosable,
  dense,
  extrasNotices,
  groupCounter,
  groupItems,
  groupLimit,
  groupTitle,
  halfSelector,
  itemLimit,
  outOfStockLabel,
  type RowOptions,
  rowFields,
} from './templateChoices'

// Extras that are chosen by their buttons. Themes and merchants put this pane in the place of the other one.

const unbound = ' data-showbound="false"'

const _buttons = {
  base: (): string => /* html */ `
{{#customizable}}
<div role="tabpanel" class="tab-pane active tabProductCustomize" id="{{tabName}}{{^tabName}}customizeProductModal_tab_customize{{/tabName}}">
  ${template.products.customizeModal.inclusions.base()}
  ${template.products.customizeModal._buttons.extras.base()}
</div>
{{/customizable}}`,

  extras: {
    base(): string {
      // Built once and pasted into three places below, so its tags are filled by the group around
      // each copy. The empty path leaves the prefix of the field names to the view: with the path
      // "halfnhalf" a row writes to product.halfnhalf.extras.groups[0].items[2], without one to
      // product.extras.groups[0].items[2].
      const items = groupItems(
        template.products.customizeModal._buttons.extras.extras({ path: '', type: 'normal' }),
        unbound,
      )
      const columnTitle =
        '<h4 aria-level="2" vimo-lang="vimo.datas.products.{{id}}.extras.groups.{{grow}}.cols.{{col}}.label.%LANG%">{{label}}</h4>'
      // A group with empty or missing cols takes the {{^cols}} branch and gets a single list. The
      // counter stands after the columns, so a group split into several still has one counter.
      return /* html */ `
{{#extras}}
${extrasNotices}
<div class="ExtForToggle" data-max-extras="{{maxExtras}}">
  ${itemLimit}
  <div class="itemExtras">
    {{#cGroups}}
    <div class="row itemExtrasConsolidatedGroups" data-cgroup="{{cgrow}}" data-cgrouptype="{{ctype}}" data-cgroupmaxUnitQty="{{cmaxUnitQty}}" data-cgroupmaxGroupQty="{{cmaxGroupQty}}">
      {{#groups}}<div class="col-sm-6"><div class="itemExtrasGroup" data-group="{{grow}}">${groupTitle}${groupLimit}${items}${groupCounter}</div></div>{{/groups}}
    </div>
    {{/cGroups}}
    {{#groups}}
    <div class="itemExtrasGroup row{{#showCustomizebutton}} hiddenExtra{{/showCustomizebutton}}" data-group="{{grow}}"{{#showCustomizebutton}} style="display: none"{{/showCustomizebutton}}>
      {{#cols}}<div class="col-sm-6">${columnTitle}${groupLimit}${items}</div>{{/cols}}
      {{^cols}}<div class="col-sm-{{grpWidth}}">${groupTitle}${groupLimit}${items}</div>{{/cols}}
      ${groupCounter}
    </div>
    {{/groups}}
    {{#showCustomizebutton}}
    <div class="showExtras">
      <p vimo-lang="products.customize.showMore.text"></p>
      <button type="button" class="btn btn-default">${textOf('products.customize.showMore.button')}</button>
    </div>
    {{/showCustomizebutton}}
  </div>
</div>
{{/extras}}`
    },

    extras(options: RowOptions = {}): string {
      const { attributes, selected, id, side, quantity } = rowFields(options)
      const double = '<button type="button" class="btn" data-modifier="double">2x</button>'
      // `dense` drops a line break with the blanks after it and leaves nothing in their place:
      // lines may break between tags, but a break between two attributes would run them together.
      return dense(/* html */ `
<tr class="col-sm-{{itemWidth}}{{#hideCheckbox}} hideCheckbox{{/hideCheckbox}}" ${attributes} data-half-loaded="false">
  <td class="selectExtra" style="display: none">${selected}</td>
  <td class="row">
    <div class="{{#halves}}col-xs-6{{/halves}}{{^halves}}col-xs-12 text-center{{/halves}} itemNameAndPrice" ${choosable}>${id}${side}<span class="itemName" vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name"></span>${outOfStockLabel}</div>
    <div class="extraInclusionsAreaWrapper"></div>
    {{#halves}}<div class="col-xs-6">${halfSelector(double)}</div>{{/halves}}
    ${quantity}
  </td>
</tr>`)
    },
  },
}
addTemplates('products', { customizeModal: { _buttons } })

type Buttons = typeof _buttons
declare module '../../../../core/templates' {
  interface CustomizeModalTemplates {
    _buttons: Buttons
  }
}
