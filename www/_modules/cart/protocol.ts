import type { BranchRecord } from '../../core/records'
import type { Flag, Switch } from '../../core/rules/flags'
import type { Amount, TaxLine } from '../../core/rules/money'
import type { Mode } from '../../core/vimo'
import type { AddressRecord, Phone } from '../account/protocol'
import type { BranchAddress } from '../branchs/protocol'
import type { BranchSearchResult } from '../home/protocol'
import type { CustomizeFlags } from '../products/fcts'
import type { WebPrices } from '../products/protocol'
import type { AppliedPromo, PromoCode } from '../promos/protocol'
import type { ShippingResult } from '../shipping/protocol'

/** Which half of an item an extra covers. */
export type Side = 'first' | 'both' | 'second'

/** One chosen extra, inclusion or builder product inside a cart item. */
export interface CartPart {
  /** Product id. */
  id: string
  /** The product's code in the point of sale. */
  code?: string
  defaultname?: string
  /** In the customer's language. */
  name?: string
  qty?: Amount
  side?: Side | false
  /** The product whose price half a portion takes. */
  half?: string | false
  unitprice?: Amount
  /** The unit price times the quantity. */
  price?: Amount
  /** More than one of it was chosen. */
  multiple?: boolean
  /** "true". */
  selected?: string
  extras?: PartGroups | false
  /** What is chosen inside an extra or a builder product; costs nothing. */
  inclusions?: ExtraInclusions | false
  webprice?: WebPrices
}
export type PartGroup = CartPart[] | { items: CartPart[] }
/** Extras as the cart keeps them, a list of groups, or as records of other writers hold them. `groupsOf` reads each form. */
export type PartGroups = PartGroup[] | { groups: PartGroup[] } | { items: CartPart[] }
export type ExtraInclusions = (Pick<CartPart, 'id'> | string)[] | { groups: Pick<CartPart, 'id'>[] }

/**
 * The product chosen in one inclusion group: a part, or, where it has extras of its own, the choice as the form gave it, which
 * names the product in `selected`. `productOf` reads both.
 */
export interface CartInclusion extends Omit<CartPart, 'id' | 'inclusions'> {
  id?: string
  inclusions?: (CartInclusion | false)[] | false
}

/** The other half of a half-and-half item. */
export interface SecondHalf {
  customized?: boolean
  id: string
  extras?: PartGroups | false
  /** What the item costs more because of it. */
  unitprice?: Amount
}

export interface CartBuilderGroup {
  /** Its place in the step. */
  groupCount?: number
  /** The chosen products. */
  items: CartPart[]
  /** The choice of a group that is shown as a dropdown. */
  selected?: string
  /** Its products cost nothing. */
  free?: boolean
}
export interface CartBuilderStep {
  /** Its place in the builder. */
  stepCount?: number
  groups: CartBuilderGroup[]
}

export interface ParcelSize {
  depth: number
  height: number
  width: number
}
/** The parcel of a shop's order. */
export interface CartShipping {
  size: ParcelSize
  weight: number
  /** The service that the customer has chosen. */
  selection?: ShippingSelection
  /** The parcel that the service was chosen for. */
  selectedFor?: ChosenParcel
  /** The last rates received. */
  result?: ShippingResult
}
/** What is known of a parcel whose way was chosen. */
export interface ChosenParcel {
  /** Postal codes. */
  from?: string
  to?: string
  measures?: string
}
export interface ShippingSelection {
  carrier: string | false
  /** Expected days. */
  delay: string | false
  price: number
  service: string | false
  /** Unix seconds as text. */
  time: string
}

/** How many units of a product the cart holds, for counting them against its stock. */
export interface StockTally {
  hname?: string
  id: string
  qty: number
}

/** Something in the cart that can't be ordered now. */
export interface UnavailableItem {
  id: string
  type: 'product' | 'extra' | 'inclusion' | 'hnh' | 'calculateParts.inclusions'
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
  /** The one that the customer has chosen among those that were found, and its zone in which the address lies. */
  branch?: BranchRecord
  zoneid?: string | null
}

declare module '../../core/records' {
  interface Cart {
    duedate?: string | null
    /** Delivery zone of the branch that serves the address. */
    zoneid?: string | null
    /** Id of the chosen address among the customer's. */
    userAddress?: string | null
    /** In the store beside a guest's order: the address that a customer has chosen in another tab. */
    customerAddress?: string | null
    /** What the customer has left to look for another address, with the branch and the zone that served it. */
    formerAddress?: Pick<Cart, 'branch' | 'userAddress' | 'zoneid'>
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

    /** The answer that decides about `guest` is pending. */
    asGuest?: boolean
    guest?: boolean
    guest_clicked?: boolean
    guestInfos?: {
      signup?: { firstname?: string; lastname?: string; phone?: string; mobile?: string; email?: string }
    }
    guestAddress?: AddressRecord
    /** Answers of the kiosk's form for customers without an account. */
    anonymous?: { firstname?: string }
    userPhone?: Phone | null

    /** Id of the past order that is ordered again. */
    oldID?: string
    orderName?: string | null
    /** The remarks that the customer has typed at the checkout. They leave with its form. */
    memos?: string[]
    /** Filled from a saved order. */
    fav?: boolean
    /** Id of the order whose payment failed and that is being edited. */
    unCompletedOrder?: string
    /** How many of each product the server holds for that order, at its branch. */
    held?: { branch: string | null; units: Record<string, number> }
    seatingNumber?: string
    seatingLabel?: string
    /** Proofs of payment: they live in memory until the order is sent, and nowhere else. */
    paypalPayment?: unknown
    stripePayment?: unknown

    /** The items of all customers, before discounts, taxes and fees. */
    subtotal?: number
    total?: number
    discount?: Amount
    /** The part of the subtotal that isn't taxed. */
    noTaxST?: number
    NoTaxPromo?: number
    taxAmount?: number
    taxlist?: TaxLine[]
    /** What is charged for the delivery. */
    deliveryFees?: number
    /** Each customer's equal share of it. */
    custDelFees?: Amount
    /** The order is large enough for its zone to deliver it free of charge. */
    deliveryFeesExempt?: boolean
    /** The fee before promotions took their percentage off; only while one does. */
    deliveryFeesRegular?: number
    /** A promotion pays the delivery. */
    freeDelivery?: boolean
    orderMinAmount?: number
    /** Minutes. */
    prepTime?: number
    tip?: Amount
    useDeposit?: boolean
    depositpct?: Amount
    depositamt?: number
    hasUnavailableItem?: boolean
    unavailableItems?: UnavailableItem[]
    clock?: { date: string; diff: number; tzOffset: number }
    /** When the store has got its due time, which is one of that day, in milliseconds; a little more with each later write. */
    storedAt?: number
    /** In the store only: its customer has signed out, and took what he had chosen out of it. */
    isLeft?: boolean
    shipping?: CartShipping

    /** Promotions that apply to the order, by id; null after a sign-out. */
    promos: Record<string, AppliedPromo> | null
    /** By product id. */
    products: Record<string, StockTally>
    needidcard?: boolean
    meal?: { fault?: number[] }
    cartBlocksBtns?: boolean
    faultyUsers?: unknown
    /** Accepted promo codes by promotion id. */
    code_promo?: Record<string, { code: string; promo: string; validated: string }>
    /** Codes of the promotions that concern the order; `validated` tells that an item got its promotion by it. */
    _codes?: Record<string, (PromoCode & { validated: boolean })[]>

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
    subtotal?: Amount
    discount?: number
    noTaxST?: number
    NoTaxPromo?: number
    taxAmount?: number
    taxlist?: TaxLine[]
    total?: Amount
    nutrition?: Record<string, { value: number }>
    hasUnavailableItem?: boolean
    unavailableItems?: UnavailableItem[]
    /** Promotions that apply to this customer, by id. */
    promos?: Record<string, AppliedPromo>
  }
  interface CartItem {
    /** Product id. */
    id: string
    /** In the customer's language. */
    name?: string
    qty?: Amount
    /** Row of the customer. */
    crow?: number
    /** Index in the customer's items. */
    irow?: number
    /** The product's category. */
    divisionid?: string
    size?: string | false
    isAvailable?: boolean
    /** When it was built: UTC, ISO 8601. */
    modifiedOn?: string

    /** Something was chosen for it. */
    customized?: boolean | number
    /** What can be chosen for it. */
    customizable?: CustomizeFlags | false
    extras?: PartGroups | false
    inclusions?: (CartInclusion | false)[] | false
    halfnhalf?: SecondHalf | false
    builder?: { steps?: CartBuilderStep[] } | false
    /** Ids of the products that the customer left out. */
    itemSummary?: { excluded: string[] } | false

    /** The product's own price when the item was built. */
    basePrice?: number
    /** The price that the merchant has quoted, in place of the product's. */
    quotedprice?: Amount
    quotedqty?: Amount
    /** The product's own price. */
    unitprice?: Amount
    /** One unit with all its parts. */
    price?: Amount
    /** All units. */
    total?: Amount
    /** The total, in the one of the two that applies. */
    Taxable?: number
    noTaxST?: number
    taxable?: { enabled?: Flag }
    noTax?: boolean
    webprice?: WebPrices | false
    /** 1 for each mode in which the product costs nothing. */
    free?: Record<Mode, number>

    promo?: AppliedPromo
    /** The free product that the customer has chosen with a promotion. */
    freeWithSelection?: string

    /** Parcel data of a shop's product. */
    shipping?: { size?: ParcelSize; weight: number }
    imageid?: string
    imgloaded?: string
  }
  interface SiteOptions {
    /** The least that an order has to come to, where its delivery zone says nothing else. */
    order_min_amount?: Amount
    /** Stock is counted, in the branches that count it. */
    stocks?: { enabled?: Switch; showQty?: { enabled?: Switch } }
    /** Customers are told how long their order takes to prepare. */
    preparationtime?: { enabled?: Switch }
    /** How a shop sends its orders: as parcels, unless it has delivery zones. */
    shipping?: {
      enabled?: Switch
      useDeliveryZones?: Switch
      /** The least that a parcel costs. */
      flatrate?: Amount
      carriers?: Record<string, { enabled?: Switch }>
    }
  }
  interface MenuOptions {
    /** Several people can order together. */
    multipleCustomers?: { enabled?: Switch }
    /** The server suggests what goes with a product. `catPriority`: what the categories say counts more. */
    smartComplements?: { enabled?: Switch; catPriority?: { enabled?: Switch } }
  }
}

declare module '../../core/protocol' {
  interface FromServer {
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
