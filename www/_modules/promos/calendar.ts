import { nowAt } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import type { PromoSite } from './protocol'

/** Promotions follow the server's clock and the calendar of the branch, on both ends of the link. */
export const calendar: Pick<PromoSite, 'now' | 'clock'> = {
  get now() {
    return vimo.Date.get()
  },
  clock: (at) => nowAt(vimo.datas.branchs[vimo.datas.cart.branch ?? ''], at),
}
