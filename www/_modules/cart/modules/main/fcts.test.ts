import { expect, test } from 'vitest'
import type { Cart } from '../../../../core/records'
import { codesView, hasNutrition, sortAddresses, taxLines } from './fcts'

test('the usual address comes first, then the newest, and no removed one', () => {
  const addresses = {
    a: { id: 'a', addedon: '2026-01-02' },
    b: { id: 'b', addedon: '2026-03-04' },
    c: { id: 'c', addedon: '2025-01-01', isDefault: '1' },
    d: { id: 'd' },
    e: { id: 'e', addedon: '2026-05-06', deleted: true },
  }
  expect(sortAddresses(addresses).map(({ id }) => id)).toEqual(['c', 'b', 'a', 'd'])
  expect(sortAddresses(undefined)).toEqual([])
})

const codes = [
  { enabled: 'true', value: 'FIRE' },
  { enabled: 'true', value: 'EMBER', discount: 8, minamnt: 40 },
  { enabled: 'false', value: 'ASH' },
]
const given = { promos: { p: { discount: 5 } } }
test.each<[string, string, number, object, Partial<Cart>?]>([
  ['that counts', 'Fire', 20, {}, given],
  ['below the minimum of its promotion', 'Fire', 19.99, { from: 20 }],
  ['that gives something below its own minimum already', 'ember', 39, {}, given],
  ['of a promotion that gives this order nothing', 'Fire', 20, { isIdle: true }, { promos: { other: {} } }],
  ['for a delivery that would cost nothing anyway', 'Fire', 20, {}, { freeDelivery: true }],
  ['that no branch has judged yet', 'Fire', 20, {}, { branch: null }],
])('a code %s says so', (_case, code, subtotal, more, applied = {}) => {
  const restrictions = { promo_code: { enabled: 'true', codes }, min_amount: { applyOn: 'cart', value: '20' } }
  const code_promo = {
    p: { code, promo: 'p', validated: 'true' },
    q: { code: 'no', promo: 'q', validated: 'false' },
  }
  const order = { branch: 'b', code_promo, customers: [], subtotal, ...applied }
  const promos = { p: { data: { type: 'freeDeliv', restrictions } } as never }
  const view = codesView(order, promos, 'demo')
  expect(view).toEqual({
    hasCodePromos: true,
    hasValidCodes: true,
    validatedPromos: [{ code, id: 'p', site: 'demo', ...more }],
    withdrawnPromos: [],
  })
  code_promo.p.code = 'ASH'
  expect(codesView(order, promos, 'demo')).toEqual({
    hasCodePromos: true,
    hasValidCodes: false,
    validatedPromos: [],
    withdrawnPromos: [{ code: 'ASH', id: 'p', site: 'demo', ...(subtotal < 39 && more) }],
  })
  expect(codesView({ customers: [] }, undefined, 'demo')).toMatchObject({ hasCodePromos: false, hasValidCodes: false })
})

test('the taxes of the region have their lines, whatever has been worked out so far', () => {
  const rates = [{ code: 'GST', rate: '0.05' }]
  const line = { code: 'GST', rate: '0.05', ratetext: '5.000%', amount: 2 }
  const elsewhere = [{ code: 'HST', rate: '0.13', ratetext: '13.000%', amount: 2 }]
  for (const own of [[], elsewhere]) expect(taxLines(own, rates)).toEqual([{ ...line, amount: '0.00' }])
  expect(taxLines([line], rates)).toEqual([line])
  expect(taxLines([line], undefined)).toEqual([line])
  expect(taxLines(undefined, undefined)).toEqual([])
})

test('nutrition facts show once something is known', () => {
  const nothing = { nutrition: { Iron: { value: 0 } } }
  expect(hasNutrition([nothing, {}])).toBe(false)
  expect(hasNutrition([nothing, { nutrition: { Iron: { value: 0.2 } } }])).toBe(true)
})
