/*
 * Checks which line editedLine() returns when the cart has changed under an open form. The button
 * holds the ham pizza and names row 1 throughout; only the lines of the cart differ.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import type { CartItem } from '../../../../core/records'
import { emptyCart } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { editedLine } from './editedLine'

const pizza = (topping: string, more: Partial<CartItem> = {}): CartItem => ({
  id: 'pizza',
  qty: 1,
  extras: [[{ id: topping, qty: 1, side: 'both' }]],
  ...more,
})
const [soup, ham, olives] = [{ id: 'soup', qty: 1 }, pizza('ham'), pizza('olives')]

// The first two carts hold the ham object itself, which wins over whatever stands at row 1. With
// basil, row 1 counts because its id is still pizza; in the last case soup stands there, so
// nothing is found.
test.each<[string, CartItem[], CartItem | undefined]>([
  ['where it was', [soup, ham, olives], ham],
  ['further up', [ham, olives], ham],
  ['in another tab', structuredClone([pizza('olives'), pizza('ham', { qty: 3 })]), pizza('ham', { qty: 3 })],
  ['changed in another tab', [soup, pizza('basil')], pizza('basil')],
  ['nowhere', [olives, soup], undefined],
])('the line that a form changes is found %s', (_, items, line) => {
  openSite()
  vimo.datas.cart = { ...emptyCart(), customers: [{ crow: 0, items }] }
  const button = $('<button data-crow="0" data-irow="1"></button>').data('line', ham)
  expect(editedLine(button)).toEqual(line)
})
