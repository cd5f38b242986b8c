import { vimo } from '../../vimo'
import { pathExists } from '../arrays'
import { fallbacks } from './preferred'

/** The table of texts: nested keys whose text nodes hold one text per language code, or a text for every language. */
type TextTable = { [key: string]: string | TextTable }

export interface LookupOptions {
  /** Don't try the path with or without ".label" when it has no text. */
  doNotFallback?: boolean
  /** Line breaks become "<br/>". */
  isHtml?: boolean
}

export const host = globalThis as typeof globalThis & {
  locales?: TextTable | ''
  /** The table, as long as it holds no more than the texts of the first screens, in one language. */
  firstTexts?: TextTable
}
/** The paths that were looked up in it without success. */
export const lacking = new Set<string>()

/** Replaces the whole table of texts. */
export function loadLanguages(table: TextTable): void {
  host.locales = table
  host.firstTexts = undefined
}

/** The languages in which a text is looked for, best first; with `all`, the whole table of them. */
export function _getFallBacks(all: true): Record<string, string[]>
export function _getFallBacks(all?: false, language?: string): string[]
export function _getFallBacks(
  all?: boolean,
  language: string = vimo.cfg.language,
): Record<string, string[]> | string[] {
  if (all) return fallbacks
  return Object.hasOwn(fallbacks, language) ? fallbacks[language]! : [language, ...fallbacks.en_CA!].filter(Boolean)
}

/** The path names a record of the server, whose texts come from outside; any other path names a text of the table. */
export const isDataPath = (path: string): boolean => path.startsWith('vimo.') || path.includes('%LANG%')

/**
 * The text at a path in the given or the current language, else in the next best one; the empty text when there is
 * none. Texts may hold markup.
 */
export function getLocale(path: string, language?: string, options: LookupOptions = {}): string {
  return lookUp(path, language, options, (value) => value)
}

/** As `getLocale`; `write` prepares the values of the site that stand within a text. */
export function lookUp(
  path: string,
  language: string | undefined,
  options: LookupOptions,
  write: (value: string) => string,
): string {
  if (typeof path !== 'string') {
    if (path) vimo.log('W', `getLocale path is an object: ${JSON.stringify(path)}`)
    return ''
  }
  let text = find(path, language)
  if (!text && !options.doNotFallback) text = find(relative(path), language)
  if (!text) return ''
  if (text.includes('&amp;')) text = text.replaceAll('&amp;', '&')
  if (text.includes('{{'))
    text = text.replace(/\{\{(name|phone)\}\}/g, (_token, field: 'name' | 'phone') => write(siteValue(field)))
  return options.isHtml ? text.replace(/\r\n|\n|\r/g, '<br/>') : text
}

/** The path that stands in for one without a text: a field's text lies at its own path or at ".label" below it. */
function relative(path: string): string {
  if (path.endsWith('.label')) return path.slice(0, -'.label'.length)
  return isDataPath(path) ? '' : `${path}.label`
}

function siteValue(field: 'name' | 'phone'): string {
  return vimo.datas.siteInfos?.[field] ?? (field === 'name' ? (vimo.cfg.site?.name ?? '') : '')
}

function find(path: string, language?: string): string {
  const source: unknown = isDataPath(path) ? vimo : (host.firstTexts ?? host.locales)
  const steps = path.startsWith('vimo.') || path.startsWith('locales.') ? path.slice(path.indexOf('.') + 1) : path
  const perLanguage = path.includes('%LANG%')
  let value = !perLanguage && pathExists(source, steps)
  for (const code of _getFallBacks(false, language)) {
    if (perLanguage) value = pathExists(source, steps.replaceAll('%LANG%', code))
    const text = textIn(value, code)
    if (text) return text
    if (host.firstTexts && source === host.firstTexts) lacking.add(path)
  }
  return ''
}

function textIn(value: unknown, language: string): string {
  const text = typeof value === 'object' && value !== null ? (value as Record<string, unknown>)[language] : value
  return typeof text === 'string' ? text : typeof text === 'number' ? String(text) : ''
}
