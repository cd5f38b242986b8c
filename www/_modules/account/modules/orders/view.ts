import { $ } from '../../../../core/dom'
import { asTyped } from '../../../../core/functions/strings'
import type { BranchRecord, CustomerRecord } from '../../../../core/records'
import { toFixed } from '../../../../core/rules/money'
import { dayjs } from '../../../../core/time/dates'
import { vimo } from '../../../../core/vimo'
import { numberOf } from '../../../checkout/modules/results/fcts'
import type { OrderRecord } from '../../../checkout/protocol'
import { sumsOf } from '../../../checkout/rules/order'
import type { OrderStage } from '../../../orders/protocol'
import { colourOf } from './fcts'

/** An order as every list and page of orders shows it. */
export interface OrderRow extends Omit<OrderRecord, 'total'> {
  /** Its colour. */
  cls: ReturnType<typeof colourOf>
  user: CustomerRecord | null
  shortid: string
  /** The number that its customer can name: that of the point of sale, once there is one. */
  reference: string
  branchname?: BranchRecord | null
  total: string
  /** Its date and its time. */
  j: string
  h: string
  /** The stage that it has reached since its checkout. */
  extendedStatus: OrderStage | null
}

/** Turns a copy of an order into what is shown of it, in place. */
export function parseRow(record: OrderRecord): OrderRow {
  if (!record.id) return record as unknown as OrderRow
  const { total } = sumsOf(record)
  const write = (format: string): string => (record.orderdate ? dayjs(record.orderdate).format(format) : '')
  return Object.assign(record as object as OrderRow, {
    cls: colourOf(record.orderstatus),
    user: structuredClone(vimo.datas.user),
    shortid: record.id.slice(0, 13),
    reference: numberOf(record.id, record.pos_orderid).join(''),
    branchname: vimo.datas.branchs[record.branchid],
    // What the server hasn't told isn't free.
    total: total === undefined ? '' : toFixed(total, 2),
    j: write('DD-MM-YYYY'),
    h: write('HH:mm'),
    extendedStatus: record.extendedStatuses?.[0] ?? null,
    orderName: asTyped(record.orderName),
  })
}

/** The rows of some orders, made from copies. */
export const rowsOf = (orders: OrderRecord[]): OrderRow[] => structuredClone(orders).map(parseRow)

/** The address of an order's own page. */
export const pathOf = (id: string): string => `#!/account/order/${id}`

/** The buttons of a list that show its orders. Those of the client are links; a merchant's template may have others. */
export function bindViews(list: JQuery): void {
  list.on('click', '.viewOrder:not([href])', ({ currentTarget }) => {
    const { id } = $(currentTarget).closest<HTMLElement>('[data-id]')[0]?.dataset ?? {}
    if (id) location.hash = pathOf(id)
  })
}
