/*
 * Checks that reportOrder hands each order to the tracker once, even when a second copy of the
 * module is asked.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { openStore } from '../../../../core/storage'
import { reportOrder } from './reporting'

test('a purchase is told once, whichever pages of the browser hear of it, and whatever was bought since', async () => {
  const order = vi.fn()
  openSite({ storage: openStore('test'), stats: { track: { order } } })
  reportOrder('pizza')
  reportOrder('salad')
  // Fresh copies of the modules act as another page: what was told before reaches them through the
  // store alone.
  vi.resetModules()
  const [other, { vimo }] = await Promise.all([import('./reporting'), import('../../../../core/vimo')])
  Object.assign(vimo, { cfg: { site: { id: 'demo' } }, storage: openStore('test'), stats: { track: { order } } })
  other.reportOrder('pizza')
  expect(order.mock.calls).toEqual([['pizza'], ['salad']])
})
