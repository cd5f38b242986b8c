import { expect, test } from 'vitest'
import { balanceOf, canSeeMenu, choosePhone } from './fcts'

const required = { menu: { accountRequired: { enabled: '1' } } }
const approved = { menu: { ...required.menu, accountsNeedApproval: { enabled: '1' } } }
const none = { available: [], canView: false }
test.each([
  [{}, {}, none, true],
  [{ accountStatus: 'disabled' }, {}, none, false],
  [{}, required, none, false],
  [{ type: 'guest' }, required, none, false],
  [{ type: 'user', accountStatus: 'inactive' }, required, none, true],
  [{ type: 'user', accountStatus: 'pendingApproval' }, approved, { available: ['b'], canView: true }, false],
  [{ type: 'user', accountStatus: 'active' }, approved, { available: ['b'], canView: false }, true],
  [{ type: 'user', accountStatus: 'active' }, approved, none, false],
])('the menu for %o under %o', (user, options, branches, expected) => {
  expect(canSeeMenu(user, options, () => branches)).toBe(expected)
})

const numbers = { phone: 'home', mobile: 'mobile', phone_work: 'work' }
test.each([
  [{}, undefined, ''],
  [{ ...numbers, mobile: '' }, undefined, { type: 'home', number: 'home' }],
  [{ mobile: 'm' }, undefined, { type: 'mobile', number: 'm' }],
  [{ ...numbers, phonetype: 'workPhone' }, undefined, { type: 'work', number: 'work' }],
  [{ ...numbers, mobile: '', phonetype: 'mobile' }, undefined, { type: 'mobile', number: '' }],
  [numbers, { usePhone: 'custom', phone: 'own', phoneType: 'work' }, { type: 'work', number: 'own' }],
  [{ mobile: 'm' }, { usePhone: 'home' }, { type: 'mobile', number: 'm' }],
  [{ phone: { type: 'home', number: 'inner' } }, undefined, { type: 'home', number: 'inner' }],
  [{ phone: '[object Object]' }, undefined, ''],
])('the number to call of %o at %o', (user, address, expected) => {
  expect(choosePhone(user, address)).toEqual(expected)
})

test('a balance is a number, whatever the point of sale has sent of it', () => {
  const user = { posAccount: { east: { points: '120', balance: '4.50' }, west: {} } }
  expect([balanceOf(user, 'east', 'points'), balanceOf(user, 'east', 'balance')]).toEqual([120, 4.5])
  expect([balanceOf(user, 'west', 'points'), balanceOf({}, 'east', 'points'), balanceOf(null, '', 'points')]).toEqual([
    0, 0, 0,
  ])
})
