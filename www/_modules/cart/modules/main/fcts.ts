import type { Cart, CartCustomer } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { type Amount, calculateTaxes, type Tax, type TaxLine, toFixed, toNumber } from '../../../../core/rules/money'
import type { AddressRecord } from '../../../account/protocol'
import type { PromoRecord } from '../../../promos/protocol'

/** Each customer's equal part of what the delivery costs. */
export function deliveryShare({ customers, deliveryFees }: Pick<Cart, 'customers' | 'deliveryFees'>): Amount {
  const fees = toNumber(deliveryFees)
  return fees && toFixed(fees / (customers.length || 1), 2)
}

/** Something is known of what somebody is about to eat. */
export function hasNutrition(customers: Pick<CartCustomer, 'nutrition'>[]): boolean {
  return customers.some(({ nutrition }) => Object.values(nutrition ?? {}).some((nutrient) => toNumber(nutrient?.value)))
}

/** The lines of the region's taxes, with what has been worked out so far: another branch may have another region. */
export function taxLines(own: TaxLine[] = [], rates: Tax[] | undefined): TaxLine[] {
  if (!rates) return own
  return calculateTaxes(0, rates).taxes.map((line) => own.find(({ code }) => code === line.code) ?? line)
}

/** The customer's addresses to choose from: the usual one, then the newest first. */
export function sortAddresses(addresses: Record<string, AddressRecord> | undefined): AddressRecord[] {
  const rank = ({ isDefault }: AddressRecord): number => Number(isOn(isDefault))
  const added = ({ addedon }: AddressRecord): number => new Date(addedon ?? 0).getTime() || 0
  return Object.values(addresses ?? {}).sort((one, other) => rank(other) - rank(one) || added(other) - added(one))
}

/** The codes that the customer may enter, and those that he has. */
export function codesView(
  codes: Cart['code_promo'],
  promos: Record<string, PromoRecord> | undefined,
  site: string,
): { hasCodePromos: boolean; hasValidCodes: boolean; validatedPromos: { code: string; id: string; site: string }[] } {
  const validatedPromos = Object.entries(codes ?? {})
    .filter(([, { validated }]) => validated === 'true')
    .map(([id, { code }]) => ({ code, id, site }))
  return {
    hasCodePromos: Object.values(promos ?? {}).some(({ data }) => data?.restrictions?.promo_code?.enabled === 'true'),
    validatedPromos,
    hasValidCodes: validatedPromos.length > 0,
  }
}
