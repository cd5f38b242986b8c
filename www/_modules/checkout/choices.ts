import { $ } from '../../core/dom'
import type { BranchRecord } from '../../core/records'
import { destinationOf } from '../../core/rules/delivery'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { type ChoicesView, choicesView } from '../cart/choices'
import '../cart/choicesTemplate'
import { choicesNow } from '../cart/modules/side/panels'
import { followed } from './modules/journey/journey'
import type { OrderRecord } from './protocol'
import { dueText } from './rules/due'

/** Shows beside the button that sends the order where, how and when it goes. */
export function showChoices(): void {
  const place = $('.checkoutFooter .chosen')
  if (!place.length) return
  const html = render('orderChoices', () => template.cart.choices(), choicesNow())
  vimo.layout.outContent(place, html)
}

/** The same of an order that was sent. */
export function choicesOf(order: OrderRecord, from?: BranchRecord): ChoicesView {
  // The server may not tell all that this page knows of the order that it has sent.
  const sent = followed()
  const cart = sent?.order.id === order.id ? sent.cart : undefined
  const { catering, inhouse_config, seatingLabel, seatingNumber, shipping } = cart ?? {}
  // Of a catering only its day counts, whatever time was chosen for another order before.
  const wanted = catering?.duedate ?? cart?.duetime
  return choicesView({
    ...{ inhouse_config, seatingLabel, seatingNumber, shipping },
    ...order,
    from,
    to: order.address_infos ?? (!!cart && destinationOf({ ...cart, mode: order.mode }, vimo.datas.user)),
    due: dueOf({ ...order, duetime: order.duetime ?? String(wanted) }, from) ?? (wanted || 'asap'),
    tip: order.amounts.tip ?? cart?.tip,
    at: order.orderdate ? new Date(order.orderdate) : undefined,
  })
}

/** When it is due: on the day of the order, in minutes. */
function dueOf(order: OrderRecord, branch?: BranchRecord): string | number | undefined {
  if (order.duedate === 'asap') return 'asap'
  const due = dueText(order, branch)
  const [, hours, minutes] = /^(\d\d):(\d\d)$/.exec(due ?? '') ?? []
  return hours ? Number(hours) * 60 + Number(minutes) : due
}
