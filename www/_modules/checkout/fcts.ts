import type { Cart, CustomerRecord, SiteOptions } from '../../core/records'
import { isGuest } from '../../core/rules/guests'
import { toNumber } from '../../core/rules/money'

/** Up to this amount an order needs no valid e-mail address. */
export function emailLimit({ menu }: SiteOptions): number {
  const { maxAmnt = '' } = menu?.validEmailRequired ?? {}
  return maxAmnt === '' || maxAmnt === null ? 50 : toNumber(maxAmnt)
}

/** A registered customer needs an e-mail address that works before he may order for much. */
export function needsValidEmail(
  { subtotal, discount }: Pick<Cart, 'subtotal' | 'discount'>,
  user: CustomerRecord | null,
  options: SiteOptions,
): boolean {
  const isValid = !user?.bounced?.status?.id && user?.validation?.status === 'Completed'
  return user?.type === 'user' && !isValid && toNumber(subtotal) - toNumber(discount) > emailLimit(options)
}

/** The order is a guest's: what he has told of himself, else that he is one. */
export const guestOf = (cart: Cart, user: CustomerRecord | null): Cart['guestInfos'] | boolean =>
  isGuest(cart, user) && (cart.guestInfos ?? true)

/** At a kiosk that asks for no account nobody needs one, unless something is to be delivered. */
export const isAnonymousOrder = (cart: Cart, user: CustomerRecord | null, isAllowed: boolean): boolean =>
  isAllowed && cart.mode !== 'Delivery' && !user?.id && !isGuest(cart, user)

/** What an order is paid with: "creditcard" for every credit card, "loyalty" for the merchant's own, else the method itself. */
export function mediumOf(method = ''): string {
  if (/^(loyalty|giftcard):/.test(method)) return 'loyalty'
  return method === 'new' || /^[\da-f-]{36}$/i.test(method) ? 'creditcard' : method
}
