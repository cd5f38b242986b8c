import { escapeMarkup } from '../markup'
import { type Part, parse } from './parse'

/** The record that a template is filled with; a section has that of its own, and looks into those around it too. */
interface Scope {
  view: unknown
  around?: Scope
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

function shownIn(path: string[], scope: Scope): unknown {
  const value = path.length ? find(path, scope) : scope.view
  return typeof value === 'function' ? value.call(scope.view) : value
}

/** The value in the innermost record that has one, be it empty. */
function find([first = '', ...steps]: string[], scope: Scope): unknown {
  for (let place: Scope | undefined = scope; place; place = place.around) {
    const { view } = place
    if (!isRecord(view) || !(first in view)) continue
    if (!steps.length) return view[first]
    const last = steps.at(-1)!
    const holder = steps.slice(0, -1).reduce((value: unknown, step) => Object(value ?? {})[step], view[first])
    if (holder !== undefined && holder !== null && last in Object(holder)) return Object(holder)[last]
  }
  return undefined
}

/** Fills the parts of a template. */
export function fill(parts: Part[], scope: Scope): string {
  let filled = ''
  for (const part of parts) {
    if (typeof part === 'string') {
      filled += part
      continue
    }
    const value = shownIn(part.path, scope)
    if ('isRaw' in part) {
      const text = String(value ?? '')
      filled += part.isRaw ? text : escapeMarkup(text)
      continue
    }
    const isList = Array.isArray(value)
    if (part.isInverted) filled += !value || (isList && !value.length) ? fill(part.parts, scope) : ''
    else if (isList) for (const view of value) filled += fill(part.parts, { view, around: scope })
    else if (typeof value === 'function')
      filled += value.call(scope.view, part.text, (text: string) => fill(parse(text), scope)) ?? ''
    else if (value) filled += fill(part.parts, value === true ? scope : { view: value, around: scope })
  }
  return filled
}
