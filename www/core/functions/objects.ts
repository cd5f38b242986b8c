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

vimo.functions.pathToObject = pathToObject
vimo.functions.flattenObject = flattenObject

declare module '../vimo' {
  interface Functions {
    pathToObject: typeof pathToObject
    flattenObject: typeof flattenObject
  }
}
