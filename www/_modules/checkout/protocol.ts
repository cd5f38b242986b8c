import type { BranchRecord, Cart, CartCustomer } from '../../core/records'
import type { Flag } from '../../core/rules/flags'
import type { Amount, TaxLine } from '../../core/rules/money'
import type { Sent } from '../../core/rules/whole'
import type { AddressRecord } from '../account/protocol'
import type { SentCart } from '../cart/rules/copy'
import type { OrderStage } from '../orders/protocol'

/** An order as the server returns and lists it. */
export interface OrderRecord
  extends Partial<Pick<Cart, 'inhouse_config' | 'seatingLabel' | 'seatingNumber' | 'shipping'>> {
  /** Its first 13 characters are the number that customers see. */
  id: string
  orderdate: string
  /** The `sent` of the request that has brought it: by that its page knows it again when the answer got lost. */
  sent?: string
  /** The processing step reached. */
  orderstatus: string
  /** The number given by the point of sale. */
  pos_orderid?: string
  branchid: string
  mode: string
  duedate?: string
  duedatetime?: string
  /** The time of day that its customer has chosen, in minutes by the clock of the branch. */
  duetime?: string
  amounts: {
    subTotal?: Amount
    discounts?: Amount
    fees?: { Delivery?: Amount }
    taxes: Pick<TaxLine, 'code' | 'ratetext' | 'amount'>[]
    tip?: Amount
    /** Without the tip. */
    total?: Amount
    /** What has been paid already, its part of the tip included: less than all where the branch asks for a deposit. */
    amntPaid?: Amount
  }
  /** What the customer pays in all. */
  total?: Amount
  payment_media: string
  memos?: string[]
  /** What the customer has written to the quotation that he has ordered. */
  remark?: string
  /** The customers of the order with their items, as in the cart. */
  products: CartCustomer[]
  /** Its steps so far, each as it was told. */
  statuses: ({ date: string; status: string; runtime?: number } & Partial<Omit<OrderStatusEvent, 'id' | 'newStatus'>>)[]
  /** The newest one first. */
  extendedStatuses?: OrderStage[]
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

/** A card as it is typed. Its number and code leave the page's memory with the order. */
export interface TypedCard {
  firstname?: string
  lastname?: string
  address?: string
  city?: string
  zipcode?: string
  country?: string
  state?: string
  ccnumber?: string
  exp?: { month?: string; year?: string }
  cvv?: string
  /** "1" to keep it in the customer's account, under its alias. */
  save?: string
  alias?: string
}

/** The form of the checkout page, by the names of its fields. */
export interface OrderForm {
  checkout?: {
    mode?: string
    /** "asap" or minutes since midnight. */
    duetime?: string
    memos?: string[]
    cc?: {
      /**
       * How the customer pays: "new", the id of a stored card, "loyalty:" and a card's id, "balance", "points", "cash",
       * "card", "stripe", "paypal" or "TPV".
       */
      select?: string
      newcc?: TypedCard
      existcc?: { cvv?: string }
    }
    amount?: { tip?: string }
    /** The loyalty card on which a card payment earns points. */
    loyalty?: { rewards?: { card?: string } }
    /** Minutes of UTC minus the device's time. */
    timezoneOffset?: number
  }
  /** The name under which the customer wants to find the order again. */
  favoriteOrderName?: string
}

/** A guest as a kiosk knows him. */
export interface KioskGuest {
  address?: AddressRecord
  infos?: Cart['guestInfos']
  id?: string
}

/** The cart as it travels with the order. */
export interface SubmittedCart extends SentCart {
  _branchInfos?: BranchRecord
  isKiosk?: boolean
  kioskType?: string
  kioskID?: string
  guest_data?: KioskGuest
}

export interface OrderSubmission {
  form: OrderForm
  cart: SubmittedCart
  isGuest: unknown
  isAnonymous?: boolean
  siteID: string
  /** Id of the order that is edited after a failed payment. */
  id?: string
  /** Seconds since the customer came. */
  sessionLength?: number
  /** The device's clock, ISO 8601. */
  sent?: string
  /** Coordinates, or an empty text. */
  deviceposition?: unknown
  logHistory?: unknown
  guest?: KioskGuest
}

/** What the windows of payment services hand back travels in the cart. */
export type Proofs = Pick<Cart, 'stripePayment' | 'paypalPayment'>

/** The last request that carried an order, without what only the server may know of the card. */
export type SentOrder =
  | { module: 'checkout'; action: 'submitOrder'; datas: OrderSubmission }
  | { module: 'checkout'; action: 'retryPayment'; datas: { id: string; form?: OrderForm; method?: string } }

declare module '../../core/records' {
  interface PrepaySettings {
    /** The ways to pay that are closed to customers with a prepaid balance. */
    payments?: { overrideAll?: Flag; disableCreditCards?: Flag; disableCOD?: Flag }
  }
  interface MenuOptions {
    /** From which amount on a registered customer needs a valid e-mail address. */
    validEmailRequired?: { maxAmnt?: number | string }
  }
}

declare module '../../core/vimo' {
  interface Datas {
    myorder?: SentOrder
  }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** "success", or a refusal with its code. */
    'checkout/submitOrder': {
      sessid?: string
      result: string
      /** Its id, mode and means of payment are sure to be there. */
      order?: Sent<OrderRecord> | null
      code?: string
      products?: string[]
    }
    'checkout/retryPayment': { result: string; id: string }
    /** What the server is doing with an order that it has just got. */
    'checkout/savingOrderStatus': { code: string }
    /** An order's status says so too. */
    'checkout/userCanceled': unknown
    'checkout/orderStatusUpdate': OrderStatusEvent
  }
  interface Requests {
    'checkout/submitOrder': { datas: OrderSubmission }
    'checkout/checkLastOrder': { datas: Record<string, never>; reply: Sent<OrderRecord>[] }
    'checkout/retryPayment': { datas: { id: string; form?: OrderForm; cart?: Proofs; method?: string } }
    'checkout/cancelOrder': { datas: { id: string; isAnonymous?: boolean }; reply: undefined }
  }
}
