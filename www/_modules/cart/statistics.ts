import type { CartItem } from '../../core/records'
import { vimo } from '../../core/vimo'

/** Tells the analytics services what goes into the cart or leaves it. When they fail, the order goes on. */
export function report(change: 'add' | 'remove', item: CartItem): void {
  try {
    vimo.stats.track.product.cart[change](item)
  } catch {
    if (vimo.env === 'dev') vimo.log('C', `FAILED STATS ${change.toUpperCase()}`)
  }
}
