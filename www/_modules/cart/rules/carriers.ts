import type { Cart, SiteOptions } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toNumber } from '../../../core/rules/money'
import type { ShippingSelection } from '../protocol'

/** The carriers that a shop works with. */
export function enabledCarriers({ shipping }: SiteOptions): string[] {
  return Object.entries(shipping?.carriers ?? {}).flatMap(([carrier, { enabled }]) => (isOn(enabled) ? carrier : []))
}

/**
 * How the parcel of an order travels, as its customer has chosen: carrier, service and expected days. Carrier and service
 * have their names in the texts, at `shipping.carriers` + carrier and there at `services` + service.
 */
export function chosenService({
  mode,
  shipping,
}: Partial<Pick<Cart, 'mode' | 'shipping'>>): ShippingSelection | undefined {
  const { selection } = shipping ?? {}
  return mode === 'Delivery' && toNumber(selection?.price) ? selection : undefined
}
