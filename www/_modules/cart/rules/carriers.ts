import type { SiteOptions } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'

/** The carriers that a shop works with. */
export function enabledCarriers({ shipping }: SiteOptions): string[] {
  return Object.entries(shipping?.carriers ?? {}).flatMap(([carrier, { enabled }]) => (isOn(enabled) ? carrier : []))
}
