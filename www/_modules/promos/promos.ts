import { $ } from '../../core/dom'
import { fetchAfterwards } from '../../core/firstScreen'
import { isLate, type Late, later } from '../../core/late'
import { mend } from '../../core/mend'
import { byId } from '../../core/merge'
import { fetchPart } from '../../core/parts'
import type { Cart, CategoryRecord, ProductRecord } from '../../core/records'
import { routed } from '../../core/routed'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import type { EngineMembers, PassMembers, TypeModule } from './engine'
import type { PageMembers } from './page'
import type { PromoNotes, PromoRecord } from './protocol'
import type { SelectModal } from './selectModal'

/** What works promotions out. */
const engine = (): Promise<typeof import('./engine')> => import('./engine')
fetchAfterwards(engine)

const page = (): Promise<unknown> => import('./page')

/** Asks the engine about an order. When it can't be had, the order stays as it is, and whoever waits goes on. */
function withEngine(done: () => void, use: (loaded: typeof import('./engine')) => void): void {
  void fetchPart(engine).then(use, (error: Error) => {
    vimo.log('E', `Promotions can't be worked out: ${error.message}`)
    done()
  })
}

const isPromo: Late<PassMembers> & { init(order: null, done: (order: Cart) => void): void } = later(
  {
    /** Works out the promotions of the cart and writes them onto it. */
    init(_order: null, done: (order: Cart) => void): void {
      withEngine(
        () => done(vimo.datas.cart),
        ({ requestPass }) => requestPass(done),
      )
    },
  },
  {},
  engine,
)

/** Free products, and the dialog in which they are chosen. */
const freeWith: TypeModule & { selectModal: SelectModal } = later(
  {},
  { selectModal: () => import('./selectModal') },
  engine,
)

/** What the latest pass has noted. */
const notes: PromoNotes = { eligibleProducts: {}, eligibleProductsByPromo: {}, promosblock: {}, usersblock: {} }

const promos = {
  _datas: {
    /** By site id, then by their own. */
    promos: {} as Record<string, Record<string, PromoRecord>>,
    /** The products of the data store, by site id. */
    products: {} as Record<string, Record<string, ProductRecord | 'loading'>>,
    /** The menus of the data store. */
    categories: {} as Record<string, Record<string, CategoryRecord> | 'loading'>,
    ...notes,
  },

  /** Runs once the page knows its site. */
  _init(): void {
    promos._datas.products[vimo.cfg.site.id] = {}
  },

  /** Which end runs the promotions: the client, or "s" for the ordering server. */
  env: 'c',

  _LOG(level: string, entry: unknown): void {
    vimo.log(level, entry)
  },

  routeEvent: routed<'promos'>({
    getPromos(records) {
      const { promos: offers } = promos._datas
      const former = offers[vimo.cfg.site.id] ?? {}
      const present = (offers[vimo.cfg.site.id] = byId(mend(records)))
      // Without its rules nobody can tell what a promotion gives.
      for (const [id, { data }] of Object.entries(present)) if (!data) delete present[id]
      const { categories, promos: whole } = vimo.modules
      // The navigation leads to them as long as there are some.
      if (isFilled(former) !== isFilled(present) && $('.categoriesList').length) categories.display()
      const { offerChanged } = whole
      if (!isLate(offerChanged)) offerChanged(former)
    },
  }),

  freeWith,
  isPromo,
  codePromo: {
    /** Lists the codes that concern an order. */
    check(order: Cart, done: (order: Cart) => void): void {
      withEngine(
        () => done(order),
        ({ requestCodes }) => requestCodes(order, done),
      )
    },
  },
}

vimo.modules.promos = later(promos, { show: page, follow: page, formatForDisplay: page }, engine)
Object.assign(globalThis, { promos })

declare module '../../core/vimo' {
  /** What loads when the promotions are first opened or worked out. */
  interface PromosModules extends EngineMembers, PageMembers {}
  interface Modules {
    promos: typeof promos & Late<PromosModules>
  }
}
