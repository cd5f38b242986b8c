/*
 * Checks how a customer's record is read for his page: the state of his address, his preferences,
 * his age and his telephone numbers. Most cases call the plain functions directly; the last one
 * goes through the whole view and opens the site first.
 */
import { expect, test } from 'vitest'
import { openSite } from '../../../../core/fixture'
import '../../../../core/time/serverClock'
import { ageOn, emailState, preferencesOf } from './fcts'
import { profileView } from './view'

const bounced = { status: { id: '550', description: 'No such user' } }

// The word "constructor" is a key that plain objects inherit, so this row fails if the lookup
// stops asking for own keys.
test.each([
  ['a guest', { type: 'guest', bounced }, ''],
  ['a bounce after a confirmation', { bounced, validation: { status: 'Completed' } }, 'invalid'],
  ['a bounce that was taken back', { bounced: { status: {} }, validation: { status: 'Completed' } }, 'verified'],
  ['a check under way', { bounced: null, validation: { status: 'inProgress' } }, 'checking'],
  ['a failed check', { validation: { status: 'Failed' } }, 'invalid'],
  ['an unknown status', { validation: { status: 'constructor' } }, ''],
  ['no check', {}, 'unverified'],
])('the address of %s shows as it is known', (_, user, state) => {
  expect(emailState(user)).toBe(state)
})

test('each end may write a preference in its own way, and what is missing has its own meaning', () => {
  const all = (value?: string | number | boolean): boolean[] =>
    Object.values(preferencesOf({ newsoptin: value, sendconfmail: value, sendPushNotifications: value }))
  for (const on of ['1', 1, true]) expect(all(on)).toEqual([true, true, true])
  for (const off of ['0', 0, false]) expect(all(off)).toEqual([false, false, false])
  // Notifications stay on until something says off; the other two need a value that says on.
  expect(all()).toEqual([false, false, true])
})

test('somebody is a year older from his birthday on', () => {
  const born = '1996-03-01'
  // Months count from 0, so this is 28 February, a day before the birthday: 2026 - 1996 - 1 = 29.
  expect(ageOn(new Date(2026, 1, 28), born)).toBe(29)
  expect(ageOn(new Date(2026, 2, 1), born)).toBe(30)
  // So a social network tells it.
  expect(ageOn(new Date(2026, 2, 1), '03/01/1996')).toBe(30)
  for (const none of ['', '03/01']) expect(ageOn(new Date(2026, 2, 1), none)).toBeUndefined()
})

test('the page tells the numbers of older records too', () => {
  openSite()
  const home = { type: 'home', number: '4185550100' }
  // A number may come as an object, the mobile one under cellulaire, and text without a number
  // shows as nothing.
  expect(profileView({ phone: home, cellulaire: '4385550100', phone_work: '[object Object]' })).toMatchObject({
    phone: '4185550100',
    mobile: '4385550100',
    phone_work: '',
  })
})
