import type { Cart, CustomerRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { mobileOf, numberOf } from '../../fcts'
import type { AddressRecord } from '../../protocol'

export type Addresses = Record<string, AddressRecord>

/** The default address comes first, then those that a branch delivers to, each in the order in which they were made. */
export function inOrder<Address extends AddressRecord>(addresses: Address[]): Address[] {
  const rank = ({ isDefault, branch }: Address): number => (isOn(isDefault) ? 0 : branch ? 1 : 2)
  return [...addresses].sort((one, other) => rank(one) - rank(other))
}

/** Makes one address the default, and no other. */
export function markDefault(addresses: Addresses, id: string): void {
  for (const address of Object.values(addresses)) address.isDefault = address.id === id
}

/** The addresses that can become the default one. */
export const nextDefaults = (addresses: Addresses): AddressRecord[] =>
  Object.values(addresses).filter(({ isDefault, deleted }) => !isOn(isDefault) && !isOn(deleted))

/** What a customer has typed into a search, as an address. Who has taken no suggestion wrote it in one line. */
export function typedAddress({ _full = '', ...search }: NonNullable<Cart['homeSearch']>): AddressRecord | undefined {
  // What he hasn't said is left to the form, which begins with his own country and province.
  const typed: AddressRecord = Object.fromEntries(Object.entries(search).filter(([, value]) => value))
  if (typed.street) return typed
  const [, stnumber = '', street = ''] = /^\s*(\d\S*)?\s*([^,]*)/.exec(_full) ?? []
  return street ? { ...typed, stnumber: typed.stnumber || stnumber, street: street.trim() } : undefined
}

/** The server knows where it is. One that doesn't tell how it has looked for it may have found it all the same. */
export const isLocated = ({ branch, lastgeocoderesult, lat }: AddressRecord): boolean =>
  lastgeocoderesult ? lastgeocoderesult === 'SUCCESS' : !!branch || !!Number(lat)

/** What saving an address has come to: its order can go there, no branch delivers there, or nobody knows the place. */
export type Outcome = 'served' | 'unserved' | 'unknown'

export function outcomeOf({ geo_branchID, lat, lng }: AddressRecord, hasZones: boolean): Outcome {
  if (geo_branchID) return 'served'
  if (!Number(lat) && !Number(lng)) return 'unknown'
  return hasZones ? 'unserved' : 'served'
}

/** The numbers that an address can name. */
export const phoneChoices = ['home', 'mobile', 'phone_work', 'custom'] as const

const ownNumber = { home: 'phone', phone_work: 'phone_work' } as const

/** The customer's number behind a choice; nothing for one that he doesn't have. */
export const numberBehind = (user: CustomerRecord | null, choice: string): string | undefined =>
  (choice === 'mobile' ? mobileOf(user ?? {}) : numberOf(user?.[ownNumber[choice as keyof typeof ownNumber]])) ||
  undefined

/** The choice that stands for the customer's usual number. */
export function usualPhone(user: CustomerRecord | null): string | undefined {
  const choice = { home: 'home', mobile: 'mobile', workPhone: 'phone_work', work: 'phone_work' }[user?.phonetype ?? '']
  return choice && numberBehind(user, choice) ? choice : undefined
}

/** What the address form sends. `google_address` and `useNow` are for the form alone. */
export type AddressFields = AddressRecord & { google_address?: string; useNow?: string }

export interface AddressRequest {
  address: AddressFields
  dataFormatv2: true
  userid: string | false
  isGuest?: true
  _user?: Record<string, string | null>
}

interface Sender {
  user: CustomerRecord | null
  /** Only while a guest orders. */
  guestInfos?: Cart['guestInfos']
  site: string
  language: string
  /** Latitude and longitude, as far as the connection tells them. */
  place?: (number | undefined)[]
}

/** The request that saves an address. A guest has no account from which the server could take his name. */
export function requestFor(address: AddressFields, { user, guestInfos, ...sender }: Sender): AddressRequest {
  const request: AddressRequest = { address, dataFormatv2: true, userid: user?.id ?? false }
  if (!guestInfos) return request
  const { firstname = '', lastname = '', phone, mobile } = guestInfos.signup ?? {}
  return {
    ...request,
    address: { ...address, usePhone: 'home' },
    isGuest: true,
    _user: {
      id: null,
      uid: null,
      email: null,
      password: null,
      name: `${firstname} ${lastname}`,
      firstname,
      lastname,
      phone: phone || null,
      cellphone: mobile || null,
      type: 'guest',
      language: sender.language,
      website_reference: sender.site,
      geo: (sender.place ?? []).join(','),
    },
  }
}
