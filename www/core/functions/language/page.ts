import { $, type Target } from '../../dom'
import { toggle } from '../../ui/visible'
import { vimo } from '../../vimo'
import { inSlices } from '../../wait'
import { pathExists } from '../arrays'
import type { SymbolOptions } from '../financial'
import { dialled } from '../phones'
import { _chart } from './charts'
import { renderAttributes, renderText, withAttributeTexts } from './elements'
import { getLocale, type LookupOptions } from './texts'

interface RenderOptions extends LookupOptions, SymbolOptions {
  /** The DOM library of a page that is rendered outside a browser. */
  jqry?: JQueryStatic
}

type Write = (element: Element, value: string, language: string | undefined, options: RenderOptions) => void

/** What an attribute with a figure writes into its element. */
const figures: Record<string, Write> = {
  'vimo-lang-price': (element, value, language, options) => {
    const amount = value.startsWith('vimo.') ? pathExists(vimo, value.slice('vimo.'.length)) || 0 : value
    element.textContent = vimo.functions.financial.parseSymbol(amount as number | string, language, options)
  },
  'vimo-lang-phone': (element, value) => {
    element.textContent = vimo.i18n.phones.format(element.getAttribute('vimo-phone-country') || 'CA', value)
    element.closest('a[href^="tel:"]')?.setAttribute('href', `tel:${dialled(value)}`)
  },
  'vimo-time': (element, value, language) => vimo.functions.language.timeChange(element, value, language),
  'vimo-diffTime': (element, value) => writeDuration(element, value),
  'vimo-date': (element, value, language) => vimo.functions.language.dateFormat({ e: element, value }, language),
}

/**
 * Renders every locale attribute on and inside the target in the given or the current language; without a target, or
 * with one that matches nothing, on the whole page.
 */
export function parseLocales(target?: Target | null, language?: string, options: RenderOptions = {}): void {
  if (!language && !vimo.cfg.language)
    return vimo.functions.language.defaultLang(null, () => parseLocales(target, language, options))
  const find = options.jqry ?? $
  const given = find((target ?? []) as JQuery).toArray()
  const roots = given.length ? given : find('body').toArray()
  const body = roots[0]?.ownerDocument.body
  if (!given.length) {
    body?.setAttribute('vimo-lang-rendered', 'false')
    find('.currentLanguage').text(getLocale('system.languages', language))
  }
  const later = given.length || options.jqry ? [] : rows.far()
  for (const row of later) row.setAttribute(isLater, '')
  for (const root of roots) renderTree(root, language, options, later.length > 0)
  inSlices(later, (row) => {
    row.removeAttribute(isLater)
    renderTree(row, language, options)
  })
  if (body?.getAttribute('vimo-lang-rendered') !== 'true') body?.setAttribute('vimo-lang-rendered', 'true')
}

/** Marks a row that has its turn once the customer has seen the rest of the page. */
const isLater = 'data-texts-later'
/** The rows of long lists that are outside the window: the file that finds them comes behind the first screen. */
export const rows: { far: () => Element[] } = { far: () => [] }

/** With `leavesRows`, rows that are marked for later stay as they are. */
function renderTree(root: Element, language: string | undefined, options: RenderOptions, leavesRows = false): void {
  const each = (selector: string, write: (element: Element) => void, self = root.matches(selector)): void => {
    const elements = root.querySelectorAll(selector)
    for (let index = 0; index < elements.length; index++)
      if (!leavesRows || !elements[index]!.closest(`[${isLater}]`)) attempt(write, elements[index]!)
    if (self) attempt(write, root)
  }
  for (const [name, write] of Object.entries(figures))
    each(`[${name}]`, (element) => write(element, element.getAttribute(name)!, language, options))
  each('.input-group[data-input-type="money"]', (group) => placeCurrency(group, language), false)
  // A text path on a select is for its title; its options have texts of their own.
  if (root.hasAttribute('vimo-lang') && root.localName !== 'select')
    attempt((element) => _elem(element, '', language, options), root)
  else {
    each(withAttributeTexts, (element) => renderAttributes(element, language, options), false)
    each('[vimo-lang], [vimo-lang-label]', (element) => renderText(element, '', language, options), false)
  }
  each('[lang-show-if]', (element) => showIfSpoken(element, language), false)
  each('[localized-chart]', (element) => _chart(element, language))
}

/** Renders the texts of the target's own elements, or the one at the given path in their place. */
export function _elem(target: Target, path?: string, language?: string, options?: RenderOptions): void {
  for (const element of $(target as JQuery).toArray()) {
    renderAttributes(element, language, options)
    renderText(element, path, language, options)
  }
}

/** One element that can't be rendered leaves the others alone. */
function attempt(write: (element: Element) => void, element: Element): void {
  try {
    write(element)
  } catch (error) {
    vimo.log('E', error)
  }
}

/** Puts the currency sign of a money field on the side where the language has it. */
function placeCurrency(group: Element, language: string = vimo.cfg.language): void {
  const sign = group.querySelector('.input-group-addon')
  if (!sign) return
  if ((vimo.datas.locales?.[language]?.masks.money.signpos ?? 1) < 0) group.prepend(sign)
  else group.append(sign)
}

function showIfSpoken(element: Element, language: string = vimo.cfg.language): void {
  toggle($(element as HTMLElement), element.getAttribute('lang-show-if') === language)
}

const writeDuration = (element: Element, value: string): void => {
  element.textContent = vimo.functions.time.clockStr(value)
}

/** Writes the durations that the element and those inside it carry. */
export function uptime(target: Target): void {
  const marked = '[data-uptime]'
  const elements = $(target as JQuery)
  for (const element of elements.filter(marked).add(elements.find(marked)).toArray())
    writeDuration(element, element.getAttribute('data-uptime')!)
}
