import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { comes } from '../../../../core/fixture'
import { field, openPage } from '../../../../core/forms/fixture'
import '../../../../core/functions/emailCheck'
import type { EventMessage } from '../../../../core/protocol'
import '../../../../core/templates/builders'
import '../../../../core/templates/root'
import { vimo } from '../../../../core/vimo'
import '../../../signin/signin'
import '../../account'
import { changeEmail } from './credentials'

test('an address that was checked can be saved also by whoever has begun to change it and thought better of it', async () => {
  openPage()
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
  type(address, 'new@b.cat')
  expect(canSave()).toBe(false)
  type(address, 'new@b.ca')
  // The browser reports no change: the field holds what it held before.
  $(address).trigger('blur')
  await comes(() => expect(canSave()).toBe(true))
})
