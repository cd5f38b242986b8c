import { vimo } from '../vimo'
import { _chart } from './language/charts'
import { _onChangeSubscribes, bindDropdown, change, clear, defaultLang, onChange } from './language/choice'
import { dateFormat, timeChange } from './language/dates'
import { _elem, parseLocales, uptime } from './language/page'
import { _getFallBacks, getLocale, loadLanguages } from './language/texts'
import { parsePhone } from './phones'

/** Every text that the customer reads, in the current language: looks texts up, renders them, changes language. */
const language = {
  getLocale,
  parseLocales,
  loadLanguages,
  _getFallBacks,

  change,
  clear,
  defaultLang,
  onChange,
  _onChangeSubscribes,
  bindDropdown,

  dateFormat,
  timeChange,
  uptime,
  parsePhone,
  _elem,
  _chart,
}

vimo.functions.language = language

declare module '../vimo' {
  interface Functions {
    language: typeof language
  }
}
