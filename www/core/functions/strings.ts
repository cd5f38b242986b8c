import { type Late, later } from '../late'
import { vimo } from '../vimo'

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

const strings = {
  decodeHtmlEntity,
  encodeHtmlEntity,
  nl2br,
}
const outside = (): Promise<unknown> => import('./outside')
vimo.functions.strings = later(strings, {
  base64: outside,
  diacriticsMap: outside,
  jsonSyntaxHighlight: outside,
  removeAccents: outside,
})
vimo.functions.replaceAll = replaceAll

declare module '../vimo' {
  interface Functions {
    strings: typeof strings & Late<typeof import('./outside').strings>
    replaceAll: typeof replaceAll
  }
}
