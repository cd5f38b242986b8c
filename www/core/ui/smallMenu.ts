import { $ } from '../dom'
import { toggle } from './visible'

const sizes = 'visible-md visible-sm visible-xs'
const bar = (): JQuery => $('.smallDevicesMenu')

/**
 * Shows, on small windows, for whom the next products are, and what the customer has left to spend. A theme without a column
 * beside the content has no other place for it.
 */
export function showSmallMenu(): void {
  bar().not('.inAllWindows').addClass(sizes)
  toggle(bar(), true)
}
export const hideSmallMenu = (): void => void bar().hide().removeClass(sizes)
