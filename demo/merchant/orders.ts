import type { AddressRecord } from '../../www/_modules/account/protocol'
import type { OrderRecord, TypedCard } from '../../www/_modules/checkout/protocol'
import type { CartItem } from '../../www/core/records'
import { isOn } from '../../www/core/rules/flags'
import { calculateTaxes, toCents } from '../../www/core/rules/money'
import type { Mode } from '../../www/core/vimo'
import taxRates from '../../www/public/datasets/taxes.json' with { type: 'json' }
import type { Account } from './customers'
import { id } from './id'
import { products } from './menu'

/** An order in the server's book, where none is ever left out. */
export interface BookedOrder {
  order: OrderRecord
  /** When its sender built it: the same order comes with the same time. */
  sent?: string
  session: string
  customer?: string
  /** Counts what has set it going; an earlier run ends. */
  run: number
  /** How many times somebody has paid for it. */
  charges: number
  /** The part of it that is paid before it is made: less than 1 for a deposit. */
  part: number
  /** Ids of the promotions that it uses. */
  promos: string[]
  /** The quotation that it was ordered from. */
  quote?: Account['quotes'][string]
  /** The card that pays for it, where its customer wants to keep it. */
  keeps?: TypedCard
}

const byId = new Map(products.map((product) => [product.id, product]))

/** A line of a past order, in the shape of the cart's items. */
function itemOf(product: string, qty: number, mode: Mode, irow: number): CartItem & { total: string } {
  const record = byId.get(product)!
  const unitprice = Number(record.price?.[mode] ?? 0)
  return Object.assign({} as CartItem, {
    id: product,
    qty,
    irow,
    crow: 0,
    name: record.defaultname,
    divisionid: record.divisionid,
    isAvailable: isOn(record.enabled?.enabled),
    builder: false,
    customized: false,
    extras: false,
    inclusions: false,
    halfnhalf: false,
    size: record.infos?.size ?? false,
    taxable: record.taxable,
    basePrice: unitprice,
    unitprice,
    price: unitprice.toFixed(2),
    total: (unitprice * qty).toFixed(2),
  })
}

interface PastOrder {
  key: string
  date: Date
  branch: string
  mode: Mode
  basket: { id: string; qty: number }[]
  status: string
  /** The name under which the customer saved it. */
  name?: string
  address?: AddressRecord
  discount?: number
  memos?: string[]
  attachments?: OrderRecord['attachments']
  /** What its last step has said. */
  failure?: { code: string; message: string }
}

/** An order of the past with its amounts, taxed as in Québec. */
export function orderOf(past: PastOrder): OrderRecord {
  const {
    key,
    date,
    branch,
    mode,
    basket,
    status,
    name,
    address,
    discount = 0,
    memos = [],
    attachments,
    failure,
  } = past
  const items = basket.map((line, row) => itemOf(line.id, line.qty, mode, row))
  const subTotal = toCents(items.reduce((sum, { total }) => sum + Number(total), 0))
  const fees = mode === 'Delivery' ? 2.99 : 0
  const { taxes } = calculateTaxes(subTotal - discount, taxRates.CA.QC)
  const tip = toCents(subTotal * 0.15)
  const total = toCents(subTotal - discount + fees + taxes.reduce((sum, { amount }) => sum + Number(amount), 0))
  const number = id('order', key)
  return {
    id: number,
    orderdate: date.toISOString(),
    orderstatus: status,
    pos_orderid: String(10_000 + (Number.parseInt(number.slice(0, 4), 16) % 9000)),
    branchid: branch,
    mode,
    duedate: 'asap',
    duedatetime: date.toISOString(),
    amounts: { subTotal, discounts: discount, fees: { Delivery: fees }, taxes, tip, total },
    total: toCents(total + tip),
    payment_media: 'creditcard',
    memos,
    products: [{ crow: 0, nb: 1, name: false, items, subtotal: subTotal.toFixed(2), discount, taxlist: taxes, total }],
    statuses: [
      { date: date.toISOString(), status: 'received' },
      { date: new Date(date.getTime() + 90_000).toISOString(), status, ...failure },
    ],
    ...(name && { orderName: name }),
    ...(attachments && { attachments }),
    phone: { number: '5145550142' },
    ...(address && { addressid: address.id, address_infos: { ...address } as Record<string, string> }),
    time: date.getTime(),
  }
}
