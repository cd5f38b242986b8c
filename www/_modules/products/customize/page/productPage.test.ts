/*
 * Loads one product page four times against a faked clock and a stubbed system module, and checks
 * that an extra on it comes and goes with what can be ordered. Between loads the test changes the
 * day or the extra's own record. Each load starts from the page that the one before has left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import { vimo } from '../../../../core/vimo'
import { openMenu, product } from '../../fixture'
import './productPage'

beforeEach(() => {
  // A Sunday; the list of days further down has its '0' in first place, for Sunday.
  vi.useFakeTimers({ now: new Date('2026-06-07T12:00:00') })
  openMenu()
})
afterEach(() => void vi.useRealTimers())

test('the page of a product offers what can be had on the day of the order, and what is sold again since', async () => {
  const { products } = vimo.modules
  const outContent = (html: string): void => vimo.layout.outContent('#Pane-Content .colwrapper', html, true)
  vimo.modules.system = { outContent, title: { set() {} }, hideAllPages() {} } as never
  const view = vi.fn()
  vimo.stats = { track: { product: { view } } } as never
  const { id } = product(1)
  const ham = product(2)
  const { enabled } = ham
  // The status is laid over the flags the product had at first, not over the last ones, so an
  // empty one puts it back on sale.
  const turn = (status: object): void => {
    const item = product(2, { enabled: { ...enabled, ...status } as never })
    vimo.datas.products[ham.id] = item
    products.single._parseReceived({ datas: { item } })
  }
  const extras = { enabled: '1', groups: [{ type: 'multiple', items: [ham.id] }] }
  vimo.datas.products[id] = product(1, { extras } as never)
  const offersHam = async (): Promise<boolean> => {
    products.productPage.load(id)
    // Parts of the page wait on timers, which stand still until the faked clock is moved on.
    await vi.advanceTimersByTimeAsync(2000)
    return $(`.productPage tr[data-id="${ham.id}"]`).length > 0
  }
  // There is none on Sundays.
  turn({ days: ['0', '1', '1', '1', '1', '1', '1'] })
  expect(await offersHam()).toBe(false)
  vi.setSystemTime(new Date('2026-06-08T12:00:00'))
  expect(await offersHam()).toBe(true)
  turn({ enabled: '0' })
  expect(await offersHam()).toBe(false)
  turn({})
  expect(await offersHam()).toBe(true)
  // Four loads give one view: a page that is still connected may be drawn anew, but isn't counted
  // again.
  expect(view.mock.calls).toEqual([[id, 'page']])
})
