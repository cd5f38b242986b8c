import type { SiteOptions } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'

/**
 * Whether the delivery zones of its branches say where an order may go, and for what. A carrier goes everywhere. The page
 * asks `hasZones` of the branches.
 */
export const countsZones = ({ options, isShop }: { options: SiteOptions; isShop: boolean }): boolean =>
  !isShop || isOn(options.shipping?.useDeliveryZones)

/** The carriers that a shop works with. */
export function enabledCarriers({ shipping }: SiteOptions): string[] {
  return Object.entries(shipping?.carriers ?? {}).flatMap(([carrier, { enabled }]) => (isOn(enabled) ? carrier : []))
}
