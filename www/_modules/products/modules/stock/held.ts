import { vimo } from '../../../../core/vimo'
import type { Stock } from '../../protocol'

/** By how much each count is higher here than at the server. */
export const raised: Record<string, number> = {}

/**
 * What there is of a product for this customer, by the server's count. What the server holds for the unpaid order that he is changing
 * can be had with the next one.
 */
export function stockFor(id: string, stock: Stock): Stock {
  const { branch, held, unCompletedOrder } = vimo.datas.cart
  const own = (raised[id] = (unCompletedOrder && held?.branch === branch && held?.units[id]) || 0)
  // One without a count isn't limited.
  return own && stock.units != null ? { ...stock, units: Number(stock.units) + own } : stock
}
