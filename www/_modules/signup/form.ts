/*
 * Runs the sign-up form from its opening to the sending. openSignupForm swaps the address check
 * for the form and binds it; _signUp sets the rules and passes valid input to send, which locks
 * the controls and emits the request. A real answer is dealt with elsewhere, while send routes an
 * answer of its own when the request can't go out or nobody answers in time. The timer is shared
 * by all forms of the page, and the list of countries in vimo.datas is both read and changed here.
 */
import { hasAccount } from '../../core/customer'
import { $, type Target } from '../../core/dom'
import { inside, pointOut } from '../../core/forms/dom'
import { loadPhoneLibrary } from '../../core/functions/phones'
import { textOf } from '../../core/markup'
import type { EventMessage } from '../../core/protocol'
import { messageNamed } from '../../core/socket/protocol'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { leastPassword } from '../account/fcts'
import { passwordStrength } from '../signin/fcts'
import { warnOfCapsLock } from '../signin/form'
import { signinAsked } from '../signin/underWay'
import type { SignUp } from './protocol'

/** Milliseconds after which the customer may try again though nobody has answered. */
const patience = 20_000

const fieldOf = (form: JQuery, name: string): JQuery<HTMLInputElement> =>
  form.find<HTMLInputElement>(`[name="signup.${name}"]`)
const typed = (form: JQuery, name: string): string => String(fieldOf(form, name).val() ?? '').trim()

/** Shows the sign-up form in place of the e-mail check, for an address that nobody has yet. */
export function openSignupForm(email: string): void {
  const check = $('#newCustSignUpEmailCheck').hide()
  const form = $('.newCustomerForm').show()
  // Binding comes before the focus at the end, since the first focusin is what loads the phone
  // library. A form that is bound already is passed over, so opening it twice adds no second
  // listener.
  bindSignupForm(form)
  changeCountry()
  fieldOf(form, 'email').val(email)
  vimo.scrollTo(check.closest('.newCustomerBox'), 300)
  fieldOf(form, 'firstname').trigger('focus')
}

/** Binds each sign-up form of the page, or the one of a part of it, once. */
export function bindSignupForm(container?: Target): void {
  for (const element of inside(container, '.newCustomerForm').get()) {
    if (element.dataset.bound === 'true') continue
    const form = $(element).attr('data-bound', 'true')
    fillCountries(form)
    _signUp(form)
    warnOfCapsLock(form)
    form.one('focusin', () => void loadPhoneLibrary())
    form.on('input', '[name="signup.password"]', ({ target }) => showStrength(form, target.value))
    form.on('click', '.viewConditions, .viewTerms', (event) => {
      event.preventDefault()
      vimo.modules.signin.legal.conditions()
    })
  }
}

/** The countries may come after the form. */
function fillCountries(form: JQuery): void {
  const list = fieldOf(form, 'country')
  const fill = (): void => {
    // A list that has entries keeps them, and with them the customer's choice.
    if (list.children().length) return
    const options = Object.values(vimo.datas.countries ?? {}).map(({ iso, nom }) => $('<option>').val(iso).text(nom))
    // The options go in first, because a select can't take a value it has no option for. Without a
    // data-value the choice is CA.
    list.append(options).val(list.attr('data-value') ?? 'CA')
  }
  until(() => isFilled(vimo.datas.countries), { every: 100 }, fill)
}

/**
 * The first row whose least value is reached wins, so the rows must run downwards and end with 0.
 * A strength of 24 misses 30, reaches 20 and gives warning.
 */
const colours: [least: number, colour: string][] = [
  [30, 'success'],
  [20, 'warning'],
  [0, 'danger'],
]
function showStrength(form: JQuery, password: string): void {
  // An empty password gives an empty string and not 0, which lets the bar vanish; a real strength
  // of 0 still draws one in the danger colour.
  const strength = password && passwordStrength(password)
  const [, colour] = colours.find(([least]) => Number(strength) >= least)!
  form
    .find('.signup-fields-password-strength')
    .html(
      strength === ''
        ? ''
        : `<div class="progress"><div class="progress-bar progress-bar-${colour}" style="width: ${strength}%"></div></div>`,
    )
}

const numbers = ['phone', 'mobile']
const noNumber = 'signup.result.error.nophonenumber'

/** Checks the form and sends it. One telephone number is enough, but each that is given must be one. */
export function _signUp(target: Target): void {
  const form = $<HTMLFormElement>(target as JQuery<HTMLFormElement>)
  // Handed over as a function, so the rule follows what is typed at the time of the check: both
  // numbers are required while both are empty, and neither is as soon as one has been filled.
  const hasNone = (): boolean => numbers.every((name) => !typed(form, name))
  const isWrong = (name: string): boolean => {
    const number = typed(form, name)
    return Boolean(number) && !vimo.i18n.phones.isValid(typed(form, 'country'), number)
  }
  const texts = (name: string): { required: string; minLength: string } => ({
    required: `signup.fields.${name}.errormessage`,
    minLength: `signup.fields.${name}.minlength`,
  })
  form.on('input', '[name="signup.phone"], [name="signup.mobile"]', () => {
    // With phone filled and mobile empty, this finds mobile and clears the complaint it no longer
    // deserves. With both filled there is none to find.
    const other = numbers.find((name) => !typed(form, name))
    if (other && !hasNone()) vimo.forms.status.clear(fieldOf(form, other))
  })
  const fields = ['firstname', 'lastname', 'email', 'password']
  vimo.forms.onSubmit(form, {
    messages: {
      ...Object.fromEntries(fields.map((name) => [`signup.${name}`, texts(name)])),
      ...Object.fromEntries(numbers.map((name) => [`signup.${name}`, { required: noNumber }])),
    },
    rules: {
      'signup.phone': { required: hasNone },
      'signup.mobile': { required: hasNone },
      'signup.password': { required: true, minLength: leastPassword },
    },
    submit(_form, { signup }) {
      // The required rule has passed by now, so at least one number is there. An empty one is not
      // wrong; of two wrong ones the phone is pointed out first, and nothing is sent.
      const wrong = numbers.find(isWrong)
      if (wrong) return pointOut(fieldOf(form, wrong), textOf(noNumber))
      send(form, signup as SignUp)
    },
  })
}

let waiting: ReturnType<typeof setTimeout> | undefined

function send(form: JQuery, signup: SignUp): void {
  // After a refusal, the first try's time must not end the second one.
  clearTimeout(waiting)
  form.find('.newCustSignUpFormResult').empty()
  const own: SignUp = { ...signup, language: vimo.cfg.language }
  // SignUp wants both numbers as text, so one that the form did not yield goes as an empty string.
  for (const name of ['phone', 'mobile'] as const) own[name] ??= ''
  const message = messageNamed('signup/signup', { datas: { signup: own }, cbackNoRetry: true })
  const { facebook } = vimo.datas
  // Has to happen before giveUp can run, which acts only while the submit button is disabled. The
  // same state keeps the form from being sent twice.
  form.find('input, select, button').prop('disabled', true)
  // Only a plain false counts as not sent; an undefined return is taken as sent.
  const sent = vimo._emit({ ...message, ...(facebook && { facebook }) } as EventMessage) !== false
  // A form that has been left, hidden or unlocked no longer waits, so a timer that still fires
  // changes nothing.
  const isWaiting = (): boolean => form.is(':visible') && form.find('.submitBtn').prop('disabled')
  const giveUp = (): void => {
    if (!isWaiting()) return
    // Only the answer may have got lost: his record says that he has his account.
    const datas = hasAccount() ? { result: 'success' } : { result: 'error', code: 'noAnswer' }
    vimo.modules.signup.routeEvent({ module: 'signup', action: 'signup', datas })
  }
  // No time is spent waiting for a request that never left: the failure is routed at once, and
  // neither the sign-in state nor the timer is touched.
  if (!sent) return giveUp()
  signinAsked('signup')
  waiting = setTimeout(giveUp, patience)
}

/** The telephone numbers are written, and judged, as those of the chosen country. */
export function changeCountry(): void {
  // Each opening of the form comes through here, so the former listener is taken off by its
  // namespace before the new one goes on.
  $<HTMLSelectElement>('select[name="signup.country"]')
    .off('.country')
    .on('change.country', ({ currentTarget }) => {
      // Marks the chosen country with 1 and the others with 0 in the shared data, so the choice
      // reaches beyond this form.
      for (const country of Object.values(vimo.datas.countries ?? {}))
        country.actif = country.iso === currentTarget.value ? '1' : '0'
      const form = $(currentTarget).closest('form')
      form.find('[mask="phone"]').attr('data-country', currentTarget.value)
      vimo.forms.bindFields.all(form)
    })
}
