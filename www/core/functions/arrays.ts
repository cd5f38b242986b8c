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

const isNumeric = (value: unknown): boolean =>
  typeof value === 'number'
    ? Number.isFinite(value)
    : typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value))

/** One field of a CSV line, quoted when it has to be. */
function csvField(value: unknown): string {
  if (value === null || value === undefined) return ''
  const text = (value instanceof Date ? value.toLocaleString() : String(value)).replaceAll('"', '""')
  return /[",\n]/.test(text) ? `"${text}"` : text
}

export const arrays = {
  pathExists: pathExists as typeof pathExists,

  /** Strips every text of the list, in place. */
  trim(list: string[]): string[] {
    for (const [position, text] of list.entries()) list[position] = text.trim()
    return list
  },

  /** The mean of the numbers with which the list begins; 0 when it begins with none. */
  average(list: readonly unknown[]): number {
    const end = list.findIndex((value) => !isNumeric(value))
    const numbers = (end < 0 ? list : list.slice(0, end)).map(Number)
    return numbers.length ? numbers.reduce((sum, number) => sum + number, 0) / numbers.length : 0
  },

  /** The numbers written in a text, such as the factors of a transform matrix. */
  matrixToArray: (text: string): string[] | null => text.match(/-?[\d.]+/g),

  unique: <Item>(list: readonly Item[]): Item[] => [...new Set(list)],

  /** Shuffles the list in place; every order is equally likely. */
  shuffle<Item>(list: Item[]): Item[] {
    for (let last = list.length - 1; last > 0; last--) {
      const other = Math.floor(Math.random() * (last + 1))
      ;[list[last], list[other]] = [list[other]!, list[last]!]
    }
    return list
  },

  /** Offers rows of fields, or a ready text, as a file. */
  exportToCsv(name: string, rows: string | readonly (readonly unknown[])[]): void {
    const text = typeof rows === 'string' ? rows : rows.map((row) => `${row.map(csvField).join(',')}\n`).join('')
    const link = document.createElement('a')
    link.href = URL.createObjectURL(new Blob([text], { type: 'text/csv;charset=utf-8;' }))
    link.download = name
    link.click()
    setTimeout(URL.revokeObjectURL, 60_000, link.href)
  },
}

vimo.functions.arrays = arrays
globalThis.pe = pathExists

declare module '../vimo' {
  interface Functions {
    arrays: typeof arrays
  }
}
declare global {
  var pe: typeof pathExists
}
