import { runsAtOnce } from '../../core/parts'
import { completeStyles } from '../../core/styles'

// The files of the menu's pages: their texts are there from the start.

/** What draws the products of a category, which the customer waits for. */
export const dishes = runsAtOnce(() => import('./dishes'))
/** All that there is to do on these pages, and the way to the others. It follows at once, behind its styles. */
export const menu = runsAtOnce(async () => {
  await completeStyles()
  return import('./menu')
})
