/**
 * The records that several modules share. The module that owns a record adds its fields from its own folder:
 * `declare module '../../core/records' { interface BranchRecord { … } }`.
 */

/** The data store, which holds them. */
export type { Datas } from './vimo'

/** The order being built. Owned by the cart module. `rules/ownership.ts` says of each field whose it is and how long it lives. */
export interface Cart {
  /** Row of the customer whose items the screens edit. */
  currentClient: number
  customers: CartCustomer[]
  branch: string | null
  mode: string | null
  /** "asap", minutes since midnight, or null when none is chosen. */
  duetime: string | number | null
  category: string | null
  layoutopts: { products?: string; sortProducts?: string }
  hasMeal: boolean
  /** Unix seconds as text. */
  lastChanged: { time: string }
  lastSent: unknown
  source: 'mobileApp' | 'web'
}
/** One person's part of the cart. */
export interface CartCustomer {
  crow: number
  items: CartItem[]
}
/** One line of a customer's items. Its fields stand with those of the cart. */
export interface CartItem {}

/** One branch of the merchant. Owned by the branchs module. */
export interface BranchRecord {
  id: string
}
/** The site options that the server pushes once. Each reader declares the groups that it owns. */
export interface SiteOptions {}
/**
 * The signed-in customer or guest; an empty record when nobody is signed in. Owned by the account module. `rules/ownership.ts` says
 * which fields another record of him leaves as they are.
 */
export interface CustomerRecord {
  id?: string
  type?: string
  firstname?: string
  lastname?: string
  email?: string
}
/** One category of the menu. Owned by the categories module. */
export interface CategoryRecord {
  id: string
}
/** One product as the server sends it. Owned by the products module. */
export interface ProductRecord {
  id: string
}
