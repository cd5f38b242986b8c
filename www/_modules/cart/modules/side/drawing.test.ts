import { expect, test, vi } from 'vitest'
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
import { display } from './drawing'

test('whoever turns from a catering to another way to order can add people beside the menu', () => {
  openSite({
    forms: { bindFields: { all() {} } },
    datas: { branchs: { b: { id: 'b' } }, cart: { branch: 'b', mode: 'Catering', customers: [] } } as never,
  })
  vi.spyOn(vimo.modules.cart, 'update').mockReturnValue()
  document.body.innerHTML = '<aside id="Pane-Sidebar"></aside>'
  const ways = (): number => $('#Pane-Sidebar .addCustomer').length
  display()
  expect(ways()).toBe(0)
  vimo.datas.cart.mode = 'Carryout'
  display()
  expect(ways()).toBe(1)
})
