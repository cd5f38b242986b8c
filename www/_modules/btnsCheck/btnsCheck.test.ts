/*
 * Tests the order gate on a small page with stubbed modules: which buttons it blocks, which
 * reasons it lists and what it changes in the cart. Before each test, page and data store are set
 * up anew with an order that may go on. The tests then spoil some of its facts and read the
 * outcome from the page, the cart or the returned codes. Two of them ask `reasonMarkup` directly,
 * without running the gate.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import { emptyCart } from '../../core/state'
import { vimo } from '../../core/vimo'
import { isEmpty } from '../cart/fcts'
import { reasonMarkup } from './reasons'
import '../checkout/template'
import { clearMisfits, tellMisfit } from '../promos/mustUse'
import type { PromoRules } from '../promos/protocol'

/**
 * These two objects outlive a single test, so a test that needs other values spreads them into a
 * copy or replaces the stub, and the next one starts from the same branch and status.
 */
const branch = { id: 'b', online: '1' }
const status = { isOn: true, isInHours: true, isEnabled: true }
const nothing = (): void => {}

beforeEach(() => {
  // The buttons stand for the groups that the gate treats differently. `sending` is disabled from
  // the start and carries `data-process="init"`, which `unblock()` passes over; that is why it
  // turns up in each expected list, even for an order that may go on.
  document.body.innerHTML = `
    <button class="vimocanblock nextStepBtn" id="next"></button>
    <button class="vimocanblock goToCheckout" id="on"></button>
    <button class="vimocanblock" id="submit"></button>
    <button class="vimocanblock" id="sending" data-process="init" disabled></button>
    <div class="whyNoSend"><b class="offLine"></b></div>
    <div id="fullCart">
      <div id="needMeal"><b id="needMealSpan"></b><b id="needItemSpan"></b></div>
 <p class="unavailableItemsInCart hidden"></p>
      <div class="whyCartBlocked" style="display: none"><ul></ul></div>
      <a href="#!/cart"></a>
    </div>`
  Object.assign(vimo.system, { adrift: { _diff: 0 } })
  // Puts the markup straight into its target, so that the tests can read it from the page.
  vimo.layout.outContent = (target, html) => void $(target as JQuery).html(html)
  const cart = { ...emptyCart(), branch: 'b', mode: 'Carryout', hasMeal: true }
  cart.customers = [{ crow: 0, items: [{ id: 'pizza' }] }]
  openSite({
    socketStatus: 'Connected',
    defaultcart: emptyCart(),
    log: nothing,
    scrollTop: vi.fn(),
    cfg: { site: { mode: 'restaurant' } },
    functions: { language: { parseLocales: nothing } },
    modules: {
      signin: { checkGuestRequirements: nothing },
      downtime: { check: nothing },
      categories: { hide: nothing, _branch: () => 'm' },
      branchs: { _fcts: { checkStatus: { _init: () => status } }, updateSelectedBranchInfos: nothing },
      checkout: { checkEmailForAmount: () => true, validate: { all: () => true } },
      account: { checkPhone: () => ({ number: '514 555-0100' }) },
      cart: { isEmpty: () => isEmpty(vimo.datas.cart) },
    },
    datas: { cart, branchs: { b: branch }, products: { pizza: { id: 'pizza' } }, tpls: {} },
  })
  // The gate lists reasons on the cart and checkout pages only, so a test that doesn't set a hash
  // of its own starts on the cart.
  location.hash = '#!/cart'
})

/**
 * The ids come in the order of the page: next, on, submit, sending. The expected lists have to
 * keep it.
 */
const disabled = (): string[] => [...document.querySelectorAll('button:disabled')].map(({ id }) => id)
/**
 * Gives false for a hidden box, whatever entries it still holds, and the codes in their order for
 * one that shows.
 */
const told = (): (string | null)[] | false => {
  const box = document.querySelector<HTMLElement>('.whyCartBlocked')!
  return box.style.display !== 'none' && [...box.querySelectorAll('li')].map((row) => row.getAttribute('data-error'))
}

// Each row holds a name, the page, the changes to the cart, the blocked buttons and the listed
// reasons. Without a meal, a guest who has given no name loses just `next` on the cart page, and
// nothing on the menu. Once `guestInfos` is there, the checkout blocks all the buttons, while the
// menu leaves `next` and `on` free.
test.each<[string, string, object, string[], string[] | false]>([
  ['that may go on', '#!/cart', {}, ['sending'], false],
  ['without a meal', '#!/cart', { hasMeal: false }, ['next', 'sending'], ['hasMeal_error']],
  ['without a meal, on the menu', '#!/category/featured', { hasMeal: false }, ['sending'], false],
  [
    'of a guest without a meal',
    '#!/checkout',
    { hasMeal: false, guestInfos: {} },
    ['next', 'on', 'submit', 'sending'],
    ['hasMeal_error'],
  ],
  // The way on leads to the reasons.
  [
    'of the same guest, on the menu',
    '#!/category/featured',
    { hasMeal: false, guestInfos: {} },
    ['submit', 'sending'],
    false,
  ],
  [
    'with something that is gone',
    '#!/cart',
    { hasUnavailableItem: true },
    ['next', 'on', 'submit', 'sending'],
    ['hasUnavailableItem'],
  ],
])('an order %s', (_name, hash, cart, blocked, reasons) => {
  location.hash = hash
  Object.assign(vimo.datas.cart, cart)
  // What an earlier run has left on the page is no hindrance.
  vimo.functions.btnsCheck()
  // This asks for a minimum: further codes may come back, and a row with `false` accepts whatever
  // does. The comparison of buttons and listed reasons below is exact.
  expect(vimo.functions.btnsCheck(false, true)).toEqual(expect.arrayContaining(reasons || []))
  expect([disabled(), told()]).toEqual([blocked, reasons])
})

test('what follows from another reason is not told', () => {
  vimo.datas.branchs.b = { ...branch, online: '0' }
  Object.assign(vimo.datas.cart, { hasMeal: false })
  // All three answers are no, yet only the offline branch is told, next to the missing meal. Once
  // the mode is gone too, that alone is left.
  vimo.modules.branchs._fcts.checkStatus._init = () => ({ isOn: false, isInHours: false, isEnabled: false }) as never
  vimo.functions.btnsCheck()
  expect(told()).toEqual(['branch_is_offline', 'hasMeal_error'])
  expect($('.whyCartBlocked .changeTime')).toHaveLength(1)
  Object.assign(vimo.datas.cart, { mode: null })
  vimo.functions.btnsCheck()
  expect(told()).toEqual(['no_mode_selected'])
})

test('a branch that is not open to the account of a customer takes no order of his', () => {
  const { cart } = vimo.datas
  // Nobody is signed in during the first run, so the gate doesn't ask this stub and the branch
  // stays. With an account it does: the branch moves to `previousBranch`, and the due time falls
  // back from 1140 to `asap`, since it belonged to that branch.
  vimo.modules.branchs._fcts.userCanView = () => false
  vimo.functions.btnsCheck()
  expect([cart.branch, told()]).toEqual(['b', false])
  vimo.datas.user = { id: 'c', type: 'user' }
  cart.duetime = '1140'
  vimo.functions.btnsCheck()
  expect([cart.branch, cart.previousBranch, cart.duetime, told()]).toEqual([null, 'b', 'asap', ['no_branch_selected']])
})

test('a reason names what is behind it, and the place where it can be mended', () => {
  const { cart, products } = vimo.datas
  // One cart gathers four reasons. The pizzas add up to 3 + 2 = 5 with 4 in stock, the subtotal of
  // 12.5 is 7.5 short of the zone's 20, and customer 0 has nothing to eat. His name has angle
  // brackets to show that it arrives as text and not as a tag.
  Object.assign(cart, {
    customers: [
      { crow: 0, name: '<Ann>', items: [] },
      { crow: 1, items: [{ id: 'pizza', qty: 3 }] },
      { crow: 2, items: [{ id: 'pizza', qty: 2 }] },
    ],
    mode: 'Delivery',
    zoneid: 'z',
    subtotal: 12.5,
    hasMeal: false,
    cartBlocksBtns: true,
  })
  products.pizza = { id: 'pizza', stock: { units: 4 } }
  vimo.datas.options.stocks = { enabled: '1' }
  const configs = { zones: { z: { min_amount: '20' } }, pos: { stockunits: { enabled: '1' } } }
  vimo.datas.branchs.b = { ...branch, configs } as never
  tellMisfit({ id: 'pairs', name: 'Pairs', type: 'twoForOne' } as PromoRules, [1, 2], 5)
  vimo.functions.btnsCheck()
  const entries = [...document.querySelectorAll<HTMLElement>('.whyCartBlocked li')].map((entry) => {
    const { crow, product } = entry.querySelector('a')!.dataset
    const numbers = [...entry.querySelectorAll('[vimo-lang-price]')].map((one) => one.getAttribute('vimo-lang-price'))
    // Values of `dataset` are strings, so customer `'0'` counts as present here and isn't replaced
    // by the product.
    return [entry.dataset.error, crow || product, entry.textContent!.replace(/\s+/g, ' ').trim(), ...numbers]
  })
  expect(entries).toEqual([
    ['out_of_stock_item', 'pizza', '. 4. 5.'],
    ['min_amount_lower_than_zone_min', undefined, '', '7.5', '20'],
    ['hasMeal_error', '0', '<Ann>'],
    ['cartBlocksBtns', '1', 'Pairs 2 5.'],
  ])
  // The misfits aren't part of what is set up before each test, so they have to be cleared here or
  // later tests could meet them.
  clearMisfits()
})

test('who has moved sees which branch delivers there, if any', async () => {
  const { cart, branchs } = vimo.datas
  Object.assign(branchs, { b: { ...branch, name: 'Plateau' }, far: { id: 'far', name: 'ByWard' } })
  vimo.modules.branchs._fcts.userCanView = () => true
  const home = { lastgeocoderesult: 'SUCCESS', stnumber: '1100', street: 'Bank Street' }
  // Hides the outer `told`: here the wording of a single reason matters, with its white space
  // evened out.
  const told = (): string => $('[data-error="address_not_served"]').text().replace(/\s+/g, ' ').trim()
  Object.assign(cart, { mode: 'Delivery', guestAddress: { ...home, branch: { uid: 'far', zone: 'z' } } })
  vimo.functions.btnsCheck()
  // The name of the other branch may arrive after the gate has returned, hence the waiting.
  await vi.waitFor(() => expect(told()).toBe('Plateau 1100 Bank Street. ByWard'))
  // One that is offline isn't offered.
  const { checkStatus } = vimo.modules.branchs._fcts
  // Only the far branch goes offline. The cart's own stays on, so the address remains the reason
  // and just the offer of ByWard disappears.
  checkStatus._init = (asked) => ({ ...status, isOn: asked?.branch !== 'far' }) as never
  vimo.functions.btnsCheck()
  await vi.waitFor(() => expect(told()).toBe('Plateau 1100 Bank Street.'))
  // Without a `branch` in the address, neither branch is named any more.
  cart.guestAddress = home
  vimo.functions.btnsCheck()
  await vi.waitFor(() => expect(told()).toBe('1100 Bank Street.'))
})

test('whoever lacks a meal reads where there are some', () => {
  const categories = { drinks: {}, pizzas: {} }
  Object.assign(vimo.modules.categories, { _branch: () => 'm' })
  Object.assign(vimo.modules, { products: { _fcts: { isAvailable: nothing } } })
  Object.assign(vimo.datas, { categories: { m: categories } })
  const product = (id: string, divisionid: string, isMeal: string) => ({ id, divisionid, isMeal, isAvailable: true })
  // Only the napoli counts as a meal, so the link to the drinks must be absent.
  vimo.datas.products = { cola: product('cola', 'drinks', '0'), napoli: product('napoli', 'pizzas', '1') } as never
  vimo.datas.cart.hasMeal = false
  document.body.innerHTML = reasonMarkup('hasMeal_error')
  expect([...document.querySelectorAll('a')].map((link) => link.hash)).toEqual(['#!/category/pizzas'])
})

test('the way back to the cart is the top of the page when the cart shows already', () => {
  vimo.datas.cart.hasMeal = false
  vimo.functions.btnsCheck()
  // A link to the hash that is already in place causes no `hashchange`, so the click itself has to
  // do the scrolling. The event must be cancelable, or `defaultPrevented` would stay false.
  const click = new MouseEvent('click', { bubbles: true, cancelable: true })
  document.querySelector('a')!.dispatchEvent(click)
  expect(click.defaultPrevented).toBe(true)
  expect(vimo.scrollTop).toHaveBeenCalledOnce()
})

test('a cart that has lost its customers gets one', () => {
  vimo.datas.cart.customers = []
  expect(vimo.functions.btnsCheck(false, true)).toEqual(['customer_object_empty'])
  expect(vimo.datas.cart.customers).toEqual([{ crow: 0, items: [] }])
  // The new list must be a copy: were it the default cart's own, dishes added to this order would
  // end up in the default as well.
  expect(vimo.datas.cart.customers).not.toBe(vimo.defaultcart.customers)
})

test('the notice of something that is gone goes when it is back', () => {
  const isHidden = (): boolean => $('.unavailableItemsInCart').is('.hidden')
  // The order counts: the notice starts out hidden, so only a run that has shown it first can
  // prove that the next one hides it.
  for (const hasUnavailableItem of [true, false]) {
    Object.assign(vimo.datas.cart, { hasUnavailableItem })
    vimo.functions.btnsCheck()
    expect(isHidden()).toBe(!hasUnavailableItem)
  }
})

test('what the server no longer knows is named as the order has it, an extra too', () => {
  const olives = { id: 'olives', name: 'Olives' }
  const { cart } = vimo.datas
  // The olives are missing from the products and sit two levels down in the pizza's extras, so
  // their name can only come from the order.
  cart.customers = [{ crow: 0, items: [{ id: 'pizza', name: 'Pizza', extras: { groups: [{ items: [olives] }] } }] }]
  cart.unavailableItems = [{ id: 'olives', type: 'extra' }]
  expect($(reasonMarkup('hasUnavailableItem')).text()).toContain('Olives')
})
