import type { TaxLine } from '../../core/functions/financial'
import type { BranchRecord } from '../../core/records'
import type { Switch } from '../../core/rules/flags'
import type { Phone } from '../account/protocol'
import type { BranchAddress } from '../branchs/protocol'
import type { BranchSearchResult } from '../home/protocol'

/** Something in the cart that can't be ordered now. */
export interface UnavailableItem {
  id: string
  type: string
}
/** A product of the cart with its summed quantity. */
export interface CompositionEntry {
  qty: number
  id: string
}

/** The last branch search. */
export interface SearchOptions {
  address?: BranchAddress & { full?: string }
  duetime?: string | number | null
  duedate?: string | null
  mode?: string | null
  lat?: number | false
  lng?: number | false
  time?: Date | string | number
  branch?: BranchRecord | string
}

declare module '../../core/records' {
  interface Cart {
    duedate?: string | null
    /** Delivery zone of the branch that serves the address. */
    zoneid?: string | null
    /** Id of the chosen address among the customer's. */
    userAddress?: string | null
    searchOptions?: SearchOptions
    /** The address as typed on the start screen. */
    homeSearch?: {
      _full?: string
      city?: string
      country?: string
      state?: string
      street?: string
      stnumber?: string
      zipcode?: string
    }
    /** The branch that was cleared last. */
    previousBranch?: string

    guest?: boolean
    guest_clicked?: boolean
    guestInfos?: { signup?: { firstname?: string; lastname?: string; phone?: string; email?: string } }
    guestAddress?: { id?: string; branch?: { uid?: string } }
    /** Answers of the kiosk's form for customers without an account. */
    anonymous?: { firstname?: string }
    userPhone?: Phone | null

    /** Id of the past order that is ordered again. */
    oldID?: string
    orderName?: string | null
    /** Filled from a saved order. */
    fav?: boolean
    /** Id of the order whose payment failed and that is being edited. */
    unCompletedOrder?: string
    seatingNumber?: string
    seatingLabel?: string
    /** Proofs of payment: they live in memory until the order is sent, and nowhere else. */
    paypalPayment?: unknown
    stripePayment?: unknown
    /** The quotation; only while the mode is "Catering". */
    catering?: unknown

    subtotal?: number
    total?: number
    discount?: number | string
    noTaxST?: number
    NoTaxPromo?: number
    taxAmount?: number
    taxlist?: TaxLine[]
    deliveryFees?: number
    custDelFees?: number | string
    deliveryFeesExempt?: boolean
    deliveryFeesRegular?: number
    freeDelivery?: boolean
    orderMinAmount?: number
    prepTime?: number
    tip?: number
    useDeposit?: boolean
    depositpct?: number
    depositamt?: number
    hasUnavailableItem?: boolean
    unavailableItems?: UnavailableItem[]
    clock?: { date: string; diff: number; tzOffset: number }
    shipping?: unknown

    needidcard?: boolean
    meal?: { fault?: number[] }
    cartBlocksBtns?: boolean
    faultyUsers?: unknown
    /** Accepted promo codes by promotion id. */
    code_promo?: Record<string, { code: string; promo: string; validated: string }>
    _codes?: Record<string, unknown>

    composition?: CompositionEntry[]
    productsList?: string[]
    /** The server's answer to the composition, sent back with requests for suggestions. */
    complements?: unknown
  }
  interface CartCustomer {
    /** `crow` + 1, the number that is shown. */
    nb?: number
    name?: string | false
    Taxable?: number
    subtotal?: string
    discount?: number
    noTaxST?: number
    NoTaxPromo?: number
    taxAmount?: number
    taxlist?: TaxLine[]
    total?: string
    nutrition?: Record<string, { value: number }>
    hasUnavailableItem?: boolean
    unavailableItems?: UnavailableItem[]
    promos?: Record<string, unknown>
  }
  interface CartItem {
    /** Product id. */
    id?: string
    qty?: number | string
    /** Index in the customer's items. */
    irow?: number
  }
  interface MenuOptions {
    smartComplements?: { enabled?: Switch }
  }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** A message of one of the cart's sub-modules. */
    'cart/event': { module: string; action: string; datas?: unknown; cback?: number | string }
    'cart/branchSearchResult': BranchSearchResult
    /** The server has stored the cart. */
    'cart/save': { id: string }
  }
  interface Requests {
    'cart/smartComplements.composition': {
      datas: { siteid: string; branch: string; products: CompositionEntry[] }
      reply: { composition?: unknown }
    }
  }
}
