import { forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { goTo } from '../../../../core/redirect'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { withProduct } from '../../listEvents'
import { products, uncounted } from '../../view'

// What the add buttons of a list do.

/** The customer has tapped the add button of a product. While it is still being asked what is left, the tap waits. */
export function fromList(button: HTMLElement): void {
  const { action, productid: id = '' } = button.dataset
  if (uncounted.has(id)) {
    const again = forVisitor(() => fromList(button))
    return void until(() => !uncounted.has(id), { every: 20, route: location.hash }, again)
  }
  if (!button.matches(':disabled, [disabled], .disabled')) withProduct(id, (product) => add(product, action))
}

/** Puts a product into the cart, unless there is something to choose about it first. */
function add(product: ProductRecord, action?: string): void {
  const { id } = product
  const { cart } = vimo.modules
  const { addToCart, bindListItemEvents: own, customizeModal } = products
  const flags = products._isCustomizable(product)
  openCustomMenu(id)
  const isForced = isOn(vimo.datas.options.menu?.infosModal?.forced?.enabled)
  if (action === 'builder' && isOn(product.builder?.enabled)) return goTo(`#!/productBuilder/${id}`, 'list of products')
  if (isForced) return own.infoModalClicked(id)
  if (flags && flags.mustCustomize === true) return customizeModal.mapProduct.show({ id })
  if (!addToCart.handleMaxQty(id)) return
  if (cart.isEmpty()) cart.side?.floating.show?.()
  addToCart.animation.moveInto(id)
  addToCart.build.item({ id, cback: (item) => products.addToCart.isListed(item) })
}

/** Merchants' own pages may show products in a tab beside their menu. */
function openCustomMenu(id: string): void {
  const tab = $('a[role="button"][data-id="custom_menu"]')
  if (!tab.length) return
  tab.trigger('click')
  const page = $('.productPage').filter((_, element) => element.dataset.id === id && !!element.getClientRects().length)
  if (!page.length) vimo.spin('div[data-id="custom_menu"] > .colwrapper')
}
