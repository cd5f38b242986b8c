import { isOn } from '../rules/flags'
import { type Amount, type Tax, calculateTaxes as taxesOn, toFixed, toNumber } from '../rules/money'
import { vimo } from '../vimo'
import { pathExists } from './arrays'

/** A number with its digits in groups of three. */
export function format_number(number: Amount, decimals?: number, point = '.', separator = ','): string {
  const value = toNumber(String(number).replace(/[^\d+\-Ee.]/g, ''))
  const places = Math.abs(toNumber(decimals))
  const [whole = '', fraction] = toFixed(value, places).split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, separator)
  return fraction ? grouped + point + fraction : grouped
}

export interface SymbolOptions {
  /** A client record whose site options decide, for texts that are written outside the page. */
  client?: { options?: unknown }
}

const usesPoints = (options: unknown): boolean => isOn(pathExists(options, 'loyalty.usePoints.enabled'))

/** An amount as the customer reads it: with the currency sign of the language, or in points where the site counts so. */
export function parseSymbol(amount: Amount, language?: string | null, options?: SymbolOptions): string {
  if (usesPoints(vimo.datas.options) || usesPoints(options?.client?.options)) {
    const points = Math.trunc(toNumber(amount))
    return `${points} point${points > 1 ? 's' : ''}`
  }
  const money = toFixed(amount, 2)
  return (language || vimo.cfg.language) === 'en_CA' ? `$${money}` : `${money.replace('.', ',')}$`
}

/** The taxes of a region ("CA.QC") on a subtotal, and the total with them. */
export function calculateTaxes(subtotal: Amount, region: string): ReturnType<typeof taxesOn> {
  const rates = pathExists<Tax[]>(vimo.cfg.taxs, region)
  return taxesOn(subtotal, Array.isArray(rates) ? rates : [])
}

export { toFixed }

const financial = { toFixed, format_number, parseSymbol, calculateTaxes }
vimo.functions.financial = financial

for (const { prototype } of [Number, String])
  Object.defineProperty(prototype, 'toFixedNB', {
    configurable: true,
    writable: true,
    value(this: unknown, decimals: number): string {
      return toFixed(Number(this), decimals)
    },
  })

declare module '../vimo' {
  interface Functions {
    financial: typeof financial
  }
}
declare global {
  interface Number {
    /** The amount rounded as all money is, as text. */
    toFixedNB(decimals: number): string
  }
  interface String {
    /** The amount rounded as all money is, as text. */
    toFixedNB(decimals: number): string
  }
}
