/*
 * Checks how form fields write, judge and save masked values such as amounts, telephone numbers,
 * expiries and card numbers. Some tests call the helpers directly; others put a field on the page,
 * send it the events that a browser would send, and read back its value. Every test starts from a
 * newly opened English page, whose language or data sets it may then replace.
 */
import { beforeEach, expect, test } from 'vitest'
import { vimo } from '../vimo'
import { pause } from '../wait'
import { numberPattern, readCardNumber } from './cards'
import { field, openPage, put } from './fixture'
import { cardExpiry } from './maskFields'
import { isWhole } from './masks'
import { parsePattern, setPattern } from './pattern'

beforeEach(() => openPage())

// One or two digits behind the last sign are cents in either language, so "12.50" keeps its size
// in French. Three are not: "1.234" has no French comma to split at and becomes "1234.00". A
// language without money signs leaves the value untouched.
test.each([
  ['fr_CA', '1 234,5', '1234.5'],
  ['fr_CA', '12.50', '12.50'],
  ['fr_CA', '1.234', '1234.00'],
  ['fr_CA', '1,234.50', '1234.50'],
  ['en_CA', '1,234', '1234.00'],
  ['en_CA', '12,50', '12.50'],
  ['en_CA', '1,234.5', '1234.5'],
  ['en_CA', '7', '7.00'],
  ['xx_XX', '1 234,5', '1 234,5'],
])('in %s the amount "%s" is saved as %s', (language, value, saved) => {
  openPage(language)
  expect(vimo.forms.reformatMaskedForSave({ mask: 'money', value })).toBe(saved)
})

test.each([
  ['phone', '5145551234', '1(514) 555-1234'],
  ['phone', '411', '411'],
  ['int', '12', false],
  [undefined, '12', false],
])('a value with the mask %s is saved in its own form', (mask, value, saved) => {
  expect(vimo.forms.reformatMaskedForSave({ mask, value })).toBe(saved)
})

test('an amount on the page changes its signs with the language', () => {
  put('<input name="tip" mask="money" value="1234.5">')
  expect(field('tip').value).toBe('1,234.50')
  vimo.functions.language.change('fr_CA')
  expect(field('tip').value).toBe('1 234,50')
})

// A wrong month such as "13" still gets its "/20", but is reported. "05/2020" is cut back to
// "05/20", so that the year's last two digits can follow.
test.each([
  ['5', '05/20', false],
  ['12', '12/20', false],
  ['1/27', '01/27', false],
  ['13', '13/20', true],
  ['05/20/', '05/20', false],
  ['05/2020', '05/20', false],
  ['05/2025', '05/2025', false],
  ['00/2025', '00/2025', false],
  ['ab/2025', 'ab/2025', true],
])('an expiry typed as %s reads %s', (typed, value, wrong) => {
  expect(cardExpiry(typed)).toEqual({ value, wrong })
})

test('an expiry that is pasted with blanks gets its whole year', () => {
  put('<input name="x" mask="ccexp">')
  field('x').focus()
  const data = '05 / 27'
  field('x').dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertFromPaste', data, cancelable: true }))
  // Text that the page inserts itself fires its change only on blur, and that change turns the
  // stripped "05/27" into "05/2027". Without the focus above there would be no blur.
  field('x').blur()
  expect(field('x').value).toBe('05/2027')
})

test('taking back the year of an expiry does not write it again', () => {
  expect(cardExpiry('05', true).value).toBe('05')
})

// The field's own mask wins over the given one: "nonsense" passes because "postalcode", unlike
// "zipcode", has no entry among the tests. "constructor" passes because inherited keys don't count
// as entries.
test.each([
  ['<input name="x" mask="postalcode">', 'zipcode', 'nonsense', true],
  ['<input name="x">', 'zipcode', 'a1b 2c3', true],
  ['<input name="x">', 'ZIPCODE', '12345', false],
  ['<input name="x" data-country="US">', 'zipcode', '12345', true],
  ['<input name="x" mask="email">', undefined, '', false],
  ['<input name="x" mask="phone">', undefined, '(514) 555-1234', true],
  ['<input name="x" mask="constructor">', undefined, 'x', true],
])('%s tested as %s takes "%s": %s', (markup, mask, value, valid) => {
  put(markup)
  field('x').value = value
  expect(vimo.forms.validateMask(field('x'), mask)).toBe(valid)
})

test('a pattern holds digits, letters and what is written as it stands', () => {
  expect(parsePattern('1(9A)? x')).toEqual(['1', '(', /\d/, /[a-z]/i, ')', ' ', 'x'])
})

test('a telephone number that is written over another one keeps its own "1"', () => {
  put('<input name="phone" value="1(514) 555-0142">')
  const input = field('phone')
  setPattern(input, '1(999) 999-9999')
  input.focus()
  input.select()
  // The first "1" replaces the selected value and fills the fixed sign. Counted as a digit, it
  // would lead to "1(141) 855-5777".
  for (const data of '14185557777')
    for (const event of ['beforeinput', 'input'])
      input.dispatchEvent(new InputEvent(event, { inputType: 'insertText', data }))
  expect(input.value).toBe('1(418) 555-7777')
})

test.each([
  ['0612345678', /^0 ?6/],
  ['5145551234', /^1\(514\) 555-1234$/],
])('a customer who lives elsewhere can give his number there, or one of here: %s', async (number, written) => {
  // The first number isn't valid in Canada, so it is read as one of the customer's country; the
  // second is, and gets the Canadian form.
  vimo.datas.user = { id: 'c', country: 'FR' }
  put('<input name="x" mask="phone">')
  // The masks come with a file of their own.
  await pause(50)
  field('x').value = number
  for (const event of ['input', 'blur']) field('x').dispatchEvent(new Event(event))
  expect(field('x').value).toMatch(written)
  expect([isWhole(field('x')), field('x').dataset.inputStatus]).toEqual([true, 'success'])
})

test.each([
  ['4242-4242-4242-4242', 'visa', true, '9999-9999-9999-9999999'],
  ['4242 4242 4242 4241', 'visa', false, '9999-9999-9999-9999999'],
  ['378282246310005', 'american-express', true, '9999-999999-99999'],
  ['36700102000000', 'diners-club', true, '9999-999999-999999999'],
  ['', undefined, false, '9999-9999-9999-9999999'],
])('the card number "%s" is one of %s: %s', (typed, brand, isValid, pattern) => {
  expect(readCardNumber(typed)).toMatchObject({ brand, isValid })
  expect(numberPattern(typed)).toBe(pattern)
})

test('a card may come from a country that the client doesn’t know, an address may not', () => {
  document.body.innerHTML =
    '<input mask="postalcode" value="SW1A 1AA"><input mask="postalcode" value="SW1A 1AA" data-anywhere>'
  // The list must hold a country, since an empty one lets any postal code pass.
  vimo.datas.countries = { CA: { zipcode: { regex: '^[A-Z]\\d[A-Z] ?\\d[A-Z]\\d$' } } } as never
  expect([...document.querySelectorAll('input')].map(isWhole)).toEqual([false, true])
})
