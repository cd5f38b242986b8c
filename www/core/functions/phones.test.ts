import { expect, test } from 'vitest'
import { dialled, loadPhoneLibrary, parsePhone, phones } from './phones'

const canadian: [string, string, boolean][] = [
  ['5145551234', '1(514) 555-1234', true],
  ['+1 514-555-1234', '1(514) 555-1234', true],
  ['1(514) 555-1234', '1(514) 555-1234', true],
  ['514 555-1234 ext. 22', '1(514) 555-1234 x22', true],
  ['514 555-12 x34', '514 555-12 x34', false],
  ['911', '911', false],
  ['*4141', '*4141', false],
  ['#2580', '#2580', false],
  ['514555', '514555', false],
  ['0145551234', '0145551234', false],
]

test.each(canadian)('before the library has come, %s reads %s', (number, text, valid) => {
  expect([phones.format('CA', number), phones.isValid('CA', number)]).toEqual([text, valid])
})

test('a number from abroad is no Canadian one', () => {
  expect(phones.format('CA', '+32 2 555 12 12')).toBe('+32 2 555 12 12')
})

test('the international form', () => {
  expect(parsePhone('1 (514) 555-1234', 'fr_CA')).toBe('+1 514 555-1234')
  expect(parsePhone('0145551234', 'fr_FR')).toBe('0145551234')
})

test('with the library', async () => {
  await loadPhoneLibrary()
  for (const [number, text, valid] of canadian)
    expect([number, phones.format('CA', number), phones.isValid('CA', number)]).toEqual([number, text, valid])
  expect(phones.isValid('CA', '212 555 1234')).toBe(true)
  expect(phones.isValid('CA', '999 555 1234')).toBe(false)
  expect(phones.format('FR', '0142685300')).toBe('01 42 68 53 00')
  expect([phones.isValid('FR', '0142685300'), phones.isValid('FR', '5145551234')]).toEqual([true, false])
  expect(phones.isValid('??', '5145551234')).toBe(false)
})

test.each([
  ['1(514) 555-0101', '15145550101'],
  ['1-800-PIZZA-99', '18007499299'],
  ['1-800-FAX 99', '180032999'],
  ['514 555-0101 poste 22', '5145550101'],
  ['+32 2 555 12 12', '+3225551212'],
])('a telephone dials %s as %s', (phone, digits) => {
  expect(dialled(phone)).toBe(digits)
})
