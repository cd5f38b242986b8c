import { toNumber } from '../../core/rules/money'
import { unitsLeft } from '../cart/rules/stock'
import type { Misfit } from '../promos/mustUse'
import { multipleOf } from '../promos/rules/restrictions'
import type { GateFacts } from './fcts'

/** A category, and the branch whose menu it is in. */
interface Place {
  id: string
  menu: string
}

/** What exactly is behind a reason, and where in the cart the customer can mend it. */
export interface Cause {
  /** A customer who has chosen nothing. */
  idle?: { nb: number; name?: string | false }
  /** Nothing that counts as a meal is ordered: the categories that have some. */
  meals?: Place[]
  /** More of a product than there is. */
  excess?: { left: number; ordered: number }
  /** Something that can't be had now. */
  isGone?: true
  /** Id of the product that is spoken of. */
  product?: string
  /** Its name as the order has it, for one that the server no longer knows. */
  name?: string
  /** What the order lacks to be delivered. */
  short?: { missing: number; least: number }
  /** A promotion that sells its products by so many. */
  bundle?: { promo: string; name?: string; by: number; ordered: number }
  /** Row of the customer where it can be mended. */
  crow?: number
}

type Records = Pick<GateFacts, 'cart' | 'branch' | 'options' | 'product'> & {
  /** The categories that have meals. */
  meals(): Place[]
}

/** The name of a product that is somewhere in a record: by itself, or chosen for another one. */
function nameIn(record: unknown, id: string): string | undefined {
  let name: string | undefined
  JSON.stringify(record, (_key, part) => {
    if (part?.id === id) name ??= part.name
    return part
  })
  return name
}

/** Finds the causes of a reason, by its code. A reason without known causes speaks for itself. */
const finders: Record<string, (records: Records, misfits: Misfit[]) => Cause[]> = {
  hasMeal_error({ cart, meals }) {
    const idle = [...cart.customers.entries()].flatMap(([crow, { items, name }]) =>
      items?.length ? [] : { idle: { nb: crow + 1, name }, crow },
    )
    const categories = idle.length ? [] : meals()
    return categories.length ? [{ meals: categories }] : idle
  },

  hasUnavailableItem: ({ cart, product }) =>
    (cart.unavailableItems ?? []).flatMap(({ id }) =>
      product(id)?.isAwaited ? [] : { isGone: true as const, product: id, name: nameIn(cart.customers, id) },
    ),

  out_of_stock_item(records) {
    const lines = records.cart.customers.flatMap((customer) => customer?.items ?? []).filter(Boolean)
    return [...new Set(lines.map(({ id }) => id))].flatMap((id) => {
      const product = records.product(id)
      const missing = -(unitsLeft(records, product) ?? 0)
      if (missing <= 0) return []
      const left = Math.max(0, toNumber(product?.stock?.units))
      return { product: id, excess: { left, ordered: left + missing } }
    })
  },

  min_amount_lower_than_zone_min({ branch, cart }) {
    const least = toNumber(branch?.configs?.zones?.[cart.zoneid ?? '']?.min_amount)
    return [{ short: { least, missing: least - toNumber(cart.subtotal) } }]
  },

  cartBlocksBtns: (_records, misfits) =>
    misfits.map(({ promo, rows, units }) => ({
      bundle: { promo: promo.id, name: promo.name, by: multipleOf(promo), ordered: units },
      crow: rows[0],
    })),
}

export const causesOf = (code: string, records: Records, misfits: Misfit[]): Cause[] =>
  finders[code]?.(records, misfits) ?? []
