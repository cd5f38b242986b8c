import type { LoyaltyCard } from '../account/protocol'
import type { Gateway, LoyaltyCardView } from './protocol'

/** A customer's card as lists show it. `name` is the locale path of what it is called. */
export function viewCard(card: LoyaltyCard, name: string, gateway?: Gateway): LoyaltyCardView {
  const { label, type, pendingactivation = 0 } = card
  return {
    ...structuredClone(card),
    name,
    // Older records hold the word that a missing name once turned into.
    label: label && label !== 'undefined' ? label : '',
    getPoints: type === 'loyalty' && gateway?.getPoints === 1,
    pendingactivation,
  }
}
