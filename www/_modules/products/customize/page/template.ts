/*
 * Builds the markup of a product's page as strings and registers the functions for it on import.
 * The functions join their parts first; what stands in double braces is left in the string and
 * filled afterwards from the view passed as product. Parts are looked up through the shared
 * template object at the time of the call, so what is registered then is what goes in. One list of
 * tabs yields both the entries and the panes, which keeps their ids and their order in step.
 */
import { classes, icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import '../../../../styles/productPage.scss'

/**
 * The tag is fixed while the string is built, the id and the name when it is filled. The notice
 * takes the name in bold, the summary as its heading.
 */
const nameOf = (tag: string): string =>
  `<${tag} vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</${tag}>`
/**
 * The argument is the name of a field, not an id. With 'divisionid' and 'name' the path ends in
 * {{divisionid}}.locales.%LANG%.name, and the view supplies the id later.
 */
const categoryText = (id: string, field: string): string =>
  `vimo.datas.categories.{{clientid}}.{{${id}}}.locales.%LANG%.${field}`
/**
 * With 'id' this has to stand inside the section of the parent category, where that name means the
 * category; outside it would be the product's.
 */
const categoryLink = (id: string): string =>
  `<li><a href="#!/category/{{${id}}}" vimo-lang="${categoryText(id, 'name')}"></a></li>`

interface Tab {
  name: string
  /** Section of the view without which there is no such tab. */
  needs: string
  /**
   * Class of the entry in the row of tabs. The page finds the entry for nutrition by it, to remove
   * it when there are no facts to show.
   */
  cls: string
  /**
   * A function, so that the templates it calls are looked up when the page is built and not when
   * this list is made on import.
   */
  content: () => string
}
const tabs: Tab[] = [
  { name: 'infos', needs: 'infos', cls: 'viewDetails', content: () => template.products.productPage.infos() },
  {
    name: 'ingredients',
    needs: 'ingredients',
    cls: 'viewIngredients',
    // Three braces take the ingredients as markup, where two would escape them.
    content: () =>
      `<h4 aria-level="2" vimo-lang="products.customize.infos.ingredients"></h4><div class="productIngredients" vimo-lang="{{localepath}}.ingredients">{{{ingredients}}}</div>`,
  },
  {
    name: 'nutritional',
    needs: 'infos.nutritionfacts',
    cls: 'nutritional',
    content: () => template.products.customizeModal.nutritionalValues.base(),
  },
  {
    name: 'allergies',
    needs: 'infos.allergies',
    cls: 'allergies',
    content: () => template.products.customizeModal.allergies(),
  },
]
/**
 * The link of an entry and the id of its pane must agree, since the page finds a pane through the
 * link: 'infos' gives customizeProductModal_tab_infos for both.
 */
const paneId = (name: string): string => `customizeProductModal_tab_${name}`
const onlyWith = (needs: string, markup: string): string => `{{#${needs}}}${markup}{{/${needs}}}`

/**
 * The first entry is marked active by its place in the list, even if its section turns out empty.
 * The page later moves the mark to the first entry that is left.
 */
const tab = ({ name, needs, cls }: Tab, index: number): string =>
  onlyWith(
    needs,
    `<li role="presentation" class="${classes(cls, !index && 'active')}"><a href="#${paneId(name)}" role="tab" data-toggle="tab" aria-controls="${paneId(name)}" vimo-lang="products.customize.tabs.${name}"></a></li>`,
  )
/**
 * Here the section is inside the pane, so the pane stays, though empty, when the view lacks the
 * value. An entry whose pane has no words apart from headings is taken away by the page.
 */
const pane = ({ name, needs, content }: Tab, index: number): string =>
  `<div role="tabpanel" class="${classes('tab-pane', !index && 'active')}" id="${paneId(name)}">${onlyWith(needs, content())}</div>`

const productPage = {
  /** The page of a product. The form in which it is put together comes into its main part afterwards. */
  base(): string {
    const own = template.products.productPage
    // The outer section makes the product the context, so the fields inside need no prefix, and
    // without a product nothing is drawn. Other code finds its places by these classes and by
    // data-id, so renaming one here means changing it there too.
    return /* html */ `
{{#product}}
<article class="productPage{{#specialPrice_locale}} hasSpecialPrice{{/specialPrice_locale}}" data-id="{{id}}">
  ${own.header()}
  {{#bannerImage}}<div class="ProductImage productPageBannerImage" data-image-loaded="false" data-no-fallback="true"><div class="ProductImageElement" data-img-id="{{bannerImage}}" data-img-originalSize="{{bannerImageInfos.size}}" data-img-mime="{{bannerImageInfos.mimetype}}"></div></div>{{/bannerImage}}
  <div class="productPageColumns">
    <div class="productPageAside">
      <div class="productImages">
        {{#imageid}}${template.products.productImage()}{{/imageid}}
        {{#gallery}}<div class="gallery">{{{gallery}}}</div>{{/gallery}}
      </div>
      <div class="productMoreInfos">
        <ul class="nav nav-tabs" role="tablist">${tabs.map(tab).join('')}</ul>
        <div class="tab-content">${tabs.map(pane).join('')}</div>
      </div>
    </div>
    <div class="productInfos">
      ${own.summary()}
      <div class="product_main_infos"></div>
    </div>
  </div>
  <div class="row productPageUpsellers"><div class="col-xs-12">${template.products.customizeModal.upsellers.base()}</div></div>
  <div class="row productPageSimilarProducts"><div class="col-xs-12">${own.similarProducts.base()}</div></div>
</article>
{{/product}}`
  },

  /** Where the product stands in the menu, and whether it can be had. */
  header: (): string => /* html */ `
<nav class="productPageHeader"><ol class="breadcrumb">
  <li><a href="#!/home">${icon('home')}${textOf('system.nav.home', '', 'sr-only')}</a></li>
  {{#parentCategory}}${categoryLink('id')}{{/parentCategory}}
  {{#divisionid}}${categoryLink('divisionid')}{{/divisionid}}
</ol></nav>
{{^isAvailable}}
<div class="alert alert-info alert-dismissible" role="alert">
  <button type="button" class="close" data-bs-dismiss="alert"><span aria-hidden="true">&times;</span>${textOf('system.close', '', 'sr-only')}</button>
  ${textOf('products.favoriteProducts.actions.unavailable.firstPart')} ${nameOf('b')} ${textOf('products.favoriteProducts.actions.unavailable.secondPart')}
</div>
{{/isAvailable}}`,

  /** What it is and what it costs. */
  summary: (): string => /* html */ `
<div class="productBrand"></div>
{{#codepos}}<div class="productCode">Code {{codepos}}</div>{{/codepos}}
${nameOf('h1')}
<div class="productPagePrice">{{#showPrice}}{{#specialPrice_locale}}<span class="specialPrice" vimo-lang-price="{{specialPrice}}"></span> {{/specialPrice_locale}}<span class="regularPrice" vimo-lang-price="{{price}}"></span>{{/showPrice}}</div>
<div class="stockUnits">${template.products.stockUnits()}</div>
{{#description}}<div class="productDescription" vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.description"></div>{{/description}}
{{^description}}<div class="productDescription text-muted" vimo-lang="${categoryText('divisionid', 'description')}" vimo-lang-fallback="products.customize.infos.noDescription"></div>{{/description}}`,

  /** What the first tab says. */
  infos: (): string => template.products.customizeModal.generalInfo(),

  similarProducts: {
    // The list starts out empty and is filled when the similar products have come. The code that
    // does so looks for a ul directly inside this div.
    base: (): string => /* html */ `
<div class="similarProducts">
  <h4 aria-level="2" vimo-lang="products.page.similarProducts.title"></h4>
  <ul class="list-unstyled"></ul>
</div>`,

    // Shares its inner markup with the upseller tiles. The rows have data-rendered as well but not
    // the class upseller, so the code that fills waiting tiles passes them by.
    items: (): string => /* html */ `
{{#products}}<li class="similarProduct" data-id="{{id}}" data-rendered="false">${template.products.customizeModal.upsellers.inner()}</li>{{/products}}`,
  },
}
addTemplates('products', { productPage })

type Own = typeof productPage
/**
 * Merges the type of the constant above into the shared interface, so a function added there needs
 * no second declaration.
 */
declare module '../../../../core/templates' {
  interface ProductPageTemplates extends Own {}
}
