import { $, type Target } from '../../core/dom'
import { inside } from '../../core/forms/dom'
import { join } from '../../core/late'
import { attributes, icon, textOf } from '../../core/markup'
import { request } from '../../core/request'
import { isKiosk, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { giveUpSignin, isSigningIn, nextSession, signinAsked } from './underWay'

const formClass = '.existingCustomerSigninForm'
/** Milliseconds after which the customer may try again though nobody has answered. */
const patience = 15_000
let waiting: ReturnType<typeof setTimeout> | undefined

/** Binds each sign-in form of the page, or the one of a part of it, once. */
function bindSigninForm(container?: Target): void {
  const forms = inside(container, formClass)
  if (container && !forms.length) return vimo.log('C', 'Signin form not found!')
  for (const form of forms.get()) if (form.dataset.bound !== 'true') bind($(form))
}

function bind(form: JQuery): void {
  form.attr('data-bound', 'true')
  if (isKiosk()) keepBrowserOut(form)
  const known = isKiosk() ? '' : vimo.storage.getItem(storeKey('account.email'))
  const email = form.find('[name="signin.email"]')
  // He may have begun to type before this file came.
  if (known && known !== 'undefined' && !email.val()) email.val(known)
  warnOfCapsLock(form)
  form.on('click', '.resetPassword', () => vimo.modules.signin.passwordReset.init())
  const fields = 'signin.boxes.existcust.fields'
  vimo.forms.onSubmit(form, {
    messages: {
      'signin.email': { required: `${fields}.email.errormessage` },
      'signin.password': `${fields}.password.errormessage`,
    },
    submit(_form, { signin }) {
      form.find(resultArea).empty()
      setBusy(form, true)
      // Sent after an outage, it could sign him in when somebody else stands here.
      if (!request('signin/signin', signin as { email: string; password: string }, undefined, 'once'))
        return showRefusal('noAnswer')
      signinAsked()
      clearTimeout(waiting)
      waiting = setTimeout(() => {
        if (!isSigningIn()) return
        giveUpSignin()
        nextSession().then(giveBack)
      }, patience)
    },
  })
}

/** Nobody has answered: the customer may try again, unless he has by now. */
function giveBack(): void {
  if (!isSigningIn() && $(formClass).is('.isSigningIn')) showRefusal('noAnswer')
}

const resultArea = '.existingCustomerSigninFormResult'

function setBusy(forms: JQuery, isBusy: boolean): void {
  forms.toggleClass('isSigningIn', isBusy).find('input, button').prop('disabled', isBusy)
  forms.find('.submitBtn .fa').toggleClass('fa-sign-in', !isBusy).toggleClass('fa-spinner fa-spin', isBusy)
}

/** The browser's own passwords land in fields that nobody sees: the next customer of a kiosk must not be offered them. */
function keepBrowserOut(form: JQuery): void {
  const decoy = $(
    '<div class="fake-autofill-fields" aria-hidden="true"><input type="text" name="prevent_autofill" tabindex="-1"><input type="password" name="password_fake" tabindex="-1"></div>',
  )
  form.attr('autocomplete', 'false').find('.existingCustomerSigninFormFields').prepend(decoy)
  setTimeout(() => decoy.hide(), 100)
}

/** Warns below the password fields of a form while caps lock is on. */
export function warnOfCapsLock(form: JQuery): void {
  const fields = 'input[type="password"]'
  form.one('focusin', fields, () => vimo.functions.capslock(form.find(fields)))
}

/** What is wrong, as an alert. A reason that has no text of its own asks for another try. */
export function refusalOf(result = ''): string {
  const path = `signin.result.error.${result}`
  const known = /^\w+$/.test(result) && vimo.functions.language.getLocale(path)
  return /* html */ `
<div class="alert alert-danger" role="alert">
  <h4>${icon('warning')} ${textOf('signin.result.error.title')}</h4>
  <p${attributes({ 'vimo-lang': known ? path : 'signin.result.error.errorOccured' })}></p>
</div>`
}

/** The server doesn't let him in: says why, and where to mend it. */
export function showRefusal(result?: string): void {
  const forms = $(formClass)
  setBusy(forms, false)
  vimo.layout.outContent(forms.find(resultArea), refusalOf(result))
  const field = { password_mismatch: 'password', unknownaccount: 'email' }[result ?? '']
  forms.filter(':visible').find<HTMLInputElement>(`[name="signin.${field}"]`).trigger('focus').trigger('select')
}

join(vimo.modules.signin, { bindSigninForm })

declare module '../../core/vimo' {
  interface SigninModules {
    bindSigninForm: typeof bindSigninForm
  }
}
