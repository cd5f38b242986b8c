import { vimo } from '../vimo'

/** A share in whole percent, cut, not rounded. Binary fractions make 29 of 100 a little less than 29: that is mended first. */
export function wholePercent(part: number, whole: number): number {
  const percent = Number(((part / whole) * 100).toFixed(8))
  return Number.isFinite(percent) ? Math.trunc(percent) : 0
}

/** The share of a daily value as text, for the nutrition facts. */
const dailyValue = (value: number | string, daily: number | string): string =>
  String(wholePercent(Number(value), Number(daily)))

export const numbers = {
  /** A number of bytes with its unit: 1.5 KiB, or 1.5 kB in decimal units. */
  humanSize(bytes: number, decimal = false): string {
    const threshold = decimal ? 1000 : 1024
    if (Math.abs(bytes) < threshold) return `${bytes} B`
    let size = bytes
    let unit = -1
    do {
      size /= threshold
      unit++
    } while (Math.abs(size) >= threshold && unit < 7)
    return `${size.toFixed(1)} ${decimal ? `${'kMGTPEZY'[unit]}B` : `${'KMGTPEZY'[unit]}iB`}`
  },

  /** A number filled with zeros on the left; one with a decimal point gets one more. */
  zeroFill(number: number | string, width: number): string {
    const text = String(number)
    return text.length < width ? text.padStart(width + (text.includes('.') ? 1 : 0), '0') : text
  },
}

const members = { numbers, dailyValue }
type Members = typeof members
Object.assign(vimo.functions, members)

declare module '../vimo' {
  interface Functions extends Members {}
}
