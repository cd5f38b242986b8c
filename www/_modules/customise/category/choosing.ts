import { $ } from '../../../core/dom'
import { isOn, isTurnedOff } from '../../../core/rules/flags'
import { render, template } from '../../../core/templates'
import { vimo } from '../../../core/vimo'
import { fillBanner } from '../../categories/banner'
import { productAt } from '../../products/status'
import type { DialogView } from '../form/views'
import '../form/form'
import { showSummary } from './ordering'

const area = '.customizeModalWrapper'

/** Shows the product that the customer has chosen, by the control with which he did it. */
export function choose(control: HTMLElement): void {
  const id = control.dataset.value ?? String($(control).val() ?? '')
  const wrapper = $(control).closest('.categoryWrapper')
  const category = wrapper.attr('data-catid') ?? ''
  // What has been chosen for it already would be lost.
  if (id && wrapper.find(area).attr('data-id') === id) return
  const place = renew(wrapper.find(area).first())
  if (!vimo.isUUID(id)) return vimo.modules.categories.loadBannerImage(category)
  if (control.tagName !== 'SELECT') {
    const others = $(control).closest('.itemsButtons').find('.active').add(control)
    others.removeClass('active').attr('aria-pressed', 'false')
    $(control).addClass('active').attr('aria-pressed', 'true')
  }
  showPicture(category, id)
  showForm(place, id)
  showSummary(wrapper, id)
}

/** An empty place for the next form: what is still on its way to the one before has nowhere to go. */
function renew(place: JQuery): JQuery {
  const fresh = place.clone().empty().removeAttr('data-id')
  place.replaceWith(fresh)
  return fresh
}

/** The banner of the category shows the product where the site wants it so, else the category. */
function showPicture(category: string, id: string): void {
  const banner = $(`[data-catid="${CSS.escape(category)}"] .categoryBanner`)
  banner.find('.imageStack').remove()
  banner.find('.categoryBannerImgStack').empty()
  const holder = banner.find('.categoryBannerInner')
  const { imageid, imageInfos } = productAt(id) ?? {}
  const isWanted = isOn(vimo.datas.options.design?.categoryGroupedProducts?.useProductImage?.enabled)
  if (isWanted && imageid) {
    holder.attr('data-of-product', id)
    return fillBanner(holder, { ...imageInfos, id: imageid })
  }
  // The picture of the product before goes, even if the category has none.
  holder.filter('[data-of-product]').removeAttr('data-of-product').attr('data-image-id', 'none').empty()
  vimo.modules.categories.loadBannerImage(category)
}

function showForm(place: JQuery, id: string): void {
  const { cart, products } = vimo.modules
  const { mapProduct } = products.customizeModal
  cart.checkCurrentCustomerValue()
  const crow = vimo.datas.cart.currentClient
  const irow = vimo.datas.cart.customers[crow]?.items.length ?? 0
  const base = mapProduct.base(id)
  const full = mapProduct.full(id, crow, irow, base)
  if (!full) return
  full.favoriteProductsEnabled = !isTurnedOff(vimo.datas.options.menu?.favoriteProducts?.enabled)
  vimo.spin(place.attr('data-id', id))
  mapProduct.completed({
    allergies: false,
    base,
    bin: false,
    cback: () => complete(place, full),
    crow,
    e: place,
    full,
    id,
    irow,
    stopShow: true,
  })
  vimo.stats.track?.product?.view?.(id, 'categoryPage')
}

/** The foot of the form: what it comes to, and the way into the cart. */
function complete(place: JQuery, view: DialogView): void {
  const { customizeModal, loadImages } = vimo.modules.products
  const foot = render('addBtn', () => template.products.customizeModal._dry.priceAndButtons(), {
    ...view,
    isAvailable: true,
  })
  vimo.layout.outContent(place.find('.productCustomizePageFooter'), foot)
  customizeModal.bindExtras(place)
  customizeModal.blockAdd.init({ item: productAt(view.id), e: place })
  loadImages(place)
  if (view.upsellers === 'smart') customizeModal.mapProduct.upsellers.getSmart(view)
}
