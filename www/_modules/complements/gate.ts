import '../../styles/complements.scss'
import { join } from '../../core/late'
import { redirect } from '../../core/redirect'
import { type Flag, isTurnedOff } from '../../core/rules/flags'
import { isAnonymousKiosk } from '../../core/state'
import { vimo } from '../../core/vimo'
import { reasonMarkup } from '../btnsCheck/reasons'
import { showWaiting } from '../system/screens'

function leaveFor(hash: string, reason: unknown): void {
  vimo.log('D', ['complements.show', reason, `goto ${hash}`])
  redirect(hash)
}

/** Nothing on the page that follows would tell the customer why he is there. */
function sayWhy(code: string): void {
  vimo.toastr('warning', `<ul class="list-unstyled">${reasonMarkup(code)}</ul>`)
}

/**
 * Opens the page for an order that may go on to the checkout; every other customer goes where something is missing. Whoever has
 * just chosen another branch waits until what he has ordered has come from there.
 */
function show(hasWaited = false): void {
  const { branchs, cart, options, user } = vimo.datas
  if (isTurnedOff(options.menu?.complementsPage?.enabled)) {
    // Whoever steps back from the checkout wants the page before this one.
    if (vimo._pagesHistory?.at(-2)?.data !== '/checkout') return leaveFor('#!/checkout', 'the page is turned off')
    vimo.log('D', 'last is checkout, go back 2 pages')
    return history.back()
  }
  if (!isAnonymousKiosk() && !user?.id && !cart.guestInfos) return leaveFor('#!/signin', 'nobody is signed in')
  const { branch } = cart
  if (!branch || !branchs[branch])
    return leaveFor('#!/cart/selectAddress', { branch, isKnown: !!branchs[branch ?? ''] })
  const reasons = vimo.functions.btnsCheck(false, true)
  if (reasons[0] === 'products_awaited' && !hasWaited) {
    showWaiting()
    return vimo.modules.cart.update({ isQuiet: true }, () => location.hash === '#!/complements' && show(true))
  }
  if (reasons.length) {
    // Whoever steps back from an order that has gone lacks nothing.
    if (!vimo.modules.cart.isEmpty()) sayWhy(reasons[0]!)
    return leaveFor('#!/home', ['the cart is blocked', reasons])
  }
  vimo.modules.products.load('complements')
}

join(vimo.modules.complements, { show: () => show() })

declare module '../../core/records' {
  interface MenuOptions {
    /** The page of complements before the checkout. */
    complementsPage?: { enabled?: Flag }
  }
}
