/*
 * Drives forms through the builder, the checks and the submission on a page, then compares what a
 * customer would see or what `submit` receives. Tests of one field build it, act on it through
 * `status` or by sending its form, and read the outcome with `seen`. Tests of whole forms bind
 * `onSubmit`, request a submission and inspect the record given to the mock. Where waiting counts,
 * fake timers come on before the form is bound, since a submission is both polled and released on
 * timers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import '../ui/overlays'
import { vimo } from '../vimo'
import { choose, field, openPage, put } from './fixture'

beforeEach(() => openPage())

/**
 * Taken once while the file loads, so the imports above must have filled `vimo.forms` by then.
 */
const { status } = vimo.forms
/** What the customer sees of a field: its status, the colour of its group, its icon, its message. */
function seen(name: string): unknown[] {
  const element = field(name)
  // Needs markup with an icon and a message place; the bare wrapper that `complain` adds has no
  // `.tooltips`, and `seen` would throw on it.
  const wrapper = element.closest('.input-icon')!
  const message = wrapper.querySelector<HTMLElement>('.input-status-message')!
  // No group colour gives undefined, but no icon gives an empty text. A hidden message counts as
  // undefined even if it holds text, while a visible empty one gives ''.
  return [
    element.dataset.inputStatus,
    /has-\w+/.exec(element.closest('.form-group')!.className)?.[0],
    [...wrapper.querySelector('.tooltips')!.classList].filter((name) => name.startsWith('fa-')).join(),
    message.style.display === 'none' ? undefined : message.textContent,
  ]
}
const build = (type: string, value: string, attr = ''): void =>
  void put(vimo.forms.builder({ id: 'f', fields: [{ type, name: 'x', value, attr }] }))

const nothing = [undefined, undefined, '', undefined]
const success = ['success', 'has-success', 'fa-check', undefined]
/**
 * `error('')` isn't the same as no message: the look of an error shows the message place even when
 * there is no text for it.
 */
const error = (message: string): unknown[] => ['error', 'has-error', 'fa-warning', message]

test.each([
  ['an empty required field', 'text', '', 'required', false, error('')],
  ['an empty optional field', 'text', '', '', true, nothing],
  ['a filled field', 'text', 'x', 'required', true, success],
  ['blanks alone', 'text', '  ', 'required', false, error('')],
  ['a malformed address', 'email', 'a@', '', false, error('Please enter an address such as name@example.com')],
  [
    'an address that has an account',
    'email',
    'a@b.ca',
    'vimo-emailCheck-result="duplicate" vimo-emailCheck-address="a@b.ca"',
    false,
    error('This address already has an account'),
  ],
  [
    'an address whose domain is unknown',
    'email',
    'a@b.ca',
    'vimo-emailCheck-result="invalid" vimo-emailCheck-problem="domain_invalid" vimo-emailCheck-address="a@b.ca"',
    false,
    error('This email domain does not exist'),
  ],
  [
    'an address other than the refused one',
    'email',
    'c@b.ca',
    'vimo-emailCheck-result="invalid" vimo-emailCheck-address="a@b.ca"',
    true,
    success,
  ],
])('%s', (_name, type, value, attr, valid, shown) => {
  build(type, value, attr)
  expect(status.check(field('x'))).toBe(valid)
  expect(seen('x')).toEqual(shown)
})

test('a loading field stays locked when it passes, and opens again', () => {
  build('text', 'x')
  status.set(field('x'), 'loading')
  // `check` neither clears a loading field nor marks it as a success, as either would unlock it
  // while the server is still busy.
  expect(status.check(field('x'))).toBe(true)
  expect([field('x').disabled, ...seen('x')]).toEqual([true, 'loading', undefined, 'fa-spinner,fa-spin', undefined])
  // `set` starts with `clear`, which removes `disabled`; any status other than loading therefore
  // opens the field.
  status.set(field('x'), 'warning', 'Careful')
  expect([field('x').disabled, ...seen('x')]).toEqual([false, 'warning', 'has-warning', 'fa-warning', 'Careful'])
  expect(document.getElementById(field('x').getAttribute('aria-describedby')!)!.textContent).toBe('Careful')
  status.clear(field('x'))
  expect(seen('x')).toEqual(nothing)
})

test('a record fills the fields of the page, empty texts too, the country before its state', () => {
  put(
    '<input name="a.state" value="old"><input name="a.country"><input name="a.note" value="old"><input name="a.qty" value="1">',
  )
  const order: string[] = []
  document.body.addEventListener('change', ({ target }) => order.push((target as HTMLInputElement).name), {
    once: false,
  })
  // Sorted, the keys run country, gone, note, qty, state. The null and the number 5 are skipped,
  // so `a.qty` keeps "1" and fires no change; the outer call still returns true, because it
  // ignores what the nested calls return.
  expect(vimo.forms.fillFromObj({ state: 'QC', note: '', country: 'CA', qty: 5, gone: null }, 'a')).toBe(true)
  expect(order).toEqual(['a.country', 'a.note', 'a.state'])
  expect(['a.state', 'a.note', 'a.qty'].map((name) => field(name).value)).toEqual(['QC', '', '1'])
  expect(vimo.forms.fillFromObj(5, 'a.qty')).toBe(false)
})

test('the names of fields are read as a nested record', () => {
  put(`<form id="f">
    <input name="a.city" value="Laval"><input name="a.city" value="Lévis"><input name="a.off" value="1" disabled>
    <input name="memos[]" value="one"><input name="memos[]" value="two"><input name="tags[]" value="only">
    <input type="checkbox" name="no" value="1"><input type="radio" name="size" value="s"><input type="radio" name="size" value="l" checked>
    <input name="__proto__.spoiled" value="1"><select name="none"><option disabled selected value="x"></select><button name="b">
  </form>`)
  // The first city wins and the disabled field drops out. "tags[]" stays a list with a single
  // value because of its brackets, and a select whose chosen option is disabled reads as an empty
  // text.
  expect(vimo.forms.read('#f')).toEqual({
    a: { city: 'Laval' },
    memos: ['one', 'two'],
    tags: ['only'],
    size: 'l',
    none: '',
  })
  expect(vimo.forms.read('#f', { all: true }).a).toEqual({ city: ['Laval', 'Lévis'] })
  // A path followed into `__proto__` would write to the prototype that plain objects share, and
  // this fresh object would show it.
  expect(({} as { spoiled?: string }).spoiled).toBeUndefined()
})

// The mask picks the message: month 13 fails as `expiry`, while a mask without an entry in
// `maskFaults` falls back to `invalid`. The last row passes the syntax check and is stopped by the
// server's verdict.
test.each([
  [{ type: 'phone' }, '1(514) 555', 'Please enter the whole number, with its area code'],
  [{ type: 'creditcard' }, '42', 'Please enter the whole number, as it stands on the card'],
  [{ type: 'text', mask: 'ccexp' }, '13/20', 'Please enter the month and the year, such as 05/2030'],
  [{ type: 'text', mask: 'postalcode' }, 'H2X 1Y', 'Please enter the whole postal code'],
  [{ type: 'rfid' }, 'a1', 'Please check this entry'],
  [
    { type: 'email', attr: 'vimo-emailCheck-result="duplicate" vimo-emailCheck-address="ann@example.com"' },
    'ann@example.com',
    'This address already has an account',
  ],
])('a form with %o that holds "%s" is not sent', (description, value, message) => {
  put(vimo.forms.builder({ id: 'f', fields: [{ name: 'x', value, ...description }] }))
  vimo.forms.onSubmit('#f', { submit: () => expect.unreachable() })
  document.querySelector('form')!.requestSubmit()
  expect(seen('x')).toEqual(error(message))
  // The field is optional, so emptying it leaves no fault and `recheck` takes the mark away
  // without another submission.
  choose('x', '')
  expect(seen('x')).toEqual(nothing)
})

test('a form waits for the address that the server is checking', () => {
  vi.useFakeTimers()
  put(vimo.forms.builder({ id: 'f', fields: [{ type: 'email', name: 'email', value: 'ann@example.com' }] }))
  const submit = vi.fn()
  vimo.forms.onSubmit('#f', { submit })
  // After a warning the form stays unsent and the customer has to send it again; after a success
  // it goes by itself. Each second covers several polls of 100 ms.
  for (const verdict of ['warning', 'success']) {
    status.set(field('email'), 'loading')
    document.querySelector('form')!.requestSubmit()
    vi.advanceTimersByTime(1000)
    expect(submit).not.toHaveBeenCalled()
    status.set(field('email'), verdict)
    vi.advanceTimersByTime(1000)
  }
  expect(submit.mock.calls.map(([, record]) => record)).toEqual([{ email: 'ann@example.com' }])
  status.set(field('email'), 'loading')
  document.querySelector('form')!.requestSubmit()
  // Past the limit of 10 seconds the wait is given up, and the field is unlocked with a warning.
  vi.advanceTimersByTime(11_000)
  expect([field('email').disabled, seen('email')[3]]).toEqual([false, expect.stringContaining("couldn't check")])
  vi.useRealTimers()
})

test.each(['after', 'within'])('a form that was sent before anybody took it goes once, taken %s its event', (when) => {
  put(vimo.forms.builder({ id: 'f', fields: [{ type: 'text', name: 'x', value: 'y' }] }))
  const submit = vi.fn()
  const take = (): void => vimo.forms.onSubmit('#f', { submit })
  const form = document.querySelector('form')!
  // At the document the event has already passed the form, so a handler bound now misses it. The
  // form can go only through the `data-is-sent` mark, which the first taker deletes; later takers
  // find none.
  if (when === 'within')
    $(document).one('submit', () => {
      // The browser sends no form again from there.
      form.requestSubmit = () => {}
      take()
    })
  form.requestSubmit()
  take()
  take()
  expect(submit.mock.calls.map(([, record]) => record)).toEqual([{ x: 'y' }])
})

test('a form is sent once all is well, and says what is missing until then', () => {
  vi.useFakeTimers()
  put(
    vimo.forms.builder({
      id: 'f',
      fields: [
        { type: 'text', name: 'u.first', required: true },
        { type: 'email', name: 'u.email', required: true },
        { type: 'password', name: 'u.password', minLength: 6 },
        { type: 'password', name: 'u.again' },
      ],
    }),
  )
  const submit = vi.fn()
  // This taker must never run: the next `onSubmit` removes its handlers first.
  vimo.forms.onSubmit('#f', { submit: () => expect.unreachable() })
  // "Back" merely proves that a field's own text is used; a path without text falls back to the
  // standard message for the fault.
  vimo.forms.onSubmit('#f', {
    submit,
    rules: { 'u.again': { equalTo: 'u.password' } },
    messages: { 'u.first': 'forms.wizard.back', 'u.email': { required: 'no.such.text' } },
  })
  // The second request comes before the timer that releases the first, so both count as one
  // submission.
  const send = (): void => {
    document.querySelector('form')!.requestSubmit()
    document.querySelector('form')!.requestSubmit()
    vi.runAllTimers()
  }
  const type = (name: string, value: string): void => {
    field(name).value = value
    field(name).dispatchEvent(new Event('input', { bubbles: true }))
  }
  const messages = (): string[] =>
    ['u.first', 'u.email', 'u.password', 'u.again'].map((name) => String(seen(name)[3] ?? ''))
  type('u.password', '12345')
  type('u.again', '1')
  send()
  expect(messages()).toEqual([
    'Back',
    'Please fill in this field',
    'Please enter at least 6 characters',
    'The two entries differ',
  ])
  expect(document.activeElement).toBe(field('u.first'))
  type('u.first', 'Ann')
  type('u.email', 'ann@')
  // "ann@" is still faulty, so the old message stays: typing can remove a complaint, but only
  // sending replaces it with another.
  expect(messages().slice(0, 2)).toEqual(['', 'Please fill in this field'])
  type('u.email', 'ann@example.com')
  // A blank counts in a password, and nowhere else.
  type('u.first', ' Ann ')
  // Five characters and a blank just reach the minimum of 6; trimmed, the password would be
  // refused.
  type('u.password', '12345 ')
  type('u.again', '12345 ')
  expect(submit).not.toHaveBeenCalled()
  send()
  expect(submit).toHaveBeenCalledTimes(1)
  expect(submit.mock.calls[0]![1]).toEqual({
    u: { first: 'Ann', email: 'ann@example.com', password: '12345 ', again: '12345 ' },
  })
  vi.useRealTimers()
})

test('a form that waits for its answer under a cover isn’t sent once more by the keyboard', () => {
  vi.useFakeTimers()
  put(vimo.forms.builder({ id: 'f', fields: [{ type: 'text', name: 'x', value: 'y' }] }))
  const submit = vi.fn((form: HTMLFormElement) => vimo.blockUI({ target: form }))
  vimo.forms.onSubmit('#f', { submit })
  // Running the timers releases the first submission, which leaves the cover as the only thing
  // that stops the second press.
  const press = (): void => {
    field('x').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    vi.runAllTimers()
  }
  press()
  press()
  expect(submit).toHaveBeenCalledTimes(1)
  vimo.unblockUI('#f')
  press()
  expect(submit).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('Enter sends a field as it is once it has been left, and leaves the keyboard in it', () => {
  put(vimo.forms.builder({ id: 'f', fields: [{ type: 'text', name: 'tag', value: 'ab12' }] }))
  const submit = vi.fn()
  vimo.forms.onSubmit('#f', { submit })
  const tag = field('tag')
  tag.onblur = () => void (tag.value = tag.value.toUpperCase())
  // The field needs the focus first, or the `blur()` in the Enter handler would fire no event and
  // "ab12" would be sent unchanged.
  tag.focus()
  tag.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  expect(submit.mock.calls.map(([, record]) => record)).toEqual([{ tag: 'AB12' }])
  expect(document.activeElement).toBe(tag)
})
