import { join } from '../../../../core/late'
import type { DatasOf } from '../../../../core/protocol'
import type { ProductRecord } from '../../../../core/records'
import { request } from '../../../../core/request'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import type { ProductBatch } from '../../protocol'
import { heldProduct, keep } from '../../store'
import { products } from '../../view'
import { tileOf } from '../form/upsellers'

const similarProducts = {
  /** Products to offer in place of others, or beside them. */
  load(
    { divisionid, exclude = [] }: { divisionid?: string; exclude?: string | string[] } = {},
    cback?: (batch: ProductBatch) => void,
  ): void {
    const { branch, category, mode } = vimo.datas.cart
    const wish: DatasOf<'products/getSimilarProducts'> = {
      branch: branch ?? '',
      mode,
      divisionid: divisionid ?? category ?? '',
      language: vimo.cfg.language,
      exclude: typeof exclude === 'string' ? [exclude] : exclude,
      sort: 'random',
      start: 0,
      limit: 6,
    }
    request('products/getSimilarProducts', wish, cback)
  },
}

join(products, { similarProducts })

declare module '../../../../core/vimo' {
  interface ProductsModules {
    similarProducts: typeof similarProducts
  }
}

/** Shows some other products of the same category under a product. */
export function showSimilar(page: JQuery, { id, divisionid }: ProductRecord): void {
  products.similarProducts.load({ exclude: id, divisionid }, ({ items = {} }) => {
    const views = Object.values(items).flatMap((item) => {
      const view = products._format(heldProduct(item.id) ?? keep(item))
      return view !== false && view.isAvailable ? [tileOf(view)] : []
    })
    const text = (): string => template.products.productPage.similarProducts.items()
    const list = page.find('.similarProducts > ul')
    vimo.layout.outContent(list, render('similarProducts', text, { products: views }))
    products.bindListItemEvents.images(list)
    products.bindListItemEvents.infoModal(list)
    products.bindListItemEvents.addToCart(list)
  })
}
