/**
 * A choice of the cart has been made. Setters of older versions and of framing pages store a missing one as the word
 * for it.
 */
export const isChosen = <Value>(value: Value): value is NonNullable<Value> =>
  Boolean(value) && value !== 'null' && value !== 'undefined'
