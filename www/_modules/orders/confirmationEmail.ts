/*
 * Shows a customer, in the client, the confirmation e-mail of one of his orders. `show` looks the
 * order up by its id and hands it to a screen, whose `markup` gathers a flat view from the order,
 * its branch and the site and fills the template with it. Putting the templates into the tree and
 * joining the module to `orders` both happen as this code loads.
 */
import { customerNames } from '../../core/customer'
import { pathExists } from '../../core/functions/arrays'
import { host } from '../../core/functions/language/texts'
import { asTyped, decodeHtmlEntity } from '../../core/functions/strings'
import { join } from '../../core/late'
import { escapeMarkup } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { addTemplates, render, template } from '../../core/templates'
import { dayjs } from '../../core/time/dates'
import { vimo } from '../../core/vimo'
import { orderAt } from '../account/modules/orders/known'
import { choicesOf } from '../checkout/choices'
import type { OrderRecord } from '../checkout/protocol'
import { dueText, writtenAt } from '../checkout/rules/due'
import { linesIn, type TextGroup, textsIn } from './fcts'
import { orders } from './template'

// In the client `./template` leaves the tree alone, so without this call `template.orders` would
// not be there for `markup`.
addTemplates('orders', orders)

const texts = 'orders.emails.orderConfirmation'

/** The table, or the carrier with his service and days, in plain words. */
function handOver(order: OrderRecord): { table: string; carrier: string; delay: string | false } {
  const { parcel, table } = choicesOf(order)
  // An empty carrier and a false delay make the template leave out both rows.
  if (!parcel) return { table, carrier: '', delay: false }
  const { getLocale } = vimo.functions.language
  const carrier = `shipping.carriers.${parcel.carrier}`
  const names = [getLocale(carrier), getLocale(`${carrier}.services.${parcel.service}`) || parcel.service]
  // Entities become characters here because the template escapes `carrier` itself and would
  // otherwise escape them twice.
  return { table, carrier: decodeHtmlEntity(names.join(' ')), delay: parcel.delay }
}

/** What the customer was sent about an order. */
const page = screen({
  markup(order: OrderRecord) {
    const { cfg, datas, functions, serverurl } = vimo
    const { user, branchs, options, siteInfos } = datas
    const branch = branchs[order.branchid]
    const group = pathExists(host.locales, texts) as TextGroup
    // The keys are those that the template reads. It puts `branch` in unescaped, so that is
    // escaped here. `payment` and `amounts` are not among them, so their rows stay out.
    const view = {
      lang: textsIn(group, cfg.language, cfg.settings?.makerName),
      logo: `${cfg.mobile ? serverurl : ''}/${cfg.site.id}/content/image/${options.logo}.png?maxwidth=180&maxheight=180`,
      name: customerNames(user ?? {}).firstname,
      // By the branch's clock, as it was sent, and as the time is at which the order is due.
      date: dayjs(writtenAt(branch, order.orderdate)).format(
        (user?.dateformat || 'YYYY-MM-DD HH:mm').replace(':ss', ''),
      ),
      branch: escapeMarkup(branch?.name ?? ''),
      shortID: order.id.slice(0, 13),
      invoice: order.pos_orderid,
      mode: order.mode,
      // Nobody chooses when a parcel leaves.
      due:
        !choicesOf(order).parcel && (dueText(order, branch) ?? functions.language.getLocale(`${texts}.duedate.asap`)),
      remark: asTyped(order.remark),
      total: order.amounts.total,
      lines: linesIn(order, functions.language.getLocale),
      siteName: siteInfos?.name,
      ...handOver(order),
    }
    return render(texts, () => template.orders.emails.orderConfirmation(), view)
  },
})

const confirmationEmail = {
  show(id: string): void {
    const order = orderAt(id)
    // An id that `orderAt` does not know shows nothing.
    if (order) page(order)
  },
}

join(vimo.modules.orders, { confirmationEmail })

declare module '../../core/vimo' {
  interface OrdersModules {
    confirmationEmail: typeof confirmationEmail
  }
}
declare module '../../core/templates' {
  interface TemplateTree {
    orders: typeof orders
  }
}
