/*
 * Renders the e-mail and ticket templates for a single order, the latest of all accounts, as
 * sections of one HTML page. emailsPage picks the order and gathers texts, lines and carrier;
 * dataOf builds the record that the templates share, and Mustache fills them in. Markup then
 * passes through fillLabels, which writes texts and prices into labelled elements, while plain
 * text is escaped and shown preformatted. The language goes along through all of this and decides
 * both the words and the decimal mark.
 */
import Mustache from 'mustache'
import { joinLocales } from '../scripts/locales'
import type { OrderRecord } from '../www/_modules/checkout/protocol'
import { dueText, writtenAt } from '../www/_modules/checkout/rules/due'
import { linesIn, type TextGroup, type Texts, textsIn } from '../www/_modules/orders/fcts'
import { orders } from '../www/_modules/orders/template'
import { toCents, toFixed } from '../www/core/rules/money'
import type { Merchant } from './merchant'

/** An amount as the readers of a language write it. */
const money = (amount: unknown, language: string): string => {
  // Going through cents gives two decimals. Any language but en_CA gets a comma: 41.98 becomes
  // 41,98 for fr_CA.
  const text = toFixed(toCents(amount), 2)
  return language === 'en_CA' ? text : text.replace('.', ',')
}

/** Fills `vimo-lang` and `vimo-lang-price` elements, as whoever shows an e-mail does. */
const fillLabels = (markup: string, texts: Texts, language: string): string =>
  markup
    .replace(
      /(vimo-lang="orders\.emails\.\w+\.([\w.]+)">)[^<]*/g,
      (_, tag, path: string) =>
        tag + path.split('.').reduce<Texts | string | undefined>((at, step) => (at as Texts)?.[step], texts),
    )
    .replace(/(vimo-lang-price="([\d.]+)">)[^<]*/g, (_, tag, amount) => `${tag}${money(amount, language)}$`)

type Carriers = Record<string, TextGroup & { services: TextGroup }>

/** The carrier and his service as the readers of a language name them. */
function carrierOf({ shipping }: OrderRecord, carriers: Carriers, language: string): string | undefined {
  const { carrier, service } = shipping?.selection ?? {}
  if (!carrier) return undefined
  // A carrier without texts yields an empty group here, so the names below fall back to the raw
  // keys of carrier and service.
  const services = textsIn(carriers[carrier]?.services ?? {}, language)
  const names = [textsIn(carriers, language)[carrier] ?? carrier, services[String(service)] ?? service]
  // Tags are dropped but the text between them stays, so a raised MC after standard reads
  // standardMC.
  return names.join(' ').replace(/<.*?>/g, '')
}

/** Everything that an ordering server tells about an order, in one record that serves every template. */
function dataOf(
  { infos, options, accounts, branches }: Merchant,
  order: OrderRecord,
  lang: Texts,
  medias: Texts,
  language: string,
): object {
  // The customer is found through the account that holds the order's id. If none does, customer is
  // undefined and the name stays empty.
  const customer = Object.values(accounts).find((account) => account.orders[order.id])?.record
  const { amounts, attachments, id, mode, orderdate, payment_media, pos_orderid: invoice, statuses } = order
  const isPaid = !['cash', 'card'].includes(payment_media)
  const modes = lang.modes as Record<string, string> | undefined
  const branch = branches[order.branchid]
  const date = writtenAt(branch, orderdate)
  // For a shipped order due is false, so Mustache skips a section on it; otherwise it is the due
  // text, or lang.asap when there is none.
  const facts = {
    lang,
    logo: `/demo/content/image/${options.logo}`,
    name: customer?.firstname,
    siteName: infos.name,
    date,
    branch: Mustache.escape(branch?.name ?? ''),
    invoice,
    mode: modes?.[mode] ?? mode,
    due: !order.shipping?.selection && (dueText(order, branch) ?? lang.asap),
    total: money(amounts.total, language),
    shortID: id.slice(0, 13),
    remark: order.remark,
    table: order.inhouse_config?.location ?? order.seatingNumber,
    delay: order.shipping?.selection?.delay,
  }
  // The facts stand both at the top and under order, so a template can reach them either way.
  return {
    ...facts,
    payment: { media: medias[payment_media] ?? payment_media, infos: { authCode: isPaid && `A${invoice}` } },
    hasAttachments: !!attachments?.length,
    order: { ...facts, statuses },
    duetime: date,
    user: customer,
    error: { code: 'posError', message: 'Table 0 is unknown' },
    warning: { code: 'paper', message: 'Printer low on paper' },
  }
}

/** What a ticket tells beside that. */
const failure = { status: 'posFailed', code: 'posError' }

/** All that the server would send and print about an order, one below the other. */
export function emailsPage(merchant: Merchant, language: string): string {
  const all = Object.values(merchant.accounts).flatMap((account) => Object.values(account.orders))
  // Sorting in place is harmless to the accounts, as flatMap made a new array. At least one order
  // must exist, because latest is used below without a check.
  const [latest] = all.sort((one, other) => other.time - one.time)
  const texts = joinLocales().table as {
    orders: { emails: Record<string, TextGroup>; ticket: TextGroup }
    shipping: { carriers: Carriers }
  }
  const { payment } = texts.orders.emails.orderConfirmation as { payment: { medias: TextGroup } }
  const medias = textsIn(payment.medias, language)
  // Reversing a.b.c gives c as the last name and b, a as groups; reduceRight then walks them from
  // the end, a before b. A missing group counts as empty and a missing text becomes an empty
  // string.
  const read = (path: string): string => {
    const [last = '', ...groups] = path.split('.').reverse()
    const group = groups.reduceRight((at, name) => (at[name] ?? {}) as TextGroup, texts as object as TextGroup)
    return String(textsIn(group, language)[last] ?? '')
  }
  const lines = linesIn(latest!, read).map((line) => ({ ...line, amount: money(line.amount, language) }))
  const shown = Object.entries({ ...orders.emails, ...orders.tickets }).map(([name, template]) => {
    // The plain text variant shares the texts of its markup twin: orderConfirmationText looks up
    // orderConfirmation. A name without e-mail texts takes those of the ticket.
    const group = texts.orders.emails[name.replace(/Text$/, '')] ?? texts.orders.ticket
    const lang = textsIn(group, language, 'Halvorix')
    // Lifts single texts out of nested groups. Spread over lang below, message becomes one text in
    // place of its group.
    const more = {
      asap: textsIn((group.duedate ?? {}) as TextGroup, language).asap,
      errormessage: (lang.errors as Texts | undefined)?.posError,
      message: (lang.message as Texts | undefined)?.failed,
    }
    // Later spreads win, so the extras must follow dataOf. A condition that is false spreads
    // nothing.
    const data = {
      ...dataOf(merchant, latest!, { ...lang, ...more } as Texts, medias, language),
      lines,
      carrier: carrierOf(latest!, texts.shipping.carriers, language),
      ...(name === 'posFailed' && failure),
      // It names the mode by its key, for whoever shows it.
      ...(name === 'orderConfirmation' && { mode: latest!.mode }),
    }
    const written = Mustache.render(template(), data)
    // fillLabels gets lang without the lifted texts, because its paths walk into nested groups
    // that those would replace.
    const content = name.endsWith('Text')
      ? `<pre>${Mustache.escape(written)}</pre>`
      : fillLabels(written, lang, language)
    return `<section id="${name}"><h6>${name}</h6>${content}</section>`
  })
  return /* html */ `<!doctype html>
<html lang="${language.slice(0, 2)}">
  <meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
  <title>Tisonnelle – e-mails</title>
  <style>
    body { display: flex; flex-wrap: wrap; gap: 1.5rem; margin: 1rem; background: #ece4da }
    section { box-sizing: border-box; max-width: 100%; padding: 1rem; overflow: auto; background: #fff }
    h6 { margin: 0 0 1rem; font: 12px monospace; color: #888 }
  </style>
  <a href="/host/emails/en_CA">English</a> <a href="/host/emails/fr_CA">Français</a>
  ${shown.join('\n')}
</html>`
}
