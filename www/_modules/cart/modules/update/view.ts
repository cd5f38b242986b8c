import { customerNames } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { asTyped } from '../../../../core/functions/strings'
import { atHand, isLate } from '../../../../core/late'
import { attributes, productName, textOf } from '../../../../core/markup'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { render, template } from '../../../../core/templates'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { byId, names, within } from '../../names'
import { smallLines } from '../../rules/amountLines'
import { sumsNow } from '../../sums'
import { lately } from './added'
import { showAmount } from './money'

/** The carts stay covered for a moment after a refresh, so that what has changed can be taken in. */
const calm = 500

/** Milliseconds after which the customer reads why he waits. */
const patience = 4000

/**
 * Covers both carts while they are worked out, `late` when that takes a while. Returns what uncovers them, unless by then another
 * refresh works them out: it may draw the page anew under whoever is at work on it.
 */
export function cover(isWorkedOut: () => boolean, late = false): () => void {
  const carts = $([byId('sideCart'), byId('fullCart')].join())
  const put = (): void => vimo.blockUI({ target: carts.not('.blockUIEnabled') })
  const timers = [
    late ? setTimeout(put, calm) : undefined,
    setTimeout(() => {
      const message = carts.find('> .blockUI [vimo-lang]').attr('vimo-lang', 'system.slowConnection')
      if (message.length) vimo.functions.language.parseLocales(message)
    }, patience),
  ]
  if (!late) put()
  return () => {
    timers.forEach(clearTimeout)
    setTimeout(() => isWorkedOut() && vimo.unblockUI(carts), calm)
  }
}

/** Offers the name of whoever has signed in for the first customer, who has none yet. The record stays as it is. */
export function suggestName(): void {
  const { cart, user } = vimo.datas
  // He may have signed in since the small carts were drawn.
  if ($(`${within('sideBody', 'content')} [${names.customer}="0"]`).length) vimo.modules.cart.side.addCustomerToSide(0)
  if (cart.customers[0]?.name || !user?.firstname) return
  const guest = cart.guestInfos?.signup?.firstname
  $(`${within('content')} [${names.customer}="0"] [name="customername"]`)
    .not(':focus')
    .val(guest ? asTyped(guest) : customerNames(user).firstname)
}

/** Says on the pages of the cart and of the checkout whether something is sold only to those who prove their age. */
export function toggleIdCard(isNeeded: boolean): void {
  toggle($(`${byId('needIdCard')}, .needIDAlert`), isNeeded)
}

/** Shows the cart's new amounts wherever the page has a place for them. */
export function draw(): void {
  const { modules } = vimo
  const { cart } = vimo.datas
  const { display } = modules.cart.updateParts
  $(within('emptyNotice')).hide()
  toggle($('.smallDevicesMenu .cartButtons'), true)
  const footer = $(byId('sideCartFooter'))
  if (footer.length && !footer.children().length)
    vimo.layout.outContent(
      footer,
      render('cartFooter', () => template.cart.side.layout.footer(), {
        btns: true,
        amountLines: smallLines(sumsNow()),
      }),
    )
  $(`${byId('sideCart')}, ${within('sideBody')}`).removeClass(names.isEmpty)
  for (const [crow, { items }] of cart.customers.entries()) {
    const block = $(`${byId('fullCart')} [${names.customer}="${crow}"]`)
    toggle(block.find(within('noItems')), !items.length)
    toggle(block.find(within('amounts')), items.length > 0 && cart.customers.length > 1)
  }
  display.side()
  // A page whose file is still on its way shows the amounts as they are then.
  const page = isLate(modules.cart.formatForDisplay) ? '' : location.hash
  if (page === '#!/cart') {
    display.main(atHand(modules.cart.formatForDisplay)())
    modules.cart.main.keepUp()
  }
  if (page === '#!/checkout') {
    display.checkout(atHand(modules.cart.formatForDisplay)())
    modules.checkout.follow()
  }
  display.common()
  modules.cart.bind.viewCart()
}

/** What shows once there is something in the cart. */
export function showContent(): void {
  const { animatedCartAmount, cart } = vimo.datas
  document.documentElement.setAttribute('vimo-cart-empty', 'false')
  const minimum = toNumber(cart.orderMinAmount)
  const notice = toggle($(within('belowMinimum')), toNumber(cart.subtotal) < minimum)
  showAmount(notice.find(within('minimum')), minimum)
  vimo.datas.animatedCartAmount = animatedCartAmount ?? 0
  announce(cart.total)
  toggle($(`${byId('fullCart')} ${within('content')}`), true)
  toggle($(`${within('footer')} .continue`), true)
  isShownEmpty = false
}

/**
 * What shows while nothing in the cart can be had: its lines stay, to be seen and removed. Where only the branch is missing,
 * the page says so in place of the way on.
 */
export function showUnavailable(): void {
  draw()
  showContent()
  document.documentElement.setAttribute('vimo-cart-empty', String(!!vimo.datas.cart.branch))
  // The button that opens the cart stays too.
  vimo.modules.cart.side?.floating.notEmpty()
}

/** The number of units on the buttons that lead to the cart. */
export function showCount(count: number): void {
  $(within('unitCount')).text(count)
}

let told: string | undefined

/** Says what was added and what the order has come to, for those who don't see it change. */
function announce(total: number | undefined): void {
  const amount = toFixed(total ?? 0, 2)
  if (amount === told) return
  const place = $('.cartAnnouncement')
  const name = lately.added ? `${productName('', '', lately.added)}: ${textOf('products.buttons.addedtocart')} ` : ''
  delete lately.added
  // The first amount after a load is only noted, not announced.
  const text = `${name}${textOf('cart.table.resume.total.label')} <span${attributes({ 'vimo-lang-price': amount })}></span>`
  if (told) vimo.layout.outContent(place, text)
  else if (!place.length) $('<div class="cartAnnouncement sr-only" role="status"></div>').appendTo('body')
  told = amount
}

let isShownEmpty = true

/** What shows while there is nothing that can be ordered. */
export function showEmpty(): void {
  const { cart, checkout } = vimo.modules
  vimo.log('I', 'The cart shows as empty')
  document.documentElement.setAttribute('vimo-cart-empty', 'true')
  $(`${within('footer')} .continue, ${within('belowMinimum')}`).hide()
  // From 0 on, the amount of the first product is announced.
  announce(0)
  const page = $(byId('fullCart'))
  page.find(`${within('content')}, ${within('footer')}`).empty()
  page.find(within('content')).hide()
  $(byId('sideCartFooter')).empty()
  vimo.datas.animatedCartAmount = 0
  $(byId('sideCart')).addClass(names.isEmpty)
  $(within('sideBody'))
    .addClass(names.isEmpty)
    .find(`${within('content')} [${names.customer}]`)
    .remove()
  $(within('emptyNotice')).show()
  cart.side?.floating.isEmpty?.()
  // Whoever looks through the menu with an empty cart stays where he is.
  if (!isShownEmpty) vimo.scrollTo(byId('top'), 300)
  isShownEmpty = true
  checkout.checkEmailForAmount()
}
