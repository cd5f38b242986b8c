import { join } from '../../../../core/late'
import { routed } from '../../../../core/routed'
import type { Sent } from '../../../../core/rules/whole'
import type { OrderRecord } from '../../../checkout/protocol'
import { account } from '../../account'
import { get, list } from './history'
import { byId, followOrder, latest, openOrder } from './order'
import { takeOrder } from './records'
import { reorder, reorderAddChange, reorderParts } from './reorder'
import { page, removeAction, removeSavedOrders } from './saved'
import { parseRow } from './view'

/** Takes an answer that came too late. Its page is drawn anew if it is still open. */
function take(order: Sent<OrderRecord> | null): void {
  takeOrder(order)
  followOrder()
}

/** What the customer has ordered, and orders again. */
const orders = {
  routeEvent: routed<'account/orders'>({
    getById: take,
    getLatest: take,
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

join(account, { orders })

declare module '../../../../core/vimo' {
  interface AccountModules {
    orders: typeof orders
  }
}
