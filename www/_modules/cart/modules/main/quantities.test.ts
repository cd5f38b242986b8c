/*
 * Enters a quantity in a row of the cart page and checks that the line, the field and the field's
 * least value agree afterwards.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import type { CartItem } from '../../../../core/records'
import { emptyCart } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import '../../cart'
import { bindQuantities, limitQuantities } from './quantities'

// With a least of 6, 2 is raised to 6 and 8 stays; without one, 0 becomes 1.
test.each([
  ['fewer than it is sold by', 6, '2', 6],
  ['more than that', 6, '8', 8],
  ['none', undefined, '0', 1],
])('whoever enters %s gets what can be had', (_case, minQty, entered, qty) => {
  // No case expects 7, so a change that does nothing fails.
  const line: CartItem = { id: 'cookie', qty: 7 }
  openSite({
    datas: {
      cart: { ...emptyCart(), customers: [{ crow: 0, items: [line] }] },
      products: { cookie: { id: 'cookie', minQty } },
    },
    modules: { products: { minQtyOne: vi.fn() }, stats: { track: vi.fn() } },
  })
  vi.spyOn(vimo.modules.cart, 'update').mockReturnValue()
  // lineOf finds the line by these two row attributes.
  document.body.innerHTML =
    '<div id="fullCart"><div data-customer="0"><div class="ItemContainer" data-item-row="0"><input type="number" value="7"></div></div></div>'
  bindQuantities()
  limitQuantities()
  const field = $('input').val(entered).trigger('change')
  expect([line.qty, Number(field.val()), Number(field.attr('min'))]).toEqual([qty, qty, minQty ?? 1])
})
