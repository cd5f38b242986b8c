import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { vimo } from '../../core/vimo'
import { asked, category, drinks, here, openMenu, product, soups } from './fixture'

const { load } = vimo.modules.products
const open = (id: string, container?: string): void => {
  location.hash = `#!/category/${id}`
  load(id, container)
}
const shown = (selector: string): boolean => !!document.querySelector(selector)

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  vimo.modules.system = {
    title: { set: vi.fn() },
    hideAllPages: vi.fn(),
    loadBGImage: vi.fn(),
    outContent: (html: string) => vimo.layout.outContent('#Pane-Content .colwrapper', html),
  } as never
})
afterEach(() => void vi.useRealTimers())

test('a category waits for its menu; one that isn’t in there says so', () => {
  vimo.datas.categories = { [here]: 'loading' }
  open(drinks)
  vi.advanceTimersByTime(1000)
  expect(shown('#productsPage')).toBe(false)
  vimo.datas.categories[here] = { [drinks]: category(drinks) }
  vi.advanceTimersByTime(100)
  expect(shown(`#productsPage[data-catid="${drinks}"] .ProductsList`)).toBe(true)
  expect(asked).toMatchObject([{ name: 'products/get', datas: { divisionid: drinks, start: 0 } }])
  open(soups)
  expect(shown('.categoryUnavailable')).toBe(true)
  expect(asked).toHaveLength(1)
})

test('whoever has left for another page isn’t brought back', () => {
  vimo.datas.categories = { [here]: 'loading' }
  open(drinks)
  location.hash = '#!/cart'
  vimo.datas.categories[here] = { [drinks]: category(drinks) }
  vi.advanceTimersByTime(30_000)
  expect(shown('#productsPage')).toBe(false)
})

test('a category that shows already is shown again as it stands', () => {
  open(drinks)
  const one = product(1)
  asked[0]!.answer({ result: 'success', items: { [one.id]: one }, start: 0, count: 1, totalAvailable: 1 })
  const item = document.querySelector('.ItemContainer')
  open(drinks)
  expect(document.querySelector('.ItemContainer')).toBe(item)
  expect(asked).toHaveLength(1)
})

test('the complements have a page of their own; without branch or mode there is no menu', () => {
  open('complements')
  expect(location.hash).toBe('#!/complements')
  load('complements')
  expect(shown('.goToCheckout')).toBe(true)
  vimo.datas.cart.mode = null
  open(drinks)
  expect(location.hash).toBe('#!/home')
})
