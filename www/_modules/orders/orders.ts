import { type Late, later } from '../../core/late'
import { usePart } from '../../core/parts'
import type { MessageOf } from '../../core/protocol'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import type { OrderRecord } from '../checkout/protocol'

/** What becomes of orders after their checkout. */
const orders = {
  routeEvent(message: MessageOf<'orders'>): void {
    usePart(
      () => import('./stages'),
      ({ receive }) => receive(message),
    )
  },

  /** Prints what a customer takes along from a kiosk that has a printer for it. */
  printTicket(order: OrderRecord, firstname?: string): void {
    if (!isOn(vimo.cfg.kiosk?.modules?.checkout?.printTicket?.enabled)) return
    usePart(
      () => import('./ticket'),
      ({ print }) => print(order, firstname),
    )
  },
}

vimo.modules.orders = later(orders, {}, () => import('./confirmationEmail'))

declare module '../../core/vimo' {
  /** What joins with the files of the module. */
  interface OrdersModules {}
  interface Modules {
    orders: typeof orders & Late<OrdersModules>
  }
}
