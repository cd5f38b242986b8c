/*
 * Reads from the account and loyalty modules, at each call, what the customer can pay with.
 */
import { vimo } from '../../core/vimo'
import type { LoyaltyCardView } from './rules/payment'

interface Wallet {
  cards?: { list(): void }
  prepaid?: { bindBalance(): void; balance?: { get(): number | null; show(): void } }
  balanceRefill?: { show(): void }
}

/** What the customer owns to pay with. */
export const wallet = (): Wallet => vimo.modules.account as Wallet
/**
 * A loyalty module without `userCards` gives an empty list.
 */
export const loyaltyCards = (): LoyaltyCardView[] =>
  (vimo.modules.loyalty as { userCards?(): LoyaltyCardView[] }).userCards?.() ?? []
