import './template'
import { forVisitor } from '../../../../core/customer'
import { atHand } from '../../../../core/late'
import { dialog } from '../../../../core/page/dialog'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { account } from '../../account'
import { sendOnce } from '../../charging'
import { bindRefill, canPay, cardChoice, packageChoice } from '../../refill'

const open = dialog({
  markup: () =>
    render('refillModal', () => template.account.prepaid.refill.modal(), {
      packages: (vimo.datas.options.prepay?.options?.refillPackages ?? []).map((one) =>
        packageChoice(`${one.price}|${one.value}`, one),
      ),
      cards: atHand(account.cards)
        .getCardsList()
        .map((card) => cardChoice(card, [card.label, `${card.number} ${card.provider}`].filter(Boolean).join(' | '))),
    }),
  bind(element) {
    const { balance } = account.prepaid
    bindRefill(element, {
      id: 'prepaidRefill',
      send({ pkg, card, cvv }, how) {
        const datas = position().then((deviceposition) => ({ pkg, card, cvv, deviceposition }))
        return sendOnce('account/prepaid/refill', datas, how)
      },
      lost: () => void balance.getFromDB(),
    })
  },
})

/** Where the device is, which a payment service may want to know. Whoever leaves before it is known buys nothing. */
const position = (): Promise<object | ''> =>
  new Promise((resolve) =>
    vimo.functions.geoLocation.getPosition(forVisitor((found) => resolve(found ? found.coords : ''))),
  )

export const refill = {
  /** Sells the customer money for his balance. Who has no good card adds one first. */
  modal(): void {
    if (canPay(atHand(account.cards).getCardsList())) open()
    else account.cards.add.modal('creditcard', { onSuccess: () => account.prepaid.refill.modal() })
  },
}
