import { routed } from '../../core/routed'
import { vimo } from '../../core/vimo'
import type { PromoRecord } from './protocol'

const promos = {
  _datas: {
    /** By site id, then by their own. */
    promos: {} as Record<string, Record<string, PromoRecord>>,
    /** The products that the promotions concern, in the same way. */
    products: {} as Record<string, Record<string, unknown>>,
  },

  routeEvent: routed<'promos'>({
    getPromos(records = {}) {
      promos._datas.promos[vimo.cfg.site.id] = records
    },
  }),
}

vimo.modules.promos = promos

declare module '../../core/vimo' {
  /** What loads when the promotions are first opened. */
  interface PromosModules {
    /** The page of the promotions, or of one of them. */
    show?(id?: string): void
  }
  interface Modules {
    promos: typeof promos & PromosModules
  }
}
