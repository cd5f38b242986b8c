import { $ } from '../dom'
import { vimo } from '../vimo'
import { type Field, freshId } from './dom'
import { validateMask } from './masks'

export type FieldStatus = 'loading' | 'success' | 'warning' | 'error'

interface Look {
  icon?: string
  group?: string
  /** Whether the message shows; without this, it shows when there is one. */
  message?: boolean
}
const looks: Record<string, Look> = {
  loading: { icon: 'fa-spinner fa-spin' },
  success: { icon: 'fa-check', group: 'has-success', message: false },
  warning: { icon: 'fa-warning', group: 'has-warning', message: true },
  error: { icon: 'fa-warning', group: 'has-error', message: true },
}
const icons = 'fa-check fa-warning fa-spinner fa-spin'
const groups = 'has-success has-warning has-error'

const placesOf = (field: JQuery): { icon: JQuery; message: JQuery; group: JQuery } => {
  const wrapper = field.closest('.input-icon')
  return {
    icon: wrapper.find('.tooltips'),
    message: wrapper.find('.input-status-message'),
    group: field.closest('tr, .form-group'),
  }
}

/** Removes every status mark from the field. */
function clear(field: Field): void {
  const element = $(field as JQuery)
  const { icon, message, group } = placesOf(element)
  element.removeAttr('disabled data-input-status is-valid aria-invalid aria-describedby aria-busy')
  icon.removeClass(icons)
  group.removeClass(groups)
  message.empty().hide()
}

/** Shows a status on the field: its icon, the colour of its group and, when given, a message under it. */
function set(field: Field, status: FieldStatus | (string & {}), text?: string): void {
  clear(field)
  const element = $(field as JQuery).attr('data-input-status', status)
  const { icon, message, group } = placesOf(element)
  const look = Object.hasOwn(looks, status) ? looks[status]! : {}
  if (text) vimo.layout.outContent(message, text)
  message.toggle(look.message ?? Boolean(text))
  icon.addClass(look.icon ?? '')
  group.addClass(look.group ?? '')
  if (status === 'loading') element.prop('disabled', true).attr('aria-busy', 'true')
  if (status === 'error') element.attr('aria-invalid', 'true')
  if (text && message.length && status !== 'success') element.attr('aria-describedby', freshId(message[0]!))
}

/** What the server has against this very address; nothing while it hasn't answered. */
export function objection(field: Field): string | undefined {
  const element = $(field as JQuery)
  if (element.attr('vimo-emailCheck-address') !== String(element.val() ?? '').trim()) return undefined
  const verdict = element.attr('vimo-emailCheck-result')
  return verdict && verdict !== 'valid' && verdict !== 'checking' ? verdict : undefined
}

/** The server has looked at this very address, or has had its time for it. */
export function isLookedAt(field: Field): boolean {
  const element = $(field as JQuery)
  const isThis = element.attr('vimo-emailCheck-address') === String(element.val() ?? '').trim()
  return isThis && element.attr('vimo-emailCheck-result') !== 'checking'
}

/** What keeps a value from being taken, as the name of its text; an empty one has none. Nothing when it is fine. */
function problemOf(element: JQuery): string | undefined {
  const refused = objection(element)
  if (refused) return refused === 'duplicate' ? 'dblookup.found' : (element.attr('vimo-emailCheck-problem') ?? 'other')
  const missing = element.is('[required]') && !String(element.val() ?? '').trim()
  // `is-valid` keeps the last verdict while the server checks again.
  const isWrong = missing || !validateMask(element) || element.attr('is-valid') === 'false'
  return isWrong ? (element.attr('mask') === 'email' ? 'invalid_syntax' : '') : undefined
}

/** The same as `check`, before the customer has had his turn: nothing shows on the field. */
export const isAcceptable = (field: Field): boolean => problemOf($(field as JQuery)) === undefined

/** Tells whether the field's value is acceptable, and shows it on the field. */
function check(field?: Field | null): boolean {
  const element = $(field as JQuery)
  if (!element.length) return false
  const loading = element.attr('data-input-status') === 'loading'
  if (!loading) clear(element)
  const problem = problemOf(element)
  if (problem !== undefined) {
    set(element, 'error', problem && `<span vimo-lang="emailCheck.results.${problem}"></span>`)
    return false
  }
  if (element.val() && !loading) set(element, 'success')
  return true
}

/** The feedback on single fields. */
export const status: { check: typeof check; clear: typeof clear; set: typeof set } = { check, clear, set }
