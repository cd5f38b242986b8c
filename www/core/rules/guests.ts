import type { Cart, CustomerRecord } from '../records'

/** Somebody with an account: a guest has none. */
export const isMember = (user: CustomerRecord | null): boolean => ['user', 'admin'].includes(user?.type ?? '')

/**
 * Whoever orders without an account, from the moment at which he says so. His order may have left, with the marks that his cart
 * had; whoever has signed in is none, whatever the cart still says.
 */
export const isGuest = ({ guest, guestInfos }: Partial<Cart>, user: CustomerRecord | null): boolean =>
  !isMember(user) && Boolean(guest || guestInfos || user?.type === 'guest')
