/*
 * Checks what the statistics module tells each outside service, without any of them being loaded.
 * Before each test the site is opened anew and the services' globals on page are replaced by
 * recorders that write into told, while elements meant for the body land in added. The tests then
 * call track, gec or dblClick and compare the records. Many reports are held back by timers, so
 * the clock is a fake one and is moved by hand.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../core/customer'
import { openSite } from '../../core/fixture'
import '../../core/functions/strings'
import { haveServices } from '../../../demo/services'
import type { CartItem } from '../../core/records'
import { vimo } from '../../core/vimo'
import type { OrderRecord } from '../checkout/protocol'
import './stats'
import { pathOf } from './events'
import { startPiwik } from './loaders'
import { page } from './services'

const { gec, track, _status, _t } = vimo.stats
/**
 * The ids of a small tree: hot lies within soups, and the product soup belongs to hot.
 */
const [soups, hot, soup] = ['soups', 'hot', 'soup']

type Words = unknown[]
/** What each service was told. */
let told: { google: Words[]; tagManager: unknown[]; pixel: Words[] }
/** The frames and pictures that the page was given. */
const added: HTMLElement[] = []
/**
 * A function, because the options are set up again for each test and a kept reference would point
 * to the former ones.
 */
const googleOptions = () => vimo.datas.options.analytics!.google!

beforeEach(() => {
  vi.useFakeTimers()
  added.length = 0
  // On the page they would load what they name.
  document.body.append = (...parts) => void added.push(...(parts as HTMLElement[]))
  location.hash = ''
  // Replaced before the globals are set below: the tag manager gets this very array as its data
  // layer, while the two other recorders look told up at each call.
  told = { google: [], tagManager: [], pixel: [] }
  openSite({
    cfg: { settings: { productionhost: location.hostname } },
    datas: {
      cart: { branch: 'b', customers: [] },
      categories: { b: { [soups]: { name: 'Soups &amp; more' }, [hot]: { name: 'Hot', parent: soups } } },
      products: { [soup]: { id: soup, codepos: 'S 1', defaultname: 'Pho &amp; herbs', divisionid: hot } },
      userOrders: {},
    },
  })
  vimo.modules.categories = { _branch: (id: string) => id } as never
  vimo.modules.checkout = { results: { _vars: {} } } as never
  vimo.modules.products = { single: { load: vi.fn() } } as never
  haveServices(vimo.datas as never)
  // vimo.stats is one object for all tests, so trackers that a former test put there have to go.
  _t.g.t = _t.s.t = null
  Object.assign(_status, { facebook: true, google: { analytics: true, tagManager: true } })
  Object.assign(page, {
    _gaq: (...words: Words) => void told.google.push(words),
    _gtmDataLayer: told.tagManager,
    _fbq: (...words: Words) => void told.pixel.push(words),
  })
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => void vi.useRealTimers()
})

// Each row gives the settings, the hash, and whether anything may be reported. In the last row the
// site is the production one, yet nothing goes out, since the hash holds an address.
test.each([
  ['the production site', {}, '', true],
  ['a test site', { settings: { productionhost: 'example.com' } }, '', false],
  ['a deployment without a production site', { settings: { productionhost: '' } }, '', false],
  ['the phone app', { settings: {}, mobile: true, issandbox: false }, '', true],
  ['a phone app for tests', { settings: {}, mobile: true, issandbox: true }, '', false],
  ['an address that names a customer', {}, '#!/guestSignup/camille%40example.com', false],
])('%s is reported: %s', (_name, cfg, hash, isReported) => {
  Object.assign(vimo.cfg, cfg)
  location.hash = hash
  track.category('x')
  track.product.cart.add({ id: soup, qty: 1 } as CartItem)
  // The two calls together reach all three services, so each must have heard something, or none of
  // them.
  expect([told.google, told.tagManager, told.pixel].map(({ length }) => length > 0)).toEqual(Array(3).fill(isReported))
})

test('a page is told by its way from the site down, once the service takes it', () => {
  // The last part, the site's name, is dropped and the rest is turned round: Pho - Soups - Demo
  // becomes Soups/Pho. A title of one part is kept, with its apostrophe turned into a hyphen.
  expect(['Pho - Soups - Demo', "Today's menu", 'A - B'].map(pathOf)).toEqual(['Soups/Pho', 'Today-s menu', 'A'])
  _status.google.analytics = false
  track.page('Cart - Demo')
  track.page('Checkout - Demo')
  // While the service is not ready the pages wait and are not lost: 1200 ms bring nothing, and
  // within 500 ms of its being ready both arrive in the order they were tracked.
  vi.advanceTimersByTime(1200)
  expect(told.google).toEqual([])
  _status.google.analytics = true
  vi.advanceTimersByTime(500)
  expect(told.google.map(([, , path]) => path)).toEqual(['OnlineOrdering/Cart', 'OnlineOrdering/Checkout'])
})

test('the web statistics count nobody under the id of a customer who has left', () => {
  const counted: unknown[] = []
  const tracker = () => {
    let owner = ''
    return {
      enableLinkTracking() {},
      enableHeartBeatTimer() {},
      setDocumentTitle() {},
      setUserId: (id: string) => void (owner = id),
      resetUserId: () => void (owner = ''),
      trackPageView: () => void counted.push(owner),
    }
  }
  Object.assign(page, { Piwik: { getTracker: tracker } })
  vimo.cfg.settings!.statsurl = 'https://statistics.example.com'
  vimo.datas.user = { id: 'camille' }
  startPiwik()
  // Piwik's own script would call this once loaded; here the test does so.
  page.piwikAsyncInit!()
  track.page('Cart - Demo')
  // The start and the first page make four counts, all for camille. After forgetCustomer the next
  // page adds two, both without an owner.
  expect(counted).toEqual(Array(4).fill('camille'))
  forgetCustomer()
  track.page('Sign in - Demo')
  expect(counted.slice(4)).toEqual(['', ''])
})

test('control entries decide on the page view, and go out when the others are refused', () => {
  const entries = [
    { event: 'addProduct', data: { id: 'S1' } },
    { event: ':setAction', data: 'add' },
  ]
  const names = (given: typeof entries): unknown[] => {
    // Emptied in place, so that each call sees its own words only. A send is listed by what it
    // sends, here pageview, and the others by their command.
    told.google.length = 0
    gec.event(given)
    return told.google.map(([name, what]) => (name === 'send' ? what : name))
  }
  expect(names(entries)).toEqual(['ec:addProduct', 'ec:setAction', 'pageview'])
  // Put in front, the stop holds back both the setAction entry and the page view, but not the
  // ordinary event.
  expect(names([{ event: ':stop', data: '' }, ...entries])).toEqual(['ec:addProduct'])
  googleOptions().ecommerce!.events!.addProduct = '0'
  // With addProduct switched off, the control entry still goes out, though no page view follows.
  expect(names(entries)).toEqual(['ec:setAction'])
})

test('phones have a Floodlight activity of their own if it is complete, and its address is encoded', () => {
  const frames = (): string[] => {
    added.length = 0
    vimo.stats.dblClick.event({ event: 'purchase', order: 'a/1' })
    return added.map((holder) => new URL(holder.querySelector('iframe')!.src).pathname)
  }
  const { events } = googleOptions().dblClick!
  Object.assign(events!, {
    purchase: { enabled: '1', id: '7', cat: 'a;b' },
    purchase_mobile: { enabled: '1', id: '', cat: 'phone' },
  })
  vimo.cfg.mobile = true
  // The phone's activity has no id, so the general one with 7 is used. The semicolon separates the
  // parameters of this address, so the one in a;b must be written as %3B, and the slash of the
  // order as %2F.
  expect(frames()).toEqual(['/activityi;src=7;cat=a%3Bb;ord=a%2F1'])
  events!.purchase_mobile!.id = '8'
  expect(frames()).toEqual(['/activityi;src=8;cat=phone;ord=a%2F1'])
  events!.purchase_mobile!.enabled = events!.purchase!.enabled = '0'
  expect(frames()).toEqual([])
})

/**
 * The amounts are text, as in a record, and fit together: 2 x 10.00 + 28.90 makes the subtotal of
 * 48.90, and the taxes 1.95 + 3.89 + 0.50 make 6.34. The second product is absent from the
 * catalogue, so its name must come from the order.
 */
const order = {
  id: 'o1',
  amounts: {
    subTotal: '48.90',
    total: '52.24',
    discounts: '3.00',
    fees: { Delivery: '4.99' },
    taxes: [{ amount: '1.95' }, { amount: '3.89' }, { amount: '0.50' }],
  },
  products: [
    { crow: 0, items: [{ id: soup, divisionid: hot, price: '10.00', qty: 2, promo: { name: 'Two for one' } }] },
    { crow: 1, items: [{ id: 'gone', name: 'Tea', price: '28.90', qty: 1 }] },
  ],
} as unknown as OrderRecord

test('a purchase is told with its real amounts, whatever one of the services does', () => {
  vimo.datas.userOrders = { o1: order }
  const trackEcommerceOrder = vi.fn()
  const failing = (): never => {
    throw new Error('blocked')
  }
  // Two of the services throw as soon as they are called; the others must still be told.
  _t.g.t = { trackEcommerceOrder: failing } as never
  _t.s.t = { trackEcommerceOrder } as never
  page._gaq = failing
  track.order('o1')
  // In Piwik's order: id, total, subtotal, tax, shipping and discount, all amounts turned into
  // numbers.
  expect(trackEcommerceOrder).toHaveBeenCalledWith('o1', 52.24, 48.9, 6.34, 4.99, 3)
  const [purchase, conversion] = told.tagManager as [{ ecommerce: object }, ArrayLike<unknown>]
  expect(purchase.ecommerce).toMatchObject({
    purchase: {
      actionField: { id: 'o1', revenue: 48.9, tax: 6.34, shipping: 4.99 },
      products: [
        { name: 'Pho & herbs', id: 'S 1', category: 'Hot', quantity: 2, coupon: 'Two for one' },
        { name: 'Tea', id: '', category: '', quantity: 1, coupon: '' },
      ],
    },
  })
  // A real list would be taken for the call of a method.
  expect(Array.isArray(conversion)).toBe(false)
  expect(Array.from(conversion).slice(0, 2)).toEqual(['event', 'conversion'])
  expect(told.pixel).toEqual([['track', 'Purchase', { value: 48.9, currency: 'CAD' }]])
})

// The last column counts the tag manager's entries and the pictures. A purchase that the tag
// manager does not handle goes by picture; one that it does handle gets the picture too only if
// the override is 1.
test.each([
  ['the tag manager alone', '1', '0', [2, 0]],
  ['the picture alone', '0', '0', [0, 1]],
  ['both', '1', '1', [2, 1]],
] as const)('an advertised purchase is told by %s', (_name, managed, override, counts) => {
  vimo.datas.userOrders = { o1: order }
  googleOptions().tagManager!.events!.purchase = managed
  googleOptions().adwords!.overrideGTMPurchase = override
  track.order('o1')
  const pictures = added.filter((element) => element instanceof HTMLImageElement).map(({ src }) => src)
  expect([told.tagManager.length, pictures.length]).toEqual(counts)
  if (pictures[0]) expect(pictures[0]).toContain('/AW-1234567/?value=48.9&label=order%20placed&')
})

test('the checkout is told once all products are known, with the lines of everybody', () => {
  const { products } = vimo.datas
  const late = products[soup]!
  // A text in place of the record marks a product that is still on its way.
  products[soup] = 'loading'
  vimo.datas.cart.customers = order.products.map((customer) => ({ ...customer }))
  // Known by its id alone, which is enough not to hold the report back.
  products.gone = { id: 'gone' }
  location.hash = '#!/checkout'
  track.checkout.page()
  vi.advanceTimersByTime(1000)
  expect(told.tagManager).toEqual([])
  products[soup] = late
  // One event with two products, one from each of the two customers, comes within 100 ms of the
  // record's arrival.
  vi.advanceTimersByTime(100)
  expect(told.tagManager).toMatchObject([{ event: 'checkout', ecommerce: { checkout: { products: [{}, {}] } } }])
})
