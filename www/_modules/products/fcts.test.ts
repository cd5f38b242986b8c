// @vitest-environment node
import { describe, expect, test } from 'vitest'
import type { BranchRecord, ProductRecord, SiteOptions } from '../../core/records'
import { partsIn } from '../../core/time/timeZones'
import { customizeFlags, type PriceQuestion, priceOf, refusalOf } from './fcts'

const now = new Date('2026-07-01T16:00:00Z')
const on = { enabled: '1' } as const
const special = (unitPrice: string, startDate = '2026-06-01T00:00:00Z', endDate = '2026-08-01T00:00:00Z') => ({
  startDate,
  endDate,
  unitPrice,
})

describe('prices', () => {
  const base = { price: { Delivery: '10,50' } }
  const own = (record: object): Partial<ProductRecord> => ({ ...base, priceOverride: { here: record } })
  const here = special('8,25')
  test.each<[string, Partial<ProductRecord>, number | false, Partial<PriceQuestion>?]>([
    ['the menu price, with a comma', base, 10.5],
    ['none at all', {}, 0],
    ['the price online', { ...base, webprice: { Delivery: '9,99' } }, 9.99],
    ['an empty price online', { ...base, webprice: { Delivery: 'null' } }, 10.5],
    ['free online', { ...base, webprice: { Delivery: '9.99', free_Delivery: '1' } }, 0],
    ['free in another mode', { ...base, webprice: { free_Carryout: '1' } }, 10.5],
    ['the branch, before free online', { ...own({ price: { Delivery: '12' } }), webprice: { free_Delivery: '1' } }, 12],
    ['the branch online', own({ price: { Delivery: 12 }, webprice: { Delivery: '12,50' } }), 12.5],
    ['a branch price of 0 is none', own({ price: { Delivery: '0' }, webprice: { Delivery: '0.00' } }), 10.5],
    ['free at the branch', own({ price: { Delivery: 12 }, webprice: { free_Delivery: '1' } }), 0],
    ['another branch', own({ price: { Delivery: '12' } }), 10.5, { branch: 'there' }],
    ['a special is a number', { price: { Delivery: '10', special: [here, special('1')] } }, 8.25],
    ['a special of the branch', { ...own({ special: [here] }), price: { special: [special('1')] } }, 8.25],
    ['a special over free', { ...own({ special: [here], webprice: { free_Delivery: '1' } }) }, 8.25],
    ['a special that starts now', { price: { Delivery: '10', special: [special('1', now.toISOString())] } }, 10],
    ['one that ends now', { price: { Delivery: '10', special: [special('1', undefined, now.toISOString())] } }, 10],
    ['the regular price', { price: { Delivery: '10', special: [here] } }, 10, { noSpecial: true }],
    ['the special only', { price: { Delivery: '10', special: [here] } }, 8.25, { specialOnly: true, noSpecial: true }],
    ['no special', base, false, { specialOnly: true }],
  ])('%s', (_name, record, expected, question) => {
    expect(priceOf({ product: { id: 'p', ...record }, branch: 'here', mode: 'Delivery', now, ...question })).toBe(
      expected,
    )
  })
})

describe('availability', () => {
  const always = { enabled: '1', days: Array(7).fill('1') } as const
  const status = { ...always, Delivery: always } as NonNullable<ProductRecord['enabled']>
  /** From Monday, behind an empty text: closed on Sundays. */
  const notSundays = ['', '1', '1', '1', '1', '1', '1', '0'] as const
  const overrides = { override: { status: on, masterDisabled: on } }
  const wednesday = '2026-07-01T16:00:00Z'
  const sunday = '2026-07-05T16:00:00Z'
  const ask = (
    record: Partial<ProductRecord>,
    time: string,
    centralmenu: SiteOptions['centralmenu'] = {},
    mode = 'Delivery',
  ): string | undefined =>
    refusalOf({
      product: { id: 'p', enabled: status, ...record },
      branch: { id: 'here', configs: { pos: { centralmenu: overrides } } } as BranchRecord,
      mode,
      clock: partsIn('America/New_York', new Date(time)),
      options: { centralmenu },
    })
  const own = (enabled: object): Partial<ProductRecord> => ({ statusOverride: { here: { enabled } } })
  const counts = { ...on, override: { status: on } }
  const alone = { ...on, ...overrides }

  test.each<[string, string | undefined, string | undefined]>([
    ['on', undefined, ask({}, wednesday)],
    ['without a status', 'p.enabled.enabled!=1', ask({ enabled: undefined }, wednesday)],
    ['in another mode', 'p.enabled.Carryout.enabled!=1', ask({}, wednesday, {}, 'Carryout')],
    [
      'a list from Monday, on Sunday',
      'p.enabled.days!=1',
      ask({ enabled: { ...status, days: [...notSundays] } }, sunday),
    ],
    ['and on Wednesday', undefined, ask({ enabled: { ...status, days: [...notSundays] } }, wednesday)],
    ['off at the branch', 'override.enabled.enabled==0', ask(own({ enabled: '0' }), wednesday, counts)],
    ['where branches have no say', undefined, ask(own({ enabled: '0' }), wednesday, { ...on })],
    ['the branch closes it on Sundays', 'override.enabled.days==0', ask(own({ days: notSundays }), sunday, counts)],
    ['but not on Wednesdays', undefined, ask(own({ days: notSundays }), wednesday, counts)],
    ['in the mode', 'override.enabled.Delivery.days==0', ask(own({ Delivery: { days: notSundays } }), sunday, counts)],
    ['the branch alone decides', undefined, ask({ enabled: undefined, ...own({}) }, wednesday, alone)],
    ['where it says something', 'p.enabled.enabled!=1', ask({ enabled: undefined }, wednesday, alone)],
  ])('%s', (_name, expected, answer) => expect(answer).toBe(expected))
})

describe('what there is to choose', () => {
  const group = (type: string, ...items: string[]) => ({ type, items }) as never
  const none = { inclusions: false, extras: false, hnh: false, builder: false, partyCombo: 0, mustCustomize: false }
  test.each<[string, Partial<ProductRecord>, object | false]>([
    ['nothing', { extras: { ...on, groups: [group('mandatory')] }, halfnhalf: { ...on, items: [] } }, false],
    ['extras', { extras: { ...on, groups: [group('multiple', 'a')] } }, { extras: true }],
    [
      'a choice that has to be made',
      { extras: { ...on, groups: [group('multiple', 'a'), group('mandatory', 'b')] } },
      { extras: true, mustCustomize: true },
    ],
    ['inclusions', { inclusions: { ...on, groups: [group('', 'a')] } }, { inclusions: true, mustCustomize: true }],
    [
      'as many as products',
      { extras: { enabled: '0', partyCombo: on, groups: [] } },
      { partyCombo: 1, mustCustomize: true },
    ],
    ['a builder whose flag is a number', { builder: { enabled: 1 as never, steps: [] } }, { builder: true }],
    ['halves', { halfnhalf: { ...on, items: ['a'] } }, { hnh: true }],
  ])('%s', (_name, record, flags) => {
    expect(customizeFlags({ id: 'p', ...record })).toEqual(flags && { ...none, ...flags })
  })
})
