import type { Cart, CustomerRecord } from '../../../core/records'
import { addressOf, isBrought } from '../../../core/rules/delivery'
import { drop, forAddress, unsent } from '../../../core/rules/ownership'
import { itemsOf } from './contents'

/** A cart on its way to the server, with the client that it was made with. */
export interface SentCart extends Cart {
  mobileApp?: boolean
  version?: string
}

/** The cart as the server gets it. The customer's own stays as it is. */
export function copyToSend(
  cart: Cart,
  user: CustomerRecord | null,
  client: { mobileApp: boolean; version: string },
): SentCart {
  const copy = structuredClone(cart) as SentCart
  copy.source = client.mobileApp ? 'mobileApp' : 'web'
  drop(copy, unsent)
  // The choice stays in the cart for as long as its promotion may come back. Nobody is to make what doesn't show.
  for (const item of itemsOf(copy.customers)) if (item.promo?.type !== 'freeWith') delete item.freeWithSelection
  // Whoever has left his table for another way to order may still come back to it.
  if (copy.mode !== 'Inhouse') delete copy.inhouse_config
  // Whoever picks his order up, or eats where it is made, may have given his address for another one.
  if (!isBrought(copy)) drop(copy, forAddress)
  // Only one address leaves. Who was here before, or in another tab, may have chosen another one.
  if (addressOf(cart, user) !== cart.guestAddress) delete copy.guestAddress
  else if (copy.guestAddress) copy.userAddress = copy.guestAddress.id
  return Object.assign(copy, client)
}
