import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'

type Control = HTMLInputElement | HTMLSelectElement
const method = 'checkout.cc.select'
/** The page fills these fields from the order. */
const ofOrder = ['checkout.mode', 'checkout.duetime']

/** Why the last try to order has come to nothing. What nobody knows of an order is said again by itself. */
export const lastRefusal = (): JQuery => $('#orderProcessingStatus > .alert-danger').not('[data-code="unknown"]')

/**
 * Call it before the page is drawn anew, and what it returns when it is there: nobody types anything twice, or takes a refused order
 * for one that has left.
 */
export function keepTyped(): () => void {
  const fields = (): Control[] => $<Control>('#checkoutPage form :input[name]').toArray()
  const typed = new Map<string, string[]>()
  // Dates of cards that somebody has looked at needn't be looked at again.
  const seen = fields().flatMap(({ dataset, name }) => (dataset.seen ? [name] : []))
  for (const { name, value } of fields()) typed.set(name, [...(typed.get(name) ?? []), value])
  const said = lastRefusal()
    .toArray()
    .map(({ outerHTML }) => outerHTML)
  return () => {
    if (said.length) vimo.layout.outContent('#orderProcessingStatus', said.join(''), true)
    const chosen = typed.get(method)?.[0] ?? ''
    // Choosing the card window would open it, unasked.
    if (chosen && chosen !== 'stripe') write($(`select[name="${method}"]`).get(0) as Control | undefined, chosen)
    const places = new Map<string, number>()
    for (const field of fields()) {
      const place = places.get(field.name) ?? 0
      places.set(field.name, place + 1)
      const value = typed.get(field.name)?.[place]
      if (seen.includes(field.name)) field.dataset.seen = 'true'
      if (value !== undefined && field.name !== method && !ofOrder.includes(field.name)) write(field, value)
    }
  }
}

function write(field: Control | undefined, value: string): void {
  if (!field || field.value === value) return
  $(field as HTMLInputElement)
    .val(value)
    .trigger('input')
    .trigger('change')
}
