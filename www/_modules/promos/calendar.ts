import { nowAt } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import type { PromoSite } from './protocol'
import { isOnOffer } from './rules/availability'

/** Promotions follow the server's clock and the calendar of the branch, on both ends of the link. */
export const calendar: Pick<PromoSite, 'now' | 'clock'> = {
  get now() {
    return vimo.Date.get()
  },
  clock: (at) => nowAt(vimo.datas.branchs[vimo.datas.cart.branch ?? ''], at),
}

/** The promotions that run now where and how the customer orders. */
export function runningPromos(): string[] {
  const promos = Object.values(vimo.modules.promos._datas.promos[vimo.cfg.site.id] ?? {})
  return promos.filter((promo) => isOnOffer(promo, vimo.datas.cart, calendar)).map(({ id }) => id)
}
