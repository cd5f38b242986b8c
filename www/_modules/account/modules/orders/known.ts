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
