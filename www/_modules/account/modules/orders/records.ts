import { onCustomerLeaves } from '../../../../core/customer'
import { ask } from '../../../../core/page/ask'
import type { Sent } from '../../../../core/rules/whole'
import { vimo } from '../../../../core/vimo'
import type { OrderRecord } from '../../../checkout/protocol'
import { readOrders } from '../../../checkout/rules/order'
import { endOf, newestFirst } from './fcts'
import { knownOrders, orderAt } from './known'

// What the page knows of the customer's orders, and what it still has to ask. While the link is lost an order goes on, and
// nobody tells: what was heard before counts as old from then on.

type Wanted = 'first page' | 'saved orders' | (string & {})

/** Milliseconds after which a question without an answer may be asked again. */
const patience = 15_000

const nothing = () => ({
  /** For each answer, the latest loss of the link at the time when it came: after another loss the answer is outdated. */
  heard: new Map<Wanted, number | null>(),
  /** Until when each answer is awaited. */
  awaited: new Map<Wanted, number>(),
  /** The orders that the server doesn't have. */
  absent: new Set<string>(),
  /** Where the next page of older orders begins; nothing when all are here. */
  next: undefined as number | undefined,
})
let state = nothing()
onCustomerLeaves(() => {
  state = nothing()
})

/** Whose orders these are. */
let customer: string | undefined
/** A guest who signs in has other orders than the server has told him of before. */
function followCustomer(): void {
  const { datas } = vimo
  const { id } = datas.user ?? {}
  if (customer && id && id !== customer) {
    state = nothing()
    Object.assign(datas, { userOrders: {}, userFavs: undefined })
  }
  customer = id
}

/** The server has answered this since the customer signed in. */
export const hasCome = (wanted: Wanted): boolean => state.heard.has(wanted)
const isCurrent = (wanted: Wanted): boolean => state.heard.get(wanted) === vimo.vars._lastSocketLoss
export const isAbsent = (id: string): boolean => state.absent.has(id)
export const nextPage = (): number | undefined => state.next

/**
 * The orders whose pages have come, the newest first. One that the customer has opened before them waits for its own; one that he
 * has just sent may have no time yet.
 */
export function listed(): OrderRecord[] {
  const { next } = state
  return newestFirst(Object.values(knownOrders())).filter(({ time }) => next === undefined || !time || time >= next)
}

/** Asks the server and takes its answer; false while the same question is still under way. */
async function fetch<Answer>(
  wanted: Wanted,
  question: () => Promise<Answer | undefined>,
  take: (answer: Answer) => void,
): Promise<boolean> {
  if ((state.awaited.get(wanted) ?? 0) > Date.now()) return false
  const own = state
  own.awaited.set(wanted, Date.now() + patience)
  const answer = await question()
  own.awaited.delete(wanted)
  if (answer !== undefined && own === state) take(answer)
  return true
}

/** Keeps copies of orders that the server has sent, by id or in a list. */
function keep(orders: Page['orders']): OrderRecord[] {
  const received = readOrders(structuredClone(orders))
  for (const { id } of received) state.heard.set(id, vimo.vars._lastSocketLoss)
  vimo.datas.userOrders = { ...knownOrders(), ...Object.fromEntries(received.map((order) => [order.id, order])) }
  return received
}

export function takeOrder(order: Sent<OrderRecord> | null | undefined): void {
  if (order) keep([order])
}

interface Page {
  orders?: Record<string, Sent<OrderRecord>> | Sent<OrderRecord>[] | null
  start?: number
  limit?: number
}

/** Takes a page of the list. Older ones that are here already stay in their places. */
export function takePage(page: Page | null): void {
  const { orders, start = 0, limit = 10 } = page ?? {}
  const isFirst = !Number(start)
  const received = keep(orders)
  // One that can't be read counts too: the page was full.
  const end = Object.keys(orders ?? {}).length < limit ? undefined : endOf(received)
  // A page that leads nowhere is the last one.
  if (!isFirst) state.next = end !== undefined && end < Number(start) ? end : undefined
  else if (!hasCome('first page')) state.next = end
  if (isFirst) state.heard.set('first page', vimo.vars._lastSocketLoss)
}

/** Asks for a page of the list: the newest orders, or those before `start`. False when it is on its way already. */
export async function fetchPage(start = 0, limit = 10): Promise<boolean> {
  const { datas } = vimo
  if (!hasOrders()) datas.userOrders = 'loading'
  const isAsked = await fetch(
    start ? `page ${start}` : 'first page',
    () => ask('account/listOrders', { start, limit }),
    // The server needn't say which page it sends.
    (page) => takePage({ start, limit, ...page }),
  )
  if (datas.userOrders === 'loading' && !state.awaited.has('first page')) datas.userOrders = {}
  return isAsked
}

const hasOrders = (): boolean => Object.keys(knownOrders()).length > 0

/** A customer who had no orders may have one by now. */
export function doubtEmptyList(): void {
  if (!hasOrders()) state.heard.delete('first page')
}

/** Asks for what is missing or may be old; `then` hears when it has come. */
export function renew(wanted: 'first page' | 'saved orders', then?: () => void): void {
  followCustomer()
  if (isCurrent(wanted)) return
  const asked = wanted === 'first page' ? fetchPage() : fetchSaved()
  void asked.then(() => isCurrent(wanted) && then?.())
}

const fetchSaved = (): Promise<boolean> => fetch('saved orders', () => ask('account/listFavs', undefined), takeSaved)

export function takeSaved(page: Pick<Page, 'orders'> | null): void {
  vimo.datas.userFavs = Object.fromEntries(readOrders(page?.orders).map((order) => [order.id, order]))
  state.heard.set('saved orders', vimo.vars._lastSocketLoss)
}

/** The same for one order. */
export function renewOrder(id: string, then?: () => void): void {
  followCustomer()
  if (isCurrent(id) || isAbsent(id)) return
  const take = (order: Sent<OrderRecord> | null): void => {
    takeOrder(order)
    if (!orderAt(id)) state.absent.add(id)
  }
  void fetch(id, () => ask('account/orders/getById', { id }), take).then(() => isCurrent(id) && then?.())
}
