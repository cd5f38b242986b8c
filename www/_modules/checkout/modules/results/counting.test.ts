/*
 * Takes an order through confirming, sending and the server's record, then counts it for a
 * registered customer and again for a guest. The journey's state is shared, so the guest's count
 * meets the same order.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import type { OrderSubmission } from '../../protocol'
import { readOrder } from '../../rules/order'
import { travel } from '../journey/journey'
import type { Trace } from '../submission/fcts'
import { countOrder } from './counting'

test('whoever has ordered has his first order behind him, and has used up what is for one use', () => {
  const reprice = vi.fn()
  openSite({
    datas: { user: { id: 'ann', type: 'user', stats: { usedPromos: { old: 1 } } } },
    layout: { outContent: vi.fn() },
    modules: { cart: { reprice } },
  })
  // The keys of the promotions are what gets counted: 'welcome' becomes true, while 'old' keeps
  // its 1.
  const request = { form: {}, cart: { customers: [], promos: { welcome: {} } } } as unknown as OrderSubmission
  travel({ type: 'confirm', order: request })
  travel({ type: 'send', trace: { known: [] as string[] } as Trace, request })
  travel({ type: 'take', order: readOrder({ id: 'o', orderstatus: 'Completed' }) })
  countOrder()
  // The user came without any orders, so the count starts from 0 and gives 1.
  const stats = { orders: { total: { completed: 1 } }, usedPromos: { old: 1, welcome: true } }
  expect(vimo.datas.user?.stats).toEqual(stats)
  expect(reprice).toHaveBeenCalledOnce()
  // A guest has no orders behind him, however often he has ordered.
  vimo.datas.user = { id: 'guest', type: 'guest' }
  // Returns before it writes any stats.
  countOrder()
  expect(vimo.datas.user).not.toHaveProperty('stats')
})
