import type { ProductRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { unitsOf } from './stock'

// What becomes of a line when there are fewer units than it holds.

/** The customer chooses as many extras as units, as with a box of six: with fewer units, some would be left over. */
export const isCombo = (product: ProductRecord | undefined): boolean => isOn(product?.extras?.partyCombo?.enabled)

/** Whether somebody can have just the units that there are: not of a box, nor below the number by which it is sold. */
export const canShrink = (product: ProductRecord | undefined, units: number): boolean =>
  !isCombo(product) && units >= unitsOf(product?.minQty)
