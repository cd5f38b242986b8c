import { type Late, later } from '../late'
import { vimo } from '../vimo'

/**
 * Reads a nested field by its dotted path: the value at its end, whatever that is (a stored false, 0, empty text or
 * null too), or false when the start or the path is empty or a step is missing. A leading dot is ignored.
 */
export function pathExists<Value = unknown>(start: unknown, path: string | number): Value | false {
  if (!start || !path) return false
  const keys = String(path).split('.')
  let value: unknown = start
  for (let step = keys.length > 1 && keys[0] === '' ? 1 : 0; step < keys.length; step++) {
    const key = keys[step]!
    if (typeof value !== 'object' || value === null || !Object.hasOwn(value, key)) return false
    if (key === 'length' && Array.isArray(value)) return false
    value = (value as Record<string, unknown>)[key]
    if (value === undefined) return false
  }
  return value as Value
}

export const arrays = {
  pathExists: pathExists as typeof pathExists,

  /** Strips every text of the list, in place. */
  trim(list: string[]): string[] {
    for (const [position, text] of list.entries()) list[position] = text.trim()
    return list
  },

  /** The numbers written in a text, such as the factors of a transform matrix. */
  matrixToArray: (text: string): string[] | null => text.match(/-?[\d.]+/g),

  unique: <Item>(list: readonly Item[]): Item[] => [...new Set(list)],
}

const outside = (): Promise<unknown> => import('./outside')
vimo.functions.arrays = later(arrays, { average: outside, exportToCsv: outside, shuffle: outside })
globalThis.pe = pathExists

declare module '../vimo' {
  interface Functions {
    arrays: typeof arrays & Late<typeof import('./outside').arrays>
  }
}
declare global {
  var pe: typeof pathExists
}
