/*
 * Checks that marking a chosen extra on one half puts the half price beside the full one and
 * strikes the full one out.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import '../../../../core/time/serverClock'
import { openSite } from '../../../../core/fixture'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import '../../../cart/cart'
import '../../products'
import { markRow } from './rows'

const portion = '0b13decd-376d-4ad4-aa92-8e1bcda49684'

// A half portion with a price of its own sets the price, here 1.4. In the other two cases no such
// price is there, and half of the full one is expected: 2.25 / 2 = 1.125, shown as 1.13.
test.each<[string, Partial<ProductRecord> | undefined, string]>([
  ['a half portion that is sold', { price: { Carryout: 1.4 } }, '1.4'],
  ['one that nobody knows', { isAvailable: false }, '1.13'],
  ['one that has not come yet', undefined, '1.13'],
])('an extra on one half shows what the cart charges for it: with %s', (_case, record, price) => {
  openSite({
    datas: {
      cart: { ...vimo.datas.cart, mode: 'Carryout' },
      products: {
        olives: { id: 'olives', price: { Carryout: 2.25 } },
        ...(record && { [portion]: { id: portion, ...record } }),
      },
    },
    functions: { language: { parseLocales() {} } },
  })
  const row = $(`<div data-id="olives" data-checked="true" data-selected-half="first" data-half="${portion}">
    <b class="itemPrice"></b></div>`)
  // The type only picks the icon. The half price shows because the row is checked, not doubled,
  // and on the side "first".
  markRow(row, 'multiple')
  expect(row.find('.halfprice').attr('vimo-lang-price')).toBe(price)
  expect(row.find('.itemPrice').hasClass('striked')).toBe(true)
})
