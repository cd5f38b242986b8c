import { $ } from '../dom'
import { isKioskInUse } from '../state'
import { vimo } from '../vimo'
import { reloadAfterOrders } from './control'
import type { ControlEvent, ReceivedMessage } from './protocol'

/** What the link tells of itself. A host page can put functions of its own here. */
interface SocketHooks {
  /** After each connection: starts the session. */
  connected(): void
  /** After each loss of the connection. */
  disconnected(type: string, info?: unknown): void
  /** Each message that no callback took, before its module gets it. */
  event(message: ReceivedMessage | ControlEvent): void
  /** Each accepted order or notice of the server. */
  systemevent(event: ControlEvent): void
}

/** Minutes after a server update at which the page reloads by itself. */
const reloadAfter = 30

vimo.system.socket = {
  connected() {},
  disconnected() {},
  event() {},
  systemevent(event) {
    if (event.action === 'systemUpdateCompleted') vimo.system.systemUpdateCompleted()
  },
}

/** Offers to reload the page after a server update, and reloads it in the end when no order is being sent. */
vimo.system.systemUpdateCompleted = () => {
  const banner = $('.systemUpdateCompleted').show()
  // At a kiosk, a tap on it would cost an order.
  banner.off('click.updateCompleted').on('click.updateCompleted', () => isKioskInUse() || location.reload())
  const delay = reloadAfter * 60_000
  const end = new Date(vimo.Date.get().getTime() + delay)
  vimo.functions.time.countDownClock(end, banner.find('.countDown'), { auto: 500 })
  setTimeout(reloadAfterOrders, delay)
}

declare module '../vimo' {
  interface SystemGroup {
    socket: SocketHooks
    systemUpdateCompleted(): void
  }
}
