import { runsAtOnce } from '../../core/parts'

// The files of the menu's pages: their texts and styles are there from the start.

/** What draws the products of a category, which the customer waits for. */
export const dishes = runsAtOnce(() => import('./dishes'))
/** All that there is to do on these pages. It follows at once. */
export const menu = runsAtOnce(() => import('./menu'))
