import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { whenInView } from '../../../../core/ui/inView'
import { vimo } from '../../../../core/vimo'
import type { OrderRecord } from '../../../checkout/protocol'
import './historyTemplate'
import { followOrder } from './order'
import { doubtEmptyList, fetchPage, hasCome, listed, nextPage, renew, takePage } from './records'
import { bindViews, rowsOf } from './view'

/** Milliseconds between two checks whether an outage has made the list outdated. */
const every = 3000

const page = screen({
  title: () => textOf('account.orders.title'),
  elsewhere: () => !isFilled(vimo.datas.user) && '#!/signin',
  isReady() {
    renew('first page', page.redraw)
    return hasCome('first page') && isFilled(vimo.datas.branchs)
  },
  markup() {
    const orders = rowsOf(listed())
    const view = { orders, hasOrders: orders.length > 0, hasMore: nextPage() !== undefined }
    return render('orderHistory', () => template.account.orderHistory.show(), view)
  },
  bind(shown) {
    bindViews(shown)
    awaitEnd(shown)
    const timer = setInterval(() => vimo.socketStatus === 'Connected' && renew('first page', page.redraw), every)
    return () => {
      clearInterval(timer)
      stopWaiting()
    }
  },
})

let stopWaiting = (): void => {}

/** Asks for older orders once the customer sees the last one. */
function awaitEnd(shown: JQuery): void {
  const last = shown.find('tbody tr').last()[0]
  const next = nextPage()
  if (last && next !== undefined) stopWaiting = whenInView(last, () => get({ start: next }))
}

/** Adds older orders below those that show: drawn anew, a long list would hold up the page. */
function addRows(shown: JQuery): void {
  const rows = shown.find('tbody')
  const present = new Set([...rows.children()].map(({ dataset }) => dataset.id))
  const added = { orders: rowsOf(listed().filter(({ id }) => !present.has(id))) }
  const markup = (): string => `{{#orders}}${template.account.orderHistory.row()}{{/orders}}`
  vimo.layout.outContent(rows, render('orderHistoryRows', markup, added), true)
  if (nextPage() === undefined) shown.find('.ordersHistoryLoadingMore').remove()
  awaitEnd(shown)
}

export const list = {
  /** Opens the page of the customer's orders. */
  init(): void {
    doubtEmptyList()
    page()
  },
  /** Draws the orders that have come, if their page is open. */
  display: (): void => page.redraw(),
  /** Takes a page of the list that nobody waits for. */
  processResult({ datas }: { datas: Parameters<typeof takePage>[0] }): void {
    takePage(datas)
    page.redraw()
  },
  /** An order has changed, or is new: the list follows it, and so does its own page. */
  row(_order: string | OrderRecord, _isNew?: number | boolean): void {
    page.redraw()
    followOrder()
  },
}

/** Asks for orders before those that are here, or for the newest ones. */
export async function get({ start, limit }: { start?: number; limit?: number } = {}): Promise<void> {
  // A page of orders that is already on its way is drawn by whoever has asked for it.
  if (!(await fetchPage(start, limit))) return
  const shown = $('#orderHistory')
  if (start && page.isOpen() && shown.find('tbody').length) addRows(shown)
  else page.redraw()
}
