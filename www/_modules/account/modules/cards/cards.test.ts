/*
 * Checks the customer's wallet, from the list of his cards to the tiles drawn on the page, mostly
 * through calls on `vimo.modules.account`. One customer with five cards is opened anew before each
 * test, which then changes `vimo.datas` or the document to set up its case. What would go to the
 * server is read from the calls of the mocked `vimo._emit`. The imports without names load modules
 * that the tests reach through `vimo`.
 */
import { openSite } from '../../../../core/fixture'
import { atHand } from '../../../../core/late'
import '../../../loyalty/loyalty'
import '../../account'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import type { BranchRecord, SiteOptions } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import type { LoyaltyCard } from '../../protocol'
import { takesCards } from './fcts'
import '../../wallet'
import '../balanceRefill/balanceRefill'

/**
 * The defaults need both conversions of `walletOf`: account '123' is padded to '000123', and
 * 12.125 is rounded to '12.13'. `more` is spread last, so it wins.
 */
const loyalty = (id: string, more: Partial<LoyaltyCard> = {}): LoyaltyCard => ({
  id,
  type: 'loyalty',
  provider: 'plumwick',
  account: '123',
  balance: 12.125,
  ...more,
})
const visa = { id: 'v', label: 'Mine', issuer: 'VISA', last4: '4242', status: 'active' }
const on = { enabled: '1' } as const
const takingCards = { configs: { pos: { invoice: { options: { creditcards: { enable: 'true' } } } } } } as BranchRecord

beforeEach(() => {
  document.body.innerHTML = ''
  // 'ostrel' has no gateway here, and neither has 'constructor', a name that any plain object
  // inherits: a bare lookup by key would find something for it.
  const gateways = { pos: on, plumwick: on }
  const user = {
    id: 'u',
    cards: { v: visa },
    loyaltyCards: {
      club: loyalty('club', { label: 'undefined' }),
      gift: loyalty('gift', { type: 'giftcard', provider: 'pos', account: '1234567', balance: 12, label: 'Léa' }),
      other: loyalty('other', { provider: 'ostrel' }),
      gone: loyalty('gone', { provider: 'constructor' }),
    },
  }
  openSite({ datas: { cart: {}, options: { loyalty: { ...on, gateways } }, user } })
})

test('a wallet holds credit cards first, and shows no more of each than it may', () => {
  const cards = atHand(vimo.modules.account.cards).getCardsList()
  const shown = cards.map(({ id, label, provider, number, balance }) => [id, label, provider, number, balance])
  expect(shown).toEqual([
    ['v', 'Mine', 'visa', 'xxx-4242', null],
    ['club', '', 'plumwick', '000123', '12.13'],
    ['gift', 'Léa', 'pos', '1234567', '12.00'],
    ['other', '', 'ostrel', '000123', '12.13'],
    ['gone', '', 'constructor', '000123', '12.13'],
  ])
  // Points need a gateway that is switched on, which leaves out `other` and `gone`; a refill needs
  // the provider 'pos'.
  expect(cards.filter(({ getPoints }) => getPoints).map(({ id }) => id)).toEqual(['club'])
  expect(cards.filter(({ refillable }) => refillable).map(({ id }) => id)).toEqual(['gift'])
  // Null instead of a record of cards must give an empty wallet, not an error.
  vimo.datas.user = { type: 'guest', cards: null, loyaltyCards: null }
  expect(atHand(vimo.modules.account.cards).getCardsList()).toEqual([])
})

// Loyalty cards count when the site has loyalty on and the branch says exactly '1': 'true' isn't
// enough there, though it is for credit cards.
test.each<[string | undefined, string | undefined, SiteOptions, boolean]>([
  ['true', undefined, {}, true],
  ['false', '1', { loyalty: on }, true],
  ['false', '1', {}, false],
  ['false', 'true', { loyalty: on }, false],
  [undefined, undefined, { loyalty: on }, false],
])('a branch with credit cards %s and loyalty cards %s takes cards on %o: %s', (enable, enabled, options, takes) => {
  const branch = { configs: { pos: { invoice: { options: { creditcards: { enable }, loyaltyCards: { enabled } } } } } }
  expect(takesCards(branch as BranchRecord, options)).toBe(takes)
})

test('a card that is deleted is no longer what the checkout pays with', () => {
  const tile = (id: string, type: string): string =>
    `<div class="cardElement" data-id="${id}" data-type="${type}"></div>`
  document.body.innerHTML = `${tile('gift', 'giftcard')}${tile('v', 'creditcard')}
    <select name="checkout.cc.select"><option value="v"><option value="loyalty:gift" selected><option value="cash"></select>`
  const method = document.querySelector('select')!
  const chosen: string[] = []
  method.addEventListener('change', () => chosen.push(method.value))
  const { cards } = vimo.modules.account
  cards.deleteCard($('[data-id="gift"]'))
  cards.deleteCard($('[data-id="v"]'))
  // Other tabs hear of it.
  expect(vimo.storage.getItem('vimo.demo.account.changedAt')).toBeTruthy()
  // The select falls back to its first remaining option when the chosen one goes: 'v' after the
  // gift card, then 'cash'. The listener reads the value, so the option must be removed before the
  // change is fired.
  expect(chosen).toEqual(['v', 'cash'])
  expect($('.cardElement')).toHaveLength(0)
  expect(
    atHand(cards)
      .getCardsList()
      .map(({ id }) => id),
  ).toEqual(['club', 'other', 'gone'])
  expect(vi.mocked(vimo._emit).mock.calls.map(([{ datas }]) => datas)).toEqual([
    { id: 'gift', type: 'giftcard' },
    { id: 'v', type: 'creditcard' },
  ])
})

test('who has nothing but an expired card adds another one before he refills a balance', () => {
  const modal = vi.fn()
  const { cards, prepaid, balanceRefill } = vimo.modules.account
  // Set beforehand, so that the dialog answers at once instead of being imported on first use.
  cards.add = { modal } as never
  vimo.datas.user = { id: 'u', cards: { v: { ...visa, expired: true } }, loyaltyCards: {} }
  prepaid.refill.modal()
  balanceRefill.show()
  expect(modal.mock.calls.map(([type]) => type)).toEqual(['creditcard', 'creditcard'])
})

test('the wallet shows also where the branches that take cards come after the page', () => {
  // Must come before `list()`, whose polling would otherwise run on real timers.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  location.hash = '#!/account'
  document.body.innerHTML = '<div class="userCards_inner"></div>'
  vimo.layout = { outContent: (place: JQuery, html: string) => place.html(html), getLogo() {} } as never
  vimo.modules.account.cards.list()
  // Two rounds of polling pass without branches, and the wait must outlast them.
  vi.advanceTimersByTime(200)
  vimo.datas.branchs = { b: takingCards }
  vi.advanceTimersByTime(200)
  // Five cards, and the tile that adds another, which has the same class.
  expect($('.cardElement')).toHaveLength(6)
})

test('a customer’s prepaid balance is asked for, and none for a guest', () => {
  vimo.datas.options.prepay = on
  const asked = (type: string): number => {
    vimo.datas.user = { id: 'u', type }
    vimo.modules.account.prepaid.bindBalance()
    // The count runs on from one call to the next: 0 and then 1 means that the guest added none
    // and the customer one.
    return vi.mocked(vimo._emit).mock.calls.length
  }
  expect([asked('guest'), asked('user')]).toEqual([0, 1])
})
