import { join } from '../../late'
import { dateLocale, dayjs } from '../../time/dates'
import { vimo } from '../../vimo'
import { getLocale } from './texts'

const isFrench = (locale: string): boolean => locale.startsWith('fr')
const localeOf = (language = vimo.cfg.language): string => dateLocale(language)

/**
 * Writes a date, or the current time for "now", into the element: in the pattern that the element or the customer
 * asks for, else as a long date with the time.
 */
function dateFormat({ e: element, value }: { e: Element; value: string }, language?: string): void {
  const locale = localeOf(language)
  const date = dayjs(value === 'now' ? undefined : value).locale(locale)
  if (!date.isValid()) return
  const pattern = element.getAttribute('vimo-date-format') || vimo.datas.user?.dateformat
  if (pattern) element.textContent = date.format(pattern)
  else {
    const day = date.format(isFrench(locale) ? 'dddd, D MMMM YYYY' : 'dddd, MMMM D, YYYY')
    element.textContent = `${day} ${getLocale('system.conjunctions.at', language)} ${date.format('H:mm')}`
  }
}

/** Writes a date and time into the element with its digits as they stand, whatever time zone they are in. */
function timeChange(element: Element, value: string, language?: string): void {
  const locale = localeOf(language)
  const date = dayjs(value.replace(/Z$/, '')).locale(locale)
  if (!date.isValid()) return
  const word = document.createElement('span')
  word.setAttribute('vimo-lang', 'system.conjunctions.at')
  word.textContent = getLocale('system.conjunctions.at', language)
  const day = date.format(isFrench(locale) ? 'dddd, D MMMM, YYYY' : 'dddd, MMMM D, YYYY')
  element.replaceChildren(`${day} `, word, ` ${date.format('H : mm')}`)
}

const texts = { dateFormat, timeChange }
export type DateTexts = typeof texts
join(vimo.functions.language, texts)
