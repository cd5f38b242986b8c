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

test.each([
  ['goes to an address that was just made', () => $('#addAddressModal').modal('hide'), 1],
  ['of whoever is there next stays where it was when its customer has signed out', forgetCustomer, 0],
])('the order %s', async (_, leave, times) => {
  openPage()
  const goThere = vi.fn()
  const modules = { cart: { save: vi.fn(), side: { selectedAddress: vi.fn() }, selectAddress: { goThere } } }
  Object.assign(vimo.modules, modules)
  Object.assign(vimo, { scrollTo: vi.fn(), functions: { ...vimo.functions, geoLocation: { getPosition: vi.fn() } } })
  vimo.cfg.user = { geoip: null } as never
  vimo.datas.user = { id: 'u', type: 'user', phone: '4185550100', addresses: {} }
  const place = { id: 'a', lastgeocoderesult: 'SUCCESS', geo_branchID: 'b', branch: { uid: 'b', zone: 'z' } }
  vimo._emit = ({ cback, datas }: EventMessage) => {
    const { address } = datas as { address: AddressRecord }
    ;(cback as (answer: AddressRecord) => void)({ ...address, ...place })
    return true
  }
  init()
  const form = $<HTMLFormElement>('#addAddressForm')
  const typed = { stnumber: '1', street: 'Rachel', city: 'Montréal', zipcode: 'H2J 2J5', usePhone: 'home' }
  for (const [name, value] of Object.entries(typed)) form.find(`[name="address.${name}"]`).val(value)
  form[0]!.requestSubmit()
  await comes(() => expect(vimo.datas.user!.addresses).toHaveProperty('a'))
  // The customer's other tabs hear of it.
  expect(vimo.storage.getItem('vimo.demo.account.changedAt')).toBeTruthy()
  leave()
  await comes(() => expect($('#addAddressModal')).toHaveLength(0))
  expect(goThere).toHaveBeenCalledTimes(times)
})
