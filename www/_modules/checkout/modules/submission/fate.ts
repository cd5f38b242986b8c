import { ask } from '../../../../core/page/ask'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import type { OrderRecord } from '../../protocol'
import { readOrders } from '../../rules/order'
import { isAwaited } from '../journey/fcts'
import { journeyNow, travel } from '../journey/journey'
import { expected, orderOf, type Trace } from './fcts'

/** Milliseconds without an answer after which the order is looked for at the server, and for each reply to that. */
const [calm, patience] = [10_000, 8000]
/** How often the server must not have the order before it counts as lost, and milliseconds between two looks. */
const [looks, between] = [4, 3000]
/** The clocks of device and server may differ by so many milliseconds. */
const slack = 5000
/** Milliseconds with a connection after which nobody looks for the order any more. */
const limit = 180_000

/** The id of the present connection. When it changes, all that was under way on the former one is lost. */
export const line = (): string | undefined => (vimo.socket?.connected ? vimo.socket.id : undefined)

/** Goes on over another connection, and asks anew for all that may have been missed on this one. */
export function renewLine(): void {
  Object.assign(vimo.vars, { _lastSocketLoss: Date.now(), isBehind: true })
  vimo._socket.renew()
}

/** Milliseconds since an order has left, by the server's clock: now, or at a moment that the server itself has named. */
export const ageOf = ({ time }: Trace, at?: number | string): number =>
  (at ? new Date(at) : vimo.Date.get()).getTime() - time

/** The customer's latest orders; nothing when the server hasn't told all. */
export async function latestOrders(): Promise<OrderRecord[] | undefined> {
  const { user } = vimo.datas
  // Nobody is known until the session has been opened again.
  if (!line() || !user) return undefined
  const [recent, listed] = await Promise.all([
    ask('checkout/checkLastOrder', {}, { patience }),
    user.id ? ask('account/listOrders', { start: 0, limit: 10 }, { patience }) : undefined,
  ])
  const isWhole = user.id ? listed !== undefined : Array.isArray(recent)
  return isWhole ? [...readOrders(listed?.orders), ...readOrders(recent)] : undefined
}

/**
 * Finds out what has become of an order that was sent over a connection. "lost": the server doesn't have it. "unknown":
 * nobody can tell. It ends early when somebody else has found out.
 */
export async function fateOf(
  trace: Trace,
  sentOver: string | undefined,
  isSettled: () => boolean,
  onDoubt: () => void,
): Promise<OrderRecord | 'lost' | 'unknown'> {
  const isSame = (): boolean => sentOver !== undefined && line() === sentOver
  for (let waited = 0; isSame() && waited < calm && !isSettled(); waited += 250) await pause(250)
  if (!isSettled()) onDoubt()
  let misses = 0
  let began = Date.now()
  while (!isSettled()) {
    const former = line()
    const isOverdue = ageOf(trace) > expected + slack
    const orders = await latestOrders()
    // Whoever is here now can't ask for another one's orders.
    if (orders && (vimo.datas.user?.id ?? '') !== trace.customer) return 'unknown'
    const found = orders && orderOf(trace, orders)
    if (found) return found
    // Nor can the page of a kiosk that was loaded anew ask for one that nobody has an account for: its session is another one.
    if (orders && isKiosk() && !trace.customer && !sentOver) return 'unknown'
    // While the same connection lives, an order that was sent over it isn't lost: the server is still busy with it. And one
    // that may still arrive isn't lost either.
    if (orders && !isSame() && ++misses >= looks && isOverdue) return 'lost'
    if (!former) began = Date.now()
    else if (Date.now() - began > limit) return 'unknown'
    // A connection over which nothing comes back is dead, whatever the browser thinks of it.
    else if (!orders && former === line() && vimo.datas.user) renewLine()
    await pause(orders ? between : 250)
  }
  return 'unknown'
}

/** Sees to it that the customer hears of the order that has left, whatever happens to the answer. */
export async function watchOver(sentOver?: string): Promise<void> {
  const own = journeyNow()
  if (!isAwaited(own)) return
  const { trace } = own
  const isSettled = (): boolean => {
    const present = journeyNow()
    return !isAwaited(present) || present.trace !== trace
  }
  const { results } = vimo.modules.checkout
  const fate = await fateOf(trace, sentOver, isSettled, () => {
    travel({ type: 'doubt' })
    results.sayInDoubt()
  })
  if (!isSettled()) results.settle(fate)
}
