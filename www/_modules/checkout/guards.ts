import { setContext } from '../../core/context'
import { atHand } from '../../core/late'
import { textOf } from '../../core/markup'
import { isAnonymousKiosk, isFilled, isPhoneApp } from '../../core/state'
import { vimo } from '../../core/vimo'
import { verdictNow } from '../cart/modules/catering/verdict'
import { destination, isGuest, needsAddress } from './view'

const toAddress = '#!/cart/selectAddress'

/** Takes those who have chosen nothing out of the order; true when there were any. */
function dropIdlers(): boolean {
  const { cart } = vimo.datas
  const busy = cart.customers.filter(({ items }) => items?.length)
  if (busy.length === cart.customers.length) return false
  cart.customers = busy.map((customer, crow) => ({ ...customer, crow, nb: crow + 1 }))
  vimo.modules.cart.checkCurrentCustomerValue()
  vimo.modules.cart.save()
  vimo.toastr('info', textOf('checkout.idlersLeft'))
  return true
}

/** The customer picks his catering up. */
const isFetched = (): boolean => vimo.datas.cart.mode === 'Catering' && vimo.datas.cart.userAddress === 'takeout'
const lacksAddress = (): boolean => needsAddress() && !isFetched() && !destination()
/** A link, or the choice of the mode, names a branch but no table. */
const lacksTable = (): boolean => isPhoneApp() && vimo.datas.cart.mode === 'Inhouse' && !vimo.datas.cart.inhouse_config

/** Where a customer belongs whose order lacks something; nothing for one that can be confirmed. */
export function elsewhere(): string | false {
  const next = whereTo()
  if (next) vimo.log(`checkout.load: ${next.reason}; goto ${next.hash}`)
  return next ? next.hash : false
}

function whereTo(): { hash: string; reason: string } | undefined {
  const { branchs, cart, user } = vimo.datas
  const go = (hash: string, reason: string): { hash: string; reason: string } => ({ hash, reason })
  if (vimo.modules.cart.isEmpty()) return go('#!/cart', 'the cart is empty')
  if (dropIdlers()) return go('#!/cart', 'somebody has ordered nothing')
  if (isFilled(branchs) && !branchs[cart.branch ?? '']) return go('#!/cart', 'no branch is chosen')
  // The merchant may have turned it off since.
  if (!cart.mode) return go('#!/cart', 'no way to order is chosen')
  if (cart.mode === 'Catering') {
    const { confirm, reason } = verdictNow()
    if (!confirm) return go('#!/cart', `the merchant hasn't offered this quotation as it is: ${reason}`)
    // It goes where the merchant has agreed to bring it, whatever address was chosen for another order.
    if (cart.userAddress !== cart.catering!.deliveryAddress) setContext({ userAddress: cart.catering!.deliveryAddress })
  }
  if (lacksTable()) return go(toAddress, 'no table has been scanned')
  if (isGuest()) {
    if (lacksAddress()) return go(toAddress, 'the guest has no address')
    return cart.guestInfos?.signup?.firstname ? undefined : go(toAddress, 'the guest has no name')
  }
  if (!isAnonymousKiosk() && !isFilled(user)) {
    vimo.datas.pageAfterSignin = '#!/checkout'
    return go('#!/signin', 'nobody is signed in')
  }
  // The addresses come a moment after the customer.
  return (user?.addresses || !user?.id) && lacksAddress() ? go(toAddress, 'no address is chosen') : undefined
}

/** All that the page shows is there. */
export function isReady(): boolean {
  const { branchs, countries, user } = vimo.datas
  if (!isFilled(branchs) || !isFilled(countries)) return false
  const hasWallet = !user?.id || !!isGuest() || (user.cards !== undefined && user.loyaltyCards !== undefined)
  return (
    hasWallet &&
    (!needsAddress() || !!isGuest() || !!user?.addresses) &&
    atHand(vimo.modules.cart.updateParts).loadAllCartItems()
  )
}
