/*
 * Registers a theme under its name, then replaces two parts of the product page with templates of
 * its own. Both steps act on the global `template` tree as the script loads, so `_themes` and
 * `products.productPage` must exist by then. The builders return text whose `{{...}}` tags are
 * filled in later, when the page is drawn from a product's data.
 */
import type { TemplateTree } from '../core/templates'

declare const template: TemplateTree

/** The categories in a bar above the content, with the logo, and again in the footer. */
template._themes['default-horizontalMenu-alt'] = {
  name: 'default-horizontalMenu-alt',
  extras: {
    contentWrap: true,
    products: { images: { beforeTitle: false } },
    catsAboveAll: true,
    footerNav: true,
    logoInCategories: true,
  },
  settings: {
    elements: {
      contentWrap: { classes: 'row' },
      Pane_Content: { classes: 'col-lg-9 col-md-9 col-xs-12' },
      Pane_Categories: { classes: 'col-md-12 hidden-sm hidden-xs left' },
      paneCategoriesWrapper: { classes: 'left col-lg-2 col-md-3 col-sm-12 col-xs-12 hidden-xs hidden-sm' },
      vimoSidebar: { classes: 'col-lg-3 col-md-3 col-xs-12 hidden-xs hidden-sm right' },
    },
  },
}

/**
 * Only the tag is set here; the result of `name('b')` still holds `{{id}}` and `{{{name}}}` for
 * the later drawing.
 */
const name = (tag: string): string =>
  `<${tag} vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{{name}}}</${tag}>`
const heading = (icon: string, path: string): string =>
  `<h4><i class="fa fa-${icon}" aria-hidden="true"></i> <span vimo-lang="${path}"></span></h4>`

// Only `header` and `infos` are replaced, whatever theme the site has chosen; the other members
// stay.
Object.assign(template.products.productPage, {
  header: (): string => /* html */ `
<div class="productPageHeader">
  <button type="button" class="btn btn-primary backButton"><i class="fa fa-chevron-left" aria-hidden="true"></i> <span vimo-lang="system.back"></span></button>
  <h2 class="breadcrumb">${name('span')}</h2>
</div>
{{^isAvailable}}
<div class="alert alert-info" role="alert">
  <button type="button" class="close" data-bs-dismiss="alert"><span aria-hidden="true">&times;</span><span class="sr-only" vimo-lang="system.close"></span></button>
  <span vimo-lang="products.favoriteProducts.actions.unavailable.firstPart"></span> ${name('b')}
  <span vimo-lang="products.favoriteProducts.actions.unavailable.secondPart"></span>
</div>
{{/isAvailable}}`,

  // The image and general info builders are called when `infos` is, not at load, so a later
  // replacement of either is used. Description and ingredients go in as HTML, unescaped.
  infos: (): string => /* html */ `
{{#imageid}}<div class="row"><div class="col-xs-12">${template.products.productImage()}</div></div>{{/imageid}}
<div class="row"><div class="col-xs-12">
  {{#description}}<div class="alert alert-info">{{{description}}}</div>{{/description}}
  {{^description}}<p class="text-muted" vimo-lang="products.customize.infos.noDescription"></p>{{/description}}
  {{#ingredients}}${heading('cutlery', 'products.customize.infos.ingredients')}<div>{{{ingredients}}}</div>{{/ingredients}}
  {{#infos}}${heading('info-circle', 'products.customize.infos.productInfo')}${template.products.customizeModal.generalInfo()}{{/infos}}
</div></div>`,
})
