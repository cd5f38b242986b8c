import type { ProductRecord } from '../../../../core/records'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { heldProduct, keep } from '../../store'
import { products } from '../../view'
import { tileOf } from '../form/upsellers'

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
