import { $ } from '../../../../core/dom'
import { fetchAfterwards } from '../../../../core/firstScreen'
import { join } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { mapProduct } from './modules/mapProduct/mapProduct'

/** Where a customer puts a product together: the element, and the product's id. Nothing where nobody does. */
export interface FormPlace {
  w?: JQuery
  m?: string
}

const customizeModal = {
  /** The form that the customer has before him. A page and the dialog may hold the same ids. */
  getMainContainer(): FormPlace {
    const withProduct = (selector: string): JQuery => $(selector).filter('[data-id]:not([data-id=""])')
    const page = withProduct('.productPage').filter((_, { offsetWidth }) => offsetWidth > 0)
    const places = [page, withProduct('#customizeProductModal'), withProduct('#productsPage .customizeModalWrapper')]
    const w = places.find(({ length }) => length)?.first()
    return { w, m: w?.attr('data-id') }
  },

  mapProduct,
}

join(vimo.modules.products, { customizeModal })
fetchAfterwards(() => import('./form'))

declare module '../../../../core/vimo' {
  interface ProductsModules {
    customizeModal: typeof customizeModal & CustomizeModalMembers
  }
  /** What makes the form work joins with the form itself. */
  interface CustomizeModalMembers {
    bindFields?(e?: JQuery): void
    banner?: { promos(id: string, container?: JQuery): void }
    /** Allows to add the product once every choice is made. */
    blockAdd?: { init(vars?: { item?: ProductRecord }): boolean }
  }
}
