/*
 * Joins a helper to the checkout that draws one order's timeline and, for a refused payment, hands
 * made-up status events straight to the handlers of the results module. Without an order it does
 * nothing.
 */
import { join } from '../../core/late'
import { ask } from '../../core/page/ask'
import { vimo } from '../../core/vimo'
import { drawTimeline } from './modules/results/timeline'
import { readOrder } from './rules/order'

/** Shows steps that are hard to get to, with the customer's latest order: for whoever designs the pages. */
const _designer = {
  async showPage(page: string): Promise<void> {
    const latest = await ask('account/orders/getLatest', {})
    if (!latest) return
    const order = readOrder(latest)
    drawTimeline(order)
    if (page !== 'paymentPreAuthFailed') return
    // The processing status goes first, because a failure follows it; a status without a handler
    // is skipped.
    for (const newStatus of ['paymentPreAuthProcessing', page])
      vimo.modules.checkout.results._statuses[newStatus]?.({
        module: 'checkout',
        action: 'orderStatusUpdate',
        datas: { id: order.id, newStatus, message: 'Error for the designer page' },
      })
  },
}

join(vimo.modules.checkout, { _designer })

declare module '../../core/vimo' {
  interface CheckoutModules {
    _designer: typeof _designer
  }
}
