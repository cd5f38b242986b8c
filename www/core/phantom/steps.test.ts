import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import { phantom, type Report } from '../phantom'
import { emptyCart } from '../state'
import { vimo } from '../vimo'

const reports: Report[] = []
const show = vi.fn()

beforeEach(() => {
  reports.length = 0
  vi.useFakeTimers()
  vi.stubGlobal('callPhantom', (report: Report) => void reports.push(report))
  openSite({
    vars: { pendingAssets: true },
    datas: { categories: { b1: {} } },
    modules: {
      cart: { empty: vi.fn(), save: vi.fn() },
      categories: { hide: vi.fn() },
      home: { show },
      system: { loadMenuLayout: vi.fn() },
    },
  })
  vimo.defaultcart = emptyCart()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  show.mockClear()
})

const modes = (enabled: string): object => ({ modes: { Delivery: { enabled: 'false' }, Carryout: { enabled } } })
test.each([
  ['disabled branches', { b1: { id: 'b1', enabled: '0', configs: modes('true') } }, false, ''],
  ['branches without a mode', { b1: { id: 'b1', enabled: '1', configs: modes('false') } }, 'b1', ''],
  [
    'a branch that is open',
    { b1: { id: 'b1', enabled: '1' }, b2: { id: 'b2', enabled: 1, configs: modes('true') } },
    'b2',
    'Carryout',
  ],
])('the way to the featured products with %s', async (_name, branchs, branch, mode) => {
  phantom.goTo.featured_products()
  await vi.waitFor(() => expect(reports.at(-1)).toMatchObject({ status: 'pendingAssets' }))
  expect(vimo.datas).toMatchObject({ categories: {}, user: {}, cart: { duetime: 'asap', branch: false, mode: '' } })
  vimo.vars.pendingAssets = false
  await vi.advanceTimersByTimeAsync(1000)
  expect(reports.at(-1)).toMatchObject({ status: 'waiting_for_branchs' })
  Object.assign(vimo.datas, { branchs })
  await vi.advanceTimersByTimeAsync(2000)
  expect(vimo.datas.cart).toMatchObject({ branch, mode })
  expect(show).toHaveBeenCalledTimes(mode ? 1 : 0)
  if (!mode) expect(reports.at(-1)).toEqual({ action: 'status', step: 'featured_products', status: 'no_mode' })
})

test('without a driving browser nothing happens', async () => {
  vi.unstubAllGlobals()
  phantom.clearCart()
  phantom.log('x')
  await vi.dynamicImportSettled()
  expect(vimo.modules.cart.empty).not.toHaveBeenCalled()
})
