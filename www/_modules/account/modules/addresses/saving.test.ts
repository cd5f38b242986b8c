/*
 * Saves the same new address twice, with the first answer never arriving, and checks that the
 * second attempt carries the id of the address the server has made meanwhile. Sending and the
 * connection are replaced by mocks, and the fake clock drives the waiting.
 */
import { expect, test, vi } from 'vitest'
import { openPage, put } from '../../../../core/forms/fixture'
import type { EventMessage } from '../../../../core/protocol'
import '../../../../core/templates/root'
import { vimo } from '../../../../core/vimo'
import '../../account'
import type { AddressRecord } from '../../protocol'
import './addresses'
import { save } from './saving'

test('an address whose answer got lost is not made twice', async () => {
  vi.useFakeTimers()
  openPage()
  const sent = vi.fn((_message: EventMessage) => true)
  const renew = vi.fn()
  Object.assign(vimo, { scrollTo: vi.fn(), _emit: sent, socket: { connected: true }, _socket: { renew } })
  Object.assign(vimo.modules, { cart: { side: { selectedAddress: vi.fn() } } })
  vimo.cfg.user = { geoip: null } as never
  const home = { id: 'home', stnumber: '1', zipcode: 'H2J 2J5' }
  vimo.datas.user = { id: 'u', type: 'user', addresses: { home } }
  const form = put('<form><input name="address.id"><div class="addAddressFormResult"></div></form>').find('form')
  const then = vi.fn()
  // Written unlike the stored H2J 2J5, so the comparison has to overlook case and spaces.
  const typed = { id: '', stnumber: '1', street: 'Rachel', zipcode: 'h2j2j5' }
  const tryToSave = async (): Promise<void> => {
    // Not awaited, as no answer comes; the 16 seconds let the wait run out.
    void save(form, { ...typed }, then)
    await vi.advanceTimersByTimeAsync(16_000)
  }
  await tryToSave()
  expect([then.mock.calls.length, renew.mock.calls.length]).toEqual([0, 1])
  // Over the new connection the server tells all that it has.
  const made = { ...home, id: 'made', street: 'Rachel', lastgeocoderesult: 'SUCCESS', geo_branchID: 'b' }
  // home has the same number and postal code but no street, so only made may match.
  vimo.datas.user.addresses = { home, made }
  // Left running, so that the answer can be given before the clock moves on.
  void tryToSave()
  const { cback, datas } = sent.mock.lastCall![0]
  expect(datas).toMatchObject({ address: { id: 'made' } })
  ;(cback as (answer: AddressRecord) => void)(made)
  await vi.advanceTimersByTimeAsync(1)
  expect(then).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'made' }))
  vi.useRealTimers()
})
