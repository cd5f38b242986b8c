import type { CartItem } from '../../../core/records'
import { vimo } from '../../../core/vimo'

/**
 * The line of the cart that a button changes. The rows that it names are those of the moment when the customer came to
 * change it: the line itself may have moved up since, or be gone.
 */
export function editedLine(button: JQuery): CartItem | undefined {
  const places = [button, button.closest('.modal')]
  const row = (name: string): number =>
    Number(places.map((place) => place.attr(name) || place.attr(`data-${name}`)).find(Boolean)) || 0
  const held = button.data('line') as CartItem | undefined
  return held ?? vimo.datas.cart.customers[row('crow')]?.items?.[row('irow')]
}
