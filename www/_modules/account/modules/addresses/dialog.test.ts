/*
 * Saves addresses through the real dialog and form, and counts how often the order is sent to them
 * by `goThere`. `saveAddress` sets up customer, cart and a server that answers at once, fills in
 * the form and waits for the record; the test then closes the dialog. That order matters, since
 * the dialog decides about the order only on closing, from what was saved last.
 */
import { expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { comes } from '../../../../core/fixture'
import { openPage } from '../../../../core/forms/fixture'
import type { EventMessage } from '../../../../core/protocol'
import '../../../../core/templates/builders'
import '../../../../core/templates/root'
import { vimo } from '../../../../core/vimo'
import '../../account'
import type { AddressRecord } from '../../protocol'
import './addresses'
import { init } from './dialog'

const served = { lastgeocoderesult: 'SUCCESS', geo_branchID: 'b', branch: { uid: 'b', zone: 'z' } }
const goThere = vi.fn()

/** Saves an address in its dialog: the one that is there, or a new one. The server tells where it lies. */
async function saveAddress(place: AddressRecord, own: Record<string, AddressRecord> = {}): Promise<void> {
  openPage()
  goThere.mockClear()
  const modules = { cart: { save: vi.fn(), side: { selectedAddress: vi.fn() }, selectAddress: { goThere } } }
  Object.assign(vimo.modules, modules)
  Object.assign(vimo, { scrollTo: vi.fn(), functions: { ...vimo.functions, geoLocation: { getPosition: vi.fn() } } })
  vimo.cfg.user = { geoip: null } as never
  vimo.datas.user = { id: 'u', type: 'user', phone: '4185550100', addresses: own }
  // For a new address `own.a` is undefined and `Object.assign` copies nothing, so the cart gets no
  // destination here.
  Object.assign(vimo.datas.cart, own.a && { userAddress: 'a', branch: 'b', zoneid: 'z', mode: 'Delivery' })
  // Plays the server: the address comes back with id a, and `place` overrides what was typed.
  vimo._emit = ({ cback, datas }: EventMessage) => {
    const { address } = datas as { address: AddressRecord }
    ;(cback as (answer: AddressRecord) => void)({ ...address, id: 'a', ...place })
    return true
  }
  init(own.a && 'a')
  const form = $<HTMLFormElement>('#addAddressForm')
  const typed = {
    stnumber: '1',
    street: 'Rachel',
    city: 'Montréal',
    zipcode: 'H2J 2J5',
    usePhone: 'home',
    note: 'Bell',
  }
  for (const [name, value] of Object.entries(typed)) form.find(`[name="address.${name}"]`).val(value)
  form[0]!.requestSubmit()
  // The note Bell is only typed, never in `own`, so finding it proves that the answer has arrived.
  await comes(() => expect(vimo.datas.user!.addresses?.a?.note).toBe('Bell'))
}

const close = (): JQuery => $('#addAddressModal').modal('hide')

// Signing out clears the saved address before the dialog closes, which leaves nothing to send the
// order to.
test.each([
  ['goes to an address that was just made', close, 1],
  ['of whoever is there next stays where it was when its customer has signed out', forgetCustomer, 0],
])('the order %s', async (_, leave, times) => {
  await saveAddress(served)
  // The customer's other tabs hear of it.
  expect(vimo.storage.getItem('vimo.demo.account.changedAt')).toBeTruthy()
  leave()
  await comes(() => expect($('#addAddressModal')).toHaveLength(0))
  expect(goThere).toHaveBeenCalledTimes(times)
})

// An existing address is never taken as newly wanted; only losing the cart's branch b, as with
// far, makes the order move.
test.each<[string, AddressRecord, number]>([
  ['stays where he is', { branch: { uid: 'b' } }, 0],
  ['chooses anew where another branch delivers there by now', { branch: { uid: 'far', zone: 'f' } }, 1],
])('who changes the address of his order %s', async (_, place, times) => {
  await saveAddress({ ...served, ...place }, { a: { id: 'a', ...served } })
  close()
  await comes(() => expect($('#addAddressModal')).toHaveLength(0))
  expect(goThere).toHaveBeenCalledTimes(times)
})
