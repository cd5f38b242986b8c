/*
 * Binds the guest's form with bindGuest and follows what he types into guestInfos of the cart and
 * on to the server. Each test opens an empty page and sets up the cart before it binds the form,
 * as binding reads both. Fake timers stand for the time that passes while he types or waits.
 */
import { expect, test, vi } from 'vitest'
import { field, openPage, put } from '../../../../core/forms/fixture'
import { vimo } from '../../../../core/vimo'
import { signinAnswered, signinAsked } from '../../../signin/underWay'
import { bindGuest } from './guest'
import '../../../../core/functions/emailCheck'

// The server's record holds HTML entities, so Zo&eacute; has to be decoded before it goes into a
// field. The phone is a record there, of which the field takes the number. The cart gets the same
// values without any typing.
test('a guest whom only the server still knows finds his name and number as he has typed them', () => {
  openPage()
  const phone = { type: 'home', number: '5145550188' }
  vimo.datas.user = { id: 'g', type: 'guest', firstname: 'Zo&eacute;', lastname: 'O&#39;Neil', phone }
  vimo.modules.cart = { nextStep: { bind: vi.fn() }, save: vi.fn() } as never
  const names = ['firstname', 'lastname', 'phone']
  const page = put(
    `<form id="selectAddressPage">${names.map((name) => `<input name="signup.${name}">`).join('')}</form>`,
  )
  vimo.datas.cart.duetime = 'asap'
  bindGuest(page)
  expect(names.map((name) => field(`signup.${name}`).value)).toEqual(['Zoé', "O'Neil", '5145550188'])
  expect(vimo.datas.cart.guestInfos?.signup).toMatchObject({ firstname: 'Zoé', phone: '5145550188' })
})

test('what a guest has typed goes to the server, but not while he signs in: it would be written to his account', () => {
  vi.useFakeTimers()
  openPage()
  const emit = vi.fn()
  Object.assign(vimo, { _emit: emit })
  vimo.modules.cart = { nextStep: { bind: vi.fn() }, save: vi.fn() } as never
  vimo.datas.cart.duetime = 'asap'
  const leave = bindGuest(put('<form id="selectAddressPage"><input name="signup.firstname" value="Zoé"></form>'))
  signinAsked()
  // Two seconds go by with the sign-in still open, and nothing may be sent. Once it is answered
  // and the guest leaves, his name has to go out after all.
  vi.advanceTimersByTime(2000)
  expect(emit).not.toHaveBeenCalled()
  signinAnswered()
  leave()
  expect(emit).toHaveBeenCalledWith(expect.objectContaining({ action: 'updateGuestInfos' }))
  vi.useRealTimers()
})

test('an e-mail address that nobody can check keeps no guest from his confirmation', () => {
  vi.useFakeTimers()
  openPage()
  // The mocked emit answers nothing, so whatever is asked of the server about the address stays
  // open.
  Object.assign(vimo, { _emit: vi.fn() })
  vimo.modules.cart = { nextStep: { bind: vi.fn() }, save: vi.fn() } as never
  vimo.datas.cart.duetime = 'asap'
  const button = '<button type="button" class="branchSelect"></button>'
  const page = put(`<form id="selectAddressPage"><input name="signup.email" mask="email">${button}</form>`)
  bindGuest(page)
  page.find('input').val('guy@example.org').trigger('change')
  // Ten seconds without an answer have to be enough for the button to work and the address to be
  // kept as typed.
  vi.advanceTimersByTime(10_000)
  page.find('button')[0]!.click()
  expect(vimo.datas.cart.guestInfos?.signup?.email).toBe('guy@example.org')
  vi.useRealTimers()
})
