// The form in which a customer puts a product together, in the dialog, on a page or among the products of a category.
import '../../menu'
import './template'
import '../../../cart/modules/calculate/calculate'
import { join } from '../../../../core/late'
import { vimo } from '../../../../core/vimo'
import '../adding/chosen'
import { show } from '../dialog'
import { banner } from './banner'
import { bindExtras, bindFields, checkLimits, extraClicked, groupReady, moonboys } from './choosing'
import { completed, limits } from './completing'
import { bindModal } from './controls'
import './fillChoices'
import './lost'
import './renewing'
import { inclusionChanged } from './insideInclusion'
import { blockAdd } from './limits'
import { changeCust, checkBindFields } from './restoring'
import { imageStack, summary } from './summary'
import { updateTotal } from './total'
import { upsellers } from './upsellers'
import { views } from './views'

const form = {
  banner,
  bindExtras,
  bindFields,
  blockAdd,
  changeCust,
  checkBindFields,
  checkLimits,
  extraClicked,
  groupReady,
  imageStack,
  moonboys,
  summary,
  updateTotal,
  mapProduct: { ...views, bindModal, completed, inclusionChanged, limits, show, upsellers },
}
export const products = join(vimo.modules.products, { customizeModal: form })

// A closed dialog would still count as the form that the customer has before him. A native listener removes it last,
// when those of the library have heard that it has closed.
document.addEventListener('hidden.bs.modal', ({ target }) => {
  if ((target as Element).id === 'customizeProductModal') (target as Element).remove()
})

export type Form = typeof form
