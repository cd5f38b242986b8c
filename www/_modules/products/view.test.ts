import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/functions/arrays'
import '../../core/functions/financial'
import '../../core/functions/language'
import type { ProductRecord } from '../../core/records'
import { emptyCart } from '../../core/state'
import '../../core/templates/notices'
import '../../core/time/serverClock'
import { vimo } from '../../core/vimo'
import './products'
import './listTemplate'
import { _format, type ProductView } from './view'

const id = '2f6c1f0e-8a54-4b0e-9d1c-3f1c1a2b3c4d'
const category = '7d1c2b3a-0f1e-4d2c-8b3a-4f5e6d7c8b9a'
/**
 * Stands for the check whether more of the product fits into the cart: true means there is room.
 */
const left = vi.fn(() => true)
const future = '2099-01-01T00:00:00Z'

/**
 * The record has to be in the store, not just passed on: _format asks for prices and availability
 * by id. Fields given here replace the defaults, so a test that sets price loses the 10,50.
 */
const view = (record: Partial<ProductRecord> = {}): ProductView => {
  const product = { id, clientid: 'b', divisionid: category, price: { Delivery: '10,50' }, ...record }
  vimo.datas.products[id] = product
  return _format(id) as ProductView
}

beforeEach(() => {
  // The mock outlives a test, and the stock cases may leave it at false.
  left.mockReturnValue(true)
  const icons = {
    dairy: { en_CA: 'May contain dairy products', src: 'dairy.webp' },
    nuts: { en_CA: 'May contain nuts', src: 'nuts.webp' },
  }
  Object.assign(globalThis, { locales: { products: { spicy: { src: 'spicy.webp' }, allergies: { icons } } } })
  openSite({
    cfg: { site: { id: 's', theme: 't' }, supportedLanguages: { system: ['en_CA', 'fr_CA'] } },
    isUUID: () => true,
    modules: { categories: { _branch: () => 'b' } },
    datas: {
      branchs: { b: { id: 'b', configs: { pos: { stockunits: { enabled: '1' } } } } },
      cart: { ...emptyCart(), branch: 'b', mode: 'Delivery' },
      categories: { b: { [category]: { id: category, parent: category } } },
      user: null,
    },
  })
  Object.assign(vimo.modules.products, {
    stock: { enabled: () => true },
    addToCart: { build: { checkAvailableQty: left } },
  })
  vimo.datas.tpls = {}
})

test('a record without English texts shows its French ones, and neither language leaves no name', () => {
  const french = { fr_CA: { name: 'Poire', description: 'Mûre' } }
  // The English texts are written into the stored record, so each call gets its own copy of the
  // locales and french keeps its single language.
  expect(view({ locales: { ...french } })).toMatchObject({ name: 'Poire', description: 'Mûre' })
  expect((vimo.datas.products[id] as ProductRecord).locales!.en_CA).toEqual(french.fr_CA)
  expect(view({ locales: { en_CA: { description: 'Ripe' }, ...french } })).toMatchObject({ name: 'Poire' })
  expect(view({ locales: { en_CA: '' as never, ...french } })).toMatchObject({ name: 'Poire' })
  expect(view()).toMatchObject({ name: false, description: '' })
  expect(_format('unknown')).toBe(false)
  vimo.datas.products[id] = 'loading'
  expect(_format(id)).toBe(false)
})

test('the regular price stays beside a special one; what is put together from nothing shows none', () => {
  const special = [{ startDate: '2020-01-01T00:00:00Z', endDate: future, unitPrice: '8,25' }]
  expect(view({ price: { Delivery: '10,50', special } })).toMatchObject({
    price: 10.5,
    specialPrice: 8.25,
    specialPrice_locale: '$8.25',
  })
  // A special price of 0 still counts as a price, unlike false. The unit price is then 0, while
  // the least price stays regular: 10 x 3 = 30.
  const free = [{ ...special[0]!, unitPrice: '0' }]
  expect(view({ price: { Delivery: '10', special: free }, minQty: 3 })).toMatchObject({ unitPrice: 0, leastPrice: 30 })
  expect(view()).toMatchObject({ price: 10.5, specialPrice: false, specialPrice_locale: null, showPrice: true })
  // With no price, only a product that can be customized hides it and loads its extras early; a
  // plain one shows its 0.
  const extras = { enabled: '1', groups: [{ type: 'single', label: {}, items: ['x'] }] } as ProductRecord['extras']
  expect(view({ price: {}, extras })).toMatchObject({ showPrice: false, preloadExtras: true, customizable: true })
  expect(view({ price: {} })).toMatchObject({ showPrice: true, customizable: false })
})

// Expected entries join image id and index. A repeated picture is dropped but keeps its place in
// the count, so c after a, b, a gets 3. Without an images list there is no gallery, even with a
// main picture.
test.each([
  [{ images: ['a', 'b', 'a'], imageid: 'c' }, ['a0', 'b1', 'c3']],
  [{ images: ['a', 'b'], imageid: 'b' }, ['a0', 'b1']],
  [{ images: [], imageid: 'c' }, ['c0']],
  [{ imageid: 'c' }, []],
])('the gallery of %j', (record, expected) => {
  const gallery = new DOMParser().parseFromString(view(record).gallery, 'text/html')
  const holders = [
    ...gallery.querySelectorAll<HTMLElement>('.ProductImage[data-image-loaded="false"] > [light-gallery]'),
  ]
  expect(holders.map(({ dataset }) => `${dataset.imgId}${dataset.index}`)).toEqual(expected)
})

test.each([
  ['told, none left', { action: 'notify', units: 0 }, true, {}, { outOfStock: true }],
  ['told, not counted', { action: 'notify' }, true, {}, { outOfStock: false, inStock: false }],
  ['all of it in the cart', { action: 'notify', units: 2 }, false, {}, { outOfStock: true, inStock: 2 }],
  ['all of it in the cart, and hidden then', { units: 2 }, false, { action: 'disable' }, { isAvailable: false }],
])('stock: %s', (_, stock, hasRoom, branchStock, expected) => {
  left.mockReturnValue(hasRoom)
  Object.assign(vimo.datas.branchs.b!.configs!.pos!.stockunits!, branchStock)
  // Enabled on all seven days, so that the result doesn't hang on the weekday of the test run.
  const always = { enabled: '1', days: Array(7).fill('1') } as const
  expect(view({ stock, enabled: { ...always, Delivery: always } })).toMatchObject(expected)
  // With counting off, _formatStock returns before it looks at units or the cart, so availability
  // stays as the product rules gave it.
  vimo.modules.products.stock = { enabled: () => false } as never
  expect(view({ stock, enabled: { ...always, Delivery: always } })).toMatchObject({
    outOfStock: false,
    isAvailable: true,
  })
})

test('groups count from 0, and preparation times may be numbers or records', () => {
  expect([undefined, 1, 2].map((catGrp) => view({ catGrp }).catGrp)).toEqual([0, 0, 1])
  const times = [{ unit: 4 }, 7, { unit: 0 }, undefined]
  // Only a time above 0 reaches the view: a unit of 0 and a missing time both leave preptime
  // unset.
  expect(times.map((time) => view({ preparation: { time } }).preptime)).toEqual([4, 7, undefined, undefined])
  expect(view({ minQty: 0 }).minQty).toBe(1)
})

test('icons tell of allergens that have one, and of hot dishes beside them', () => {
  const infos = {
    allergies: { peanutFree: '1', contains: { dairy: true, dust: true, eggs: false, nuts: '1' } },
    pungency: { custom: { level: { value: 2, scale: 3 } } },
  } as unknown as ProductRecord['infos']
  const { notif } = view({ infos })
  expect(notif).toContain('assets/spicy.webp')
  expect(notif).toContain(' x 2/3')
  expect(notif).toContain('assets/nuts.webp')
  // Spicy, dairy and nuts: dust has no icon in the legend, and eggs are marked as not contained.
  expect(notif?.match(/<img/g)).toHaveLength(3)
  expect(infos!.allergies!.peanutFree).toBe(true)
  // Only an empty text, 0 and false mean that an allergen is absent; anything else, such as traces
  // or 2, names it.
  const contains = { dairy: 'traces', eggs: '0', mustard: 'false', nuts: 2, soja: '', wheat: 0 } as never
  expect(view({ infos: { allergies: { contains } } }).infos).toMatchObject({
    allergies: { contains: { dairy: true, eggs: false, mustard: false, nuts: true, soja: false, wheat: false } },
  })
  // Without allergies in the record even the icon for hot dishes is left out, and without infos
  // there is no notice at all.
  expect(view({ infos: { pungency: infos!.pungency } }).notif).toBe('<div class="notifsArea"></div>')
  expect(view().notif).toBeUndefined()
})

test('the heart of a favourite is filled, also when the favourites come before the customer', () => {
  vi.useFakeTimers()
  const datas = [{ id: 'f', productid: id, active: 1, data: {} }]
  // The favourites arrive while user is still null. The customer is set before the fake clock
  // moves on, and the heart must be filled after those 100 milliseconds.
  vimo.modules.products.routeEvent({ module: 'products', action: 'getFavoriteProducts', datas })
  vimo.datas.user = { id: 'u' }
  vi.advanceTimersByTime(100)
  vi.useRealTimers()
  expect(view().favorite).toBe(true)
})
