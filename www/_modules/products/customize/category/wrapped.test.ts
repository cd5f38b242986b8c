/*
 * Tests the choice that stands for the product list of a grouped category: the text of its
 * options, what it offers as products are turned off and on, and whether a filled form outlives a
 * reload. Requests are collected in asked and answered by hand, and fake timers are then moved on
 * so that the delayed drawing takes place. Each test starts from a fresh menu with one grouped
 * category and an empty list on the page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { asked, category, drinks, here, openMenu, product } from '../../fixture'
import '../../../categories/page'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import './wrapped'

const { products } = vimo.modules
const on = { enabled: '1' } as const
const [small, large, huge] = [product(1), product(2), product(3)]

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  vimo.datas.categories[here] = { [drinks]: category(drinks, { options: { groupProducts: on } } as never) }
  vimo.datas.cart.category = drinks
  document.querySelector('.colwrapper')!.innerHTML =
    `<div id="productsPage" data-catid="${drinks}"><div class="ProductsList"><ul></ul></div></div>`
})
afterEach(() => void vi.useRealTimers())

/**
 * Looked up at each call, so that a redraw which replaces the element can't leave a test with the
 * old one.
 */
const list = (): HTMLSelectElement => document.querySelector('.chooser select')!
/**
 * Disabled options are skipped, so the placeholder and whatever can't be ordered don't count as
 * offered.
 */
const offered = (): string[] => [...list().options].flatMap(({ disabled, value }) => (disabled ? [] : value))
const change = async (number: number, enabled: '0' | '1'): Promise<void> => {
  const { id, enabled: status } = product(number)
  products.single.load(id, false, true)
  // The newest request is taken to be the one for this product, so load has to send it before it
  // returns.
  asked.at(-1)!.answer({ item: product(number, { enabled: { ...status, enabled } }) })
  await vi.advanceTimersByTimeAsync(200)
}

const show = async (...products: ProductRecord[]): Promise<void> => {
  vimo.modules.products._get(drinks, 0)
  const items = Object.fromEntries(products.map((one) => [one.id, one]))
  const count = products.length
  // The first request of the test must be the one for the list, so nothing may be asked before
  // show. The count equals totalAvailable, which makes this one answer the complete list.
  asked[0]!.answer({ result: 'success', items, start: 0, count, totalAvailable: count, divisionid: drinks })
  await vi.advanceTimersByTimeAsync(200)
}

test.each([
  ['how many are left', '1', 'Drink 1 - $10.00  (4 In stock)'],
  ['nothing of a stock that nobody counts', '0', 'Drink 1 - $10.00'],
] as const)('the choice says %s', async (_, enabled, text) => {
  vimo.datas.options.stocks = { enabled }
  await show(product(1, { stock: { units: 4, action: 'notify' } }), large)
  // Option 0 is the placeholder, so the first product stands at 1.
  expect(list().options[1]!.textContent).toBe(text)
})

test('a size that the merchant turns off can be chosen again once he turns it on, and nothing else is chosen meanwhile', async () => {
  await show(small, large, product(3, { enabled: { enabled: '0' } }))
  $(list()).val(large.id).trigger('change')
  await vi.advanceTimersByTimeAsync(2000)
  await change(2, '0')
  // A select can only have the value of an option it holds, so large must still be there, disabled
  // and selected, though it is no longer offered.
  expect([offered(), list().value]).toEqual([[small.id], large.id])
  await change(2, '1')
  await change(3, '1')
  expect([offered(), list().value]).toEqual([[small.id, large.id, huge.id], large.id])
})

test('what is chosen in the form of a size stays when the customer wants his order at another time', async () => {
  const outContent = (html: string): void => vimo.layout.outContent('#Pane-Content .colwrapper', html)
  vimo.modules.system = { outContent, title: { set() {} }, hideAllPages() {} } as never
  location.hash = `#!/category/${drinks}`
  const open = async (): Promise<void> => {
    products.load(drinks)
    await vi.advanceTimersByTimeAsync(100)
    const items = Object.fromEntries([small, large].map((one) => [one.id, one]))
    const answer = { result: 'success', items, start: 0, count: 2, totalAvailable: 2, divisionid: drinks }
    asked.find(({ name }) => name === 'products/get')!.answer(answer)
    await vi.advanceTimersByTimeAsync(2000)
  }
  const quantity = (): JQuery => $('.customizeModalWrapper [name="product.qty"]')
  await open()
  $(list()).val(large.id).trigger('change')
  await vi.advanceTimersByTimeAsync(2000)
  quantity().val(3).trigger('change')
  // Another due time before the second opening is what sets this apart from a plain return to the
  // category. The size and the quantity of 3 must both come through.
  vimo.datas.cart.duetime = '900'
  await open()
  expect([list().value, quantity().val()]).toEqual([large.id, '3'])
})
