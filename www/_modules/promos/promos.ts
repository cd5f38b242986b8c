import type { CategoryRecord, ProductRecord } from '../../core/records'
import { routed } from '../../core/routed'
import { vimo } from '../../core/vimo'
import { noNotes, types } from './fcts'
import { codePromo, isPromo, site } from './pass'
import type { PromoContext, PromoDispatch, PromoRecord, PromoType } from './protocol'
import { writersFor } from './rules/apply'
import { freePairs } from './rules/twoForOne'

interface TypeModule {
  /** Writes what a promotion of the type gives, and answers with what it was handed. */
  promo(dispatch: PromoDispatch, done: (dispatch: PromoDispatch) => void): void
}

const typeModule = (type: PromoType): TypeModule => ({
  promo(dispatch, done) {
    types[type](dispatch, site)
    done(dispatch)
  },
})

const promos = {
  _datas: {
    /** By site id, then by their own. */
    promos: {} as Record<string, Record<string, PromoRecord>>,
    /** The products of the data store, by site id. */
    products: {} as Record<string, Record<string, ProductRecord | 'loading'>>,
    /** The menus of the data store. */
    categories: {} as Record<string, Record<string, CategoryRecord> | 'loading'>,
    ...noNotes(),
  },

  routeEvent: routed<'promos'>({
    getPromos(records) {
      promos._datas.promos[vimo.cfg.site.id] = records ?? {}
    },
  }),

  _LOG(level: string, entry: unknown): void {
    vimo.log(level, entry)
  },

  apply: writersFor(() => site.promos),
  codePromo,
  isPromo,

  discount: typeModule('discount'),
  freeDeliv: typeModule('freeDeliv'),
  freeWith: typeModule('freeWith'),
  twoForOne: {
    ...typeModule('twoForOne'),
    /** Frees the cheaper unit of each pair; answers with the sum of what that saves. */
    check(record: PromoDispatch | PromoContext, done?: (total: number) => void): number {
      const total = freePairs(record, site)
      done?.(total)
      return total
    },
    restrictions: {
      samecategoryonly(context: PromoContext, answer: (accepts: boolean) => void): void {
        answer(vimo.modules.promos.twoForOne.check(context) > 0)
      },
    },
  },
  xaty: typeModule('xaty'),
  xfory: typeModule('xfory'),
}

vimo.modules.promos = promos
Object.assign(globalThis, { promos })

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
