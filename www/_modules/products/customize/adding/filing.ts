import { $ } from '../../../../core/dom'
import type { CartItem } from '../../../../core/records'
import { render, template } from '../../../../core/templates'
import { isCalm, slideDown } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { nextTask } from '../../../../core/wait'
import { lately } from '../../../cart/modules/update/added'
import { isOwnChoice } from '../../../cart/rules/chosenParts'
import { fileLine, placeOf } from '../../../cart/rules/lines'
import { productAt } from '../../status'
import { close } from './dialogs'

// Puts built items into the cart, and shows that they have arrived.

const suggestions = '.modal .productUpsellers .upseller'

/** Puts an item into the order of the current customer: as a line of its own, or onto the line that is the same choice. */
export function isListed(item: CartItem, cback?: () => void): void {
  const { cart, products, stats } = vimo.modules
  const { updateCart } = products.addToCart
  cart.checkCurrentCustomerValue()
  lately.added = item.id
  const record = vimo.datas.cart
  const { items } = record.customers[record.currentClient]!
  const count = items.length
  const added = { ...item }
  const line = fileLine(items, item)
  if (line === item) updateCart.newItem(item, count, cback)
  else updateCart.oldItem(line, cback)
  stats.track.product.cart.add(added)
}

export const updateCart = {
  /** Shows a line that is new in the cart, and refreshes the cart. */
  newItem(line: CartItem, _count: number, cback?: () => void): void {
    // In a task of its own, still before the refresh fills it in.
    void nextTask().then(() => showLine(line))
    vimo.modules.products.addToCart.updateCart._callUpdate(line, () => {
      // When the line's products came late the customer may be on the cart page already, which has no row for it.
      if (location.hash === '#!/cart') vimo.modules.cart.main.show()
      cback?.()
    })
  },

  /** Refreshes the cart for a line whose quantity has grown. */
  oldItem(line: CartItem, cback?: () => void): void {
    vimo.modules.products.addToCart.updateCart._callUpdate(line, cback)
  },

  /** Refreshes the cart, closes what the line was put together in, and asks for the free product that comes with it. */
  _callUpdate(line: CartItem, cback?: () => void): void {
    // Only dialogs that are open now are closed after the refresh, but not the choice of a free product.
    const open = $('.modal.show, #customizeProductModal').not('#promoFreeWithSelectModal')
    let isDone = false
    vimo.modules.cart.update({}, () => {
      if (isDone) return
      isDone = true
      const closed = $(suggestions).length ? [] : open.toArray().map(close)
      const { updateCart: own } = vimo.modules.products.addToCart
      if (closed.length) void Promise.all(closed).then(() => own.askFreeProduct(line))
      else own.askFreeProduct(line)
      cback?.()
    })
  },

  /**
   * Lets the customer choose the free product of a line whose promotion gives one away: once, however often the line is
   * looked at.
   */
  askFreeProduct(line: CartItem, onSelect?: (product: string) => void): void {
    const promo = vimo.modules.promos._datas.promos[vimo.cfg.site.id]?.[line.promo?.id ?? '']
    const lines = vimo.datas.cart.customers.flatMap(({ items }) => items ?? [])
    if (promo?.data?.type !== 'freeWith' || line.freeWithSelection || !lines.includes(line)) return
    // Rows shift while the customer thinks: the line itself waits, and no longer once it has left the cart.
    const waiting = (promo.freeWithNeedSelection ?? []).filter((one) => lines.includes(one))
    promo.freeWithNeedSelection = waiting
    if (waiting.includes(line)) return
    waiting.push(line)
    vimo.modules.promos.freeWith.selectModal.queue({ promo, item: line, onSelect })
  },
}

/** Draws a new line in the small carts, before its amounts are known, unless they have been drawn with it meanwhile. */
function showLine(line: CartItem): void {
  const [customer, row] = placeOf(vimo.datas.cart.customers, line)
  const content = $('.smallCartContentWrapper .cartContent')
  if (!content.length || row < 0) return
  vimo.modules.cart.side?.addCustomerToSide?.(customer)
  const customized = isOwnChoice(line, productAt(line.id))
  const html = render('sidecartitem', () => template.cart.side.layout.itemRow(), { ...line, customized, irow: row })
  const place = `.ItemContainer[data-item-row="${row}"]`
  const tables = content.show().find(`[data-customer="${customer}"] .productsTable:not(:has(${place}))`)
  if (!tables.length) return
  vimo.layout.outContent(tables, html, true)
  setTimeout(() => void slideDown(tables.find(place), 600), 10)
}

export const animation = {
  /** Lets the picture of a product fly into the cart. */
  moveInto(id: string, origin?: JQuery, duration = 500): void {
    const from = origin?.length ? origin : $(`#Product${CSS.escape(id)}`)
    setTimeout(() => vimo.modules.cart.side?.floating.notEmpty?.(), 1)
    // In a task of its own: the tap has to put the product into the cart first.
    void nextTask().then(() => {
      const places = $('#Pane-Sidebar .cartContent, .floating-cart-trigger').toArray()
      const to = places.find((place) => place.getClientRects().length)
      const picture = from.find('.ProductImageElement')[0] ?? from[0]
      if (picture && to && !isCalm()) void fly(picture, to, duration)
    })
  },
}

async function fly(picture: HTMLElement, target: Element, duration: number): Promise<void> {
  const from = picture.getBoundingClientRect()
  const to = target.getBoundingClientRect()
  const { backgroundImage } = getComputedStyle(picture)
  const copy = $('<div class="flyingProduct" aria-hidden="true"></div>')
  copy.css({ left: from.left, top: from.top, width: from.width, height: from.height, backgroundImage }).appendTo('body')
  const path = `translate(${to.left + to.width / 2 - from.left - from.width / 2}px, ${to.top + 20 - from.top - from.height / 2}px)`
  const frames = [{}, { transform: `${path} scale(0.1)`, opacity: 0.4 }]
  await copy[0]!.animate(frames, { duration, easing: 'ease-in' }).finished.catch(() => {})
  copy.remove()
}
