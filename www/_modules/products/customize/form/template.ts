/*
 * Builds the markup of the dialog in which a product is viewed and put together. The functions
 * join their parts when they are called, while what stands in double braces is left in the text,
 * to be filled from the view of a product. `base` gives the frame with an empty body, `content`
 * the tabs and panes that belong into it. Parts call each other through the registered templates,
 * not through the object below, so they have to be registered before the first call. Whether a
 * product is customizable decides which tab is open and where the price and the buttons stand.
 */
import { classes, icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { stepper } from '../../../../core/ui/stepper'
import { counter } from './templateChoices'
import './templateButtons'
import './templateFacts'
import '../../../../styles/customize.scss'
import '../../../../styles/suggestions.scss'

/**
 * The name from the view is the text at first; the path in the attribute leads to the name in each
 * language.
 */
const nameOf = (tag: string, cls: string): string =>
  `<${tag} class="${cls}" vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</${tag}>`

interface Tab {
  name: string
  /** Section of the view without which there is no such tab. */
  needs?: string
  cls?: string
  /** Whether it shows first: always, or where there is nothing to choose. */
  first?: 'always' | 'unchosen'
}
/**
 * One tab is open at the start: "customize" is there only for a customizable product, and "infos"
 * is active only for one that isn't.
 */
const tabs: Tab[] = [
  { name: 'customize', needs: 'customizable', first: 'always' },
  { name: 'infos', cls: 'viewDetails', first: 'unchosen' },
  { name: 'nutritional', needs: 'infos', cls: 'nutritional' },
  { name: 'allergies', needs: 'infos.allergies', cls: 'allergies' },
  { name: 'gallery', needs: 'gallery', cls: 'gallery' },
]
/**
 * The link of a tab and its pane both take their id from here. If they differed, the tab would
 * open nothing.
 */
const paneId = (name: string): string => `customizeProductModal_tab_${name}`
/**
 * Writes a condition into the template instead of deciding it now, as the product isn't known yet.
 * With "active" alone it gives {{^customizable}}active{{/customizable}}; the second section is
 * left out when there is nothing for it.
 */
const unlessCustomizable = (yes: string, no = ''): string =>
  `{{^customizable}}${yes}{{/customizable}}${no && `{{#customizable}}${no}{{/customizable}}`}`

function tab({ name, needs, cls, first }: Tab): string {
  // Three cases: "always" takes the first text, "unchosen" leaves both to the rendering, and a tab
  // without the setting takes the second.
  const ifFirst = (yes: string, no = ''): string =>
    first === 'always' ? yes : first ? unlessCustomizable(yes, no) : no
  // Tabs that aren't selected are taken out of the tab order of the keyboard.
  const state = ifFirst('aria-selected="true"', 'aria-selected="false" tabindex="-1"')
  const link = `<a href="#${paneId(name)}" role="tab" data-toggle="tab" aria-controls="${paneId(name)}" ${state} vimo-lang="products.customize.tabs.${name}"></a>`
  const item = `<li role="presentation" class="${classes(cls, ifFirst('active'))}">${link}</li>`
  // A tab that needs something is wrapped in a section of that name, so it isn't rendered at all
  // without it. Its pane is still there, only without a link.
  return needs ? `{{#${needs}}}${item}{{/${needs}}}` : item
}
const pane = (name: string, content: string, cls = ''): string =>
  `<div role="tabpanel" class="${classes('tab-pane', cls)}" id="${paneId(name)}">${content}</div>`

interface ButtonOptions {
  cls?: string
  fav?: boolean
  qty?: boolean
  /** Pixels. */
  width?: number
}

const heading = (picture: string, path: string, tag = 'h4'): string =>
  `<${tag}>${icon(picture)} ${textOf(path)}</${tag}>`
/**
 * The value goes in as markup, so it may hold placeholders or a whole element, as the row for the
 * size does.
 */
const infoRow = (path: string, value: string): string =>
  `<tr><th scope="row" vimo-lang="${path}"></th><td>${value}</td></tr>`

const customizeModal = {
  /** The dialog before its content is there: what the customer has chosen, and the way back. */
  base: (): string => /* html */ `
<div id="customizeProductModal" class="modal fade{{^banners.product}}{{#imageid}} withPicture{{/imageid}}{{/banners.product}}" tabindex="-1" role="dialog" aria-labelledby="customizeProductModalLabel" data-id="{{id}}"{{#crow}} data-crow="{{crow}}"{{/crow}}{{#irow}} data-irow="{{irow}}"{{/irow}}>
  <div class="modal-dialog modal-lg">
    <div class="modal-content">
      <div class="modal-header">
        <div class="customizeItemTools">
          <button type="button" class="close scrolldown">${icon('chevron-down')}${textOf('products.customize.toEnd', '', 'sr-only')}</button>
          <button type="button" class="close" data-dismiss="modal"><span aria-hidden="true">&times;</span>${textOf('system.close', '', 'sr-only')}</button>
        </div>
        {{^banners.product}}{{#imageid}}<div class="customizeItemPicture">${template.products.productImage()}</div>{{/imageid}}{{/banners.product}}
        <h3 aria-level="1" class="modal-title" id="customizeProductModalLabel">${icon('info-circle')} ${nameOf('span', 'customizeItemTitle')}</h3>
        <p class="customizeItemPrice{{#specialPrice_locale}} hasSpecialPrice{{/specialPrice_locale}}">{{#showPrice}}{{#specialPrice_locale}}<span class="specialPrice" vimo-lang-price="{{specialPrice}}"></span> {{/specialPrice_locale}}<span class="regularPrice" vimo-lang-price="{{price}}"></span>{{/showPrice}}</p>
      </div>
      <div class="modal-body"></div>
      <div class="modal-footer"><div class="btn-group">${template.products.customizeModal.footer()}</div></div>
    </div>
  </div>
</div>`,

  // The default holds for a call without arguments only: an empty object gives no button, since
  // `close` is undefined then.
  footer: ({ close }: { close?: boolean } = { close: true }): string =>
    close
      ? `<button type="button" class="btn btn-default" data-dismiss="modal" vimo-lang="system.close"></button>`
      : '',

  content(): string {
    // Read at each call, so a part that has been replaced among the registered templates is used
    // here too. The parts that aren't in this object, such as the inclusions and extras, have to
    // be registered under the same name. The price and the buttons stand below the panes only for
    // a product that isn't customizable; otherwise `_customizable` has them in its own pane, so
    // that they are there once.
    const own = template.products.customizeModal
    return /* html */ `
${own._dry.banners.product()}
{{#description}}<div class="productDescription{{^customizable}} alsoInInfos{{/customizable}}" vimo-lang="{{localepath}}.description">{{{description}}}</div>{{/description}}
<ul class="nav nav-tabs" role="tablist">${tabs.map(tab).join('')}</ul>
<div class="tab-content">
  ${own._customizable()}
  ${pane('infos', own.infos(), unlessCustomizable('active'))}
  ${pane('nutritional', own.nutritionalValues.base())}
  ${pane('allergies', own.allergies())}
  ${pane('gallery', own.gallery())}
</div>
{{^customizable}}${own._dry.priceAndButtons()}{{/customizable}}
<div class="productCustomizePageFooter"></div>
${own.upsellers.base()}`
  },

  /** The pane in which the product is put together. */
  _customizable(): string {
    // The pane is active from the start, like the tab that leads to it. Its id is the `tabName` of
    // the view, or without one the id to which the tab links.
    const own = template.products.customizeModal
    return /* html */ `
{{#customizable}}
<div role="tabpanel" class="tab-pane active tabProductCustomize" id="{{tabName}}{{^tabName}}${paneId('customize')}{{/tabName}}">
  ${own._dry.banners.promos.base()}
  ${own.inclusions.base()}
  {{#halfnhalf}}${own.halfnhalf._enable()}{{/halfnhalf}}
  <div class="firstHalf">${own.extras.base()}</div>
  ${own._dry.priceAndButtons()}
</div>
{{/customizable}}`
  },

  // Called without arguments it has both the quantity and the heart; called with options it has
  // only those that are named, and just the width keeps its default. A `minQty` of 3 gives both
  // the value and the minimum 3, a missing one gives 1. In edit mode the button saves instead of
  // adding, and its empty crow and irow are set when the line of the cart is put back into the
  // form. The heart is for customers who are signed in and no guests.
  buttons: ({ cls = '', fav, qty, width = 200 }: ButtonOptions = { fav: true, qty: true }): string => /* html */ `
<div class="${classes('itemButtonsGroup', cls)}">
  <div class="input-group" style="--width: ${width}px">
    ${qty ? stepper('name="product.qty" vimo-lang-aria-label="products.customize.quantity" value="{{minQty}}{{^minQty}}1{{/minQty}}" min="{{minQty}}{{^minQty}}1{{/minQty}}"') : ''}
    {{#editMode}}<button type="button" id="btnModif" class="btn btn-primary editFromModal" data-action="save" data-productid="{{id}}" data-crow="" data-irow="" data-dismiss="modal">${icon('floppy-o')} ${textOf('products.buttons.modtocart')}</button>{{/editMode}}
    {{^editMode}}<button type="button" id="btnAjout" class="btn btn-primary addFromModal" data-action="add" data-productid="{{id}}">${icon('plus')} ${textOf('products.buttons.addtocart')}</button>{{/editMode}}
    ${fav ? `{{#favoriteProductsEnabled}}{{#user.id}}{{^isGuest}}<button type="button" class="btn btn-default favProducts" data-productid="{{id}}">${icon('heart-o')}${textOf('products.buttons.addToFavorites', '', 'sr-only')}</button>{{/isGuest}}{{/user.id}}{{/favoriteProductsEnabled}}` : ''}
  </div>
</div>`,

  // The triple braces put the gallery in unescaped, so it has to be finished markup. Without one
  // the element stays, but empty.
  gallery: (): string => '<div class="gallery">{{#gallery}}{{{gallery}}}{{/gallery}}</div>',

  // Description and ingredients are put in unescaped too, so markup in them takes effect. A
  // missing description is replaced by a note, while missing ingredients leave out their heading
  // as well.
  infos: (): string => /* html */ `
<div class="row">
  <div class="col-md-6">
    {{#imageid}}<div class="productInfosPicture">${template.products.productImage()}</div>{{/imageid}}
    {{#description}}<div class="productInfosDescription" vimo-lang="{{localepath}}.description">{{{description}}}</div>{{/description}}
    {{^description}}<p class="text-muted" vimo-lang="products.customize.infos.noDescription"></p>{{/description}}
  </div>
  <div class="col-md-6">
    {{#ingredients}}${heading('cutlery', 'products.customize.infos.ingredients')}<div class="productIngredients" vimo-lang="{{localepath}}.ingredients">{{{ingredients}}}</div>{{/ingredients}}
    {{#infos}}<div class="productInfos">${heading('info-circle', 'products.customize.infos.productInfo', 'h5')}${template.products.customizeModal.generalInfo()}</div>{{/infos}}
  </div>
</div>`,

  /** Stands inside the information of a product. */
  generalInfo: (): string => /* html */ `
<table class="table generalInfo"><tbody>
  {{#size}}${infoRow('products.customize.infos.size', '<span vimo-lang="promos.info.options.specificSize.list.{{size}}">{{size}}</span>')}{{/size}}
  {{#shipping}}{{#shipping.size}}
    {{#weight}}${infoRow('products.customize.infos.shipping.weight', '{{weight}}')}{{/weight}}
    {{#width}}${infoRow('products.customize.infos.shipping.size', '{{width}}x{{depth}}x{{height}}')}{{/width}}
  {{/shipping.size}}{{/shipping}}
  {{#pungency}}
    {{#custom.scale}}{{#custom}}${infoRow('products.customize.infos.scoville.custom', '{{value}} / {{scale}}')}{{/custom}}{{/custom.scale}}
    {{#scoville.level}}${infoRow('products.customize.infos.scoville.label', '{{scoville.level}}')}{{/scoville.level}}
  {{/pungency}}
</tbody></table>`,

  _dry: {
    /** The foot of the form: how much it comes to, how many, and the way into the cart. */
    priceAndButtons: (): string => /* html */ `
<div class="priceAndButtons">
  <button type="button" class="btn btn-link showMissing">${icon('chevron-up')} ${textOf('products.customize.missing.some')}</button>
  ${textOf('products.availability.unavailable', '', 'unavailableNote')}
  <p class="lostNote" role="status">${textOf('products.customize.lost.some')} <button type="button" class="btn btn-default askAgain" vimo-lang="system.unavailable.tryAgain"></button></p>
  {{#extras.partyCombo.enabled}}{{^extras.partyCombo.byGroup.enabled}}${counter}{{/extras.partyCombo.byGroup.enabled}}{{/extras.partyCombo.enabled}}
  <h4 aria-level="2" class="itemPrice">${textOf('products.customize.total.label')}<span class="colon">: </span><span class="total"></span></h4>
  <div class="itemButtons">${template.products.customizeModal.buttons()}</div>
</div>`,

    banners: {
      // The head of the dialog leaves out its picture when there is such a banner, so the picture
      // isn't shown twice.
      product: (): string =>
        `{{#banners.product}}<div class="row productBanner">${template.products.productImage()}</div>{{/banners.product}}`,
      promos: {
        // Only an empty row: the banners for it are rendered one by one from `item`.
        base: (): string => '<div class="row productPromoBanners"></div>',
        // Its view needs the id of the banner along with what the picture takes.
        item: (): string =>
          `<div class="col-xs-12 promoBanner" data-banner-id="{{bannerid}}">${template.products.productImage()}</div>`,
      },
    },
  },
}
/** A place on the page of a product for a merchant's own banner. */
const customProductBanner = (): string => ''
// The name matters: the functions above look each other up under `products.customizeModal`.
addTemplates('products', { customizeModal, productPage: { customProductBanner } })

/**
 * The types follow from the object, so a template added there is known everywhere without being
 * declared again. `_dry` is left out because it gets an interface of its own: other modules can
 * add members to an interface, but can't declare the same property once more with another type.
 */
type Own = Omit<typeof customizeModal, '_dry'>
type Shared = (typeof customizeModal)['_dry']
declare module '../../../../core/templates' {
  interface CustomizeModalTemplates extends Own {
    _dry: CustomizeModalShared
  }
  interface CustomizeModalShared extends Shared {}
  interface ProductPageTemplates {
    customProductBanner: typeof customProductBanner
  }
}
