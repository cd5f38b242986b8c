/*
 * Runs the waits for products on fake time, with requests that the tests answer by hand through
 * `asked`. `haveCome` is polled and `whenCome` is left to call back, while moving the timers
 * decides what counts as lost.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { visitorLeaves } from '../../core/customer'
import { vimo } from '../../core/vimo'
import { asked, openMenu, product } from './fixture'
import { doubtProducts } from './status'
import { haveCome, whenCome } from './waiting'

const [one, two] = [product(1), product(2)]
const ids = [one.id, two.id]

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  vimo.modules.cart.reprice = vi.fn()
})
afterEach(() => void vi.useRealTimers())

test('a step follows once its products have come; what has been lost holds up no page, and is asked for by the next step', () => {
  const [then, giveUp] = [vi.fn(), vi.fn()]
  whenCome(ids, then, { giveUp })
  asked[0]!.answer({ item: one })
  vi.advanceTimersByTime(19_000)
  expect([haveCome(ids), then.mock.calls.length, giveUp.mock.calls.length]).toEqual([false, 0, 0])
  // Together 20,100 ms: enough for the second product to count as lost, yet short of the 30,000 ms
  // at which `whenCome` would stop waiting anyway.
  vi.advanceTimersByTime(1100)
  expect([haveCome(ids), then.mock.calls.length, giveUp.mock.calls.length]).toEqual([true, 0, 1])

  whenCome(ids, then, { giveUp })
  expect(asked.map(({ datas }) => datas.id)).toEqual([...ids, two.id])
  asked[2]!.answer({ errormsg: 'unknown_product', id: two.id })
  vi.advanceTimersByTime(100)
  whenCome(ids, then, { giveUp })
  expect([then.mock.calls.length, giveUp.mock.calls.length, asked.length]).toEqual([2, 1, 3])
})

test('a server that has too much to do is not asked all the time', () => {
  const isReady = (): boolean => haveCome([one.id])
  // Sixty looks 100 ms apart span 6 seconds. The first asks at 0 and the one at 5000 asks again,
  // because 5000 is no longer below `calm`.
  for (let look = 0; look < 60; look++) {
    isReady()
    asked.at(-1)!.answer({ errormsg: 'overloaded' })
    vi.advanceTimersByTime(100)
  }
  expect([asked.length, isReady()]).toEqual([2, true])
})

test.each([
  ['has left', visitorLeaves],
  ['looks at another page', () => void (location.hash = '#!/home')],
])('nothing follows for a customer who %s', (_, leave) => {
  location.hash = '#!/cart'
  const then = vi.fn()
  whenCome(ids, then, { route: '#!/cart' })
  leave()
  // Both products do come, so the wait would end in `then` if the customer were still there.
  for (const [place, item] of [one, two].entries()) asked[place]!.answer({ item })
  vi.advanceTimersByTime(30_000)
  expect(then).not.toHaveBeenCalled()
})

test('after an outage products are asked for anew, but without a link what is there has to do', () => {
  vimo.datas.products[one.id] = one
  doubtProducts()
  // Without a connection the doubted product counts as current, so nobody is kept waiting and
  // nothing is requested.
  vimo.socket = { connected: false } as never
  expect(haveCome([one.id])).toBe(true)
  vimo.socket = { connected: true } as never
  expect([haveCome([one.id]), asked.length]).toEqual([false, 1])
})
