import { $ } from '../../core/dom'
import { fetchAfterwards } from '../../core/firstScreen'
import { type Late, later } from '../../core/late'
import { openPart } from '../../core/parts'
import type { EventMessage } from '../../core/protocol'
import type { ImageInfos, ProductRecord } from '../../core/records'
import { routed } from '../../core/routed'
import type { Compiled } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import type { Wrapped } from './customize/category/wrapped'
import { favoriteProducts } from './customize/favorites/favoriteProducts'
import type { ProductPage } from './customize/page/productPage'
import type { CustomizeFlags } from './fcts'
import { getImageUrl, loadImages, setImageDOM } from './images'
import { idxDB } from './modules/indexedDB/indexedDB'
import type { ProductStock } from './modules/stock/stock'
import { dishes, menu } from './pieces'
import { _productsFCTS, doubtProducts, enabled, type PriceVars, productAt } from './status'

/** What the image template takes. */
export interface ImageView {
  imageid?: string
  imageInfos?: ImageInfos
  /** Product whose gallery a click opens. */
  id?: string
  /** Ask for the image in its full size. */
  noScale?: boolean
  /** No other picture in place of one that can't be had. */
  noFallback?: boolean
  opacity?: number | string
  spinner?: boolean
}

/** Many ask at once whether stock is counted; the rest comes with the first count that changes something. */
const stock: Pick<ProductStock, 'enabled'> & Late<ProductStock> = later(
  { enabled },
  { get: dishes },
  () => import('./modules/stock/stock'),
)

/** Takes what the merchant has changed of a product. Whoever has no branch asks for it anew when he needs it there. */
function renew(id: string): void {
  if (vimo.datas.cart.branch) vimo.modules.products.single.load(id, false, true)
  else doubtProducts([id])
}

const products = {
  /** The rules that the ordering server judges products by. */
  _fcts: _productsFCTS,
  _tpls: {} as Record<string, Compiled>,
  _vars: {
    /** How the dialog of a product folds its long lists of extras. */
    customizeModal: {
      smsl: {
        opts: {
          cols: 3,
          show: 5,
          icons: { less: 'fa-chevron-up', more: 'fa-chevron-down' },
          triggerCls: 'alert alert-info text-center',
          ignore: [],
        },
      },
    },
  },

  routeEvent: routed<'products'>({
    getProduct(datas) {
      vimo.modules.products.single._parseReceived({ datas })
    },
    // A product that the client doesn't have needn't be kept up to date. One that is on its way may come as it was before.
    stockUpdate(datas) {
      if (productAt(datas.id)) products.stock.update({ datas })
      else if (Object.hasOwn(vimo.datas.products, datas.id)) doubtProducts([datas.id])
    },
    productUpdate({ id }) {
      renew(id)
    },
    adminUpdate({ id }) {
      if (Object.hasOwn(vimo.datas.products, id)) renew(id)
    },
    imageUpdate(datas) {
      if (productAt(datas.id)) vimo.modules.products.imageUpdate({ datas })
    },
    getFavoriteProducts(favorites) {
      // They may come before the record of the customer, or when his page is there already.
      until(
        () => vimo.datas.user,
        { every: 100 },
        () => {
          vimo.datas.user!.favoriteProducts = Object.values(favorites ?? {})
          products.favoriteProducts.rebuildIndexArray()
          if (document.querySelector('#productsPage, #favoriteProductsPage')) products.favoriteProducts.refresh()
        },
      )
    },
    favoriteDeleted(favorite) {
      void products.favoriteProducts.management.remove.confirmed(favorite)
    },
    savedFavoriteProducts(favorite) {
      products.favoriteProducts.management.saveReturn(favorite)
    },
  }),

  /** Sends a request for a merchant's script. The client's own requests are typed: `request('products/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    vimo._emit({ module: 'products', ...message })
  },

  /** The unit price of a product for the cart's branch and mode; false for one that isn't there. */
  getProductPrice(id: string, vars?: PriceVars): number | false {
    return products._fcts.getPrice({ p: id, ...vars })
  },

  /** What there is to choose about a product. */
  _isCustomizable(product: ProductRecord): CustomizeFlags | false {
    return products._fcts._isCustomizable(product)
  },

  stock,
  favoriteProducts,
  idxDB,
  getImageUrl,
  loadImages,
  setImageDOM,

  /** Says what the icons beside the products mean. */
  legend(): void {
    void openPart(
      () => import('./legend'),
      ({ showLegend }) => showLegend(),
    )
  },
}

const pages = {
  load: dishes,
  productPage: () => import('./customize/page/productPage'),
  wrapped: () => import('./customize/category/wrapped'),
  getAllPricesOverride: () => import('./overrides'),
  imageUpdate: () => import('./newPicture'),
}
vimo.modules.products = later(products, pages, menu)

addEventListener('resize', () => {
  const container = $('.ProductsList > ul')
  const first = $('.ProductsList_layout_grid li').first()
  if (container.length) vimo.modules.products.flexbox.widths({ container, first })
})

// The menu comes next for nearly everybody.
fetchAfterwards(menu)

declare module '../../core/vimo' {
  /** What joins with the pages of the menu. */
  interface ProductsModules {
    /** The one choice in place of the products of a category. */
    wrapped: Wrapped
    /** The pages of single products. */
    productPage: ProductPage
  }
  interface Modules {
    products: typeof products & Late<ProductsModules>
  }
}
