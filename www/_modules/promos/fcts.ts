import type { Cart } from '../../core/records'
import type {
  PromoContext,
  PromoDispatch,
  PromoNotes,
  PromoRecord,
  PromoSite,
  PromoType,
  WorkingPromo,
} from './protocol'
import { withdraw, writersFor } from './rules/apply'
import { isAvailable } from './rules/availability'
import { discount, freeDeliv } from './rules/discount'
import { freeWith } from './rules/freeWith'
import { eligibleItems } from './rules/items'
import { checks, isAccepted } from './rules/restrictions'
import { twoForOne } from './rules/twoForOne'
import { xaty } from './rules/xaty'
import { xfory } from './rules/xfory'

/** What each type of promotion gives. */
export const types: Record<PromoType, (dispatch: PromoDispatch, site: PromoSite) => void> = {
  discount,
  freeDeliv,
  freeWith,
  twoForOne,
  xaty,
  xfory,
}

const noNotes = (): PromoNotes => ({
  eligibleProducts: {},
  eligibleProductsByPromo: {},
  promosblock: {},
  usersblock: {},
})

/** What an order is judged by; only the records and the clock have to be given. */
export const siteOf = (
  records: Pick<PromoSite, 'promos' | 'categories' | 'products' | 'now' | 'clock'> & Partial<PromoSite>,
): PromoSite => ({
  siteID: '',
  user: {},
  notes: noNotes(),
  apply: writersFor(() => records.promos),
  log() {},
  ...records,
})

/** The promotions that are still to give something to an order. */
export type PromosToGive = Pick<PromoDispatch, 'availablePromos' | 'order'>

/** How promotions are judged and what they give. The page asks members of its module, which merchants may have replaced. */
interface Rules {
  isUsable(context: PromoContext): boolean
  give(promos: PromosToGive): void
}
const rulesOf = (site: PromoSite): Rules => ({
  isUsable: (context) =>
    isAvailable(context.promo, context.order.mode, site) &&
    isAccepted(context, (name) => checks[name](context, site), site.log),
  give: (promos) => givePromos(promos, site, (dispatch) => types[dispatch.promo.data.type](dispatch, site)),
})

/**
 * Works out which promotions an order earns and writes them onto its items, its customers and the order. The order has to be
 * calculated before, and once more afterwards, for the discounts to count.
 */
export function applyPromotions(order: Cart, site: PromoSite, { isUsable, give } = rulesOf(site)): void {
  clearPromotions(order, site)
  // Of those that it may use, the ones that cover something, with the items that they cover.
  const availablePromos = usablePromos(order, site, isUsable).filter((promo) => {
    site.notes.eligibleProducts[promo.id] ??= []
    promo.infos = eligibleItems(promo.data, promo.data.infos, site)
    return Object.keys(promo.infos).length
  })
  give({ availablePromos, order })
}

/** Removes what an earlier pass has written, and makes sure that each item tells its place and its category. */
function clearPromotions(order: Cart, { notes, products, user }: PromoSite): void {
  const id = user.id ?? ''
  Object.assign(notes, { eligibleProducts: {}, eligibleProductsByPromo: {} })
  notes.promosblock[id] = []
  notes.usersblock[id] = []
  Object.assign(order, { cartBlocksBtns: false, discount: 0, promos: {} })
  for (const [crow, customer] of order.customers.entries()) {
    Object.assign(customer, { discount: 0, promos: {}, items: customer.items ?? [] })
    for (const [irow, item] of customer.items.entries()) {
      if (!item) continue
      const product = products[item.id]
      // The product may have moved to another category since the line was made.
      if (typeof product === 'object') item.divisionid = product.divisionid || item.divisionid
      Object.assign(item, { crow, irow, promo: {} })
    }
  }
}

/** The promotions that the order may use, by their rank. */
function usablePromos(order: Cart, site: PromoSite, isUsable: Rules['isUsable']): WorkingPromo[] {
  const { categories, user, siteID } = site
  const accepted: WorkingPromo[] = []
  const ranked = Object.values(site.promos)
    .filter((promo) => promo?.data?.enabled === 'true')
    .sort((one, other) => one.indexer - other.indexer)
  for (const promo of ranked)
    attempt(promo, order, site, () => {
      const { data } = promo
      if (isUsable({ promo: data, categories, user, order, userPromos: {}, siteID, branchid: order.branch }))
        accepted.push({ ...promo, data: { ...data }, infos: {} })
    })
  return accepted
}

/** Lets one promotion after the other write what it gives; the list becomes empty on the way. */
export function givePromos(
  { availablePromos, order }: PromosToGive,
  site: PromoSite,
  give: (dispatch: PromoDispatch) => void,
): void {
  for (let [promo] = availablePromos; promo; [promo] = availablePromos) {
    const dispatch = { availablePromos, order, promo, v: false } as const
    attempt(promo, order, site, () => give(dispatch))
    availablePromos.shift()
  }
}

/** Does a step for one promotion. When it fails, that promotion gives nothing and the others go on. */
function attempt({ id, name }: PromoRecord, order: Cart, site: PromoSite, step: () => void): void {
  try {
    step()
  } catch (error) {
    withdraw(order, id)
    site.log('E', [`Promotion ${name} (${id}) failed`, error])
  }
}
