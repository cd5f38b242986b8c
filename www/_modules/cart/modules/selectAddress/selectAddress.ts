import { type Late, later } from '../../../../core/late'
import type { SelectAddress } from '../../../../core/vimo'

/** Where the order goes, and which branch makes it: the page on which that is chosen, and what a choice brings along. */
export const selectAddress: Late<SelectAddress> = later({}, {}, () => import('./page'))
