import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import type { ProductView } from '../../view'

/** A product that has arrived, for the choices that wait for it. */
export interface Filling {
  record: ProductRecord
  view: ProductView
}

/** How the forms on the page take news of products. */
interface Forms {
  fillRow(row: HTMLElement, record: ProductRecord, view: ProductView): void
  receiveRow(target: HTMLElement | JQuery, isFilled: boolean): void
  fillChoices(choices: JQuery, filling: Filling): void
  withdraw(elements: JQuery): void
  tellGone(elements: JQuery): void
  miss(elements: JQuery): void
  markStock(rows: JQuery, isOut: boolean): void
  markChoices(choices: JQuery, units: number | null, isOut: boolean): void
  redraw(form: JQuery): boolean
}

/** Filled by the file of the product form: before it has loaded, no form on the page waits for products. */
export const inForms: Partial<Forms> = {}

/** Pages that show products in a way of their own take news of each here, once their file has loaded. */
export const followers = new Set<(id: string) => void>()
export const follow = (id: string): void => followers.forEach((take) => void take(id))

/** The attributes in which elements carry the id of the product that they show. */
const carriers = ['data-id', 'data-value', 'value', 'data-promo-item']
/**
 * Everything on the page that shows a product. A form may wait for hundreds of them, and the browser finds what has one
 * attribute many times as fast as what has one of several.
 */
export const showing = (id: string): JQuery =>
  carriers.reduce((found, name) => found.add(`[${name}="${CSS.escape(id)}"]`), $<HTMLElement>([]))
/** Takes a product that is known to be none, or not to be had, out of what there is to choose. The cart's own rows stay. */
export const withdraw = (id: string, elements: JQuery = showing(id)): void => inForms.withdraw?.(elements)
