import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { categoriesOf, currentMenu } from './view'

/**
 * The name of a category, which follows the customer's language. It comes in with the other texts of the page: the bar
 * reads a title by its " - ", which a name may hold too.
 */
const nameOf = (id: string): string => textOf(`vimo.datas.categories.${currentMenu()}.${id}.locales.%LANG%.name`)

/** The name of the category that another one belongs to. */
function nameAbove(id: string): string {
  const records = categoriesOf()
  const parent = records[id]?.parent
  return parent && parent !== id && records[parent] ? nameOf(parent) : ''
}

/** What a category that has arrived adds to the title of a page. */
export function titleOf(id: string): string {
  if (!categoriesOf()[id]) return ''
  const above = nameAbove(id)
  return above ? `${nameOf(id)} - ${above}` : nameOf(id)
}

/**
 * Titles the page with a category, behind the one that it belongs to; without an id, with all categories. Returns the
 * part that names the category above it. With the flag it does nothing else.
 */
function setTitle(id = '', returnOnly = false): string {
  if (!returnOnly) vimo.modules.system.title.set(titleOf(id) || textOf('categories.title'))
  return nameAbove(id)
}

/** Puts the background of a category in place of the site's. */
function loadBGImage(id: string): void {
  const bg = categoriesOf()[id]?.options?.images?.background
  if (!bg?.id) return
  const elem = $('.bgOverrideContainer')
  const cback = (): void => void $('body').addClass('bgOverride')
  // The one of the former category goes first. By then the customer may have gone on.
  const isFree = (): boolean => !elem.attr('data-fading')
  until(isFree, { every: 100, route: location.hash }, () => vimo.modules.system.loadBGImage({ bg, elem, cback }))
}

const members = { setTitle, loadBGImage }
join(vimo.modules.categories, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface CategoriesModules extends Members {}
}
