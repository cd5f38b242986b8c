/*
 * Runs add() on buttons in a small document, once to change a line of the cart and once to press
 * twice in a row. The item is built and put into the cart in later tasks, so both tests wait for
 * the cart instead of looking at it right after the call.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import type { CartItem } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import { openMenu, product } from '../../fixture'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import { add } from './controls'
import './form'

const itemSummary = { excluded: ['nuts'] }
// An element #itemSummary within the same .categoryWrapper is what makes change() pass asksParts
// as true: then the old exclusions are dropped, while the free product stays either way.
test.each([
  ['and stays without nuts', '', itemSummary],
  ['and may want the nuts again, where he is asked', '<div id="itemSummary"></div>', false],
])('whoever changes a line among the products of its category keeps its free product, %s', async (_, summary, left) => {
  openMenu()
  const pizza = product(1)
  vimo.datas.products[pizza.id] = pizza
  const line: CartItem = { id: pizza.id, qty: 1, freeWithSelection: 'cola', itemSummary }
  vimo.datas.cart.customers = [{ crow: 0, items: [line] }]
  vi.spyOn(vimo.modules.cart, 'update').mockReturnValue()
  document.body.innerHTML = `<div class="categoryWrapper">${summary}
    <div class="customizeModalWrapper" data-id="${pizza.id}"><input name="product.qty" value="2">
    <button class="addFromModal" data-action="update" data-productid="${pizza.id}"></button></div></div>`
  // The button names no row, so editedLine() finds the line by the identity of this very object.
  const button = $('button').data('line', line)
  add(button, $('.customizeModalWrapper'))
  const changed = { id: pizza.id, qty: 2, freeWithSelection: 'cola', itemSummary: left }
  await vi.waitFor(() => expect(vimo.datas.cart.customers[0]!.items).toMatchObject([changed]))
})

test('a second tap on a button that still says "Added!" adds nothing, also after news of the stock', async () => {
  openMenu()
  const soup = product(1, { stock: { units: 9, action: 'notify' } })
  vimo.datas.products[soup.id] = soup
  vi.spyOn(vimo.modules.cart, 'update').mockReturnValue()
  document.body.innerHTML = `<div class="productPage" data-id="${soup.id}"><div class="priceAndButtons">
    <button class="addFromModal" data-productid="${soup.id}">Add</button></div></div>`
  const [page, button] = [$('.productPage'), $('button')]
  const { items } = vimo.datas.cart.customers[0]!
  add(button, page)
  await vi.waitFor(() => expect(items.length).toBe(1))
  // News of the stock may enable the button again, but data-busy stays until restore() runs, three
  // seconds after the item was built. The second call has to stop at that mark.
  vimo.modules.products.stock.update({ datas: { id: soup.id, units: 8 } })
  add(button, page)
  await pause(200)
  expect(items.map(({ qty }) => qty)).toEqual([1])
})
