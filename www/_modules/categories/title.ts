import { cleanMarkup } from '../../core/clean'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { attributes } from '../../core/markup'
import { vimo } from '../../core/vimo'
import { categoriesOf } from './view'

const currentMenu = (): string => vimo.modules.categories._branch(vimo.datas.cart.branch ?? '')

/**
 * Titles the page with a category, behind the one that it belongs to; without an id, with all categories. Returns the
 * part that names the category above it. With the flag it does nothing else.
 */
function setTitle(id?: string, returnOnly = false): string {
  const menu = currentMenu()
  const records = categoriesOf(menu)
  const nameOf = (one: string): string => {
    const path = `vimo.datas.categories.${menu}.${one}.locales.%LANG%.name`
    return `<span${attributes({ 'vimo-lang': path })}>${cleanMarkup(records[one]?.name ?? '')}</span>`
  }
  const parent = records[id ?? '']?.parent
  const above = parent && parent !== id && records[parent] ? nameOf(parent) : ''
  if (!returnOnly) {
    const own = id ? nameOf(id) : '<span vimo-lang="categories.title"></span>'
    vimo.modules.system.title.set(above ? `${own} - ${above}` : own)
  }
  return above
}

/** Puts the background of a category in place of the site's. */
function loadBGImage(id: string): void {
  const bg = categoriesOf(currentMenu())[id]?.options?.images?.background
  if (!bg?.id) return
  const elem = $('.bgOverrideContainer')
  vimo.modules.system.loadBGImage({ bg, elem, cback: () => void $('body').addClass('bgOverride') })
}

const members = { setTitle, loadBGImage }
join(vimo.modules.categories, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface CategoriesModules extends Members {}
}
