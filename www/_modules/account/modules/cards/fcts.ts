import type { BranchRecord, SiteOptions } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { toFixed } from '../../../../core/rules/money'
import type { LoyaltyCardView } from '../../../loyalty/protocol'
import type { StoredCard } from '../../protocol'
import type { WalletCard } from './protocol'

const accepted = (branch: BranchRecord) => branch.configs?.pos?.invoice?.options

/** Whether a branch takes any card that a wallet can hold. */
export function takesCards(branch: BranchRecord, { loyalty }: SiteOptions): boolean {
  const { creditcards, loyaltyCards } = accepted(branch) ?? {}
  return isOn(creditcards?.enable) || (isOn(loyalty?.enabled) && String(loyaltyCards?.enabled) === '1')
}

/** Whether a branch is a reason to store a credit card: customers can order there, and pay with it. */
export const takesNewCreditCards = (branch: BranchRecord): boolean =>
  isOn(branch.enabled) && !branch.stealth && isOn(accepted(branch)?.creditcards?.enable)

/** The customer's means of payment in one form: his credit cards, then his loyalty and gift cards. */
export function walletOf(creditCards: StoredCard[], loyaltyCards: LoyaltyCardView[]): WalletCard[] {
  return [
    ...creditCards.map(
      ({ id, label, issuer, last4 }): WalletCard => ({
        id,
        type: 'creditcard',
        name: label,
        label,
        provider: issuer.toLowerCase(),
        number: `xxx-${last4}`,
        balance: null,
        deletable: 1,
      }),
    ),
    ...loyaltyCards.map(
      ({ id, type, name, label, provider, account, balance, getPoints, pendingactivation }): WalletCard => ({
        id,
        type,
        name,
        label,
        provider,
        number: String(account).padStart(6, '0'),
        balance: toFixed(balance, 2),
        getPoints,
        pendingActivation: pendingactivation,
        deletable: 1,
        refillable: provider === 'pos',
      }),
    ),
  ]
}
