import type { CartItem, ImageInfos, ProductRecord } from '../../core/records'
import type { Compiled } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { CustomizeFlags } from './fcts'
import { getImageUrl, loadImages, setImageDOM } from './images'
import { _productsFCTS, type PriceVars } from './status'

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

export interface ProductsModule {
  /** The rules that the ordering server judges products by. */
  _fcts: typeof _productsFCTS
  /** The unit price of a product for the cart's branch and mode; false for one that isn't there. */
  getProductPrice(id: string, vars?: PriceVars): number | false
  /** What there is to choose about a product. */
  _isCustomizable(product: ProductRecord): CustomizeFlags | false
  _tpls: Record<string, Compiled>
  /** Address of an image of the content service, or of its sized copy in the media network. */
  getImageUrl(name: string, mediaNetwork?: boolean, size?: string | false): string
  /** Loads the images in the element as they come into view; the callback gets each image that shows. */
  loadImages(element: Element | JQuery, cback?: (image: JQuery) => void): void
  /** Shows one image in the element. */
  setImageDOM(element: Element | JQuery, values: ImageView & { noLoad?: boolean }, cback?: () => void): void
  /** The legend of the menu's icons. */
  legend?(): void
  idxDB?: { init(): void }
  flexbox?: { widths(lists: { container: JQuery; first: JQuery }): void }
  setLayoutViewType?(): void
  addToCart?: { isListed(item: CartItem): void }
}

declare module '../../core/vimo' {
  interface Modules {
    products: ProductsModule
  }
}

vimo.modules.products = {
  _fcts: _productsFCTS,
  getProductPrice: (id, vars) => vimo.modules.products._fcts.getPrice({ p: id, ...vars }),
  _isCustomizable: (product) => vimo.modules.products._fcts._isCustomizable(product),
  _tpls: {},
  getImageUrl,
  loadImages,
  setImageDOM,
}
