import type { CartCustomer, CartItem } from '../../../core/records'
import { unitsOf } from './stock'

/** The fields in which two lines are equal when they order the same, whatever their quantities. */
const telling = [
  'builder',
  'customized',
  'divisionid',
  'extras',
  'id',
  'inclusions',
  'halfnhalf',
  'itemSummary',
] as const satisfies (keyof CartItem)[]

/** What is written into a line after it was built, or follows from the products that it names. */
const derived = new Set(['code', 'defaultname', 'free', 'multiple', 'name', 'price', 'unitprice', 'webprice'])

/** An extra without a side covers the whole item, like one on "both". */
const isWhole = (name: string, value: unknown): boolean => name === 'side' && (!value || value === 'both')

/** Drops the empty groups at the end, which a favourite doesn't have. */
function withoutRest(value: unknown): unknown {
  if (!Array.isArray(value)) return value
  const last = value.findLastIndex((entry) => !Array.isArray(entry) || entry.length > 0)
  return value.slice(0, last + 1)
}

/** A text that two lines share when they order the same, as far as these fields tell. */
export function keyOf(item: CartItem, fields: readonly (keyof CartItem)[] = telling): string {
  return fields
    .map((field) => {
      // A builder's parts repeat the quantity of their line.
      const isDerived = (name: string): boolean => derived.has(name) || (field === 'builder' && name === 'qty')
      const isLeftOut = (name: string, value: unknown): boolean =>
        isDerived(name) || isWhole(name, value) || (name === 'half' && !value)
      return JSON.stringify(item[field] ?? false, (name, value) =>
        isLeftOut(name, value) ? undefined : withoutRest(value),
      )
    })
    .join('\n')
}

/** The test whether a line is the same order as this one, however many of it. */
export function sameOrderAs(line: CartItem): (other: CartItem | undefined) => boolean {
  const key = keyOf(line)
  return (other) => other?.id === line.id && keyOf(other) === key
}

/** Whether some lines are all among others, with as many of each. */
export const areAmong = (lines: CartItem[], others: CartItem[]): boolean =>
  lines.every((line) => others.filter(sameOrderAs(line)).some(({ qty }) => unitsOf(qty) === unitsOf(line.qty)))

/** The rows at which a line stands now: others may have come or gone. Both are -1 once the line is gone. */
export function placeOf(customers: CartCustomer[], line: CartItem | undefined): [crow: number, irow: number] {
  const crow = customers.findIndex(({ items }) => line && items?.includes(line))
  return [crow, customers[crow]?.items.indexOf(line!) ?? -1]
}

/**
 * An item in place of the line from which it was made. The free product that was chosen for that one stays; so do the parts
 * that its customer has left out, unless the form has asked him about them again (`asksParts`).
 */
export function inPlaceOf(line: CartItem, item: CartItem, asksParts = false): CartItem {
  const { freeWithSelection, itemSummary } = line
  return structuredClone({
    ...item,
    ...(freeWithSelection && { freeWithSelection }),
    ...(itemSummary && !asksParts && { itemSummary }),
  })
}

/** Its extras belong to its quantity: of a box of six, six more would have no flavours. */
const isCombo = ({ customizable }: CartItem): boolean => !!customizable && !!customizable.partyCombo

/** Sets how many there are of a line. The merchant has quoted another number, which would come back with his quotation. */
export function setUnits(line: CartItem, units: number): void {
  line.qty = units
  delete line.quotedqty
}

/**
 * Puts a line among others: onto one of the same order, whose quantity it raises, or behind them. Returns the line that
 * holds it now; the given one when it is new.
 */
export function fileLine(items: CartItem[], line: CartItem): CartItem {
  const same = isCombo(line) ? undefined : items.find(sameOrderAs(line))
  if (!same) {
    items.push(line)
    return line
  }
  setUnits(same, unitsOf(same.qty) + unitsOf(line.qty))
  return same
}
