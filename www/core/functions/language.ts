import { fetchAfterwards } from '../firstScreen'
import { later } from '../late'
import { vimo } from '../vimo'
import { _chart } from './language/charts'
import {
  _onChangeSubscribes,
  bindDropdown,
  change,
  clear,
  defaultLang,
  forgetChoice,
  onChange,
} from './language/choice'
import type { DateTexts } from './language/dates'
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
  forgetChoice,
  defaultLang,
  onChange,
  _onChangeSubscribes,
  bindDropdown,

  uptime,
  parsePhone,
  _elem,
  _chart,
}

// The date library is heavy, and few first screens tell a date.
const dates = (): Promise<unknown> => import('./language/dates')
vimo.functions.language = later(language, {}, dates)
fetchAfterwards(dates)

declare module '../vimo' {
  interface Functions {
    language: typeof language & DateTexts
  }
}
