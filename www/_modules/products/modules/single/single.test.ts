/*
 * Drives the loading of single products against a made-up menu and checks what ends up in
 * vimo.datas.products, in the cart and on the page. Requests gather in asked in the order in which
 * they are sent, and nothing comes back until a test answers one by hand, so a test decides which
 * answer is first, late or wrong. The page is written into document.body before the load, because
 * the load fills the elements that wait there. Time is faked, so waiting periods pass only when a
 * test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { atHand } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { addTemplates } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { asked, elsewhere, here, names, openMenu, product } from '../../fixture'
import { doubtProducts } from '../../status'
import '../../customize/form/form'
import '../../customize/page/template'
import { showSimilar } from '../../customize/page/similar'

const { single } = vimo.modules.products
/**
 * These records are made once for the whole file. A test that needs other values spreads them or
 * calls product again, which also gives it a new object to tell apart with toBe.
 */
const [one, two, three] = [product(1), product(2), product(3)]
/**
 * The raw entry, which isn't always a full record: it is 'loading' while a forced load is on its
 * way, and a stub with isAvailable false when the product can't be had.
 */
const slot = ({ id }: ProductRecord): unknown => vimo.datas.products[id]

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  // A new mock for each test, so calls counted in one test don't carry over to the next.
  vimo.modules.cart.reprice = vi.fn()
})
afterEach(() => void vi.useRealTimers())

test('nobody asks for a product twice, and the callback follows the last answer', () => {
  vimo.datas.products[one.id] = one
  const [done, other] = [vi.fn(), vi.fn()]
  // Only two requests follow from four entries: the first product is already there, and 'smart' is
  // not the id of a product.
  single.load([one.id, 'smart', two.id, three.id], 'undefined', false, done)
  single.load(two.id, false, false, other)
  // The second product is already on its way, so this caller is let go at once instead of waiting
  // for the answer, and no third request is sent.
  expect(other).toHaveBeenCalledOnce()
  expect(names()).toEqual(['products/getProduct', 'products/getProduct'])
  expect(asked[0]!.datas).toEqual({ branch: here, mode: 'Carryout', id: two.id, parent: false })
  // The answers come in reverse order. One of two isn't enough for the callback; it runs with the
  // second, even though that one is an error.
  asked[1]!.answer({ item: three })
  expect(done).not.toHaveBeenCalled()
  asked[0]!.answer({ errormsg: 'unknown_product', id: two.id })
  expect(done).toHaveBeenCalledOnce()
  expect(slot(two)).toEqual({ id: two.id, isAvailable: false })
  // By now each of the three is settled, the unknown one included: its stub counts as an answer,
  // so the callback runs at once and the count of requests stays at two.
  single.load([one.id, two.id, three.id], false, false, done)
  expect(done).toHaveBeenCalledTimes(2)
  expect(asked).toHaveLength(2)
})

test.each<[string, unknown]>([
  ['an odd error', { errormsg: 'overloaded' }],
  ['an empty answer', {}],
  ['no answer', undefined],
])('%s holds up nobody; the product counts as missing until it comes after all', (_name, answer) => {
  const done = vi.fn()
  // The product lies in the cart, so its late arrival has to lead to a new pricing.
  vimo.datas.cart.customers[0]!.items.push({ id: one.id, qty: 1 } as never)
  single.load(one.id, false, false, done)
  if (answer) asked[0]!.answer(answer)
  else vi.advanceTimersByTime(20_000)
  expect(done).toHaveBeenCalledOnce()
  expect(slot(one)).toMatchObject({ id: one.id, isAvailable: false })
  if (answer) return
  // The request was given up but not forgotten: its answer still replaces the stub with the very
  // record that came, and the cart is priced again.
  asked[0]!.answer({ item: one })
  expect(slot(one)).toBe(one)
  expect(vimo.modules.cart.reprice).toHaveBeenCalled()
})

test('a forced load brings the new record, or leaves the one that was there', () => {
  vimo.datas.products[one.id] = one
  single.load(one.id, false, true)
  expect(slot(one)).toBe('loading')
  // An error other than unknown_product says nothing about the product, so the earlier record
  // returns to its slot in place of 'loading'.
  asked[0]!.answer({ errormsg: 'overloaded' })
  expect(slot(one)).toBe(one)
  single.load(one.id, false, true)
  // It changes once more on its way.
  single.load(one.id, false, true)
  // This answer may be older than the second change, so it must not be the last word. A further
  // request, asked[2], brings the record that stays.
  asked[1]!.answer({ item: product(1) })
  const changed = product(1)
  asked[2]!.answer({ item: changed })
  expect(slot(one)).toBe(changed)

  // After an outage it is asked for anew, though it is there.
  doubtProducts()
  single.load(one.id)
  // Three requests came from the forced loads; the fourth comes from a plain load, which would
  // send none for a record that isn't in doubt.
  expect(asked).toHaveLength(4)
})

test.each([
  ['on its way', 'adminUpdate', true],
  ['on its way', 'stockUpdate', true],
  ['there, while no branch is chosen', 'productUpdate', false],
] as const)('a product that is %s is asked for anew after the message %s', (_state, action, isComing) => {
  // Either the request is still open when the message comes, or the record is there but no branch
  // is chosen, so that the product can't be asked for at that moment.
  if (isComing) single.load(one.id)
  else Object.assign(vimo.datas, { products: { [one.id]: one }, cart: { ...vimo.datas.cart, branch: null } })
  vimo.modules.products.routeEvent({ module: 'products', action, datas: { id: one.id, units: 0 } } as never)
  vimo.datas.cart.branch = here
  // In the first case the old answer itself sets off the new request. In the second a plain load
  // does, once there is a branch again, although a record is in the slot.
  if (isComing) asked[0]!.answer({ item: one })
  else single.load(one.id)
  const changed = product(1)
  asked.at(-1)!.answer({ item: changed })
  expect(slot(one)).toBe(changed)
})

test('the price of the branch waits for the product, and never holds anybody up', () => {
  const { get } = single.priceAndStatusOverride
  const done = vi.fn()
  get(one.id, done)
  // The product is neither there nor on its way, so the callback runs at once and no request is
  // sent: the next two in asked are the product and then its price.
  expect(done).toHaveBeenCalledOnce()
  single.load(one.id)
  get(one.id, done)
  asked[1]!.answer({ id: one.id, branch: here, priceOverride: { [here]: { price: { Carryout: '12,50' } } } })
  expect(done).toHaveBeenCalledTimes(2)
  // The branch's price came before the record and has to be kept until now. Its '12,50' is read
  // with a decimal comma and gives 12.5.
  asked[0]!.answer({ item: one })
  expect(vimo.modules.products.getProductPrice(one.id)).toBe(12.5)
})

test('the price of the branch shows also in the open form of its product', () => {
  document.body.innerHTML = `<div id="customizeProductModal" data-id="${one.id}">
    <p class="customizeItemPrice"><span class="regularPrice" vimo-lang-price="10"></span></p></div>`
  vimo.datas.products[one.id] = product(1)
  single.priceAndStatusOverride.get(one.id)
  asked[0]!.answer({ id: one.id, branch: here, priceOverride: { [here]: { price: { Carryout: '12' } } } })
  expect(document.querySelector('.customizeItemPrice')!.textContent).toBe('$12.00')
})

test('a product that can not be had leaves what there is to choose, but not the cart', () => {
  // The first product stands in three places: a cart row, an extra and an inclusion. Only the cart
  // row may survive. The group expects two rows, and its spinner goes once both are settled,
  // whether filled or withdrawn.
  document.body.innerHTML = `
    <table id="fullCart"><tr data-id="${one.id}"><td>in the cart</td></tr></table>
    <div class="productPage" data-id="${two.id}">
      <div class="ExtraGroupItems" data-to-receive="2"><i class="loading"></i><table style="display: none">
        <tr data-id="${one.id}" data-rendered="false"><td>an extra</td></tr>
        <tr data-id="${three.id}" data-rendered="false"><td><b class="itemPrice"></b></td></tr>
      </table></div>
      <select class="halfnhalfSelection"><option value="${three.id}" data-rendered="false"></option></select>
      <select class="inclusionSelection"><option value="${one.id}" data-rendered="false">Loading</option></select>
    </div>`
  vimo.datas.products[two.id] = two
  const form = vi.spyOn(atHand(vimo.modules.products.customizeModal), 'getMainContainer').mockReturnValue({ m: two.id })
  single.load([one.id, three.id])
  asked[0]!.answer({ errormsg: 'unknown_product', id: one.id })
  expect(document.querySelectorAll(`tr[data-id="${one.id}"]`)).toHaveLength(1)
  expect(document.querySelector(`[value="${one.id}"]`)).toBe(null)
  // The webprice of 12,50 wins over the price of 9, both in the row and in the surcharge of the
  // half.
  asked[1]!.answer({ item: { ...three, price: { Carryout: '9' }, webprice: { Carryout: '12,50' } } })
  expect(document.querySelector('.itemPrice')!.textContent).toBe('$12.50')
  expect(document.querySelector<HTMLElement>('.loading')!.style.display).toBe('none')
  // As at a change of the language.
  vimo.functions.language.parseLocales()
  expect(document.querySelector('option')!.textContent).toBe('Drink 3(+2.50$)')
  form.mockRestore()
})

test('the price of a half is told beside the product of its own form, which may be one of the halves', async () => {
  const halves = `<select class="halfnhalfSelection">${[one, two, three]
    .map(({ id }) => `<option value="${id}" data-rendered="false">Loading</option>`)
    .join('')}</select>`
  document.body.innerHTML = `
    <div class="productPage" data-id="${one.id}"></div><div id="customizeProductModal" data-id="${two.id}">${halves}</div>`
  // The page behind belongs to the first product at 10, while the halves stand in the form of the
  // second at 14. Measured against the page, the third at 15 would show +5.00 instead of +1.00.
  const page = vi.spyOn(atHand(vimo.modules.products.customizeModal), 'getMainContainer').mockReturnValue({ m: one.id })
  const price = (Carryout: string): Partial<ProductRecord> => ({ price: { Carryout } })
  vimo.datas.products = Object.fromEntries(
    [product(1, price('10')), product(2, price('14')), product(3, price('15'))].map((half) => [half.id, half]),
  )
  // The records are all there already, so the options are filled without any answer. The first
  // half is cheaper than the form's product, and its text shows no reduction.
  single.load([one.id, two.id, three.id])
  const texts = () => [...document.querySelectorAll('option')].map(({ textContent }) => textContent)
  expect(texts()).toEqual(['Drink 1', 'Drink 2', 'Drink 3(+1.00$)'])

  // The merchant changes a price, of a half or of the product itself, while the customer chooses.
  const total = vi.spyOn(atHand(vimo.modules.products.customizeModal), 'updateTotal').mockReturnValue()
  document.querySelector('select')!.value = three.id
  // First the half rises to 20, and 20 less 14 gives 6; then the form's own product falls to 12,
  // and 20 less 12 gives 8. The second step changes the third option though its own record stays
  // the same.
  for (const [item, more] of [
    [product(3, price('20')), 6],
    [product(2, price('12')), 8],
  ] as const) {
    single.load(item.id, false, true)
    asked.at(-1)!.answer({ item })
    expect(texts()[2]).toBe(`Drink 3(+${more}.00$)`)
    // The total isn't renewed in the same step as the texts, hence the wait; clearing the mock
    // afterwards makes the second round prove a call of its own.
    await vi.waitFor(() => expect(total).toHaveBeenCalled())
    total.mockClear()
  }
  total.mockRestore()
  page.mockRestore()
})

test('a product that the merchant turns off leaves the list until he turns it on again', () => {
  document.body.innerHTML = `
    <div id="productsPage"><p class="noProductsFound" style="display: none"></p>
    <div class="ProductsList"><ul><li class="ItemContainer" data-productid="${one.id}"></li></ul></div></div>`
  vimo.datas.products[one.id] = one
  const isShown = (selector = '.ItemContainer'): boolean =>
    document.querySelector<HTMLElement>(selector)!.style.display !== 'none'
  // Off comes first, since the list starts with the product shown. The element is hidden rather
  // than removed, so that the next record can bring it back.
  for (const enabled of ['0', '1']) {
    single.load(one.id, false, true)
    asked.at(-1)!.answer({ item: product(1, { enabled: { ...one.enabled, enabled } as never }) })
    expect(isShown()).toBe(enabled === '1')
    // It was the only one.
    expect(isShown('.noProductsFound')).toBe(enabled === '0')
  }
})

test('a product that is suggested and belongs to another one too fills both places', () => {
  // The tile carries the id in data-id and the option in value, so both attributes have to be
  // searched for one arrival to fill both.
  document.body.innerHTML = `
    <ul><li class="upseller" data-id="${one.id}" data-rendered="false"></li></ul>
    <select class="inclusionSelection"><option value="${one.id}" data-rendered="false" disabled></option></select>`
  addTemplates('products', { customizeModal: { upsellers: { inner: () => '{{name}}' } } })
  single.load(one.id)
  asked[0]!.answer({ item: one })
  expect(document.querySelector('.upseller')!.textContent).toContain('Drink 1')
  expect(document.querySelector('option')!.disabled).toBe(false)
})

test('what is suggested, and what is similar, says what a tap on it costs', () => {
  document.body.innerHTML = `<ul><li class="upseller" data-id="${one.id}" data-rendered="false"></li></ul>
    <div class="similarProducts"><ul></ul></div>`
  single.load(one.id)
  const special = [{ startDate: '2020-01-01T00:00:00Z', endDate: '2099-01-01T00:00:00Z', unitPrice: '8' }]
  // At least three must be bought, and the special price of 8 holds from 2020 to 2099, so a tap
  // costs 3 × 8 = 24.00 and not 3 × 10.
  const item = { ...one, minQty: '3', price: { Carryout: '10.00', special } }
  asked[0]!.answer({ item })
  showSimilar($('body'), two)
  asked.at(-1)!.answer({ items: { [item.id]: item } })
  const prices = () => [...document.querySelectorAll('.ProductPrice')].map(({ textContent }) => textContent)
  expect(prices()).toEqual(['$24.00', '$24.00'])

  // Both follow what the merchant changes meanwhile.
  for (const [change, shown] of [
    [{ price: { Carryout: '5' } }, ['$5.00', '$5.00']],
    [{ enabled: { ...one.enabled, enabled: '0' } as never }, ['$5.00']],
    [{ price: { Carryout: '6' } }, ['$6.00', '$6.00']],
  ] as const) {
    single.load(one.id, false, true)
    asked.at(-1)!.answer({ item: product(1, change) })
    expect(prices()).toEqual(shown)
  }
})

test('a suggestion that the customer has before him follows its product', () => {
  vimo.datas.branchs[here]!.configs!.pos!.stockunits = { enabled: '1', action: 'notify' }
  document.body.innerHTML = `<ul><li class="upseller" data-id="${one.id}" data-rendered="false"></li></ul>`
  single.load(one.id)
  const tile = document.querySelector<HTMLElement>('.upseller')!
  // Gives the price, or false while the tile isn't rendered, and then whether its button is
  // disabled.
  const shown = (): unknown[] => [
    tile.dataset.rendered === 'true' && tile.querySelector('.ProductPrice')!.textContent,
    tile.querySelector('.addFromList')?.matches('.disabled'),
  ]
  const take = (item: ProductRecord): void => {
    asked.at(-1)!.answer({ item })
    // Asking again straight away leaves a request open for the next step to answer.
    single.load(one.id, false, true)
  }
  const stock = { action: 'notify', units: 3 }
  take(product(1, { stock }))
  take(product(1, { stock, price: { Carryout: '6.75' } }))
  expect(shown()).toEqual(['$6.75', false])
  take(product(1, { enabled: { ...one.enabled, enabled: '0' } as never }))
  expect(shown()[0]).toBe(false)
  // Answered without take, so that no new load is under way and the record is in its slot when the
  // stock messages arrive.
  asked.at(-1)!.answer({ item: product(1, { stock, price: { Carryout: '7' } }) })
  expect(shown()).toEqual(['$7.00', false])
  for (const units of [0, 2]) {
    // A message about stock reaches the tile without a new record: no units disable the button,
    // two enable it again, and the price stays.
    vimo.modules.products.stock.update({ datas: { id: one.id, units } })
    expect(shown()).toEqual(['$7.00', !units])
  }
})

test('what is on the menu of other branches only isn’t suggested', () => {
  document.body.innerHTML = `<ul><li class="upseller" data-id="${one.id}" data-rendered="false"></li></ul>`
  addTemplates('products', { customizeModal: { upsellers: { inner: () => '{{name}}' } } })
  single.load(one.id)
  // The product does arrive, but under the clientid of another branch. The template writes just
  // the name, so an empty tile shows that nothing was rendered.
  asked[0]!.answer({ item: { ...one, clientid: elsewhere } })
  expect(document.querySelector('.upseller')!.textContent).toBe('')
})

test('nutrients tell how much of a day’s need they are', () => {
  // 550 of 1100 is 50 percent. 1000 of 2400 is 41.67, which is cut to 41 and not rounded, and a
  // value given as text counts too. Zero gets no share, nor does a nutrient without a known daily
  // need.
  const facts = { Calcium: { value: 550 }, Sodium: { value: '1000' }, Iron: { value: 0 }, Proteins: { value: 3 } }
  expect(single.nutritionalFacts(facts)).toEqual({
    Calcium: { value: 550, dailyValue: '50' },
    Sodium: { value: '1000', dailyValue: '41' },
    Iron: { value: 0 },
    Proteins: { value: 3 },
  })
})

test('what the merchant has deleted leaves the lists, and is judged anew in the cart', () => {
  vimo.datas.products[one.id] = one
  vimo.datas.cart.customers[0]!.items = [{ id: one.id, qty: 1 }] as never
  document.body.innerHTML = `<ul class="ProductsList"><li class="ItemContainer" data-productid="${one.id}"></li></ul>`
  single.load(one.id, false, true)
  // Unlike 'overloaded', this error is final: the old record doesn't keep the product in the list,
  // and the cart that holds it is priced again exactly once.
  asked[0]!.answer({ errormsg: 'unknown_product', id: one.id })
  expect(document.querySelector('li')!.style.display).toBe('none')
  expect(vimo.modules.cart.reprice).toHaveBeenCalledOnce()
})
