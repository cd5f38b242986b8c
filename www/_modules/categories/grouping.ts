import { join } from '../../core/late'
import type { Flag } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import type { GroupOptions } from './protocol'
import { categoriesOf, currentMenu } from './view'

// How a category shows that offers its products as one choice.

/** What the category says, or else the site. */
function settingOf(id: string, menu: string, read: (options: GroupOptions) => string | undefined): string {
  const site = read(vimo.datas.options.design?.categoryGroupedProducts ?? {})
  const own = read(categoriesOf(menu)[id]?.options?.groupProducts?.options ?? {})
  return (own === 'useSiteDefault' && site ? site : own || site) ?? ''
}

const members = {
  /** "buttons" for buttons; any other answer stands for a drop-down list. */
  pageSelectionMethod: (id: string, menu: string = currentMenu()): string =>
    settingOf(id, menu, ({ displayMode }) => displayMode),

  /** Columns of twelve that a button takes on a size of screen, where they are set. */
  pageSelectionBtnSize: (id: string, size: string, menu: string = currentMenu()): string =>
    settingOf(id, menu, ({ btnSize }) => btnSize?.[size]),
}
export const categories = join(vimo.modules.categories, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface CategoriesModules extends Members {}
}
declare module '../../core/records' {
  interface DesignOptions {
    categoryGroupedProducts?: GroupOptions & {
      /** The banner shows the product that is chosen. */
      useProductImage?: { enabled?: Flag }
    }
  }
}
