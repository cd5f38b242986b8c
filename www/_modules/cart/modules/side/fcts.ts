import type { DeliveryZone } from '../../../branchs/protocol'

/**
 * A delivery zone as the templates take it. They show a text, "0" included, and no number 0: beside a fee, a minimum or a
 * limit of nothing isn't worth a line.
 */
export function zoneView(zone: DeliveryZone | undefined): DeliveryZone | '' {
  if (!zone) return ''
  const view = structuredClone(zone)
  if (!Number.parseFloat(String(view.fees))) return view
  if (view.min_amount !== undefined) view.min_amount = Number.parseFloat(String(view.min_amount)) || 0
  const free = view.advanced?.free
  if (free?.minAmnt !== undefined) free.minAmnt = Number.parseFloat(String(free.minAmnt)) || 0
  return view
}
