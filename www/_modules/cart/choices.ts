import { attributes, textOf } from '../../core/markup'
import type { BranchRecord, Cart } from '../../core/records'
import { isDueTime } from '../../core/rules/dueTime'
import { toNumber } from '../../core/rules/money'
import { zoneNote } from '../../core/time/clocks'
import { vimo } from '../../core/vimo'
import { soonest } from '../branchs/hours'
import type { ShippingSelection } from './protocol'
import { chosenService } from './rules/carriers'

/** What has been chosen for an order, be it still in the cart or sent. */
export interface Chosen
  extends Partial<
    Pick<Cart, 'mode' | 'inhouse_config' | 'prepTime' | 'seatingLabel' | 'seatingNumber' | 'shipping' | 'tip'>
  > {
  /** The branch that makes it. */
  from?: BranchRecord
  /** Where it is brought to. */
  to?: { stnumber?: string; street?: string } | false
  /** "asap", minutes since midnight, or a day ("YYYY-MM-DD") with or without its time ("HH:mm"). */
  due?: string | number | null
  /** When it was ordered, unless that is now. */
  at?: Date
}

/** These choices in words. */
export interface ChoicesView {
  place: string
  mode: string
  table: string
  /** Markup. */
  when: string
  /** Markup: whose time that is, where the customer's own clocks show another. */
  zone: string
  /** Minutes until an order as soon as possible is ready: what the branch needs for any, or the dishes if that is longer. */
  leadTime: number
  parcel: ShippingSelection | false
  tip: number
}

export function choicesView({ at, due, from, mode, to, ...chosen }: Chosen): ChoicesView {
  // A shop's customers choose neither place nor time.
  const isShop = vimo.cfg.site.mode === 'retail'
  const street = to ? [to.stnumber, to.street].filter(Boolean).join(' ') : ''
  // A catering has a day, or none yet.
  const soon = !isShop && (due === 'asap' || (!due && mode !== 'Catering')) ? soonest(from, mode, at) : undefined
  const when = soon?.text ?? (isShop || !due ? '' : whenOf(due))
  const parcel = isShop && chosenService({ mode, shipping: chosen.shipping })
  return {
    place: street || (isShop ? '' : (from?.name ?? '')),
    mode: mode ?? '',
    table: mode === 'Inhouse' ? tableOf(chosen) : '',
    when,
    // It may name no time at all.
    zone: from && /\d/.test(when) ? zoneNote(from) : '',
    leadTime: soon?.minutes === undefined ? 0 : Math.max(soon.minutes, toNumber(chosen.prepTime)),
    parcel: !!parcel && !!parcel.carrier && parcel,
    tip: toNumber(chosen.tip),
  }
}

/** The scanned table, or the one whose number was typed at a kiosk. A number alone says nothing. */
function tableOf({ inhouse_config: scanned, seatingLabel, seatingNumber }: Chosen): string {
  const place = scanned?.location || seatingNumber
  return place && (place === seatingNumber || /^\d+$/.test(place))
    ? `${seatingLabel || 'Table'} ${place}`
    : (place ?? '')
}

function whenOf(due: string | number): string {
  if (isDueTime(due)) return `${textOf('cart.duetime')} ${vimo.functions.time.ConvertMinutesInTime(due)}`
  const format = String(due).length > 10 ? 'LL, HH:mm' : 'LL'
  return `<span${attributes({ 'vimo-date': due, 'vimo-date-format': format })}></span>`
}
