import { drop, untilOrdered } from '../../../../core/rules/ownership'
import { vimo } from '../../../../core/vimo'
import { agree } from '../../../cart/storing'

/** What has been ordered leaves the cart. */
export function clearCart(): void {
  const { cart } = vimo.datas
  // The name that the empty cart gets then is no change: what another tab has begun meanwhile counts.
  vimo.modules.cart.empty({ noRedirect: true, isOrdered: true, cback: agree })
  for (const customer of cart.customers) delete customer.discount
  drop(cart, untilOrdered)
  // A tab that is loaded in the next moments would find what has been ordered, and hand it back to all others.
  vimo.modules.cart.saveNow()
  vimo.log('I', 'Sending order successfull, cart cleared.')
}
