import { sharedLoad } from '../parts'
import { vimo } from '../vimo'

type Library = typeof import('libphonenumber-js/min')

/** The countries of the North American numbering plan, which write and dial their numbers alike. */
const northAmerica = new Set('AG AI AS BB BM BS CA DM DO GD GU JM KN KY LC MP MS PR SX TC TT US VC VG VI'.split(' '))
const northAmerican = /^1?([2-9]\d{2})([2-9]\d{2})(\d{4})$/

/** A number with an extension behind it, as in "514 555-0101 x22". */
const extended = /^(.*(?:\d|\w\W+))(?:x|ext\.?|poste|#)\s*(\d+)\s*$/i

/** A number and its extension, which is no part of what is dialled. */
export function partsOf(number: string): [number: string, extension?: string] {
  const [, own, extension] = extended.exec(number) ?? []
  return own ? [own.trim(), extension] : [number]
}

/** The letters on the keys of a telephone, from "a" on. */
const keys = '22233344455566677778889999'

/** What a telephone dials: "1-800-PIZZA-99" has letters for some digits. An extension can't be dialled along. */
export const dialled = (phone: string): string =>
  partsOf(phone)[0]
    .replace(/[a-z]/gi, (letter) => keys[letter.toLowerCase().charCodeAt(0) - 97]!)
    .replace(/(?!^)\+|[^\d+]/g, '')

let library: Library | undefined

/** Loads the phone-number library, for numbers that are already shown too. */
export const loadPhoneLibrary: () => Promise<void> = sharedLoad(async () => {
  library = await import('libphonenumber-js/min')
  const foreign = document.querySelectorAll('[vimo-lang-phone][vimo-phone-country]')
  for (const element of foreign) vimo.functions.language.parseLocales(element)
})

type CountryCode = import('libphonenumber-js/min').CountryCode

function parse(country: string, number: string): ReturnType<Library['default']> {
  return library?.isSupportedCountry(country) ? library.default(number, country as CountryCode) : undefined
}

export const phones = {
  /**
   * A number as people of the country write it; in North America with the leading 1. Short codes, service codes and
   * what is no full number stay as they are. Other countries' numbers are written once the library has arrived.
   */
  format(country: string, number: string | number): string {
    const text = String(number ?? '')
    if (text.length < 5 || /^[*#]/.test(text)) return text
    if (northAmerica.has(country)) {
      // With its country's code, a number from elsewhere may have as many digits: "+32 2 555 12 12".
      if (/^\s*\+\s*[^\s1]/.test(text)) return text
      const [own, extension] = partsOf(text)
      const [, area, exchange, line] = northAmerican.exec(own.replace(/\D/g, '')) ?? []
      return area ? `1(${area}) ${exchange}-${line}${extension ? ` x${extension}` : ''}` : text
    }
    loadPhoneLibrary()
    return parse(country, text)?.formatNational() ?? text
  },

  /** Whether the digits form a number that people of the country can dial as one of theirs. */
  isValid(country: string, number: string | number): boolean {
    const digits = partsOf(String(number ?? ''))[0].replace(/\D/g, '')
    loadPhoneLibrary()
    if (library) return parse(country, digits)?.isValid() ?? false
    return northAmerica.has(country) ? northAmerican.test(digits) : /^\d{6,15}$/.test(digits)
  },
}

/** A number in its international form, for the Canadian languages. */
export function parsePhone(number: string, language: string = vimo.cfg.language): string {
  if (language !== 'en_CA' && language !== 'fr_CA') return number
  const digits = number.replace(/\D/g, '').replace(/^1/, '')
  return `+1 ${digits.slice(0, 3)} ${digits.slice(3, 6)}-${digits.slice(6, 10)}`
}

vimo.i18n = { phones }

declare module '../vimo' {
  interface Root {
    i18n: { phones: typeof phones }
  }
}
