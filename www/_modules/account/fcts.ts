import type { CustomerRecord, SiteOptions } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { customersParts } from '../../core/rules/ownership'
import type { AddressRecord, Phone } from './protocol'

/** What the branch rules say of a customer. */
interface BranchAccess {
  /** The branches open to his account. */
  available: string[]
  /** He may see the branch of his cart. */
  canView: boolean
}

/** Whether a customer may see the menu and order from it. */
export function canSeeMenu(user: CustomerRecord | null, options: SiteOptions, branches: () => BranchAccess): boolean {
  const { accountRequired, accountsNeedApproval } = options.menu ?? {}
  if (user?.accountStatus === 'disabled') return false
  if (!isOn(accountRequired?.enabled)) return true
  if (user?.type !== 'user') return false
  if (!isOn(accountsNeedApproval?.enabled)) return true
  if (user.accountStatus !== 'active') return false
  const { available, canView } = branches()
  return available.length > 0 || canView
}

/** The fewest characters of a password. */
export const leastPassword = 6

/** A new record of the customer, with what has come before it. */
export function withParts(user: CustomerRecord, former: CustomerRecord | null): CustomerRecord {
  if (!former || former.type === 'guest' || (former.id && former.id !== user.id)) return user
  const known = Object.entries(former).filter(
    ([part, value]) => Object.hasOwn(customersParts, part) && value !== undefined,
  )
  return { ...Object.fromEntries(known), ...user }
}

/** What the customer has at the points of sale of a group of branches, in points or in money. */
export function balanceOf(user: CustomerRecord | null, group: string, kind: 'points' | 'balance'): number {
  return Number(user?.posAccount?.[group]?.[kind]) || 0
}

type Numbers = Pick<CustomerRecord, 'phone' | 'mobile' | 'cellulaire' | 'phone_work' | 'phonetype'>

/** The number to call: the one that the address names, else the customer's choice, else any that he has. */
export function choosePhone(user: Numbers, address?: AddressRecord): Phone | '' {
  const { phone: home, phone_work: work } = user
  const byAddress: Record<string, Phone> = {
    custom: { type: address?.phoneType, number: numberOf(address?.phone) },
    phone_work: { type: 'work', number: numberOf(work) },
    home: { type: 'home', number: numberOf(home) },
    mobile: { type: 'mobile', number: mobileOf(user) },
  }
  const named = byAddress[address?.usePhone ?? '']
  if (named?.number) return named
  const chosen = { workPhone: 'phone_work', work: 'phone_work', mobile: 'mobile', home: 'home' }[user.phonetype ?? '']
  if (chosen) return byAddress[chosen]!
  return [byAddress.home!, byAddress.mobile!].find(({ number }) => number) ?? ''
}

/** The customer's mobile number. Older records have it in a field of another name. */
export const mobileOf = ({ mobile, cellulaire }: Pick<CustomerRecord, 'mobile' | 'cellulaire'>): string | undefined =>
  numberOf(mobile) || numberOf(cellulaire)

/** Older records hold a number as a record of its own, or as the text that such a record once turned into. */
export function numberOf(number: string | Phone | undefined): string {
  const plain = typeof number === 'object' ? number.number : number
  return plain && plain !== '[object Object]' ? plain : ''
}
