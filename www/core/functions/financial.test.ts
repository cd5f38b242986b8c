// @vitest-environment node

import { beforeEach, expect, test } from 'vitest'
import provinces from '../../public/datasets/states_CA.json'
import states from '../../public/datasets/states_US.json'
import taxs from '../../public/datasets/taxes.json'
import type { Taxes } from '../config'
import { openSite } from '../fixture'
import type { SiteOptions } from '../records'
import { vimo } from '../vimo'
import { calculateTaxes, format_number, parseSymbol, toFixed } from './financial'

const siteOptions = (options: object): void => {
  vimo.datas.options = options as SiteOptions
}

beforeEach(() => {
  openSite({ cfg: { taxs: taxs as unknown as Taxes } })
  siteOptions({})
})

test.each([
  [1.005, 2, '1.00'],
  [0.125, 2, '0.13'],
  [2.675, 2, '2.68'],
  [-2.5, 0, '-2'],
  [2.5, 0, '3'],
  [-0.004, 2, '0.00'],
  [-0.005, 2, '0.00'],
  [-1.005, 2, '-1.00'],
  ['12.5', 2, '12.50'],
  ['', 2, '0.00'],
  [0.05, 2, '0.05'],
  [1234567.891, 2, '1234567.89'],
  [8.2345, 3, '8.235'],
])('%s rounds at %i decimals to %s', (amount, decimals, text) => {
  expect(toFixed(amount, decimals)).toBe(text)
  expect((amount as number).toFixedNB(decimals)).toBe(text)
})

test.each([
  [[1234567.891, 2], '1,234,567.89'],
  [[1234.5], '1,235'],
  [[-1234.5], '-1,234'],
  [[-123], '-123'],
  [['12,345.6', 1], '12,345.6'],
  [[1234.5, 2, ',', ' '], '1 234,50'],
  [[0.1234567, 7], '0.1234567'],
  [['none'], '0'],
] as [Parameters<typeof format_number>, string][])('%j is grouped as %s', (given, text) => {
  expect(format_number(...given)).toBe(text)
})

test.each([
  [12.5, '$12.50', '12,50$'],
  [1234.5, '$1234.50', '1234,50$'],
  [-3, '$-3.00', '-3,00$'],
])('%s reads %s in English and %s in French', (amount, english, french) => {
  expect(parseSymbol(amount)).toBe(english)
  expect(parseSymbol(amount, 'fr_CA')).toBe(french)
})

test('a site or a client record that counts in points shows points', () => {
  const inPoints = { loyalty: { usePoints: { enabled: '1' } } }
  expect(parseSymbol(12.99, 'fr_CA', { client: { options: inPoints } })).toBe('12 points')
  siteOptions(inPoints)
  expect([12.99, '1', 0, 1.99].map((amount) => parseSymbol(amount))).toEqual([
    '12 points',
    '1 point',
    '0 point',
    '1 point',
  ])
})

test.each([
  [10, 'CA.QC', ['GST 5.000% 0.50', 'PST 9.975% 1.00'], '11.50'],
  ['19.99', 'CA.QC', ['GST 5.000% 1.00', 'PST 9.975% 1.99'], '22.98'],
  [0, 'CA.QC', ['GST 5.000% 0.00', 'PST 9.975% 0.00'], '0.00'],
  [10, 'CA.ON', ['HST 13.000% 1.30'], '11.30'],
  [10, 'CA.XX', [], '10.00'],
])('taxes on %s in %s', (subtotal, region, lines, total) => {
  const result = calculateTaxes(subtotal, region)
  expect(result.taxes.map(({ code, ratetext, amount }) => `${code} ${ratetext} ${amount}`)).toEqual(lines)
  expect(result.total).toBe(total)
})

test('every province and state has its taxes', () => {
  const regions = [
    ...Object.keys(provinces.CA).map((iso) => `CA.${iso}`),
    ...Object.keys(states.US).map((iso) => `US.${iso}`),
  ]
  expect(regions).toHaveLength(64)
  expect(regions.filter((region) => calculateTaxes(10, region).taxes.length === 0)).toEqual([])
})
