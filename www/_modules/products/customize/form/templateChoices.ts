import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { stepper } from '../../../../core/ui/stepper'

// What can be chosen for a product. The names of the fields are what the cart item is built from.

/** Hundreds of these may stand in one form: blanks between tags would be nodes too. */
export const dense = (html: string): string => html.replace(/\n\s*/g, '')

/** How many extras of a party combo are chosen, out of how many. */
export const counter: string = dense(/* html */ `
<p class="itemSelectedExtrasQty">
  ${textOf('products.customize.selectedExtras.label')}: <span class="total">0</span>/<span class="maxXtras">{{minQty}}{{^minQty}}1{{/minQty}}</span>
</p>`)

/** Half a disc, a whole one, and the other half: where on the product an extra goes. */
export const sides: Record<'first' | 'both' | 'second', string> = {
  first: icon('adjust', 'fa-rotate-180'),
  both: icon('circle'),
  second: icon('adjust'),
}
const sideButton = (side: keyof typeof sides): string =>
  `<button type="button" class="btn${side === 'both' ? ' active' : ''}" data-half="${side}" vimo-lang-title="products.customize.sides.${side}">${sides[side]}</button>`
/** `more` takes further buttons. */
export const halfSelector = (more = ''): string =>
  `{{#halves}}<div class="btn-group moonboys">${sideButton('first')}${sideButton('both')}${sideButton('second')}${more}</div>{{/halves}}`

const name = (tag: string, further = '', initial = ''): string =>
  `<${tag}${further} vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">${initial}</${tag}>`
const limit = (cls: string, path: string, count: string): string =>
  `<p class="${cls}">${textOf(`products.customize.modal.${path}.before`)} ${count} ${textOf(`products.customize.modal.${path}.after`)}</p>`
const notice = (path: string): string =>
  `<div class="alert alert-info choicesNotice"><p vimo-lang="products.customize.modal.${path}.text"></p></div>`

/** Names the quantities of all rows: a text for each would cost time. */
const quantityId = 'customizeQuantity'

/** What stands above the groups of extras, whatever their layout. */
export const extrasNotices: string = `<span id="${quantityId}" hidden vimo-lang="products.customize.quantity"></span>{{#extras.partyCombo.enabled}}${notice(
  'extras.partyCombo',
)}{{/extras.partyCombo.enabled}}{{^extras.partyCombo.enabled}}${notice('extras.notice')}{{/extras.partyCombo.enabled}}`
export const itemLimit: string = limit('itemLimits', 'itemLimits.extras', '{{extras.maxExtras}}')
export const groupLimit: string = limit('groupLimits', 'extras.qtyMax', '{{maxGroupQty}}')
export const groupTitle: string =
  '<h4 aria-level="2" vimo-lang="vimo.datas.products.{{id}}.extras.groups.{{grow}}.label.%LANG%">{{label}}</h4>'
export const groupCounter: string = `{{#extras.partyCombo.enabled}}{{#extras.partyCombo.byGroup.enabled}}${counter}{{/extras.partyCombo.byGroup.enabled}}{{/extras.partyCombo.enabled}}`

/** Shows where the products of choices haven't come in time. */
const lost = textOf('products.customize.lost.group', '', 'lostChoices')

/** The list of a group shows once the products of its rows have come. */
export const groupItems = (row: string, further = ''): string => /* html */ `
<div class="ExtraGroupItems"${further} data-type="{{type}}" data-maxUnitQty="{{maxUnitQty}}" data-maxGroupQty="{{maxGroupQty}}">
  <div class="loading">${icon('spinner', 'fa-spin')} ${textOf('system.loading.spinner')}</div>
  ${lost}
  <table class="table extrasTable" style="display: none"><tbody>{{#items}}${row}{{/items}}</tbody></table>
</div>`

export interface RowOptions {
  /** What the names of its fields begin with after "product.": that of the view without one. */
  path?: string
  type?: 'normal' | 'halfnhalf'
}
interface RowFields {
  attributes: string
  selected: string
  id: string
  side: string
  quantity: string
}

/** What the rows of all layouts have in common. */
export function rowFields({ path, type = 'normal' }: RowOptions): RowFields {
  const start = `product.${path ? `${path}.` : '{{#path}}{{path}}.{{/path}}'}extras.groups[{{grow}}].items[{{irow}}]`
  const field = (member: string, value: string, further: string): string =>
    `<input type="hidden" name="${start}.${member}" value="${value}" ${further}>`
  const side = field('side', 'both', 'data-field="side"')
  return {
    attributes: `data-id="{{id}}" data-item="{{irow}}" data-group="{{grow}}" data-group-type="${type}" data-checked="false" data-selected-half="both" data-half="loading" data-rendered="false" data-customizable="true" data-custom-extras="false" item-maxed="false"`,
    selected: field('selected', 'false', 'data-type="isSelected"'),
    id: field('id', '{{id}}', 'data-field="id"'),
    side: `{{#halves}}${side}{{/halves}}`,
    quantity: /* html */ `
{{#allowQty}}<div class="itemExtraQty" style="display: none">
  <span class="times">x</span>
  {{#maxUnitQty}}<small class="itemMaximum">Max: {{maxUnitQty}}</small>{{/maxUnitQty}}
  ${path ? side : `{{#path}}${side}{{/path}}`}
  ${stepper(`name="${start}.qty" aria-labelledby="${quantityId}" data-field="qty" min="1" value="{{qty}}{{^qty}}1{{/qty}}" data-value="{{qty}}{{^qty}}1{{/qty}}"`, '', 'hidden')}
</div>{{/allowQty}}`,
  }
}
export const outOfStockLabel: string = `<span class="outOfStockLabel hidden">${icon('warning')} ${textOf('products.stock.outOfStock')}</span>`

const loading = 'Chargement / Loading'

/** Lets the name of an extra be chosen without a mouse too. */
export const choosable: string =
  'role="{{#isMultiple}}checkbox{{/isMultiple}}{{^isMultiple}}radio{{/isMultiple}}" aria-checked="false" tabindex="0"'

interface ChoiceOptions {
  field: string
  /** Names the place of a choice. */
  item: string
}

/** The choices of a group as a list, or as buttons that set the hidden list. */
function inclusionChoices({ field, item }: ChoiceOptions): string {
  const option = name(
    'option',
    ` value="{{id}}" data-rendered="false" data-item="{{${item}}}" disabled{{^multipleItems}} selected{{/multipleItems}}`,
    loading,
  )
  const label = `<span lang-show-if="fr_CA">Chargement</span><span lang-show-if="en_CA">Loading</span>`
  return dense(/* html */ `
{{#inclusions.showAsButtons}}<div class="hidden">{{/inclusions.showAsButtons}}
<select class="form-control inclusionSelection" name="${field}" vimo-lang-title="genericTerms.select.choose">
  {{#multipleItems}}<option value="choose_option" selected vimo-lang="genericTerms.select.choose"></option>{{/multipleItems}}
  {{#items}}${option}{{/items}}
</select>
{{#inclusions.showAsButtons}}</div>
<div class="selectButtons">
  {{#items}}<div class="selectButton">
    <a href="#" role="button" class="btn btn-default inclusionShowAsButtons disabled" data-value="{{id}}" data-rendered="false" data-item="{{${item}}}" disabled>${name('span', ' class="btnLabel"', label)}</a>
  </div>{{/items}}
</div>{{/inclusions.showAsButtons}}
<div class="inclusionCustomizationArea"></div>`)
}

const choices = {
  extras: {
    base(): string {
      const row = template.products.customizeModal._dry.extras({ path: '', type: 'normal' })
      const group = /* html */ `
<div class="itemExtrasGroup" data-group="{{grow}}">
  <div class="extrasGroupTitle">${groupTitle}${groupLimit}</div>
  <div class="extrasGroupSelections">${groupItems(row)}</div>
  ${groupCounter}
</div>`
      return /* html */ `
{{#extras}}
${extrasNotices}
<div class="ExtForToggle" data-max-extras="{{maxExtras}}">
  ${itemLimit}
  <div class="itemExtras">
    {{#cGroups}}<div class="itemExtrasConsolidatedGroups" data-cgroup="{{cgrow}}" data-cgrouptype="{{ctype}}" data-cgroupmaxUnitQty="{{cmaxUnitQty}}" data-cgroupmaxGroupQty="{{cmaxGroupQty}}">{{#groups}}${group}{{/groups}}</div>{{/cGroups}}
    {{#groups}}{{#items.length}}${group}{{/items.length}}{{/groups}}
  </div>
</div>
{{/extras}}`
    },

    /** What can be chosen for an extra, in its row. */
    inclusions: ({ fieldsName }: { fieldsName?: string } = {}): string => /* html */ `
{{#inclusions}}<div class="itemInclusions">
  {{#groups}}<div class="itemInclusionsGroup" data-group="{{cgrow}}">
    <div class="InclusionGroupItems{{#inclusions.showAsButtons}} showAsButtons{{/inclusions.showAsButtons}}">
      ${inclusionChoices({
        field:
          fieldsName ??
          'product.{{#path}}{{path}}.{{/path}}extras.groups[{{grow}}].items[{{irow}}].inclusions.groups[{{cgrow}}].id',
        item: 'cirow',
      })}
    </div>
  </div>{{/groups}}
</div>{{/inclusions}}`,
  },

  inclusions: {
    base: (): string => /* html */ `
{{#inclusions}}<div class="itemInclusions">
  {{^hideNotice}}${notice('inclusions.notice')}{{/hideNotice}}
  {{#groups}}<div class="itemInclusionsGroup" data-group="{{grow}}">
    <div class="inclusionGroupTitle">
      <h4 aria-level="2" vimo-lang="vimo.datas.products.{{id}}.inclusions.groups.{{grow}}.label">{{label}}</h4>
      <span class="missingChoice">${textOf('products.customize.missing.this')}</span>
      ${lost}
    </div>
    <div class="inclusionGroupSelections"><div class="InclusionGroupItems">
      ${inclusionChoices({
        field: 'product.{{#path}}{{path}}.{{/path}}inclusions.groups[{{grow}}].selected',
        item: 'irow',
      })}
    </div></div>
  </div>{{/groups}}
</div>{{/inclusions}}`,
  },

  halfnhalf: {
    /** Whether the other half is to be another product, and which. */
    _enable: (): string => /* html */ `
<div class="halfnhalfSection">
  <div class="row halfnhalfSwitch">
    <h4 aria-level="2">${sides.second} ${textOf('products.customize.modal.halfnhalf.title')}</h4>
    <div class="btn-group yesno">
      <button type="button" class="btn btn-default" value="1">${icon('', 'fa-lg')} ${textOf('system.yes')}</button>
      <button type="button" class="btn btn-default" value="0">${icon('', 'fa-lg')} ${textOf('system.no')}</button>
      <input type="hidden" name="product.halfnhalf.customize" value="0">
    </div>
  </div>
  <div class="halfnhalfEnabled" style="display: none">
    ${template.products.customizeModal.halfnhalf._select()}
    <div class="alert alert-info choicesNotice halfnhalfExtrasMessage" vimo-lang="products.customize.modal.halfnhalf.notice.text"></div>
  </div>
</div>`,

    _select: (): string => /* html */ `
<div class="row halfnhalfSelect"><label>
  ${textOf('products.customize.modal.halfnhalf.select.label')}
  <select class="form-control halfnhalfSelection" name="product.halfnhalf.selected">
    {{#halfnhalf.items}}${name('option', ' value="{{id}}" data-rendered="false" disabled', loading)}{{/halfnhalf.items}}
  </select>
</label></div>`,

    extras: {
      /** The choices inside an extra of the second half. */
      inclusions: (): string =>
        template.products.customizeModal.extras.inclusions({
          fieldsName: 'product.halfnhalf.extras.groups[{{grow}}].items[{{irow}}].inclusions.groups[{{cgrow}}].selected',
        }),
    },
  },

  _dry: {
    extras(options: RowOptions = {}): string {
      const { attributes, selected, id, side, quantity } = rowFields(options)
      return dense(/* html */ `
<tr{{#hideCheckbox}} class="hideCheckbox"{{/hideCheckbox}} ${attributes}>
  <td class="selectExtra">{{#isMultiple}}${icon('square-o')}{{/isMultiple}}{{^isMultiple}}${icon('circle-o')}{{/isMultiple}}${selected}</td>
  <td>${id}${side}
    <div class="itemNameAndPrice" ${choosable}><span class="itemPrice moonboys_price"></span>${name('span', ' class="itemName"')}${outOfStockLabel}</div>
    <div class="row">
      <div class="extraChoices"><div class="extraInclusionsAreaWrapper"></div>${halfSelector()}</div>
      <div class="extraQuantity">${quantity}</div>
    </div>
  </td>
</tr>`)
    },
  },

  /** What goes well with the product. Only a list has \`push\`: "smart" asks the server for it elsewhere. */
  upsellers: {
    base: (): string => /* html */ `
{{#upsellers.push.length}}{{#upsellers.length}}
<div class="productUpsellers">
  <h4 aria-level="2" vimo-lang="products.upsellers.title"></h4>
  <ul class="list-unstyled">{{#upsellers}}<li class="upseller" data-id="{{.}}" data-rendered="false"></li>{{/upsellers}}</ul>
</div>
{{/upsellers.length}}{{/upsellers.push.length}}`,

    inner: (): string => /* html */ `
${template.products.productImage()}
<div class="ProductName"><h5 aria-level="3" id="ProductName{{id}}" vimo-lang="{{localepath}}.name">{{name}}</h5></div>
<div class="ProductPrice"><b vimo-lang-price="{{price}}"></b></div>
${template.products.buttons.addBtn()}`,
  },
}
addTemplates('products', { customizeModal: choices })

type Choices = Omit<typeof choices, '_dry'>
type Shared = (typeof choices)['_dry']
declare module '../../../../core/templates' {
  interface CustomizeModalTemplates extends Choices {}
  interface CustomizeModalShared extends Shared {}
}
