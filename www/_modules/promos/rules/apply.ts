import type { Cart, CartItem } from '../../../core/records'
import { toFixed, toNumber } from '../../../core/rules/money'
import type {
  AppliedPromo,
  AppliedType,
  CartCredit,
  Credit,
  FreeProduct,
  PromoRecord,
  PromoRestrictions,
  PromoRules,
  PromoSite,
  PromoWriters,
  WorkingPromo,
} from '../protocol'
import { validIds } from './items'

export const round = (amount: number, decimals = 2): number => Number(toFixed(amount, decimals))

/** The code that the customer has entered for a promotion and that was accepted. */
export function enteredCode({ code_promo }: Cart, id: string): string | false {
  const entry = code_promo?.[id]
  return entry?.validated === 'true' && entry.code
}

/** Letters' case makes no difference; an empty code is none. */
export const isSameCode = (one = '', other = ''): boolean => !!one && one.toUpperCase() === other.toUpperCase()

/** A promotion still takes a code: the merchant may have withdrawn it since it was entered. */
export const isTaken = ({ codes = [] }: NonNullable<PromoRestrictions['promo_code']>, code: string): boolean =>
  codes.some(({ enabled, value }) => enabled === 'true' && isSameCode(value, code))

/** The writers through which every result of a promotion reaches an order. */
export function writersFor(promos: () => Record<string, PromoRecord> | undefined): PromoWriters {
  const apply: PromoWriters = {
    _checkCode(id, order) {
      const restriction = promos()?.[id]?.data.restrictions?.promo_code
      if (restriction?.enabled !== 'true') return true
      const accepted = (order._codes?.[id] ?? []).flatMap(({ validated, value }) => (validated ? value : []))
      return [enteredCode(order, id) || '', ...accepted].some((code) => isTaken(restriction, code))
    },

    item(credit) {
      const { ap, order } = credit
      const item = order.customers[Number(credit.crow ?? credit.cust ?? 0)]?.items?.[credit.item]
      if (!item || !isWorth(credit)) return false
      if (!apply._checkCode(ap.id, order)) {
        if (!item.promo?.id) delete item.promo
        return false
      }
      // An item stays with the promotion that has claimed it first.
      if (item.promo?.id) return false
      const { products = [] } = ap
      item.promo = entryOf({ ...credit, ...ap, posId: ap.data?.posId ?? ap.posId }, !products.length)
      if (products.length === 1) item.freeWithSelection = String(products[0]!.productid)
      return true
    },

    client(credit) {
      const { ap, id, order } = credit
      const customer = order.customers[credit.crow]
      if (!customer || !isWorth(credit) || !apply._checkCode(ap?.id ?? id, order)) return false
      customer.promos ??= {}
      customer.promos[id] = entryOf(credit, !ap?.products?.length)
      return true
    },

    cart(credit) {
      const { id, order } = credit
      if (!isWorth(credit) || !apply._checkCode(id, order)) return false
      order.promos ??= {}
      order.promos[id] = { ...entryOf(credit, !credit.linkedProducts), discount: toNumber(credit.discount) }
      return true
    },
  }
  return apply
}

/**
 * What a promotion takes off a line in all, by the entry of the line. The entry itself, which the server reads, tells the
 * first of several pairs or bundles only, and the whole amount of a promotion that is worth more than the order.
 */
const savings = new WeakMap<object, number>()
export const savingOf = ({ promo }: Pick<CartItem, 'promo'>): number =>
  savings.get(promo ?? {}) ?? toNumber(promo?.discount)

/** Less than a cent saves nothing, and mustn't keep other promotions from an item. */
const isWorth = ({ discount, type }: Credit): boolean => round(toNumber(discount)) > 0 || type === 'freeWith'

function entryOf(credit: Credit & Pick<CartCredit, 'id' | 'name' | 'posId'>, isLinked: boolean): AppliedPromo {
  const { id, name, posId, type, _c, linkedProductPOSName, linkedProductPOSID, linkedProduct } = credit
  const linked = isLinked && (linkedProductPOSName || linkedProductPOSID || linkedProduct)
  return {
    discount: round(toNumber(credit.discount)),
    id,
    name,
    posId,
    type,
    ...(_c && { codePromo: _c }),
    ...(linked && { linkedProduct: linked }),
  }
}

/** The free product of a promotion that leaves no choice. */
type Linked = Pick<Credit, 'linkedProduct' | 'linkedProductPOSID' | 'linkedProductPOSName'>

/** Writes the entries of one promotion, and adds up what it gives each customer. */
export interface Giver {
  item(item: CartItem, discount: number, more?: Linked & { products?: FreeProduct[]; saving?: number }): boolean
  client(crow: number, discount: number, linked?: Linked): boolean
  cart(discount: number): boolean
  /** Counts an amount for the customer of an item. */
  add(item: CartItem, discount: number): void
  /** Gives an amount to an item and counts it, unless another promotion holds the item. */
  share(item: CartItem, discount: number): void
  /** Writes what has been counted for each customer, and returns the sum. */
  settle(): number
}

export function giverOf(
  promo: WorkingPromo | PromoRules,
  order: Cart,
  type: AppliedType,
  { apply, promos }: Pick<PromoSite, 'apply' | 'promos'>,
): Giver {
  const { id, name } = promo
  const posId = ('data' in promo ? promo.data : promo).posId || promos[id]?.posId
  const common = { id, name, posId, order, type, _c: enteredCode(order, id) }
  const sums = new Map<number, number>()
  const shares = new Map<CartItem, number>()
  const lineOf = ({ crow = 0, irow = 0 }: CartItem): CartItem | undefined => order.customers[crow]?.items[irow]
  const give: Giver = {
    item(item, discount, { products, saving, ...linked } = {}) {
      const { crow, irow = 0 } = item
      if (lineOf(item)?.promo?.id) return false
      const ap = { id, name, posId, products }
      const isGiven = apply.item({ ...common, ...linked, ap, crow, item: irow, discount })
      if (isGiven && saving !== undefined) savings.set(lineOf(item)!.promo!, saving)
      return isGiven
    },
    client: (crow, discount, linked) => apply.client({ ...common, ...linked, crow, discount }),
    cart: (discount) => apply.cart({ ...common, discount }),
    add: ({ crow = 0 }, discount) => void sums.set(crow, (sums.get(crow) ?? 0) + discount),
    share(item, discount) {
      give.item(item, discount)
      const line = lineOf(item)
      if (line?.promo?.id === id) {
        // The item may be part of several pairs, or have been claimed for more than it gets.
        const share = (shares.get(line) ?? 0) + discount
        shares.set(line, share)
        savings.set(line.promo, round(share))
      } else if (line?.promo?.id) return
      give.add(item, discount)
    },
    settle() {
      for (const [crow, sum] of sums) give.client(crow, sum)
      return [...sums.values()].reduce((total, sum) => total + sum, 0)
    },
  }
  return give
}

/** Takes back all that a promotion has written into an order. */
export function withdraw(order: Cart, id: string): void {
  delete order.promos?.[id]
  for (const { items, promos } of order.customers) {
    delete promos?.[id]
    for (const item of items ?? []) if (item?.promo?.id === id) item.promo = {}
  }
}

/** Lists the codes of the promotions that concern an order, and marks those by which an item got its promotion. */
export function checkCodes(order: Cart, site: Pick<PromoSite, 'promos' | 'categories' | 'products'>): void {
  const items = order.customers.flatMap((customer) => (customer.items ??= []).filter(Boolean))
  const present = new Set(items.flatMap(({ id, divisionid }) => [id, divisionid]))
  const codes: NonNullable<Cart['_codes']> = {}
  for (const [id, { data }] of Object.entries(site.promos)) {
    const restriction = data.restrictions?.promo_code
    if (restriction?.enabled !== 'true' || !validIds(data, site).some((one) => present.has(one))) continue
    const used = items.flatMap(({ promo }) => (promo?.id === id && promo.codePromo ? promo.codePromo : []))
    codes[id] = (restriction.codes ?? [])
      .filter(({ enabled }) => enabled === 'true')
      .map((code) => ({ ...code, validated: used.some((one) => isSameCode(one, code.value)) }))
  }
  order._codes = codes
}
