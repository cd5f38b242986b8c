import { later } from '../../../core/late'
import type { ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { vimo } from '../../../core/vimo'
import { categoriesOf } from '../../categories/view'
import { productAt } from '../../products/status'
import type { ProductView } from '../../products/view'
import { type Complements, complementsOf } from '../rules/complements'
import type { ExtrasView, InclusionsView } from '../rules/views'

/** A product with its parts, as the templates of its form take it. */
export interface DialogView extends Omit<ProductView, 'extras' | 'inclusions'> {
  extras: ExtrasView | false
  inclusions: (InclusionsView & { showAsButtons?: unknown }) | false
  /** The groups of inclusions come one at a time. */
  splitInclusions: boolean
  /** The line of the cart that the form is about holds this product. */
  editMode?: boolean
  crow?: number
  irow?: number
  favoriteProductsEnabled?: boolean
  /** What the names of the fields begin with, in the form of something inside a product. */
  path?: string
  /** The buttons for halves stand in for the marks of rows. */
  hideCheckbox?: boolean
  /** Id of the pane for the choices. */
  tabName?: string
  /** The form as text, where it was made for another place than the dialog. */
  html?: string
}

/** A copy of a product's record, and its view as lists show it; nothing where there is no such product. */
export interface ProductPair {
  p?: ProductRecord
  out?: ProductView
}

const form = (): Promise<unknown> => import('./form')

const suggestions = {
  /** Where the complements of a product come from; with the flag from the category alone. */
  get(product: Pick<ProductRecord, 'divisionid'> | null | undefined, forceCat = false): Complements {
    const { options } = vimo.datas
    const records = categoriesOf()
    const category = records[product?.divisionid ?? '']
    const { enabled, catPriority } = options.menu?.smartComplements ?? {}
    const isSmart = isOn(enabled) && !forceCat && !isOn(catPriority?.enabled)
    return complementsOf(category, records[category?.parent ?? ''], isSmart)
  },
}

/** What goes well with a product. */
const upsellers: typeof suggestions & UpsellerMembers = later(suggestions, { getSmart: form, render: form })

const own = {
  base(id: string): ProductPair {
    const record = productAt(id)
    const p = record && structuredClone(record)
    return { p, out: (p?.id && vimo.modules.products._format(p)) || undefined }
  },

  upsellers,
}

export const mapProduct: typeof own & MapProductMembers = later(own, {
  full: form,
  extras: form,
  inclusions: form,
  halfnhalf: form,
  remapChilds: form,
  show: form,
  completed: form,
  bindModal: form,
  inclusionChanged: form,
  limits: form,
})

/** What joins with the form itself. */
export interface MapProductMembers {}
export interface UpsellerMembers {}
