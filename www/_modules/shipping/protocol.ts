/** What is asked about a parcel; what is missing comes from the cart. */
export interface RateQuestion {
  /** Postal code. */
  to?: string
  carrier?: string
}

declare module '../../core/vimo' {
  interface Modules {
    /** Rates of carriers, for shops that send parcels. */
    shipping?: { requestDeliveryFees(question: RateQuestion): void }
  }
}
declare module '../../core/templates' {
  interface TemplateTree {
    shipping?: {
      /** The dialog that asks where a parcel goes. */
      noneToCalculate(): string
    }
  }
}
