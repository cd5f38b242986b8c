import { isFilled } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { OrderRecord } from '../../../checkout/protocol'

/** The customer's orders as far as they have come, whatever state their list is in. */
export function knownOrders(): Record<string, OrderRecord> {
  const { userOrders } = vimo.datas
  return typeof userOrders === 'object' && userOrders ? userOrders : {}
}

/** One of these orders, by an id that may come from outside. */
export function orderAt(id = ''): OrderRecord | undefined {
  const orders = knownOrders()
  return Object.hasOwn(orders, id) ? orders[id] : undefined
}

/** Keeps an order that has just been sent among those that have come: nobody asks for their lists again. */
export function keepSent(order: OrderRecord): void {
  const { userFavs } = vimo.datas
  const orders = knownOrders()
  if (isFilled(orders)) orders[order.id] = order
  if (order.orderName && typeof userFavs === 'object' && userFavs) userFavs[order.id] = order
}
