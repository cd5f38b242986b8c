import type { Cart } from '../../../../core/records'

/** The quotation that the cart is about. */
export interface CateringQuote {
  /** Given by the server with its first answer. */
  id?: string
  status?: string
  version?: string
  /** "YYYY-MM-DD HH:mm" by the clock of the branch. */
  duedate?: string
  /** Id of one of the customer's addresses, or "SELECT". */
  billingAddress?: string
  /** The same, or "takeout". */
  deliveryAddress?: string
  /** What the customer has written: it travels with his order. */
  remark?: string
  fees?: QuoteFees
  /** What the merchant says to the present status, the latest first. */
  remarks?: { remarks: string }[]
  updated?: string
  /** The dishes as the merchant got them (`contentsKey`). */
  sent?: string
  /** What the merchant has offered: the quotation can be ordered as long as it is that. */
  offer?: QuoteTerms
  /** For a new quotation that was sent and has no id yet: when it was first sent, and which ones were open then. */
  unanswered?: { sent: string; others?: string[] }
}
/** What merchant and customer agree on, to compare. */
export interface QuoteTerms {
  /** With their quantities and quoted prices. */
  dishes: string
  duedate: string
  /** The branch, and where it brings the order. */
  place: string
}
export interface QuoteFees {
  /** Percentage. */
  deposit?: { amount?: number | string }
}
/** A change of a quotation on the server; what is missing stays as it is. */
export interface QuoteChange {
  id: string
  status?: string
  /** What the merchant says to it. */
  remark?: string
  fees?: QuoteFees
  duedate?: string
  /** "error" when the last step failed. */
  result?: string
}
/** A quotation as it was saved. */
export interface SavedQuote extends Pick<CateringQuote, 'fees' | 'remarks' | 'updated'> {
  id: string
  status: string
  /** The whole cart of the quotation. */
  products: Cart
}

/** An open quotation in the list that the server keeps the customer informed of. */
export interface PendingQuote {
  id: string
  /** When it was made. */
  date: string
  duedate: string
  status: string
  remark: string
  branchid: string
}
export interface QuoteRequest {
  /** Absent for a new quotation. */
  id?: string
  /** Without the fields that concern the page only. */
  cart: Cart
  siteID: string
  remark: string
  /** The server makes one quotation of what comes again under the same time. */
  sent: string
}
export interface QuoteAnswer {
  id: string
  status: string
  version?: string
}

declare module '../../../../core/records' {
  interface Cart {
    /** Only while the mode is "Catering". */
    catering?: CateringQuote
  }
}

declare module '../../../../core/protocol' {
  interface FromServer {
    /** The whole list; the server sends it by itself. */
    'cart/catering/getPendingQuotes': PendingQuote[]
    'cart/catering/quoteStatusUpdate': QuoteChange
    'cart/catering/quoteClosed': { id: string }
  }
  interface Requests {
    'cart/catering.save': { datas: QuoteRequest; reply: QuoteAnswer }
    'cart/catering.submit': { datas: QuoteRequest; reply: QuoteAnswer }
    'cart/catering.order': { datas: QuoteRequest; reply: QuoteAnswer }
    'cart/catering/getQuoteDatas': { datas: { id: string; branch: string }; reply: SavedQuote }
  }
}
