/*
 * Builds a short text for a customer at a kiosk and hands it to the printer of the kiosk's host.
 * The text comes from the locale, with placeholders between percent signs that are filled in here.
 */
import { firstName } from '../../core/customer'
import { escapeMarkup } from '../../core/markup'
import { askOutside } from '../../core/mobile/shell'
import { dayjs } from '../../core/time/dates'
import { vimo } from '../../core/vimo'
import { kioskHost } from '../checkout/kioskHost'
import { numberOf } from '../checkout/modules/results/fcts'
import type { OrderRecord } from '../checkout/protocol'

/** Prints the number of an order for whoever has placed it at a kiosk. */
export function print({ id, mode, pos_orderid }: OrderRecord, firstname = firstName()): void {
  const { cfg, functions } = vimo
  const { getLocale } = functions.language
  const [start, end] = numberOf(id, pos_orderid)
  const values: Record<string, string> = {
    user: escapeMarkup(firstname),
    store: escapeMarkup(cfg.site.name),
    mode: getLocale(`system.fields.mode.${mode}`),
    date: dayjs(vimo.Date.get()).format('YYYY-MM-DD HH:mm:ss'),
    order: `${escapeMarkup(start)}<b>${escapeMarkup(end)}</b>`,
  }
  // Without a first name the placeholder goes together with the space before it, so no gap is
  // left.
  const thanks = getLocale('orders.printTicket.text').replace(firstname ? '' : ' %user%', '')
  // A placeholder that `values` lacks stays as written.
  const text = thanks.replace(/%(\w+)%/g, (found, name) => values[name] ?? found)
  askOutside(() => kioskHost()?.printer?.print?.({ datas: { text } }))
}
