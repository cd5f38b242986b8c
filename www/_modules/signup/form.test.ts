/*
 * Plays the ways of a newcomer through the real modules on a small test page: signing up, typing
 * an address that has an account, and starting again while a check is under way. Requests end in a
 * mocked vimo._emit, so each test takes the callback out of the recorded calls and plays the
 * server by calling it when it likes. The page is replaced between question and answer to show
 * that late answers are dropped.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { choose, field, openPage, put } from '../../core/forms/fixture'
import '../../core/functions/emailCheck'
import { render, template } from '../../core/templates'
import '../../core/templates/builders'
import '../../core/templates/root'
import { vimo } from '../../core/vimo'
import '../signin/signin'
import './newcomers'
import { openSignupForm } from './form'

test('a newcomer signs up with a number of his own country, also where the list of countries comes after the form', () => {
  vi.useFakeTimers()
  openPage()
  const { datas } = vimo
  const { countries } = datas
  // With the countries gone when the form opens, its list stays empty and is polled for. They come
  // back one line after the opening, and the 100 ms that pass next are one round of that polling.
  delete datas.countries
  vimo.scrollTo = vi.fn()
  put(render('newCustSignUpForm', () => template.signin.newCustSignUpForm(), {}))
  openSignupForm('zoe@example.org')
  datas.countries = { ...countries, FR: { ...countries!.CA!, iso: 'FR', nom: 'France' } }
  vi.advanceTimersByTime(100)
  expect(field('signup.country').value).toBe('CA')
  const typed = { firstname: 'Zoé', lastname: 'Roy', phone: '0612345678', password: 'tisonnelle' }
  for (const [name, value] of Object.entries(typed)) choose(`signup.${name}`, value)
  const send = (): void => document.querySelector('form')!.requestSubmit()
  // Nothing goes out yet: 0612345678 is judged as a number of the preselected CA and fails. Once
  // FR is chosen the same digits pass.
  send()
  vi.advanceTimersByTime(100)
  expect(vimo._emit).not.toHaveBeenCalled()
  choose('signup.country', 'FR')
  send()
  const signup = { ...typed, country: 'FR', email: 'zoe@example.org' }
  expect(vimo._emit).toHaveBeenCalledWith(
    expect.objectContaining({ datas: { signup: expect.objectContaining(signup) } }),
  )
  // Without an answer he orders as a guest: the account, which may be open, lets nobody in who comes after him.
  const renew = vi.fn()
  Object.assign(vimo, { _socket: { renew } })
  Object.assign(vimo.layout, { nav: { _do: vi.fn() } })
  Object.assign(vimo.modules, { cart: { saveNow: vi.fn() }, sessions: { saveID: vi.fn() } })
  vimo.datas.options.menu = { guestCheckout: { enabled: '1' } }
  vimo.modules.signin.guestClicked()
  expect(renew).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test.each([
  ['on the next one', () => ''],
  ['when he begins anew', () => render('newUser', () => template.signin.newUser(), {})],
])('who has an account and leaves the page before the server says so is not asked for his password %s', (_, next) => {
  openPage()
  put(render('newUser', () => template.signin.newUser(), {}))
  vimo.modules.signin.bindEmailCheck()
  choose('signin.emailcheck.email', 'zoe@example.org')
  // The first recorded request is the check of the address. Its callback is kept until the form
  // that asked has been taken off the page.
  const answer = vi.mocked(vimo._emit).mock.calls[0]![0].cback as (verdict: object) => void
  document.body.innerHTML = ''
  put(next())
  answer({ result: 'valid', dblookup: 'found' })
  expect(document.querySelector('.modal')).toBeNull()
})

test('who begins anew while the server looks for his address is not led on with the former one', async () => {
  openPage()
  vimo.scrollTo = vi.fn()
  // Requests without a callback add an empty list, which flatMap drops, so the positions count
  // callbacks and not requests.
  const answers = (): ((answer: object) => void)[] =>
    vi.mocked(vimo._emit).mock.calls.flatMap(([{ cback }]) => (cback as never) ?? [])
  const begin = (): void => {
    document.body.innerHTML = ''
    put(render('newUser', () => template.signin.newUser(), {}))
    vimo.modules.signin.bindEmailCheck()
  }
  // One address makes two requests. Answering the first, at the former length, with a free address
  // sends the form, which asks the second; hence the wait for length + 2. The callback handed back
  // is that of the second, still unanswered.
  const look = async (): Promise<(answer: object) => void> => {
    const { length } = answers()
    choose('signin.emailcheck.email', 'zoe@example.org')
    answers()[length]!({ result: 'valid', dblookup: 'not_found' })
    await vi.waitFor(() => expect(answers()).toHaveLength(length + 2))
    return answers().at(-1)!
  }
  // Opening the sign-up form hides the address form, so its display tells whether he has been led
  // on.
  const isAsked = (): boolean => $('#newCustSignUpEmailCheck').css('display') !== 'none'
  begin()
  const late = await look()
  begin()
  late({ result: 'not_found' })
  await Promise.resolve()
  expect(isAsked()).toBe(true)
  const answer = await look()
  answer({ result: 'not_found' })
  await vi.waitFor(() => expect(isAsked()).toBe(false))
})
