import { $ } from '../../core/dom'
import type { BranchRecord } from '../../core/records'
import { destinationOf } from '../../core/rules/delivery'
import { dateOf } from '../../core/rules/hours'
import { render, template } from '../../core/templates'
import { nowAt, type ZoneTime } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import { type ChoicesView, choicesView } from '../cart/choices'
import '../cart/choicesTemplate'
import { choicesNow } from '../cart/modules/side/panels'
import { followed } from './modules/journey/journey'
import type { OrderRecord } from './protocol'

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
  const { inhouse_config, seatingLabel, seatingNumber, shipping } = cart ?? {}
  return choicesView({
    ...{ inhouse_config, seatingLabel, seatingNumber, shipping },
    ...order,
    from,
    to: order.address_infos ?? (!!cart && destinationOf({ ...cart, mode: order.mode }, vimo.datas.user)),
    due: dueOf(order, from) ?? (cart?.duetime || 'asap'),
    tip: order.amounts.tip ?? cart?.tip,
    at: order.orderdate ? new Date(order.orderdate) : undefined,
  })
}

/** A moment as the clocks of a branch show it: "2027-01-02 18:00". */
export function writtenAt(branch: BranchRecord | undefined, moment: string): string {
  // Without a time zone the time is the branch's already.
  if (!hasZone(moment)) return moment.slice(0, 16).replace('T', ' ')
  const at = nowAt(branch, Date.parse(moment))
  return `${dateOf(at)} ${vimo.functions.time.ConvertMinutesInTime(at.minutes)}`
}
const hasZone = (moment: string): boolean => /\d(Z|[+-]\d\d:?\d\d)$/.test(moment.slice(10))

/** When it is due by the clock of its branch: on the day of the order the time says enough. */
function dueOf({ duedate, duedatetime, orderdate }: OrderRecord, branch?: BranchRecord): string | number | undefined {
  const due = duedatetime || duedate
  if (duedate === 'asap') return 'asap'
  if (!due) return undefined
  if (!hasZone(due)) return writtenAt(branch, due)
  const [at, ordered] = [due, orderdate].map((date) => nowAt(branch, Date.parse(date))) as [ZoneTime, ZoneTime]
  return dateOf(at) === dateOf(ordered) ? at.minutes : writtenAt(branch, due)
}
