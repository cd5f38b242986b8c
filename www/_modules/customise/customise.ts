import { $ } from '../../core/dom'
import { fetchAfterwards } from '../../core/firstScreen'
import { join, later } from '../../core/late'
import { vimo } from '../../core/vimo'
import type { FormMembers } from './form/banner'
import { mapProduct } from './form/mapProduct'

/** Where a customer puts a product together: the element, and the product's id. Nothing where nobody does. */
export interface FormPlace {
  w?: JQuery
  m?: string
}

const customizeModal = {
  /** The form that the customer has before him. A page and the dialog may hold the same ids. */
  getMainContainer(): FormPlace {
    for (const selector of ['.productPage', '#customizeProductModal', '#productsPage .customizeModalWrapper'])
      for (const place of document.querySelectorAll<HTMLElement>(selector)) {
        const { id } = place.dataset
        if (id && (selector !== '.productPage' || place.getClientRects().length)) return { w: $(place), m: id }
      }
    return {}
  },

  mapProduct,
}

const form = (): Promise<unknown> => import('./form/form')
fetchAfterwards(form)
join(vimo.modules.products, {
  customizeModal: later(customizeModal, {
    banner: form,
    bindExtras: form,
    bindFields: form,
    blockAdd: form,
    changeCust: form,
    checkBindFields: form,
    checkLimits: form,
    extraClicked: form,
    groupReady: form,
    imageStack: form,
    moonboys: form,
    summary: form,
    updateTotal: form,
  }),
})

declare module '../../core/vimo' {
  interface ProductsModules {
    customizeModal: typeof customizeModal & CustomizeModalMembers
  }
  /** What makes the form work comes with the form itself. */
  interface CustomizeModalMembers extends FormMembers {}
}
