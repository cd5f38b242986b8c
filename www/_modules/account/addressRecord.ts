import { readTexts } from '../../core/branchs'
import type { AddressRecord } from './protocol'

const optional = ['apartment', 'apt', 'near', 'note'] as const

/**
 * Reads an address as people write it, in place. Some hold the word "undefined" where there is no text, and older ones the
 * apartment under another name.
 */
export function readAddress(address: AddressRecord): void {
  readTexts(address)
  for (const field of optional) if (address[field] === 'undefined') address[field] = ''
  if (!address.apartment && address.apt) address.apartment = address.apt
}
