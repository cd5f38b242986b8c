import { asTyped } from '../../../../core/functions/strings'
import type { AddressRecord } from '../../../account/protocol'

/** An address as the lists of a quotation name it: the server writes accents as character references. */
export function addressView(address: AddressRecord): AddressRecord {
  const { alias = '', city = '', street = '' } = address
  return {
    ...address,
    alias: asTyped(alias),
    city: asTyped(city),
    street: asTyped(street),
  }
}
