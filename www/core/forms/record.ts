import { $, type Target } from '../dom'
import { vimo } from '../vimo'
import { changed } from './dom'

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

/**
 * Writes a nested record into the fields of the page by their dotted names: texts only, each followed by a change
 * event. Keys are taken in order, so that a country is chosen before its state and postal code are written.
 */
export function fillFromObj(value: unknown, path = ''): boolean {
  if (typeof value === 'string') {
    $<Control>('input, select, textarea')
      .filter((_, field) => field.name === path)
      .each((_, field) => {
        $(field).val(value)
        changed(field)
      })
    return true
  }
  if (typeof value !== 'object' || !value) return false
  for (const key of Object.keys(value).sort())
    fillFromObj((value as Record<string, unknown>)[key], path ? `${path}.${key}` : key)
  return true
}

const sent = (field: Control): boolean =>
  Boolean(field.name) &&
  !field.matches(':disabled, [type="submit"], [type="button"], [type="reset"], [type="file"], [type="image"]') &&
  (!field.matches('[type="checkbox"], [type="radio"]') || (field as HTMLInputElement).checked)

/**
 * Reads the named fields of a form, or of any other element, into a nested record: "address.city" becomes
 * `{address: {city}}`, names that end in "[]" become lists. Of several fields with one name the first counts, or all of
 * them as a list with `all`. Disabled fields are left out.
 */
export function read(form: Target, { all = false }: { all?: boolean } = {}): Record<string, unknown> {
  const values = new Map<string, unknown[]>()
  const lists = new Set<string>()
  $(form as JQuery)
    .find<Control>('input, select, textarea')
    .filter((_, field) => sent(field))
    .each((_, field) => {
      const name = field.name.replace(/\[\]$/, '')
      if (name !== field.name) lists.add(name)
      values.set(name, [...(values.get(name) ?? []), ...[$(field).val() ?? ''].flat()])
    })
  const record: Record<string, unknown> = {}
  for (const [name, found] of values)
    vimo.functions.pathToObject(record, name, lists.has(name) || (all && found.length > 1) ? found : found[0])
  return record
}
