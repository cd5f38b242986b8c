import { $ } from '../dom'
import { type Field, fireChange } from '../forms/dom'
import '../forms/input'
import { type FieldStatus, status } from '../forms/status'
import { join } from '../late'
import { escapeMarkup, textOf } from '../markup'
import { merge } from '../merge'
import { dialog } from '../page/dialog'
import { request } from '../request'
import type { EmailCheck, EmailVerdict } from '../socket/protocol'
import { render } from '../templates'
import { vimo } from '../vimo'

type Options = EmailCheck['options']

interface EmailCheckRequest {
  field: Field
  /** By default the address is looked up among the customers, verified, and refused when a customer has it. */
  options?: Options
  cbacks?: {
    /** Called just before the request leaves. */
    onEmit?: () => void
    /** Called with the address chosen among the typed and the suggested one. */
    onDymClick?: (email: string) => void
  }
}
type Callback = (field: JQuery, verdict: EmailVerdict) => void

const addressChecked = 'vimo-emailCheck-address'
const result = 'vimo-emailCheck-result'

/** Milliseconds for which a field is locked while the server checks its address. */
const patience = 10_000
/** What ends the lock of each field whose latest address has no answer yet. */
const locks = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

interface Outcome {
  verdict: EmailVerdict
  /** Has the same address looked at once more, for whoever has asked. */
  again: () => void
}
/** The last verdict on each field, for a second check of the same address. */
const verdicts = new WeakMap<HTMLElement, Outcome>()

/**
 * Has the server check the address in a field, shows the verdict there and hands it to the caller. An address that the
 * field itself refuses, or that was checked last, isn't sent, and nobody is called.
 */
function check({ field, options, cbacks }: EmailCheckRequest, callback?: Callback): void {
  const element = $(field as JQuery).first()
  const settings: Options = merge({ checkdb: true, checkmg: true, onDuplicate: 'error' }, options)
  const value = String(element.val() ?? '')
  if (settings.forceMxCheck) element.removeAttr(`${addressChecked} ${result}`)
  const known = element.attr(addressChecked) === value && verdicts.get(element[0]!)
  if (known) {
    show(element, known.verdict, settings)
    return offerAgain(element, known)
  }
  const again = (): void => check({ field: element, options: { ...options, forceMxCheck: true }, cbacks }, callback)
  const focused = element.is(':focus')
  status.set(element, 'loading')
  if (!status.check(element) || (element.attr(addressChecked) === value && element.attr(result) === 'checking')) return
  element.attr({ [result]: 'checking', [addressChecked]: value })
  verdicts.delete(element[0]!)
  cbacks?.onEmit?.()
  clearTimeout(locks.get(element[0]!))
  const lock = setTimeout(() => {
    if (release(element)) offerAgain(element, { again })
  }, patience)
  locks.set(element[0]!, lock)
  request('core/emailCheck', { id: vimo.microtime(), value, options: settings }, (verdict) => {
    // An answer that comes late may meet another address.
    if (locks.get(element[0]!) !== lock || element.val() !== value) return
    clearTimeout(lock)
    locks.delete(element[0]!)
    verdicts.set(element[0]!, { verdict, again })
    show(element, verdict, settings)
    offerAgain(element, { verdict, again })
    // Who pressed Enter in the field goes on there: while it was locked it couldn't keep the focus.
    if (focused && document.activeElement === document.body) element[0]!.focus()
    const dym = verdict.mgres?.did_you_mean
    // He may have gone on to another page.
    if (dym && element[0]!.isConnected) suggest({ field: element, typed: value, dym, onChoice: cbacks?.onDymClick })
    callback?.(element, verdict)
  })
}

/** Gives a field back to the customer although its address has no verdict; the next check asks anew. */
function release(element: JQuery): boolean {
  if (element.attr('data-input-status') !== 'loading') return false
  element.attr(result, '')
  status.set(element, 'warning', textOf('forms.errors.unchecked'))
  return true
}

/** Mail servers are out of reach at times: an address that was refused, or has no verdict, may be fine a moment later. */
function offerAgain(element: JQuery, { verdict, again }: Partial<Outcome> & Pick<Outcome, 'again'>): void {
  if (verdict && verdict.result !== 'invalid') return
  const button = $(`<button type="button" class="btn btn-link btn-sm">${textOf('emailCheck.checkAgain')}</button>`)
  element.closest('.input-icon').find('.input-status-message').append(' ', button.on('click', again))
  vimo.functions.language.parseLocales(button)
}

interface Notice {
  state?: FieldStatus
  /** Markup under the field. */
  message?: string
  /** The address is good as it stands. */
  good?: boolean
}

const refusals: Record<string, string> = {
  failed_verification: 'failed_verification',
  syntax: 'invalid_syntax',
  domain_invalid: 'domain_invalid',
}
const refusalOf = ({ code = '' }: EmailVerdict): string => (Object.hasOwn(refusals, code) ? refusals[code]! : 'other')
const text = (name: string): string => textOf(`emailCheck.results.${name}`)

function notice(verdict: EmailVerdict, address: string, onDuplicate?: string): Notice {
  const { code = '', dblookup, mgres, mxCheck } = verdict
  if (verdict.result === 'invalid') {
    const domain = address.slice(address.lastIndexOf('@') + 1)
    const detail = code === 'domain_invalid' ? `: ${escapeMarkup(domain)}` : ''
    return { state: 'error', message: text(refusalOf(verdict)) + detail }
  }
  if (verdict.result !== 'valid') return {}
  const duplicate = dblookup === 'found'
  const suggestion = mgres?.did_you_mean
  const state = duplicate ? (onDuplicate === 'error' ? 'error' : 'warning') : suggestion ? 'warning' : 'success'
  // No tick beside an address that mail can't reach.
  if (mxCheck?.deliverable === '0' && mxCheck.errorDetail)
    return { state: state === 'success' ? 'warning' : state, message: text('undeliverable.txt') }
  if (duplicate) return { state, message: text('dblookup.found') }
  if (!suggestion) return { state, good: true }
  return { state, message: `${textOf('emailCheck.didYouMeanModal.title')} ${escapeMarkup(suggestion)}?`, good: true }
}

const colours: Record<string, string> = { success: 'text-success', warning: 'text-warning', error: 'text-danger' }

/** Shows a verdict on its field. */
function show(element: JQuery, verdict: EmailVerdict, { onDuplicate }: Options): void {
  const { state, message, good = false } = notice(verdict, String(element.val() ?? ''), onDuplicate)
  const refused = state === 'error' && verdict.result === 'valid'
  if (state) status.set(element, state, message)
  else status.clear(element)
  element.attr({ [result]: refused ? 'duplicate' : verdict.result, 'is-valid': String(good) })
  // The field says the same when it is looked at again.
  element.attr('vimo-emailCheck-problem', verdict.result === 'invalid' ? refusalOf(verdict) : null)
  if (good && message) element.attr('data-email-dym', 'true')
  element
    .closest('.input-icon')
    .find('.input-status-message')
    .removeClass(Object.values(colours))
    .addClass((message && state && colours[state]) || '')
    .toggle(Boolean(message))
}

/** An address that the customer may have meant. */
interface Suggestion {
  field: JQuery
  typed: string
  dym: string
  /** Gets the address that he keeps to. */
  onChoice?: (email: string) => void
}

const askWhichOne = dialog({
  markup: ({ typed, dym }: Suggestion) =>
    render('emailCheck', () => vimo.template.emailCheck.didYouMeanModal(), { email: typed, dym }),
  bind(element, { field, typed, onChoice }) {
    element.on('click', '.useMe', ({ currentTarget }) => {
      const chosen = currentTarget.getAttribute('data-email') ?? ''
      if (chosen !== typed) {
        field.val(chosen).removeAttr('data-email-dym')
        fireChange(field[0])
      }
      onChoice?.(chosen)
      element.modal('hide')
    })
  },
})

/** Offers the suggested address beside the typed one, unless another dialog is open. */
function suggest(suggestion: Suggestion): void {
  if (askWhichOne.isOpen() || !$('.modal.show').length) askWhichOne(suggestion)
}

const emailCheck: { check: typeof check } = { check }
join(vimo.functions, { emailCheck })

declare module '../vimo' {
  interface Functions {
    emailCheck: typeof emailCheck
  }
}
