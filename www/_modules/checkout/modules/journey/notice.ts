import { onPageClick } from '../../../../core/clicks'
import { $ } from '../../../../core/dom'
import { attributes, escapeMarkup, icon, textOf } from '../../../../core/markup'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { Taken } from '../../rules/record'
import { isUnpaid } from '../submission/fcts'
import { isAnswered, type Journey, newsOf, statusOf, traceOf } from './fcts'

/** On every page but its own, an order says how it is, and a tap leads to it. The next customer of a kiosk has none. */
export function showNews(journey: Journey, others: Taken[]): void {
  // One that has failed while the next one is on its way comes first: somebody waits for food that nobody makes.
  const failed = others.find(({ outcome }) => outcome === 'failed')
  const news = isKiosk() ? undefined : failed ? 'otherFailed' : newsOf(journey)
  const shown = $('.orderNews')
  const id = failed?.order.id
  if (news === shown.attr('data-news') && id === shown.attr('data-id')) return
  shown.remove()
  if (!news) return
  const text = textOf(`checkout.process.news.${news}`)
  const own = attributes({ 'data-news': news, 'data-id': id })
  const markup = `<button type="button" class="btn btn-default orderNews"${own} role="status">${icon('cutlery')} ${text} ${icon('chevron-right')}</button>`
  vimo.layout.outContent('#Pane-Content', markup, 'prepend')
}
onPageClick('.orderNews', ({ dataset }) => vimo.modules.checkout.results.open(dataset.id))

/** Whoever signs out while his order is on its way is told where he will hear of it, or that there is none. */
export function sayWhere(journey: Journey): void {
  if (isKiosk()) return
  // It still waits for the device's position, and won't leave any more.
  if (journey.state === 'leaving') return void vimo.toastr('warning', textOf('checkout.process.goesOn.unsent'))
  if (!['sent', 'inDoubt', 'taken'].includes(journey.state)) return
  const present = statusOf(journey)
  if (present === 'cancelOrder') return
  // Nobody prepares it before its customer has paid.
  if (isUnpaid({ orderstatus: present })) return void vimo.toastr('warning', textOf('checkout.process.news.unpaid'))
  const { cart } = journey as Extract<Journey, { cart?: unknown }>
  if (!traceOf(journey)?.isGuest) return void vimo.toastr('info', textOf('checkout.process.goesOn.account'))
  sayWhom(isAnswered(journey) ? journey.order.branchid : cart?.branch)
}

/** A guest has no list of orders: he reads whom to call about the one that is on its way. */
export function sayWhom(branch?: string | null): void {
  vimo.toastr('info', `${textOf('checkout.process.goesOn.guest')} ${callMarkup(branch)}`)
}

/** The number of a branch, as something to call. */
export function callMarkup(id?: string | null): string {
  const branch = vimo.datas.branchs[id ?? '']
  const phone = branch && escapeMarkup(vimo.modules.branchs.functions.branchPhone(branch))
  return phone ? `<a href="tel:${phone}" vimo-lang-phone="${phone}">${phone}</a>` : ''
}
