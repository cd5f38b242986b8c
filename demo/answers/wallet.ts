/*
 * Answers requests about a customer's stored cards, loyalty and gift cards, prepaid balance and
 * paying devices. The handlers are wrapped by mine and work in place on the account they receive,
 * so a later request sees what an earlier one left there. Refusals are returned as results with a
 * code or message, not thrown. Both refills report progress, wait for the merchant's pace, check
 * the security code, change a balance and leave the pushes about it to a callback given to
 * context.afterwards.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import type { RefillStatus } from '../../www/_modules/account/modules/balanceRefill/protocol'
import type { NewCard, NewCardAnswer } from '../../www/_modules/account/modules/cards/protocol'
import type { PrepaidRefillAnswer } from '../../www/_modules/account/modules/prepaid/protocol'
import type { LoyaltyCard } from '../../www/_modules/account/protocol'
import type { TypedCard } from '../../www/_modules/checkout/protocol'
import { readCardNumber } from '../../www/core/forms/cards'
import type { Answers } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'
import { mineOf } from './mine'

/** A card with this security code is refused. */
const refusedCode = '000'
const activationCode = '1234'

/** Puts a card among those that its customer can pay with. */
export function keepCard({ cards }: Account, { ccnumber = '', alias = '', exp }: TypedCard): void {
  const id = randomUUID()
  // The record keeps the last four digits, but neither the full number nor the security code. Date
  // counts months from 0, so month 5 of 2030 gives 1 June 2030, and a card good through May stays
  // active until then. Month 12 rolls over to January of the next year.
  cards[id] = {
    id,
    label: alias,
    issuer: readCardNumber(ccnumber).name ?? '',
    last4: ccnumber.slice(-4),
    status: new Date(Number(exp?.year), Number(exp?.month)) < new Date() ? 'expired' : 'active',
  }
}

/** The customer's cards, balances and the devices that pay. */
export function walletAnswers(merchant: Merchant): Answers {
  const mine = mineOf(merchant)

  /** Every number is good, but once only, and with the PIN 0000 none is; a gift card brings 25 $ with it. */
  const addCard = mine((account, { pin, group, ...card }: NewCard): NewCardAnswer => {
    const present = Object.values(account.loyaltyCards)
    if (!/^\d{3,}$/.test(card.account)) return { result: 'error', errorCode: 'id_not_found' }
    // Number and provider must both match, so two providers may use the same number. This comes
    // before the PIN, so a known card sent with 0000 gets already_exists.
    if (present.some((one) => one.account === card.account && one.provider === card.provider))
      return { result: 'error', errorCode: 'already_exists' }
    if (pin === '0000') return { result: 'error', errorCode: 'invalid_pin' }
    // The id and balance follow the spread, so they win over fields of those names in the request.
    // The parameters have already split off pin and group, which therefore aren't stored.
    const added: LoyaltyCard = { ...card, id: randomUUID(), balance: card.type === 'giftcard' ? 25 : 0 }
    account.loyaltyCards[added.id] = added
    return { result: 'success', card: added }
  })

  /** Tells how a purchase is processed, as it tells it of an order. */
  const follow = async (id: string, push: (status: RefillStatus) => void): Promise<void> => {
    // Each status waits one pace first: with a pace of 1000 they go out after about 1, 2 and 3
    // seconds.
    for (const status of ['received', 'paymentCaptured', 'Completed']) {
      await pause(merchant.pace)
      push({ id, status, answer: status === 'Completed' ? { invoice: '884-210' } : {} })
    }
  }

  return {
    'account/creditcard.add': mine((account, card) => {
      const { isValid } = readCardNumber(card.ccnumber)
      // The number outranks the code: a bad number sent with 000 is reported against its field,
      // and only a valid one gets the declined text.
      if (!isValid || card.cvv === refusedCode)
        return { result: 'error', datas: isValid ? 'Declined (05)' : { ccnumber: 'invalid' } }
      keepCard(account, card)
      return { result: 'success', cards: account.cards }
    }),
    'account/loyaltyCard.add': addCard,
    'account/giftCard.add': addCard,
    'account/card.remove': mine((account, { id }) => {
      // An id is in one list at most, and deleting an absent key does nothing, so neither list
      // needs a lookup first.
      delete account.cards[id]
      delete account.loyaltyCards[id]
      return undefined
    }),

    'account/prepaid/getBalance': mine((account) => ({ balance: account.balance.toFixed(2) })),
    'account/prepaid/refill': mine(async (account, { pkg, card, cvv }, context): Promise<PrepaidRefillAnswer> => {
      // What the page says that a package costs and brings counts for nothing.
      const packages = merchant.options.prepay?.options?.refillPackages ?? []
      // A package priced 50 with value 55 is matched by the text 50|55. The amount credited later
      // comes from the merchant's package.
      const chosen = packages.find(({ price, value }) => `${price}|${value}` === pkg)
      if (!chosen) return { result: 'error', code: 'unknown_package', field: 'pkg' }
      if (!account.cards[card] && !account.loyaltyCards[card])
        return { result: 'error', code: 'card_declined', field: 'card' }
      const id = randomUUID()
      context.progress({ id, status: 'paymentPreAuthProcessing' })
      await pause(merchant.pace)
      if (cvv === refusedCode) return { result: 'error', code: 'invalid_cvv', field: 'cvv' }
      account.balance += Number(chosen.value)
      context.afterwards(() => context.push('account/prepaid/getBalance', { balance: account.balance }))
      return { result: 'success', authCode: '004211' }
    }),
    'account/prepaid/listDevices': mine(({ devices }) => ({ devices })),
    'account/prepaid/activateDevice': mine(({ devices }, { type, tag, name, actcode }) => {
      if (devices.some(({ id }) => id === tag))
        return { activationResult: { result: 'error', code: 'already_activated' } }
      if (actcode && actcode !== activationCode)
        return { activationResult: { result: 'error', code: 'activation_code_mismatch' } }
      devices.push({ id: tag, type, name })
      return { activationResult: { result: 'success' } }
    }),

    'account/balanceRefill/refill': mine(async (account, { giftCard, pkg, card, cvv }, context) => {
      const { loyalty } = merchant.options
      // The second list counts only when the first is null or undefined; an empty first list still
      // wins.
      const packages = loyalty?.usePoints?.refillPackages ?? loyalty?.gateways?.pos?.options?.refillPackages ?? []
      const chosen = packages.find(({ uid, id }) => (uid ?? id) === pkg)
      const gift = account.loyaltyCards[giftCard]
      // A gift card is optional, but one that is named and not found is refused, or the refill
      // would end up as points.
      if (!chosen || !account.cards[card] || (giftCard && !gift))
        return { result: 'error', message: 'Unknown package or card' }
      const id = randomUUID()
      context.progress({ id, status: 'paymentPreAuthProcessing' })
      await pause(merchant.pace)
      if (cvv === refusedCode) return { result: 'error', message: 'Declined (05)' }
      // Number turns a price held as text into an amount, so the sums below add and don't join
      // strings. A price of 20 adds 20 to a gift card or 200 points.
      const price = Number(chosen.price)
      const own = account.posAccount.tisonnelle!
      if (gift) gift.balance = Number(gift.balance) + price
      // Points are ten to the dollar.
      else own.points = Number(own.points) + 10 * price
      context.afterwards(() => {
        if (gift) context.push('loyalty/balanceUpdate', { id: gift.id, balance: gift.balance })
        else context.push('account/setPOSAccount', account.posAccount)
        // Not awaited, so the callback ends without waiting for the three paces. The id is the one
        // that progress reported.
        void follow(id, (status) => context.push('account/balanceRefill/orderStatusUpdate', status))
      })
      return { result: 'success', authcode: '004212' }
    }),
  }
}
