import { isMarked, secret } from './rules/ownership'
import { vimo } from './vimo'

/** Names of fields whose values never leave the request that needs them. */
const secretName =
  /^(.*pass(word|wd|phrase)?(_fake)?|pwd|ccnumber|card_?number|cvv2?|cvc|cvd|pin|actcode|(cc)?exp(iration)?|.*token|client_?secret|authorization)$/i
const session = /^session_?id$/i
const hidden = '***'

/** A form's fields are named by their path, such as "checkout.cc.newcc.cvv". */
const lastPart = (name: string): string => name.replace(/^.*\./, '')

/** Tells whether a field of this name holds a secret, or belongs to a group that is one, such as "changePass.current". */
export const isSecretName = (name: string): boolean =>
  name.split('.').some((part) => secretName.test(part) || isMarked(part, secret))

/**
 * A copy of a value that may be logged or reported: passwords, card data, payment proofs and tokens are blanked,
 * session ids give their digest. Records that are no plain data (elements, errors, functions) are named, not copied.
 * It never throws, so that everybody can log anything.
 */
export function mask(value: unknown): unknown {
  try {
    return copy(value, new Map())
  } catch {
    return '[unreadable]'
  }
}

function copy(value: unknown, seen: Map<object, unknown>): unknown {
  if (typeof value === 'string') return maskText(value)
  // JSON has no such numbers.
  if (typeof value === 'bigint') return String(value)
  if (typeof value !== 'object' || value === null) return value
  const known = seen.get(value)
  if (known) return known
  if (value instanceof Error) return maskText(value.stack ?? String(value))
  if (value instanceof Date) return new Date(value)
  // A record inside itself is named once, so that every copy can be written as JSON.
  seen.set(value, '[circular]')
  if (Array.isArray(value)) {
    const list = value.map((entry) => copy(entry, seen))
    seen.set(value, list)
    return list
  }
  const prototype = Object.getPrototypeOf(value)
  if (prototype !== null && prototype !== Object.prototype) return `[${prototype.constructor?.name ?? 'object'}]`
  const record: Record<string, unknown> = {}
  for (const [key, entry] of Object.entries(value)) record[key] = maskField(key, entry, seen)
  seen.set(value, record)
  return record
}

function maskField(key: string, value: unknown, seen: Map<object, unknown>): unknown {
  const empty = value === undefined || value === null || value === ''
  if (empty || typeof value === 'boolean') return value
  if (session.test(lastPart(key))) return digest(String(value))
  if (isSecretName(key)) return hidden
  // The number of a loyalty or gift card; a record under the same name is a group of data.
  if (key === 'account' && typeof value !== 'object') return hidden
  return copy(value, seen)
}

/** What may be a card's number: a row of digits, or groups as they stand on a card, whatever is typed between them. */
const numbers = /\d(?:[\s-]?\d){12,}|\d{4}(?:\W{1,3}\d{4}){3}|\d{4}\W{1,3}\d{6}\W{1,3}\d{5}/g

function maskText(text: string): string {
  const id = vimo.vars.sessionID
  let result = id && text.includes(id) ? text.replaceAll(id, digest(id)) : text
  if (result.includes('"'))
    result = result.replace(/"([\w.]+)"\s*:\s*(?:"((?:[^"\\]|\\.)+)"|\d+)/g, (pair, key: string, value = '') =>
      session.test(lastPart(key)) ? `"${key}":"${digest(value)}"` : isSecretName(key) ? `"${key}":"${hidden}"` : pair,
    )
  return result.replace(numbers, (digits) => (holdsCardNumber(digits) ? hidden : digits))
}

/** Before and after the number there may be others, such as its expiry or its code: they go with it. */
function holdsCardNumber(text: string): boolean {
  const digits = text.replace(/\D/g, '')
  for (let start = 0; start <= digits.length - 13; start++)
    if (/[2-6]/.test(digits[start]!))
      for (let length = 13; length <= 19; length++)
        if (start + length <= digits.length && isCardNumber(digits.slice(start, start + length))) return true
  return false
}

function isCardNumber(digits: string): boolean {
  let sum = 0
  for (let at = 0; at < digits.length; at++) {
    const digit = Number(digits[digits.length - 1 - at])
    sum += at % 2 ? (digit > 4 ? digit * 2 - 9 : digit * 2) : digit
  }
  return sum % 10 === 0
}

/** The session as others than the ordering server may know it: whoever has its id can resume it. */
export const shownSession = (id = vimo.vars.sessionID): string => (id ? digest(id) : String(id))

/** A short text that tells session ids apart in logs and can't be turned back into the id. */
export function digest(text: string): string {
  let one = 0xdeadbeef
  let two = 0x41c6ce57
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at)
    one = Math.imul(one ^ code, 2654435761)
    two = Math.imul(two ^ code, 1597334677)
  }
  one = Math.imul(one ^ (one >>> 16), 2246822507) ^ Math.imul(two ^ (two >>> 13), 3266489909)
  return `#${(one >>> 0).toString(16).padStart(8, '0')}`
}
