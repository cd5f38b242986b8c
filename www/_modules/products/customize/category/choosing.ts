import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import type { CartItem } from '../../../../core/records'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { placeOf } from '../../../cart/rules/lines'
import { fillBanner } from '../../../categories/banner'
import { currentMenu } from '../../../categories/view'
import { productAt } from '../../status'
import { categoryAt } from '../../view'
import { addToCart } from '../adding/chosen'
import { editedLine } from '../form/editedLine'
import { products } from '../form/form'
import type { DialogView } from '../form/views'
import { showSummary } from './ordering'

const area = '.customizeModalWrapper'
/** Milliseconds for which a line of the cart waits for the products of its category. */
const patience = 15_000

/**
 * Shows the product that the customer has chosen, by the control with which he did it; with a line of the cart, to change
 * that line.
 */
export function choose(control: HTMLElement, line?: CartItem): void {
  const id = control.dataset.value ?? String($(control).val() ?? '')
  const wrapper = $(control).closest('.categoryWrapper')
  const category = wrapper.attr('data-catid') ?? ''
  const present = wrapper.find(area).first()
  // Drawing the form of the same product again would lose what is chosen in it.
  if (id && !line && present.attr('data-id') === id) return
  const button = present.find('.addFromModal[data-action="update"]')
  const choices = line ?? chosenIn(present)
  const edited = line ?? (button.length ? editedLine(button) : undefined)
  const place = renew(present)
  if (choices) place.data('choices', choices)
  if (!vimo.isUUID(id)) return vimo.modules.categories.loadBannerImage(category)
  if (control.tagName !== 'SELECT') {
    const others = $(control).closest('.itemsButtons').find('.active').add(control)
    others.removeClass('active').attr('aria-pressed', 'false')
    $(control).addClass('active').attr('aria-pressed', 'true')
  }
  showPicture(category, id)
  showForm(place, id, edited)
  showSummary(wrapper, id, choices?.itemSummary)
}

/** What is chosen in the present form, for that of another size: flavour and quantity stay. */
export function chosenIn(place: JQuery): CartItem | undefined {
  const id = place.attr('data-id')
  const isFilled = id && place.find('.addFromModal').length
  return isFilled ? addToCart.build.preview(id, place) : place.data('choices')
}

/** Puts an empty place there for the next form: what still loads for the former one doesn't find it. */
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

function showForm(place: JQuery, id: string, edited?: CartItem): void {
  const { cart } = vimo.modules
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
    cback: () => complete(place, full, edited),
    crow,
    e: place,
    full,
    id,
    irow,
    stopShow: true,
  })
  vimo.stats.track.product.view(id, 'categoryPage')
}

/** The foot of the form: what it comes to, and the way into the cart. */
function complete(place: JQuery, view: DialogView, edited?: CartItem): void {
  const { customizeModal, loadImages } = products
  const foot = render('addBtn', () => template.products.customizeModal._dry.priceAndButtons(), {
    ...view,
    isAvailable: true,
  })
  vimo.layout.outContent(place.find('.productCustomizePageFooter'), foot)
  customizeModal.bindExtras(place)
  customizeModal.blockAdd.init({ item: productAt(view.id), e: place })
  loadImages(place)
  if (view.upsellers === 'smart') customizeModal.mapProduct.upsellers.getSmart(view)
  if (edited) offerUpdate(place, edited)
  // The controls of the form are bound right after this.
  setTimeout(() => {
    if (place[0]?.isConnected) customizeModal.checkBindFields.init(place.data('choices'), place)
  })
}

/** Until the customer leaves, the add buttons of the category change a line of the cart in place of adding another. */
function offerUpdate(place: JQuery, line: CartItem): void {
  const [crow, irow] = placeOf(vimo.datas.cart.customers, line)
  const wrapper = place.closest('.categoryWrapper')
  const buttons = wrapper.find('.addFromModal').add('#itemSummary .addFromModal')
  buttons.attr({ 'data-action': 'update', crow, irow }).data('line', line)
  vimo.layout.outContent(buttons, textOf('products.buttons.update'))
  // Whoever comes back to the category wants one more: it is drawn anew.
  addEventListener('hashchange', () => wrapper.remove(), { once: true })
}

/** Opens a line of the cart among the products of its category, with all that was chosen for it. */
export function edit(crow: number, irow: number): void {
  const line = vimo.datas.cart.customers[crow]?.items[irow]
  const category = line?.divisionid
  if (!line || !category) return
  const { options } = categoryAt(currentMenu(), category) ?? {}
  if (!isOn(options?.groupProducts?.enabled)) return products.customizeModal.changeCust(crow, irow)
  const route = `#!/category/${category}`
  vimo.log(`cart.main, edit an item, goto ${route}`)
  location.hash = route
  const name = `category_${category}`
  const find = (): HTMLElement | undefined =>
    $(`[name="${name}_product_${line.id}"], [name="${name}_wrapper"]:has(option[value="${line.id}"])`)[0]
  until(find, { every: 100, route, limit: patience }, () => {
    const control = find()!
    if (control.tagName === 'SELECT') $(control).val(line.id)
    choose(control, line)
  })
}
