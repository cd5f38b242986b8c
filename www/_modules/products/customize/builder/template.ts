/*
 * Holds the markup of the builder page as template strings with placeholders and registers it as a
 * group of templates. The layout pulls in the groups, the cost summary and the cart controls
 * through the shared template tree at the moment it is called, so that tree has to be filled
 * before the first rendering. What the customer chooses is kept in this markup: hidden inputs and
 * dropdowns carry the values, while classes and data attributes are how the code for choosing,
 * judging and pricing finds its elements. Renaming one here therefore breaks a selector elsewhere.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { stepper } from '../../../../core/ui/stepper'
import { addLabels } from '../../added'

// The names of the fields are what the cart item is built from.

const nameOf = (tag: string, further = ''): string =>
  `<${tag}${further} vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{{name}}}</${tag}>`
/** Older records have the texts of steps and groups beside the others. */
const labelOf = (path: string): string =>
  `<span vimo-lang="vimo.datas.products.{{id}}.builder.steps.${path}.locales.label" vimo-lang-fallback="vimo.datas.products.{{id}}.builder.steps.${path}.label"></span>`
/**
 * The placeholder passes through as plain text and is filled at rendering: for step 1 the path
 * ends in builder.steps.1.locales.label, with builder.steps.1.label as fallback.
 */
const stepLabel = labelOf('{{step}}')
/**
 * Needs the step and the group around it, but must stay outside the loop over items, where id is
 * that of the offered product and the path would lead to the wrong record.
 */
const groupLabel = labelOf('{{step}}.groups.{{sgrow}}')
const stepName = `${textOf('productBuilder.steps.step')} {{cnt}}: ${stepLabel}`

/**
 * For step 1 and group 0 this gives builder.steps[1].groups[0]. choicesIn takes the member
 * "builder" from the form it reads, so the prefix has to stay. A dropdown puts its value directly
 * on the group, a tickable product on an entry of items.
 */
const start = 'builder.steps[{{step}}].groups[{{sgrow}}]'
/**
 * With irow 2, the member "selected" becomes builder.steps[1].groups[0].items[2].selected. When a
 * product is ticked, summary finds the input by a name that ends in ".selected", so the member has
 * to come last.
 */
const fieldOf = (member: string): string => `${start}.items[{{irow}}].${member}`

/**
 * Stands several times on one page, in the foot of steps and in the summary, hence a class and no
 * id.
 */
const total = /* html */ `
<p class="builderTotal">${textOf('productBuilder.costs.subtotal')} <b class="itemTotalPrice" vimo-lang-price="{{basePrice}}"></b></p>`

/** What stands in place of the way into the cart until every step is done. */
const ending = (label?: string): string => /* html */ `
<div class="builderEnding">
  <p class="builderMissing">${textOf('productBuilder.missing')} <span class="builderMissingSteps"></span></p>
  ${template.productBuilder.addToCart(label)}
</div>`

/** A product on offer: a row of a list, or a tile with its picture. */
const candidate = (): string => /* html */ `
<li class="itemContainer productBuilderItem" data-checked="false" data-id="{{id}}" data-item="{{irow}}" data-group="{{sgrow}}" data-step="{{step}}" data-customizable="{{customizable}}">
  <div class="builderItem" role="checkbox" aria-checked="false" tabindex="0">
    {{#layout_grid}}${template.products.productImage()}{{/layout_grid}}
    <span class="selectExtra">${icon('square-o')}<input type="hidden" name="${fieldOf('selected')}" value="false"><input type="hidden" name="${fieldOf('id')}" value="{{id}}"></span>
    ${nameOf('span', ' class="itemName"')}
    <span class="itemPrice{{#specialPrice_locale}} hasSpecialPrice{{/specialPrice_locale}}">{{#specialPrice_locale}}<span class="specialPrice" vimo-lang-price="{{specialPrice}}"></span> {{/specialPrice_locale}}<span class="regularPrice" vimo-lang-price="{{price}}"></span></span>
  </div>
  <div class="extraInclusionsArea" data-rendered="false" style="display: none">
    {{#layout_grid}}<div class="builderInclusionsHead">
      <button type="button" class="close closeInclusions"><span aria-hidden="true">&times;</span>${textOf('system.close', '', 'sr-only')}</button>
      <h5 aria-level="4" vimo-lang="productBuilder.inclusions.title"></h5>
    </div>{{/layout_grid}}
    ${template.products.customizeModal.extras.inclusions({ fieldsName: fieldOf('inclusions.groups[{{cgrow}}].id') })}
  </div>
</li>`

const productBuilder = {
  // Without a builder only a warning and a link to the menu are drawn; draw then finds no steps
  // and binds nothing. Each step starts disabled with its body hidden, and validate opens the
  // first one and then whichever follows a finished one. The data-step has to equal the position
  // of the panel, because handlers read the attribute while validate picks the panel by index. The
  // aria-controls has to match the id of the body, since allow makes the link's address from it.
  layout: (): string => /* html */ `
<section class="productBuilder" data-id="{{id}}">
  {{^isAvailable}}<div class="alert alert-info alert-dismissible" role="alert">
    <button type="button" class="close" data-bs-dismiss="alert"><span aria-hidden="true">&times;</span>${textOf('system.close', '', 'sr-only')}</button>
    ${textOf('products.favoriteProducts.actions.unavailable.firstPart')} ${nameOf('b')} ${textOf('products.favoriteProducts.actions.unavailable.secondPart')}
  </div>{{/isAvailable}}
  <header class="builderHeader">
    {{#imageid}}${template.products.productImage()}{{/imageid}}
    <div>
      ${nameOf('h1')}
      <p class="builderDescription" vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.description"></p>
    </div>
  </header>
  {{^builder}}
  <div class="alert alert-warning" vimo-lang="productBuilder.errors.noBuilder"></div>
  <a class="btn btn-default" href="#!/categories">${icon('cutlery')} ${textOf('products.alerts.wholeMenu')}</a>
  {{/builder}}
  {{#builder}}
  <div class="builderColumns">
    <div class="builderSteps" id="builder_{{id}}">
      {{#steps}}
      <section class="panel panel-default builderStepPanel panel-disabled" data-step="{{step}}">
        <div class="panel-heading">
          <h3 aria-level="2" class="panel-title"><a class="builderStepLink" role="button" aria-expanded="false" aria-controls="collapse-{{id}}-{{step}}">
            <span class="builderStepMark" aria-hidden="true"><span>{{cnt}}</span>${icon('check')}</span>
            <span class="builderStepName">${stepName}</span>
            <span class="builderStepChoices"></span>
          </a></h3>
        </div>
        <div class="builderStepPanelBody" id="collapse-{{id}}-{{step}}" style="display: none">
          <p class="builderStepDescription" vimo-lang="vimo.datas.products.{{id}}.builder.steps.{{step}}.locales.description"></p>
          {{#groups}}${template.productBuilder.groups()}{{/groups}}
          {{#nextStep}}<div class="panel-footer builderFoot">
            ${total}
            <button type="button" class="btn btn-primary builderNext disabled" aria-disabled="true" data-step="{{step}}">${textOf('productBuilder.buttons.next', '', 'goesOn')}${textOf('productBuilder.buttons.skip', '', 'skips')} ${icon('chevron-right')}</button>
          </div>{{/nextStep}}
        </div>
      </section>
      {{/steps}}
    </div>
    <aside class="summary">
      <div class="panel panel-default">
        <div class="panel-heading"><h3 aria-level="2" class="panel-title" vimo-lang="productBuilder.costs.title"></h3></div>
        <div class="panel-body">${template.productBuilder.costs.layout()}</div>
        <div class="panel-footer">${ending()}</div>
      </div>
    </aside>
  </div>
  {{/builder}}
</section>`,

  // A group offers tickable products or a dropdown. The limits stand in data-min and data-max,
  // where an upper limit of 0 counts as none. With limits 1 and 3, two ticks show "2 / 3"; the
  // third sets data-full to true and greys the rest. The option "-1" has to stay first and
  // enabled: markGroup skips the first enabled option when it counts what is left, and isDone
  // takes "-1" for nothing chosen.
  groups: (): string => /* html */ `
<div class="group builderGroup {{#layout_grid}}builderGroupLayout_grid{{/layout_grid}}{{#layout_list}}builderGroupLayout_list{{/layout_list}}{{#free}} builderGroupFree{{/free}}{{#lastOfAll}} last_pb_group{{/lastOfAll}}" data-min="{{limits.lower}}" data-max="{{limits.upper}}" data-group="{{sgrow}}">
  <div class="builderGroupHead">
    <h4 aria-level="3">${groupLabel}</h4>
    {{#free}}${textOf('productBuilder.free', '', 'label label-success')}{{/free}}
    {{#isCheck}}<span class="badge builderCount">0 / {{limits.upper}}</span>{{#limits.lower}} <small class="builderMinimum">(${textOf('productBuilder.minimum')}: {{limits.lower}})</small>{{/limits.lower}}
    <small class="builderFull" vimo-lang="productBuilder.full"></small>{{/isCheck}}
  </div>
  {{#isCheck}}<ul class="builderItems">{{#items}}${candidate()}{{/items}}</ul>{{/isCheck}}
  {{#isRadio}}<select class="form-control builderSelect" name="${start}.selected" data-group="{{sgrow}}" data-step="{{step}}" vimo-lang-title="productBuilder.select.option.unselected">
    <option value="-1" selected vimo-lang="productBuilder.select.option.unselected"></option>
    {{#items}}${nameOf('option', ' value="{{id}}"')}{{/items}}
  </select>{{/isRadio}}
  <p class="builderNone" vimo-lang="productBuilder.none"></p>
  <p class="builderShort" vimo-lang="productBuilder.short"></p>
  <p class="builderLost" role="status">${textOf('products.customize.lost.some')} <button type="button" class="btn btn-default askAgain" vimo-lang="system.unavailable.tryAgain"></button></p>
  {{#lastOfAll}}<div class="panel-footer builderFoot">${total}${ending('productBuilder.buttons.done')}</div>{{/lastOfAll}}
</div>`,

  // Hidden until showEnding finds every step done. The section for an unavailable product begins
  // inside the class attribute and ends inside aria-disabled, so the last quotation mark closes
  // whichever attribute was written: the class alone, or "disabled" followed by
  // aria-disabled="true". putIntoCart refuses a button with that class. The page can hold this
  // block twice, so a changed quantity is copied to all its fields.
  addToCart: (label = 'productBuilder.buttons.addtocart'): string => /* html */ `
<div class="builderAdd" style="display: none">
  ${stepper('value="1" min="1" vimo-lang-aria-label="products.customize.quantity"', 'builderQty')}
  <button type="button" class="btn btn-primary addToCart{{^isAvailable}} disabled" aria-disabled="true{{/isAvailable}}">${addLabels(label, label && 'shopping-basket')}<span class="addsAgain">${icon('plus')} ${textOf('productBuilder.buttons.again')}</span></button>
  <button type="button" class="btn btn-default favProducts" data-productid="{{id}}">${icon('heart-o')}${textOf('products.buttons.addToFavorites', '', 'sr-only')}</button>
</div>`,

  costs: {
    // Puts an empty list under each group, which linesOf finds by step and group inside the
    // summary. The lists start empty because lines come only with ticks or the judging of a
    // dropdown.
    layout: (): string => /* html */ `
<p class="builderCost">${nameOf('span')} <span vimo-lang-price="{{basePrice}}"></span></p>
{{#steps}}
<div class="builderCostStep" data-step="{{step}}">
  <b>${stepName}</b>
  {{#groups}}<div class="builderCostGroup">${groupLabel}<ul data-step="{{step}}" data-group="{{sgrow}}"></ul></div>{{/groups}}
</div>
{{/steps}}
${total}`,

    // Here id is the chosen product, not the one being built. The name has to remain the first
    // child, as nameChoices copies it into the heading of the step. Unticking the product with
    // item 2 removes the line whose data-item is 2; a dropdown uses item 0 and empties its list
    // first.
    row: (): string => /* html */ `
<li class="builderCost" data-item="{{item}}" data-id="{{id}}">${nameOf('span')} <span vimo-lang-price="{{price}}"></span></li>`,
  },
}

// Runs on import, which is why page.ts imports this module for its effect alone.
addTemplates('productBuilder', productBuilder)

/**
 * Taken from the object itself, so a template added there is known to the typed tree without a
 * second declaration.
 */
type ProductBuilder = typeof productBuilder
declare module '../../../../core/templates' {
  interface TemplateTree {
    productBuilder: ProductBuilder
  }
}
