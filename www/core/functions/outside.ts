// Helpers for scripts from outside, which the client itself does without or needs late.
import { join, type Late } from '../late'
import { forbiddenKey } from '../merge'
import { vimo } from '../vimo'
import { diacriticsMap, remove } from './accents'
import './arrays'
import { decodeHtmlEntity } from './strings'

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
  /** The mean of the numbers with which the list begins; 0 when it begins with none. */
  average(list: readonly unknown[]): number {
    const end = list.findIndex((value) => !isNumeric(value))
    const numbers = (end < 0 ? list : list.slice(0, end)).map(Number)
    return numbers.length ? numbers.reduce((sum, number) => sum + number, 0) / numbers.length : 0
  },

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

export const removeAccents = (text: string): string => remove(text.includes('&') ? decodeHtmlEntity(text) : text)

const token = /("(?:\\u[\da-f]{4}|\\[^u]|[^\\"])*"(?:\s*:)?|\b(?:true|false|null)\b|-?\d+(?:\.\d*)?(?:e[+-]?\d+)?)/gi

function kindOf(found: string): string {
  if (found.startsWith('"')) return found.endsWith(':') ? 'key' : 'string'
  if (found === 'null') return 'null'
  return found === 'true' || found === 'false' ? 'boolean' : 'number'
}

/** JSON as markup, each token in a span whose class names its kind. */
export const jsonSyntaxHighlight = (json: string): string =>
  json
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replace(token, (found) => `<span class="${kindOf(found)}">${found}</span>`)

function percentEscaped(character: string): string {
  const code = character.charCodeAt(0)
  const hex = code.toString(16).toUpperCase()
  return code < 256 ? `%${hex.padStart(2, '0')}` : `%u${hex.padStart(4, '0')}`
}

export const base64 = {
  /** Base64 of the percent-escaped text, so that any text can be encoded. */
  encode: (text: string): string => btoa(text.replace(/[^A-Za-z\d@*_+\-./]/g, percentEscaped)),
}

export const strings = { removeAccents, jsonSyntaxHighlight, base64, diacriticsMap }

type Fields = Record<string, unknown>

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null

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

join(vimo.functions.arrays, arrays)
join(vimo.functions.strings, strings)
join(vimo, { sortObject })

declare module '../vimo' {
  interface Root {
    sortObject: Late<typeof sortObject>
  }
}
