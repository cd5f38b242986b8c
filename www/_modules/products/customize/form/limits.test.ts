/*
 * Checks when blockAdd.init disables the button of a product form. Each test puts a product into
 * the shared vimo.datas, writes a small form for it into the page, calls init on that form and
 * reads the button. The kind of button matters: an edit button ignores how many units are left, an
 * add button doesn't.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { here, openMenu, product } from '../../fixture'
import { blockAdd } from './limits'
import './form'

test.each<[string, '0' | '1', string, boolean]>([
  ['three pieces in three flavours', '1', '3', false],
  ['four pieces in three flavours', '1', '4', true],
  ['four pizzas with three toppings', '0', '4', false],
])('a line of the cart can be changed to %s, unless a box lacks a flavour', (_what, enabled, pieces, isBlocked) => {
  openMenu()
  const box = product(1, {
    extras: { enabled: '1', groups: [], partyCombo: { enabled } },
  } as never)
  vimo.datas.products[box.id] = box
  // The one checked row has a quantity of 3, which must equal product.qty while the combo is on: 3
  // against 3 leaves the button open, 3 against 4 blocks it. With the flag at '0' the two aren't
  // compared.
  document.body.innerHTML = `<div id="customizeProductModal" data-id="${box.id}">
    <div class="itemExtrasGroup"><table><tr data-id="${product(2).id}" data-checked="true"><td><input data-field="qty" value="3"></td></tr></table></div>
    <input name="product.qty" value="${pieces}"><button class="editFromModal" data-crow="0" data-irow="0"></button></div>`
  blockAdd.init({ e: $('#customizeProductModal') })
  expect($('button').prop('disabled')).toBe(isBlocked)
})

test.each([
  [4, true],
  [6, false],
])('of what is sold by six, %i are left', (units, isBlocked) => {
  openMenu()
  const eggs = product(1, { minQty: 6, stock: { units, action: 'notify' } })
  vimo.datas.products[eggs.id] = eggs
  // The least quantity is read from min on this field, not from minQty: 4 left is below 6 and
  // blocks, 6 is just enough.
  document.body.innerHTML = `<div id="customizeProductModal" data-id="${eggs.id}">
    <input name="product.qty" min="6" value="6"><button class="addFromModal"></button></div>`
  blockAdd.init({ e: $('#customizeProductModal') })
  expect($('button').prop('disabled')).toBe(isBlocked)
})

test.each([
  ['counts', '1', true],
  ['counts nothing', '0', false],
] as const)('a cart that holds all that there was blocks the form at a branch that %s', (_what, enabled, isBlocked) => {
  openMenu()
  const eggs = product(1, { stock: { units: 2, action: 'notify' } })
  vimo.datas.products[eggs.id] = eggs
  // The id in this list blocks the form only where the branch counts its stock.
  vimo.datas.fullCount = [eggs.id]
  vimo.datas.branchs[here]!.configs!.pos!.stockunits = { enabled }
  document.body.innerHTML = `<div id="customizeProductModal" data-id="${eggs.id}"><button class="addFromModal"></button></div>`
  blockAdd.init({ e: $('#customizeProductModal') })
  expect($('button').prop('disabled')).toBe(isBlocked)
})
