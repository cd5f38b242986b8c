import { Maskito, type MaskitoPreprocessor, maskitoChangeEventPlugin, maskitoTransform } from '@maskito/core'

/** Some patterns depend on what stands in the field already. */
type Pattern = string | ((value: string) => string)
interface Bound {
  pattern: Pattern
  engine: Maskito
  calibrate: () => void
}
const bound = new WeakMap<HTMLElement, Bound>()

/** "9" stands for a digit, "A" for a letter, "?" begins the optional tail; every other character is written as it is. */
export const parsePattern = (pattern: string): (string | RegExp)[] =>
  [...pattern.replace('?', '')].map((sign) => ({ 9: /\d/, A: /[a-z]/i })[sign] ?? sign)

/** Whether every letter and digit of a value is still there once the mask has rewritten it. */
function keepsAll(value: string, rewritten: string): boolean {
  const signs = value.match(/[a-z\d]/gi) ?? []
  let found = 0
  for (const sign of rewritten) if (sign === signs[found]) found++
  return found === signs.length
}

/**
 * Whoever writes over the whole value writes its fixed signs anew: the "1" of another telephone number would count as its first
 * digit behind the former "1".
 */
const beginAnew: MaskitoPreprocessor = ({ elementState, data }, action) => {
  const { value, selection } = elementState
  const isWhole = action === 'insert' && selection[0] === 0 && selection[1] === value.length
  return { elementState: isWhole ? { value: '', selection: [0, 0] } : elementState, data }
}

/** The field is held to a pattern, which keeps other characters out. */
export const hasPattern = (field: HTMLElement): boolean => bound.has(field)

/** Holds the field to the pattern, in place of the one it had; without a pattern the field is free again. */
export function setPattern(field: HTMLInputElement, pattern?: Pattern): void {
  const before = bound.get(field)
  if (before?.pattern === pattern) return
  if (before) {
    before.engine.destroy()
    field.removeEventListener('change', before.calibrate)
    bound.delete(field)
  }
  if (!pattern) return
  const mask =
    typeof pattern === 'string' ? parsePattern(pattern) : ({ value }: { value: string }) => parsePattern(pattern(value))
  const options = { mask, preprocessors: [beginAnew], plugins: [maskitoChangeEventPlugin()] }
  // A value written by the page arrives without a key stroke. One that the pattern has no room for stays as it is.
  const calibrate = (): void => {
    const value = maskitoTransform(field.value, options)
    if (value !== field.value && keepsAll(field.value, value)) field.value = value
  }
  calibrate()
  field.addEventListener('change', calibrate)
  bound.set(field, { pattern, engine: new Maskito(field, options), calibrate })
}
