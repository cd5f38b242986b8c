import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import { isFilled } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { OrderStatusEvent } from '../../protocol'
import { isUnderWay } from '../journey/fcts'
import { followed, isInDoubt, journeyNow, travel } from '../journey/journey'
import { clearsSession } from '../registration/registration'
import { handledAs, isFinal } from './fcts'
import { sayInDoubt, stopSaying } from './notices'
import { endTry, holdAsked } from './payment'
import { _statuses, type StatusMessage } from './statuses'
import { at, show } from './timeline'
import { endWait } from './waitCheck'

/** The way of an order that has been sent, in place of the page that it was sent from. */
export const orderPage = screen({
  title: () => textOf('checkout.orderPage.title'),
  // Somebody else may stand before the page by now.
  elsewhere: () => !followed() && !isInDoubt() && '#!/home',
  isReady: () => isFilled(vimo.datas.branchs) && vimo.datas.user !== null,
  markup: () =>
    `<div id="checkoutPage" class="orderPage"><h1>${textOf('checkout.orderPage.title')}</h1><div id="orderProcessingStatus" aria-live="polite"></div></div>`,
  bind() {
    if (isInDoubt()) sayInDoubt()
    else draw()
    return clearsSession() ? beginAnew : undefined
  },
})

/** Whoever goes on at a kiosk from an order that is still under way is the next customer. */
function beginAnew(): void {
  setTimeout(() => {
    if (!orderPage.isOpen() && isUnderWay(journeyNow())) vimo.modules.sessions.inactivityTimer._do(true)
  })
}

/** Draws the steps that the order has taken, and does what belongs to those that the page hasn't heard of yet. */
export function draw(): void {
  const { order, told, asked } = followed()!
  stopSaying()
  vimo.modules.checkout.results.success({
    module: 'checkout',
    action: 'submitOrder',
    datas: { result: 'success', order },
  })
  for (const { date, event } of told) at(date, () => handle(messageOf(event)))
  travel({ type: 'done', isSeen: orderPage.isOpen() })
  holdAsked(asked)
}

export const messageOf = (datas: OrderStatusEvent): StatusMessage => ({
  module: 'checkout',
  action: 'orderStatusUpdate',
  datas,
})

/** Shows a step, and does what belongs to it. */
export function handle(message: StatusMessage): void {
  const { newStatus } = message.datas
  const handler = handledAs(newStatus)
  if (!/^payment\w*(Failed|NotProcessed)$/.test(handler)) endTry()
  if (Object.hasOwn(_statuses, handler)) _statuses[handler]!(message)
  if (!isFinal(newStatus)) return
  endWait()
  // Nothing is awaited or under way any more.
  show($('#timeline > .panel-default, #timeline > .panel-info'), false)
}
