import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import '../../styles/categories.scss'

const title = '<span vimo-lang="{{localepath}}">{{{name}}}</span>'
const picture = (): string =>
  `{{#hasThumb}}${template.products.productImage()}{{/hasThumb}}{{^hasThumb}}{{#hasBanner}}${template.products.productImage()}{{/hasBanner}}{{/hasThumb}}`

/** The picture and the name lead to the same place: one of them is enough for the keyboard. */
const entry = (address: string, text: string, chevron: string, image = ''): string => /* html */ `
  <a class="categoryPicture" href="#!/category/{{id}}" tabindex="-1" aria-hidden="true">${image}</a>
  <h2 class="categoryName"><a href="#!/${address}">${text} ${icon(chevron, 'chevron')}</a></h2>`

const page = {
  base: (): string => /* html */ `
<div class="categoriesPage" data-cat-id="{{id}}">
  <header class="categoriesPageHeader">
    {{#header}}${template.categories.page.imageBanner()}{{/header}}
    ${template.categories.page.breadCrumb()}
  </header>
  <div class="categoriesPageBody">
    {{#isEmpty}}
    <div class="noProductsFound">
      ${icon('cutlery')}<p vimo-lang="categories.none"></p>
      {{#id}}<a class="btn btn-default" href="#!/categories">${icon('cutlery')} ${textOf('products.alerts.wholeMenu')}</a>{{/id}}
      {{^id}}<button type="button" class="btn btn-default tryAgain">${textOf('system.unavailable.tryAgain')}</button>{{/id}}
    </div>
    {{/isEmpty}}
    <div class="ProductsList"><ul class="clearfix">${template.categories.categories()}</ul></div>
  </div>
  <footer class="categoriesPageFooter">{{#footer}}${template.categories.page.imageBanner()}{{/footer}}</footer>
</div>`,

  breadCrumb: (): string => /* html */ `
{{#category}}
<a class="categoryAbove" href="#!/categories">${icon('chevron-left')} ${textOf('categories.title')}</a>
<h1 vimo-lang="vimo.datas.categories.{{branch}}.{{id}}.locales.%LANG%.name">{{{defaultname}}}</h1>
{{/category}}
{{^category}}<h1 vimo-lang="categories.title"></h1>{{/category}}`,

  imageBanner: (): string => /* html */ `
{{#href}}<a href="{{href}}">{{/href}}
<div class="categoryBanner"><div class="categoryBannerImgStack"></div><div class="categoryBannerInner" data-image-id="{{id}}" data-image-loaded="false"></div></div>
{{#href}}</a>{{/href}}`,
}

/** The categories as pictures, each with those under it. */
const categories = (): string => /* html */ `
{{#productBuilderItems}}
<li class="categoryEntry productBuilderItem isComing" data-id="{{.}}">
  <a class="categoryPicture" href="#!/productBuilder/{{.}}" tabindex="-1" aria-hidden="true"></a>
  <h2 class="categoryName"><a href="#!/productBuilder/{{.}}"><span vimo-lang="vimo.datas.products.{{.}}.locales.%LANG%.name"></span> ${icon('chevron-right', 'chevron')}</a></h2>
</li>
{{/productBuilderItems}}
{{#categories}}{{#isAvailable}}
{{#hasslaves}}
<li class="categoryEntry catNavMaster" data-expanded="false">
  ${entry('subcategory/{{id}}', title, 'chevron-down', picture())}
  <ul class="categoryChildren">{{#slaves}}{{#isAvailable}}<li><a href="#!/category/{{id}}">${title} ${icon('chevron-right', 'chevron')}</a></li>{{/isAvailable}}{{/slaves}}</ul>
</li>
{{/hasslaves}}
{{^hasslaves}}<li class="categoryEntry">${entry('category/{{id}}', title, 'chevron-right', picture())}</li>{{/hasslaves}}
{{/isAvailable}}{{/categories}}`

addTemplates('categories', { page, categories })

type Page = typeof page
declare module '../../core/templates' {
  interface CategoriesTemplates {
    categories: typeof categories
  }
  interface CategoriesPageTemplates extends Page {}
}
