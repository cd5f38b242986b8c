import type { BranchRecord, Cart, CustomerRecord, SiteOptions } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toCents, toFixed, toNumber } from '../../../core/rules/money'
import type { StoredCard } from '../../account/protocol'
import { takesTips } from '../../cart/rules/tip'
import type { LoyaltyCardView } from '../../loyalty/protocol'

/** What the ways to pay depend on. */
export interface PaymentFacts {
  options: SiteOptions
  branch?: BranchRecord
  cart: Pick<Cart, 'guestInfos' | 'mode'>
  user: CustomerRecord | null
  loyaltyCards: LoyaltyCardView[]
  /** The prepaid balance as last heard; nothing before the first answer. */
  balance?: number | null
  /** What the customer has at the point of sale, where the site counts in points. */
  points: number
  isAnonymous: boolean
  isKiosk: boolean
  isRetail: boolean
  /** The modes that the device offers at the branch. */
  modes: string[]
}

/** A card on which a payment with a credit card earns points. */
export type RewardCard = Omit<LoyaltyCardView, 'balance'> & { number: string; balance: string }

export interface PaymentModel {
  isAnonymous: boolean
  isKiosk: 0 | 1
  payments_cod: boolean
  payments_cod_cash: boolean
  payments_cod_card: boolean
  payments_cards: boolean
  payments_loyalty: boolean
  payments_points: boolean
  payments_balance: boolean
  payments_paypal: boolean
  payments_stripe: boolean
  userBalance: number | null
  /** Only a loyalty or gift card can pay. */
  loyaltyMandatory: boolean
  /** Only the prepaid balance can pay. */
  balanceMandatory: boolean
  /** The balance has the panel for itself: the merchant names no other way to pay, or there is none. */
  onlyBalance: boolean
  /** The customer is a guest, and only what belongs to an account can pay: a card of its wallet, its points or its balance. */
  needsAccount: boolean
  tipsallowed: boolean
  mode_Carryout: boolean
  mode_Delivery: boolean
  mode_Inhouse: boolean
  userCards: StoredCard[] | false
  userLoyaltyCards: LoyaltyCardView[] | false
  loyalty: { rewards: { enabled: number; cards: RewardCard[] } }
  currentBalance?: { mode: 'points'; amount: number }
  retail: boolean
  modes: { mode: string; selected: string }[]
}

const padded = (account: string): string => String(account).padStart(6, '0')

function rewardCards(cards: LoyaltyCardView[]): RewardCard[] {
  return cards
    .filter(({ type, getPoints }) => type === 'loyalty' && getPoints)
    .map((card) => ({ ...card, number: padded(card.account), balance: toFixed(card.balance, 2) }))
}

/** What a customer may pay with, from the settings of site and branch and from what he owns. */
export function paymentModel(facts: PaymentFacts): PaymentModel {
  const { options, branch, cart, user } = facts
  const { loyalty, payment, prepay } = options
  const accepted = branch?.configs?.pos?.invoice?.options
  const onlyLoyalty = isOn(loyalty?.mandatory)
  const hasStripe = isOn(payment?.stripe?.enabled)
  const hasPrepaid = isOn(prepay?.enabled)
  const limits = (hasPrepaid && prepay?.options?.payments) || undefined
  const overridesAll = isOn(limits?.overrideAll)
  const noCards = overridesAll || isOn(limits?.disableCreditCards)
  const noCash = overridesAll || isOn(limits?.disableCOD)

  // This flag alone is written as "1" or "0".
  const payments_loyalty = isOn(loyalty?.enabled) && String(accepted?.loyaltyCards?.enabled) === '1'
  const onReception = (way?: { enable?: unknown }): boolean => !onlyLoyalty && !noCash && isOn(way?.enable)
  const payments_cod_cash = onReception(accepted?.cod?.cash)
  const payments_cod_card = onReception(accepted?.cod?.card)
  const hasPoints = isOn(loyalty?.usePoints?.enabled)
  const isKnown = !cart.guestInfos
  const userLoyaltyCards = isKnown && !!user?.loyaltyCards && facts.loyaltyCards
  const rewards = rewardCards(userLoyaltyCards || [])
  const payments_cards = !onlyLoyalty && !hasStripe && !noCards && isOn(accepted?.creditcards?.enable)
  const hasPaypal = isOn(payment?.paypal?.enabled)
  const balanceMandatory = !!limits && noCards && noCash
  const hasOthers =
    payments_cards ||
    payments_cod_cash ||
    payments_cod_card ||
    hasPaypal ||
    hasStripe ||
    (payments_loyalty && !!userLoyaltyCards && userLoyaltyCards.length > 0)
  const loyaltyMandatory = payments_loyalty && onlyLoyalty && !hasPrepaid
  const onlyBalance = hasPrepaid && (!limits || balanceMandatory || !hasOthers)
  const onlyPoints = hasPoints && !hasPrepaid && isOn(loyalty?.enabled)
  return {
    isAnonymous: facts.isAnonymous,
    isKiosk: facts.isKiosk ? 1 : 0,
    payments_cod: payments_cod_cash || payments_cod_card,
    payments_cod_cash,
    payments_cod_card,
    payments_cards,
    payments_loyalty,
    payments_points: hasPoints && !hasPrepaid,
    payments_balance: hasPrepaid,
    payments_paypal: hasPaypal,
    payments_stripe: hasStripe,
    userBalance: hasPrepaid ? (facts.balance ?? null) : 0,
    loyaltyMandatory,
    balanceMandatory,
    onlyBalance,
    needsAccount: !isKnown && (loyaltyMandatory || onlyBalance || onlyPoints),
    tipsallowed: takesTips(branch, facts.isRetail),
    mode_Carryout: cart.mode === 'Carryout',
    mode_Delivery: cart.mode === 'Delivery',
    mode_Inhouse: cart.mode === 'Inhouse',
    userCards: !onlyLoyalty && isKnown && !!user?.cards && Object.values(user.cards),
    userLoyaltyCards,
    loyalty: { rewards: { enabled: rewards.length, cards: rewards } },
    ...(onlyPoints && { currentBalance: { mode: 'points' as const, amount: facts.points } }),
    retail: facts.isRetail,
    // The mode of the order always shows.
    modes: [...new Set([...facts.modes, cart.mode ?? []].flat())].map((mode) => ({
      mode,
      selected: mode === cart.mode ? 'selected' : '',
    })),
  }
}

/** A card is good through the last day of its month. */
export const isExpired = (month: unknown, year: unknown, now: Date): boolean =>
  toNumber(year) * 12 + toNumber(month) < now.getFullYear() * 12 + now.getMonth() + 1

/** The card that a way to pay names: "loyalty:" or "giftcard:" and its id. */
export const loyaltyCardIn = (method: string): string | undefined => /^(?:loyalty|giftcard):(.+)$/.exec(method)?.[1]

const storedCard = /^[\da-f-]{36}$/i
/** What a chosen way to pay asks of the customer. */
export type MethodKind = 'none' | 'new' | 'stored' | 'loyalty' | 'other'
export function kindOf(method: string): MethodKind {
  if (!method) return 'none'
  if (method === 'new') return 'new'
  if (loyaltyCardIn(method)) return 'loyalty'
  return storedCard.test(method) ? 'stored' : 'other'
}

/** The merchant takes this way to pay. What only the device can tell isn't judged here. */
export function isTaken(method: string, model: PaymentModel): boolean {
  const kind = kindOf(method)
  if (kind === 'new' || kind === 'stored') return model.payments_cards
  if (kind === 'loyalty') return model.payments_loyalty
  const ways: Record<string, boolean> = {
    cash: model.payments_cod_cash,
    card: model.payments_cod_card,
    balance: model.payments_balance,
    // Where the site counts in points, they are its currency.
    points: !!model.currentBalance,
    stripe: model.payments_stripe,
    paypal: model.payments_paypal,
    TPV: true,
  }
  return Object.hasOwn(ways, method) && ways[method]!
}

const offer = [
  'payments_cards',
  'payments_cod_cash',
  'payments_cod_card',
  'payments_loyalty',
  'payments_points',
  'payments_balance',
  'payments_paypal',
  'payments_stripe',
  'loyaltyMandatory',
  'onlyBalance',
  'needsAccount',
  'tipsallowed',
] as const
/** The merchant's settings leave the same ways to pay. */
export const isSameOffer = (one: PaymentModel, other: PaymentModel): boolean =>
  offer.every((way) => one[way] === other[way])

/** A tip is for whoever pays by card. */
export const isTipped = (method = ''): boolean => ['new', 'stored', 'loyalty'].includes(kindOf(method))

/** Shares of the order that are offered as a tip, in per cent. */
export const tipShares = [10, 15, 18] as const

/** A tip is a share of what was ordered, after promotions and before taxes and fees. */
export const tipOf = ({ subtotal, discount }: Pick<Cart, 'subtotal' | 'discount'>, percent: number): number =>
  toCents((Math.max(0, toNumber(subtotal) - toNumber(discount)) * percent) / 100)

/**
 * A tip as it was typed, in whole cents: "2.50 $", "2,50" or "1 000". Nothing where that can't be read: "5 50" isn't 550. Where
 * cents stand behind a point, "1,000" is a thousand.
 */
export function typedTip(typed: unknown, decimalSign?: string): number | undefined {
  const text = String(typed ?? '')
    .trim()
    .replace(/^\$\s*|\s*\$$/g, '')
  const [, whole = '', sign = ''] = /^([1-9]\d{0,2}([\s.,])\d{3}(?:\2\d{3})*)(?=[.,]|$)/.exec(text) ?? []
  const cents = text.slice(whole.length)
  const isGrouped = !!sign && (!!cents || /\s/.test(sign) || (sign === ',' && decimalSign === '.'))
  const amount = (isGrouped ? whole.replaceAll(sign, '') + cents : text).replace(',', '.')
  return /^(\d+\.?\d*|\.\d+|)$/.test(amount) ? toCents(amount) : undefined
}
