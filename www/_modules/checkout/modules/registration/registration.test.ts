/*
 * Checks what becomes of a guest's registration when the server's answer is an error or never
 * comes. The first test hands an error straight to the sign-up module; the second submits the real
 * form on fake timers and lets the wait run out.
 */
import { expect, test, vi } from 'vitest'
import { openPage, put } from '../../../../core/forms/fixture'
import { vimo } from '../../../../core/vimo'
import '../../checkout'
import '../../../signup/signup'
import '../../../signup/answers'
import './registration'

test('who tries again because the answer was lost is asked for the password of his account; anybody else reads that there is one', () => {
  const refuse = (unanswered: string): string => {
    openPage()
    const ask = vi.fn()
    vimo.unblockUI = vi.fn()
    vimo.modules.signin = { existingUserSigninModal: ask } as never
    const form = put(`<form id="registerGuest"><div class="registerGuestResult"></div>
      <input name="registerGuest.email" value="zoe@example.com"></form>`).find('form')
    // The form's wait leaves the address under this key when it gives up. Only an error for that
    // same address leads to the password dialog.
    form.data('unanswered', unanswered)
    vimo.modules.signup.registerGuest.received_infos({ datas: { result: 'error' } })
    return ask.mock.calls.length ? 'password' : form.find('.registerGuestResult').html()
  }
  expect(refuse('zoe@example.com')).toBe('password')
  expect(refuse('other@example.com')).toContain('mailexists')
})

test('a guest whose account was opened while the link was away goes on with it, and isn’t asked to try again', () => {
  vi.useFakeTimers()
  openPage()
  const received = vi.fn()
  // The wait takes a form without this class as answered, so a stub that didn't set it would end
  // the wait before giving up.
  const cover = (form: JQuery, isOn: boolean): void => void form.toggleClass('blockUIEnabled', isOn)
  vimo.blockUI = (({ target }: { target: JQuery }) => cover(target, true)) as never
  vimo.unblockUI = ((form: JQuery) => cover(form, false)) as never
  vimo.modules.signup = { registerGuest: { received_infos: received } } as never
  const form = put(`<form id="registerGuest"><div class="registerGuestResult"></div>
    <input name="registerGuest.email" value="zoe@example.com"><input name="registerGuest.password" value="tisonnelle"></form>`)
  vimo.modules.checkout.signUp.bindForm()
  const register = (type: 'guest' | 'user'): unknown => {
    vimo.datas.user = { id: 'g', type: 'guest' }
    form.find('form')[0]!.requestSubmit()
    vimo.datas.user = { id: 'g', type }
    // One second past the 20 seconds of patience, so that the wait has given up.
    vi.advanceTimersByTime(21_000)
    return received.mock.lastCall
  }
  // Has to come first: the mock keeps its calls, and a later check would find the user's.
  expect(register('guest')).toBeUndefined()
  expect(register('user')).toEqual([{ datas: { result: 'success', user: { id: 'g', type: 'user' } } }])
  vi.useRealTimers()
})
