import type { MessageOf } from '../../core/protocol'
import { vimo } from '../../core/vimo'
import type { PromoRecord } from './protocol'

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
