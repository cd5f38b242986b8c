import { cleanMarkup } from '../../clean'
import { escapeMarkup } from '../../markup'
import { vimo } from '../../vimo'
import { asTyped } from '../strings'
import { getLocale, isDataPath, type LookupOptions, lacking, lookUp } from './texts'

/** Attributes that name a text, with the attribute that gets it. The tooltip's own text wins. */
const attributeTexts = {
  'vimo-lang-title': 'title',
  'vimo-lang-aria-label': 'aria-label',
  'vimo-lang-data-title': 'data-title',
  'vimo-lang-data-original-title': 'data-original-title',
  'vimo-lang-tooltip': 'data-original-title',
  'vimo-lang-data-content': 'data-content',
}
export const withAttributeTexts: string = Object.keys(attributeTexts)
  .map((name) => `[${name}]`)
  .join()

/** Writes the texts that belong into attributes of the element. */
export function renderAttributes(element: Element, language?: string, options: LookupOptions = {}): void {
  const again = (): void => renderAttributes(element, language, options)
  for (const [source, target] of Object.entries(attributeTexts)) {
    const path = element.getAttribute(source)
    if (!path) continue
    // Popovers show markup, titles and tooltips plain words.
    const isMarkup = target === 'data-content'
    const markup = markupAt(path, language, isMarkup ? { ...options, isHtml: true } : options, again)
    const text = isMarkup ? markup : plainText(markup)
    if (text) writeAttribute(element, target, text)
  }
}

/** The kit takes the title of an element with a tooltip away, and keeps it in two places of its own. */
function writeAttribute(element: Element, name: string, text: string): void {
  const kept = 'data-bs-original-title'
  const former = name === 'title' ? element.getAttribute(kept) : null
  if (former === null) return element.setAttribute(name, text)
  element.setAttribute(kept, text)
  if (element.getAttribute('aria-label') === former) element.setAttribute('aria-label', text)
}

/** Writes the text that the element names, or the one at the given path, into its place. */
export function renderText(element: Element, given?: string, language?: string, options: LookupOptions = {}): void {
  const label = element.getAttribute('vimo-lang-label')
  const path = given || label || element.getAttribute('vimo-lang')
  if (!path) return
  const again = (): void => renderText(element, given, language, options)
  const text = markupAt(path, language, options, again)
  if (!text) return missing(element, path, language, options)
  const whole =
    affix(element, 'vimo-lang-prepend', language, again) +
    text +
    affix(element, 'vimo-lang-append', language, again) +
    stockNote(element, language)
  place(element, fillTokens(element, whole), label !== null)
}

/** Names and labels of products are plain text. Other texts of records may hold markup. */
const plain = /^vimo\.datas\.products\.[^.]+\.(locales\.[^.]+\.name$|extras\.|inclusions\.)/

/** The text at a path as markup that is safe to insert; `again` is called when it can only be had whole later. */
function markupAt(path: string, language: string | undefined, options: LookupOptions, again: () => void): string {
  const text = decode(lookUp(path, language, options, escapeValue))
  if (!isDataPath(path) || !/[<&]/.test(text)) return text
  if (!plain.test(path)) return cleanMarkup(text, again)
  return escapeMarkup(asTyped(text))
}

/** Escapes a value of the site, so that `decode` doesn't take signs in it for escapes. */
const escapeValue = (value: string): string =>
  escapeMarkup(value).replace(/%|u(?=00)/g, (sign) => `&#${sign.charCodeAt(0)};`)

function missing(element: Element, path: string, language: string | undefined, options: LookupOptions): void {
  const fallback = element.getAttribute('vimo-lang-fallback')
  if (fallback && fallback !== path) renderText(element, fallback, language, options)
  else if (!silent.test(path) && !lacking.has(path)) vimo.log('W', `Locale ${path} not found`)
}

/** Paths that may lack a text without a line in the log: records that come and go, and what few merchants write. */
const silent =
  /vimo\.datas\.categories|vimo\.datas\.products|vimo\.modules\.promos|^vimo\.datas\.options\.legal\.footer\.custom$/

/**
 * Some stored texts carry percent escapes, or character escapes that have lost their backslash. "100%bacon" has none: letters
 * behind a share are its next word.
 */
function decode(text: string): string {
  const character = (found: string, long?: string, short?: string): string => {
    const code = long ?? short
    return code ? String.fromCharCode(Number.parseInt(code, 16)) : found
  }
  const plain = text.includes('%') ? text.replace(/\d\s?%[a-f]{2}|%u([\da-f]{4})|%([\da-f]{2})/gi, character) : text
  return plain.includes('u00') ? plain.replace(/\\?u(00[\da-f]{2})/gi, character) : plain
}

/** A text that the markup adds: words of its own, values of the element, texts of the table and amounts of money. */
function affix(element: Element, name: string, language: string | undefined, again: () => void): string {
  const text = element.getAttribute(name)
  if (!text) return ''
  return escapeMarkup(text)
    .replace(/\{\*locale:([\w.%-]+)\*\}/, (_token, path: string) => markupAt(path, language, {}, again))
    .replace(/\{\*price:(-?[\d.]*)\*\}/, (_token, amount: string) =>
      // The amount may not have come yet.
      amount ? vimo.functions.financial.parseSymbol(amount, language) : '…',
    )
}

function stockNote(element: Element, language?: string): string {
  const units = element.getAttribute('vimo-inStock')
  if (units === null) return ''
  const inStock = Number(units) > 0
  const note = getLocale(`products.stock.${inStock ? 'inStock' : 'outOfStock'}`, language)
  return `  (${inStock ? `${Number(units)} ` : ''}${note})`
}

/** Values of the element come from outside: they go in as text. */
function fillTokens(element: Element, markup: string): string {
  if (!markup.includes('__attr:')) return markup
  return markup.replace(/__attr:([a-z\d-]+)__/gi, (token, name: string) =>
    escapeMarkup(element.getAttribute(name) || token),
  )
}

function place(element: Element, markup: string, isLabel: boolean): void {
  if (isLabel) return element.setAttribute('label', fieldText(markup))
  switch (element.localName) {
    case 'input':
    case 'textarea': {
      const { type } = element as HTMLInputElement
      const text = fieldText(markup)
      element.setAttribute(type === 'submit' || type === 'button' ? 'value' : 'placeholder', text)
      const label = element.nextElementSibling
      if (label?.matches('.floatLabel')) label.textContent = text
      break
    }
    case 'option':
      element.textContent = fieldText(markup)
      break
    case 'select':
      break
    default:
      write(element, markup.includes('*') ? markTrade(markup) : markup)
  }
}

function write(element: Element, markup: string): void {
  if (/[<&\n\r]/.test(markup)) element.innerHTML = markup.replace(/\r\n|\n|\r/g, '<br/>')
  else element.textContent = markup
}

const signs: Record<string, string> = { TM: '™', MC: '™', MD: '®', '(R)': '®', '(C)': '©' }
const tradeMark = /\*(TM|MC|MD|\(C\)|\(R\))\*/g

/** Without quotation marks of its own, a mark can't end an attribute in which it stands. */
const markTrade = (markup: string): string =>
  markup.replace(tradeMark, (_mark, name: string) =>
    name.startsWith('(') ? signs[name]! : `<sup class=trademark>${name}</sup>`,
  )

/** Fields show no markup: trademarks become signs, line breaks blanks. */
const fieldText = (markup: string): string =>
  plainText(markup.replace(tradeMark, (_mark, name: string) => signs[name]!)).replace(/\s*\n\s*/g, ' ')

/** The words of a text that may hold markup, for places that show none. */
function plainText(markup: string): string {
  if (!/[<&]/.test(markup)) return markup
  return vimo.functions.strings.decodeHtmlEntity(markup.replace(/<br\s*\/?>/gi, '\n'))
}
