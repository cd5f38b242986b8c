// What makes the form of a product work.
import '../../cart/modules/calculate/calculate'
import { $ } from '../../../core/dom'
import { join } from '../../../core/late'
import { render, template } from '../../../core/templates'
import { vimo } from '../../../core/vimo'
import { productAt } from '../../products/status'
import { bindExtras, bindFields, checkLimits, extraClicked, groupReady, moonboys } from './choosing'
import { blockAdd } from './limits'
import { changeCust, checkBindFields } from './restoring'
import { imageStack, summary } from './summary'
import { updateTotal } from './total'

const banner = {
  /** Shows the promotion of an extra above the form, once. */
  promos(id: string, container?: JQuery): void {
    const { products } = vimo.modules
    const image = productAt(id)?.promo?.image
    // Without a container the promotion goes to the form that getMainContainer finds; it returns
    // no element where nobody puts a product together, and then nothing is shown.
    const form = container ?? products.customizeModal.getMainContainer().w
    if (!image || !form?.length) return
    // The ids are compared as plain strings, so one with characters that mean something in a
    // selector needs no escaping.
    const isThere = form.find('[data-banner-id]').filter((_, { dataset }) => dataset.bannerId === id).length
    const area = form.find('.productPromoBanners').first()
    if (isThere || !area.length) return
    // Two ids meet here: id is the product that the form is about, bannerid the extra whose
    // promotion is shown.
    const tile = { id: form.attr('data-id'), imageid: image, bannerid: id, noScale: 1 }
    const { item } = template.products.customizeModal._dry.banners.promos
    vimo.layout.outContent(
      area,
      render('productPromoBanner', () => item(), tile, products._tpls),
      true,
    )
    products.loadImages($(area))
  },
}

/**
 * These are the names for which customise.ts gives the import of the form. One added here needs an
 * entry there too, or a call before the form has arrived finds nothing to fetch it.
 */
const members = {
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
}
join(vimo.modules.products.customizeModal, members)

// One that is closed would pass for the form that the customer has before him.
$(document).on('hidden.bs.modal', '#customizeProductModal', ({ currentTarget }) => currentTarget.remove())

/**
 * Taken from the object itself, so that customise.ts, which extends CustomizeModalMembers with it,
 * knows a new member without a second declaration.
 */
export type FormMembers = typeof members
