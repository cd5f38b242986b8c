import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import type { ProductView } from '../../view'
import { products } from '../../view'
import {
  type ChoiceSettings,
  type ExtrasView,
  type InclusionsView,
  nestExtras,
  nestInclusions,
  viewExtras,
  viewHalves,
  viewInclusions,
} from '../rules/views'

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

type Extras = Pick<ProductView, 'extras'>
type Inclusions = Pick<ProductView, 'inclusions'>
type Halves = Pick<ProductView, 'halfnhalf'>

export const hasHalvesAlways = (): boolean => isOn(vimo.datas.options.menu?.customize?.extras?.moonboys?.alwaysEnabled)

const settings = (): ChoiceSettings => ({ language: vimo.cfg.language, hasHalvesAlways: hasHalvesAlways() })

export const views = {
  /**
   * The view of a product with its parts; false where there is no such product. Merchants' own versions get the rows of
   * the cart too.
   */
  full(id: string, _crow?: number, _irow?: number, pair?: ProductPair): DialogView | false {
    const { mapProduct } = products.customizeModal
    const { out } = pair ?? mapProduct.base(id)
    if (!out) return false
    mapProduct.halfnhalf(mapProduct.inclusions(mapProduct.extras(out)))
    const splitInclusions = !!out.inclusions && isOn(out.inclusions.splitToPage?.enabled)
    return Object.assign(out, { splitInclusions }) as unknown as DialogView
  },

  // These change a part of the view in place.
  extras<View extends Extras>(view: View): View {
    return Object.assign(view, { extras: view.extras && viewExtras(view.extras, settings()) })
  },
  inclusions<View extends Inclusions>(view: View): View {
    return Object.assign(view, { inclusions: view.inclusions && viewInclusions(view.inclusions, settings()) })
  },
  halfnhalf<View extends Halves>(view: View): View {
    return Object.assign(view, { halfnhalf: view.halfnhalf && viewHalves(view.halfnhalf) })
  },

  /** Numbers what can be chosen for an extra. Its view says in which row of which group it stands. */
  remapChilds: {
    _init<View extends object>(view: View): View {
      const { remapChilds } = products.customizeModal.mapProduct
      return remapChilds.inclusions(remapChilds.extras(view))
    },
    extras: nestExtras,
    inclusions: nestInclusions,
  },
}
