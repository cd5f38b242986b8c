/*
 * Checks how the page follows a product that stops and starts being available. Each test begins
 * with three products in different states and a page that shows product a in the cart, as a
 * customization and among the choices. `checkAvailability` works on that markup, and its result
 * tells whether the product can be ordered.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import '../../core/dom'
import { openSite } from '../../core/fixture'
import { vimo } from '../../core/vimo'
import './customize/form/fillChoices'
import { checkAvailability } from './availability'

const row = '<span class="product_name"><span class="product_name_span">Soup</span></span>'
const find = (selector: string): HTMLElement[] => [...document.querySelectorAll<HTMLElement>(selector)]

beforeEach(() => {
  openSite({
    functions: { language: { parseLocales: vi.fn() } },
    datas: {
      cart: { branch: 'b' },
      products: { a: { id: 'a', isAvailable: false }, b: { id: 'b', isAvailable: true }, c: 'loading' },
    },
  })
  // This really appends the html, so that marks added through it can be found.
  vimo.layout.outContent = (element, html) => (element as Element).insertAdjacentHTML('beforeend', html)
  document.body.innerHTML = `
    <table id="cart"><tr class="ItemContainer" data-id="a">
      <td>${row}<i class="itemUnavailable" style="display: none"></i>
      <ul class="productCustomizations"><li data-id="a"><span class="product_name_span">Bread</span></li></ul></td></tr></table>
    <div class="productPage"><table><tr data-id="a"></tr><tr data-id="b"></tr></table>
      <select><option value="a"></option><option value="b"></option></select></div>
    <ul><li class="productBuilderItem" data-id="a"></li></ul>`
})

test('what can no longer be ordered is marked in the cart, and gone from what there is to choose', () => {
  expect(checkAvailability('a', true)).toBe(false)
  // With `true` both rows and both options stay; the next call, without it, takes out those of
  // product a.
  expect(find('.productPage [data-id], option')).toHaveLength(4)
  expect(checkAvailability('a')).toBe(false)
  // The customer has to see the row to take it out.
  expect(find('#cart tr')).toHaveLength(1)
  expect(find('#cart .alert-danger, #cart .striked')).toHaveLength(4)
  expect(find('#cart tr > td > .itemUnavailable')[0]!.style.display).not.toBe('none')
  // The list items have no mark in the markup above, so this one was added, while the cart row's
  // own was only made visible.
  expect(find('li[data-id] > .itemUnavailable')).toHaveLength(1)
  expect(find('.productPage [data-id], option').map((left) => left.dataset.id ?? left.getAttribute('value'))).toEqual([
    'b',
    'b',
  ])

  vimo.datas.products.a = { id: 'a', isAvailable: true }
  expect(checkAvailability('a')).toBe(true)
  // The added marks are gone again; the row's own is hidden but stays in place.
  expect(find('#cart .alert-danger, #cart .striked, li > .itemUnavailable')).toEqual([])
  expect(find('#cart .itemUnavailable')[0]!.style.display).toBe('none')
})

test('a product that is unknown changes nothing; one on its way counts as unavailable', () => {
  const before = document.body.innerHTML
  expect(checkAvailability('unknown')).toBe(false)
  expect(document.body.innerHTML).toBe(before)
  // `c` holds the string 'loading' where a product would be.
  expect(checkAvailability('c')).toBe(false)
  expect(checkAvailability('b')).toBe(true)
})
