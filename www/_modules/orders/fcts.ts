import { type AmountLine, amountLines } from '../cart/rules/amountLines'
import type { OrderRecord } from '../checkout/protocol'
import { sumsOf } from '../checkout/rules/order'
import type { OrderStage } from './protocol'

/** Texts by language, below their names. A text may have others below it. */
export interface TextGroup {
  [name: string]: string | TextGroup
}
/** The texts of one language. A group without a text of its own stays a group. */
export interface Texts {
  [name: string]: string | Texts
}

/**
 * The texts of an e-mail or ticket as its template takes them, in `lang`. `service` is the name of the ordering service, which
 * some of them bear.
 */
export function textsIn(group: TextGroup, language: string, service = ''): Texts {
  const texts: Texts = {}
  for (const [name, node] of Object.entries(group)) {
    if (typeof node === 'string') continue
    const text = node[language]
    texts[name] =
      typeof text === 'string'
        ? text.replace(/ ?%service%/, () => service && ` ${service}`)
        : textsIn(node, language, service)
  }
  return texts
}

/** What an order comes to, as its e-mails take it, in `lines`. `read` gives a text by its path. */
export const linesIn = (order: OrderRecord, read: (path: string) => string): (AmountLine & { text: string })[] =>
  amountLines(sumsOf(order)).flatMap((line) => (line.isShown ? { ...line, text: read(line.label) } : []))

/** Notes a stage that an order has reached: the newest one comes first, in whatever order they arrive. */
export function addStage(order: OrderRecord, stage: OrderStage): void {
  const others = (order.extendedStatuses ?? []).filter(
    ({ status, date }) => status !== stage.status || date !== stage.date,
  )
  order.extendedStatuses = [stage, ...others].sort((one, other) => compareDates(other.date, one.date))
}

const compareDates = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0)
