import '../../wallet'
import './template'
import { $ } from '../../../../core/dom'
import { atHand, join } from '../../../../core/late'
import { escapeMarkup, textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import type { EventMessage } from '../../../../core/protocol'
import { routed } from '../../../../core/routed'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { account } from '../../account'
import { sendOnce } from '../../charging'
import { bindRefill, canPay, cardChoice, packageChoice } from '../../refill'
import type { RefillStatus } from './protocol'

interface RefillOptions {
  /** The gift card to refill, in place of the customer's account in the point of sale. */
  giftCard?: string
}

const open = dialog({
  markup({ giftCard = '' }: RefillOptions) {
    const { loyalty } = vimo.datas.options
    const packages = loyalty?.usePoints?.refillPackages ?? loyalty?.gateways?.pos?.options?.refillPackages ?? []
    return render('balanceRefillModal', () => template.account.balanceRefill.modal(), {
      giftCard,
      packages: packages.map((one) => packageChoice(one.uid ?? one.id ?? '', one)),
      cards: creditCards().map((card) =>
        cardChoice(card, `${card.label} | ***-${card.number.slice(-4)} ${vimo.datas.user!.cards![card.id]!.issuer}`),
      ),
    })
  },
  bind(element) {
    bindRefill(element, {
      id: 'balanceRefill',
      send: ({ giftCard = '', pkg, card, cvv }, how) =>
        sendOnce('account/balanceRefill/refill', { giftCard, pkg, card, cvv }, how),
      further: '<p class="currentProcessingStatus"></p>',
    })
  },
})

const creditCards = () =>
  atHand(account.cards)
    .getCardsList()
    .filter(({ type }) => type === 'creditcard')

const balanceRefill = {
  /** Sells the customer points, or money on a gift card. Who has no good credit card adds one first. */
  show(options: RefillOptions = {}): void {
    if (canPay(creditCards())) open(options)
    else account.cards.add.modal('creditcard', { onSuccess: () => account.balanceRefill.show(options) })
  },

  /** Sends a request for a merchant's script. The client's own requests are typed: `ask('account/balanceRefill/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    const datas = { module: 'balanceRefill', ...message }
    vimo._emit({ module: 'account', action: 'event', datas, cbackNoRetry: true })
  },

  routeEvent: routed<'account/balanceRefill'>({
    refill(datas) {
      showStatus(datas)
    },
    orderStatusUpdate(datas) {
      showStatus(datas)
    },
  }),

  /** Shows how far a purchase is, in the dialog that it was made in. */
  statusUpdate({ datas }: { datas: RefillStatus }): void {
    const { id, status, answer } = datas
    const line = $('#balanceRefillModal')
      .filter((_, { dataset }) => dataset.id === id)
      .find('.currentProcessingStatus')
    if (!status || !line.length) return
    const invoice = `${textOf('checkout.process.alerts.orderCompleted.resume.invoice')}: <b>${escapeMarkup(answer?.invoice ?? '')}</b>`
    vimo.layout.outContent(
      line,
      status === 'Completed'
        ? `${textOf('checkout.process.alerts.orderConfirmed.title')} ${invoice}`
        : textOf(`account.orders.status.${status}`, escapeMarkup(status)),
    )
  },
}

/** By way of the member, which a merchant may have replaced. */
const showStatus = (datas: RefillStatus): void => account.balanceRefill.statusUpdate({ datas })

join(account, { balanceRefill })

declare module '../../../../core/vimo' {
  interface AccountModules {
    balanceRefill: typeof balanceRefill
  }
}
