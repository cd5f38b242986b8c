import { vimo } from '../vimo'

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

vimo.functions.numbers = numbers

declare module '../vimo' {
  interface Functions {
    numbers: typeof numbers
  }
}
