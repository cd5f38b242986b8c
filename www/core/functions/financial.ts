import type { Tax } from '../config'
import { isOn } from '../rules/flags'
import { vimo } from '../vimo'
import { pathExists } from './arrays'

/** Amounts are carried as numbers or as the texts that `toFixed` writes. */
export type Amount = number | string

/** An amount as a number; what is no number at all counts as 0. */
function toNumber(amount: unknown): number {
  const number = Number(amount)
  return Number.isFinite(number) ? number : 0
}

/**
 * Rounds an amount to so many decimals, halves toward positive infinity, and writes exactly that many. All money goes
 * through it. The platform's own `toFixed` only writes what is already rounded here: its rounding differs.
 */
export function toFixed(amount: Amount, decimals: number): string {
  const scale = 10 ** decimals
  return (Math.round(toNumber(amount) * scale) / scale).toFixed(decimals)
}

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

/** One tax of an order. */
export interface TaxLine extends Tax {
  /** The rate in per cent, for reading. */
  ratetext: string
  amount: Amount
}

/** The taxes of a region ("CA.QC") on a subtotal, each rounded by itself, and the total with them. */
export function calculateTaxes(subtotal: Amount, region: string): { taxes: TaxLine[]; total: string } {
  const rates = pathExists<Tax[]>(vimo.cfg.taxs, region)
  const base = toNumber(subtotal)
  const taxes = (Array.isArray(rates) ? rates : []).map(({ code, rate }) => ({
    code,
    rate,
    ratetext: `${toFixed(Number(rate) * 100, 3)}%`,
    amount: base > 0 ? toFixed(base * Number(rate), 2) : '0.00',
  }))
  return {
    taxes,
    total: toFixed(
      taxes.reduce((total, { amount }) => total + Number(amount), base),
      2,
    ),
  }
}

vimo.functions.financial = { toFixed, format_number, parseSymbol, calculateTaxes }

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
    financial: typeof import('./financial')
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
