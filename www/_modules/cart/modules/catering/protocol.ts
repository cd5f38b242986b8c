import type { Cart } from '../../../../core/records'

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
  sent: string
}
export interface QuoteAnswer {
  id: string
  status: string
  version?: string
}

declare module '../../../../core/protocol' {
  interface Requests {
    'cart/catering.save': { datas: QuoteRequest; reply: QuoteAnswer }
    'cart/catering.submit': { datas: QuoteRequest; reply: QuoteAnswer }
    'cart/catering.order': { datas: QuoteRequest; reply: QuoteAnswer }
  }
}
