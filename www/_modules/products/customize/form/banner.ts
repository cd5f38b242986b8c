import { $ } from '../../../../core/dom'
import { atHand } from '../../../../core/late'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { productAt } from '../../status'

export const banner = {
  /** Shows the promotion of an extra above the form, once. */
  promos(id: string, container?: JQuery): void {
    const { products } = vimo.modules
    const image = productAt(id)?.promo?.image
    const form = container ?? atHand(products.customizeModal).getMainContainer().w
    if (!image || !form?.length) return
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
    products.loadImages($(area))
  },
}
