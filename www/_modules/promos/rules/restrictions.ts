import type { Cart, CartItem } from '../../../core/records'
import { toNumber } from '../../../core/rules/money'
import type { Incompatible, PromoContext, PromoRules, PromoSite, PromoType, WorkingPromo } from '../protocol'
import { withdraw } from './apply'
import { isOfferedAt } from './availability'
import { decimal, eligibleItems, idTest, itemsByRow, rowsOf, setsOf, unitsOf } from './items'
import { claimSizes, freePairs, type SizeTally } from './twoForOne'
import { bundleByCategory } from './xfory'

export type CheckName =
  | 'validateCategories'
  | 'firstTime'
  | 'onetimeperaccount'
  | 'onetimeperorder'
  | 'countrequired'
  | 'min_amount'
  | 'max_amount'
  | 'samesizeonly'
  | 'samecategoryonly'
  | 'mustPromo'

/** The number of units by which the products of a promotion have to be ordered if it must be used; 0 without such a rule. */
export function multipleOf({ type, options }: Pick<PromoRules, 'type' | 'options'>): number {
  const multiples: Partial<Record<PromoType, number>> = { twoForOne: 2, xaty: Math.trunc(decimal(options?.qty)) }
  return multiples[type] ?? 0
}

/** What an order is asked for a promotion, in this order. Some questions are answered by trying out what it would give. */
export const checks: Record<CheckName, (context: PromoContext, site: PromoSite) => boolean> = {
  validateCategories({ promo, order }, site) {
    const isNamed = idTest(promo, site)
    return rowsOf(itemsByRow(order)).some(([, items]) => items.some(isNamed))
  },

  firstTime({ promo, order, user }) {
    if (promo.restrictions?.firstorderonly !== 'true') return true
    return !order.guestInfos && Number(user.stats?.orders?.total?.completed ?? 0) === 0
  },

  onetimeperaccount({ promo, user, userPromos }) {
    if (promo.restrictions?.onetimeperaccount !== 'true') return true
    return !user.stats?.usedPromos?.[promo.id] && !userPromos[promo.id]
  },

  /** Only the type "freeWith" follows this restriction, by itself. */
  onetimeperorder: () => true,

  countrequired({ promo, order }, site) {
    if (promo.restrictions?.countrequired !== 'true') return true
    const { qty, values } = promo.options ?? {}
    const items = rowsOf(eligibleItems(promo, itemsByRow(order), site)).flatMap(([, own]) => own)
    const count = unitsOf(items.filter(idTest(promo, site)))
    return (values?.length ? values.map((tier) => tier.qty) : [qty]).some((one) => count % decimal(one) === 0)
  },

  min_amount(context) {
    const least = context.promo.restrictions?.min_amount?.value
    return isAmountRight(context, (subtotal) => subtotal < decimal(least))
  },

  max_amount(context) {
    const most = context.promo.restrictions?.max_amount?.value
    return isAmountRight(context, (subtotal) => subtotal > decimal(most))
  },

  samesizeonly({ promo, order }, site) {
    if (promo.restrictions?.samesizeonly !== 'true') return true
    const items = rowsOf(eligibleItems(promo, promo.infos, site)).flatMap(([, own]) => own)
    const sizes: SizeTally = {}
    for (const set of setsOf(promo, items)) {
      const tally = (sizes[set[0]!.size || ''] ??= { cnt: 0 })
      tally.cnt += unitsOf(set)
    }
    claimSizes(promo, order, sizes, site)
    return true
  },

  samecategoryonly(context, site) {
    const { promo, order } = context
    if (promo.restrictions?.samecategoryonly !== 'true') return true
    withdraw(order, promo.id)
    if (promo.type === 'twoForOne') return freePairs(context, site) > 0
    if (promo.type === 'xfory') bundleByCategory(context, site)
    return true
  },

  mustPromo({ promo, order, user }, site) {
    const { mustPromo, samesizeonly } = promo.restrictions ?? {}
    const multiple = multipleOf(promo)
    // What nobody can fulfil, without a number or without the code, nobody has to.
    if (mustPromo !== 'true' || !(multiple > 0) || !site.apply._checkCode(promo.id, order)) return true
    const isNamed = idTest(promo, site)
    const customers = rowsOf(eligibleItems(promo, promo.infos, site))
      .map(([row, items]) => ({ row, sets: setsOf(promo, items.filter(isNamed)).map(unitsOf).filter(Boolean) }))
      .filter(({ sets }) => sets.length)
    const counts = customers.flatMap(({ sets }) => sets)
    const total = counts.reduce((sum, count) => sum + count, 0)
    const isFitting = (count: number): boolean => count % multiple === 0
    const fits = !total || (samesizeonly === 'true' ? counts.some(isFitting) : isFitting(total))
    if (fits) return true
    const { promosblock, usersblock } = site.notes
    const id = user.id ?? ''
    const rows = customers.map(({ row }) => row)
    promosblock[id] = [...(promosblock[id] ?? []), promo.id]
    usersblock[id] = [...new Set([...(usersblock[id] ?? []), ...rows])]
    site.onMisfit?.(promo, rows, total)
    return false
  },
}

/** Holds a limit against the subtotal of the order, or against those of the customers, of whom only some may stay. */
function isAmountRight({ promo, order }: PromoContext, isOutside: (subtotal: number) => boolean): boolean {
  const level = promo.restrictions?.min_amount?.applyOn
  if (level === 'cart') return !isOutside(toNumber(order.subtotal))
  if (level !== 'customer') return true
  for (const [row] of rowsOf(promo.infos))
    if (isOutside(toNumber(order.customers[row]?.subtotal))) delete promo.infos![row]
  return rowsOf(promo.infos).some(([, items]) => items.length)
}

/** Asks all that a promotion requires. One that declines leaves nothing behind of what it has tried out. */
export function isAccepted(
  { promo, order }: PromoContext,
  ask: (name: CheckName) => boolean,
  log: PromoSite['log'],
): boolean {
  const isHere = isOfferedAt(promo, order.branch)
  promo.infos = isHere ? itemsByRow(order) : {}
  const refusal = isHere ? (Object.keys(checks) as CheckName[]).find((name) => !ask(name)) : 'validateBranch'
  log('D', `${promo.name} : ${refusal ? `${refusal} DECLINED` : 'OK'}.`)
  if (!refusal) return true
  // This restriction is asked last: no other one keeps the customer from using the promotion.
  if (refusal === 'mustPromo') order.cartBlocksBtns = true
  withdraw(order, promo.id)
  return false
}

/** Whether a percentage may be taken off an item that counts in tiers or bundles of other promotions. */
export function isCompatible(
  { order, promo, item }: { order: Cart; promo: WorkingPromo; item: CartItem },
  { promos, notes }: Pick<PromoSite, 'promos' | 'notes'>,
): boolean {
  const { type, options, restrictions } = promo.data
  if (type !== 'discount' || options?.type !== 'pct') return true
  const others = (notes.eligibleProductsByPromo[item.id] ?? []).filter((id) => order.promos?.[id])
  const { types, promos: single } = restrictions?.incompatibleWith ?? {}
  return !others.some((id) => excludes(types, promos[id]?.data.type) || excludes(single, id))
}

function excludes(list: Incompatible | undefined, name = ''): boolean {
  const entry = list?.[name]
  return list?.enabled === 'true' && typeof entry === 'object' && entry.enabled === 'true'
}
