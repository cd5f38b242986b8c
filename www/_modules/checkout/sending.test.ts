/*
 * Checks what stays in `vimo.datas` around a sent order: the copy kept for another try, the
 * payment proofs in the cart, and the busy flag that a timer takes back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { vimo } from '../../core/vimo'
import type { SentOrder } from './protocol'
import { dropProofs, keepSent, startSending } from './sending'

beforeEach(() => {
  openSite({ datas: { cart: { stripePayment: {}, paypalPayment: {}, mode: 'Delivery' } } })
})

test('of a card that has paid, only its owner and its expiry are remembered', () => {
  const newcc = { lastname: 'Roy', exp: { month: '05', year: '2030' }, ccnumber: '4242424242424242', cvv: '123' }
  const form = { checkout: { memos: ['no onions'], cc: { select: 'new', newcc, existcc: { cvv: '456' } } } }
  keepSent({ module: 'checkout', action: 'retryPayment', datas: { id: 'a', form } } satisfies SentOrder)
  const { ccnumber, cvv, ...kept } = newcc
  expect(vimo.datas.myorder?.datas.form).toEqual({
    checkout: { memos: ['no onions'], cc: { select: 'new', newcc: kept } },
  })
  // The form that was passed in keeps all its card details: `keepSent` strips a copy.
  expect(form.checkout.cc.newcc).toEqual({ ...kept, ccnumber, cvv })
  dropProofs()
  expect(vimo.datas.cart).toEqual({ mode: 'Delivery' })
})

test('an order that nobody answers leaves room for another one', () => {
  vi.useFakeTimers()
  startSending()
  vi.advanceTimersByTime(100_000)
  startSending()
  // The second start drops the first timer, which was due at 182,000 ms, and waits anew until
  // 282,000. Here 281,000 have gone by, so the flag still stands.
  vi.advanceTimersByTime(181_000)
  expect(vimo.datas.sendingOrder).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(vimo.datas.sendingOrder).toBe(false)
  vi.useRealTimers()
})
