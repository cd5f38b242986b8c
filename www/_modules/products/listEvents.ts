import { $ } from '../../core/dom'
import { join } from '../../core/late'
import type { ProductRecord } from '../../core/records'
import { goTo } from '../../core/redirect'
import { type Flag, isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { equalise, truncateDescriptions } from './layout'
import type { FavoriteRecord } from './protocol'
import { heldProduct } from './store'
import { whenCome } from './waiting'

/** Takes a click on every element of the selector that has none yet. */
function bind(items: JQuery, selector: string, mark: string, onClick: (element: HTMLElement) => void): void {
  const unbound = items.find<HTMLElement>(selector).not(`[${mark}]`).attr(mark, 'true')
  unbound.on('click', (event) => {
    event.preventDefault()
    onClick(event.currentTarget)
  })
}

/** A form that was left keeps its choices, which belong to another product. */
const forgetForm = (): void => void $('#customizeProductModal').remove()

/** The hearts, with which a customer who has signed in keeps a product. */
function bindFavBtn(element: JQuery): void {
  const buttons = element.find<HTMLElement>('.favProducts')
  const isKnown = !!vimo.datas.user?.id
  buttons.toggleClass('disabled', !isKnown)
  if (!isKnown) return
  buttons
    .attr('data-favproducts-bound', 'true')
    .off('click.favorite')
    .on('click.favorite', ({ currentTarget }) => {
      forgetForm()
      const button = $(currentTarget)
      const id = currentTarget.dataset.productid ?? button.closest('.productPage').attr('data-id') ?? ''
      products.favoriteProducts.management.save(button, id)
    })
}

/** Opens the product whose picture or words these are. */
function openAround(element: HTMLElement): void {
  const { productid, id } = element.closest<HTMLElement>('[data-productid], [data-id]')?.dataset ?? {}
  products.bindListItemEvents.infoModalClicked(productid ?? id)
}

/** What a customer can do with the products of a list. */
const bindListItemEvents = {
  all(items: JQuery = $('#productsPage .ProductsList ul')): void {
    const { bindListItemEvents: own, bindFavBtn } = products
    truncateDescriptions(items)
    own.images(items)
    own.locales(items)
    own.infoModal(items)
    own.addToCart(items)
    own.favorites(items)
    bindFavBtn(items)
    // Where no stock is counted, no number of units shows.
    if (!products.stock.enabled()) items.find('.stockUnits').hide()
    equalise(items)
  },

  /** Shows the pictures. A click on one opens its product, but for a picture that stands in for one that can't be had. */
  images(items: JQuery): void {
    items
      .find<HTMLElement>('.ProductImage')
      .off('click.open')
      .on('click.open', (event) => {
        const { dataset } = event.currentTarget
        if (['fallback', 'failed'].includes(dataset.imageLoaded!)) return
        event.preventDefault()
        openAround(event.currentTarget)
      })
    products.loadImages(items, (image) => {
      if (image.closest('.ProductImage').attr('data-image-loaded') === 'loaded')
        image.attr('data-lightbox-bound', 'true')
    })
  },

  /** The words of a product open it as its picture does, but for links that a merchant has put there. */
  infoModal(items: JQuery): void {
    bind(items, '.openInformationModal', 'data-openinformationmodal-bound', openAround)
    const words = items.find<HTMLElement>('.ProductName, .ProductDescription')
    words.off('click.open').on('click.open', ({ target, currentTarget }) => {
      if (!target.closest('a, button')) openAround(currentTarget)
    })
  },

  /** Opens a product, given by its id or its record, in the way that the site wants. */
  infoModalClicked(product: string | Pick<ProductRecord, 'id'> = ''): void {
    const id = typeof product === 'string' ? product : product.id
    withProduct(id, ({ builder }) => {
      if (isOn(builder?.enabled)) goTo(`#!/productBuilder/${id}`, 'list of products')
      else if (isOn(vimo.datas.options.menu?.productsPage?.enabled)) goTo(`#!/product/${id}`, 'list of products')
      else products.customizeModal.mapProduct.show({ id })
    })
  },

  addToCart(items: JQuery): void {
    bind(items, '.addFromList', 'data-addfromlist-bound', (button) => products.addToCart.fromList(button))
  },

  /** The texts of items that a merchant's template or script has put into the list; those of the client have theirs. */
  locales(items: JQuery): void {
    const isUnparsed = '.ItemContainer:not([data-lang-parsed])'
    const unparsed = items.filter(isUnparsed).add(items.find(isUnparsed)).attr('data-lang-parsed', 'true')
    for (const item of unparsed.toArray()) vimo.functions.language.parseLocales(item)
  },

  /** Lists the customer's favourites of each product under its heart. */
  favorites(items: JQuery): void {
    const active = (vimo.datas.user?.favoriteProducts ?? []).filter((favorite) => Number(favorite.active) === 1)
    for (const menu of items.find('.favoriteDropdown').toArray()) {
      const id = menu.closest<HTMLElement>('.ItemContainer')?.dataset.productid
      menu.replaceChildren(...active.filter(({ productid }) => productid === id).map(entryOf))
    }
    bind(items, '.favoriteDropdown > li', 'data-favoritedropdown-bound', (entry) => {
      forgetForm()
      const id = $(entry).closest('.ItemContainer').attr('data-productid') ?? ''
      products.favoriteProducts.customizeModal.init(entry.dataset.favoriteid!, id)
    })
  },
}

function entryOf(favorite: FavoriteRecord): HTMLElement {
  // The server stores it as a text.
  if (typeof favorite.data === 'string') favorite.data = vimo.JSON.validate(favorite.data) || {}
  const { alias = '' } = (favorite.data ?? {}) as { alias?: string }
  const link = $('<a class="dropdown-item" href="#">').text(alias)
  return $('<li>').attr('data-favoriteid', favorite.id).append(link)[0]!
}

/** What the merchant has just changed is on its way again: a tap waits for it. */
export function withProduct(id: string, act: (product: ProductRecord) => void): void {
  const go = (): void => {
    const product = heldProduct(id)
    if (product) act(product)
  }
  whenCome([id], go, { route: location.hash, limit: 5000 })
}

const products: typeof vimo.modules.products = join(vimo.modules.products, { bindFavBtn, bindListItemEvents })

declare module '../../core/vimo' {
  interface ProductsModules {
    bindFavBtn: typeof bindFavBtn
    bindListItemEvents: typeof bindListItemEvents
  }
}
declare module '../../core/records' {
  interface MenuOptions {
    /** Products have pages of their own. */
    productsPage?: { enabled?: Flag }
  }
}
