import { expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import type { SiteOptions } from '../../core/records'
import { vimo } from '../../core/vimo'
import './signin'

test('a guest whom the session names waits for the options to say whether the site takes any', () => {
  const saveNow = vi.fn()
  openSite({
    modules: { cart: { save: vi.fn(), saveNow } },
    datas: { user: { id: 'g', type: 'guest' }, cart: { guest: true } },
  })
  Object.assign(vimo.layout, { nav: { _do: vi.fn() } })
  const check = (enabled: '0' | '1'): void => {
    vimo.datas.options = { menu: { guestCheckout: { enabled } } } as SiteOptions
    vimo.modules.signin.checkGuestRequirements()
  }
  vimo.modules.signin.checkGuestRequirements()
  expect(vimo.datas).toMatchObject({ user: { type: 'guest' }, cart: { guest: true } })
  check('1')
  expect(vimo.datas.cart).toEqual({ guest: true, guest_clicked: true })
  // Another tab that opens by now would take his session for its own.
  expect(saveNow).toHaveBeenCalledOnce()
  check('0')
  expect(vimo.datas).toMatchObject({ user: {}, cart: {} })
  expect(vimo.datas.cart.guest).toBeUndefined()
})
