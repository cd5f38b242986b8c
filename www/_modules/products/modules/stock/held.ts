import { vimo } from '../../../../core/vimo'
import type { Stock } from '../../protocol'
import { productAt } from '../../status'

/** By how much each count is higher here than at the server. */
const raised = new Map<string, number>()

/**
 * How many of a product this customer can have, by the server's count. What the server holds for the unpaid order that he is
 * changing can be had with the next one.
 */
export function countFor(id: string, units: number): number {
  const { held, unCompletedOrder } = vimo.datas.cart
  const own = (unCompletedOrder && held?.[id]) || 0
  raised.set(id, own)
  return own ? Number(units) + own : units
}

const isKnown = (units?: number | null): units is number => units !== undefined && units !== null

export const stockFor = (id: string, stock: Stock): Stock =>
  isKnown(stock.units) ? { ...stock, units: countFor(id, stock.units) } : stock

/** The customer begins to change an unpaid order, or has done with it. */
export function countAnew(): void {
  // An order that is on its way takes its products itself.
  if (vimo.datas.sendingOrder) return
  for (const id of new Set([...raised.keys(), ...Object.keys(vimo.datas.cart.held ?? {})])) {
    const units = productAt(id)?.stock?.units
    const before = raised.get(id) ?? 0
    if (isKnown(units) && countFor(id, 0) !== before)
      vimo.modules.products.stock.update({ datas: { id, units: Number(units) - before } })
  }
}
