import { $, type Target } from '../../core/dom'
import { openPart } from '../../core/parts'
import type { FromServer, ReplyOf } from '../../core/protocol'
import type { CartItem, ImageInfos, ProductRecord } from '../../core/records'
import type { Compiled } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { CustomizeFlags } from './fcts'
import { getImageUrl, loadImages, setImageDOM } from './images'
import type { BatchVars, NutritionFacts, ProductBatch, Stock } from './protocol'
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

const products = {
  /** The rules that the ordering server judges products by. */
  _fcts: _productsFCTS,
  _tpls: {} as Record<string, Compiled>,

  /** The unit price of a product for the cart's branch and mode; false for one that isn't there. */
  getProductPrice(id: string, vars?: PriceVars): number | false {
    return vimo.modules.products._fcts.getPrice({ p: id, ...vars })
  },

  /** What there is to choose about a product. */
  _isCustomizable(product: ProductRecord): CustomizeFlags | false {
    return vimo.modules.products._fcts._isCustomizable(product)
  },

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

/** What puts products into the cart. Its steps join with the cart's own screens. */
export interface AddToCart {
  isListed(item: CartItem): void
  build?: {
    /** False when the cart holds, or would hold, all that there is of a product. */
    checkAvailableQty(id: string, qty?: number): boolean
  }
}

/** Products by their ids. */
export interface SingleProducts {
  /** Fetches what the client doesn't have; the callback follows the last answer. `force` fetches again. */
  load(ids: string | string[], parent?: string | false, force?: boolean, cback?: () => void): void
  /** Brings the page in line with a product that has arrived. */
  _parseReceived(message: { datas: FromServer['products/getProduct'] }): void
  /** Counts a row of the extras as filled, or removes it. */
  do_received(row: HTMLElement | JQuery, ok: boolean): void
  /** Fetches the products that a product's extras, inclusions and halves name. Returns their ids. */
  loadExtras(container: unknown, id: string, parent?: string | false, cback?: () => void): string[] | false
  /** Adds to nutrients how much of a day's need they are. */
  nutritionalFacts<Facts extends NutritionFacts>(nutrients: Facts): Facts
  priceAndStatusOverride: {
    /** Fetches the prices and the status that the cart's branch has given a product. */
    get(id: string, cback?: (reply?: ReplyOf<'products/getPriceAndStatusOverride'>) => void): void
  }
}

export interface ProductStock {
  /** The branch, the cart's unless another is named, counts what it has. */
  enabled(branch?: string | null): boolean
  get(id: string, cback?: (stock: Stock | false | null) => void): void
  /** Takes a count that the server sends. */
  update(message: { datas: { id: string; units: number } }): void
  /** Blocks a product of which the cart holds all that there is; false when it holds more. */
  stockButtons(vars: { item: { out: { id: string } } }): boolean
  block(id: string): void
  outOfStockWarning(id: string): void
  newStock(id: string, units: number): void
}

addEventListener('resize', () => {
  const container = $('.productsList')
  if (!container.length) return
  vimo.modules.products.flexbox?.widths({ container, first: container.filter('.grid').children('li').first() })
})

vimo.modules.products = products

declare module '../../core/vimo' {
  /** What joins with the pages of the menu. */
  interface ProductsModules {
    /** The page of a category; with a container, its products alone in there. */
    load?(category?: string, container?: string): void
    /** Fetches and shows some products of a category, from a position on. */
    _get?(category: string, start: number, vars?: BatchVars): void
    /** Stores some products of a category, and shows them unless told not to. */
    _parseReceived?(batch: ProductBatch, show?: boolean): void
    /** Fetches the branch's own prices of products: of all that the client has, unless some are named. */
    getAllPricesOverride?(ids?: string[], cback?: () => void): void
    similarProducts?: {
      load(wish: { divisionid?: string; exclude?: string | string[] }, cback?: (batch: ProductBatch) => void): void
    }
    /** An emptied quantity becomes 1 when the customer leaves its field. */
    minQtyOne?(field: Target): void
    single?: SingleProducts
    stock?: ProductStock
    idxDB?: { init(): void }
    productPage?: { load(id?: string): void }
    addToCart?: AddToCart
  }
  interface Modules {
    products: typeof products & ProductsModules
  }
}
