import { join } from '../../../../core/late'
import { routed } from '../../../../core/routed'
import { vimo } from '../../../../core/vimo'
import type { OrderRecord } from '../../../checkout/protocol'
import { get, list } from './history'
import { byId, latest, openOrder } from './order'
import { reorder, reorderAddChange, reorderParts } from './reorder'
import { page, removeAction, removeSavedOrders } from './saved'
import { parseRow } from './view'

const show = (order: OrderRecord | null): void => {
  if (order?.id) openOrder(order.id, order)
}

/** What the customer has ordered, and orders again. */
const orders = {
  routeEvent: routed<'account/orders'>({
    getById: show,
    getLatest: show,
  }),
  byId,
  get,
  latest,
  list,
  openOrder,
  parseRow,
  removeAction,
  removeSavedOrders,
  reorder,
  reorderParts,
  reorderAddChange,
  savedOrders: page,
}

join(vimo.modules.account, { orders })

declare module '../../../../core/vimo' {
  interface AccountModules {
    orders: typeof orders
  }
}
