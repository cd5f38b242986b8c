import { beforeEach, expect, test, vi } from 'vitest'
import { atHand } from '../../core/late'
import { vimo } from '../../core/vimo'
import { category, drinks, here, openMenu, product, soups } from '../products/fixture'
import { promoOf } from './fixture'
import type { PromoRecord, PromoRules } from './protocol'
import './page'

const { promos } = vimo.modules
const on = { enabled: '1' } as const
const day = 86_400_000
const at = (days: number): string => new Date(Date.now() + days * day).toISOString()
const everyDay = [0, 1, 2, 3, 4, 5, 6].map((one) => ({ day: one, enabled: 'true' as const }))
const period = (from: number, to: number) => ({ date_from: at(from), date_to: at(to), days: everyDay })

const promo = (id: string, data: Partial<PromoRules> = {}): PromoRecord =>
  promoOf(id, { type: 'freeDeliv', modes: { Carryout: on }, ...data })
const put = (...records: PromoRecord[]): void => {
  promos._datas.promos.demo = Object.fromEntries(records.map((record) => [record.id, record]))
}
const names = (): string[] => [...document.querySelectorAll('.promoName')].map(({ textContent }) => textContent!)

beforeEach(() => {
  openMenu()
  vimo.datas.user = { id: 'u' }
  vimo.datas.userOrders = {}
  location.hash = '#!/category/promos'
  vimo.modules.system = {
    title: { set: () => {} },
    outContent: (html: string) => vimo.layout.outContent('#Pane-Content .colwrapper', html),
  } as never
})

test.each<[string, Partial<PromoRules>, boolean]>([
  ['for no branch in particular', { branchs: [] }, true],
  ['without branches', { branchs: undefined }, true],
  ['of another branch', { branchs: [drinks] }, false],
  ['one of whose periods runs', { availability: { mode: 'custom', values: [period(-9, -5), period(-1, 1)] } }, true],
  ['on its last day', { availability: { mode: 'custom', values: [period(-9, 0)] } }, true],
  [
    'without a last day',
    {
      availability: { mode: 'custom', values: [{ date_from: '2020-01-01' }, { ...period(-1, 1), date_to: undefined }] },
    },
    true,
  ],
  ['that is over', { availability: { mode: 'custom', values: [period(-9, -1)] } }, false],
  ['for another mode', { modes: { Delivery: on } }, false],
  ['that is off', { enabled: 'false' }, false],
])('a promotion %s', (_, data, isListed) => {
  put(promo('p', data))
  promos.show()
  expect([names(), document.querySelectorAll('.nopromo').length]).toEqual(isListed ? [['p'], 0] : [[], 1])
})

test('a promotion is said to end with its last day', () => {
  const values = [{ date_from: '2020-03-01T08:00:00', date_to: '2099-03-10T08:00:00', days: everyDay }]
  put(promo('p', { availability: { mode: 'custom', values } }))
  promos.show()
  const dates = [...document.querySelectorAll('.promoPeriod [vimo-date]')].map((date) => date.getAttribute('vimo-date'))
  expect(dates).toEqual(['2020-03-01 00:00', '2099-03-10 23:59'])
})

test('a shop whose parcels a carrier brings promises no free delivery', () => {
  put(promo('free'), promo('less', { type: 'discount' }))
  vimo.cfg.site.mode = 'retail'
  promos.show()
  expect(names()).toEqual(['less'])
  vimo.datas.options.shipping = { useDeliveryZones: '1' }
  promos.show()
  expect(names()).toEqual(['free', 'less'])
})

test('those in the cart come first, those that are used up last; a plain name is text', () => {
  const first = { restrictions: { firstorderonly: 'true' } } as const
  put(promo('used', first), promo('<b>valid</b>'), promo('applied', first))
  vimo.datas.cart.promos = { applied: { id: 'applied' } }
  vimo.datas.userOrders = 'loading'
  promos.show()
  expect(names()).toEqual(['applied', '<b>valid</b>', 'used'])
  expect(document.querySelectorAll('.panel-danger')).toHaveLength(2)

  // Only who is known can order for the first time.
  const asked = (): number => document.querySelectorAll('.panel-heading a[href="#!/signin"]').length
  vimo.datas.user = {}
  promos.show()
  expect(asked()).toBe(2)
  vimo.datas.user = { id: 'guest', type: 'guest' }
  vimo.datas.cart.guestInfos = { signup: { firstname: 'Zoé' } }
  promos.show()
  expect(asked()).toBe(2)
})

test.each<[number, string, object]>([
  [1, 'of which the list has not come', {}],
  [0, 'while the list holds one that was cancelled', { canceled: {} }],
])('a promotion for first orders goes by those that have gone through: %i, %s', (completed, _case, orders) => {
  put(promo('first', { restrictions: { firstorderonly: 'true' } }))
  vimo.datas.user = { id: 'u', stats: { orders: { total: { completed } } } }
  vimo.datas.userOrders = orders as never
  promos.show()
  expect(document.querySelectorAll('.panel-danger')).toHaveLength(completed)
})

test('an address opens its promotion, and one panel at a time is open', () => {
  put(promo(drinks), promo(soups))
  location.hash = `#!/category/promos/${soups}`
  promos.show()
  const open = (): (string | undefined)[] =>
    [...document.querySelectorAll<HTMLElement>('.promoHeading[aria-expanded="true"]')].map(
      ({ dataset }) => dataset.promoid,
    )
  expect(open()).toEqual([soups])
  const heading = document.querySelector<HTMLElement>(`[data-promoid="${drinks}"]`)!
  heading.click()
  expect(open()).toEqual([drinks])
  vimo.datas.cart.promos = { [soups]: { id: soups } }
  promos.follow()
  expect([names(), open()]).toEqual([[soups, drinks], [drinks]])
  document.querySelector<HTMLElement>(`[data-promoid="${drinks}"]`)!.click()
  expect(open()).toEqual([])
  location.hash = '#!/cart/y/x'
  promos.show()
  expect(location.hash).toBe('#!/category/promos/x')
})

test('a promotion that comes after its page shows there', () => {
  vi.useFakeTimers()
  delete promos._datas.promos.demo
  promos.show()
  expect(document.querySelector('#promoListPage')).toBeNull()
  put(promo('late'))
  vi.advanceTimersByTime(100)
  expect(names()).toEqual(['late'])
  vi.useRealTimers()
})

const tiers = [{ value: 150, pqty: 1, qty: 3 }]
test.each<[string, Partial<PromoRules>, string[], string[][]]>([
  [
    'a percentage',
    { type: 'xaty', options: { type: 'pct', values: tiers } },
    ['buy', 'affected', 'discount'],
    [['3', '1', '100%']],
  ],
  [
    'an amount off',
    { type: 'xaty', options: { type: 'amnt', applyMethod: 'sub', values: tiers } },
    ['buy', 'affected', 'discount'],
    [['3', '1', '$150.00']],
  ],
  [
    'a price of its own',
    { type: 'xaty', options: { type: 'amnt', values: tiers } },
    ['buy', 'affected', 'price'],
    [['3', '1', '$150.00']],
  ],
  ['a bundle', { type: 'xfory', options: { qty: 2, value: '32' } }, ['buyQty', 'price'], [['2', '$32.00']]],
])('the table of %s', (_, data, head, rows) => {
  const { table } = atHand(promos.formatForDisplay).options(promo('p', data)).at(-1)!
  expect(table!.head.map((key) => key.split('.').at(-1))).toEqual(head)
  expect(table!.rows.map(({ cells }) => cells)).toEqual(rows)
})

test('the details say what the promotion asks for', () => {
  const code = (enabled: 'true' | 'false') => ({ value: 'x', enabled })
  const restrictions: PromoRules['restrictions'] = {
    min_amount: { applyOn: 'cart', value: '20' },
    firstorderonly: 'true',
    onetimeperaccount: 'true',
    specificSizes: { enabled: 'true', size: { md: { enabled: 'true' }, lg: { enabled: 'false' } } },
    promo_code: { enabled: 'true', codes: [code('true'), code('false'), code('false')] },
  }
  expect(atHand(promos.formatForDisplay).options(promo('p', { restrictions }))).toEqual([
    { locale: 'minimum.cart', value: '20.00', of: 'cart' },
    { locale: 'first' },
    { locale: 'specificSize', list: ['md'] },
    { locale: 'code_promo.single' },
    { locale: 'singlePromo.forItem' },
    { locale: 'freeDeliv' },
  ])
})

test('the categories of a promotion stand under their masters, each once, with the products that it names', () => {
  const [hot, cold, other] = ['hot', 'cold', 'other']
  vimo.datas.categories[here] = Object.fromEntries(
    [
      category(soups, { parent: soups }),
      category(hot, { parent: soups }),
      category(cold, { parent: soups }),
      category(drinks),
      category(other),
    ].map((one) => [one.id, one]),
  )
  const { id } = product(1)
  vimo.datas.products[id] = product(1)
  const treeOf = (categories: PromoRules['categories']): unknown =>
    atHand(promos.formatForDisplay)
      .categories(promo('p', { categories }))!
      .map(({ id: one, products, slaves }) => [one, products, slaves.map((slave) => [slave.id, slave.products])])
  expect(treeOf({ [soups]: on, gone: on, [other]: { enabled: '0' } })).toEqual([
    [
      soups,
      [],
      [
        [hot, []],
        [cold, []],
      ],
    ],
  ])
  expect(treeOf({ [soups]: { ...on, slaves: { [cold]: { ...on, products: { [id]: on } } } }, [drinks]: on })).toEqual([
    [soups, [], [[cold, [id]]]],
    [drinks, [], []],
  ])
  expect(treeOf({ [hot]: on, [cold]: on })).toEqual([
    [
      hot,
      [],
      [
        [hot, []],
        [cold, []],
      ],
    ],
  ])
  expect(treeOf({ [drinks]: { ...on, slaves: {}, products: { [id]: on, x: { enabled: '0' } } } })).toEqual([
    [drinks, [id], []],
  ])
})
