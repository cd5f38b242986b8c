/*
 * Shows the branches already drawn in the results list five at a time. The page count comes from
 * the drawn items, not from the array passed in, so the list must be in the document first. Each
 * click on a link runs the same step as the start: toggle the items, then rebuild the links.
 */
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { attributes } from '../../../../core/markup'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import type { ResultView } from '../../../home/protocol'

const pageSize = 5

/** Parts a long list of branches into pages. */
function paginate({ branchs }: Pick<ResultView, 'branchs'>): void {
  if (vimo.datas.cart.mode !== 'Carryout' || !branchs) return
  const list = $('#resultats')
  const items = list.find('.branchSelectionItem')
  const pages = Math.ceil(items.length / pageSize)
  // Eleven items make three pages; five or fewer, even none, hide the pager and leave the list as
  // it is.
  const pager = list.find('.my-navigation').prop('hidden', pages < 2)
  if (pages < 2) return

  const link = (page: number, label: string | number, name = ''): string =>
    `<a${attributes({ href: '#', role: 'button', 'data-page': String(page), 'vimo-lang-title': name })}>${label}</a>`
  const show = (page: number): void => {
    // Pages count from zero: items 5 to 9 are on page 1, whose link reads 2.
    for (const [index, item] of items.toArray().entries()) toggle($(item), Math.floor(index / pageSize) === page)
    const slot = (name: string, links: string): void => void pager.find(`.simple-pagination-${name}`).html(links)
    slot('previous', page ? link(page - 1, '«', 'genericTerms.previousPage') : '')
    slot('page-numbers', Array.from({ length: pages }, (_, index) => link(index, index + 1)).join(''))
    slot('next', page + 1 < pages ? link(page + 1, '»', 'genericTerms.nextPage') : '')
    pager.find(`.simple-pagination-page-numbers [data-page="${page}"]`).attr('aria-current', 'page')
    vimo.functions.language.parseLocales(pager)
  }
  // Without taking off the former listener, a repeated call would handle each click twice.
  pager.off('.pages').on('click.pages', 'a', (event) => {
    event.preventDefault()
    show(Number(event.currentTarget.dataset.page))
    vimo.scrollTo(list, 200)
  })
  show(0)
}

join(vimo.modules.cart.selectAddress, { paginate })

declare module '../../../../core/vimo' {
  interface SelectAddress {
    paginate: typeof paginate
  }
}
