import { asTyped } from '../../core/functions/strings'
import { toNumber } from '../../core/rules/money'
import { listOf, maybe, text, whole } from '../../core/rules/whole'
import type { PrepaidDevice } from './modules/prepaid/protocol'
import type { LoyaltyCard, StoredCard } from './protocol'

/** The name that the customer has given his card or his device. The server writes accents and signs as character references. */
const label = (given: unknown): string => asTyped(text(given))

const readStored = whole<StoredCard>({ id: text, label, issuer: text, last4: text, status: text })
const readLoyalty = whole<LoyaltyCard>({
  id: text,
  type: (type) => (type === 'giftcard' ? type : 'loyalty'),
  provider: text,
  account: text,
  label: maybe(label),
  balance: toNumber,
})

const byIds = <Card extends { id: string }>(cards: Card[]): Record<string, Card> =>
  Object.fromEntries(cards.filter(({ id }) => id).map((card) => [card.id, card]))

/** The customer's stored cards as they are kept, however few there are: those that have expired say so. */
export const readStoredCards = (cards: unknown): Record<string, StoredCard> =>
  byIds(listOf(readStored)(cards).map((card) => ({ ...card, expired: card.status === 'expired' || undefined })))

/** The same of his loyalty and gift cards. */
export const readLoyaltyCards = (cards: unknown): Record<string, LoyaltyCard> => byIds(listOf(readLoyalty)(cards))

/** The devices that may spend the customer's balance. */
export const readDevices = listOf(
  whole<PrepaidDevice>({ id: text, type: (type) => (type === 'NFCDevice' ? type : 'accessCard'), name: label }),
)
