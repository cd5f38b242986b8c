import { changed } from '../../../../core/changed'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { showAmount } from '../../../cart/modules/update/money'
import { showChoices } from '../../choices'
import { isTipped, tipOf, tipShares } from '../../rules/payment'
import { amountDue, isPayingAgain, methodIn, payForm, tipField, tipIn } from './form'
import { unreadable } from './ready'
import { noteTotal } from './total'

const runner = document.createElement('i')

/** Gives the order a tip, if its customer pays in a way that can have one. The total runs to what will be charged. */
export function setTip(wanted: number): void {
  const { datas, modules } = vimo
  const amount = isTipped(methodIn(payForm())) ? wanted : 0
  const before = amountDue()
  tipField(payForm()).val(toFixed(amount, 2))
  // The server has the order of another try to pay: its new tip goes with the payment.
  if (isPayingAgain()) showAmount($('.retryFooter .orderTotals'), amountDue())
  else {
    datas.cart.tip = amount
    modules.cart.calculate.calculate()
    markShare(amount)
    showChoices()
    modules.cart.updateParts.display.common()
    modules.cart.save()
    const after = amountDue()
    // The button, which stands elsewhere, names the new amount at once. With nothing to run to, the figure stands already.
    const totals = $('.checkoutAmounts .total .amount')
    if (after && after !== before)
      vimo.spinAmount(runner, before, after, 500, (_, figure) => showAmount(totals, figure))
  }
  noteTotal()
  changed()
}

function markShare(amount: number): void {
  for (const button of $<HTMLButtonElement>('.tipShares [data-tip]').toArray()) {
    const isChosen = amount > 0 && tipOf(vimo.datas.cart, Number(button.dataset.tip)) === amount
    button.setAttribute('aria-pressed', String(isChosen))
  }
}

/** Gives a share of the order, in per cent, as the tip. */
export const tips = (percent: number | string): void => setTip(tipOf(vimo.datas.cart, Number(percent)))

/** Writes what each share comes to into its button. */
export function showShares(): void {
  for (const percent of tipShares)
    showAmount($(`.tipShares [data-tip="${percent}"] .amount`), tipOf(vimo.datas.cart, percent))
  markShare(toNumber(vimo.datas.cart.tip))
}

function takeTyped(field: JQuery): void {
  const tip = tipIn(field.parent())
  vimo.forms.status.clear(field)
  if (tip !== undefined) return setTip(tip)
  vimo.forms.status.set(field, 'error', textOf(unreadable))
  changed()
}

/** Follows the buttons and the field for a tip inside a form. */
export function bindTips(form: JQuery): void {
  form
    .off('.tips')
    .on('click.tips', '[data-tip]', ({ currentTarget }) => {
      const { tip = '' } = currentTarget.dataset
      // A second tap takes the tip back.
      if (currentTarget.getAttribute('aria-pressed') === 'true') setTip(0)
      else vimo.modules.checkout.tips(tip)
    })
    .on('change.tips', '[name="checkout.amount.tip"]', ({ target }) => takeTyped($(target)))
    // A button that was greyed out for it can be tapped at once.
    .on('input.tips', '[name="checkout.amount.tip"]', changed)
    // The style sheet keeps taps off the button, but no keys.
    .on('click.tips', '.hasNewTotal', (event) => event.preventDefault())
}
