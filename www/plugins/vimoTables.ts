import { $ } from '../core/dom'

export interface TableSettings {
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

const pageLink = (text: string | number, attributes: string): string =>
  `<li class="page-item ${attributes}><a class="page-link" href="#">${text}</a></li>`

function paginate(table: Element, settings: TableSettings): void {
  const { rows: perPage, dom, cback } = settings
  const wrapper = $(table).wrap('<div class="vimoTables"></div>').parent()
  wrapper.prepend(`<div class="header">${dom.header()}</div>`)
  const footer = $(`<div class="footer">${dom.footer()}</div>`).appendTo(wrapper)
  const rows = $(table).children('tbody').children('tr')
  if (rows.length <= perPage) return

  const lastPage = Math.ceil(rows.length / perPage) - 1
  const list = footer.find('ul')
  for (let page = 0; page <= lastPage; page++) list.append(pageLink(page + 1, `" data-page="${page}"`))
  rows.each((position, row) => row.setAttribute('data-page', String(Math.floor(position / perPage))))
  list.prepend(pageLink('«', 'vimoTables_previous"')).append(pageLink('»', 'vimoTables_next"'))

  const show = (page: number): void => {
    rows.hide().filter(`[data-page="${page}"]`).show()
    wrapper.find('.active').removeClass('active')
    list.children(`[data-page="${page}"]`).addClass('active')
  }
  footer.find('a').on('click', (event) => {
    event.preventDefault()
    event.stopPropagation()
    const item = $(event.currentTarget).closest('li')
    const current = Number(footer.find('.active').attr('data-page') ?? 0)
    if (item.hasClass('vimoTables_next')) show(Math.min(current + 1, lastPage))
    else if (item.hasClass('vimoTables_previous')) show(Math.max(current - 1, 0))
    else show(Number(item.attr('data-page')))
  })
  show(0)
  cback?.()
}

$.fn.vimoTables = function (settings = {}) {
  this.each((_position, table) => paginate(table, { ...defaults, ...settings }))
}

declare global {
  interface JQuery<TElement = HTMLElement> {
    /** Splits the body rows of each table into pages, with a numbered pager below. */
    vimoTables(settings?: Partial<TableSettings>): void
  }
}
