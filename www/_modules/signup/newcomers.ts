import { $ } from '../../core/dom'
import { isLookedAt } from '../../core/forms/status'
import { join } from '../../core/late'
import { attributes, escapeMarkup, icon, textOf } from '../../core/markup'
import { ask } from '../../core/page/ask'
import type { EmailVerdict } from '../../core/socket/protocol'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { areGuestsWelcome } from '../signin/guests'
import { offerConversion } from './conversion'
import { existingUserSigninModal } from './existingAccount'
import { _signUp, bindSignupForm, changeCountry, openSignupForm } from './form'
import { toSignin } from './template'

const form = (): JQuery<HTMLFormElement> => $('#newCustSignUpEmailCheck')
const addressField = (): JQuery<HTMLInputElement> => form().find('[name="signin.emailcheck.email"]')
const address = (): string => String(addressField().val() ?? '').trim()

/** Draws the box for newcomers where a page has left room for it. */
function fillPlace(): void {
  const place = $('.newUserPlace')
  if (!place.length) return
  const { cart } = vimo.datas
  const view = { guestCheckout: areGuestsWelcome(), isGuest: cart.guest_clicked }
  vimo.layout.outContent(
    place,
    render('emailCheck_box', () => template.signin.newUser(), view),
    'replaceWith',
  )
  bindSignupForm()
  if ($('.newCustomerBox').is('.isOpen')) addressField().trigger('focus')
}

/** Lets a newcomer begin with his e-mail address, which decides how he goes on. */
function bindEmailCheck(): void {
  fillPlace()
  const own = form().not('[data-bound="true"]').attr('data-bound', 'true')
  if (!own.length) return
  own.on('change', '[name="signin.emailcheck.email"]', () => check())
  own.on('click', '.mxCheckFailed_checkAgain', () => check(true))
  own.on('click', '.showSignin', (event) => {
    // A guest's page has no form to sign in, and the sign-in page is closed to him.
    if ($('.existingCustomerSigninForm').length) return
    event.preventDefault()
    existingUserSigninModal(own)
  })
  vimo.forms.onSubmit(own, {
    messages: { 'signin.emailcheck.email': { required: 'signin.boxes.existcust.fields.email.errormessage' } },
    submit: () => (last?.address === address() ? judge(last.verdict) : check()),
  })
  // An address may come with the page's own.
  const given = decodeURIComponent(location.hash.split('/').at(-1) ?? '')
  if (!given.includes('@')) return
  addressField().val(given)
  check()
}

/** The address that was checked last, with the verdict on it. */
let last: { address: string; verdict: EmailVerdict } | undefined

const hideNotes = (): JQuery => form().find('.mailexists, .mailerror').hide()

/** Has the address checked: how it is written, whether mail gets there, whether somebody has it. */
function check(forceMxCheck = false): void {
  hideNotes()
  const checked = address()
  if (!checked) return
  const [own] = form()
  const known = last?.address === checked && isLookedAt(addressField()) && !forceMxCheck ? last.verdict : undefined
  vimo.functions.emailCheck.check(
    {
      field: addressField(),
      // Whoever has an account is asked for his password.
      options: { onDuplicate: 'warning', ...(forceMxCheck && { forceMxCheck }) },
      // A suggested address that he takes in place of his own is checked by itself.
      cbacks: { onDymClick: (chosen) => (chosen === checked ? send() : undefined) },
    },
    (_field, verdict) => {
      last = { address: checked, verdict }
      // He may have gone on to another page, or come back to a new form.
      if (form()[0] !== own) return
      if (!isFree(verdict)) judge(verdict)
      // He is asked first whether he has made a typing error.
      else if (!verdict.mgres?.did_you_mean) send()
    },
  )
  // Nobody is called for an address that is typed again: what was said of it stands, with the way to try again.
  if (known && !isFree(known)) judge(known)
}

/** Whoever has pressed Enter has sent the form already: it goes once. */
const send = (): void => form()[0]?.requestSubmit()

const isFree = ({ dblookup, mxCheck, result }: EmailVerdict): boolean =>
  result === 'valid' && !mxCheck?.errorDetail && dblookup === 'not_found'

function judge(verdict: EmailVerdict): void {
  const { code, mxCheck, result } = verdict
  if (isFree(verdict)) void lookUp()
  else if (result !== 'valid') complain(`emailCheck.results.${code}`, verdict)
  else if (mxCheck?.errorDetail) complain('emailCheck.results.failed_verification', verdict)
  else existingUserSigninModal(form())
}

/** Says what is wrong with the address, with what the mail servers have said of it. */
function complain(path: string, verdict?: EmailVerdict, more = ''): void {
  const known = vimo.functions.language.getLocale(path) ? path : 'emailCheck.results.other'
  const quotes = [more, verdict?.mgres?.reason, verdict?.mxCheck?.errorDetail].filter(Boolean) as string[]
  // Its field keeps the form from being sent with an address that has been refused.
  const again = verdict
    ? `<button type="button" class="btn btn-link mxCheckFailed_checkAgain">${textOf('emailCheck.checkAgain')}</button>`
    : ''
  const markup = `${icon('warning')} <span${attributes({ 'vimo-lang': known })}></span>${quotes.map((quote) => `<blockquote>${escapeMarkup(quote)}</blockquote>`).join('')}${again}`
  vimo.layout.outContent(form().find('.mailerror'), markup)
  form().find('.mailerror').show()
  // This notice says more than the short text under the field.
  addressField().closest('.input-icon').find('.input-status-message').empty().hide()
}

/** The form whose address is being looked up. Whoever leaves meanwhile gets no answer, and the next one a form of his own. */
let asking: HTMLElement | undefined

/** Asks the ordering server who has the address, and goes on as it says. */
async function lookUp(): Promise<void> {
  const [own] = form()
  if (asking === own) return
  asking = own
  hideNotes()
  const email = address().toLowerCase()
  const controls = form().find('input, button').prop('disabled', true)
  const answer = await ask('signin/newCust_emailCheck', { email: email || null })
  if (asking === own) asking = undefined
  controls.prop('disabled', false)
  if (form()[0] !== own) return
  if (!answer) return complain('signin.result.error.noAnswer')
  const { code, domain, result } = answer
  if (result === 'error') return complain(`emailCheck.results.${code}`, undefined, domain)
  if (result !== 'not_found') return sendToSignin(email)
  if (code === 'guestExists')
    return offerConversion({
      email,
      place: form().find('.newCustSignUpEmailCheckResult'),
      fields: form().find('.newCustSignUpEmailCheckFields'),
      field: addressField(),
      done() {
        $('.existingCustomerSigninForm [name="signin.email"]').val(email)
        form().find('.newCustSignUpEmailCheckResult').append(toSignin)
        vimo.functions.language.parseLocales(form())
      },
    })
  openSignupForm(email)
}

/** The address is a member's: he signs in with it. */
function sendToSignin(email: string): void {
  const signin = $('.existingCustomerSigninForm')
  if (!signin.length) return existingUserSigninModal(form())
  signin.find('[name="signin.email"]').val(email)
  vimo.forms.status.clear(addressField().val(''))
  form().find('.mailexists').show()
}

join(vimo.modules.signin, { bindEmailCheck, bindSignupForm, changeCountry, _signUp, existingUserSigninModal })

declare module '../../core/vimo' {
  interface SigninModules {
    bindEmailCheck: typeof bindEmailCheck
    bindSignupForm: typeof bindSignupForm
    changeCountry: typeof changeCountry
    _signUp: typeof _signUp
    existingUserSigninModal: typeof existingUserSigninModal
  }
}
