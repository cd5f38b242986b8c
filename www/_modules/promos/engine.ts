import { atHand, isLate, join } from '../../core/late'
import type { Cart, CartItem } from '../../core/records'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { hasZones } from '../branchs/zones'
import { itemsOf } from '../cart/rules/contents'
import { haveCome } from '../products/waiting'
import { calendar } from './calendar'
import { applyPromotions, givePromos, type PromosToGive, types } from './fcts'
import { clearMisfits, tellMisfit } from './mustUse'
import type {
  PromoContext,
  PromoDispatch,
  PromoRecord,
  PromoRules,
  PromoSite,
  PromoType,
  WorkingPromo,
} from './protocol'
import { checkCodes, writersFor } from './rules/apply'
import { isAvailable } from './rules/availability'
import { itemTest, sortByPrice, validIds } from './rules/items'
import { type CheckName, checks, isAccepted, isCompatible } from './rules/restrictions'
import { claimSizes, freePairs, type SizeTally } from './rules/twoForOne'

/** The menu of the cart's branch, by category. */
function menu(): PromoSite['categories'] | undefined {
  const { cart, categories } = vimo.datas
  const records = categories[vimo.modules.categories._branch(cart.branch ?? '')]
  return typeof records === 'object' ? records : undefined
}

/** What the cart is judged by, as it stands at the moment of reading. */
const site: PromoSite = {
  get siteID() {
    return vimo.cfg.site.id
  },
  get promos() {
    return promos._datas.promos[vimo.cfg.site.id] ?? {}
  },
  get categories() {
    return menu() ?? {}
  },
  get products() {
    return vimo.datas.products
  },
  get user() {
    return vimo.datas.user ?? {}
  },
  get now() {
    return calendar.now
  },
  clock: calendar.clock,
  get sendsParcels() {
    return !hasZones()
  },
  get notes() {
    return promos._datas
  },
  get apply() {
    return atHand(promos.apply)
  },
  log: (level, entry) => promos._LOG(level, entry),
  onMisfit: tellMisfit,
}

type Answer = (accepts: boolean) => void
type Question = (context: PromoContext, answer: Answer) => void

/** The first answer counts; whoever has none at once declines. */
function answerTo(ask: Question, context: PromoContext): boolean {
  const answers: boolean[] = []
  ask(context, (accepts) => void answers.push(Boolean(accepts)))
  return answers[0] ?? false
}

const questions = Object.fromEntries(
  Object.entries(checks).map(([name, check]): [string, Question] => [
    name,
    (context, answer) => answer(check(context, site)),
  ]),
) as Record<CheckName, Question>

const verify = {
  /** Answers whether a promotion runs now in the mode of the order. */
  available(context: PromoContext, answer: Answer): void {
    answer(isAvailable(context.promo, context.order.mode, site))
  },

  restrictions: {
    ...questions,

    /** Answers whether the order holds something that a promotion names. With the flag it gives the ids that are named. */
    validateCategories(context: PromoContext | { promo: PromoRules; returnArray: true }, answer?: Answer) {
      if ('returnArray' in context) return verify.restrictions.getValidCategories(context)
      questions.validateCategories(context, answer!)
      return undefined
    },

    /** Answers whether the order fulfils all that a promotion asks for. */
    _init(context: PromoContext, answer: Answer): void {
      const { restrictions } = promos.isPromo.verify
      answer(isAccepted(context, (name) => answerTo(restrictions[name], context), site.log))
    },

    /** The ids of the categories and products that a promotion names. */
    getValidCategories(source: PromoRules | { promo: PromoRules | PromoRecord }): string[] {
      const promo = 'promo' in source ? source.promo : source
      return validIds('data' in promo ? promo.data : promo, site)
    },

    /** Whether a promotion may go on an item beside those that it already counts for. */
    incompatibles: (vars: { order: Cart; promo: WorkingPromo; item: CartItem }): boolean => isCompatible(vars, site),
  },

  product: {
    applyPromoToItem: {
      /** Whether a promotion covers an item. */
      c(promo: PromoRecord, _crow: number, item?: CartItem, answer?: Answer): boolean {
        const isEligible = !!item && itemTest(promo.data, site)(item)
        answer?.(isEligible)
        return isEligible
      },
    },
    /** Claims the free units of each size for a two-for-one promotion. */
    c(ids: string[], sizes: SizeTally, promo: PromoRules, answer: Answer): void {
      const { common } = promos.isPromo.verify.product
      common.sizes({ ids, sizes, promo, order: vimo.datas.cart }, () => answer(true))
    },
    common: {
      sizes(vars: { ids: string[]; sizes: SizeTally; promo: PromoRules; order: Cart }, done: () => void): void {
        claimSizes(vars.promo, vars.order, vars.sizes, site)
        done()
      },
    },
  },

  /** Runs the promotions that are left one after the other. */
  callpromos(promos: PromosToGive, done: () => void): void {
    givePromos(promos, site, (one) => vimo.modules.promos[one.promo.data.type].promo(one, () => {}))
    done()
  },
}

/** The passes asked for, the newest last. Each begins when the one before it has been answered. */
const waiting: ((order: Cart) => void)[] = []

/** Runs a pass over the cart, as soon as its menu and its products are there. */
export function requestPass(done: (order: Cart) => void): void {
  if (waiting.push(done) === 1) nextPass()
}

function nextPass(): void {
  askedMenu = undefined
  // After the limit the pass runs without the records that are still missing.
  if (waiting.length) until(isReady, { every: 100, limit: 30_000 }, runPass, runPass)
}

/** The menu that the pass at hand has asked for. */
let askedMenu: string | undefined

/** Makes sure that the menu of the cart is there: another branch may have been chosen since it was last shown. */
function hasMenu(): boolean {
  const { cart, categories } = vimo.datas
  const { _branch, get } = vimo.modules.categories
  const id = _branch(cart.branch ?? '')
  if (isFilled(menu())) return true
  // A menu may have come and hold no categories.
  if (askedMenu === id) return categories[id] !== 'loading' && !isLate(get)
  askedMenu = id
  if (categories[id] !== 'loading') vimo.modules.categories.get(id)
  return false
}

function isReady(): boolean {
  // Before the menu, so that products and menu are asked for side by side.
  const hasProducts = haveCome(itemsOf(vimo.datas.cart.customers).map(({ id }) => id))
  return hasMenu() && hasProducts
}

/**
 * The customer for whom the last pass was: some promotions are for a first order, which that of a guest never is, or once for
 * each account.
 */
let customer: string | undefined
const customerNow = (): string => `${site.user.id ?? ''}${vimo.datas.cart.guestInfos ? ', a guest' : ''}`
// Signing in leads to another page, and so does a guest who has said who he is.
addEventListener('hashchange', () => {
  if (customer !== undefined && customer !== customerNow()) vimo.modules.cart.reprice()
})

function runPass(): void {
  const { cart } = vimo.datas
  customer = customerNow()
  site.log('D', 'isPromo init')
  safely(() => promote(cart))
  try {
    waiting[0]?.(cart)
  } finally {
    waiting.shift()
    nextPass()
  }
}

function promote(cart: Cart): void {
  const { verify } = promos.isPromo
  clearMisfits()
  applyPromotions(cart, site, {
    isUsable: (context) => answerTo(verify.available, context) && answerTo(verify.restrictions._init, context),
    give: (promos) => verify.callpromos(promos, () => {}),
  })
}

/** Whoever waits for the cart is answered also when something in the records can't be read. */
function safely(step: () => void): void {
  try {
    step()
  } catch (error) {
    site.log('E', ['Promotions failed', error])
  }
}

/** Promotions as they have come, without what has been noted on them since. */
const offerOf = (promos: Record<string, PromoRecord>): string =>
  JSON.stringify(promos, (key, value) => (/^(infos|freeWithNeedSelection)$/.test(key) ? undefined : value))

/**
 * Other promotions have come while the customer looks: what he orders is worked out anew. A link that is found again brings
 * the same ones once more.
 */
function offerChanged(former: Record<string, PromoRecord>): void {
  const isWorkedOut = customer !== undefined
  if (isWorkedOut && offerOf(former) !== offerOf(site.promos)) vimo.modules.cart.reprice()
}

/** Milliseconds for which the promotions may be on their way beside the menu. Later ones have the cart priced anew. */
const patience = 1000

/** Lists the codes that concern an order, as soon as its menu and the promotions are there. */
export function requestCodes(order: Cart, done: (order: Cart) => void): void {
  const run = (): void => {
    site.log('D', 'codePromo check')
    safely(() => checkCodes(order, site))
    done(order)
  }
  const { promos } = vimo.modules.promos._datas
  const { id } = vimo.cfg.site
  const goOn = (): void => {
    // The server sends the promotions unasked, and may send nothing for a merchant without any.
    promos[id] ??= {}
    run()
  }
  until(() => !!menu() && !!promos[id], { every: 100, limit: patience }, run, goOn)
}

export interface TypeModule {
  /** Writes what a promotion of the type gives, and answers with what it was handed. */
  promo(dispatch: PromoDispatch, done: (dispatch: PromoDispatch) => void): void
}
const typeModule = (type: PromoType): TypeModule => ({
  promo(dispatch, done) {
    types[type](dispatch, site)
    done(dispatch)
  },
})

const passMembers = { parse: { sortByPrice }, verify }
const members = {
  apply: writersFor(() => site.promos),
  discount: typeModule('discount'),
  freeDeliv: typeModule('freeDeliv'),
  twoForOne: {
    ...typeModule('twoForOne'),
    /** Frees the cheaper unit of each pair; answers with the sum of what that saves. */
    check(record: PromoDispatch | PromoContext, done?: (total: number) => void): number {
      const total = freePairs(record, site)
      done?.(total)
      return total
    },
    restrictions: {
      samecategoryonly(context: PromoContext, answer: Answer): void {
        answer(atHand(promos.twoForOne).check(context) > 0)
      },
    },
  },
  xaty: typeModule('xaty'),
  xfory: typeModule('xfory'),
  offerChanged,
}
export type PassMembers = typeof passMembers
export type EngineMembers = typeof members
const promos: typeof vimo.modules.promos = join(vimo.modules.promos, members)
join(promos.freeWith, typeModule('freeWith'))
join(promos.isPromo, passMembers)
