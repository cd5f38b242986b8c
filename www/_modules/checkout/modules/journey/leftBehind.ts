import { callBacks } from '../../../../core/socket/callbacks'
import { messageNamed } from '../../../../core/socket/protocol'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import { dropSession } from '../../../sessions/start'
import type { OrderRecord } from '../../protocol'
import { readOrders } from '../../rules/order'
import { isFinal } from '../results/fcts'
import { line } from '../submission/fate'
import { orderOf, type Trace } from '../submission/fcts'

/** Milliseconds between two looks, and for which a branch may take its time. */
const [every, patience] = [5000, 30 * 60_000]

/** Prints the tickets of orders whose customer has left the kiosk, once they have gone through, and ends his session. */
export async function follow(session: string, traces: Trace[], firstname: string): Promise<void> {
  const end = Date.now() + patience
  for (let open = traces; Date.now() < end; await pause(every)) {
    const orders = await ordersOf(session)
    open = open.filter((trace) => {
      const order = orderOf(trace, orders)
      if (order?.orderstatus === 'Completed') vimo.modules.orders.printTicket(order, firstname)
      return !order || !isFinal(order.orderstatus)
    })
    if (!open.length) break
  }
  dropSession(session)
}

/** The latest orders of a session that isn't the page's own. */
function ordersOf(session: string): Promise<OrderRecord[]> {
  return new Promise((resolve) => {
    setTimeout(resolve, every, [])
    if (!line()) return
    const hear = (orders: unknown): void => resolve(readOrders(orders as OrderRecord[]))
    const question = messageNamed('checkout/checkLastOrder', { datas: {}, cback: hear, cbackNoRetry: true })
    callBacks.set(question, question)
    vimo._socket._emitSend(question, session)
  })
}
