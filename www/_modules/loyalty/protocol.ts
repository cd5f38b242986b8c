import type { Flag } from '../../core/rules/flags'
import type { LoyaltyCard } from '../account/protocol'

/** What those who run loyalty and gift cards can do. */
export interface Gateway {
  /** Its key. */
  provider: string
  /** The site works with it. */
  enabled: boolean
  available: 0 | 1
  /** It runs loyalty cards. */
  loyalty: 0 | 1
  /** Its loyalty cards earn points. */
  getPoints: 0 | 1
  /** It runs gift cards. */
  giftcard: 0 | 1
}

/** A loyalty or gift card as lists show it. */
export interface LoyaltyCardView extends LoyaltyCard {
  /** Locale path of the gateway's name. */
  name: string
  /** The customer's name for it; empty where he has given none. */
  label: string
  getPoints: boolean
  pendingactivation: number
}

/** What a customer can buy for one of his balances. */
export interface RefillPackage {
  uid?: string
  id?: string
  /** May hold markup. */
  name: string
  /** What it costs. */
  price: number | string
}

declare module '../../core/records' {
  interface LoyaltyOptions {
    gateways?: Record<
      string,
      { enabled?: Flag; name?: string | ByLanguage; options?: { refillPackages?: RefillPackage[] } } | undefined
    >
  }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** The new balance of a loyalty or gift card. */
    'loyalty/balanceUpdate': Pick<LoyaltyCard, 'id' | 'balance'>
  }
}
