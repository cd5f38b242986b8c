import { $ } from '../dom'
import { toggle } from './visible'

const sizes = 'visible-md visible-sm visible-xs'
const bar = (): JQuery => $('.smallDevicesMenu')

/** Shows, on small windows, for whom the next products are, and what the customer has left to spend. */
export const showSmallMenu = (): void => void toggle(bar().addClass(sizes), true)
export const hideSmallMenu = (): void => void bar().hide().removeClass(sizes)
