/*
 * Runs the dialog in which a customer asks for a new password. Submitting locks the form and sends
 * the address, and the reply goes to `answer`, which lets him try again, ends the matter, or
 * passes a guest on to `offerConversion`. The small helpers look the dialog up by its id at each
 * call instead of keeping hold of one that may have been closed.
 */
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { ask } from '../../core/page/ask'
import { beginAt, dialog } from '../../core/page/dialog'
import type { ReplyOf } from '../../core/protocol'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { offerConversion } from '../signup/conversion'
import { alertOf, field } from './markup'

const texts = 'signin.passwordReset'

const modal = (): string =>
  template.modal({
    id: 'passwordResetModal',
    title: `${icon('key')} ${textOf(`${texts}.title`)}`,
    body: template.formBuilder({
      id: 'passwordResetForm',
      note: textOf(`${texts}.subtitle`),
      fields: [field({ type: 'email', name: 'passwordReset.email', locale: `${texts}.fields.email` })],
    }),
    closeBtn: { label: textOf('system.cancel') },
    btns: `<button type="submit" form="passwordResetForm" class="btn btn-primary submitBtn passwordResetSubmit">${textOf(`${texts}.fields.submit`)} ${icon('chevron-right')}</button>`,
  })
addTemplates('signin', { passwordReset: modal })

const element = (): JQuery => $('#passwordResetModal')
const footer = (): JQuery => element().find('.modal-footer')
const address = (): JQuery<HTMLInputElement> => element().find('[name="passwordReset.email"]')

const open = dialog({
  markup: () => render('passwordResetModal', () => template.signin.passwordReset(), {}),
  bind(shown) {
    // Takes over what he has typed into the sign-in form that is visible; without such a form the
    // field starts empty.
    const typed = $('.existingCustomerSigninForm:visible [name="signin.email"]').val()
    address().val(String(typed ?? ''))
    beginAt(shown, '[name="passwordReset.email"]')
    vimo.forms.onSubmit(shown.find('form'), {
      messages: { 'passwordReset.email': { required: `${texts}.fields.email.errormessage` } },
      async submit(_form, datas) {
        // Stays locked until `answer` unlocks it, so the same request can't be sent twice
        // meanwhile.
        shown.find('input, button').prop('disabled', true)
        const told = await ask('signin/passwordReset', datas as { passwordReset: { email: string } })
        // He may have closed the dialog, and ask anew by now.
        if (shown[0]!.isConnected) answer(told ?? {})
      },
    })
  },
})

/** Nothing more can be done here. */
function finish(): void {
  // The footer is among the fields handed to `offerConversion`, so it has to be shown again before
  // its submit button goes.
  footer().show().find('.passwordResetSubmit').hide()
  vimo.layout.outContent(element().find('.closeBtn'), textOf('system.close'))
}

function answer({ result }: Partial<ReplyOf<'signin/passwordReset'>>): void {
  // Comes first because a disabled field can't take the focus that it gets below.
  element().find('input, button').prop('disabled', false)
  const place = element().find('.passwordResetFormResult')
  const fields = element().find('.passwordResetFormFields')
  if (result === 'is_guest')
    return offerConversion({
      email: String(address().val()).trim(),
      place,
      // The offer has buttons of its own.
      fields: fields.add(footer()),
      field: address(),
      noSignin: true,
      done: finish,
    })
  const path = `${texts}.results.${result}`
  // A result without a text of its own, or none at all when the reply was empty, falls back to the
  // message that nobody has answered.
  const known = result && vimo.functions.language.getLocale(path) ? path : 'signin.result.error.noAnswer'
  vimo.layout.outContent(place, alertOf(result === 'success' ? 'success' : 'danger', known))
  // Any failure leaves the form open with the address selected, ready to be typed over.
  if (result !== 'success') return void address().trigger('focus').trigger('select')
  fields.hide()
  finish()
}

/** The dialog in which a customer asks for a new password. */
const passwordReset = { init: open, answer }

join(vimo.modules.signin, { passwordReset })

declare module '../../core/templates' {
  interface SigninTemplates {
    passwordReset: typeof modal
  }
}
declare module '../../core/vimo' {
  interface SigninModules {
    passwordReset: typeof passwordReset
  }
}
