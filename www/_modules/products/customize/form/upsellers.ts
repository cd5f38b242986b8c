import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { request } from '../../../../core/request'
import { render as fill, template } from '../../../../core/templates'
import { greyOut } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { productAt } from '../../status'
import { type ProductView, products } from '../../view'

// What goes well with a product. It stands beside it as tiles, each of which fills once its own product is there.

/** Milliseconds for which a button says that its product has gone into the cart. */
const thanks = 3000

/**
 * The view of a product in a tile. Its price is that of one tap: a special price while one runs, and that of several where
 * it isn't sold singly.
 */
export const tileOf = (view: ProductView): ProductView => ({
  ...view,
  price: view.leastSpecialPrice === false ? view.leastPrice : view.leastSpecialPrice,
})

export const upsellers = {
  /** Asks the server what goes with a product, and shows it on the product's page and under its category. */
  getSmart(product: Pick<ProductRecord, 'id' | 'divisionid' | 'type'>): void {
    const { cart } = vimo.datas
    const { id, divisionid, type } = product
    // What has just been added isn't suggested.
    vimo.modules.cart.setCartComposition._init()
    const question = {
      id,
      catid: divisionid,
      page: type?.main || id,
      siteid: vimo.cfg.site.id,
      branch: cart.branch ?? '',
      complements: cart.complements,
      products: cart.productsList,
      mode: cart.mode,
      duetime: cart.duetime,
    }
    const show = ({ suggestion, ...reply }: { id?: string; catid?: string; suggestion?: string[] }): void => {
      const own = suggestion?.length ? suggestion : products.customizeModal.mapProduct.upsellers.get(product, true)
      const text = (): string => template.products.customizeModal.upsellers.base()
      const page = $('.productPage').filter((_, { dataset }) => dataset.id === reply.id)
      const list = $('#productsPage').filter((_, { dataset }) => dataset.catid === reply.catid)
      const places = page.find('.productPageUpsellers > *').add(list.find('.ProductsFooterButtons'))
      for (const place of places.toArray())
        vimo.layout.outContent(place, fill('smartComplements', text, { upsellers: own }))
      if (own) products.single.load(own)
    }
    request('cart/smartComplements.suggestion', question, show)
  },

  /** Fills the tiles that wait for a product, if it can be ordered; false when there are none. */
  render(id: string): boolean {
    const tiles = $('.upseller[data-rendered="false"]').filter((_, { dataset }) => dataset.id === id)
    const { loadImages, customizeModal } = products
    const { out } = tiles.length ? customizeModal.mapProduct.base(id) : {}
    if (!out?.isAvailable) return false
    const text = (): string => template.products.customizeModal.upsellers.inner()
    const html = fill('productCustomizeModalUpsellerInner', text, tileOf(out))
    for (const tile of tiles.attr('data-rendered', 'true').toArray()) vimo.layout.outContent(tile, html)
    greyOut(tiles.find('.ProductAddToCart .addFromList'), out.outOfStock).on('click', ({ currentTarget }) =>
      add($(currentTarget)),
    )
    loadImages(tiles)
    return true
  },
}

/** Puts the product of a tile into the cart. One that can be customized has its page for that. */
function add(button: JQuery): void {
  const id = button.closest('[data-productid]').attr('data-productid') ?? ''
  const product = productAt(id)
  if (!product || button.is('.disabled, [disabled]')) return
  const { addToCart } = products
  if (products._isCustomizable(product)) {
    button.closest('.modal').modal('hide')
    vimo.log(`upsellers, goto #!/product/${id}`)
    location.hash = `#!/product/${id}`
    return
  }
  if (!addToCart.handleMaxQty(id)) return
  const show = (isAdded: boolean): void => {
    button.prop('disabled', isAdded).toggleClass('btn-primary', !isAdded).toggleClass('btn-success', isAdded)
    button.find('.fa').toggleClass('fa-plus', !isAdded).toggleClass('fa-check', isAdded)
  }
  show(true)
  addToCart.animation.moveInto(id, button.closest('.upseller').find('.ProductImageElement'), 800)
  addToCart.build.item({
    id,
    cback(item) {
      addToCart.isListed(item)
      setTimeout(show, thanks, false)
    },
  })
}
