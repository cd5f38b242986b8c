/** What is asked about a parcel; what is missing comes from the cart. */
export interface RateQuestion {
  /** Postal code. */
  to?: string
  /** Key of the carrier. */
  carrier?: string
  /** One of several parcels, whose rates are added up. */
  bundle?: boolean
  unit?: Unit
}
/** The measures of a parcel as the cart keeps them. */
export interface Unit {
  depth?: number
  height?: number
  width?: number
  weight?: number
}

interface Measures {
  height: number
  /** The depth. */
  length: number
  weight: number
  width: number
}
/** A parcel on its way from one postal code to another. */
export interface Parcel extends Measures {
  from: string
  to: string
}
/** What a carrier takes for one of its services. */
export interface Rate {
  carrier?: string
  price: { base: number }
  service: { name: string }
  /** Whole days. */
  serviceStandard?: { expectedTransitTime?: number }
}
export interface RateAnswer {
  /** The rates are those of one unit. */
  bundle?: boolean
  carrier?: string
  parcel?: Partial<Parcel>
  rates?: Rate[]
  to?: string
}
/** The last rates received. */
export interface ShippingResult extends RateAnswer {
  rates: Rate[]
  result: 'success' | 'failed'
}

declare module '../../core/protocol' {
  interface FromServer {
    'shipping/calculatePrice': RateAnswer
  }
  interface Requests {
    'shipping/calculatePrice': { datas: { bundle: boolean; carrier: string; parcel: Parcel } }
  }
}
