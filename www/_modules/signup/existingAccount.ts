/*
 * Opens a dialog that asks for the password of an address typed in another form, and signs in with
 * the two. Binding copies the address into the dialog's own form; sending that form runs signIn,
 * which notes the attempt in the sign-in state it shares with other modules, waits for the answer,
 * and then either closes the dialog and routes the answer on or shows the refusal inside. Hiding
 * the dialog gives the attempt up, which is why signIn looks at that state again after waiting.
 */
import { $, type Target } from '../../core/dom'
import { ask, refused } from '../../core/page/ask'
import { beginAt, dialog } from '../../core/page/dialog'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { refusalOf, warnOfCapsLock } from '../signin/form'
import './template'
import { giveUpSignin, isSigningIn, nextSession, signinAnswered, signinAsked } from '../signin/underWay'

/** Asks the owner of a known address for his password. The address stands in the form that is given. */
export const existingUserSigninModal: (form: Target) => void = dialog({
  markup: (_form: Target) => render('existingUserSigninModal', () => template.signin.existingUserSigninModal(), {}),
  bind(element, given) {
    const form = $(given as JQuery)
    const own = element.find<HTMLFormElement>('form')
    const field = form.find<HTMLInputElement>('input[type="email"]')
    const email = String(field.val() ?? '').trim()
    own.find('[name="signin.email"]').val(email)
    warnOfCapsLock(own)
    beginAt(element, '[name="signin.password"]')
    vimo.forms.onSubmit(own, {
      messages: { 'signin.password': { required: 'signin.boxes.existcust.fields.password.errormessage' } },
      submit: (_own, { signin }) => void signIn(element, email, (signin as { password: string }).password),
    })
    element.on('click', '.useAnotherEmail', () => {
      // Bound before the hiding starts and run when it has ended: an open Bootstrap modal pulls
      // the focus back into itself, so the field could not keep it any sooner.
      element.one('hidden.bs.modal', () => {
        // Whoever follows the form hears that the address is gone.
        field.filter('[name="signup.email"]').val('').trigger('input')
        field.trigger('focus').trigger('select')
      })
      element.modal('hide')
    })
    element.on('hide.bs.modal', giveUpSignin)
  },
})

async function signIn(element: JQuery, email: string, password: string): Promise<void> {
  const content = element.find('.modal-content')
  element.find('.existingUserSigninResult').empty()
  vimo.blockUI({ target: content })
  signinAsked()
  const answer = await ask('signin/signin', { email, password }, { once: true })
  // He has closed the dialog meanwhile.
  if (!isSigningIn()) return
  if (answer) signinAnswered()
  else {
    giveUpSignin()
    await nextSession()
  }
  vimo.unblockUI(content)
  if (answer && answer !== refused && answer.result === 'success') {
    element.modal('hide')
    return vimo.modules.signin.routeEvent({ module: 'signin', action: 'signin', datas: answer })
  }
  // A missing answer and a refused one are both told as noAnswer; the result is read from a real
  // answer alone.
  const result = answer && answer !== refused ? answer.result : 'noAnswer'
  vimo.layout.outContent(element.find('.existingUserSigninResult'), refusalOf(result))
  element.find('[name="signin.password"]').trigger('focus').trigger('select')
}
