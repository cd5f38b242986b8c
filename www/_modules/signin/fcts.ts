import { isOn } from '../../core/rules/flags'
import type { AddressRecord } from '../account/protocol'

/** Letters and digits of a postal code, however it is written. */
export const plainZipcode = (zipcode = ''): string => zipcode.replace(/[^a-z\d]/gi, '')

/** The one address of a customer that has the postal code; nothing when several have. */
export function matchingAddress(addresses: Record<string, AddressRecord> = {}, zipcode?: string): string | undefined {
  const wanted = plainZipcode(zipcode)
  const found = Object.entries(addresses).filter(
    ([, address]) => wanted && !isOn(address.deleted) && plainZipcode(address.zipcode) === wanted,
  )
  return found.length === 1 ? found[0]![0] : undefined
}

/** How hard a password is to guess, from 0 to 100: by its length and by the kinds of signs in it. */
export function passwordStrength(password: string): number {
  const kinds = [/[a-z]/, /[A-Z]/, /\d/, /[^a-zA-Z\d]/].filter((kind) => kind.test(password)).length
  const different = new Set(password).size
  return Math.min(100, different * 2 + Math.max(0, password.length - 6) * 2 + (kinds - 1) * 6)
}
