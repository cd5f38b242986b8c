import { cleanNames } from '../../../../core/clean'
import { customerNames } from '../../../../core/customer'
import { asTyped } from '../../../../core/functions/strings'
import { textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import { screen } from '../../../../core/page/screen'
import { goBack } from '../../../../core/redirect'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { zoneNote } from '../../../../core/time/clocks'
import { dateLocale, dayjs } from '../../../../core/time/dates'
import { vimo } from '../../../../core/vimo'
import { rowsIn } from '../../../cart/modules/update/amounts'
import { markOrdered } from '../../../cart/modules/update/badges'
import { cart } from '../../../cart/modules/update/pages'
import { amountLines } from '../../../cart/rules/amountLines'
import { chosenService } from '../../../cart/rules/carriers'
import { type CustomerView, shareFee } from '../../../cart/rules/display'
import { customerLines } from '../../../cart/sums'
import type { OrderRecord } from '../../../checkout/protocol'
import { dueMoment } from '../../../checkout/rules/due'
import { readOrder, sumsOf } from '../../../checkout/rules/order'
import { canOrderNow, productAt } from '../../../products/status'
import { isAbsent as isGone } from '../../../products/store'
import { haveCome, namedProducts, whenCome } from '../../../products/waiting'
import { errorOf, modeNamed } from './fcts'
import { orderAt } from './known'
import './orderTemplate'
import { isAbsent, renew, renewOrder, takeOrder } from './records'
import { parseRow, pathOf } from './view'

/** Without a branch and a mode nothing can be had, which says nothing of the products. */
function canBeHad(id: string): boolean {
  if (!productAt(id)) return true
  const { branch, mode } = vimo.datas.cart
  return branch && mode ? canOrderNow(id) : !isGone(id)
}

/** What everybody has ordered, as the cart shows it. What is left in stock today changes nothing of it. */
function customersOf(order: OrderRecord): CustomerView[] {
  const { amounts, products } = order
  const lines = products.flatMap(({ items }) => (items ?? []).filter(Boolean))
  const customers = cart.formatForDisplay(structuredClone(products))
  // What each has to pay holds nothing of a parcel's price.
  if (!chosenService(order)) shareFee(customers, amounts.fees?.Delivery, vimo.datas.options)
  let row = 0
  for (const item of customers.flatMap(({ items }) => items)) {
    item.qty = lines[row++]!.qty
    item.isAvailable = canBeHad(item.id)
  }
  cleanNames(customers.map(({ items }) => items))
  return customers.map((customer, crow) => ({
    ...customer,
    nb: customer.nb ?? crow + 1,
    custList: [],
    // Without a share of his own, it would be that of the cart.
    amountLines: customerLines({ custDelFees: 0, ...customer }),
  }))
}

/** Where the order went. What is missing is empty, or a template would show the order's own field of that name. */
function addressView(address: NonNullable<OrderRecord['address_infos']>): Record<string, string> {
  const fields = ['alias', 'stnumber', 'street', 'apartment', 'city', 'zipcode', 'near', 'note'] as const
  return { ...Object.fromEntries(fields.map((field) => [field, asTyped(address[field])])), tel: address.phone ?? '' }
}

function viewOf(record: OrderRecord): object {
  const { cfg, datas, serverurl } = vimo
  const branch = datas.branchs[record.branchid]
  const due = dueMoment(record, branch)
  const write = (date: string, format: string): string =>
    date && dayjs(date).locale(dateLocale(cfg.language)).format(format)
  const attachments = `${cfg.mobile ? serverurl : ''}/${cfg.site.id}/modules/orders/attachment`
  return {
    ...parseRow(structuredClone(record)),
    amountLines: amountLines(sumsOf(record)),
    mode: modeNamed(record.mode),
    branchname: cfg.site.mode !== 'retail' &&
      branch && {
        ...branch,
        // In its place a template would show that of the customer.
        address: branch.address ?? false,
        tel: vimo.modules.branchs.functions.branchPhone(branch),
      },
    parcel: chosenService(record) ?? false,
    orderdate: write(record.orderdate, datas.user?.dateformat?.replace(':ss', '') || 'LLL'),
    orderError: errorOf(record),
    customer: customerNames(datas.user ?? {}).name,
    address: record.address_infos && addressView(record.address_infos),
    due: !!due && write(due, 'LLL'),
    zone: !!branch && zoneNote(branch),
    remark: asTyped(record.remark),
    notes: (record.memos ?? []).filter(Boolean).map((memo) => asTyped(memo)),
    attachments: (record.attachments ?? []).map(({ id, serial, name }) => ({
      ...{ id, serial, name: asTyped(name) },
      address: `${attachments}/${encodeURIComponent(id)}.pdf`,
    })),
    customers: customersOf(record),
    hasProducts: record.products.length > 0,
  }
}

/** Milliseconds for which a page is covered until its products are there. */
const patience = 8000

/** Without the products nobody can say which of them can still be had. */
function awaitProducts(products: OrderRecord['products']): () => void {
  const ids = namedProducts(products)
  if (haveCome(ids)) return () => {}
  vimo.blockUI({ target: '.oldOrders' })
  return whenCome(ids, page.redraw, { limit: patience, giveUp: () => vimo.unblockUI('.oldOrders') })
}

const page = screen({
  title: (_id: string) => textOf('account.orders.history.view'),
  elsewhere: () => !isFilled(vimo.datas.user) && '#!/signin',
  isReady(id) {
    renewOrder(id, page.redraw)
    return isFilled(vimo.datas.branchs) && (orderAt(id) || isAbsent(id))
  },
  markup(id) {
    const record = orderAt(id)
    if (!record) return template.account.order.none()
    return render('order', () => template.account.order.show(), viewOf(record))
  },
  bind(shown, id) {
    const record = orderAt(id)
    if (!record) return
    shown.on('click', '.goBack', goBack).on('click', '.reorderAddChange', () => {
      vimo.log('I', ['Repeating a previous order.', orderAt(id)])
      vimo.modules.account.orders.reorderAddChange(id, false)
    })
    vimo.log('I', ['Viewing past order:', record])
    const rowOf = rowsIn('.orderDetailsPage')
    for (const [crow, { items }] of record.products.entries())
      for (const [irow, item] of (items ?? []).filter(Boolean).entries()) markOrdered(item, rowOf(crow, irow))
    // The customer mostly goes back to the list.
    const timer = setTimeout(() => renew('first page'), 500)
    const stopWaiting = awaitProducts(record.products)
    return () => {
      clearTimeout(timer)
      stopWaiting()
    }
  },
})

export const followOrder = (): void => page.redraw()
// Its dates are plain texts.
vimo.functions.language.onChange(followOrder)

/** Shows an order: the one that the server has just sent, or one of those that are known. */
export function openOrder(id: string, record?: OrderRecord): void {
  if (record) takeOrder(record)
  if (location.hash !== pathOf(id)) location.hash = pathOf(id)
  else if (record && page.isOpen()) page.redraw()
  else page(id)
}

/** Asks for an order anew and shows it. */
export const byId = (id: string): void => openOrder(id)

/** The customer's latest order as the server has told it; null when he has none. */
let newest: OrderRecord | null | undefined

const latestPage = screen({
  elsewhere() {
    if (!isFilled(vimo.datas.user)) return '#!/signin'
    return newest !== undefined && (newest ? pathOf(newest.id) : '#!/account/orderHistory')
  },
  async load() {
    const answer = await ask('account/orders/getLatest', {})
    if (answer === undefined) throw new Error('no answer')
    takeOrder(answer)
    newest = answer && readOrder(answer)
  },
  markup: () => '',
})

/** Leads to the customer's latest order. */
export function latest(): void {
  newest = undefined
  const hash = pathOf('latest')
  if (location.hash === hash) latestPage()
  else location.hash = hash
}
