import type { CartItem } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { sameOrderAs } from '../../../cart/rules/lines'

/**
 * The line of the cart that a button changes, as long as it is there. The rows that it names are those of the moment when
 * the customer came to change it: the line itself may have moved up since.
 */
export function editedLine(button: JQuery): CartItem | undefined {
  const places = [button, button.closest('.modal')]
  const row = (name: string): number =>
    Number(places.map((place) => place.attr(name) || place.attr(`data-${name}`)).find(Boolean)) || 0
  const { customers } = vimo.datas.cart
  const there = customers[row('crow')]?.items?.[row('irow')]
  const held = button.data('line') as CartItem | undefined
  const lines = customers.flatMap(({ items }) => items ?? [])
  if (!held || lines.includes(held)) return held ?? there
  // The order comes from another tab now, with lines of its own.
  return lines.find(sameOrderAs(held)) ?? (there?.id === held.id ? there : undefined)
}
