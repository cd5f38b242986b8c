import { changed } from '../../../../core/changed'
import { $ } from '../../../../core/dom'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { showAmount } from '../../../cart/modules/update/money'
import { tipOf, tipShares, typedTip } from '../../rules/payment'

const fields = (): JQuery => $('[name="checkout.amount.tip"]')
const runner = document.createElement('i')

/** Gives the order a tip. The total runs to what will be charged. */
export function setTip(amount: number): void {
  const { datas, modules } = vimo
  const before = toNumber(datas.cart.total)
  datas.cart.tip = amount
  modules.cart.calculate.calculate()
  const after = toNumber(datas.cart.total)
  fields().val(toFixed(amount, 2))
  markShare(amount)
  modules.cart.updateParts.display.common()
  const totals = $('#checkoutPage .orderTotals .total .amount')
  // With nothing to run to, the figure stands already.
  if (after && after !== before) vimo.spinAmount(runner, before, after, 500, (_, figure) => showAmount(totals, figure))
  modules.cart.save()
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
    .on('change.tips', '[name="checkout.amount.tip"]', ({ target }) =>
      setTip(typedTip((target as HTMLInputElement).value)),
    )
}
