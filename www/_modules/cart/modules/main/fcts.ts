import type { Cart, CartCustomer } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { calculateTaxes, type Tax, type TaxLine, toNumber } from '../../../../core/rules/money'
import type { AddressRecord } from '../../../account/protocol'
import type { PromoRecord, PromoRestrictions } from '../../../promos/protocol'
import { isSameCode, isTaken } from '../../../promos/rules/apply'

/** Something is known of what somebody is about to eat. */
export function hasNutrition(customers: Pick<CartCustomer, 'nutrition'>[]): boolean {
  return customers.some(({ nutrition }) => Object.values(nutrition ?? {}).some((nutrient) => toNumber(nutrient?.value)))
}

/** The lines of the region's taxes, with what has been worked out so far: another branch may have another region. */
export function taxLines(own: TaxLine[] = [], rates: Tax[] | undefined): TaxLine[] {
  if (!rates) return own
  return calculateTaxes(0, rates).taxes.map((line) => own.find(({ code }) => code === line.code) ?? line)
}

/** The customer's addresses to choose from: the usual one, then the newest first, and none that he has removed. */
export function sortAddresses(addresses: Record<string, AddressRecord> | undefined): AddressRecord[] {
  const rank = ({ isDefault }: AddressRecord): number => Number(isOn(isDefault))
  const added = ({ addedon }: AddressRecord): number => new Date(addedon ?? 0).getTime() || 0
  const own = Object.values(addresses ?? {}).filter(({ deleted }) => !isOn(deleted))
  return own.sort((one, other) => rank(other) - rank(one) || added(other) - added(one))
}

interface CodeView {
  code: string
  id: string
  site: string
  /** The subtotal from which it counts, while the order is below it. */
  from?: number
  /** The order gets nothing by it: its promotion is for other products, ways to order or times. */
  isIdle?: true
}

/** The codes that the customer may enter, and those that he has. */
export function codesView(
  order: Partial<Cart> & Pick<Cart, 'customers'>,
  promos: Record<string, PromoRecord> | undefined,
  site: string,
): {
  hasCodePromos: boolean
  hasValidCodes: boolean
  validatedPromos: CodeView[]
  withdrawnPromos: CodeView[]
} {
  const { code_promo, customers, subtotal } = order
  const isGiven = (id: string): boolean => !!order.promos?.[id]
  // Without a branch nobody knows yet, and a delivery that costs nothing anyway leaves nothing to be noted.
  const isIdle = (id: string): boolean =>
    !!order.branch && !(order.freeDelivery && promos?.[id]?.data?.type === 'freeDeliv')
  const restrictionsOf = (id: string): PromoRestrictions => promos?.[id]?.data?.restrictions ?? {}
  const viewOf = ([id, { code }]: [string, { code: string }]): CodeView => {
    const { min_amount: minimum, promo_code } = restrictionsOf(id)
    const most = Math.max(0, ...customers.map((customer) => toNumber(customer.subtotal)))
    const reached = minimum?.applyOn === 'customer' ? most : toNumber(subtotal)
    const limits = [minimum?.applyOn === 'cart' || minimum?.applyOn === 'customer' ? minimum.value : 0]
    const own = promo_code?.codes?.find(({ value }) => isSameCode(value, code))
    if (toNumber(own?.discount) > 0) limits.push(own?.minamnt)
    const from = Math.max(...limits.map(toNumber))
    return { code, id, site, ...(!isGiven(id) && (from > reached ? { from } : isIdle(id) && { isIdle: true })) }
  }
  const entered = Object.entries(code_promo ?? {}).filter(([, { validated }]) => validated === 'true')
  const isValid = ([id, { code }]: (typeof entered)[0]): boolean => {
    const { promo_code } = restrictionsOf(id)
    return promo_code?.enabled === 'true' && isTaken(promo_code, code)
  }
  const validatedPromos = entered.filter(isValid).map(viewOf)
  return {
    hasCodePromos: Object.keys(promos ?? {}).some((id) => restrictionsOf(id).promo_code?.enabled === 'true'),
    validatedPromos,
    /** The merchant takes them no more. */
    withdrawnPromos: entered.filter((one) => !isValid(one)).map(viewOf),
    hasValidCodes: validatedPromos.length > 0,
  }
}
