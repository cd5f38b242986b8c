/*
 * Keeps a customer's or guest's addresses and works out which branch delivers to each. An edit
 * merges what was sent into the stored address, and place then derives the coordinates and the
 * branch anew. The customer may replace that branch by another one that reaches him. Removing an
 * address only sets a flag that can be taken back, while deleting drops the entry for good.
 */
import { randomUUID } from 'node:crypto'
import type { AddressRecord } from '../../www/_modules/account/protocol'
import type { Answers, Session } from '../link'
import type { Merchant } from '../merchant'
import { placeOf } from '../merchant/places'
import { ownAccount } from './mine'
import { branchesNear } from './places'
import { guestOf } from './signin'

/** The customer's delivery addresses. */
export function addressAnswers(merchant: Merchant): Answers {
  /** Requests of somebody who isn't signed in find no addresses. */
  const addressesOf = (session: Session): Record<string, AddressRecord> =>
    ownAccount(merchant, session)?.addresses ?? {}

  /** Places an address and finds the branch that delivers there. */
  const place = (address: AddressRecord): AddressRecord => {
    // What was derived from the former place is dropped first; otherwise an address that moves out
    // of reach would keep its old branch and coordinates.
    const { branch, geo_branchID, lat, lng, ...fields } = address
    const point = placeOf(fields as Record<string, string | undefined>)
    if (!point) return { ...fields, lastgeocoderesult: 'ZERO_RESULTS', lat: '0.0', lng: '0.0' }
    // Takes the first branch in the list that has the address in its zone. If there is none, the
    // address is still saved with its coordinates, but without a branch.
    const serving = branchesNear(merchant, point).find(({ status }) => status === 'in_zone')
    return {
      ...fields,
      lastgeocoderesult: 'SUCCESS',
      lat: point.lat.toFixed(4),
      lng: point.lng.toFixed(4),
      ...(serving && { geo_branchID: serving.id, branch: { uid: serving.id, zone: serving.zoneid } }),
    }
  }

  return {
    'account/editAddress': ({ address, cbackid, isGuest, _user }, { session }) => {
      const account = isGuest ? guestOf(merchant, session) : ownAccount(merchant, session)
      if (!account) return undefined
      if (isGuest) Object.assign(account.record, { firstname: _user?.firstname, lastname: _user?.lastname })
      const { google_address, useNow, ...fields } = address
      const present = account.addresses[address.id ?? '']
      // The order of the spreads matters: stored fields come first and sent ones override them, so
      // a partial edit keeps the rest. A missing or empty id gets a fresh UUID and thus makes a
      // new entry.
      const saved = place({ ...present, ...fields, id: address.id || randomUUID(), userid: account.record.id })
      // At most one address stays the default: the others lose the mark before this one is stored.
      // String() lets the number 1 count like "1".
      if (String(saved.isDefault) === '1') for (const other of Object.values(account.addresses)) other.isDefault = '0'
      account.addresses[saved.id!] = { ...saved, deleted: '0' }
      return { ...saved, deleted: '0', ...(cbackid && { cbackid }) }
    },
    // Several branches may deliver there: the customer has chosen one of them.
    'account/saveBranchToAddress': ({ branch, address: id }, { session }) => {
      const address = addressesOf(session)[id]
      const point = address && placeOf(address as Record<string, string | undefined>)
      // The choice is checked against the zones again; a branch that doesn't reach the address
      // leaves the stored one as it was.
      const served = point && branchesNear(merchant, point).find((one) => one.id === branch && one.status === 'in_zone')
      if (served) Object.assign(address, { geo_branchID: branch, branch: { uid: branch, zone: served.zoneid } })
      return undefined
    },
    'account/removeAddress': (id, { session }) => void Object.assign(addressesOf(session)[id] ?? {}, { deleted: '1' }),
    'account/undoRemove': (id, { session }) => void Object.assign(addressesOf(session)[id] ?? {}, { deleted: '0' }),
    'account/deleteAddress': (id, { session, push }) => {
      delete addressesOf(session)[id]
      push('account/deleteAddress', undefined)
      return undefined
    },
    'account/defaultAddress': ({ id }, { session }) => {
      // One pass sets the chosen address and clears the others, so an id that matches none leaves
      // no default at all.
      for (const address of Object.values(addressesOf(session))) address.isDefault = address.id === id ? '1' : '0'
      return undefined
    },
  }
}
