import { hasTexts, runsAtOnce } from '../../core/parts'

// The files of the menu's pages: their texts are there from the start.

/** What draws the products of a category, which the customer waits for. */
export const dishes = runsAtOnce(() => import('./dishes'))
/** All that there is to do on these pages, and the way to the others. It follows at once, as its styles do. */
export const menu = hasTexts(() => import('./menu'))
