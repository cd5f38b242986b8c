import { beforeEach, expect, test, vi } from 'vitest'
import { field, openPage, put } from '../forms/fixture'
import formTexts from '../forms/locales.json'
import type { EventMessage } from '../protocol'
import type { EmailVerdict } from '../socket/protocol'
import texts from '../templates/locales.json'
import '../templates/root'
import '../ui/kit'
import { merge } from '../merge'
import { vimo } from '../vimo'
import './emailCheck'

let sent: EventMessage[]
const reply = (verdict: EmailVerdict): void => (sent.at(-1)!.cback as (verdict: EmailVerdict) => void)(verdict)
const good: EmailVerdict = { result: 'valid', dblookup: 'not_found' }

beforeEach(() => {
  openPage()
  vimo.functions.language.loadLanguages(merge(structuredClone(formTexts), texts))
  sent = []
  vimo._emit = (message) => void sent.push(message)
  put(vimo.forms.builder({ id: 'f', fields: [{ type: 'email', name: 'email', value: 'ann@gmial.com' }] }))
})

const check = (callback?: () => void, options = {}): void =>
  vimo.functions.emailCheck.check({ field: field('email'), options }, callback)
const place = (): HTMLElement => document.querySelector('.input-status-message')!
const message = (): string =>
  [...place().childNodes]
    .map((part) => (part.nodeName === 'BUTTON' ? '' : part.textContent))
    .join('')
    .trim()
const state = (): unknown[] => [field('email').dataset.inputStatus, field('email').getAttribute('is-valid'), message()]

test.each<[string, EmailVerdict, object, unknown[]]>([
  ['a good address', good, {}, ['success', 'true', '']],
  [
    'an address that has an account',
    { result: 'valid', dblookup: 'found' },
    {},
    ['error', 'false', 'This address already has an account'],
  ],
  [
    'an account that is only warned of',
    { result: 'valid', dblookup: 'found' },
    { onDuplicate: 'warn' },
    ['warning', 'false', 'This address already has an account'],
  ],
  [
    'an address without a mailbox',
    { ...good, mxCheck: { deliverable: '0', errorDetail: 'full' } },
    {},
    ['warning', 'false', 'No email can be delivered to this address'],
  ],
  [
    'a domain that does not exist',
    { result: 'invalid', code: 'domain_invalid' },
    {},
    ['error', 'false', 'This email domain does not exist: gmial.com'],
  ],
  [
    'an unknown refusal',
    { result: 'invalid', code: 'constructor' },
    {},
    ['error', 'false', 'Please check this address'],
  ],
  ['an unknown verdict', { result: 'later' }, {}, [undefined, 'false', '']],
])('%s', (_name, verdict, options, expected) => {
  const callback = vi.fn()
  check(callback, options)
  expect([field('email').disabled, sent[0]!.datas]).toMatchObject([
    true,
    { value: 'ann@gmial.com', options: { checkdb: true, checkmg: true, onDuplicate: 'error', ...options } },
  ])
  reply(verdict)
  reply(good)
  expect(state()).toEqual(expected)
  expect(field('email').disabled).toBe(false)
  expect(callback).toHaveBeenCalledTimes(1)
})

test('an address that was checked last shows its verdict again, unless it must be asked anew', () => {
  check()
  reply({ result: 'invalid', code: 'domain_invalid' })
  vimo.forms.status.clear(field('email'))
  check()
  expect([sent.length, field('email').disabled, ...state()]).toEqual([
    1,
    false,
    'error',
    'false',
    'This email domain does not exist: gmial.com',
  ])
  check(undefined, { forceMxCheck: true })
  expect(sent.length).toBe(2)
  check()
  expect([sent.length, field('email').disabled]).toEqual([2, true])
})

test('a refused address can be tried again by whoever has asked, also after its field has been looked at once more', () => {
  const callback = vi.fn()
  check(callback)
  reply({ result: 'invalid', code: 'domain_invalid' })
  check()
  place().querySelector('button')!.click()
  expect(sent.map(({ datas }) => datas)).toMatchObject([
    {},
    { value: 'ann@gmial.com', options: { forceMxCheck: true } },
  ])
  reply(good)
  expect([...state(), callback.mock.calls.length]).toEqual(['success', 'true', '', 2])
  expect(place().querySelector('button')).toBeNull()
})

test('a malformed address is never sent', () => {
  field('email').value = 'ann@'
  check(() => expect.unreachable())
  expect([sent.length, ...state()]).toEqual([0, 'error', null, 'Please enter an address such as name@example.com'])
})

test('a field whose address has no answer is free again, and a late answer meets no other address', () => {
  vi.useFakeTimers()
  const callback = vi.fn()
  const addresses = ['ann@gmial.com', 'ann@example.com']
  for (const address of addresses) {
    field('email').value = address
    check(callback)
    vi.advanceTimersByTime(10_000)
    expect(field('email').disabled).toBe(false)
    expect(state()).toEqual(['warning', null, "We couldn't check this. Please try again in a moment."])
  }
  const [first, second] = sent.map(({ cback }) => cback as (verdict: EmailVerdict) => void)
  first!({ result: 'invalid' })
  expect(state()[0]).toBe('warning')
  second!(good)
  expect(state()).toEqual(['success', 'true', ''])
  expect(callback).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})

const suggestion: EmailVerdict = { ...good, mgres: { did_you_mean: '<b>ann</b>@gmail.com' } }

test('a suggestion is offered as text, and the chosen address goes into the field', () => {
  const onDymClick = vi.fn()
  vimo.functions.emailCheck.check({ field: field('email'), cbacks: { onDymClick } })
  reply(suggestion)
  field('email').dispatchEvent(new Event('blur'))
  expect(state()).toEqual(['warning', 'true', 'Did you mean <b>ann</b>@gmail.com?'])
  document.querySelector<HTMLElement>('#emailCheck-didYouMeanModal .useMe')!.click()
  expect(field('email').value).toBe('<b>ann</b>@gmail.com')
  expect(onDymClick).toHaveBeenCalledWith('<b>ann</b>@gmail.com')
})

test('whoever has left the page meanwhile is asked nothing; who has asked for the check still hears of it', () => {
  const callback = vi.fn()
  check(callback)
  document.querySelector('form')!.remove()
  reply(suggestion)
  expect(document.querySelector('#emailCheck-didYouMeanModal')).toBeNull()
  expect(callback).toHaveBeenCalledOnce()
})

test('with another dialog open only the dialog is left out', () => {
  put('<div class="modal show" id="other"></div>')
  const callback = vi.fn()
  check(callback)
  reply(suggestion)
  expect(document.querySelector('#emailCheck-didYouMeanModal')).toBeNull()
  expect([field('email').disabled, state()[0], callback.mock.calls.length]).toEqual([false, 'warning', 1])
})
