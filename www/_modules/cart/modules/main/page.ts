import { $ } from '../../../../core/dom'
import { byId } from '../../names'

/** Elements of the cart page. */
export const inPage = (selector: string): JQuery => $(`${byId('fullCart')} ${selector}`)

/** Does something at a click, in place of what an earlier call has bound. */
export function onClick(elements: JQuery, act: (element: HTMLElement) => void): void {
  elements.off('click.cart').on('click.cart', (event) => {
    event.preventDefault()
    act(event.currentTarget)
  })
}
