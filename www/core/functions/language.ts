import { vimo } from '../vimo'
import { _chart } from './language/charts'
import { _onChangeSubscribes, bindDropdown, change, clear, defaultLang, onChange } from './language/choice'
import { dateFormat, timeChange } from './language/dates'
import { _elem, parseLocales, uptime } from './language/page'
import { _getFallBacks, getLocale, loadLanguages } from './language/texts'
import { parsePhone } from './phones'

/** Every text that the customer reads, in the current language: looking texts up, rendering them, changing language. */
const language = {
  getLocale,
  parseLocales,
  _elem,
  _getFallBacks,
  dateFormat,
  timeChange,
  uptime,
  _chart,
  loadLanguages,
  defaultLang,
  change,
  clear,
  bindDropdown,
  onChange,
  parsePhone,
  _onChangeSubscribes,
}

vimo.functions.language = language

declare module '../vimo' {
  interface Functions {
    language: typeof language
  }
}
