/*
 * Registers the markup of the refill dialog, which the shared `refillModal` builds; a hidden field
 * keeps the id of the gift card, put in for `{{giftCard}}` at rendering.
 */
import { addTemplates } from '../../../../core/templates'
import { refillModal } from '../../refillTemplate'

const texts = 'account.balanceRefill.modal'
const balanceRefill = {
  modal: (): string =>
    refillModal({
      id: 'balanceRefill',
      icon: 'refresh',
      texts,
      process: `${texts}.process`,
      close: `${texts}.close`,
      hidden: [{ type: 'hidden', name: 'balanceRefill.giftCard', value: '{{giftCard}}' }],
    }),
}
addTemplates('account', { balanceRefill })

declare module '../../../../core/templates' {
  interface AccountTemplates {
    balanceRefill: typeof balanceRefill
  }
}
