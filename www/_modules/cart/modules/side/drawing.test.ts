/*
 * Draws the cart into a bare page and reads the result from the DOM, to see that it follows a new
 * name, another mode and a guest's address. `display` skips a cart that is already there unless
 * the branch or the sharing has changed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/functions/language'
import '../../../../core/layout'
import '../../../../core/time/serverClock'
import '../../../../core/templates/builders'
import '../../../../core/ui/portlets'
import '../../../../core/ui/widgets'
import { vimo } from '../../../../core/vimo'
import '../../../branchs/branchs'
import '../../cart'
import { suggestName } from '../update/view'
import { display } from './drawing'

beforeEach(() => {
  const customers = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
  openSite({
    forms: { bindFields: { all() {} } },
    datas: { branchs: { b: { id: 'b' } }, cart: { branch: 'b', mode: 'Catering', customers } } as never,
  })
  vi.spyOn(vimo.modules.cart, 'update').mockReturnValue()
  document.body.innerHTML = '<aside id="Pane-Sidebar"></aside>'
})

test('the cart beside the menu names whoever has signed in since it was drawn', () => {
  display()
  const name = (): string => $('#Pane-Sidebar .customerName').text()
  expect(name()).not.toContain('Zoé')
  // The name is stored with an HTML entity, and has to be read as a plain letter rather than as
  // its code.
  vimo.datas.user = { id: 'u', firstname: 'Zo&#233;' }
  suggestName()
  expect(name()).toBe('Zoé')
})

test('whoever turns from a catering to another way to order can add people beside the menu', () => {
  const ways = (): number => $('#Pane-Sidebar .addCustomer').length
  display()
  expect(ways()).toBe(0)
  // Catering is never shared, so the mode turns the frame from 'b false' into 'b true', and the
  // next call draws without being forced.
  vimo.datas.cart.mode = 'Carryout'
  display()
  expect(ways()).toBe(1)
})

test('a guest reads where his order is delivered, and nothing of it once he picks it up', async () => {
  const address = { street: 'Rue Fabre', city: 'Montréal' }
  Object.assign(vimo.datas.cart, { mode: 'Delivery', guest_clicked: true, guestAddress: address })
  vimo.datas.user = { type: 'guest' }
  display()
  const shown = (): string => $('.selectedAddressWrapper').text().trim()
  // The address isn't expected to be there as soon as `display` returns, hence the waiting.
  await vi.waitFor(() => expect(shown()).toContain('Rue Fabre'))
  vimo.modules.cart.mode.set('Carryout')
  await vi.waitFor(() => expect(shown()).toBe(''))
})
