/*
 * Checks which ways to pay a customer is offered and how cards and tips are judged. `model` builds
 * a `PaymentModel` from a branch that takes nearly everything, and each case changes only the
 * settings it is about. The results are read directly or passed on to `isTaken`, which must refuse
 * what the settings close. Expiry dates, tip shares, typed tips and kinds of payment are tested on
 * their own, without a model.
 */
import { expect, test } from 'vitest'
import type { SiteOptions } from '../../../core/records'
import { isExpired, isTaken, kindOf, type PaymentFacts, paymentModel, tipOf, typedTip } from './payment'

const on = { enabled: '1' } as const
/**
 * What the branch accepts unless a case says otherwise. The loyalty flag has to be "1", as "true"
 * doesn't count for it, and `card` is off so that the two ways to pay on reception can be told
 * apart.
 */
const taken = {
  creditcards: { enable: 'true' },
  cod: { cash: { enable: 'true' }, card: { enable: 'false' } },
  loyaltyCards: { enabled: '1' },
  tip: 'true',
}
/**
 * The short account and the third decimal are there for the padding to six digits and the rounding
 * to cents.
 */
const club = {
  id: 'club',
  type: 'loyalty',
  provider: 'p',
  account: '123',
  label: '',
  name: 'n',
  balance: 12.125,
} as const
/**
 * Only the first card may earn points: the other is a gift card and has `getPoints` off.
 */
const loyaltyCards = [
  { ...club, getPoints: true, pendingactivation: 0 },
  { ...club, id: 'gift', type: 'giftcard', getPoints: false, pendingactivation: 0 } as const,
]
const visa = { id: 'v', label: 'Visa', issuer: 'Visa', last4: '4242', status: '' }

/**
 * `invoice` replaces whole entries of `taken`, not single flags: `{ cod: {} }` closes both cash
 * and card on reception. `more` comes last and can replace any fact.
 */
function model(options: SiteOptions = {}, invoice: object = {}, more: Partial<PaymentFacts> = {}) {
  return paymentModel({
    options,
    branch: { id: 'b', configs: { pos: { invoice: { options: { ...taken, ...invoice } } } } },
    cart: { mode: 'Delivery' },
    user: { id: 'u', cards: { v: visa }, loyaltyCards: { club: club as never } },
    loyaltyCards,
    balance: 20,
    points: 7,
    isAnonymous: false,
    isKiosk: false,
    isRetail: false,
    modes: [],
    ...more,
  })
}

const loyalty = { loyalty: { ...on } }
/**
 * `prepaid()` sets no limits at all, while `prepaid({})` sets empty ones. The difference matters:
 * without limits the balance has the panel for itself, with empty ones the other ways to pay stay
 * beside it.
 */
const prepaid = (payments?: object): SiteOptions => ({ ...loyalty, prepay: { ...on, options: { payments } } })
test.each<[string, SiteOptions, object, string[]]>([
  ['that says nothing', {}, {}, ['cards', 'cod', 'cod_cash']],
  ['with loyalty cards', loyalty, {}, ['cards', 'cod', 'cod_cash', 'loyalty']],
  ['whose branch takes none', loyalty, { loyaltyCards: { enabled: 'true' } }, ['cards', 'cod', 'cod_cash']],
  ['where only loyalty cards pay', { loyalty: { ...on, mandatory: '1' } }, {}, ['loyalty']],
  ['with a hosted card window', { payment: { stripe: on, paypal: on } }, {}, ['cod', 'cod_cash', 'paypal', 'stripe']],
  [
    'that counts in points',
    { loyalty: { ...on, usePoints: on } },
    {},
    ['cards', 'cod', 'cod_cash', 'loyalty', 'points'],
  ],
  ['with prepaid accounts', prepaid(), {}, ['balance', 'cards', 'cod', 'cod_cash', 'loyalty']],
  ['without cash for them', prepaid({ disableCOD: '1' }), {}, ['balance', 'cards', 'loyalty']],
  ['where the balance overrides all', prepaid({ overrideAll: '1' }), {}, ['balance', 'loyalty']],
])('a site %s offers its ways to pay', (_name, options, invoice, ways) => {
  const offered = Object.entries(model(options, invoice)).filter(([name, value]) => /^payments_/.test(name) && value)
  expect(offered.map(([name]) => name.replace('payments_', '')).sort()).toEqual(ways)
})

// A balance not yet heard must be null, as 0 would read as an empty account.
test('the prepaid balance counts whether or not the site limits other payments, and is unknown until it is told', () => {
  const { userBalance, balanceMandatory } = model(prepaid())
  expect([userBalance, balanceMandatory]).toEqual([20, false])
  expect(model(prepaid({ disableCreditCards: '1', disableCOD: '1' })).balanceMandatory).toBe(true)
  expect(model(prepaid(), {}, { balance: undefined }).userBalance).toBeNull()
})

// In the last row the merchant's limit closes cash and the branch closes cards, so nothing is left
// although neither of them rules out both.
test.each<[string, SiteOptions, object, boolean]>([
  ['the merchant says nothing of others', prepaid(), {}, true],
  ['cash is left', prepaid({ disableCreditCards: '1' }), { loyaltyCards: { enabled: '0' } }, false],
  ['nothing is left', prepaid({ overrideAll: '1' }), {}, true],
  [
    'the branch takes nothing of what is left',
    { prepay: prepaid({ disableCOD: '1' }).prepay },
    { creditcards: {} },
    true,
  ],
])('where %s, the balance alone is offered: %s', (_name, options, invoice, expected) => {
  expect(model(options, invoice).onlyBalance).toBe(expected)
})

// The long id has the 36 characters of a stored card, which is taken wherever a new card is.
// Points need the loyalty program itself switched on, not just `usePoints`.
test('what the merchant has turned off pays nothing', () => {
  const ways = ['new', '358ad2f5-5540-4df3-a406-27c64182a7f0', 'cash', 'card', 'loyalty:club', 'points', 'balance']
  const taken = (options: SiteOptions, invoice = {}): string[] =>
    ways.filter((way) => isTaken(way, model(options, invoice)))
  expect(taken({})).toEqual([...ways.slice(0, 2), 'cash'])
  expect(taken(loyalty, { creditcards: { enable: 'false' }, cod: {} })).toEqual(['loyalty:club'])
  expect(taken({ loyalty: { usePoints: on } })).not.toContain('points')
  expect(taken({ loyalty: { ...on, usePoints: on } })).toContain('points')
})

// An empty `guestInfos` is enough to make the customer a guest, whatever cards his record holds.
test('a guest sees no cards; those that earn points are shown with their whole number', () => {
  expect(model(loyalty).loyalty.rewards).toMatchObject({ enabled: 1, cards: [{ number: '000123', balance: '12.13' }] })
  const guest = model(loyalty, {}, { cart: { mode: 'Delivery', guestInfos: {} } })
  expect([guest.userCards, guest.userLoyaltyCards, guest.loyalty.rewards.enabled]).toEqual([false, false, 0])
})

// Points call for an account even while cash is open. The same settings never ask it of a customer
// who is known.
test.each<[string, SiteOptions, boolean]>([
  ['cash is taken', prepaid({}), false],
  ['only loyalty cards pay', { loyalty: { ...on, mandatory: '1' } }, true],
  ['points pay', { loyalty: { ...on, usePoints: on } }, true],
  ['only the prepaid balance pays', prepaid({ overrideAll: '1' }), true],
])('where %s, a guest needs an account to pay: %s', (_name, options, expected) => {
  expect(model(options, {}, { cart: { mode: 'Delivery', guestInfos: {} } }).needsAccount).toBe(expected)
  expect(model(options).needsAccount).toBe(false)
})

// Months are counted as year × 12 + month: March 2027 is 24327, so 02/2027 with 24326 has expired.
// The clock stands at the last minute of March, when a card of 03/2027 must still pass.
test.each([
  ['02', '2027', true],
  ['03', '2027', false],
  ['01', '2028', false],
  ['12', '2026', true],
])('in March 2027 a card of %s/%s has expired: %s', (month, year, expected) => {
  expect(isExpired(month, year, new Date(2027, 2, 31, 23, 59))).toBe(expected)
})

// The discount comes off first: 40 − 5 leaves 35, and 10 % of it is 3.50. For 20.10 at 15 % the
// exact 3.015 has to become 3.02, and a discount above the subtotal counts as nothing ordered.
test('a share of the order as a tip is rounded half up, and never below nothing', () => {
  const shares = [10, 15, 18].map((percent) => tipOf({ subtotal: 40, discount: 5 }, percent))
  expect([...shares, tipOf({ subtotal: 20.1 }, 15), tipOf({ subtotal: 1, discount: 5 }, 10)]).toEqual([
    3.5, 5.25, 6.3, 3.02, 0,
  ])
})

// A separator groups thousands only before exactly three digits. "1,000" is 1000 where the decimal
// sign is a point, but 1 where it is a comma; "0,500" stays a half, as no group starts with a
// zero. Empty input is a tip of 0, while unreadable input gives undefined, so the two can be told
// apart.
test.each([
  ['5', 5],
  ['2,555', 2.56],
  ['2$', 2],
  ['$2', 2],
  ['2.50 $', 2.5],
  ['1 000', 1000],
  ['1,000.50', 1000.5],
  ['', 0],
  ['1550', 1550],
  ['1 234,50', 1234.5],
  ['5 50', undefined],
  ['1 000 50', undefined],
  ['5.5.0', undefined],
  ['15%', undefined],
  ['5-', undefined],
  ['-3', undefined],
  ['a lot', undefined],
  ['1,50', 1.5, '.'],
  ['1,000', 1000, '.'],
  ['0,500', 0.5, '.'],
  ['1,000', 1, ','],
])('a typed tip of "%s" is %s', (typed, tip, decimalSign?: string) => {
  expect(typedTip(typed, decimalSign)).toBe(tip)
})

test.each([
  ['', 'none'],
  ['giftcard:a', 'loyalty'],
  ['358ad2f5-5540-4df3-a406-27c64182a7f0', 'stored'],
  ['cash', 'other'],
])('"%s" asks for what %s asks for', (method, kind) => {
  expect(kindOf(method)).toBe(kind)
})
