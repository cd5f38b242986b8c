/*
 * Tests how the product form reacts to choices, limits, stock and changes by the merchant. Each
 * test stores product records, builds a real form from them in the document, clicks or changes its
 * fields and reads the result back from rows and buttons. Time is faked, so work that the form
 * puts off happens when a test moves the clock on. The products and the document are shared, which
 * is why the form is opened anew for each case.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { asked, openMenu, product } from '../../fixture'
import { contentOf } from './content'
import { products } from './form'

/**
 * The ids of the fixture's products 1 to 4; the helpers below rely on this order.
 */
const [pizza, ham, olives, crust] = [1, 2, 3, 4].map((number) => product(number).id) as [string, string, string, string]

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  // The dialog plugin is replaced by an empty mock, because the tests need the form's content and
  // not its opening.
  $.fn.modal = vi.fn() as never
})
afterEach(() => void vi.useRealTimers())

/** Opens the form of a pizza with these groups of extras, over a page. */
function openForm(
  groups: object[],
  extras: Record<string, Partial<ProductRecord>> = {},
  page?: JQuery,
  more: object = {},
): JQuery {
  // The records have to be stored before the form is mapped, as the mapping gets no more than the
  // pizza's id. Then base and full are worked out, the content is put into the dialog, and the
  // last step makes it work.
  const { mapProduct } = products.customizeModal
  const records = [ham, olives, crust].map((id, row) => product(row + 2, extras[id]))
  // Ham, olives and crust are rows 0 to 2 here and products 2 to 4 in the fixture.
  for (const record of [product(1, { extras: { enabled: '1', groups }, ...more } as never), ...records])
    vimo.datas.products[record.id] = record
  // Replaces the whole body, so a second form in the same test starts without the choices of the
  // first.
  document.body.innerHTML = `<div id="customizeProductModal" data-id="${pizza}"></div>`
  page?.appendTo('body')
  const e = $('#customizeProductModal')
  const base = mapProduct.base(pizza)
  const full = mapProduct.full(pizza, 0, 0, base)
  if (!full) throw new Error('There is no such product')
  vimo.layout.outContent(e, contentOf(full))
  mapProduct.completed({ allergies: false, base, bin: false, e, full, id: pizza })
  // Runs the timers that opening has set, such as the one that prepares groups whose products have
  // come.
  vi.advanceTimersByTime(2000)
  return e
}
const row = (id: string): JQuery => $(`tr[data-id="${id}"]`)
/**
 * The click starts at a place inside the row and bubbles up to the handler on the form.
 */
const tap = (id: string, place = '.itemName'): void => void row(id).find(place).trigger('click')
/** How many of each extra the order would have. */
const chosen = (): number[] =>
  [ham, olives].map((id) =>
    row(id).attr('data-checked') === 'true' ? Number(row(id).find('[data-field="qty"]').val() ?? 1) : 0,
  )

test('a pizza whose crusts are all sold out can’t be ordered without one', () => {
  const soldOut = { stock: { action: 'notify', units: 0 } } as never
  const groups = [{ type: 'mandatory', items: [ham, olives] }]
  const isClosed = (form: JQuery): unknown => form.find('.addFromModal').prop('disabled')
  expect(isClosed(openForm(groups, { [ham]: soldOut, [olives]: soldOut }))).toBe(true)
  const form = openForm(groups, { [ham]: soldOut })
  expect(isClosed(form)).toBe(false)
  // The last one goes while the form is open, and another comes back.
  for (const [id, units] of [
    [olives, 0],
    [ham, 3],
  ] as const) {
    // After olives go to 0 units nothing is left and the button closes; 3 units of ham open it
    // again.
    products.stock.update({ datas: { id, units } })
    vi.advanceTimersByTime(100)
    expect(isClosed(form)).toBe(!units)
  }
})

test('what a product has to come with may be turned off: it can’t be ordered then, and says so', () => {
  const off = { enabled: { enabled: '0' } } as never
  // In this order: the order button is disabled, the product can't be had at all, a choice is
  // still to be made.
  const verdict = (form: JQuery): unknown[] => [
    form.find('.addFromModal').prop('disabled'),
    form.hasClass('cannotBeHad'),
    form.hasClass('lacksChoice'),
  ]
  const crusts = [{ type: 'mandatory', items: [ham, olives] }]
  expect(verdict(openForm(crusts, { [ham]: off, [olives]: off }))).toEqual([true, true, false])
  expect(verdict(openForm(crusts, { [ham]: off }))).toEqual([false, false, false])
  // The same two extras in a group of type single don't block the order, since nothing has to be
  // chosen there.
  expect(verdict(openForm([{ ...crusts[0], type: 'single' }], { [ham]: off, [olives]: off }))[0]).toBe(false)

  const withDrink = (items: string[]): object => ({ inclusions: { enabled: '1', groups: [{ items }] } })
  const form = openForm([], { [ham]: off }, undefined, withDrink([ham]))
  expect(verdict(form)).toEqual([true, true, false])
  expect(form.find('.inclusionSelection').text()).toBe('Item unavailable')
  // With a second drink that can be had, the form waits for the customer's choice instead of
  // calling the product unavailable.
  expect(verdict(openForm([], { [ham]: off }, undefined, withDrink([ham, olives])))).toEqual([true, false, true])
})

test.each([
  ['multiple', [0, 0]],
  ['mandatory', [1, 0]],
])('who has chosen what is sold out then hears so, and nobody orders it: %s', (type, left) => {
  const form = openForm([{ type, items: [ham, olives] }])
  tap(olives)
  // The same news comes twice, yet one warning is expected. A mandatory group falls back to ham,
  // hence 1 and 0, while a multiple group is left with nothing.
  for (const units of [0, 0]) products.stock.update({ datas: { id: olives, units } })
  vi.advanceTimersByTime(100)
  expect(chosen()).toEqual(left)
  expect(form.find('.addFromModal').prop('disabled')).toBe(false)
  expect(vi.mocked(vimo.toastr).mock.calls).toEqual([['warning', 'Drink 3', expect.anything()]])
})

test('an extra that is taken twice, or once more, leaves the others their place', () => {
  const group = { type: 'multiple', items: [ham, olives], allowHalves: '1', maxGroupQty: '3' }
  openForm([{ ...group, allowQty: '1' }])
  tap(ham)
  // Ham takes all 3 places. It is then taken off, olives take one, and ham comes back with its
  // earlier 3, which is cut to the 2 that are left.
  row(ham).find('[data-field="qty"]').val(3).trigger('change')
  for (const id of [ham, olives, ham]) tap(id)
  expect(chosen()).toEqual([2, 1])

  openForm([{ ...group, maxGroupQty: '2' }])
  // Merchants' layouts have this button.
  row(ham).find('.moonboys').append('<button data-modifier="double"></button>')
  tap(olives)
  // Olives hold one of 2 places, so doubling ham leaves it at 1 and the button doesn't stay
  // active.
  tap(ham, '[data-modifier]')
  expect([...chosen(), row(ham).find('[data-modifier]').hasClass('active')]).toEqual([1, 1, false])
})

test('of the toppings for a large pizza, a small one takes as many as it allows', () => {
  const form = openForm([{ type: 'multiple', items: [ham, olives, crust], allowQty: '1', maxGroupQty: '2' }])
  const extras = [[{ id: ham }, { id: olives, qty: 2 }, { id: crust }]]
  products.customizeModal.checkBindFields.init({ id: pizza, extras } as never, form)
  // Of the 2 places ham takes one, olives get 1 of the 2 they had, and nothing is left for the
  // crust.
  expect([...chosen(), row(crust).attr('data-checked')]).toEqual([1, 1, 'false'])
})

test('an extra that was kept on one half costs what its half portion is sold for', async () => {
  // The portion is deliberately not stored, so the form has to ask for it before it can show a
  // price.
  const portion = product(9, { price: { Carryout: '3.00' } })
  const form = openForm([{ type: 'multiple', items: [ham], allowHalves: '1' }], { [ham]: { half: portion.id } })
  const extras = [[{ id: ham, side: 'first' }]]
  products.customizeModal.checkBindFields.init({ id: pizza, extras } as never, form)
  await vi.advanceTimersByTimeAsync(10)
  // Answers the request for the portion; the total then includes its 3.00.
  asked.find(({ datas }) => datas.id === portion.id)!.answer({ item: portion })
  await vi.advanceTimersByTimeAsync(200)
  const prices = [row(ham).find('.halfprice'), form.find('.itemPrice .total')].map((e) => e.attr('vimo-lang-price'))
  expect(prices).toEqual(['3', '13.00'])
})

test.each(['single', 'mandatory'])('another dip takes the place of the first, where only one fits: %s', (type) => {
  openForm([{ type, items: [ham, olives], allowHalves: '1', maxGroupQty: '1' }])
  tap(ham)
  tap(olives)
  expect(chosen()).toEqual([0, 1])
  // The half button makes room in the same way as a tap on the name: olives are given up for ham.
  tap(ham, '[data-half="first"]')
  expect(chosen()).toEqual([1, 0])
})

test('a crust that comes whole only has no halves, also where these choose the extras', () => {
  vimo.datas.options.menu = { customize: { extras: { moonboys: { alwaysEnabled: '1' } } } }
  openForm([{ type: 'multiple', items: [ham, crust], allowHalves: '1' }], {
    [crust]: { type: { extra: { fullOnly: '1' } } },
  })
  // For each row: whether the half buttons show, and whether the checkbox does. Ham has just the
  // buttons, the crust just the checkbox.
  const shown = [ham, crust].map((id) => [
    row(id).find('.moonboys').css('display') !== 'none',
    !row(id).hasClass('hideCheckbox'),
  ])
  expect(shown).toEqual([
    [true, false],
    [false, true],
  ])
})

test('a dialog that opens over the page of a box leaves the page as it is: its flavours are still missing', () => {
  const box = product(5, { extras: { enabled: '1', groups: [], partyCombo: { enabled: '1' } } } as never)
  vimo.datas.products[box.id] = box
  const page = $(`<div class="productPage" data-id="${box.id}"><button class="addFromModal" disabled></button></div>`)
  // A test document has no layout, so the page is given a rectangle to count as visible; otherwise
  // the test would not show that a visible page is left alone.
  page[0]!.getClientRects = () => [{}] as never
  openForm([{ type: 'multiple', items: [ham] }], {}, page)
  expect(page.find('button').prop('disabled')).toBe(true)
})

test('a form follows what the merchant changes of its choices, and keeps those that are made', () => {
  const groups = [{ type: 'multiple', items: [ham, olives] }]
  openForm(groups)
  tap(olives)
  const more = [...groups, { type: 'mandatory', items: [crust] }]
  // Stands in for reopening the dialog: builds the form with the new groups, then calls back as
  // the real one does once it is filled, which is when the earlier choices return.
  const show = vi.spyOn(products.customizeModal.mapProduct, 'show').mockImplementation((_, filled) => {
    openForm(more)
    filled?.({} as never)
  })
  const tell = (item: ProductRecord): void => {
    vimo.datas.products[item.id] = item
    products.single._parseReceived({ datas: { item } })
    vi.advanceTimersByTime(200)
  }
  const offer = (extras: object[], price = '10.00'): void =>
    tell(product(1, { price: { Carryout: price }, extras: { enabled: '1', groups: extras } as never }))
  offer(groups, '11.00')
  // A new price alone must not rebuild the form.
  expect(show).not.toHaveBeenCalled()
  offer(more)
  // Olives are kept from before, and the crust is chosen by the form because its new group is
  // mandatory.
  expect([...chosen(), row(crust).attr('data-checked')]).toEqual([0, 1, 'true'])
  expect(show).toHaveBeenCalledOnce()
  // The only crust is turned off for a while.
  for (const enabled of ['0', '1']) {
    // Turning the crust off closes the order button and turning it on opens it again, with the
    // choices unchanged at the end.
    tell(product(4, { enabled: { ...product(4).enabled, enabled } as never }))
    expect($('.addFromModal').prop('disabled')).toBe(enabled === '0')
  }
  expect([...chosen(), row(crust).attr('data-checked')]).toEqual([0, 1, 'true'])
})
