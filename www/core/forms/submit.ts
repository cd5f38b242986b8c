import { $, type Target } from '../dom'
import { attributes, textOf } from '../markup'
import { vimo } from '../vimo'
import { until } from '../wait'
import { isWhole } from './masks'
import { read } from './record'
import { objection, status } from './status'

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement
const controls = 'input, select, textarea'

interface FieldRules {
  required?: boolean | (() => boolean)
  minLength?: number
  maxLength?: number
  /** Name of the field that must hold the same. */
  equalTo?: string
}
/** What can be wrong with a field. "refused" is what the server said of an e-mail address. */
type Fault =
  | 'required'
  | 'email'
  | 'refused'
  | 'phone'
  | 'creditcard'
  | 'cvv'
  | 'expiry'
  | 'postalcode'
  | 'invalid'
  | 'minLength'
  | 'maxLength'
  | 'equalTo'
/** The faults of masked fields; those of the others are "invalid". */
const maskFaults: Record<string, Fault> = {
  email: 'email',
  phone: 'phone',
  creditcard: 'creditcard',
  ccexp: 'expiry',
  cvv: 'cvv',
  postalcode: 'postalcode',
  zipcode: 'postalcode',
}

interface SubmitOptions {
  /** Locale paths of the messages by field name: one for every fault, or one per fault. A path without text is skipped. */
  messages?: Record<string, string | Partial<Record<Fault, string>>>
  /** Rules by field name; they come before those of the field's own attributes. */
  rules?: Record<string, FieldRules>
  /** Runs for a valid form only, with the form's values as a nested record. */
  submit: (form: HTMLFormElement, record: Record<string, unknown>) => void
  /** Gets the fields that stopped the form. */
  invalid?: (fields: HTMLElement[]) => void
}

/** What the customer sees and touches of a field: a hidden input stands for its group of buttons. */
const facade = (field: Control): JQuery => (field.type === 'hidden' ? $(field).closest('.btn-group') : $(field))

const isShown = (element?: Element): boolean => Boolean(element?.getClientRects().length)

const checked = (form: HTMLFormElement): Control[] =>
  $(form)
    .find<Control>(controls)
    .get()
    .filter((field) => field.name && !field.matches(':disabled') && isShown(facade(field)[0]))

/** A box or a set of radio buttons of which none is checked. */
const unchosen = (field: Control, form: HTMLFormElement): boolean =>
  field.matches('[type="checkbox"], [type="radio"]') &&
  !form.querySelector(`[name="${CSS.escape(field.name)}"]:checked`)

/** A date that is typed only in part counts as none for the browser, and its limits only for whoever picks one. */
function isWrongDate(field: Control): boolean {
  if (field.type !== 'date') return false
  const { max, min, validity, value } = field as HTMLInputElement
  return validity.badInput || (!!value && ((!!max && value > max) || value < min))
}

function faultOf(field: Control, form: HTMLFormElement, rules: FieldRules = {}): Fault | undefined {
  if (isWrongDate(field)) return 'invalid'
  const value = unchosen(field, form) ? '' : String($(field).val() ?? '')
  const required = typeof rules.required === 'function' ? rules.required() : (rules.required ?? field.required)
  if (!value.trim()) return required ? 'required' : undefined
  if (field.matches('[type="email"], [mask="email"]') && !vimo.functions.validate.email(value)) return 'email'
  if (!isWhole(field)) return maskFaults[field.getAttribute('mask') ?? ''] ?? 'invalid'
  if (objection(field)) return 'refused'
  const { shortest, longest } = limits(field, rules)
  if (value.length < shortest) return 'minLength'
  if (value.length > longest) return 'maxLength'
  const other =
    rules.equalTo &&
    $(form)
      .find<Control>(controls)
      .filter((_, one) => one.name === rules.equalTo)
  return other && other.val() !== $(field).val() ? 'equalTo' : undefined
}

function limits(field: Control, { minLength, maxLength }: FieldRules): { shortest: number; longest: number } {
  return {
    shortest: minLength ?? Number(field.getAttribute('minlength') ?? 0),
    longest: maxLength ?? Number(field.getAttribute('maxlength') ?? Number.POSITIVE_INFINITY),
  }
}

/** Shows what is wrong with the field, under it. */
function complain(field: Control, fault: Fault, { messages, rules }: SubmitOptions): void {
  const own = messages?.[field.name]
  const path = typeof own === 'string' ? own : own?.[fault]
  const { shortest, longest } = limits(field, rules?.[field.name] ?? {})
  field.dataset.fault = fault
  // The field shows the server's own reason.
  if (fault === 'refused' && !path) return void (field.dataset.inputStatus === 'error' || status.check(field))
  const shown = attributes({
    'vimo-lang': path && vimo.functions.language.getLocale(path) ? path : `forms.errors.${fault}`,
    'data-limit': fault === 'minLength' ? shortest : fault === 'maxLength' ? longest : undefined,
  })
  // Markup that wasn't built here has no place for messages.
  if (!field.closest('.input-icon'))
    $(field).wrap('<div class="input-icon right"></div>').after('<div class="input-status-message"></div>')
  status.set(field, 'error', `<span${shown}></span>`)
}

function recheck(field: Control, form: HTMLFormElement, options: SubmitOptions): void {
  if (!field.dataset.fault || faultOf(field, form, options.rules?.[field.name])) return
  delete field.dataset.fault
  status.clear(field)
}

/**
 * Waits for the fields that the server is still checking: locked as they are, they would be missing from the form's
 * values. What the server then objects to is for the customer to see first, so the form isn't sent.
 */
function whenSettled(form: HTMLFormElement, send: () => void, finish: () => void): void {
  const checking = $(form).find('[data-input-status="loading"]')
  const settled = (): boolean => !checking.is('[data-input-status="loading"]')
  const objected = (): boolean => checking.is('[data-input-status="error"], [data-input-status="warning"]')
  const done = (): void => {
    finish()
    if (form.isConnected && !objected()) send()
  }
  const giveUp = (): void => {
    finish()
    for (const field of checking.filter('[data-input-status="loading"]').get())
      status.set(field, 'warning', textOf('forms.errors.unchecked'))
  }
  until(settled, { every: 100, limit: 10_000 }, done, giveUp)
}

/**
 * Takes over the submission of a form, in place of an earlier taker: the browser never leaves the page, required
 * fields, lengths and e-mail addresses are checked, and `submit` runs only when all is well. Fields that can't be seen
 * don't count. Enter sends the form, also where its button stands outside it.
 */
export function onSubmit(target: Target, options: SubmitOptions): void {
  let submitted = false
  const take = (form: HTMLFormElement): void => {
    // A click handler that submits the form and the button's own action are one submission. Under a cover the form is on its
    // way already, but the keyboard still reaches it.
    if (submitted || form.closest('.blockUIEnabled')) return
    submitted = true
    const finish = (): void =>
      void setTimeout(() => {
        submitted = false
      })
    whenSettled(form, () => submit(form, options), finish)
  }
  const forms = $<HTMLFormElement>(target as JQuery<HTMLFormElement>)
  forms
    .prop('noValidate', true)
    .off('.submission')
    .on('submit.submission', (event) => {
      event.preventDefault()
      take(event.currentTarget)
    })
    .on('input.submission change.submission', controls, ({ target, delegateTarget }) =>
      recheck(target, delegateTarget as HTMLFormElement, options),
    )
    .on('keydown.submission', 'input', (event) => {
      const form = event.delegateTarget as HTMLFormElement
      if (event.key !== 'Enter' || form.querySelector('button:not([type]), [type="submit"]')) return
      event.preventDefault()
      // Whoever tidies up what was typed does so when the field is left.
      event.currentTarget.blur()
      event.currentTarget.focus({ preventScroll: true })
      form.requestSubmit()
    })
  for (const form of forms.filter('[data-is-sent]').get()) {
    delete form.dataset.isSent
    // Not by another event: the browser sends none while the form's own is under way.
    take(form)
  }
}

function submit(form: HTMLFormElement, options: SubmitOptions): void {
  const wrong: Control[] = []
  for (const field of checked(form)) {
    // A phone's keyboard puts a blank behind each word that it completes. In a password every sign counts.
    if (field.matches('textarea, [type="text"], [type="tel"]')) field.value = field.value.trim()
    recheck(field, form, options)
    const fault = faultOf(field, form, options.rules?.[field.name])
    if (!fault) continue
    complain(field, fault, options)
    wrong.push(field)
  }
  if (!wrong.length) return options.submit(form, read(form))
  const first = facade(wrong[0]!)
  ;(first.find('button')[0] ?? first[0])?.focus()
  options.invalid?.(wrong)
}
