import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ProductRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import { followChoice } from '../system/screens'
import { asked, drinks, elsewhere, here, names, openMenu, product, soups } from './fixture'
import { isForThisOrder, noteOrder } from './list'
import type { ProductBatch } from './protocol'

const { products } = vimo.modules
const show = (id: string, from = 0, vars = {}): void => {
  vimo.datas.cart.category = id
  document.querySelector('.colwrapper')!.innerHTML = `
    <div id="productsPage" data-catid="${id}">
      <span class="productsCount"></span><p class="noProductsFound" style="display: none"></p>
      <div class="ProductsList"><ul></ul></div><footer></footer>
    </div>`
  products._get(id, from, vars)
}
const itemsOf = (records: ProductRecord[]): ProductBatch['items'] =>
  Object.fromEntries(records.map((record) => [record.id, record]))
const batch = (start: number, count: number, total: number, more: Partial<ProductBatch> = {}): ProductBatch => ({
  result: 'success',
  items: itemsOf(Array.from({ length: count }, (_, index) => product(start + index))),
  start,
  count,
  totalAvailable: total,
  divisionid: drinks,
  ...more,
})
const listed = (): number => document.querySelectorAll('.ItemContainer').length
const text = (selector: string): string => document.querySelector(selector)!.textContent!.trim()
const starts = (): unknown[] => asked.filter(({ name }) => name === 'products/get').map(({ datas }) => datas.start)

/** The elements whose coming into view somebody waits for. */
const awaited = new Map<Element, (entries: object[]) => void>()
class Observer {
  constructor(private readonly see: (entries: object[]) => void) {}
  observe(element: Element): void {
    awaited.set(element, this.see)
  }
  unobserve(): void {}
}
function scrollToEnd(): void {
  for (const [element, see] of [...awaited]) {
    awaited.delete(element)
    if (element.isConnected) see([{ isIntersecting: true, target: element }])
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('IntersectionObserver', Observer)
  awaited.clear()
  openMenu()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a category comes in batches; whoever leaves early finds the rest later, and asks for nothing twice', () => {
  Object.assign(vimo.cfg.site, { productsPerBatch: '6' })
  show(drinks)
  asked[0]!.answer(batch(0, 6, 13))
  vi.advanceTimersByTime(100)
  expect([listed(), text('.productsCount')]).toEqual([6, '13 items'])
  show(soups)
  show(drinks)
  vi.advanceTimersByTime(100)
  expect(listed()).toBe(6)
  // The merchant changes the last one meanwhile.
  products.update.list(product(5).id)
  scrollToEnd()
  expect(starts()).toEqual([0, 0, 6])
  asked.at(-1)!.answer(batch(6, 6, 13))
  asked.at(-1)!.answer(batch(6, 6, 13))
  vi.advanceTimersByTime(100)
  scrollToEnd()
  asked.at(-1)!.answer(batch(12, 1, 13))
  scrollToEnd()
  expect(starts()).toEqual([0, 0, 6, 12])
  show(soups)
  show(drinks)
  vi.advanceTimersByTime(200)
  scrollToEnd()
  expect([listed(), text('.productsCount')]).toEqual([13, '13 items'])
  expect(starts()).toHaveLength(5)
})

test('what comes late is kept, and leaves the page alone', () => {
  show(drinks)
  show(soups)
  asked[0]!.answer(batch(0, 0, 0, { result: 'error', errormsg: 'no_products_found' }))
  expect(document.querySelector<HTMLElement>('.noProductsFound')!.style.display).toBe('none')
  asked[0]!.answer(batch(0, 6, 13))
  expect([listed(), text('.productsCount')]).toEqual([0, ''])
  asked[1]!.answer({ result: 'error', errormsg: 'no_products_found', items: {} })
  expect(document.querySelector<HTMLElement>('.noProductsFound')!.style.display).not.toBe('none')
})

test('dishes that come while the page of the promotions is loading fetch nobody back to it', async () => {
  location.hash = '#!/category/promos'
  show(drinks)
  asked[0]!.answer(batch(0, 6, 6))
  location.hash = '#!/cart'
  await vi.dynamicImportSettled()
  expect(location.hash).toBe('#!/cart')
})

test('products that can’t be had now leave no empty page, and lead on to those that can', () => {
  const isNone = (): boolean => document.querySelector<HTMLElement>('.noProductsFound')!.style.display !== 'none'
  const off = (start: number): ProductBatch['items'] =>
    itemsOf(Array.from({ length: 6 }, (_, index) => product(start + index, { enabled: { enabled: '0' } })))
  show(drinks)
  asked[0]!.answer(batch(0, 6, 12, { items: off(0) }))
  vi.advanceTimersByTime(600)
  expect([isNone(), starts()]).toEqual([false, [0, 6]])
  asked[1]!.answer(batch(6, 6, 12, { items: off(6) }))
  vi.advanceTimersByTime(600)
  asked[2]!.answer({ result: 'error', errormsg: 'no_products_found' })
  expect([isNone(), text('.productsCount'), document.querySelectorAll('li').length]).toEqual([true, '', 0])
})

test.each<[string, Partial<ProductRecord>, () => void]>([
  [
    'the merchant turns on',
    { enabled: { enabled: '0' } },
    () => {
      products.single.load(product(1).id, false, true)
      asked.at(-1)!.answer({ item: product(1) })
    },
  ],
  [
    'is there again',
    { stock: { units: 0, action: 'notify' } },
    () => products.stock.update({ datas: { id: product(1).id, units: 2 } }),
  ],
])('whoever comes back to a category finds a dish that %s meanwhile', (_, record, change) => {
  vimo.datas.branchs[here]!.configs!.pos!.stockunits = { enabled: '1', action: 'disable' }
  show(drinks)
  noteOrder()
  asked[0]!.answer(batch(0, 2, 2, { items: itemsOf([product(0), product(1, record)]) }))
  expect([listed(), isForThisOrder()]).toEqual([1, true])
  change()
  expect(isForThisOrder()).toBe(false)
})

test('a category is drawn anew for another day: after midnight, or when a catering is wanted on another one', () => {
  vi.setSystemTime('2027-01-05T04:50:00Z')
  noteOrder()
  vi.advanceTimersByTime(300_000)
  expect(isForThisOrder()).toBe(true)
  vi.advanceTimersByTime(600_000)
  expect(isForThisOrder()).toBe(false)
  const catering = { duedate: '2027-01-09 12:00' }
  Object.assign(vimo.datas.cart, { mode: 'Catering', catering })
  noteOrder()
  catering.duedate = '2027-01-10 12:00'
  expect(isForThisOrder()).toBe(false)
})

test('a dish leaves the featured ones with its category, and comes back with it', () => {
  show('featured')
  asked[0]!.answer(
    batch(0, 2, 2, { divisionid: 'featured', items: itemsOf([product(0), product(1, { divisionid: soups })]) }),
  )
  vi.advanceTimersByTime(100)
  const seen = (): number => document.querySelectorAll('.ItemContainer:not([style*="none"])').length
  const turn = (enabled: '0' | '1'): number => {
    const options = { availability: { disabledByBranch: { [here]: { enabled } } } }
    vimo.modules.categories._update({ clientid: here, id: soups, options })
    return seen()
  }
  expect([seen(), turn('1'), turn('0')]).toEqual([2, 1, 2])
})

test('what is offered before the checkout follows the mode that is chosen beside it', () => {
  const outContent = (html: string): void => vimo.layout.outContent('#Pane-Content .colwrapper', html)
  vimo.modules.system = { outContent, title: { set() {} } } as never
  document.body.setAttribute('vimo-page', 'complements')
  location.hash = '#!/complements'
  const on = { enabled: '1', days: Array(7).fill('1') } as const
  const cake = product(1, { price: { Carryout: '10', Delivery: '12' }, enabled: { ...on, Carryout: on, Delivery: on } })
  const price = (): string => {
    asked.findLast(({ name }) => name === 'products/get')!.answer(batch(0, 1, 1, { items: itemsOf([cake]) }))
    vi.advanceTimersByTime(100)
    return text('.regularPrice')
  }
  products.load('complements')
  expect(price()).toBe('$10.00')
  vimo.datas.cart.mode = 'Delivery'
  followChoice()
  expect(price()).toBe('$12.00')
  document.body.removeAttribute('vimo-page')
})

test('a category may show products of another one, whose own order they leave alone', () => {
  const guest = product(9, { divisionid: soups })
  const own = (number: number): ProductRecord => product(number, { divisionid: soups })
  const order = (): string[] => [...document.querySelectorAll('.ItemContainer')].map(({ id }) => id.slice(7, 15))
  show(drinks)
  asked[0]!.answer(batch(0, 2, 2, { items: itemsOf([product(0), guest]) }))
  show(soups)
  asked[1]!.answer(batch(0, 2, 2, { items: itemsOf([own(8), guest]), divisionid: soups }))
  show(drinks)
  asked[2]!.answer(batch(0, 2, 2, { items: itemsOf([product(0), guest]) }))
  expect(order()).toEqual(['e0000000', 'e0000009'])
  show(soups)
  expect([order(), asked.length]).toEqual([['e0000008', 'e0000009'], 3])
})

test('a list lacks nothing that is on its way again', () => {
  show(drinks)
  asked[0]!.answer(batch(0, 2, 2))
  products.single.load(product(1).id, false, true)
  show(drinks)
  asked.at(-1)!.answer(batch(0, 2, 2))
  expect(listed()).toBe(2)
})

test('products that are known show, though nobody tells what has changed', () => {
  show(drinks)
  asked[0]!.answer(batch(0, 2, 2, { lastUpdated: 7 }), Date.now())
  vi.advanceTimersByTime(86_400_001)
  show(drinks)
  expect(listed()).toBe(0)
  vi.advanceTimersByTime(20_100)
  expect([listed(), text('.productsCount')]).toEqual([2, '2 items'])
})

test.each([
  ['name-asc', 'language', 2],
  ['name-asc', 'mode', 1],
  ['price-asc', 'mode', 2],
  ['price-asc', 'language', 1],
])('a list by %s begins anew in another %s', (sort, changed, requests) => {
  vimo.datas.cart.layoutopts.sortProducts = sort
  show(drinks)
  asked[0]!.answer(batch(0, 2, 2))
  if (changed === 'mode') vimo.datas.cart.mode = 'Delivery'
  else vimo.cfg.language = 'fr_CA'
  show(drinks)
  expect(starts()).toHaveLength(requests)
})

test('products that the server failed to give are asked for again when the customer scrolls on', () => {
  show(drinks)
  asked[0]!.answer(batch(0, 6, 13))
  vi.advanceTimersByTime(100)
  scrollToEnd()
  asked.at(-1)!.answer({ ...batch(6, 0, 0), result: 'error', errormsg: 'busy' })
  scrollToEnd()
  expect([starts(), listed()]).toEqual([[0, 6], 6])
  dispatchEvent(new Event('scroll'))
  scrollToEnd()
  expect(starts()).toEqual([0, 6, 6])
  asked.at(-1)!.answer(batch(6, 6, 13))
  vi.advanceTimersByTime(100)
  expect(listed()).toBe(12)
})

test('the answer has no say in where the products go, nor in what the next menu shows', () => {
  show(drinks)
  asked[0]!.answer(batch(0, 6, 6, { vars: { selector: 'body' }, divisionid: soups }))
  vi.advanceTimersByTime(100)
  expect(document.querySelectorAll('#productsPage .ItemContainer')).toHaveLength(6)
  show(drinks, 0, { force: true })
  vimo.datas.cart.branch = elsewhere
  asked.at(-1)!.answer(batch(20, 6, 6))
  expect(vimo.datas.products[product(20).id]).toBeUndefined()
})

test('a held record stays; changes replace it, and bring the prices of the branch', () => {
  const held = (vimo.datas.products[product(0).id] = product(0, { stock: { units: 2 } }))
  show(drinks)
  asked[0]!.answer(batch(0, 2, 2, { lastUpdated: 7 }), Date.now())
  expect(vimo.datas.products[held.id]).toBe(held)
  vi.advanceTimersByTime(86_400_001)
  show(soups)
  show(drinks)
  const again = asked.at(-1)!
  expect(again.datas).toMatchObject({ start: 0, updatedSince: 7 })
  again.answer(batch(0, 1, 2, { updatedSince: 7 }), Date.now())
  expect(vimo.datas.products[held.id]).not.toBe(held)
  expect(text('#loadingOverlay')).toBe('Loading prices 1/2, please wait...')
  const own = asked.filter(({ name }) => name === 'products/getPriceAndStatusOverride')
  own[0]!.answer({ id: held.id, branch: here, priceOverride: { [here]: { price: { Carryout: '12' } } } })
  expect(text('#loadingOverlay')).toContain('2/2')
  own[1]!.answer({ id: product(1).id, branch: here })
  expect(listed()).toBe(2)
  expect(products.getProductPrice(held.id)).toBe(12)
})

test('another branch with the same menu has a stock of its own', () => {
  vimo.datas.options.centralmenu = { enabled: '1', branch: here }
  const stocked = (units: number): ProductBatch =>
    batch(0, 1, 1, { items: itemsOf([product(0, { stock: { units, action: 'notify' } })]) })
  show(drinks)
  asked[0]!.answer(stocked(0))
  expect(text('.stockUnits')).toBe('Out of stock')
  vimo.datas.cart.branch = elsewhere
  products.getAllPricesOverride()
  show(drinks)
  asked.at(-1)!.answer(stocked(3))
  expect(text('.stockUnits')).toBe('In stock')
})

test('products that come after another branch has been chosen get its prices', () => {
  vimo.datas.options.centralmenu = { enabled: '1', branch: here }
  show(drinks)
  vimo.datas.cart.branch = elsewhere
  asked[0]!.answer(batch(0, 1, 1))
  const priceOverride = { [elsewhere]: { price: { Carryout: '12' } } }
  asked.at(-1)!.answer({ id: product(0).id, branch: elsewhere, priceOverride })
  expect(text('.regularPrice')).toBe('$12.00')
})

test('prices that never come leave the page after a while', () => {
  const done = vi.fn()
  const ids = Array.from({ length: 9 }, (_, index) => product(index).id)
  for (const id of ids) vimo.datas.products[id] = 'loading'
  products.getAllPricesOverride(ids, done)
  vi.advanceTimersByTime(10_000)
  expect([text('#loadingOverlay'), done.mock.calls.length]).toEqual(['', 1])
  vi.advanceTimersByTime(60_000)
  expect(done).toHaveBeenCalledOnce()
})

test('a live site has files, which know neither another order nor changes; their stock is asked for', async () => {
  const fetched = vi.fn(async (address: string) => {
    const file = batch(Number.parseInt(address.at(-6)!, 10), 1, 7)
    // Some files have a list.
    return Response.json(file.start ? { ...file, items: Object.values(file.items) } : file)
  })
  vi.stubGlobal('fetch', fetched)
  vimo.datas.options.env = 'live'
  show(drinks)
  await vi.waitFor(() => expect(names()).toEqual(['products/getStock']))
  expect(fetched.mock.calls[0]![0]).toBe(`/files/demo/products/${drinks}/0.json`)
  // Nobody orders what may be sold out, unless the count keeps him waiting.
  const isBlocked = (): boolean[] =>
    [...document.querySelectorAll('.addFromList')].map((one) => one.matches('.disabled'))
  expect([isBlocked(), text('.stockUnits')]).toEqual([[true], ''])
  products._get(drinks, 6)
  await vi.advanceTimersByTimeAsync(50)
  expect(isBlocked()).toEqual([true, true])
  asked[1]!.answer({ stock: { units: 3, action: 'notify' } })
  expect(isBlocked()).toEqual([true, false])
  await vi.advanceTimersByTimeAsync(1500)
  expect(isBlocked()).toEqual([false, false])
  asked[0]!.answer({ stock: { units: 0, action: 'notify' } })
  expect([isBlocked(), text('.stockUnits')]).toEqual([[true, false], 'Out of stock'])
  vimo.datas.cart.layoutopts.sortProducts = 'price-asc'
  show(drinks)
  expect(asked.at(-1)).toMatchObject({ name: 'products/get', datas: { sort: 'price-asc', start: 0 } })
  expect(fetched).toHaveBeenCalledTimes(2)
})

test('files that hang are waited for once; then the server is asked for a while', async () => {
  const hang = (_address: string, { signal }: { signal: AbortSignal }): Promise<never> =>
    new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  const fetched = vi.fn(hang)
  vi.stubGlobal('fetch', fetched)
  vimo.datas.options.env = 'live'
  show(drinks)
  await vi.advanceTimersByTimeAsync(2900)
  expect(starts()).toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  expect(starts()).toEqual([0])
  products._get(drinks, 6)
  expect([starts(), fetched.mock.calls.length]).toEqual([[0, 6], 1])
  await vi.advanceTimersByTimeAsync(60_000)
  products._get(drinks, 12)
  expect([starts(), fetched.mock.calls.length]).toEqual([[0, 6], 2])
})
