import { forbiddenKey } from '../merge'
import { vimo } from '../vimo'

type Fields = Record<string, unknown>

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null

/**
 * Stores a value at a dotted path, with the records missing on the way, and returns the record. Nothing is stored when
 * the path runs through a text, number or flag, or names a key that reaches into every record of the page.
 */
export function pathToObject<Target extends object>(target: Target, path: string, value: unknown): Target {
  const keys = path.split('.')
  if (keys.some(forbiddenKey)) return target
  const last = keys.pop()!
  let place: unknown = target
  for (const key of keys) {
    if (!isObject(place)) return target
    // A group in which nothing is set may be an empty text.
    if (place[key] === '') place[key] = {}
    place = place[key] ??= {}
  }
  if (isObject(place)) place[last] = value
  return target
}

/** One level of fields from a nested record: the keys on the way joined by the separator. */
export function flattenObject(source: object, separator = '.'): Fields {
  const flat: Fields = {}
  for (const [key, value] of Object.entries(source)) {
    if (value === undefined || forbiddenKey(key)) continue
    if (value instanceof Date) flat[key] = String(value)
    else if (!isObject(value)) flat[key] = value
    else
      for (const [inner, field] of Object.entries(flattenObject(value, separator)))
        flat[key + separator + inner] = field
  }
  return flat
}

const isEmpty = (value: unknown): boolean =>
  value === null || value === undefined || (typeof value === 'object' && Object.keys(value).length === 0)

/** The value with the keys of its records in order and without empty entries; as JSON text when asked. */
export function sortObject(value: unknown, asText: true): string
export function sortObject<Value>(value: Value, asText?: boolean): Value
export function sortObject(value: unknown, asText = false): unknown {
  if (Array.isArray(value)) return value.map((item) => sortObject(item))
  if (!isObject(value)) return value
  const sorted: Fields = {}
  const keys = Object.keys(value).filter((key) => !isEmpty(value[key]) && !forbiddenKey(key))
  for (const key of keys.sort((one, other) => one.toLowerCase().localeCompare(other.toLowerCase())))
    sorted[key] = sortObject(value[key])
  return asText ? JSON.stringify(sorted) : sorted
}

vimo.functions.pathToObject = pathToObject
vimo.functions.flattenObject = flattenObject
vimo.sortObject = sortObject

declare module '../vimo' {
  interface Functions {
    pathToObject: typeof pathToObject
    flattenObject: typeof flattenObject
  }
  interface Root {
    sortObject: typeof sortObject
  }
}
