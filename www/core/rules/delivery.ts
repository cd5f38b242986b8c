import type { Cart, CustomerRecord, SiteOptions } from '../records'
import { isOn } from './flags'

type Address = NonNullable<CustomerRecord['addresses']>[string]

/** What tells whether an order gets to its address. */
export interface Delivery {
  cart: Pick<Cart, 'branch' | 'zoneid'>
  /** Where the order goes; nothing before the customer has said so. */
  address?: Address
  options: SiteOptions
  isShop: boolean
}

/** The address of an order: one of the customer's own, or that of a guest. */
export const addressOf = (cart: Cart, user: CustomerRecord | null): Address | undefined =>
  user?.addresses?.[cart.userAddress ?? ''] ?? cart.guestAddress

/**
 * Whether the delivery zones of its branches say where an order may go, and for what. A carrier goes everywhere. The page
 * asks `hasZones` of the branches.
 */
export const countsZones = ({ options, isShop }: Pick<Delivery, 'options' | 'isShop'>): boolean =>
  !isShop || isOn(options.shipping?.useDeliveryZones)

/** The branch that delivers to an address, as far as the server has found one. */
export const serverOf = (address?: Address): string | undefined =>
  address?.branch?.uid || address?.geo_branchID || undefined

/** Whether the branch of an order delivers to its address. An address that nobody has looked up yet stands in no one's way. */
export function isServed({ cart, address, ...site }: Delivery): boolean {
  if (!address || !countsZones(site)) return true
  const server = serverOf(address)
  if (server) return server === cart.branch
  return Boolean(address.branch?.zone || address.zone?.zone || !address.lastgeocoderesult)
}

/** The zone in which an order is delivered: that of its address, else the one that was found with the branch. */
export function zoneFor(delivery: Delivery): string | null | undefined {
  const { cart, address } = delivery
  if (!isServed(delivery)) return null
  return (countsZones(delivery) && (address?.branch?.zone || address?.zone?.zone)) || cart.zoneid
}
