import type { Cart, CartCustomer } from '../../core/records'
import type { TaxLine } from '../../core/rules/money'

/** An order as the server returns and lists it. */
export interface OrderRecord {
  /** Its first 13 characters are the number that customers see. */
  id: string
  orderdate: string
  /** The processing step reached. */
  orderstatus: string
  /** The number given by the point of sale. */
  pos_orderid?: string
  branchid: string
  mode: string
  duedate?: string
  duedatetime?: string
  amounts: {
    subTotal: number
    discounts: number
    fees: { Delivery: number }
    taxes: Pick<TaxLine, 'code' | 'ratetext' | 'amount'>[]
    tip: number
    total: number
  }
  total: number
  payment_media: string
  memos?: string[]
  /** The customers of the order with their items, as in the cart. */
  products: CartCustomer[]
  statuses: { date: string; status: string; code?: string; message?: string; runtime?: number }[]
  extendedStatuses?: { status: string; date: string }[]
  /** The name under which the customer saved it. */
  orderName?: string
  /** The customer's address that it went to. */
  addressid?: string
  address_infos?: Record<string, string | undefined>
  phone?: { number?: string }
  attachments?: { id: string; serial: string; name: string }[]
  /** Where a page of the history goes on: sent back as `start`. */
  time: number
}

/** A step of an order that is being processed. */
export interface OrderStatusEvent {
  id: string
  newStatus: string
  code?: string
  message?: string
  data?: { txnid?: string; authCode?: string; eta?: string; message?: string }
  answer?: { invoice?: string; result?: string; message?: string; itemsUnavailable?: unknown[] }
}

export interface OrderForm {
  checkout?: {
    mode?: string
    duetime?: string
    memos?: string[]
    /** `select` is the payment method. */
    cc?: { select?: string; newcc?: Record<string, string>; existcc?: { cvv?: string } }
    amount?: { tip?: string }
    loyalty?: unknown
    timezoneOffset?: number
  }
  favoriteOrderName?: string
}
export interface OrderSubmission {
  form: OrderForm
  cart: Cart
  isGuest: unknown
  isAnonymous?: boolean
  siteID: string
  /** Id of the order that is edited after a failed payment. */
  id?: string
  sessionLength?: number
  sent?: string
  deviceposition?: unknown
  logHistory?: unknown
}

declare module '../../core/records' {
  interface MenuOptions {
    /** From which amount on a registered customer needs a valid e-mail address. */
    validEmailRequired?: { maxAmnt?: number | string }
  }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** "success", or a refusal with its code. */
    'checkout/submitOrder': {
      sessid?: string
      result: string
      order?: OrderRecord
      code?: string
      products?: string[]
    }
    'checkout/retryPayment': { result: string; id: string }
    'checkout/orderStatusUpdate': OrderStatusEvent
    'orders/extendedStatusUpdate': { orderid: string; status: string; date: string }
  }
  interface Requests {
    'checkout/submitOrder': { datas: OrderSubmission }
    'checkout/checkLastOrder': { datas: Record<string, never>; reply: OrderRecord[] }
    'checkout/retryPayment': { datas: { id: string; form?: OrderForm; method?: string } }
    'checkout/cancelOrder': { datas: { id: string; isAnonymous?: boolean }; reply: undefined }
    'orders/clearOrderName': { datas: { id: string }; reply: undefined }
  }
}
