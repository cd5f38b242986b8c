import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import type { CartItem } from '../../../../core/records'
import { emptyCart } from '../../../../core/state'
import '../../cart'
import './events'

test.each<[string, Partial<CartItem>]>([
  ['an inclusion', { inclusions: [{ selected: 'gone' }] }],
  ['the second half', { halfnhalf: { id: 'gone' } }],
  ['what is inside an extra', { extras: [[{ id: 'ham', inclusions: ['gone'] }]] }],
])('a tap on what can’t be had leads to its line when it is %s', (_what, fields) => {
  const scrollTo = vi.fn()
  const items: CartItem[] = [
    { id: 'soup', qty: 1 },
    { id: 'pizza', qty: 1, ...fields },
  ]
  openSite({ scrollTo, datas: { cart: { ...emptyCart(), customers: [{ crow: 0, items }] } } })
  const row = (place: number): string => `<p class="ItemContainer" data-item-row="${place}"></p>`
  document.body.innerHTML = `<a class="toCause" href="#!/cart" data-product="gone"></a><div id="fullCart"><div data-customer="0">${row(0)}${row(1)}</div></div>`
  document.querySelector('a')!.click()
  expect(scrollTo.mock.calls[0]?.[0].attr('data-item-row')).toBe('1')
})
