import { asTyped } from '../../core/functions/strings'
import type { AddressRecord } from './protocol'

/** An address as its customer has typed it: the server writes accents and signs as character references. */
export function readAddress<Address extends AddressRecord>(address: Address): Address {
  const typed = { ...address }
  for (const [field, value] of Object.entries(address))
    if (typeof value === 'string') Object.assign(typed, { [field]: asTyped(value) })
  return typed
}
