/*
 * Supplies the markup for the page that lists favourites and for the dialog that names one. Each
 * member returns a string in which the JavaScript placeholders are filled at the call, while the
 * parts in double or triple braces stay for the renderer to fill from a view. The page builds in
 * the row, and the row builds in its actions and the lists of what was chosen. They reach each
 * other through the shared template object, so the registration at the end has to run before the
 * page or a row is asked for.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { stepper } from '../../../../core/ui/stepper'
import { addLabels } from '../../added'

const texts = 'products.favoriteProducts'
/**
 * The first closing brace ends the JavaScript placeholder and the other two belong to the
 * renderer: nameAt('id') gives the key vimo.datas.products.{{id}}.locales.%LANG%.name. A dot as
 * the field stands for the current item of a list of plain ids.
 */
const nameAt = (field: string, tag = 'span'): string =>
  `<${tag} vimo-lang="vimo.datas.products.{{${field}}}.locales.%LANG%.name"></${tag}>`
/** The icons of the sides of a product, as its form has them. */
const [first, both, second] = [icon('adjust', 'fa-rotate-180'), icon('circle'), icon('adjust')]

/**
 * Each member states its return type because the bodies read the template object, whose type is
 * taken from this constant; inferring it would be circular. In the dialog the extras, inclusions
 * and second half are finished markup and go in with triple braces, whereas the row expects lists
 * under the same names for extras and inclusions.
 */
const favoriteProducts = {
  /** Asks for the name of a favourite. */
  modal: (): string =>
    template.modal({
      id: 'saveFavoriteProduct',
      attr: ' data-id="{{id}}"',
      title: `${icon('heart')} ${textOf(`${texts}.modal.title`)}`,
      body: /* html */ `
<div class="alert alert-info alert-dismissible" role="alert">
  <button type="button" class="close" data-bs-dismiss="alert"><span aria-hidden="true">&times;</span>${textOf('system.close', '', 'sr-only')}</button>
  ${textOf(`${texts}.modal.info`)}
</div>
<form action="nobots.html" method="post" class="form-group" novalidate>
  <label class="control-label" for="favoriteAlias" vimo-lang="${texts}.modal.alias"></label>
  <div class="input-icon">
    <input type="text" class="form-control" id="favoriteAlias" name="favoriteProducts.alias" vimo-lang="${texts}.modal.alias" required autocomplete="off" enterkeyhint="done">
    <div class="input-status-message" aria-live="polite"></div>
  </div>
</form>
<div class="favoriteSummary"><b>{{{name}}}</b><ul>{{#inclusions}}{{{inclusions}}}{{/inclusions}}{{#halfnhalf}}{{{halfnhalf}}}{{/halfnhalf}}{{#extras}}{{{extras}}}{{/extras}}</ul></div>
<div class="alert alert-danger favoriteNotSaved" role="alert" style="display: none">${icon('warning')} ${textOf(`${texts}.modal.failed`)}</div>`,
      closeBtn: { label: textOf('system.cancel') },
      btns: `<button type="button" class="btn btn-primary markAsFavorite">${icon('floppy-o')} ${textOf('account.address.save')}</button>`,
    }),

  // A length of 0 counts as false, so either the table or the hint with the link to the menu
  // shows. Without a branch the list still shows, under a request to choose one first.
  page: (): string => /* html */ `
<div id="favoriteProductsPage">
  <header class="breadCrumb"><h1>${icon('heart')} ${textOf(`${texts}.title`)}</h1></header>
  {{#favorites.length}}
  {{^hasBranch}}<div class="alert alert-info">${icon('map-marker')} ${textOf(`${texts}.branchFirst.text`)} <a href="#!/home" vimo-lang="${texts}.branchFirst.link"></a></div>{{/hasBranch}}
  <table class="table table-hover table-striped favoriteProducts">
    <thead><tr>
      <th vimo-lang="${texts}.table.th.alias"></th>
      <th vimo-lang="${texts}.table.th.product"></th>
      <th vimo-lang="${texts}.table.th.variants"></th>
      <th class="text-right" vimo-lang="${texts}.actions.title"></th>
    </tr></thead>
    <tbody>{{#favorites}}${template.products.favoriteProducts.row()}{{/favorites}}</tbody>
  </table>
  {{/favorites.length}}
  {{^favorites.length}}<div class="alert alert-info noFavorites">
    ${icon('heart-o')} ${textOf(`${texts}.none`)} <a class="btn btn-primary" href="#!/categories" vimo-lang="${texts}.toMenu"></a>
  </div>{{/favorites.length}}
</div>`,

  // The alias is typed by the customer and goes in escaped, while the name is already markup and
  // needs triple braces. The warning about an unavailable product needs a branch as well: without
  // one, the page asks for the branch instead.
  row: (): string => /* html */ `
<tr data-favoriteproduct="{{id}}" data-originalproduct="{{originalProduct}}" data-available="{{isAvailable}}">
  <td class="favoriteAlias" role="rowheader">
    {{#hasBranch}}{{^isAvailable}}<div class="alert alert-danger favoriteProductNotAvailable">${icon('warning')} ${textOf(`${texts}.actions.unavailable.firstPart`)} <b>{{{name}}}</b> ${textOf(`${texts}.actions.unavailable.secondPart`)}</div>{{/isAvailable}}{{/hasBranch}}
    {{#imageid}}${template.products.productImage()}{{/imageid}}
    <span class="favoriteAliasText">{{alias}}</span>
  </td>
  <td class="favoriteName">{{{name}}}</td>
  <td class="favoriteVariants">
    {{#custom}}<ul class="favoriteproductinfos">
      ${template.products.favoriteProducts.inclusions()}
      ${template.products.favoriteProducts.extras()}
      ${template.products.favoriteProducts.halfnhalf()}
      {{#builder}}<li><b vimo-lang="vimo.datas.products.{{originalProduct}}.builder.steps.{{step}}.locales.label"></b><ul>{{#items}}<li>${nameAt('.')}</li>{{/items}}</ul></li>{{/builder}}
    </ul>{{/custom}}
    {{^custom}}${textOf(`${texts}.table.variants.standard`)}{{/custom}}
  </td>
  <td class="favoriteActions text-right">${template.products.favoriteProducts.actions()}</td>
</tr>`,

  // A combo shows its quantity as plain text, since it follows from its extras; other products get
  // a stepper that starts at qty and has minQty as its minimum. An unavailable product gives the
  // button the class disabled, not the attribute, so code has to look for the class.
  actions: (): string => /* html */ `
<div class="input-group product_qty">
  <button type="button" class="btn btn-danger">${icon('trash-o')}${textOf(`${texts}.actions.remove`, '', 'sr-only')}</button>
  {{#isCombo}}<span class="comboQty">{{qty}}</span>{{/isCombo}}
  {{^isCombo}}${stepper('value="{{qty}}" min="{{minQty}}" vimo-lang-aria-label="products.customize.quantity"')}{{/isCombo}}
  <button type="button" class="btn btn-success{{^isAvailable}} disabled{{/isAvailable}}">${addLabels()}</button>
</div>`,

  // Expects the groups that the view has made, each with the product it belongs to, so the same
  // markup serves the favourite itself and an inclusion with extras of its own. An extra without a
  // side gets no icon, and the quantity shows from 2 on, as in "x 2".
  extras: (): string => /* html */ `
{{#extras}}<li><b vimo-lang="vimo.datas.products.{{original}}.extras.groups.{{group}}.label"></b><ul>
  {{#items}}<li>{{#left}}${first}{{/left}}{{#both}}${both}{{/both}}{{#right}}${second}{{/right}} ${nameAt('id')}{{#multiple}} <small><i>x {{qty}}</i></small>{{/multiple}}{{#inclusion}}, ${nameAt('inclusion')}{{/inclusion}}</li>{{/items}}
</ul></li>{{/extras}}`,

  // The icon is fixed, because the product named here is the second half.
  halfnhalf: (): string =>
    `{{#halfnhalf}}<li><b vimo-lang="${texts}.modal.sections.halfnhalf"></b><ul><li>${second} ${nameAt('halfnhalf')}</li></ul></li>{{/halfnhalf}}`,

  // The outer section tests the length so that the heading appears once and not for each
  // inclusion. An inclusion without an id is left out, and the inner length test avoids an empty
  // nested list.
  inclusions: (): string => /* html */ `
{{#inclusions.length}}<li><b vimo-lang="${texts}.modal.sections.inclusions"></b><ul>
  {{#inclusions}}{{#id}}<li>${nameAt('id')}{{#extras.length}}<ul>${template.products.favoriteProducts.extras()}</ul>{{/extras.length}}</li>{{/id}}{{/inclusions}}
</ul></li>{{/inclusions.length}}`,
}

addTemplates('products', { favoriteProducts })

type Favorites = typeof favoriteProducts
declare module '../../../../core/templates' {
  // Merges the member into the shared interface, so other modules see it typed; a function added
  // to the constant appears here by itself.
  interface ProductsTemplates {
    favoriteProducts: Favorites
  }
}
