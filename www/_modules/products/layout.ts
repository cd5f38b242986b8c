import { $, type Target } from '../../core/dom'
import { getWindowSize } from '../../core/layout'
import { vimo } from '../../core/vimo'

/**
 * The style sheet's own grid and list give products the room that they need. A merchant's style sheet may arrange them in
 * another way: then their sizes are set here.
 */
function isArranged(list: Element | undefined): boolean {
  if (!list || arranged.has(list) || list.closest('.ProductsList_layout_list')) return true
  const answer = getComputedStyle(list).display === 'grid'
  if (answer) arranged.add(list)
  return answer
}
const arranged = new WeakSet<Element>()

/** Gives the products of a row the same height. */
export function equalise(container: JQuery): void {
  const complements = container.find('.productUpsellers')
  const elem = complements.length ? complements.find('li') : container.find('.ProductsList > ul > li')
  if (!isArranged(elem.parent()[0])) vimo.functions.itemsPerLine.getHeight({ elem, flexWidth: true })
}

export const flexbox = {
  /** Sets the widths of the products by that of their list. */
  widths({ container, first }: { container: JQuery; first: JQuery }): void {
    if (isArranged(container[0])) return
    first.css('max-width', '')
    const listWidth = container.innerWidth() || 180
    const itemWidth = first.outerWidth() || 180
    const items = (layout: string): JQuery => $(`.ProductsList_layout_${layout} .ItemContainer`)
    if (layoutMode() === 'gridnoimg') {
      const half = Math.floor(listWidth / 2) - 8
      items('gridnoimg').css('width', half < 380 ? '100%' : half)
    } else if (customerView() === 'grid') items('grid').css('max-width', Math.min(itemWidth, 380))
    else items('list').css({ width: '100%', maxWidth: listWidth })
  },
}

const layoutMode = (): string => vimo.datas.options.design?.products?.layoutMode || 'auto'

/** The view that the customer has chosen, "grid" or "list". */
function customerView(): string {
  const layout = (vimo.datas.cart.layoutopts ??= {})
  return (layout.products ||= 'grid')
}

/** Shows the products in the view of the site, or that of the customer where he may choose. */
export function setLayoutViewType(): void {
  const list = $('#productsPage .ProductsList')
  const isFree = layoutMode() === 'auto'
  const isSmall = isFree && getWindowSize() === 'xs'
  const view = isSmall ? 'list' : isFree ? customerView() : layoutMode()
  list.removeClass(['grid', 'list', 'gridnoimg'].map((name) => `ProductsList_layout_${name}`))
  list.addClass(`ProductsList_layout_${view}`)
  $('#layoutToggle').toggle(!isSmall)
  if (isFree && !isSmall)
    $('.currentView > .fa')
      .first()
      .toggleClass('fa-th', view === 'grid')
      .toggleClass('fa-th-list', view !== 'grid')
}

const sortIcons: Record<string, string> = {
  'name-asc': 'fa-sort-alpha-asc',
  'name-desc': 'fa-sort-alpha-desc',
  'price-asc': 'fa-sort-amount-asc',
  'price-desc': 'fa-sort-amount-desc',
}

/** Shows on the sort button how the products are sorted. */
export function setSortView(): void {
  const sort = vimo.datas.cart.layoutopts?.sortProducts || 'name-asc'
  $('.currentSort > .fa')
    .first()
    .removeClass(Object.values(sortIcons))
    .addClass(sortIcons[sort] ?? '')
}

/** Marks the texts that the style sheet cuts off at the end of their box. */
export function truncateDescriptions(element: Target = '#productsPage'): void {
  $(element as JQuery)
    .find('.ProductName > *, .ProductDescription > p')
    .attr('data-truncated', 'true')
}
