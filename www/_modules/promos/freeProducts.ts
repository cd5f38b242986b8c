import { vimo } from '../../core/vimo'
import { isLost, isSoldOut, productAt } from '../products/status'
import type { FreeProduct, PromoRecord } from './protocol'

/** The products that a promotion gives to choose from, but for those that are known to be gone. */
export const freeProducts = ({ data }: PromoRecord): FreeProduct[] =>
  (data.options?.products ?? []).filter(({ productid }) => {
    const id = String(productid)
    return !productAt(id) || isLost(id) || (vimo.modules.products._fcts.isAvailable(id) && !isSoldOut(id))
  })
