import { expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { openPart, runsAtOnce } from './parts'
import { vimo } from './vimo'

test('after an update, a dialog whose file is gone brings the new release: between two pages, and never under an order', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const saveNow = vi.fn()
  openSite({ modules: { cart: { saveNow, isEmpty: () => false } }, datas: { cart: {}, sendingOrder: true } })
  vimo.system.systemUpdateCompleted = vi.fn()
  const html = { status: 200, headers: new Headers({ 'content-type': 'text/html' }) }
  vi.stubGlobal('fetch', async () => html)
  await openPart(
    runsAtOnce(() => Promise.reject(new Error('gone'))),
    () => {},
  )
  expect(reload).not.toHaveBeenCalled()
  const changePage = (): boolean => dispatchEvent(new Event('hashchange'))
  changePage()
  Object.assign(vimo.datas, { sendingOrder: false, cart: { guest: true } })
  changePage()
  expect(reload).not.toHaveBeenCalled()
  vimo.datas.cart.guest = false
  // A kiosk keeps no order for the next page.
  vimo.cfg.app.type = 'kiosk'
  changePage()
  expect(reload).not.toHaveBeenCalled()
  vimo.cfg.app.type = undefined
  changePage()
  expect([saveNow, reload].map((step) => step.mock.calls.length)).toEqual([1, 1])
})
