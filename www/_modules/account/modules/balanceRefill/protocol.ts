/** Where the processing of a refill stands, told like an order's status. */
export interface RefillStatus {
  /** Processing id. */
  id: string
  status?: string
  answer?: { invoice?: string }
}
/** How a refill goes on, then how it ended: only the end has a `result`. */
export interface BalanceRefillAnswer {
  /** Processing id. */
  id?: string
  status?: string
  result?: string
  authcode?: string
  authCode?: string
  message?: string
}

declare module '../../../../core/protocol' {
  interface FromServer {
    'account/balanceRefill/refill': RefillStatus
    'account/balanceRefill/orderStatusUpdate': RefillStatus
  }
  interface Requests {
    'account/balanceRefill/refill': {
      datas: {
        /** Id of the gift card to refill; empty for the account in the point of sale. */
        giftCard: string
        /** Id of the package. */
        pkg: string
        /** Id of the stored card that pays. */
        card: string
        cvv: string
      }
      reply: BalanceRefillAnswer
    }
  }
}
