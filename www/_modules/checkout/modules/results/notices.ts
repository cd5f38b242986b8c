import { onPageClick } from '../../../../core/clicks'
import { $ } from '../../../../core/dom'
import { closeButton } from '../../../../core/layout'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { isKiosk } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { ownTrace } from '../journey/journey'
import { callMarkup } from '../journey/notice'
import { isStored, storedTrace, storeTrace } from '../journey/store'
import { isOpen, type Trace } from '../submission/fcts'
import { place } from './timeline'

// What there is to say of an order that the server doesn't have, or of which nobody knows.

export function alertMarkup(code: string): string {
  const types = 'checkout.process.alerts.errorTypes'
  if (code && vimo.functions.language.getLocale(`${types}.${code}`))
    return `${icon('warning')} ${textOf(`${types}.${code}`)}`
  return `${icon('warning')} ${textOf(`${types}.other`)} ${callMarkup(vimo.datas.cart.branch)}`
}

/** Nobody here knows what has become of an order: its customer reads who does. */
export const unknownMarkup = ({ branch }: Trace): string =>
  isKiosk() ? alertMarkup('unknownHere') : `${alertMarkup('unknown')} ${callMarkup(branch)}`

const noticeMarkup = (kind: 'info' | 'danger', markup: string, code: string): string =>
  `<div class="alert alert-${kind}" role="${kind === 'info' ? 'status' : 'alert'}" data-code="${escapeMarkup(code)}">${code === 'unknown' ? closeButton('alert') : ''}${markup}</div>`

// The trace stays: the same order, sent once more, is still one order.
onPageClick('[data-code="unknown"] > .close', () => {
  const trace = ownTrace() ?? storedTrace()
  if (!trace) return
  trace.isSettled = true
  if (isStored(trace)) storeTrace(trace)
})

/** Ends the wait for the page on which `say` puts its notice. */
export let stopSaying = (): void => {}

export function say(kind: 'info' | 'danger', markup: string, code = ''): void {
  stopSaying()
  const show = (): void => {
    vimo.layout.outContent(place(), noticeMarkup(kind, markup, code))
    vimo.scrollTo(place(), 100, { ifNotVisible: true })
  }
  const elsewhere = (): void => {
    if (kind !== 'danger') return
    const toast = $(vimo.toastr('error', markup))
    if (location.hash === '#!/checkout') return
    // On another page nobody looks for it: it stays until its customer touches it or goes on.
    toast.trigger('pointerenter')
    addEventListener('hashchange', () => toast.trigger('pointerleave'), { once: true })
  }
  // The way of an order that the server has stays before its customer's eyes.
  if (location.hash === '#!/checkout' && !$('#timeline').length)
    stopSaying = until(() => place().length, { every: 100, limit: 5000 }, show, elsewhere)
  else elsewhere()
}

/** Says that the order's answer is still awaited. */
export function sayInDoubt(): void {
  if (isOpen(ownTrace())) say('info', `${icon('refresh', 'fa-spin')} ${textOf('checkout.process.inDoubt')}`)
  // An order that has arrived only has to be found again.
  else vimo.spin(place())
}

/** Says why there is no order, with markup that tells more. */
export function alert(code: string, more = ''): void {
  say('danger', `${alertMarkup(code)} ${more}`, code)
}

/**
 * An order that nobody could tell the fate of is spoken of until somebody can, or its customer has asked the branch: he is about
 * to order again.
 */
export function remind(): void {
  const trace = ownTrace() ?? storedTrace()
  place().children('[data-code="unknown"]').remove()
  if (trace?.reached === 'unknown' && !trace.isSettled)
    vimo.layout.outContent(place(), noticeMarkup('danger', unknownMarkup(trace), 'unknown'))
}
