/*
 * Tests the dialogs for the e-mail address and the password against a page of fixtures, with a
 * fake in place of the call to the server. The first case follows the save button while an address
 * is checked, altered and put back; the second lets an answer arrive after its dialog has been
 * replaced.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { comes } from '../../../../core/fixture'
import { choose, field, openPage } from '../../../../core/forms/fixture'
import '../../../../core/functions/emailCheck'
import type { EventMessage } from '../../../../core/protocol'
import '../../../../core/templates/builders'
import '../../../../core/templates/root'
import '../../../../core/ui/capslock'
import { vimo } from '../../../../core/vimo'
import '../../../signin/signin'
import '../../account'
import { changeEmail, changePass } from './credentials'

test('an address that was checked can be saved also by whoever has begun to change it and thought better of it', async () => {
  openPage()
  // Finds any address valid, but on a later turn of the event loop, as a server would.
  vimo._emit = ({ cback }: EventMessage) => {
    setTimeout(() => (cback as (verdict: object) => void)({ result: 'valid', dblookup: 'not_found' }))
    return true
  }
  changeEmail._init()
  const [address, password] = [field('changeEmail.newEmail'), field('changeEmail.password')]
  const type = (input: HTMLInputElement, value: string): void => void $(input).val(value).trigger('input')
  const canSave = (): boolean => !$('.saveEmail').prop('disabled')
  type(password, 'secret')
  type(address, 'new@b.ca')
  $(address).trigger('change')
  await comes(() => expect(canSave()).toBe(true))
  // One more letter makes it another address, so the former verdict must fall at once, before any
  // change event.
  type(address, 'new@b.cat')
  expect(canSave()).toBe(false)
  type(address, 'new@b.ca')
  // The browser reports no change: the field holds what it held before.
  $(address).trigger('blur')
  await comes(() => expect(canSave()).toBe(true))
})

test('who leaves the dialog before the server has answered still hears whether his password is the new one', async () => {
  openPage()
  Object.assign(vimo, { blockUI() {}, unblockUI() {} })
  changePass._init()
  // The same word in all three meets the rule that the confirmation equals the new password.
  for (const name of ['current', 'newPass', 'confirm']) choose(`changePass.${name}`, 'tisonnelle')
  document.querySelector('form')!.requestSubmit()
  await comes(() => expect(vimo._emit).toHaveBeenCalledOnce())
  // Another one takes its place.
  changePass._init()
  // Kept from the first request, so the answer reaches the dialog that is no longer the current
  // one.
  const answer = vi.mocked(vimo._emit).mock.calls[0]![0].cback as (answer: object) => void
  answer({ result: 'success' })
  await comes(() => expect(vimo.toastr).toHaveBeenCalledWith('success', expect.stringContaining('changePass')))
})
