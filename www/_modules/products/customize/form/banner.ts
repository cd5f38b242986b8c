/*
 * Puts the promotion image of a product into the banner area of its form. It works on the given
 * container, or else on the main container of the dialog, and does nothing without an image, a
 * form or a banner area.
 */
import { $ } from '../../../../core/dom'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { productAt } from '../../status'
import { products } from '../../view'

export const banner = {
  /** Shows the promotion of an extra above the form, once. */
  promos(id: string, container?: JQuery): void {
    const image = productAt(id)?.promo?.image
    const form = container ?? products.customizeModal.getMainContainer().w
    if (!image || !form?.length) return
    // The id on a banner already shown is what stops a second call from adding it again.
    const isThere = form.find('[data-banner-id]').filter((_, { dataset }) => dataset.bannerId === id).length
    const area = form.find('.productPromoBanners').first()
    if (isThere || !area.length) return
    const tile = { id: form.attr('data-id'), imageid: image, bannerid: id, noScale: 1 }
    const { item } = template.products.customizeModal._dry.banners.promos
    vimo.layout.outContent(
      area,
      render('productPromoBanner', () => item(), tile, products._tpls),
      true,
    )
    // The images are looked for in the area, so the tile has to be there first.
    products.loadImages($(area))
  },
}
