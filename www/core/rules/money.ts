/** Amounts are carried as numbers or as the texts that `toFixed` writes. */
export type Amount = number | string

/** A tax of a region: its rate is a fraction, as text. */
export interface Tax {
  code: string
  rate: string
}

/** One tax of an order. */
export interface TaxLine extends Tax {
  /** The rate in per cent, for reading. */
  ratetext: string
  amount: Amount
}

/** An amount as a number; what is no number at all counts as 0. */
export function toNumber(amount: unknown): number {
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

/** An amount as it can be paid: to the cent. What is no amount counts as 0. */
export const toCents = (amount: unknown): number => Number(toFixed(toNumber(amount), 2))

/** The taxes of a region on a subtotal, each rounded by itself, and the total with them. */
export function calculateTaxes(subtotal: Amount, rates: Tax[] = []): { taxes: TaxLine[]; total: string } {
  const base = toNumber(subtotal)
  const taxes = rates.map(({ code, rate }) => ({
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
