/*
 * Checks what the page remembers of a customer's orders and when it asks the server again. A fake
 * server answers through the callback of each message, by default with pages cut from a fixed list
 * of 25 orders. The tests then read the outcome through the same functions that the pages use.
 * What records.ts remembers lives in its module, so it has to be cleared before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../../../core/customer'
import { openSite } from '../../../../core/fixture'
import type { EventMessage } from '../../../../core/protocol'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import { readOrder } from '../../../checkout/rules/order'
import { keepSent } from './known'
import { fetchPage, hasCome, isAbsent, listed, nextPage, renew, renewOrder, takePage, takeSaved } from './records'
import { savedOrder } from './saved'

const orderOf = (time: number) => ({ id: `o${time}`, orderdate: new Date(time).toISOString(), time })
/**
 * Their times run from 1000 down to 976, the newest first.
 */
const all = Array.from({ length: 25 }, (_, place) => orderOf(1000 - place))
/** The time of an order that the server can't read itself. */
const damaged = 985

beforeEach(() => {
  forgetCustomer()
  openSite({
    _emit: vi.fn(({ datas, cback }: EventMessage) => {
      const { start, limit } = datas as { start: number; limit: number }
      // A start of 0 asks for the newest. Otherwise only strictly older orders count, so the one
      // at the border doesn't come twice.
      const older = all.filter(({ time }) => !start || time < start)
      // The damaged order still takes up a place, so its page holds ten entries of which nine can
      // be read.
      const orders = older.slice(0, limit).map((order) => (order.time === damaged ? null : order))
      ;(cback as unknown as (page: object) => void)({ orders })
    }),
  })
})

test('the whole list comes page by page, also from a server that does not say which page it sends', async () => {
  const lengths: number[] = []
  for (const _page of ['newest', 'older', 'oldest']) {
    // Before the first page nextPage gives undefined, which makes fetchPage start at 0.
    await fetchPage(nextPage())
    lengths.push(listed().length)
  }
  // The pages hold 1000 to 991, 990 to 981 without 985, and 980 to 976. The last has five entries,
  // fewer than the ten asked for, so nothing follows.
  expect([lengths, nextPage()]).toEqual([[10, 19, 24], undefined])
})

test('an order that has just been sent stands first in a long list, though it has no time yet', async () => {
  await fetchPage()
  const sent = readOrder({ id: 'new', orderdate: new Date(2000).toISOString() })
  Object.assign(vimo.datas.userOrders!, { new: sent })
  expect(listed().map(({ id }) => id)).toEqual(['new', ...all.slice(0, 10).map(({ id }) => id)])
})

test('an order that was given a name stands among the favorites, also where their page was opened before', () => {
  // Needed first: keepSent adds to the favorites only once their list is there, even an empty one.
  takeSaved({ orders: {} })
  keepSent(readOrder({ id: 'new', orderName: 'Friday' }))
  expect(savedOrder('new')?.orderName).toBe('Friday')
})

test('a customer for whom the server has nothing has no orders and no favorites, rather than no answer', async () => {
  // The loss is null and not undefined: an answer never heard reads as undefined, and if the two
  // were equal, renew would take it for current and not ask.
  openSite({
    vars: { _lastSocketLoss: null },
    _emit: ({ cback }: EventMessage) => (cback as unknown as (page: null) => void)(null),
  })
  for (const wanted of ['first page', 'saved orders'] as const) {
    renew(wanted)
    await vi.waitFor(() => expect(hasCome(wanted)).toBe(true))
  }
  takePage(null)
  expect(listed()).toEqual([])
})

test('a guest who signs in finds the orders that his account has, also those that he has looked for before', async () => {
  let orders: object[] = []
  openSite({
    vars: { _lastSocketLoss: null },
    datas: { user: { id: 'guest' } },
    _emit: ({ action, cback, datas }: EventMessage) => {
      // The callback sits either on the message itself or one level deeper, in its data.
      const reply = cback ?? (datas as EventMessage).cback
      ;(reply as unknown as (page: unknown) => void)(action === 'event' ? (orders[0] ?? null) : { orders })
    },
  })
  const look = async (): Promise<unknown[]> => {
    renew('saved orders')
    renewOrder('o')
    await pause(0)
    return [savedOrder('o')?.orderName, isAbsent('o')]
  }
  expect(await look()).toEqual([undefined, true])
  orders = [{ id: 'o', orderName: 'Friday' }]
  // The new id makes the next look forget everything. Otherwise the empty favorites would still
  // count as current, and the order noted as absent would not be asked for again.
  vimo.datas.user = { id: 'customer' }
  expect(await look()).toEqual(['Friday', false])
})
