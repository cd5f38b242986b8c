import { $ } from '../../../core/dom'

const areas = '.productPage, #customizeProductModal, #productsPage .customizeModalWrapper'

/** Something that a customer sees; a dialog that fades out isn't any more. */
const isShowing = (element: Element): boolean =>
  element.getClientRects().length > 0 && !element.closest('.modal:not(.show)')

/** The form that a customer fills in for a product. A page may hold forms of several, most of them hidden. */
export function formOf(id: string): JQuery {
  const forms = $(areas).filter((_, { dataset }) => dataset.id === id)
  return forms
    .add(`#builder_${CSS.escape(id)}`)
    .filter((_, form) => isShowing(form))
    .first()
}
