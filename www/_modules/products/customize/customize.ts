import { $ } from '../../../core/dom'
import { fetchAfterwards } from '../../../core/firstScreen'
import { join, later } from '../../../core/late'
import type { ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { vimo } from '../../../core/vimo'
import { unitsLeft } from '../../cart/rules/stock'
import { categoriesOf } from '../../categories/view'
import { menu } from '../pieces'
import { productAt } from '../status'
import { products } from '../view'
import type { Form } from './form/form'
import type { ProductPair } from './form/views'
import { type Complements, complementsOf } from './rules/complements'

// Putting a product together, and into the cart. What lists of products ask is here; the rest comes with the menu, and with
// the form.

const form = (): Promise<unknown> => import('./form/form')
fetchAfterwards(form)

/** Where a customer puts a product together: the element, and the product's id. Nothing where nobody does. */
export interface FormPlace {
  w?: JQuery
  m?: string
}

/** The form that the customer has before him. A page and the dialog may hold the same ids. */
function getMainContainer(): FormPlace {
  for (const selector of ['.productPage', '#customizeProductModal', '#productsPage .customizeModalWrapper'])
    for (const place of document.querySelectorAll<HTMLElement>(selector)) {
      const { id } = place.dataset
      if (id && (selector !== '.productPage' || place.getClientRects().length)) return { w: $(place), m: id }
    }
  return {}
}

/** A copy of a product's record, and its view as lists show it; nothing where there is no such product. */
function base(id: string): ProductPair {
  const record = productAt(id)
  const p = record && structuredClone(record)
  return { p, out: (p?.id && products._format(p)) || undefined }
}

/** Where the complements of a product come from; with the flag from the category alone. */
function get(product: Pick<ProductRecord, 'divisionid'> | null | undefined, forceCat = false): Complements {
  const { options } = vimo.datas
  const records = categoriesOf()
  const category = records[product?.divisionid ?? '']
  const { enabled, catPriority } = options.menu?.smartComplements ?? {}
  const isSmart = isOn(enabled) && !forceCat && !isOn(catPriority?.enabled)
  return complementsOf(category, records[category?.parent ?? ''], isSmart)
}

/** Whether so many more units of a product may go into the cart. */
export function checkAvailableQty(id: string, qty = 1): boolean {
  const { branchs, cart, options } = vimo.datas
  return (unitsLeft({ cart, options, branch: branchs[cart.branch ?? ''] }, productAt(id)) ?? qty) >= qty
}

const build = later({ checkAvailableQty }, { customized: form, preview: form, sources: form }, menu)

const upsellers = { get }
const mapProduct = { base, upsellers: later(upsellers, {}, form) }
const customizeModal = { getMainContainer, mapProduct: later(mapProduct, {}, form) }
join(products, { addToCart: later({ build }, { format: form }, menu), customizeModal: later(customizeModal, {}, form) })

type AtHand = typeof customizeModal
declare module '../../../core/vimo' {
  interface ProductsModules {
    customizeModal: AtHand & Form
  }
}
