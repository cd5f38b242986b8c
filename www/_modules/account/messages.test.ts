/*
 * Hands account messages to `receive` as the server would send them, then checks what they leave
 * in `vimo.datas.user`, in storage and on the page. `receive` holds a message back while there is
 * no customer record and asks again every 100 ms, so the clock is faked and moved by hand. Before
 * each test the site is opened with no customer; a test that sets the record first sees its
 * message handled at once and needs no waiting.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/functions/financial'
import '../../core/functions/language'
import type { CustomerRecord } from '../../core/records'
import { openStore } from '../../core/storage'
import { vimo } from '../../core/vimo'
import { receive } from './messages'
import { walletOf } from './modules/cards/fcts'

beforeEach(() => {
  vi.useFakeTimers()
  // One stub takes the calls that handlers make beside changing the record, such as `checkPhone`
  // and the cart's `selectedAddress`. Without it a handler would throw halfway through.
  const quiet = vi.fn()
  openSite({
    log: quiet,
    datas: { user: null, branchs: { b1: { id: 'b1', name: 'Plateau' } }, cart: {} },
    modules: {
      account: { checkPhone: quiet, getPosBalance: () => 0 },
      cart: { isEmpty: () => true, update: quiet, side: { selectedAddress: quiet } },
    },
  })
  Object.assign(vimo.layout, { nav: { _do: quiet } })
  // Vitest runs a function that `beforeEach` returns once the test is over, so real timers come
  // back even after a failure.
  return () => vi.useRealTimers()
})

const user = (): CustomerRecord | null => vimo.datas.user
const card = { id: 'c', label: 'Zoé', issuer: 'Visa', last4: '4242', status: 'expired' }

test('what comes before the customer waits for him, and outlasts his record', () => {
  // Branch `constructor` is a name that plain objects inherit. `nameOf` asks for own keys only, so
  // address b gets no branch name, while b1 gives Plateau.
  receive({
    module: 'account',
    action: 'getAddresses',
    // The server writes accents and signs as character references.
    datas: {
      a: { id: 'a', street: 'C&ocirc;te &lt;3', branch: { uid: 'b1' } },
      b: { id: 'b', branch: { uid: 'constructor' } },
    },
  })
  receive({ module: 'account', action: 'getCards', datas: { c: { ...card, label: 'Zo&eacute;' } } })
  expect(user()).toBeNull()
  // By these ids the lists of products know which hearts to fill.
  const favoriteProductsArray = ['pizza']
  vimo.datas.user = { id: '1', favoriteProductsArray }
  // One step of 100 ms lets both waiting messages through.
  vi.advanceTimersByTime(100)
  receive({ module: 'account', action: 'getUser', datas: { id: '1', firstname: 'Ann' } })
  expect(user()).toEqual({
    id: '1',
    firstname: 'Ann',
    favoriteProductsArray,
    addresses: {
      a: { id: 'a', street: 'Côte <3', branch: { uid: 'b1', name: 'Plateau' } },
      b: { id: 'b', branch: { uid: 'constructor' } },
    },
    cards: { c: { ...card, expired: true } },
  })
  // Somebody else's record brings nothing of hers.
  receive({ module: 'account', action: 'getUser', datas: { id: '2' } })
  // Id 2 isn't id 1, so addresses, cards and favourites aren't carried over.
  expect(user()).toEqual({ id: '2' })
})

test('an address of an older record has its apartment everywhere, and nobody reads what is missing', () => {
  vimo.datas.user = { id: '1' }
  const datas = { a: { id: 'a', apt: '4', near: 'undefined', note: 'Bell' } }
  receive({ module: 'account', action: 'getAddresses', datas })
  expect(user()!.addresses!.a).toMatchObject({ apartment: '4', near: '', note: 'Bell' })
})

test('whoever changes his e-mail address signs in with the new one next time', () => {
  vimo.storage = openStore('test')
  vimo.modules.account.validateEmailAddress = { display: vi.fn() } as never
  vimo.datas.user = { id: '1', email: 'old@b.ca' }
  receive({ module: 'account', action: 'changeEmail', datas: { result: 'success', email: 'new@b.ca' } })
  expect(vimo.storage.getItem('vimo.demo.account.email')).toBe('new@b.ca')
})

test('a balance that has been spent no longer shows', () => {
  vimo.datas.user = { id: '1' }
  // The page still holds 12.5; `getPosBalance` answers 0, which must replace both the attribute
  // and the text.
  document.body.innerHTML = '<p class="balanceContent"><b class="amnt" vimo-lang-price="12.5"></b></p>'
  receive({ module: 'account', action: 'setPOSAccount', datas: {} })
  expect(document.querySelector('.amnt')!.textContent).toMatch(/0[.,]00/)
})

test('an account that is approved or closed is so on every page', () => {
  vimo.datas.user = { id: '1', accountStatus: 'pendingApproval' }
  const configs = { allowedBranchs: ['all'] }
  receive({ module: 'account', action: 'statusChanged', datas: { status: 'active', configs } })
  expect(user()).toMatchObject({ accountStatus: 'active', accountConfig: configs })
})

test('a customer without cards or addresses has none of them, and damaged ones take no other away', () => {
  vimo.datas.user = { id: '1' }
  const tell = (own: object | null): void => {
    for (const action of ['getAddresses', 'getCards', 'getLoyaltyCards'] as const)
      receive({ module: 'account', action, datas: own as null })
  }
  // Null becomes an empty collection, not a missing one.
  tell(null)
  expect(user()).toEqual({ id: '1', addresses: {}, cards: {}, loyaltyCards: {} })
  // Only a is an object; null and text are dropped without losing it.
  tell({ a: { id: 'a', issuer: null }, b: null, c: 'n/a' })
  const { addresses, cards, loyaltyCards } = user()!
  expect([addresses, cards, loyaltyCards].map((own) => Object.keys(own!))).toEqual([['a'], ['a'], ['a']])
  expect(walletOf(Object.values(cards!), []).map(({ provider }) => provider)).toEqual([''])
})
