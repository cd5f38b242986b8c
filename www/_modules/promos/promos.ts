import type { MessageOf } from '../../core/protocol'
import { vimo } from '../../core/vimo'

/** One promotion as the server sends it. */
export interface PromoRecord {
  id?: string
}

declare module '../../core/protocol' {
  interface FromServer {
    /** The site's promotions by id. */
    'promos/getPromos': Record<string, PromoRecord> | undefined
  }
}

export interface PromosModule {
  /** The promotions, and the products that they concern, by site id. */
  _datas: { promos: Record<string, Record<string, PromoRecord>>; products: Record<string, Record<string, unknown>> }
  routeEvent(message: MessageOf<'promos'>): void
}

const promos: PromosModule = {
  _datas: { promos: {}, products: {} },

  routeEvent(message) {
    if (message.action === 'getPromos') promos._datas.promos[vimo.cfg.site.id] = message.datas ?? {}
  },
}

vimo.modules.promos = promos
declare module '../../core/vimo' {
  interface Modules {
    promos: PromosModule
  }
}
