import Mustache from 'mustache'
import { expect, test } from 'vitest'
import { zoneView } from './fcts'

/** The lines that the template shows of a zone. */
const lines = (zone: Parameters<typeof zoneView>[0]): string =>
  Mustache.render(
    '{{#zone}}{{#fees}}fees {{fees}} {{#advanced.free.minAmnt}}free {{advanced.free.minAmnt}} {{/advanced.free.minAmnt}}{{/fees}}{{#min_amount}}from {{min_amount}}{{/min_amount}}{{/zone}}',
    { zone: zoneView(zone) },
  ).trim()

test.each([
  ['a fee, no minimum', { fees: '5.00', min_amount: '0', advanced: { free: { minAmnt: '40' } } }, 'fees 5.00 free 40'],
  ['free of charge', { fees: '0', min_amount: '0' }, 'fees 0 from 0'],
  ['the number 0', { fees: 0, min_amount: '15.00' }, 'from 15.00'],
  ['no limit for a free delivery', { fees: 3, advanced: { free: { minAmnt: '0' } } }, 'fees 3'],
  ['no zone', undefined, ''],
])('a delivery zone: %s', (_case, zone, shown) => {
  expect(lines(zone)).toBe(shown)
})
