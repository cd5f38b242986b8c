/*
 * Checks how a stock count changes what a customer can order and what the page shows. Counts come
 * in by three ways: as a message through `update`, as the answer to a request made by `get`, and
 * against the tally of the cart in `hold` and `stockButtons`. Each test starts from an open menu,
 * one product record and a small page that shows the product in two lists, as an extra and as a
 * choice. Requests wait in `asked` until a test answers them, and fake timers decide when patience
 * runs out.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { countAnew } from '../../../checkout/modules/journey/held'
import { asked, drinks, elsewhere, here, openMenu, product } from '../../fixture'

const { stock } = vimo.modules.products
const { id } = product(1)
/**
 * Goes through `stockFor`, so the record may end up with more units than are passed here.
 */
const push = (units: number): void => stock.update({ datas: { id, units } })
const badge = (): string => document.querySelector('.stockUnits')!.textContent!
/** The product may stand in several lists, which go together. */
const isBlocked = (): boolean => {
  // A page without buttons fails here too, as the set is then empty.
  const states = new Set([...document.querySelectorAll('button')].map(({ disabled }) => disabled))
  expect(states.size).toBe(1)
  return states.has(true)
}

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  // `update` writes into the record, so each test needs its own.
  vimo.datas.products[id] = product(1)
  document.body.innerHTML = `
    <li id="Product${id}"><span class="stockUnits"></span><p class="productInfos"><button class="btn"></button></p></li>
    <li id="Product${id}"><p class="productInfos"><button class="btn"></button></p></li>
    <table><tr data-id="${id}" data-checked="true" class="extra"><td class="selectExtra"><i></i></td><td class="itemNameAndPrice"></td></tr></table>
    <select><option value="${id}"></option><option></option></select>`
})
afterEach(() => void vi.useRealTimers())

// Zero or fewer units take a product out of sale only under some actions: with `other` it can
// still be ordered at 0.
test.each<[string | undefined, number, boolean]>([
  [undefined, 0, true],
  // The product had an empty record of its stock.
  ['', 0, true],
  ['notify', -2, true],
  ['notice', 3, false],
  ['disable', 0, true],
  ['disable', 1, false],
  ['other', 0, false],
])('with the action %s, %i units', (action, units, isOut) => {
  // The 9 units are an older count that the push has to replace: `disable` with 1 stays on sale,
  // with 0 it doesn't.
  if (action !== undefined) vimo.datas.products[id] = product(1, { stock: action ? { action, units: 9 } : {} })
  // The extra is ticked at the start, and running out has to click its icon once more to untick
  // it.
  const untick = vi.fn()
  document.querySelector('.selectExtra i')!.addEventListener('click', untick)
  push(units)
  expect([isBlocked(), document.querySelector('option')!.disabled, untick.mock.calls.length > 0]).toEqual([
    isOut,
    isOut,
    isOut,
  ])
  expect(document.querySelector('.extra')!.classList.contains('outOfStock')).toBe(isOut)
  push(4)
  expect([isBlocked(), badge()]).toEqual([false, 'In stock'])
})

test('what is sold out gives its place among the buttons of an inclusion to the next one, even if that is still to come', () => {
  const button = (value: string, more: string): string =>
    `<a class="inclusionShowAsButtons ${more}" data-value="${value}"><b class="btnLabel" vimo-lang="products.stock.inStock"></b></a>`
  // Without a `selected` attribute the select starts on its first option, the product that is
  // about to run out.
  document.body.innerHTML = `<div class="InclusionGroupItems">
    <select class="inclusionSelection"><option value="${id}"></option><option value="next"></option></select>
    ${button(id, 'active" data-rendered="true')}${button('next', 'disabled" data-rendered="false')}</div>`
  push(0)
  expect([$('select').val(), $('.active').attr('data-value')]).toEqual(['next', 'next'])
  const own = document.querySelector('a')!
  expect([own.matches('.disabled'), own.textContent]).toEqual([true, 'In stock  (Out of stock)'])
  push(2)
  expect([own.matches('.disabled'), own.textContent]).toEqual([false, 'In stock'])
  // New stock frees the button but doesn't take the choice back from the next one.
  expect($('select').val()).toBe('next')
})

test('a branch that counts nothing is left alone', () => {
  vimo.datas.options.stocks = { enabled: '0' }
  push(0)
  const got = vi.fn()
  // The callback gets its null at once, before any request or timer.
  stock.get(id, got)
  expect([isBlocked(), got.mock.calls]).toEqual([false, [[null]]])
})

test('who asks for a count goes on without an answer; a late one still counts', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue()
  const got = vi.fn()
  stock.get(id, got)
  // Passes both limits: at 1500 ms the callback gets false, at 5000 ms the error is logged.
  vi.advanceTimersByTime(5000)
  expect(error).toHaveBeenCalledWith(`Cannot get qties for ${id}`)
  // The callback has been dropped by now, so it isn't called twice, but the count still joins the
  // record. The answer also ends the silence that would leave later calls with no time to wait.
  asked[0]!.answer({ stock: { units: 2, action: 'notify' } })
  expect(got.mock.calls).toEqual([[false]])
  expect(vimo.datas.products[id]).toMatchObject({ stock: { units: 2 } })
})

test('what the server holds for the order that its customer changes is still his, also after a reload', () => {
  Object.assign(vimo.datas.cart, { unCompletedOrder: 'unpaid', held: { branch: here, units: { [id]: 2 } } })
  const units = (): unknown => (vimo.datas.products[id] as ProductRecord).stock?.units
  stock.get(id)
  asked[0]!.answer({ stock: { units: 0, action: 'notify' } })
  // 0 at the server and 2 held for this order make 2.
  expect(units()).toBe(2)
  // Somebody else gives one back.
  push(1)
  // A push brings the server's whole count, not a difference: 1 + 2 = 3.
  expect(units()).toBe(3)
  // After a reload, a list may bring it before the cart asks for it.
  delete vimo.datas.products[id]
  const items = { [id]: product(1, { stock: { units: 1, action: 'notify' } }) }
  vimo.modules.products._parseReceived({ result: 'success', items, divisionid: drinks, start: 0 } as never, false)
  expect(units()).toBe(3)
  // Another branch holds nothing for him.
  vimo.datas.cart.branch = elsewhere
  push(1)
  expect(units()).toBe(1)
  vimo.datas.cart.branch = here
  push(1)
  delete vimo.datas.cart.unCompletedOrder
  // The record stands at 3 again. With the order gone, the 2 held units must come off without a
  // new count from the server.
  countAnew()
  expect(units()).toBe(1)
})

test('what nobody counts isn’t limited to what the order that is being changed holds of it', () => {
  Object.assign(vimo.datas.cart, { unCompletedOrder: 'unpaid', held: { branch: here, units: { [id]: 2 } } })
  // Adding the 2 held units would turn null into 2 and undefined into NaN, so such counts pass
  // unchanged.
  for (const units of [undefined, null]) {
    stock.get(id)
    asked.at(-1)!.answer({ stock: { units, action: 'notify' } })
    expect(vimo.datas.products[id]).toMatchObject({ stock: { action: 'notify', units } })
  }
})

// The columns are the quantity in the cart, the units in stock, the answer and the quantity left.
// With 7 of 5 the line is cut to 5 and the answer is false; an empty cart gives false as well, but
// blocks nothing.
test.each<[number | undefined, number, boolean, number | undefined]>([
  [undefined, 5, false, undefined],
  [4, 5, true, 4],
  [5, 5, true, 5],
  [7, 5, false, 5],
])('the cart holds %s of %i units', (qty, units, answer, left) => {
  vimo.datas.products[id] = product(1, { stock: { action: 'notify', units } })
  vimo.datas.fullCount = []
  vimo.datas.cart.products = qty ? { [id]: { id, hname: 'x', qty } } : {}
  expect(stock.stockButtons({ item: { out: { id } } })).toBe(answer)
  expect(vimo.datas.cart.products[id]?.qty).toBe(left)
  expect(isBlocked()).toBe((qty ?? 0) >= units)
})

test.each([
  ['says so', 'notify'],
  ['is in the list again', 'disable'],
])('what the customer puts back %s', (_, action) => {
  vimo.datas.branchs[here]!.configs!.pos!.stockunits = { enabled: '1', action }
  vimo.datas.products[id] = product(1, { stock: { action: 'notify', units: 2 } })
  document.body.innerHTML = `<div class="ProductsList"><ul><li class="ItemContainer" id="Product${id}" data-productid="${id}"></li></ul></div>`
  // `stockButtons` compares the tally in `cart.products` with the stock, so it has to change along
  // with the customer's items before `hold` runs.
  const order = (qty: number): void => {
    vimo.datas.cart.customers[0]!.items = [{ id, qty }] as never
    vimo.datas.cart.products = { [id]: { id, hname: 'x', qty } }
    stock.hold(id)
  }
  const isOffered = (): boolean =>
    document.querySelector('li')!.style.display !== 'none' &&
    !document.querySelector('.disabled') &&
    badge() === 'In stock'
  // 2 of 2 units puts the product into `fullCount` and blocks it.
  order(2)
  // The list is drawn anew.
  vimo.modules.products.update.list(id)
  expect(isOffered()).toBe(false)
  // With 1 of 2 `hold` finds it in `fullCount` though some are left, takes it out and shows it
  // again.
  order(1)
  expect(isOffered()).toBe(true)
})
