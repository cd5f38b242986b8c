import type { BranchRecord } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'

/** The branch takes tips. A shop's customers are asked for none. */
export const takesTips = (branch: BranchRecord | undefined, isShop: boolean): boolean =>
  !isShop && isOn(branch?.configs?.pos?.invoice?.options?.tip)
