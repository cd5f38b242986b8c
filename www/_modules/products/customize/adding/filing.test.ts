/*
 * Checks how built items get into the cart and what happens around that, with small fakes for the
 * modules that filing calls. The fake `cart.update` only keeps its callback in `refreshed`, so a
 * test decides when the refresh is over, or whether it ends twice. New lines are drawn in a later
 * task, which is why some tests wait for `nextTask`. The cart and the page are made anew before
 * each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { emptyCart } from '../../../../core/state'
import { template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { nextTask } from '../../../../core/wait'
import type { Built } from './building'
import { isListed, updateCart } from './filing'

const added = vi.fn()
const queue = vi.fn()
/**
 * `askFreeProduct` writes its waiting list onto this object, which all tests share and
 * `beforeEach` doesn't reset.
 */
const promo = { id: 'drink', data: { type: 'freeWith' } }
let refreshed: () => void

beforeEach(() => {
  vi.clearAllMocks()
  document.body.innerHTML = ''
  openSite()
  vimo.datas.cart = emptyCart()
  // The promotions are nested as `askFreeProduct` looks them up: by the id of the site, then by
  // the id in the line's `promo`.
  const modules: Record<string, unknown> = {
    cart: {
      checkCurrentCustomerValue() {},
      update(_options: object, done: () => void) {
        refreshed = done
      },
    },
    products: { addToCart: { updateCart } },
    promos: { _datas: { promos: { demo: { drink: promo } } }, freeWith: { selectModal: { queue } } },
    stats: { track: { product: { cart: { add: added } } } },
  }
  Object.assign(vimo.modules, modules)
})
const lines = (): unknown => vimo.datas.cart.customers.map(({ items }) => items.map(({ id, qty }) => [id, qty]))

test('the same choice raises the quantity of its line, for the customer who orders; what is reported is what was added', () => {
  const pizza = { id: 'pizza', extras: [[{ id: 'ham', qty: 1 }]] }
  isListed({ id: 'pizza', qty: 1 })
  // A new line is the very object that was passed in, so each call gets a clone; otherwise the
  // lines would share their extras with `pizza`.
  isListed({ ...structuredClone(pizza), qty: 2 })
  // What the calculation writes into a line tells nothing about the choice.
  Object.assign(vimo.datas.cart.customers[0]!.items[1]!, {
    extras: [[{ id: 'ham', qty: 1, price: 2, multiple: false }]],
  })
  // Equal extras put these 3 onto the line of 2, which makes 5. The plain pizza has no extras and
  // stays at 1.
  isListed({ ...structuredClone(pizza), qty: 3 })
  expect(lines()).toEqual([
    [
      ['pizza', 1],
      ['pizza', 5],
    ],
  ])
  vimo.datas.cart.customers.push({ crow: 1, items: [] })
  vimo.datas.cart.currentClient = 1
  isListed({ id: 'pizza', qty: 1 })
  expect(lines()).toEqual([
    [
      ['pizza', 1],
      ['pizza', 5],
    ],
    [['pizza', 1]],
  ])
  // The third report says 3, not 5, because the item is copied before it is filed.
  expect(added.mock.calls.map(([{ qty }]) => qty)).toEqual([1, 2, 3, 1])
})

test('a line with a free product asks for it once, wherever it moves, and no longer once it is gone', () => {
  const done = vi.fn()
  const pizza = { id: 'pizza', qty: 1 }
  isListed(pizza, done)
  // The cart holds this same object, so a promotion set after filing is still seen when the
  // refresh ends.
  Object.assign(pizza, { promo: { id: 'drink' } })
  refreshed()
  refreshed()
  expect(done).toHaveBeenCalledOnce()
  expect(queue.mock.calls).toEqual([[expect.objectContaining({ promo, item: pizza })]])

  const { items } = vimo.datas.cart.customers[0]!
  // The pizza moves from row 0 to row 1. It is still the same waiting line, so no second question
  // is queued.
  items.unshift({ id: 'salad', qty: 1 })
  updateCart.askFreeProduct(pizza)
  // Another line in the row that the first one had.
  const other = { id: 'calzone', qty: 1, promo: { id: 'drink' } }
  // Takes out both the salad and the pizza. The pizza is then no longer asked about, and the call
  // for the calzone drops it from the waiting list.
  items.splice(0, 2, other)
  updateCart.askFreeProduct(pizza)
  updateCart.askFreeProduct(other)
  expect(queue.mock.calls.map(([{ item }]) => item.id)).toEqual(['pizza', 'calzone'])
  expect(promo).toMatchObject({ freeWithNeedSelection: [other] })
})

test('what a line was put together in goes; the choice of a free product stays until it is made', async () => {
  // The first dialog is found by its id although it isn't marked as shown; the second matches as
  // an open dialog but is exempt.
  document.body.innerHTML = '<i id="customizeProductModal"></i><i id="promoFreeWithSelectModal" class="modal show"></i>'
  // Reports the dialog as hidden at once, so that closing needn't wait out its time limit.
  $.fn.modal = function (this: JQuery) {
    return this.trigger('hidden.bs.modal')
  }
  isListed({ id: 'pizza', qty: 1 })
  refreshed()
  await nextTask()
  expect([...document.body.children].map(({ id }) => id)).toEqual(['promoFreeWithSelectModal'])
})

test('the small carts show a new line once, and only while it is there', async () => {
  const row = (place: number | string, id: string): string =>
    `<tr class="ItemContainer" data-item-row="${place}"><td>${id}</td></tr>`
  document.body.innerHTML =
    '<div class="smallCartContentWrapper"><div class="cartContent"><div data-customer="0"><table class="productsTable"></table></div></div></div>'
  const table = document.querySelector('table')!
  Object.assign(template, { cart: { side: { layout: { itemRow: () => row('{{irow}}', '{{id}}') } } } })
  vimo.layout = { outContent: (place: JQuery, html: string) => void place.append(html) } as never
  for (const id of ['pizza', 'soup', 'cake']) isListed({ id, qty: 1 })
  // Without the pizza, soup stands in row 0 and cake in row 1. The pizza has no row left to draw,
  // the soup's row is in the table already, and only the cake is appended.
  vimo.datas.cart.customers[0]!.items.shift()
  // Somebody draws all of them before the new ones come.
  table.innerHTML = row(0, 'soup')
  await nextTask()
  await nextTask()
  expect([...table.rows].map(({ textContent }) => textContent)).toEqual(['soup', 'cake'])
})

test('a new line that comes late has its row on the page of the cart', () => {
  const show = vi.fn()
  Object.assign(vimo.modules.cart, { main: { show } })
  isListed({ id: 'pizza', qty: 1 })
  location.hash = '#!/cart'
  refreshed()
  expect(show).toHaveBeenCalledOnce()
  // The address outlives the test, and `newItem` would take later ones to be on the cart page too.
  location.hash = ''
})

test('an edited line is changed where it stands by then', async () => {
  await import('./addToCart')
  const { cart, products } = vimo.modules
  Object.assign(cart, { calculate: { calculate() {} } })
  // Starts an edit and returns the callback that awaits the built item, so the test can change the
  // cart in between.
  const edit = (irow: number): Built => {
    let built: Built | undefined
    products.addToCart.build.item = ({ cback }) => void (built = cback)
    products.addToCart.edit.fromModal('pizza', 0, irow)
    return built!
  }
  const { items } = vimo.datas.cart.customers[0]!
  items.push({ id: 'soup', qty: 1 }, { id: 'pizza', qty: 1 }, { id: 'salad', qty: 1 })
  const [late, tooLate] = [edit(1), edit(2)]
  // The pizza moves up to row 0 and is replaced there, not in row 1 where its edit began. The
  // salad has made way for the cake by the time its edit ends, so that item is dropped and the
  // cake stays.
  items.splice(0, 1)
  late({ id: 'pizza', qty: 4 })
  items.splice(1, 1, { id: 'cake', qty: 1 })
  tooLate({ id: 'salad', qty: 4 })
  expect(lines()).toEqual([
    [
      ['pizza', 4],
      ['cake', 1],
    ],
  ])
})
