/*
 * Cuts the body rows of a table into pages and adds a pager. `paginate` wraps the table, marks
 * each row with its page number and builds the links. One `current` index, kept per table, then
 * decides which rows show, and every click goes through `show` to change it.
 */
import { $ } from '../core/dom'
import { vimo } from '../core/vimo'

interface TableSettings {
  /** Body rows per page. */
  rows: number
  /** Called once when the table was split into pages. */
  cback?: () => void
  /** Builders of the markup above and below the table; the page links go into every list of the footer. */
  dom: { header: () => string; footer: () => string }
}

const defaults: TableSettings = {
  rows: 3,
  dom: { header: () => '', footer: () => '<ul class="pagination"></ul>' },
}

/**
 * `link` has to finish the opening `<a` tag itself: it holds any further attributes, then `>` and
 * the text.
 */
const item = (attributes: string, link: string): string =>
  `<li ${attributes}><a class="page-link" href="#" ${link}</a></li>`
const step = (name: string, sign: string): string =>
  item(`class="page-item vimoTables_${name}"`, `vimo-lang-title="genericTerms.${name}Page">${sign}`)

function paginate(table: Element, { rows: perPage, dom, cback }: TableSettings): void {
  const wrapper = $(table).wrap('<div class="vimoTables"></div>').parent()
  wrapper.prepend(`<div class="header">${dom.header()}</div>`)
  const footer = $(`<div class="footer">${dom.footer()}</div>`).appendTo(wrapper)
  // Child selectors keep the rows of a nested table out of the count.
  const rows = $(table).children('tbody').children('tr')
  if (rows.length <= perPage) return

  rows.each((position, row) => row.setAttribute('data-page', String(Math.floor(position / perPage))))
  // Pages count from 0: seven rows at three a page give `ceil(7 / 3) - 1`, so 2 is the last.
  const last = Math.ceil(rows.length / perPage) - 1
  const pages = Array.from({ length: last + 1 }, (_, page) =>
    item(`class="page-item" data-page="${page}"`, `>${page + 1}`),
  )
  const list = footer.find('ul, ol')
  list.append(...pages, step('next', '»')).prepend(step('previous', '«'))

  let current = 0
  const show = (page: number): void => {
    // Clamped, so the step links can pass -1 or `last + 1` and stay on the end page.
    current = Math.min(Math.max(page, 0), last)
    rows.hide().filter(`[data-page="${current}"]`).show()
    list.children().removeClass('active').children('a').removeAttr('aria-current')
    list.children(`[data-page="${current}"]`).addClass('active').children('a').attr('aria-current', 'page')
  }
  list.find('a').on('click', (event) => {
    event.preventDefault()
    event.stopPropagation()
    const chosen = $(event.currentTarget).closest('li')
    if (chosen.hasClass('vimoTables_next')) show(current + 1)
    else if (chosen.hasClass('vimoTables_previous')) show(current - 1)
    else show(Number(chosen.attr('data-page')))
  })
  vimo.functions.language.parseLocales(footer)
  show(0)
  cback?.()
}

$.fn.vimoTables = function (settings = {}) {
  // The merge is shallow: a caller who passes `dom` must bring both `header` and `footer`.
  this.each((_position, table) => paginate(table, { ...defaults, ...settings }))
}

declare global {
  interface JQuery<TElement = HTMLElement> {
    /** Splits the body rows of each table into pages, with a numbered pager below. */
    vimoTables(settings?: Partial<TableSettings>): void
  }
}
