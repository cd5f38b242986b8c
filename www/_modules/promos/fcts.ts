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

/**
 * Works out which promotions an order earns and writes them onto its items, its customers and the order. The order has to be
 * calculated before, and once more afterwards, for the discounts to count.
 */
export function applyPromotions(order: Cart, site: PromoSite): void {
  clearPromotions(order, site)
  const isUsable = (context: PromoContext): boolean =>
    isAvailable(context.promo, order.mode, site) && isAccepted(context, (name) => checks[name](context, site), site.log)
  const availablePromos = eligiblePromos(acceptedPromos(order, site, isUsable), site)
  givePromos(availablePromos, order, site, (dispatch) => types[dispatch.promo.data.type](dispatch, site))
}

/** Removes what an earlier pass has written, and makes sure that each item tells its place and its category. */
export function clearPromotions(order: Cart, { notes, products, user }: PromoSite): void {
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
      if (typeof product === 'object') item.divisionid ||= product.divisionid
      Object.assign(item, { crow, irow, promo: {} })
    }
  }
}

/** The promotions that the order may use, by their rank. */
export function acceptedPromos(
  order: Cart,
  site: PromoSite,
  isUsable: (context: PromoContext) => boolean,
): WorkingPromo[] {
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

/** Of the accepted promotions, those that cover something, with the items that they cover. */
export function eligiblePromos(accepted: WorkingPromo[], site: PromoSite): WorkingPromo[] {
  return accepted.filter((promo) => {
    site.notes.eligibleProducts[promo.id] ??= []
    promo.infos = eligibleItems(promo.data, promo.data.infos, site)
    return Object.keys(promo.infos).length
  })
}

/** Lets one promotion after the other write what it gives; the list becomes empty on the way. */
export function givePromos(
  availablePromos: WorkingPromo[],
  order: Cart,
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
