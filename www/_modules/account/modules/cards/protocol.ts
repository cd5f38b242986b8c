import type { LoyaltyCard, StoredCard } from '../../protocol'

/** One means of payment of the customer's wallet, of any kind. */
export interface WalletCard {
  id: string
  type: 'creditcard' | LoyaltyCard['type']
  /** Of a loyalty or gift card the locale path of its gateway's name. */
  name: string
  /** The customer's name for it; may be empty. */
  label: string
  /** The brand of a credit card, else the key of the gateway. */
  provider: string
  /** What may be shown of it. */
  number: string
  /** With two decimals; a credit card has none. */
  balance: string | null
  getPoints?: boolean
  pendingActivation?: number
  deletable: 1
  refillable?: boolean
}

/** A credit card to store. */
export interface NewCreditCard extends Record<string, unknown> {
  ccnumber: string
  cvv: string
  /** "05/2030" */
  expiration: string
  exp: { month: string; year: string }
  /** The customer's name for it. */
  alias: string
}
export interface CreditCardAnswer {
  result: string
  /** All stored cards, with the new one. */
  cards?: Record<string, StoredCard>
  /** What the payment service has against it. */
  datas?: unknown
}
/** A loyalty or gift card to add; its number is the `account`. */
export type NewCard = Pick<LoyaltyCard, 'type' | 'provider' | 'account' | 'label'> & { group?: string; pin?: string }
export interface NewCardAnswer {
  result: string
  card?: LoyaltyCard
  /** "id_not_found", "already_exists", "invalid_pin" or "account_disabled". */
  errorCode?: string
}

declare module '../../../../core/records' {
  interface SiteOptions {
    /** Groups of branches that share the balances of their customers. */
    headOffice?: { dataSync?: { groups?: { id: string; name: string }[] } }
  }
}

declare module '../../../../core/protocol' {
  interface FromServer {
    'account/creditcard.add': CreditCardAnswer
    'account/loyaltyCard.add': NewCardAnswer
    'account/giftCard.add': NewCardAnswer
  }
  interface Requests {
    'account/creditcard.add': { datas: NewCreditCard; reply: CreditCardAnswer }
    'account/loyaltyCard.add': { datas: NewCard; reply: NewCardAnswer }
    'account/giftCard.add': { datas: NewCard; reply: NewCardAnswer }
    'account/card.remove': { datas: { id: string; type: string }; reply: undefined }
  }
}
