import type { LoyaltyCard } from '../account/protocol'
import type { Gateway, LoyaltyCardView } from './protocol'

/** Locale path under which the site options name a gateway. */
export const gatewayName = (provider: string): string => `vimo.datas.options.loyalty.gateways.${provider}.name`

/** A customer's card as lists show it. */
export function viewCard(card: LoyaltyCard, gateway?: Gateway): LoyaltyCardView {
  const { label, provider, type, pendingactivation = 0 } = card
  return {
    ...structuredClone(card),
    name: gatewayName(provider),
    // Older records hold the word that a missing name once turned into.
    label: label && label !== 'undefined' ? label : '',
    getPoints: type === 'loyalty' && gateway?.getPoints === 1,
    pendingactivation,
  }
}
