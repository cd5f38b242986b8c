import type { Flag } from '../../core/rules/flags'
import type { Mode } from '../../core/vimo'

/** The promotions say "true" where other records say "1". */
export type PromoFlag = 'true' | 'false'
type Named = Record<string, { enabled: PromoFlag } | PromoFlag>

/** A category that a promotion covers, as a whole or by its products and sub-categories. */
export interface PromoCategory {
  enabled: Flag
  parent?: string
  products?: Record<string, { enabled: Flag }>
  slaves?: Record<string, PromoCategory>
}
export interface PromoCode {
  value: string
  enabled: PromoFlag
  /** Takes the place of the promotion's own discount, from a subtotal of `minamnt`. */
  discount?: number
  minamnt?: number
}
export interface PromoRestrictions {
  promo_code?: { enabled: PromoFlag; codes: PromoCode[] }
  min_amount?: { applyOn: 'cart' | 'customer' | 'disabled'; value: number }
  max_amount?: { value: number }
  mustPromo?: PromoFlag
  firstorderonly?: PromoFlag
  onetimeperaccount?: PromoFlag
  onetimeperorder?: PromoFlag
  samecategoryonly?: PromoFlag
  samesizeonly?: PromoFlag
  countrequired?: PromoFlag
  specificSizes?: { enabled: PromoFlag; size: Record<string, { enabled: PromoFlag }> }
  incompatibleWith?: { types?: Named; promos?: Named }
}
export interface PromoOptions {
  /** An amount or a percentage. */
  type?: 'amnt' | 'pct'
  /** Discount, or the price of a bundle. */
  value?: number
  /** Units in a bundle. */
  qty?: number
  /** From `qty` units on, `pqty` of them cost less. */
  values?: { qty: number; pqty: number; value: number }[]
  discountApplyOn?: 'cart'
  discountDeliveryFees?: Flag
  applyOnHigher?: PromoFlag
  applyMethod?: 'sub'
  /** The free products to choose from. */
  products?: { productid: string; productname: string }[]
  productid?: string
  product?: string
  productname?: string
}
export interface PromoRules {
  id: string
  name: string
  enabled: PromoFlag
  type: 'discount' | 'freeDeliv' | 'freeWith' | 'twoForOne' | 'xaty' | 'xfory'
  /** Its code in the point of sale. */
  posId?: string
  /** None: every branch. */
  branchs: string[]
  modes: { [Name in Mode]?: { enabled: Flag } }
  availability: {
    mode: 'always' | 'custom'
    values?: { date_from: string; date_to: string; days: { day: number; enabled: PromoFlag }[] }[]
  }
  categories: Record<string, PromoCategory>
  restrictions: PromoRestrictions
  options: PromoOptions
  locales: Record<string, { name: string; description?: string }>
}

/** One promotion as the server sends it. */
export interface PromoRecord {
  id: string
  name: string
  /** Promotions are applied in ascending order. */
  indexer: number
  /** Id of the site. */
  client: string
  posId?: string
  data: PromoRules
}

/** A promotion that applies: on an item, on a customer, or on the whole cart. */
export interface AppliedPromo {
  /** Missing while nothing has claimed the item. */
  id?: string
  name?: string
  /** What it saves. */
  discount?: number | string
  /** Its code in the point of sale. */
  posId?: string
  type?: 'discount.amnt' | 'discount.pct' | 'freeDeliv' | 'freeWith' | 'twoForOne' | 'xaty' | 'xfory'
  /** The code that opened it, as the customer typed it. */
  codePromo?: string
  /** The free product of a promotion that leaves no choice. */
  linkedProduct?: string
  /** The fee before and after the percentage that it takes off the delivery. */
  discountDeliveryFees?: { regular: number; newFees: number; promo: string }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** The site's promotions by id. */
    'promos/getPromos': Record<string, PromoRecord> | undefined
  }
}
