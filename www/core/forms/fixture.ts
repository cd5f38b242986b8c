// What the tests of the form toolkit share: the data sets, and a page to put forms on.
import countries from '../../public/datasets/countries.json'
import languages from '../../public/datasets/locales.json'
import provinces from '../../public/datasets/states_CA.json'
import states from '../../public/datasets/states_US.json'
import { $ } from '../dom'
import { openSite } from '../fixture'
import '../functions/arrays'
import '../functions/objects'
import '../functions/validate'
import '../functions/financial'
import '../functions/phones'
import '../functions/language'
import '../time/microtime'
import '../layout'
import '../ui/widgets'
import '../forms'
import './input'
import { vimo } from '../vimo'
import texts from './locales.json'

/** An empty page in the given language, with the shipped data sets. */
export function openPage(language = 'en_CA'): void {
  openSite({
    cfg: { language, supportedLanguages: { system: ['en_CA', 'fr_CA'] } },
    datas: {
      countries: structuredClone(countries),
      locales: languages,
      states: { CA: provinces.CA, US: states.US },
    },
  })
  vimo.functions.language.loadLanguages(texts)
  document.body.innerHTML = ''
}

/** Puts markup on the page, bound and with its texts. */
export function put(html: string): JQuery {
  vimo.layout.outContent(document.body, html, 1)
  return $(document.body)
}

export const field = (name: string): HTMLInputElement => document.querySelector(`[name="${name}"]`)!

/** Does what a customer's choice does. */
export function choose(name: string, value: string): void {
  field(name).value = value
  field(name).dispatchEvent(new Event('change', { bubbles: true }))
}
