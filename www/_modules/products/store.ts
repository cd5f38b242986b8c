import { mend } from '../../core/mend'
import { merge } from '../../core/merge'
import { withNames } from '../../core/names'
import type { ProductRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import { withLists } from './rules/lists'
import { isCurrent, isLost, productAt, trustProduct } from './status'

/** What stands in place of products that the server doesn't have, or that haven't come in time. */
const absent = new WeakSet<ProductRecord>()
/** The notes of lost products that have been asked for again: they stay until there is an answer. */
const askedAgain = new WeakSet<ProductRecord>()
/** Prices and status of the branch that came before the product itself. */
const early = new Map<string, Partial<ProductRecord>>()

/** The record of a product that the server has sent. */
export function heldProduct(id: string): ProductRecord | undefined {
  const record = productAt(id)
  return record && !absent.has(record) ? record : undefined
}

/** Somebody has given up waiting for the product, or the server doesn't have it. */
export const isAbsent = (id: string): boolean => absent.has(productAt(id) as ProductRecord)

/** Notes why a product isn't there, so that nobody waits for it any more. A record that comes after all replaces the note. */
export function keepAbsent(id: string, reason: 'unknown' | 'lost'): void {
  const record: ProductRecord = { id, isAvailable: false, ...(reason === 'lost' && { isAwaited: true }) }
  trustProduct(id)
  absent.add(record)
  vimo.datas.products[id] = record
}

/** The product has been asked for, and there is no answer yet. */
export const isComing = (id: string): boolean =>
  vimo.datas.products[id] === 'loading' || askedAgain.has(productAt(id) as ProductRecord)

export function noteAsked(id: string): void {
  if (isLost(id)) askedAgain.add(productAt(id)!)
  else vimo.datas.products[id] = 'loading'
}

/**
 * Puts a product into the store and returns the record that is held there: the first one stays, with what has been
 * added to it, unless the new one tells of changes.
 */
export function keep(received: ProductRecord, isChange = false, since?: number): ProductRecord {
  const record = withNames(withLists(mend(received)))
  const { id } = record
  const held = (!isChange && isCurrent(id) && heldProduct(id)) || record
  trustProduct(id, since)
  vimo.datas.products[id] = held
  const own = early.get(id)
  if (own) merge(held, own)
  early.delete(id)
  const { products } = vimo.modules.promos._datas
  const site = (products[vimo.cfg.site.id] ??= {})
  site[id] = held
  return held
}

/** Adds what the branch says of a product to its record, as soon as that is there. */
export function addOverride(id: string, fields: Partial<ProductRecord>): void {
  const held = heldProduct(id)
  if (held) merge(held, fields)
  else early.set(id, merge(early.get(id) ?? {}, fields))
}

/** What the customer has chosen may cost something else, or be gone, since its product has changed. */
export function refreshCart(id: string): void {
  if (JSON.stringify(vimo.datas.cart.customers).includes(id)) vimo.modules.cart.reprice()
}
