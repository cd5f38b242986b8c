import { $, keepFocus } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { followers } from '../../modules/single/inForms'
import { heldProduct, keep } from '../../store'
import { products } from '../../view'
import { tileOf } from '../form/upsellers'

/** The products of each list on the page, and the markup in which it shows those that can be had. */
const lists = new WeakMap<Element, { ids: string[]; html?: string }>()

/** Shows some other products of the same category under a product. */
export function showSimilar(page: JQuery, { id, divisionid }: ProductRecord): void {
  products.similarProducts.load({ exclude: id, divisionid }, ({ items = {} }) => {
    const ids = Object.values(items).map((item) => (heldProduct(item.id) ?? keep(item)).id)
    for (const list of page.find('.similarProducts > ul').toArray()) {
      lists.set(list, { ids })
      draw(list)
    }
  })
}

function draw(list: HTMLElement): void {
  const { ids, html: before } = lists.get(list)!
  const views = ids.flatMap((id) => {
    const view = products._format(id)
    return view !== false && view.isAvailable ? [tileOf(view)] : []
  })
  const html = render('similarProducts', () => template.products.productPage.similarProducts.items(), {
    products: views,
  })
  if (html === before) return
  lists.set(list, { ids, html })
  keepFocus(() => vimo.layout.outContent(list, html))
  products.bindListItemEvents.images($(list))
  products.bindListItemEvents.infoModal($(list))
  products.bindListItemEvents.addToCart($(list))
}

// Prices change, and products sell out, while the customer has them before him.
followers.add((id) => {
  for (const list of $<HTMLElement>('.similarProducts > ul').toArray())
    if (lists.get(list)?.ids.includes(id)) draw(list)
})
