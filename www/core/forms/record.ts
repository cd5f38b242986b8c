import { $, type Target } from '../dom'
import { vimo } from '../vimo'
import { fireChange } from './dom'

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
        fireChange(field)
      })
    return true
  }
  if (typeof value !== 'object' || !value) return false
  for (const key of Object.keys(value).sort())
    fillFromObj((value as Record<string, unknown>)[key], path ? `${path}.${key}` : key)
  return true
}

const unsent = new Set(['submit', 'button', 'reset', 'file', 'image'])
const checkable = new Set(['checkbox', 'radio'])

/** The quick checks come first: large forms are read after each choice. */
const sent = (field: Control): boolean =>
  Boolean(field.name) &&
  !unsent.has(field.type) &&
  (!checkable.has(field.type) || (field as HTMLInputElement).checked) &&
  !field.matches(':disabled')

const valuesOf = (field: Control): unknown[] =>
  field.localName === 'select' ? [$(field).val() ?? ''].flat() : [field.value]

/** Puts the entries "rows[0]", "rows[2]" of a record into a list `rows`, which has a gap where the form has no field. */
function withLists(value: unknown): unknown {
  if (typeof value !== 'object' || !value || Array.isArray(value)) return value
  const record: Record<string, unknown> = {}
  for (const [key, field] of Object.entries(value)) {
    const [, name, position] = (key.endsWith(']') && /^(.+)\[(\d+)\]$/.exec(key)) || []
    if (!name) record[key] = withLists(field)
    else {
      const list = Array.isArray(record[name]) ? record[name] : []
      list[Number(position)] = withLists(field)
      record[name] = list
    }
  }
  return record
}

/**
 * Reads the named fields of a form, or of any other element, into a nested record: "address.city" becomes
 * `{address: {city}}`, "rows[0].name" a list of records, names that end in "[]" lists of values. Of several fields with
 * one name the first counts, or all of them as a list with `all`. Disabled fields are left out, and those within what
 * `without` selects.
 */
export function read(
  form: Target,
  { all = false, without }: { all?: boolean; without?: string } = {},
): Record<string, unknown> {
  const values = new Map<string, unknown[]>()
  const lists = new Set<string>()
  for (const field of $(form as JQuery)
    .find<Control>('input, select, textarea')
    .toArray()) {
    if ((without && field.closest(without)) || !sent(field)) continue
    const name = field.name.replace(/\[\]$/, '')
    if (name !== field.name) lists.add(name)
    const present = values.get(name)
    if (present) present.push(...valuesOf(field))
    else values.set(name, valuesOf(field))
  }
  const record: Record<string, unknown> = {}
  for (const [name, found] of values)
    vimo.functions.pathToObject(record, name, lists.has(name) || (all && found.length > 1) ? found : found[0])
  return withLists(record) as Record<string, unknown>
}
