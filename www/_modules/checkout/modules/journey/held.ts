import { vimo } from '../../../../core/vimo'
import { raised, stockFor } from '../../../products/modules/stock/held'
import { productAt } from '../../../products/status'

/** The customer begins to change an unpaid order, or has done with it: what the server holds for it is his, or no more. */
export function countAnew(): void {
  // An order that is on its way takes its products itself.
  if (vimo.datas.sendingOrder) return
  for (const id of new Set([...Object.keys(raised), ...Object.keys(vimo.datas.cart.held?.units ?? {})])) {
    const units = productAt(id)?.stock?.units
    const before = raised[id] ?? 0
    if (units === undefined || units === null) continue
    const present = { units: Number(units) - before }
    if (stockFor(id, present).units !== Number(units)) vimo.modules.products.stock.update({ datas: { id, ...present } })
  }
}
