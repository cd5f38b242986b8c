import { changed } from './changed'
import type { Cart } from './records'
import { addressOf, type Delivery, zoneFor } from './rules/delivery'
import { dropQuotes } from './rules/quotes'
import { vimo } from './vimo'

/** Where an order goes, how it gets there, and who makes it. */
type Context = Pick<
  Cart,
  'branch' | 'duedate' | 'duetime' | 'guestAddress' | 'mode' | 'previousBranch' | 'userAddress' | 'zoneid'
>

/** What tells whether the order gets to its address. */
export function delivery(): Delivery {
  const { branchs, cart, options, user } = vimo.datas
  const isShop = vimo.cfg.site.mode === 'retail'
  return { cart, branch: branchs[cart.branch ?? ''], address: addressOf(cart, user), options, isShop }
}

/**
 * Whoever chooses where an order goes, how, or who makes it, does so here: they have to agree. A zone is one of its branch,
 * and the one in which the address lies. It goes with either of them.
 */
export function setContext(change: Partial<Context>): void {
  const { cart } = vimo.datas
  const isElsewhere = change.branch !== undefined && change.branch !== cart.branch
  if (isElsewhere || (change.userAddress === null && cart.userAddress)) cart.zoneid = null
  if (change.mode !== undefined && change.mode !== 'Catering') {
    // The quotation goes with its prices.
    if (cart.mode === 'Catering') dropQuotes(cart.customers)
    delete cart.catering
  }
  Object.assign(cart, change)
  cart.zoneid = zoneFor(delivery())
  changed()
}
