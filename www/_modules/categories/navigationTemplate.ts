/*
 * Holds the markup of the category navigation and of the slide-in menu as strings with
 * Mustache-style tags. They are filled in two passes: calling a function puts in icons, labels and
 * nested templates, then render resolves the remaining tags against a view, such as the list from
 * shownCategories. The classes and data attributes set here are what the navigation code selects
 * by when it marks, folds and unfolds entries.
 */
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { heading } from './paneTemplate'

/**
 * Triple braces put the name in unescaped, so it has to come cleaned; cleanNames does that for the
 * navigation.
 */
const title = '<span vimo-lang="{{localepath}}">{{{name}}}</span>'
/**
 * An empty id leaves data-id out: favoriteProducts has none, so its entry is found by address or
 * class.
 */
const special = (cls: string, id: string, address: string, image: string, path: string): string =>
  `<li class="topLvlCat ${cls}"${id && ` data-id="${id}"`}><a href="#!/${address}">${icon(image)} ${textOf(path)}</a></li>`

/**
 * A category with others under it links to a bare #, and the click handler relies on its button
 * role to cancel the jump. It starts folded; data-expanded and aria-expanded have to change
 * together, as in fold and unfold.
 */
const categories = {
  /** The entries of the navigation, the same in every place. */
  items: (): string => /* html */ `
{{#logoInCategories}}<li class="categories_logo">${template.system.base.logo()}</li>{{/logoInCategories}}
${special('returnToCategories', 'categories', 'categories', 'home', 'categories.title')}
{{#featuredProductsEnabled}}${special('featuredProducts', 'featured', 'category/featured', 'star', 'categories.featured.label')}{{/featuredProductsEnabled}}
${special('currentPromotions', 'promos', 'category/promos', 'gift', 'promos.label')}
{{#favoriteProductsEnabled}}${special('favoriteProducts', '', 'account/favoriteProducts', 'heart', 'products.favoriteProducts.title')}{{/favoriteProductsEnabled}}
{{#productBuilderItems}}<li class="topLvlCat productBuilderItem isComing" data-id="{{.}}"><a href="#!/productBuilder/{{.}}"><span vimo-lang="vimo.datas.products.{{.}}.locales.%LANG%.name"></span> ${icon('chevron-right', 'chevron')}</a></li>{{/productBuilderItems}}
${template.categories.navigation()}`,

  /** The categories, each with those under it. */
  navigation: (): string => /* html */ `
{{#categories}}{{#isAvailable}}
{{#hasslaves}}
<li class="topLvlCat catNavMaster" data-id="{{id}}" data-expanded="false">
  <a href="#" role="button" aria-expanded="false">${title} ${icon('chevron-down', 'chevron')}</a>
  <ul class="NavSlaveGroup">{{#slaves}}{{#isAvailable}}<li class="slave_item" data-id="{{id}}"><a href="#!/category/{{id}}">${title}</a></li>{{/isAvailable}}{{/slaves}}</ul>
</li>
{{/hasslaves}}
{{^hasslaves}}<li class="topLvlCat" data-id="{{id}}"><a href="#!/category/{{id}}">${title} ${icon('chevron-right', 'chevron')}</a></li>{{/hasslaves}}
{{/isAvailable}}{{/categories}}`,

  /** The menu that comes in from the side on small screens. */
  slideIn: (): string => /* html */ `
<div class="site-menu-inner">
  <div class="selectedAddressWrapper"></div>
  <div class="selectedBranchWrapper"></div>
  <button type="button" class="btn btn-primary btn-block cartBtn viewCart">${icon('shopping-cart')} ${textOf('cart.buttons.cart.label')} <span class="badge itemsCount hidden-md hidden-lg hidden-xl"></span></button>
  <div class="site-menu-categories">${heading}</div>
</div>`,
}

addTemplates('categories', categories)

declare module '../../core/templates' {
  interface TemplateTree {
    categories: CategoriesTemplates
  }
  interface CategoriesTemplates {
    items(): string
    navigation(): string
    layout(): string
    slideIn(): string
  }
}
