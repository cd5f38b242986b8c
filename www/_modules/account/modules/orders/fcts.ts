import type { CartCustomer } from '../../../../core/records'
import type { Amount } from '../../../../core/rules/money'
import { toCents } from '../../../../core/rules/money'
import { dropQuotes } from '../../../../core/rules/quotes'
import { unitsOf } from '../../../cart/rules/stock'
import type { OrderRecord } from '../../../checkout/protocol'

const waiting = new Set(['pendingApproval', 'xmlFileProcessed'])
const failed = new Set(['Canceled', 'Incomplete', 'paymentPreAuthVoidCo', 'PosFailed', 'posFailed'])

/** The colour of an order by its status. */
export const colourOf = (status: string): 'warning' | 'danger' | 'default' =>
  waiting.has(status) ? 'warning' : failed.has(status) ? 'danger' : 'default'

/** The latest order first. Dates are written so that their texts tell. */
export function newestFirst<Order extends Pick<OrderRecord, 'orderdate'>>(orders: Order[]): Order[] {
  return [...orders].sort(({ orderdate: one }, { orderdate: other }) => (one < other ? 1 : one > other ? -1 : 0))
}

/** Where the page after these orders begins. Without a time on any of them, there is no way on. */
export function endOf(orders: OrderRecord[]): number | undefined {
  const last = newestFirst(orders).findLast(({ time }) => Number(time))
  return last && Number(last.time)
}

/** The ordering mode as the cart writes it. */
export function modeNamed(mode = ''): string {
  return mode ? mode[0]!.toUpperCase() + mode.slice(1).toLowerCase() : 'Delivery'
}

/** The statuses after which an earlier failure no longer matters. */
const goesOn =
  /^(paymentPreAuthProcessed|balanceCheckCleared|pendingApproval|sendingOrder|retailOrderProcessing|Completed)$/

/** What has gone wrong with an order, the last time. Once the order has gone on since, nobody needs to know. */
export function errorOf({ statuses }: Pick<OrderRecord, 'statuses'>): OrderRecord['statuses'][number] | undefined {
  const told = (statuses ?? []).filter(
    ({ status }) => /^(posFailed|paymentPreAuthFailed)$/.test(status) || goesOn.test(status),
  )
  const last = told.at(-1)
  if (!last || goesOn.test(last.status)) return undefined
  // What the kitchen's system says of itself tells a customer nothing; what his bank says of his card does.
  return last.status === 'posFailed' ? { ...last, message: undefined } : last
}

/** A copy of what was ordered, without some products. What the merchant has quoted for them was for that order alone. */
export function copyWithout(customers: CartCustomer[], products: string[] = []): CartCustomer[] {
  const copies = structuredClone(customers ?? []).map((customer) => ({
    ...customer,
    items: (customer.items ?? []).filter((item) => item && !products.includes(item.id)),
  }))
  dropQuotes(copies)
  return copies
}

/** What costs more or less than it did: the same lines, priced then and now. */
export function priceChanges(
  then: CartCustomer[],
  now: CartCustomer[],
): { id: string; name?: string; before: Amount; after: Amount }[] {
  return then.flatMap(({ items }, crow) =>
    items.flatMap(({ id, name, price: before }, irow) => {
      const after = now[crow]?.items[irow]
      const isSame = after?.id !== id || !before || !after.price || toCents(before) === toCents(after.price)
      return isSame ? [] : { id, name, before, after: after.price! }
    }),
  )
}

/** What there is less of than there was: fewer units are left, or the promotion of a free product has ended. */
export function losses(
  then: CartCustomer[],
  now: CartCustomer[],
): { id: string; name?: string; before: number; after: number }[] {
  return then.flatMap(({ items }, crow) =>
    items.flatMap(({ id, name, qty, freeWithSelection: free }, irow) => {
      const line = now[crow]?.items[irow]
      if (line?.id !== id) return []
      const [before, after] = [unitsOf(qty), unitsOf(line.qty)]
      return [
        ...(after < before ? [{ id, name, before, after }] : []),
        ...(free && line.promo?.type !== 'freeWith' ? [{ id: free, before: 1, after: 0 }] : []),
      ]
    }),
  )
}
