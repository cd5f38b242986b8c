import type { CartCustomer } from '../../../../core/records'
import { drop, untilOrdered } from '../../../../core/rules/ownership'
import { vimo } from '../../../../core/vimo'
import { isEmpty } from '../../../cart/fcts'
import { agree } from '../../../cart/storing'
import type { Taken } from '../../rules/record'
import { beyond } from '../submission/fcts'

/** What was ordered: as the page has sent it, else as the server tells it. */
export const orderedIn = ({ cart, order }: Taken): CartCustomer[] => cart?.customers ?? order.products

/** What has been ordered leaves the cart. What its customer has put there since is for his next order. */
export function takeOut(ordered: CartCustomer[]): void {
  const { datas, modules } = vimo
  const { cart } = datas
  const customers = isEmpty({ customers: ordered }) ? [] : beyond(cart.customers, ordered)
  // The name that the empty cart gets then is no change: what another tab has begun meanwhile counts.
  modules.cart.empty({ noRedirect: true, isOrdered: true, cback: agree })
  if (!isEmpty({ customers })) cart.customers = customers
  for (const customer of cart.customers) delete customer.discount
  drop(cart, untilOrdered)
  // A tab that is loaded in the next moments would find what has been ordered, and hand it back to all others.
  modules.cart.saveNow()
  vimo.log('I', 'Sending order successfull, cart cleared.')
}
