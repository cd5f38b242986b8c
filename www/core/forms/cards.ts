import validator from 'card-validator'

/** What the digits of a card's number say of it. */
export interface CardNumber {
  /** "visa", "mastercard", "american-express" …; missing while several brands are possible. */
  brand?: string
  /** The brand as people write it. */
  name?: string
  /** The number has a length of its brand, and its check digit is right. */
  isValid: boolean
}

export function readCardNumber(typed: string): CardNumber {
  const { card, isValid } = validator.number(typed)
  return { brand: card?.type, name: card?.niceType, isValid }
}

const longest = 19

/** The groups in which a number is written, in the mask language: "9999-999999-99999" for one that begins with 34. */
export function numberPattern(typed: string): string {
  const { card } = validator.number(typed)
  const gaps = card?.gaps ?? [4, 8, 12]
  const length = card ? Math.max(...card.lengths) : longest
  return Array.from({ length }, (_, at) => (gaps.includes(at) ? '-9' : '9')).join('')
}
