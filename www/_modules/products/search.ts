import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { openPart } from '../../core/parts'
import { type Flag, isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'

const bound = 'data-search-bound'
const searchBox = (): Promise<typeof import('./searchBox')> => import('./searchBox')

/** The search above the products, where the site offers it. It loads when somebody turns to it. */
function bindSearch(): void {
  const boxes = $('.searchProductsTypeAhead')
  const isOffered = isOn(vimo.datas.options.design?.products?.searchEngine?.enabled)
  boxes.toggleClass('hidden', !isOffered)
  if (!isOffered) return
  const unbound = boxes.not(`[${bound}]`).off('.open')
  unbound.on('focusin.open click.open', ({ currentTarget, target, type }: JQuery.TriggeredEvent) => {
    const box = $(currentTarget)
    const button = type === 'click' ? $(target).closest('button') : $()
    const opens = button.length > 0 && !box.hasClass('searchOpen')
    // At once: a phone shows its keyboard for nothing but the tap itself.
    if (opens) box.addClass('searchOpen').find('input').trigger('focus')
    void openPart(searchBox, ({ openSearch }) => {
      if (!box.is(`[${bound}]`)) openSearch(box.off('.open').attr(bound, 'true'))
      if (!opens) button.trigger('click')
    })
  })
}

join(vimo.modules.products, { bindSearch })

declare module '../../core/vimo' {
  interface ProductsModules {
    bindSearch: typeof bindSearch
  }
}
declare module '../../core/records' {
  interface DesignProductsOptions {
    /** Customers can search the menu. */
    searchEngine?: { enabled?: Flag }
  }
}
