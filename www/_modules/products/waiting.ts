import { forVisitor } from '../../core/customer'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { isCurrent, isLost, productAt } from './status'
import { isComing } from './store'

/** Fields in which records name products. Others name promotions, categories and the like. */
const naming = new Set('excluded freeWithSelection half id inclusion inclusions items secondHalf selected'.split(' '))

/** The ids of the products that a record names, whatever its form. */
export function namedProducts(record: unknown): string[] {
  const ids = new Set<string>()
  const read = (value: unknown, field: string): void => {
    if (typeof value === 'string') naming.has(field) && vimo.isUUID(value) && ids.add(value)
    else if (Array.isArray(value)) for (const entry of value) read(entry, field)
    else if (value) for (const [key, entry] of Object.entries(value)) if (!/^promos?$/.test(key)) read(entry, key)
  }
  read(record, 'id')
  return [...ids]
}

/** A server that has too much to do isn't asked for the same product again within so many milliseconds. */
const calm = 5000
const askedAt = new Map<string, number>()

/** Asks for the products that aren't there as the server has them. */
function askFor(ids: string[]): void {
  const now = performance.now()
  const isTooSoon = (id: string): boolean => isLost(id) && now - askedAt.get(id)! < calm
  const missing = ids.filter((id) => !isCurrent(id) && !isComing(id) && !isTooSoon(id))
  for (const id of missing) askedAt.set(id, now)
  if (missing.length) vimo.modules.products.single.load(missing)
}

/** Asks for products that are missing. True when nobody has to wait for any of them: those that have been lost may still come. */
export function haveCome(ids: string[]): boolean {
  askFor(ids)
  return ids.every((id) => isCurrent(id) || isLost(id))
}

interface Patience {
  /** Nothing follows once the customer has left this route: the beginning of the location hash. */
  route?: string
  /** Milliseconds after which nobody waits any more, if that is before the products count as lost. */
  limit?: number
  /** Called when some products haven't come in time. Without it the next step follows all the same. */
  giveUp?(): void
}

/**
 * Takes a step that needs products: at once when they are there, else as soon as the server has answered for them all. Those
 * that have been lost are asked for again. Nothing follows once the customer has left. Returns what ends the wait early.
 */
export function whenCome(ids: string[], then: () => void, { giveUp = then, ...wait }: Patience = {}): () => void {
  askFor(ids)
  return until(
    () => ids.every((id) => productAt(id) && !isComing(id)),
    { every: 50, limit: 30_000, ...wait },
    forVisitor(() => (ids.some(isLost) ? giveUp() : then())),
    forVisitor(giveUp),
  )
}
