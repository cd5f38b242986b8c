/*
 * Warns the customer inside a card when a step of his order takes too long. One timer serves all
 * cards: `init` starts it anew, and when it fires `tell` puts the single notice into that card, if
 * the followed order is still `taken`. `endWait` stops the timer and slides the notice away.
 */
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { template } from '../../../../core/templates'
import { slideDown, slideUp } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { followed } from '../journey/journey'
import { stamp } from './timeline'

/** Tells the customer that a step of his order takes longer than others do. */
export const waitCheck = {
  timer: null as ReturnType<typeof setTimeout> | null,

  /** `time` in seconds. */
  init(time: number | undefined, card: JQuery, id: string | undefined): void {
    if (!id) return vimo.log('W', 'Waiting for order to be sent, no ID specified')
    waitCheck.clear()
    // A missing time and 0 both become 30 seconds, so 0 doesn't bring the notice at once.
    waitCheck.timer = setTimeout(() => tell(card), (time || 30) * 1000)
  },

  clear(): void {
    if (waitCheck.timer) clearTimeout(waitCheck.timer)
    waitCheck.timer = null
  },
}

function tell(card: JQuery): void {
  waitCheck.timer = null
  const body = card.children('.panel-body')
  if (followed()?.state !== 'taken' || !body.length) return
  // The notice is built only once; `appendTo` then moves the same element into whichever card is
  // waiting now.
  if (!$('.integratedWait').length) vimo.layout.outContent(body, template.checkout.results.integratedWait(), 1)
  const notice = $('.integratedWait').appendTo(body)
  stamp(notice.find('.time'))
  void slideDown(notice)
}

/** The order has come to its end. */
export function endWait(): void {
  waitCheck.clear()
  void slideUp('.integratedWait')
}

join(vimo.modules.checkout, { waitCheck })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    waitCheck: typeof waitCheck
  }
}
