import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { vimo } from '../../core/vimo'
import { orderNow } from '../products/list'
import { ownPages } from './navigation'

/** The orders for which the pages were filled. */
const filledFor = new WeakMap<Element, string>()

/** Fills the pages of the merchant's own with the products of their categories, at the prices of the order. */
function _fillPages(): void {
  const order = orderNow()
  const isCurrent = (_: number, place: Element): boolean =>
    place.getAttribute('data-rendered') === 'true' && (filledFor.get(place) ?? order) === order
  for (const body of $(ownPages).toArray()) {
    const id = body.dataset.catid!
    const content = $(body).find('.categoriesPageBodyContent').not(isCurrent)
    if (!id || !content.length) continue
    for (const place of content.toArray()) filledFor.set(place, order)
    vimo.spin(content)
    vimo.modules.products.load?.(id, `.categoriesPageBody[data-catid="${CSS.escape(id)}"] .categoriesPageBodyContent`)
  }
}

join(vimo.modules.categories, { _fillPages })

declare module '../../core/vimo' {
  interface CategoriesModules {
    _fillPages: typeof _fillPages
  }
}
