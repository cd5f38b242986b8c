import type { BranchRecord, Cart, CartCustomer, CartItem, ProductRecord, SiteOptions } from '../../../core/records'
import type { Amount, Tax } from '../../../core/rules/money'
import type { AddressRecord } from '../../account/protocol'
import type { CustomizeFlags } from '../../products/fcts'
import type { ProductInfos } from '../../products/protocol'
import type { PromoRecord } from '../../promos/protocol'
import type { CartInclusion, PartGroups, SecondHalf } from '../protocol'

/** What the amounts of a cart are worked out from: the cart, and the records that price it. */
export interface Pricing {
  cart: Cart
  /** The branch that the order is for. */
  branch?: BranchRecord
  options: SiteOptions
  /** A shop sends parcels where a restaurant delivers. */
  isShop: boolean
  /** The tax rates by country and region. */
  taxes?: Record<string, Record<string, Tax[]>>
  promos?: Record<string, PromoRecord>
  /** Where a delivery goes. */
  address?: AddressRecord
  /** A product that has arrived, with `isAvailable` as it is now. */
  product(id: string | undefined): ProductRecord | undefined
  /** The unit price of a product for the cart's branch and mode. */
  price(id: string): Amount | false
  customizeFlags(product: ProductRecord): CustomizeFlags | false
  /** The time that travels with the order. */
  clock(): Cart['clock']
  /** The steps of the calculation. A merchant's script may replace each of them. */
  steps: PricingSteps
}

interface Asked {
  /** The customer whose order it is, who is told of what can't be had. */
  cust: CartCustomer
  /** The branch shows nutrition facts. */
  nutrition: boolean
}
export interface AskedExtras extends Asked {
  extras: PartGroups | false | undefined
  /** The item that has the extras. */
  it: Pick<CartItem, 'qty'>
}
export interface AskedHalf extends Asked {
  _hnh: SecondHalf
  it: CartItem
}
export interface AskedInclusions extends Asked {
  inc: (CartInclusion | false)[]
  it: CartItem
}

export interface PricingSteps {
  /** The price of the extras on one unit. */
  extras(asked: AskedExtras): number
  /** What a second half adds to the price of the first. */
  hnh(asked: AskedHalf): number
  /** The price of the extras inside the inclusions of one unit. */
  inclusions(asked: AskedInclusions): number
  /** The fee and the minimum of a delivery. */
  delivFees(): void
  taxes: { cust(customer: CartCustomer): CartCustomer }
  /** Adds the nutrients of so many units to those of the customer. */
  nutrition(
    customer: CartCustomer,
    facts: ProductInfos['nutritionfacts'],
    quantity: number,
    half?: boolean,
  ): CartCustomer
  /** Adds the time that an item takes to that of the order. */
  prepTime(item: CartItem, quantity?: number): void
  /** Adds an item to the parcel of a shop's order. */
  shipping(item: CartItem): void
  /** Sets the amounts of a customer to nothing. */
  reset: { cust(customer: CartCustomer, index: number): CartCustomer }
  clock(): void
}
