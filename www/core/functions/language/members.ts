// What hangs on `vimo.functions.language`.
export { parsePhone } from '../phones'
export { _chart } from './charts'
export { _onChangeSubscribes, bindDropdown, change, clear, defaultLang, onChange } from './choice'
export { dateFormat, timeChange } from './dates'
export { _elem, parseLocales, uptime } from './page'
export { _getFallBacks, getLocale, loadLanguages } from './texts'
