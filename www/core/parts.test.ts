import { expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { openInRelease, openPart, runsAtOnce } from './parts'
import { vimo } from './vimo'

// After an update, the server has its page in place of a former script.
const html = { status: 200, headers: new Headers({ 'content-type': 'text/html' }) }
vi.stubGlobal('fetch', async () => html)

test('after an update, a dialog whose file is gone brings the new release: between two pages, and never under an order', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const saveNow = vi.fn()
  openSite({ modules: { cart: { saveNow, isEmpty: () => false } }, datas: { cart: {}, sendingOrder: true } })
  vimo.system.systemUpdateCompleted = vi.fn()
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

test('a kiosk whose page is gone with an update has the new release for its next customer', async () => {
  const reload = vi
    .spyOn(location, 'reload')
    .mockClear()
    .mockImplementation(() => {})
  const isEmpty = vi.fn(() => false)
  openSite({ cfg: { app: { type: 'kiosk' } }, modules: { cart: { saveNow() {}, isEmpty } } })
  const listen = vi.spyOn(globalThis, 'addEventListener')
  await openInRelease(() => true)
  expect(reload).not.toHaveBeenCalled()
  isEmpty.mockReturnValue(true)
  const [, changePage] = listen.mock.calls.find(([event]) => event === 'hashchange')!
  ;(changePage as () => void)()
  expect(reload).toHaveBeenCalledOnce()
})
