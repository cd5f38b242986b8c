import type { Cart, CartItem, CategoryRecord, CustomerRecord, ProductRecord } from '../../core/records'
import type { Flag } from '../../core/rules/flags'
import type { Amount } from '../../core/rules/money'
import type { ZoneTime } from '../../core/time/timeZones'
import type { Mode } from '../../core/vimo'

/**
 * The promotions say "true" where other records say "1". Each flag has its own word for on; the other word is off there, as
 * is everything else.
 */
export type PromoFlag = 'true' | 'false'
type Switches = Record<string, { enabled?: PromoFlag }>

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
  discount?: Amount
  minamnt?: Amount
}
export interface PromoRestrictions {
  promo_code?: { enabled?: PromoFlag; codes?: PromoCode[] }
  /** Whose subtotal has to reach `value`. */
  min_amount?: { applyOn?: 'cart' | 'customer' | 'disabled'; value?: Amount }
  /** The largest subtotal of the one that `min_amount` names. */
  max_amount?: { value?: Amount }
  /** Whoever orders a product of this promotion has to order enough of them to use it. */
  mustPromo?: PromoFlag
  firstorderonly?: PromoFlag
  onetimeperaccount?: PromoFlag
  /** "false" gives a free product with every item; anything else with one. */
  onetimeperorder?: PromoFlag
  samecategoryonly?: PromoFlag
  samesizeonly?: PromoFlag
  countrequired?: PromoFlag
  specificSizes?: { enabled?: PromoFlag; size?: Switches }
  /** The promotions with which a percentage off doesn't combine. */
  incompatibleWith?: { types?: Incompatible; promos?: Incompatible }
}
/** Types or ids of promotions, behind a switch for all of them. */
export type Incompatible = { enabled?: PromoFlag } & { [key: string]: { enabled?: PromoFlag } | PromoFlag | undefined }

/** From `qty` units on, `pqty` of them cost less. */
export interface PromoTier {
  qty: Amount
  pqty: Amount
  value: Amount
}
export interface FreeProduct {
  productid: string
  productname?: string
}
export interface PromoOptions {
  /** An amount or a percentage. */
  type?: 'amnt' | 'pct'
  /** Discount, or the price of a bundle. */
  value?: Amount
  /** Units in a bundle. */
  qty?: Amount
  values?: PromoTier[]
  /** The discount leaves the items free for other promotions. */
  discountApplyOn?: 'cart'
  discountDeliveryFees?: Flag
  applyOnHigher?: PromoFlag
  /** The amount of a tier is taken off each line once. */
  applyMethod?: 'sub'
  /** The free products to choose from. */
  products?: FreeProduct[]
  /** The free product where there is nothing to choose: its id, its code and its name in the point of sale. */
  productid?: string
  product?: string
  productname?: string
}
export type PromoType = 'discount' | 'freeDeliv' | 'freeWith' | 'twoForOne' | 'xaty' | 'xfory'

export interface PromoRules {
  id: string
  name: string
  enabled: PromoFlag
  type: PromoType
  /** Its code in the point of sale. */
  posId?: string
  /** None: every branch. */
  branchs?: string[]
  modes?: { [Name in Mode]?: { enabled?: Flag } }
  availability?: { mode?: 'always' | 'custom'; values?: PromoPeriod[] }
  categories?: Record<string, PromoCategory>
  restrictions?: PromoRestrictions
  options?: PromoOptions
  /** By language code. */
  locales?: Record<string, { name?: string; description?: string }>
  /** The items of the customers who may use it, as the latest pass found them. */
  infos?: ItemRows
}
export interface PromoPeriod {
  date_from?: string
  date_to?: string
  /** 0 is Sunday. */
  days?: { day: number; enabled: PromoFlag }[]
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
  /** Lines of the cart that wait for the choice of their free product. */
  freeWithNeedSelection?: CartItem[]
}

/** Items by the row of their customer. */
export type ItemRows = Record<number, CartItem[]>

/** What one promotion is asked about an order. */
export interface PromoContext {
  promo: PromoRules
  categories: Record<string, CategoryRecord>
  user: CustomerRecord
  order: Cart
  /** Promotions that the customer has used, by id, as far as the customer's record doesn't tell. */
  userPromos: Record<string, unknown>
  siteID: string
  branchid: string | null
}
/** A promotion that has passed its restrictions. */
export interface WorkingPromo extends PromoRecord {
  /** The items that it covers, as they stand in the order: to be read, not changed. */
  infos: ItemRows
}
/** What the handler of a promotion's type gets. */
export interface PromoDispatch {
  /** The promotions still to come, the present one first. */
  availablePromos: WorkingPromo[]
  order: Cart
  promo: WorkingPromo
  /** The server's connection. */
  v: false
}

/** What a pass notes down for its later steps. */
export interface PromoNotes {
  /** Products that count in the tiers and bundles of a promotion. */
  eligibleProducts: Record<string, string[]>
  /** The same, by product. */
  eligibleProductsByPromo: Record<string, string[]>
  /** Promotions that block the order, by the customer's id. */
  promosblock: Record<string, string[]>
  /** Rows of the cart that they concern. */
  usersblock: Record<string, number[]>
}

/** A promotion that applies: on an item, on a customer, or on the whole cart. */
export interface AppliedPromo {
  /** Missing while nothing has claimed the item. */
  id?: string
  name?: string
  /** What it saves. */
  discount?: Amount
  /** Its code in the point of sale. */
  posId?: string
  type?: AppliedType
  /** The code that opened it, as the customer typed it. */
  codePromo?: string
  /** The free product of a promotion that leaves no choice. */
  linkedProduct?: string
  /** The fee before and after the percentage that it takes off the delivery. */
  discountDeliveryFees?: { regular: number; newFees: number; promo: string }
}
export type AppliedType = 'discount.amnt' | 'discount.pct' | Exclude<PromoType, 'discount'>

/** What the three writers are told about an entry. */
export interface Credit {
  order: Cart
  /** Nothing is written without one, except for a free product. */
  discount?: Amount
  type: AppliedType
  /** The code that the customer has entered for the promotion. */
  _c?: string | false
  linkedProduct?: string
  linkedProductPOSID?: string
  linkedProductPOSName?: string
}
export interface ItemCredit extends Credit {
  ap: Pick<PromoRecord, 'id' | 'name' | 'posId'> & { data?: Pick<PromoRules, 'posId'>; products?: FreeProduct[] }
  /** Row of the customer; `cust` is its other name. */
  crow?: number | string
  cust?: number | string
  /** Row of the item. */
  item: number
}
export interface CustomerCredit extends Credit, Pick<PromoRecord, 'id' | 'name' | 'posId'> {
  crow: number
  ap?: { id: string; products?: FreeProduct[] }
}
export interface CartCredit extends Credit, Pick<PromoRecord, 'id' | 'name' | 'posId'> {
  linkedProducts?: unknown
}
/** The writers tell whether they have written. */
export interface PromoWriters {
  item(credit: ItemCredit): boolean
  client(credit: CustomerCredit): boolean
  cart(credit: CartCredit): boolean
  /** Whether the customer has the code that a promotion asks for. */
  _checkCode(id: string, order: Cart): boolean
}

/** What orders are judged by. */
export interface PromoSite {
  siteID: string
  /** The site's promotions by id. */
  promos: Record<string, PromoRecord>
  /** The menu of the order's branch. */
  categories: Record<string, CategoryRecord>
  products: Record<string, ProductRecord | 'loading'>
  user: CustomerRecord
  now: Date
  /** What the clocks show at a moment, where the promotions' days begin and end. */
  clock(at: Date): ZoneTime
  /** A carrier brings the orders. What he asks is paid whatever promotion there is. */
  sendsParcels?: boolean
  notes: PromoNotes
  apply: PromoWriters
  log(level: string, entry: unknown): void
  /** Hears of a promotion that has to be used and doesn't fit: whose items are the reason, and how many units. */
  onMisfit?(promo: PromoRules, rows: number[], units: number): void
}

declare module '../../core/protocol' {
  interface FromServer {
    /** The site's promotions by id. */
    'promos/getPromos': Record<string, PromoRecord> | undefined
  }
}
