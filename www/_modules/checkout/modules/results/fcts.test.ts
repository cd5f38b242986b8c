/*
 * Feeds small literal records to the helpers for amounts, order numbers and payment windows, and
 * compares what they derive.
 */
import { expect, test } from 'vitest'
import type { OrderRecord } from '../../protocol'
import { cardKey, cents, walletSettings } from '../windows/fcts'
import { amountOf, numberOf } from './fcts'

// A deposit of 4.53 leaves 16.04 + 2.09 - 4.53 = 13.60 as `rest`. Cash isn't paid yet, so its
// amount is the total, which a tip of 'NaN' must not spoil.
test('amounts and numbers are what the customer pays and remembers', () => {
  const of = (payment_media: string, amounts: object) => amountOf({ payment_media, amounts } as OrderRecord)
  expect(of('creditcard', { total: '20.00', amntPaid: '23.50', tip: '3.00' })).toEqual({ isPaid: true, amount: 23.5 })
  expect(of('creditcard', { total: '16.04', amntPaid: '4.53', tip: 2.09 })).toMatchObject({ amount: 4.53, rest: 13.6 })
  expect(of('cash', { total: '18.00', amntPaid: '', tip: 'NaN' })).toEqual({ isPaid: false, amount: 18 })
  expect(of('balance', { total: 18 }).isPaid).toBe(true)
  // An invoice of fewer than three characters lands wholly in the second part.
  expect([numberOf('1f7329c9-6304-433e'), numberOf('x', '1234567'), numberOf('x', '12')]).toEqual([
    ['1f7329c9-6304', ''],
    ['1234', '567'],
    ['', '12'],
  ])
  // In floating point 1.15 * 100 is 114.99999999999999: cutting off the decimals would lose a
  // cent.
  expect([19.99, '10.29', 1.15, undefined].map(cents)).toEqual([1999, 1029, 115, 0])
})

// A shop's `testMode` outweighs the 'prod' environment.
test('the windows of payment services are told whether they are only tried out', () => {
  const keys = { stripe: { dev: 'd', live: 'l' } }
  expect(cardKey({ keys, env: 'prod' }, {})).toBe('l')
  expect(cardKey({ keys, env: 'prod' }, { payment: { stripe: { testMode: '1' } } })).toBe('d')
  const settings = (env: string) => walletSettings({ payment: { paypal: { env, api: { clientid: { live: 'id' } } } } })
  expect(settings('live')).toEqual({ env: 'production', client: { live: 'id', production: 'id' } })
  expect(settings('sandbox').env).toBe('sandbox')
})
