import { atHand } from '../../../../core/late'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { loyaltyCards } from '../../view'
import { methodField, payForm } from './form'
import './template'

/** An entry of the list of ways to pay. */
export const loyaltyEntry = (card: object): string =>
  render('loyaltyOption', () => template.checkout.panels.paymentsForm.loyaltyOption(), card)
const balanceEntry = (userBalance: number): string =>
  render('balanceOption', () => template.checkout.panels.paymentsForm.balanceOption(), { userBalance })

/** A card or a balance may be refilled, or charged, while the customer chooses. */
export function followBalances(): void {
  const methods = methodField(payForm())
  const chosen = methods.val()
  const show = (way: string, amount: string, markup: () => string): void => {
    const entry = methods.find('option').filter((_, { value }) => value === way)
    if (!entry.length || entry.attr('data-amount') === amount) return
    vimo.layout.outContent(entry, markup(), 'replaceWith')
    methods.val(chosen ?? '')
  }
  for (const card of loyaltyCards()) show(`loyalty:${card.id}`, card.amount, () => loyaltyEntry(card))
  const balance = atHand(vimo.modules.account.prepaid).balance.get()
  if (balance !== null) show('balance', String(balance), () => balanceEntry(balance))
}
// The entries of a list are plain texts.
vimo.functions.language.onChange(followBalances)
