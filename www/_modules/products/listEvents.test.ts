import { beforeEach, expect, test, vi } from 'vitest'
import '../../core/functions/json'
import { $ } from '../../core/dom'
import type { SiteOptions } from '../../core/records'
import { vimo } from '../../core/vimo'
import { openMenu, product } from './fixture'

const { products } = vimo.modules
const on = { enabled: '1' } as const
const { id } = product(1)
const list = (): JQuery => $('.ProductsList ul')
const find = (selector: string): HTMLElement => document.querySelector<HTMLElement>(selector)!

beforeEach(() => {
  openMenu()
  location.hash = '#!/category/x'
  document.body.innerHTML = `
    <div id="productsPage"><div class="ProductsList"><ul><li class="ItemContainer" data-productid="${id}">
      <button class="addFromList" data-productid="${id}" data-action="add"></button>
      <button class="favProducts" data-productid="${id}"></button><ul class="favoriteDropdown"></ul>
    </li></ul></div></div>`
})

const builder = { builder: { ...on, steps: [] } }
const must = { mustCustomize: '1' } as const
test.each<[string, object, SiteOptions['menu'], string]>([
  ['a simple product', {}, {}, 'added'],
  ['one that has to be customized', must, { productsPage: on }, 'dialog'],
  ['a simple one where the site shows every product first', {}, { infosModal: { forced: on } }, 'dialog'],
  ['the same with product pages', {}, { infosModal: { forced: on }, productsPage: on }, `#!/product/${id}`],
  ['one that is put together step by step', builder, {}, `#!/productBuilder/${id}`],
])('the add button of %s', (_, record, menu, outcome) => {
  vimo.datas.products[id] = product(1, record)
  vimo.datas.options.menu = menu
  let done = ''
  products.addToCart.build = { ...products.addToCart.build, item: () => void (done = 'added') }
  products.addToCart.animation.moveInto = vi.fn()
  products.customizeModal.mapProduct.show = () => void (done = 'dialog')
  if (record === builder) find('.addFromList').dataset.action = 'builder'
  products.bindListItemEvents.addToCart(list())
  products.bindListItemEvents.addToCart(list())
  find('.addFromList').click()
  expect(done || location.hash).toBe(outcome)
})

test('the words of a product open it, but for their links', () => {
  vimo.datas.products[id] = product(1)
  vimo.datas.options.menu = {}
  const show = vi.fn()
  products.customizeModal.mapProduct.show = show
  find('.ItemContainer').insertAdjacentHTML('beforeend', '<div class="ProductDescription"><p>Of <a>here</a></p></div>')
  for (const _ of [1, 2]) products.bindListItemEvents.infoModal(list())
  find('.ProductDescription a').click()
  expect(show).not.toHaveBeenCalled()
  find('.ProductDescription p').click()
  expect(show.mock.calls).toEqual([[{ id }]])
})

test('a picture opens its product, whoever has loaded it; one that stands in for it does not', () => {
  vimo.datas.products[id] = product(1)
  vimo.datas.options.menu = {}
  const show = vi.fn()
  products.customizeModal.mapProduct.show = show
  // After an outage, all pictures of the page are loaded together.
  products.loadImages = vi.fn()
  // Products may also stand beside another one.
  document.body.innerHTML = `<ul><li class="similarProduct" data-id="${id}"><p class="ProductName"></p>
    <div class="ProductImage" data-image-loaded="failed"><i class="ProductImageElement" light-gallery="${id}"></i></div></li>
    <li data-productid="${id}"><p class="ProductImage" data-image-loaded="loaded"><img alt="A merchant's own"></p></li></ul>`
  for (const _ of [1, 2]) products.bindListItemEvents.images($('ul'))
  products.bindListItemEvents.infoModal($('ul'))
  const opened = ['failed', 'loading', 'loaded', 'fallback'].map((state) => {
    find('.ProductImage').dataset.imageLoaded = state
    find('.ProductImageElement').click()
    return show.mock.calls.length
  })
  expect(opened).toEqual([0, 1, 2, 2])
  find('.ProductName').click()
  find('img').click()
  expect(show.mock.calls).toEqual(Array(4).fill([{ id }]))
})

test('a tap waits for a product that is on its way again, and does nothing for one that is gone', () => {
  vi.useFakeTimers()
  const add = vi.fn()
  products.addToCart.build = { ...products.addToCart.build, item: add }
  products.addToCart.animation.moveInto = vi.fn()
  products.bindListItemEvents.addToCart(list())
  vimo.datas.products[id] = 'loading'
  find('.addFromList').click()
  expect(add).not.toHaveBeenCalled()
  vimo.datas.products[id] = product(1)
  vi.advanceTimersByTime(50)
  expect(add).toHaveBeenCalledOnce()
  delete vimo.datas.products[id]
  find('.addFromList').click()
  expect(add).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('hearts are for customers with an account; favourites have their own names, as plain texts', () => {
  const save = vi.fn()
  const init = vi.fn()
  products.favoriteProducts = { management: { save }, customizeModal: { init } } as never
  products.bindFavBtn(list())
  find('.favProducts').click()
  expect([save.mock.calls.length, find('.favProducts').className]).toEqual([0, 'favProducts disabled'])

  const favorite = (key: string, active: number | string, data: unknown) => ({ id: key, productid: id, active, data })
  const favoriteProducts = [
    favorite('f1', '1', '{"alias":"<i>Mine</i>"}'),
    favorite('f2', 0, { alias: 'Gone' }),
    favorite('f3', 1, { alias: 'Sunday' }),
    favorite('f4', 1, 'no JSON'),
  ]
  vimo.datas.user = { id: 'u', favoriteProducts }
  for (const _ of [1, 2]) {
    products.bindFavBtn(list())
    products.bindListItemEvents.favorites(list())
  }
  // The next products of the list come, too.
  products.bindListItemEvents.favorites($('<li class="ItemContainer"></li>'))
  find('.favProducts').click()
  expect(save.mock.calls.map(([, product]) => product)).toEqual([id])
  const entries = [...document.querySelectorAll<HTMLElement>('.favoriteDropdown li')]
  expect(entries.map(({ textContent }) => textContent)).toEqual(['<i>Mine</i>', 'Sunday', ''])
  entries[1]!.querySelector('a')!.click()
  expect(init.mock.calls).toEqual([['f3', id]])
})

test('another order is asked of the server, from the first product on', () => {
  const get = vi.fn()
  products._get = get
  Object.assign(vimo.datas.cart, { category: 'c', layoutopts: {} })
  vimo.datas.options.design = { products: { customerCanSort: on } }
  const menu = vimo.modules.categories._branch(vimo.datas.cart.branch!)
  vimo.datas.divisions_index = { [menu]: { c: [id] } }
  $('#productsPage').prepend(
    '<div class="sortFilterAndLayout"><ul class="sortProductsBy hidden"><li data-value="price-desc"><a href="#"></a></li></ul></div>',
  )
  products.bindSortBy()
  products.bindSortBy()
  find('.sortProductsBy a').click()
  expect(get.mock.calls).toEqual([['c', 0, { force: true }]])
  expect(vimo.datas.divisions_index[menu]!.c).toEqual([])
  expect(vimo.datas.cart.layoutopts!.sortProducts).toBe('price-desc')
  expect(find('.sortProductsBy').className).toBe('sortProductsBy')
})
