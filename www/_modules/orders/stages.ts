import { $ } from '../../core/dom'
import { routed } from '../../core/routed'
import { vimo } from '../../core/vimo'
import { orderAt } from '../account/modules/orders/known'
import { addStage } from './fcts'

/** Shows how far an order has come, wherever the page speaks of it. */
function show(id: string, stage: string): void {
  const own = `[data-id="${CSS.escape(id)}"]`
  const line = $(`.orderDetailsPage${own} .extendedStatusLine`).removeAttr('hidden')
  const labels = $(`#orderHistory ${own} .extendedStatus`).add(line.find('.currentExtendedStatus'))
  if (labels.length)
    vimo.functions.language.parseLocales(labels.attr('vimo-lang', `locales.orders.extendedStatus.${stage}.label`))
}

export const receive = routed<'orders'>({
  extendedStatusUpdate({ orderid, ...stage }) {
    const order = orderAt(orderid)
    if (!order) return
    addStage(order, { orderid, ...stage })
    // An older stage that comes late changes nothing for the customer.
    show(orderid, order.extendedStatuses![0]!.status)
  },
})
