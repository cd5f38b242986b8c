import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import type { JourneyEvent } from '../journey/fcts'
import { followed, followedOrder, journeyNow, otherOrders, travel } from '../journey/journey'
import { sayWhom } from '../journey/notice'
import { isStored, leaveToGuest } from '../journey/store'
import { latestOrders, line, renewLine } from '../submission/fate'
import { contentsOf, isUnpaid, orderOf, type Trace } from '../submission/fcts'
import { isFinal } from './fcts'
import { orderedIn, takeOut } from './ordered'
import { draw, handle, messageOf, orderPage } from './orderPage'
import { cancelMyOrder } from './payment'

// An order goes on whether its customer looks at it or not, and whether somebody tells the page or has to be asked.

/** Takes the followed order on, and does what belongs to its new steps; false when there is nothing new. */
export function goOn(event: JourneyEvent): boolean {
  const former = followed()
  const { unCompletedOrder } = vimo.datas.cart
  travel(event)
  const own = followed()
  if (!own || own === former) return false
  const { cart } = vimo.datas
  const { order, told } = own
  // What its customer was about to change, and has now been paid for, isn't ordered once more.
  const isPaid = order.orderstatus === 'Completed' || !isFinal(order.orderstatus)
  const isPaidAsItWas = unCompletedOrder === order.id && !cart.unCompletedOrder && isPaid
  if (isPaidAsItWas && contentsOf(cart.customers) === contentsOf(orderedIn(own))) takeOut(orderedIn(own))
  if (event.type === 'renew' && orderPage.isOpen()) draw()
  else {
    // After a reload all has been done for the steps before the present one.
    const begun = former ? former.told.length : told.length - 1
    for (const step of told.slice(begun)) handle(messageOf(step.event))
    travel({ type: 'done', isSeen: orderPage.isOpen() })
  }
  return true
}

/** Milliseconds between two checks of the connection, and for which the server may leave a request unanswered. */
const [every, calm] = [2000, 10_000]
let following: ReturnType<typeof setInterval> | undefined

/** While nobody was connected, the orders went on; and what the customer asked for may never have arrived. */
export function keepUp(): void {
  /** The latest loss of the connection when they were last up to date. */
  let seen = vimo.vars._lastSocketLoss
  let [looks, silence] = [0, 0]
  let isAsking = false
  const look = async (): Promise<void> => {
    const [loss, former] = [vimo.vars._lastSocketLoss, line()]
    const orders = await latestOrders()
    const own = followed()
    // A connection over which nothing comes back is dead, whatever the browser thinks of it.
    if (!orders && own?.asked && former && former === line()) renewLine()
    if (!orders) return
    for (const { order } of otherOrders()) {
      const present = orders.find(({ id }) => id === order.id)
      if (present) travel({ type: 'renew', order: present })
    }
    const order = orders.find(({ id }) => id === own?.order.id)
    if (own?.state !== 'taken') seen = loss
    if (!own || !order || own.state === 'ended') return
    const isNew = order.orderstatus !== own.order.orderstatus
    if (!isNew && own.asked && ++looks < 4) return
    looks = 0
    seen = loss
    // The customer has cancelled the order already, and the server hasn't heard it.
    if (!isNew && own.asked === 'cancelOrder') return cancelMyOrder(order.id)
    if (isNew || own.asked) goOn({ type: 'renew', order })
  }
  clearInterval(following)
  following = setInterval(() => {
    const own = followed()
    if (own?.state !== 'taken' && !otherOrders().some(({ state }) => state === 'taken')) return clearInterval(following)
    silence = own?.asked ? silence + every : 0
    const isBehind = vimo.vars._lastSocketLoss !== seen || silence > calm
    if (isAsking || !isBehind || !line() || !vimo.datas.user) return
    isAsking = true
    void look().finally(() => {
      isAsking = false
    })
  }, every)
}

/** Another page of the browser has gone on with the payment: only the server knows how the order is and was paid now. */
export async function renewPayment(): Promise<void> {
  const order = (await latestOrders())?.find(({ id }) => id === followedOrder()?.id)
  const isNew = (['payment_media', 'orderstatus'] as const).some((field) => order?.[field] !== followedOrder()?.[field])
  if (order && isNew) goOn({ type: 'renew', order })
}

/** After a reload: the orders before the latest one go on, too. */
export function rejoin({ others = [] }: Trace): void {
  if (!others.length) return
  whenKnown(async () => {
    const known = [followed(), ...otherOrders()].map((one) => one?.order.id)
    for (const order of (await latestOrders()) ?? [])
      if (others.includes(order.id) && !known.includes(order.id)) {
        known.push(order.id)
        travel({ type: 'rejoin', order })
      }
    keepUp()
  })
}

/** Goes on once there is a link, and the server has said who is here. */
function whenKnown(then: () => Promise<void>): void {
  until(
    () => line() && vimo.datas.user,
    { every: 500, limit: 60_000 },
    () => void then(),
  )
}

/** After a reload: the order may still have to be paid, and its customer is anywhere. */
export function followAgain(trace: Trace): void {
  const isNobodys = (): boolean => journeyNow().state === 'none' && isStored(trace)
  const look = async (): Promise<void> => {
    const orders = await latestOrders()
    const order = orderOf(trace, orders ?? [])
    const { cart, user } = vimo.datas
    const { unCompletedOrder } = cart
    // A guest's session has ended with his tab.
    if (orders && !order && trace.isGuest && user?.id !== trace.customer && isNobodys()) {
      leaveToGuest(trace)
      return sayWhom(trace.branch)
    }
    // Long since, he may have had what he has ordered.
    if (!order || order.orderstatus === 'Completed') return
    // He may have opened it meanwhile, sent another one, or be changing an older one.
    if (!isNobodys() || (unCompletedOrder && unCompletedOrder !== order.id)) return
    travel({ type: 'recall', trace })
    goOn({ type: 'take', order })
    if (unCompletedOrder && isUnpaid(order)) travel({ type: 'replace' })
    keepUp()
  }
  if (!isKiosk() && isNobodys()) whenKnown(look)
}
