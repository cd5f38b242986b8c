import { vimo } from '../../core/vimo'
import { isLost, isSoldOut, productAt } from '../products/status'
import { calendar } from './calendar'
import type { FreeProduct, PromoRecord } from './protocol'
import { isOnOffer } from './rules/availability'

/** The promotions that run now where and how the customer orders. */
export function runningPromos(): string[] {
  const promos = Object.values(vimo.modules.promos._datas.promos[vimo.cfg.site.id] ?? {})
  return promos.filter((promo) => isOnOffer(promo, vimo.datas.cart, calendar)).map(({ id }) => id)
}

/** The products that a promotion gives to choose from, but for those that are known to be gone. */
export const freeProducts = ({ data }: PromoRecord): FreeProduct[] =>
  (data.options?.products ?? []).filter(({ productid }) => {
    const id = String(productid)
    return !productAt(id) || isLost(id) || (vimo.modules.products._fcts.isAvailable(id) && !isSoldOut(id))
  })
