import { vimo } from '../vimo'
import { diacriticsMap, remove } from './accents'

export { diacriticsMap }

/** What a text with markup and character references says. Nothing that it names is loaded or run. */
export function decodeHtmlEntity(text: string): string {
  if (!/[&<]/.test(text)) return text
  const inert = document.createElement('template')
  inert.innerHTML = text
  return inert.content.textContent ?? ''
}

/** A text as somebody has typed it, with every "<": the server writes accents and signs as character references. */
export const asTyped = (text = ''): string => text.replace(/&#?\w+;/g, decodeHtmlEntity)

/** The text with its special and foreign characters as numbered references. */
export const encodeHtmlEntity = (text: string): string =>
  text.replace(/[\u00a0-\u9999<>&]/g, (character) => `&#${character.charCodeAt(0)};`)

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

/** Puts a break tag before every line break. */
export const nl2br = (text: string, xhtml = true): string =>
  text.replace(/\r\n|\n\r|\r|\n/g, (lineBreak) => (xhtml ? '<br />' : '<br>') + lineBreak)

/** Replaces every occurrence of a text, taken literally; a replacement text goes in literally too. */
function replaceAll(
  text: string,
  search: string,
  replacement: string | ((match: string) => string),
  ignoreCase = false,
): string {
  const literal = search.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
  const write = typeof replacement === 'string' ? () => replacement : replacement
  return text.replace(new RegExp(literal, ignoreCase ? 'gi' : 'g'), (match) => write(match))
}

function percentEscaped(character: string): string {
  const code = character.charCodeAt(0)
  const hex = code.toString(16).toUpperCase()
  return code < 256 ? `%${hex.padStart(2, '0')}` : `%u${hex.padStart(4, '0')}`
}

export const base64 = {
  /** Base64 of the percent-escaped text, so that any text can be encoded. */
  encode: (text: string): string => btoa(text.replace(/[^A-Za-z\d@*_+\-./]/g, percentEscaped)),
}

const strings = {
  decodeHtmlEntity,
  encodeHtmlEntity,
  removeAccents,
  jsonSyntaxHighlight,
  nl2br,
  base64,
  diacriticsMap,
}
vimo.functions.strings = strings
vimo.functions.replaceAll = replaceAll

declare module '../vimo' {
  interface Functions {
    strings: typeof strings
    replaceAll: typeof replaceAll
  }
}
