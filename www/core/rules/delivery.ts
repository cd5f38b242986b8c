import type { BranchRecord, Cart, CustomerRecord, SiteOptions } from '../records'
import { isOn } from './flags'

// Where an order goes: its address, the branch that delivers there, and the zone in which that lies. Everybody asks here.

type Address = NonNullable<CustomerRecord['addresses']>[string]

/** What tells whether an order gets to its address. */
export interface Delivery {
  cart: Pick<Cart, 'branch' | 'zoneid'>
  /** The record of its branch, once it is there. */
  branch?: BranchRecord
  /** Where the order goes; nothing before the customer has said so. */
  address?: Address
  options: SiteOptions
  isShop: boolean
}

/** The address that was chosen for an order: one of the customer's own, or that of a guest, whose copy here is the newest. */
export function addressOf(
  cart: Pick<Cart, 'guestAddress' | 'userAddress'>,
  user: CustomerRecord | null,
): Address | undefined {
  const { guestAddress, userAddress } = cart
  const own = user?.addresses?.[userAddress ?? '']
  return own && guestAddress?.id !== userAddress ? own : guestAddress
}

/** The order is brought to an address. */
export const isBrought = ({ mode }: Pick<Cart, 'mode'>): boolean => mode !== 'Carryout' && mode !== 'Inhouse'

/** Where an order is brought to; nothing for one that its customer fetches, or eats where it is made. */
export function destinationOf(cart: Cart, user: CustomerRecord | null): Address | undefined {
  if (!isBrought(cart)) return undefined
  // A caterer is told with the quotation where to go. "takeout" is no address.
  const quote = cart.mode === 'Catering' && cart.catering
  return quote ? user?.addresses?.[quote.deliveryAddress ?? ''] : addressOf(cart, user)
}

/**
 * Whether the delivery zones of its branches say where an order may go, and for what. A carrier goes everywhere. The page
 * asks `hasZones` of the branches.
 */
export const countsZones = ({ options, isShop }: Pick<Delivery, 'options' | 'isShop'>): boolean =>
  !isShop || isOn(options.shipping?.useDeliveryZones)

/** The branch that delivers to an address, as far as the server has found one. */
export const serverOf = (address?: Address): string | undefined =>
  address?.branch?.uid || address?.geo_branchID || undefined

const zoneOf = (address?: Address): string | undefined => address?.branch?.zone || address?.zone?.zone || undefined

/** Merchants redraw their zones: the one that an address or a search has found may be no more. */
const hasZone = (branch: BranchRecord | undefined, zone: string): boolean =>
  !branch?.configs || Object.hasOwn(branch.configs.zones ?? {}, zone)

/** Whether the branch of an order delivers to its address. An address that nobody has looked up yet stands in no one's way. */
export function isServed({ cart, branch, address, ...site }: Delivery): boolean {
  if (!address || !countsZones(site)) return true
  const [server, zone] = [serverOf(address), zoneOf(address)]
  if (server && server !== cart.branch) return false
  return zone ? hasZone(branch, zone) : Boolean(server || !address.lastgeocoderesult)
}

/** The zone in which an order is delivered: that of its address, else the one that was found with the branch. */
export function zoneFor(delivery: Delivery): string | null {
  const { cart, branch, address } = delivery
  const zone = (countsZones(delivery) && zoneOf(address)) || cart.zoneid
  return zone && isServed(delivery) && hasZone(branch, zone) ? zone : null
}
