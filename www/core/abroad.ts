import type { CustomerRecord } from './records'
import { vimo } from './vimo'

type Address = NonNullable<CustomerRecord['addresses']>[string]

/** State and country of an address, "NY, United States", where those are not the branch's own; nothing at home. */
export function abroad({ country, state }: Pick<Address, 'country' | 'state'>): string {
  const { branchs, cart, countries } = vimo.datas
  const home = branchs[cart.branch ?? '']?.address?.country || 'CA'
  if (!country || country === home) return ''
  return [state, countries?.[country]?.name ?? country].filter(Boolean).join(', ')
}
