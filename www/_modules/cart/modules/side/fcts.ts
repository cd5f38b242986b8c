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

/** The letters on the keys of a telephone, from "a" on. */
const keys = '22233344455566677778889999'

/** The digits that a telephone dials: "1-800-PIZZA-99" has letters for some. An extension can't be dialled along. */
export const dialled = (phone: string): string =>
  phone
    .replace(/\s*(x|ext\.?|poste|#)\s*\d+\s*$/i, '')
    .replace(/[a-z]/gi, (letter) => keys[letter.toLowerCase().charCodeAt(0) - 97]!)
    .replace(/\D/g, '')
