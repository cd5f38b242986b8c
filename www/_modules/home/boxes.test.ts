/*
 * Checks that presses on a sign-in form reach the signin module as long as the form isn't bound,
 * and no longer once it is.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import './home'
import './boxes'

test('a sign-in form whose file is still on its way misses no press', () => {
  const bindSigninForm = vi.fn()
  const init = vi.fn()
  openSite({ modules: { signin: { bindSigninForm, passwordReset: { init } } } })
  document.body.innerHTML = `<form class="existingCustomerSigninForm"><button type="button" class="resetPassword"></button></form>`
  const press = (): void => {
    $('.resetPassword').trigger('click')
    $('form').trigger('submit')
  }
  press()
  // The mark takes the form out of the selector in boxes.ts, so the second round adds no calls.
  $('form').attr('data-bound', 'true')
  press()
  expect([init, bindSigninForm].map((act) => act.mock.calls.length)).toEqual([1, 1])
})
