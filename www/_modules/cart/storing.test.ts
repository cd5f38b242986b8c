import { expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import type { Cart } from '../../core/records'
import { emptyCart } from '../../core/state'
import { openStore } from '../../core/storage'
import { vimo } from '../../core/vimo'
import { isOthers, kept, store } from './storing'

test('of two tabs that write in the same moment, without seeing each other, the one that came last is the order of both', () => {
  openSite({ storage: openStore('test'), datas: { branchs: {} } })
  const now = vi.spyOn(Date, 'now').mockReturnValue(1_800_000_000_000)
  const tabs = ['first', 'last'].map((branch): Cart => ({ ...emptyCart(), branch }))
  for (const cart of tabs) {
    vimo.storage.removeItem('vimo.demo.cart')
    vimo.datas.cart = cart
    store()
  }
  now.mockRestore()
  const seen = tabs.map((cart) => {
    vimo.datas.cart = cart
    return isOthers(kept())
  })
  expect([kept()!.branch, seen]).toEqual(['last', [true, false]])
})
