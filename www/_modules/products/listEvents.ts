import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { type Flag, isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { equalise, truncateDescriptions } from './layout'
import { productAt } from './status'

const goTo = (hash: string): void => {
  vimo.log(`products list goto ${hash}`)
  location.hash = hash
}

/** Takes a click on every element of the selector that has none yet. */
function bind(items: JQuery, selector: string, mark: string, onClick: (element: HTMLElement) => void): void {
  const unbound = items.find<HTMLElement>(selector).not(`[${mark}]`).attr(mark, 'true')
  unbound.on('click', ({ currentTarget }) => onClick(currentTarget))
}

/** What a customer can do with the products of a list. */
const bindListItemEvents = {
  all(items: JQuery = $('#productsPage .ProductsList ul')): void {
    const { bindListItemEvents: own, bindFavBtn } = vimo.modules.products
    truncateDescriptions(items)
    own.images(items)
    own.infoModal(items)
    own.addToCart(items)
    bindFavBtn?.(items)
    // What is left concerns nobody where it isn't counted.
    if (!vimo.modules.products.stock.enabled()) items.find('.stockUnits').hide()
    equalise(items)
  },

  /** Shows the pictures; a click on one opens its product. */
  images(items: JQuery): void {
    vimo.modules.products.loadImages(items, (image) => {
      if (image?.closest('.ProductImage').attr('data-image-loaded') === 'fallback') return
      image?.attr('data-lightbox-bound', 'true')
      image?.off('click.open').on('click.open', (event) => {
        event.preventDefault()
        vimo.modules.products.bindListItemEvents.infoModalClicked(image.attr('light-gallery'))
      })
    })
  },

  infoModal(items: JQuery): void {
    bind(items, '.openInformationModal', 'data-openinformationmodal-bound', ({ dataset }) =>
      vimo.modules.products.bindListItemEvents.infoModalClicked(dataset.productid),
    )
  },

  /** Opens a product in the way that the site wants. */
  infoModalClicked(id: string | undefined): void {
    const product = productAt(id)
    if (!product) return
    if (isOn(product.builder?.enabled)) goTo(`#!/productBuilder/${product.id}`)
    else if (isOn(vimo.datas.options.menu?.productsPage?.enabled)) goTo(`#!/product/${product.id}`)
    else vimo.modules.products.customizeModal.mapProduct.show({ id: product.id })
  },

  addToCart(items: JQuery): void {
    bind(items, '.addFromList', 'data-addfromlist-bound', addProduct)
  },
}

/** Puts a product into the cart, unless there is something to choose about it first. */
function addProduct(button: HTMLElement): void {
  const { action, productid: id } = button.dataset
  const product = productAt(id)
  if (button.matches(':disabled, [disabled], .disabled') || !product || !id) return
  const { cart, products } = vimo.modules
  const { addToCart, bindListItemEvents: own, customizeModal } = products
  const flags = products._isCustomizable(product)
  openCustomMenu(id)
  const isForced = isOn(vimo.datas.options.menu?.infosModal?.forced?.enabled)
  if (action === 'builder' && isOn(product.builder?.enabled)) return goTo(`#!/productBuilder/${id}`)
  if (isForced) return own.infoModalClicked(id)
  if (flags && flags.mustCustomize === true) return customizeModal.mapProduct.show({ id })
  if (!addToCart.handleMaxQty(id)) return
  if (cart.isEmpty()) cart.side?.floating.show?.()
  addToCart.animation.moveInto(id)
  addToCart.build.item({ id, cback: (item) => products.addToCart.isListed(item) })
}

/** Merchants' own pages may show products in a tab beside their menu. */
function openCustomMenu(id: string): void {
  const tab = $('a[role="button"][data-id="custom_menu"]')
  if (!tab.length) return
  tab.trigger('click')
  const page = $('.productPage').filter((_, element) => element.dataset.id === id && !!element.getClientRects().length)
  if (!page.length) vimo.spin('div[data-id="custom_menu"] > .colwrapper')
}

join(vimo.modules.products, { bindListItemEvents })

declare module '../../core/vimo' {
  interface ProductsModules {
    bindListItemEvents: typeof bindListItemEvents
  }
}
declare module '../../core/records' {
  interface MenuOptions {
    /** Products have pages of their own. */
    productsPage?: { enabled?: Flag }
  }
}
