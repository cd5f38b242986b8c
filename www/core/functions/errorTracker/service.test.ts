import { expect, test, vi } from 'vitest'
import '../errorTracker'
import { accept } from './service'

test.each([
  ['TypeError: x is undefined', true],
  ['Uncaught Error: the cart has no branch', true],
  ['Error', false],
  [' ERREUR ', false],
  ['Script error.', false],
  ["ReferenceError: Can't find variable: _avast_submit", false],
  ['request failed: 404 : GET /x', false],
  ['Accès refusé.', false],
  ['403 : POST', true],
])('the error "%s" counts: %s', (message, counts) => {
  const onError = vi.fn()
  expect(accept({ message }, null, onError)).toBe(counts)
  expect(onError).toHaveBeenCalledTimes(counts ? 1 : 0)
})

test('usual failures of requests are left out, and a failing report stops nothing', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const payload = { message: 'x', network: [{ statusCode: 200 }, { statusCode: '401' }, { statusCode: 500 }] }
  const failing = (): never => {
    throw new Error('report')
  }
  expect(accept(payload, null, failing)).toBe(true)
  expect(payload.network).toEqual([{ statusCode: 200 }, { statusCode: 500 }])
})
