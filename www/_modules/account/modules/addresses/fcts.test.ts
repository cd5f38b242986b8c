/*
 * Checks the rules for addresses that need neither page nor server: their order and default mark,
 * whether a place is known and served, the request that saves one, and the reading of a typed
 * line. Plain records go in and results are compared, so no setup is needed.
 */
import { expect, test } from 'vitest'
import type { AddressRecord } from '../../protocol'
import { inOrder, isLocated, markDefault, nextDefaults, outcomeOf, requestFor, typedAddress, usualPhone } from './fcts'

const branch = { uid: 'b' }

test('the default address comes first, then those that are served; whatever writes the mark', () => {
  // The marks mix text and booleans on purpose. The ranks are 2, 1, 0, 1, and the stable sort
  // keeps the two served ones in their order.
  const list: AddressRecord[] = [
    { id: 'far', isDefault: '0' },
    { id: 'served', isDefault: false, branch },
    { id: 'default', isDefault: '1' },
    { id: 'also served', branch },
  ]
  expect(inOrder(list).map(({ id }) => id)).toEqual(['default', 'served', 'also served', 'far'])
  const addresses = Object.fromEntries(list.map((address) => [address.id!, address]))
  addresses.far!.deleted = '1'
  expect(nextDefaults(addresses).map(({ id }) => id)).toEqual(['served', 'also served'])
  // `markDefault` changes the records themselves, which `list` shares with `addresses`, so the
  // next line sees the new mark.
  markDefault(addresses, 'served')
  expect(inOrder(list)[0]).toMatchObject({ id: 'served', isDefault: true })
  expect(nextDefaults(addresses).map(({ id }) => id)).toEqual(['default', 'also served'])
})

// Coordinates of 0.0 count as no place at all, because `Number` makes them 0.
test.each<[string, AddressRecord]>([
  ['served', { geo_branchID: 'b', lat: '45.5', lng: '-73.5' }],
  ['unserved', { lat: '45.5', lng: '-73.5' }],
  ['unknown', { lat: '0.0', lng: '0.0' }],
  ['unknown', {}],
])('an address is %s: %j', (outcome, address) => {
  expect(outcomeOf(address, true)).toBe(outcome)
  // A carrier finds every place that there is.
  expect(outcomeOf(address, false)).toBe(outcome === 'unserved' ? 'served' : outcome)
})

// A geocoding result, where there is one, outweighs branch and coordinates.
test.each<[string, AddressRecord, boolean]>([
  ['that was found', { lastgeocoderesult: 'SUCCESS' }, true],
  [
    'that was not found, though its text names a branch',
    { lastgeocoderesult: 'ZERO_RESULTS', branch: { uid: 'b' } },
    false,
  ],
  ['of which only its branch is told', { branch: { uid: 'b' } }, true],
  ['of which only its place is told', { lat: '45.5', lng: '-73.6' }, true],
  ['of which nothing is told', { lat: '0.0', lng: '0.0' }, false],
])('an address %s', (_name, address, expected) => {
  expect(isLocated(address)).toBe(expected)
})

test('a guest sends who he is, and always the one number that he has given', () => {
  const sender = { site: 's', language: 'fr_CA', place: [45.5, -73.5] }
  const address = { id: '', usePhone: 'custom' }
  expect(requestFor(address, { ...sender, user: { id: 'u' } })).toEqual({ address, dataFormatv2: true, userid: 'u' })
  const signup = { firstname: 'Zoé', lastname: 'Roy', phone: '5145550188' }
  // The empty user has no id, so `userid` is false, and `custom` gives way to `home`. The missing
  // mobile number becomes null.
  expect(requestFor(address, { ...sender, user: {}, guestInfos: { signup } })).toMatchObject({
    address: { usePhone: 'home' },
    userid: false,
    isGuest: true,
    _user: { name: 'Zoé Roy', phone: '5145550188', cellphone: null, type: 'guest', geo: '45.5,-73.5' },
  })
})

test('the usual number can be chosen only where the customer has it', () => {
  expect(usualPhone({ phonetype: 'workPhone', phone_work: '1' })).toBe('phone_work')
  expect(usualPhone({ phonetype: 'mobile', phone: '1' })).toBeUndefined()
  expect(usualPhone({ phone: '1' })).toBeUndefined()
  // Older records name it otherwise.
  expect(usualPhone({ phonetype: 'mobile', cellulaire: '1' })).toBe('mobile')
})

test('a line that was typed into a search becomes an address', () => {
  // The pattern takes 1450 as the number and the text up to the comma as the street, so the city
  // is dropped. Empty country and state must be absent, not undefined, which `toStrictEqual` tells
  // apart.
  const search = { _full: '1450 rue Rachel Est, Montréal', zipcode: 'H2J 2J5', country: '', state: '' }
  expect(typedAddress(search)).toStrictEqual({
    zipcode: 'H2J 2J5',
    stnumber: '1450',
    street: 'rue Rachel Est',
  })
  // A street that is given wins, and `_full` isn't read.
  expect(typedAddress({ _full: 'x', street: 'Rue Rachel', stnumber: '2' })).toEqual({
    street: 'Rue Rachel',
    stnumber: '2',
  })
  // A postal code without a street makes no address.
  expect(typedAddress({ _full: '', zipcode: 'H2J 2J5' })).toBeUndefined()
})
