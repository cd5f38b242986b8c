import { icon, textOf } from '../../core/markup'

/** The label of a button that puts something into the cart, and the one with which it says for a moment that it has. */
export const addLabels = (path = 'products.buttons.addtocart', picture = 'plus'): string => /* html */ `
<span class="beforeDone">${icon(picture)} ${textOf(path)}</span>
<span class="afterDone" role="status">${icon('check')} ${textOf('products.buttons.addedtocart')}</span>`

export function sayAdded(button: JQuery): void {
  button.addClass('isDone')
  setTimeout(() => button.removeClass('isDone'), 3000)
}
